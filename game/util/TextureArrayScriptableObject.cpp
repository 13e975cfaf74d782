/*
 * Finds a texture's layer as its position in a list of references.
 */
#include "game/util/TextureArrayScriptableObject.h"

#include "engine/draw/Texture.h"
#include "engine/object/Reflect.h"

REFLECT(Util::TextureArrayScriptableObject, Engine::AssetObject)
    FIELD(_textures)
    FIELD(_textureArray)
END

namespace Util {

int TextureArrayScriptableObject::GetIndex(const Engine::AssetReference& texture) const {
    // If a texture is listed twice, the lower layer is returned.
    const auto found = std::find(_textures.begin(), _textures.end(), texture);
    return found != _textures.end() ? static_cast<int>(found - _textures.begin()) : -1;
}

}
