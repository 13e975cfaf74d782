#pragma once
#include "engine/draw/Shader.h"
#include "engine/object/Reflected.h"

namespace Engine {

// A shader with its values. Renderers share materials, or make themselves a copy of their own, see Renderer.h.
class Material : public AssetObject, public ShaderValues {
public:
    Material() = default;
    explicit Material(Asset<Shader> shader) : _shader(std::move(shader)) {}

    // None: the standard look.
    const Asset<Shader>& GetShader() const { return _shader; }
    // Defined in the shader's code while on.
    void SetKeyword(const std::string& name, bool on);
    bool HasKeyword(const std::string& name) const { return _keywords.contains(name); }
    // Its shader knows the value, or it was set.
    bool HasProperty(const std::string& name) const { return Has(name) || (_shader && _shader->Has(name)); }

    Asset<Texture> MainTexture() const { return TextureOf("_MainTex").Texture; }
    void SetMainTexture(Asset<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
    void SetMainTextureScaleAndOffset(Vector2 scale, Vector2 offset) { SetTextureScaleAndOffset("_MainTex", scale, offset); }

private:
    friend class Graphics;
    void TakeStoredValues();

    Asset<Shader> _shader;
    std::set<std::string> _keywords;
    // As designers write them.
    std::map<std::string, float> _floats;
    std::map<std::string, Engine::Color> _colors;
    std::map<std::string, Asset<Texture>> _textures;
    std::vector<std::string> _storedKeywords;

    REFLECTED
};

}
