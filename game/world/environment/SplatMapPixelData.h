#pragma once
#include "engine/scene/AssetStore.h"
#include "game/util/ColorExtensions.h"

#include <array>
#include <optional>

namespace World {

// What the ground is made of at one place: how much of each of twelve textures. The channels of the first map weigh textures 1 to 4, and
// so on.
struct SplatMapPixelData {
    using ColorChannel = ::Util::ExtensionMethods::ColorChannel;
    using Color32 = ::Util::ExtensionMethods::Color32;
    static constexpr int Maps = 3, Channels = 4;

    std::array<std::optional<Engine::AssetReference>, Maps * Channels> Textures;
    std::optional<Engine::AssetReference> ClearTextureReference;  // nothing lies there
    std::array<Color32, Maps> Distribution{};

    // `splatMap` from 1.
    const std::optional<Engine::AssetReference>& GetTextureByChannel(ColorChannel colorChannel, int splatMap) const;
    // What one hears when one treads there; none where nothing is painted.
    std::optional<Engine::AssetReference> GetStrongestTexture() const;
};

}
