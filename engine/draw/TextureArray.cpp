#include "engine/draw/TextureArray.h"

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
    SetSize(_textures[0]->Width(), _textures[0]->Height());
    for (const auto& texture : _textures)
        if (texture->Size() != Size())
            throw ArgumentError(Format("{0} in a texture array is {1} x {2}, the first one {3} x {4}", texture->Key(), texture->Width(),
                texture->Height(), Width(), Height()));
}

int TextureArray::IndexOf(const Asset<Texture>& texture) const {
    const auto found = std::find(_textures.begin(), _textures.end(), texture);
    return found != _textures.end() ? static_cast<int>(found - _textures.begin()) : -1;
}

}
