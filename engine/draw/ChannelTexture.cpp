/*
 * Packs up to four grey pictures into the channels of one texture. Join checks their sizes as soon
 * as the fields are read, but leaves the joining to a source function that runs when the texels
 * are wanted.
 */
#include "engine/draw/ChannelTexture.h"

#include "engine/draw/Picture.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"

#include <array>

REFLECT(Engine::ChannelTexture, Engine::AssetObject)
    FIELD(_red)
    FIELD(_green)
    FIELD(_blue)
    FIELD(_alpha)
    AFTER_READING(Join)
END

namespace Engine {

void ChannelTexture::Join() {
    const std::array channels{_red, _green, _blue, _alpha};
    for (const auto& channel : channels) {
        if (!channel) continue;
        // The first picture present sets the size, and the later ones must match it.
        if (Width() > 0 && channel->Size() != Size())
            throw ArgumentError(Format("{0} has another size than the other channels of its texture", channel->Key()));
        SetSize(channel->Width(), channel->Height());
    }
    // Holds copies of the assets and the size, not this object.
    SetSource([channels, width = Width(), height = Height()] {
        Picture joined(width, height);
        for (std::size_t c = 0; c < channels.size(); ++c) {
            if (!channels[c]) continue;
            const std::vector<std::uint8_t> grey = channels[c]->TakeTexels();
            // Both sides have four bytes per pixel; the first one of the grey picture is taken.
            for (std::size_t i = 0; i < joined.Pixels.size(); i += 4) joined.Pixels[i + c] = grey[i];
        }
        return joined;
    });
}

}
