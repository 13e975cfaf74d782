#include "engine/draw/Material.h"

#include "engine/draw/Texture.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::Material, Engine::AssetObject)
    FIELD(_shader)
    FIELD(_floats)
    FIELD(_colors)
    FIELD(_textures)
    FIELD_AS(_storedKeywords, "_keywords")
    AFTER_READING(TakeStoredValues)
END

namespace Engine {

void Material::TakeStoredValues() {
    for (const auto& [name, value] : _floats) SetFloat(name, value);
    for (const auto& [name, value] : _colors) SetColor(name, value);
    for (const auto& [name, value] : _textures) SetTexture(name, value);
    _keywords.insert(_storedKeywords.begin(), _storedKeywords.end());
}

void Material::SetKeyword(const std::string& name, bool on) {
    if (on) _keywords.insert(name);
    else _keywords.erase(name);
}

}
