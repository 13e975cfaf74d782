#pragma once
#include "engine/draw/Texture.h"
#include "engine/object/Reflected.h"

namespace Engine {

// Four grey pictures of one size as one texture of numbers: white is the whole of a channel, black nothing. Designers paint each of them
// by itself. Without a picture a channel is empty.
class ChannelTexture : public Texture {
public:
    ChannelTexture() : Texture(TextureKind::Data) {}

private:
    void Join();

    Asset<Texture> _red, _green, _blue, _alpha;

    REFLECTED
};

}
