/*
 * Finds fonts, text materials and pictures by name, and keeps the settings that say where to look.
 * The first look-up loads the settings; their folder and the name then make the path under which a
 * find is remembered. Loading goes to the loader that was set, or else to the asset store.
 * Everything is held in one state, which Uninstall replaces with a fresh one, so the next look-up
 * starts over.
 */
#include "engine/text/Fonts.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Loop.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/Label.h"
#include "engine/text/TextMaterial.h"
#include "engine/text/TextSettings.h"

REFLECT(Engine::TextSettings, Engine::AssetObject)
    FIELD(FontPath)
    FIELD(SpritePath)
    FIELD(DefaultFont)
    FIELD(Fallbacks)
END

REFLECT(Engine::TextMaterial, Engine::AssetObject)
    FIELD(OutlineColor)
END

namespace Engine {

namespace {

// Where the engine's own look-up finds fonts, outlines and pictures; the settings have their plain path.
constexpr const char* ResourceFolder = "typography/";
constexpr const char* SettingsPath = "settings/texts";

struct State {
    Fonts::Loader Load = nullptr;
    Asset<TextSettings> Settings;
    // A copy of the settings' list, which callers may change without touching the asset.
    std::optional<std::vector<Asset<Font>>> Fallbacks;
    std::unordered_map<std::string, Asset<AssetObject>> Found;
};
State& Get() {
    static auto& state = *new State();
    return state;
}

const TextSettings& Settings() {
    State& state = Get();
    if (!state.Settings) {
        state.Settings = std::dynamic_pointer_cast<const TextSettings>(Fonts::Load(SettingsPath, TextResource::Settings).Pointer());
        // Defaults stand in for settings that are absent or of another type, so that the load
        // isn't repeated at each look-up.
        if (!state.Settings) state.Settings = std::make_shared<const TextSettings>();
        state.Fallbacks = state.Settings->Fallbacks;
    }
    return *state.Settings;
}

template <class T>
Asset<T> FindNamed(const std::string& folder, const std::string& name, TextResource kind) {
    if (name.empty()) return {};
    auto& found = Get().Found;
    const std::string path = folder + name;
    auto known = found.find(path);
    // Only finds are kept. A name that yields nothing is loaded again next time, so a resource
    // that turns up later is still found.
    if (known == found.end()) {
        auto asset = Fonts::Load(path, kind);
        if (!asset) return {};
        known = found.emplace(path, std::move(asset)).first;
    }
    return std::dynamic_pointer_cast<const T>(known->second.Pointer());
}

}

Event<char32_t, Ref<Label>> Fonts::CharacterMissing;

Asset<Font> Fonts::Find(const std::string& name) { return FindNamed<Font>(Settings().FontPath, name, TextResource::Font); }
Asset<Font> Fonts::Default() { return Settings().DefaultFont; }
const std::string& Fonts::DefaultPath() { return Settings().FontPath; }
Asset<TextMaterial> Fonts::FindMaterial(const std::string& name) {
    return FindNamed<TextMaterial>(Settings().FontPath, name, TextResource::Material);
}
Asset<Sprite> Fonts::FindPicture(const std::string& name) { return FindNamed<Sprite>(Settings().SpritePath, name, TextResource::Sprite); }

std::optional<std::vector<Asset<Font>>>& Fonts::Fallbacks() {
    // Fills the list first; otherwise a change made by an early caller would be overwritten when
    // the settings are loaded.
    Settings();
    return Get().Fallbacks;
}

void Fonts::SetLoader(Loader loader) {
    Get().Load = loader;
    // What the former loader found must not answer for the new one.
    Get().Found.clear();
}
Asset<AssetObject> Fonts::Load(const std::string& path, TextResource kind) {
    return Get().Load ? Get().Load(path, kind) : LoadByEngine(path, kind);
}

Asset<AssetObject> Fonts::LoadByEngine(const std::string& path, TextResource kind) {
    std::string key = kind == TextResource::Settings ? path : ResourceFolder + path;
    // Materials lie in a folder of their own beside the fonts: "Font/Lora" becomes
    // "typography/Font/Materials/Lora".
    if (kind == TextResource::Material) key.insert(key.rfind('/') + 1, "Materials/");
    // In the order of TextResource, whose value is the index; a new kind needs its type at the
    // same place.
    const std::type_info* const types[] = {&typeid(TextSettings), &typeid(Font), &typeid(TextMaterial), &typeid(Sprite)};
    try {
        return AssetStore::Load(*types[static_cast<int>(kind)], key);
    } catch (const ArgumentError&) {
        // A path that the store rejects counts as not found; other exceptions go on to the caller.
        return {};
    }
}

void Fonts::Install() { Loop::AddStep(Phase::Layout, &GlyphPages::MakeRoom); }

void Fonts::Uninstall() {
    GlyphPages::Clear();
    CharacterMissing.Clear();
    Label::SimulatedSize = nullptr;
    Get() = State();
}

}
