/*
 * Lets several textures of one size act as a single texture whose layers are numbered by their
 * place in the list. The constructor and the reading of a file both end in TakeSize, which settles
 * the common size, fills gaps and refuses textures that don't fit.
 */
#include "engine/draw/TextureArray.h"

#include "engine/draw/Picture.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::TextureArray, Engine::AssetObject)
    FIELD(_textures)
    AFTER_READING(TakeSize)
END

namespace Engine {

TextureArray::TextureArray(std::vector<Asset<Texture>> textures) : Texture(TextureKind::Color), _textures(std::move(textures)) {
    TakeSize();
}

void TextureArray::TakeSize() {
    if (_textures.empty()) return;
    // What is missing has been told. It stays empty, so that the others keep their numbers.
    const auto there = std::ranges::find_if(_textures, [](const auto& texture) { return texture != nullptr; });
    // The first texture that is there gives the size for all. If all are missing, 1 x 1 lets the
    // empty ones still be made.
    if (there != _textures.end()) SetSize((*there)->Width(), (*there)->Height());
    else SetSize(1, 1);
    // Has to come after the size is set, which the empty pictures take over, and before the check
    // below, which reads each texture.
    for (auto& texture : _textures)
        if (!texture) texture = std::make_shared<Texture>(Picture(Width(), Height()));
    for (const auto& texture : _textures)
        if (texture->Size() != Size())
            throw ArgumentError(Format("{0} in a texture array is {1} x {2}, the first one {3} x {4}", texture->Key(), texture->Width(),
                texture->Height(), Width(), Height()));
}

int TextureArray::IndexOf(const Asset<Texture>& texture) const {
    // A texture that is listed twice gives its first number.
    const auto found = std::find(_textures.begin(), _textures.end(), texture);
    return found != _textures.end() ? static_cast<int>(found - _textures.begin()) : -1;
}

}
