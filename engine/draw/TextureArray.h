#pragma once
#include "engine/draw/Texture.h"
#include "engine/object/Reflected.h"

namespace Engine {

// Textures of one size that a shader reaches by number: `uniform sampler2DArray _Textures`, `texture(_Textures, vec3(source, 3))`.
// They repeat.
class TextureArray : public Texture {
public:
    TextureArray() : Texture(TextureKind::Color) {}
    explicit TextureArray(std::vector<Asset<Texture>> textures);

    const std::vector<Asset<Texture>>& Textures() const { return _textures; }
    // -1 for one that isn't in it.
    int IndexOf(const Asset<Texture>& texture) const;

private:
    void TakeSize();

    std::vector<Asset<Texture>> _textures;

    REFLECTED
};

}
