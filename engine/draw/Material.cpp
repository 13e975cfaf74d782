/*
 * Moves stored values into the shader's values and decides how a copied material is drawn. Copy
 * notes both change counts, and DrawnAs compares them later. While neither has moved, a copy can
 * be drawn with its original, its own colour going into the tint.
 */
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
    // With the count raised, DrawnAs no longer takes a copy for its original, whichever of the two
    // was changed.
    ++_changeCount;
}

bool Material::HasProperty(const std::string& name) const {
    return name == "_Color" || name == "_MainTex" || Has(name) || (_shader && _shader->Has(name));
}

const Asset<Material>& Material::Standard() {
    static const Asset<Material> standard(std::make_shared<Material>());
    return standard;
}

std::shared_ptr<Material> Material::Copy(const Asset<Material>& original) {
    auto copy = std::make_shared<Material>(*original);
    copy->_original = original;
    copy->_ownChanges = copy->_changeCount;
    copy->_originalChanges = original->_changeCount;
    return copy;
}

const Material* Material::DrawnAs(Engine::Color& tint) const {
    // An original with a colour is ruled out, since the tint carries the copy's colour.
    const bool isOriginal =
        _original && _changeCount == _ownChanges && _original->_changeCount == _originalChanges && !_original->HasColor();
    if (_shader && !isOriginal) return this;
    if (HasColor()) tint = tint * Color("_Color");
    // Without a shader this is none, even for a changed copy.
    return _shader ? _original.Get() : nullptr;
}

}
