/*
 * Finds the texture that belongs to a channel of a splat map, and the one that weighs most at a
 * place. Each map puts forward its heaviest channel with a texture other than the clear one, and
 * these are compared in order.
 */
#include "game/world/environment/SplatMapPixelData.h"

#include "engine/object/Error.h"

#include <algorithm>

namespace World {

const std::optional<Engine::AssetReference>& SplatMapPixelData::GetTextureByChannel(ColorChannel colorChannel, int splatMap) const {
    if (splatMap < 1 || splatMap > Maps) throw Engine::OutOfRangeError("splatMap", splatMap);
    const int channel = static_cast<int>(colorChannel);
    if (channel < 0 || channel >= Channels) throw Engine::OutOfRangeError("colorChannel", channel);
    // Maps count from 1 and channels from 0: map 2 with channel 2 gives index 6.
    return Textures[static_cast<std::size_t>((splatMap - 1) * Channels + channel)];
}

std::optional<Engine::AssetReference> SplatMapPixelData::GetStrongestTexture() const {
    std::optional<Engine::AssetReference> strongest;
    int weight = 0;
    for (int map = 1; map <= Maps; ++map) {
        std::array channels{ColorChannel::Red, ColorChannel::Green, ColorChannel::Blue, ColorChannel::Alpha};
        const auto weightOf = [&](ColorChannel channel) {
            return static_cast<int>(
                ::Util::ExtensionMethods::ColorExtensions::GetChannel(Distribution[static_cast<std::size_t>(map) - 1], channel));
        };
        // Being stable, the sort keeps equal channels in the order above, so within one map the
        // earlier wins.
        std::ranges::stable_sort(channels, std::greater(), weightOf);
        const auto found = std::ranges::find_if(channels, [&](ColorChannel channel) {
            const auto& texture = GetTextureByChannel(channel, map);
            return texture && texture != ClearTextureReference;
        });
        // A map with nothing to offer counts as 0 and can't displace a positive weight.
        const int mapWeight = found == channels.end() ? 0 : weightOf(*found);
        if (mapWeight < weight) continue;  // of two that are equal the later one lies on top
        weight = mapWeight;
        strongest = found == channels.end() ? std::nullopt : GetTextureByChannel(*found, map);
    }
    return strongest;
}

}
