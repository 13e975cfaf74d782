/*
 * Keeps one table of 32 layer names, which is filled from a settings asset at the first question
 * and again after Reset. An empty name marks a layer that has none; such a layer can still be
 * found by its number.
 */
#include "engine/scene/Layers.h"

#include "engine/object/Asset.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"

#include <array>
#include <charconv>
#include <optional>

namespace Engine {

class LayerSettings : public AssetObject {
public:
    std::vector<std::string> Names{"Default"};  // in the order of their numbers
};

}

REFLECT(Engine::LayerSettings, Engine::AssetObject)
    FIELD(Names)
END

namespace Engine {

static constexpr const char* SettingsPath = "settings/layers";
static std::optional<std::array<std::string, 32>> layerNames;

static const std::array<std::string, 32>& LayerNames() {
    if (layerNames) return *layerNames;
    layerNames.emplace();
    // Without a settings file the default object counts: layer 0 is "Default" and the others have
    // no name.
    Asset<LayerSettings> settings = std::make_shared<const LayerSettings>();
    if (!AssetStore::FindFile(std::string(SettingsPath) + ".yaml").empty()) settings = LoadAsset<LayerSettings>(SettingsPath);
    // Names after the 32nd are left out, and a shorter list leaves the remaining layers unnamed.
    const std::size_t count = std::min(settings->Names.size(), layerNames->size());
    std::copy_n(settings->Names.begin(), count, layerNames->begin());
    return *layerNames;
}

void Layers::Reset() { layerNames.reset(); }

// A number outside 0 to 31 throws, also a negative one, since the cast makes it huge.
const std::string& Layers::NameOf(int layer) { return LayerNames().at(static_cast<std::size_t>(layer)); }

int Layers::Find(std::string_view nameOrNumber) {
    // Names come before numbers: a layer called "5" wins over layer 5.
    for (std::size_t i = 0; i < 32; ++i)
        if (!LayerNames()[i].empty() && LayerNames()[i] == nameOrNumber) return static_cast<int>(i);
    int number = -1;
    const char* end = nameOrNumber.data() + nameOrNumber.size();
    const auto [after, error] = std::from_chars(nameOrNumber.data(), end, number);
    // The whole text must be a number: "7" gives 7, but "7a", "32" and "" give -1.
    return error == std::errc() && after == end && number >= 0 && number < 32 ? number : -1;
}

std::vector<std::string> Layers::Names() {
    std::vector<std::string> names;
    for (const std::string& name : LayerNames())
        if (!name.empty()) names.push_back(name);
    return names;
}

unsigned Layers::Mask(std::initializer_list<std::string_view> names) {
    unsigned mask = 0;
    // Unknown names add no bit and raise no error.
    for (const auto name : names)
        if (const int layer = Find(name); layer >= 0) mask |= 1u << layer;
    return mask;
}

}
