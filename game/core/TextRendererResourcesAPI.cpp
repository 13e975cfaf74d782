/*
 * Answers the text system's requests for fonts, materials and sprites from a cache that
 * PreloadAssets fills. InitializeRuntime creates the shared loader and hooks it into
 * Engine::Fonts; Load then turns a path into an address, and LoadAddress looks that up or loads it
 * on the spot. Once the preload is complete, a miss below Root is final unless it is an on-demand
 * font.
 */
#include "game/core/TextRendererResourcesAPI.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Startup.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/TextMaterial.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/MainThreadWatchdog.h"

namespace Util {

static const std::type_info* TextResourceType(const std::type_index& type) {
    for (const std::type_info* resource : {&typeid(Engine::Font), &typeid(Engine::TextMaterial), &typeid(Engine::Sprite)})
        if (type == *resource) return resource;
    return nullptr;
}

Engine::Asset<Engine::AssetObject> TextRendererResourcesAPI::Load(const std::string& path, Engine::TextResource kind) {
    // The engine's own load can come back through this hook. Passing such a call straight on keeps
    // it from starting over in LoadAddress.
    if (_isLoading) return Engine::Fonts::LoadByEngine(path, kind);
    if (kind == Engine::TextResource::Settings) return LoadAddress(path, path, kind);
    if (kind != Engine::TextResource::Material) return LoadAddress(Root + path, path, kind);
    if (!path.starts_with(Engine::Fonts::DefaultPath())) return Engine::Fonts::LoadByEngine(path, kind);
    // Materials lie in a folder of their own beside the fonts: with a default path of fonts/, the
    // path fonts/Bold becomes typography/fonts/Materials/Bold.
    const auto name = path.rfind('/') + 1;
    return LoadAddress(Root + path.substr(0, name) + "Materials/" + path.substr(name), path, kind);
}

Engine::Asset<Engine::AssetObject> TextRendererResourcesAPI::LoadAddress(
    const std::string& address, const std::string& path, Engine::TextResource kind) {
    if (const auto asset = _preloadedAssets.find(address); asset != _preloadedAssets.end()) return asset->second;
    if (_isPreloaded && address.starts_with(Root) && !LocaleFontFallbacks::IsOnDemandFont(address)) return {};
    if (Engine::AssetStore::Locations(address).empty()) return {};
    // The disk may take its time: a report of a hang shall name what was loaded.
    const auto breadcrumb = MainThreadWatchdog::Breadcrumb();
    MainThreadWatchdog::SetBreadcrumb(address);
    // Has to be up during the engine's load and down right after it, or later requests would
    // bypass the cache.
    _isLoading = true;
    const auto asset = Engine::Fonts::LoadByEngine(path, kind);
    _isLoading = false;
    MainThreadWatchdog::SetBreadcrumb(breadcrumb);
    // Whatever came back is kept, even an empty result, so the same address isn't tried again.
    _preloadedAssets[address] = asset;
    return asset;
}

Engine::Routine TextRendererResourcesAPI::PreloadAssets() {
    std::vector<std::pair<std::string, Engine::AssetRequest>> loads;
    for (const std::string& key : Engine::AssetStore::Keys()) {
        if (!key.starts_with(Root) || LocaleFontFallbacks::IsOnDemandFont(key)) continue;
        for (const auto& [location, type] : Engine::AssetStore::Locations(key)) {
            const auto* const resource = TextResourceType(type);
            if (!resource) continue;
            loads.emplace_back(key, Engine::AssetStore::Request(*resource, key));
            // One request for each key is enough: the first location of a known type decides.
            break;
        }
    }
    for (auto& [key, load] : loads) {
        co_await load;
        if (!load.HasSucceeded()) {
            // A failed load gets no cache entry, so once the preload is over Load answers it with
            // nothing.
            load.Release();
            continue;
        }
        _preloadedAssets[key] = load.Result();
        _operations.push_back(load);
    }
    // Set only after the last load; until then a miss may still go to the disk.
    _isPreloaded = true;
}

void TextRendererResourcesAPI::ReleaseOperations() {
    for (Engine::AssetRequest& operation : _operations) operation.Release();
    _operations.clear();
}

static Engine::Shared<TextRendererResourcesAPI> resources;

void TextRendererInitializer::InitializeRuntime() {
    resources = Engine::MakeShared<TextRendererResourcesAPI>();
    Engine::Fonts::SetLoader([](const std::string& path, Engine::TextResource kind) { return resources->Load(path, kind); });
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &TextRendererInitializer::InitializeRuntime);

Engine::Routine TextRendererInitializer::PreloadAssets() { return resources->PreloadAssets(); }

}
