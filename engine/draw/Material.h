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
    // Its shader knows the value, or it was set.
    bool HasProperty(const std::string& name) const;

    Asset<Texture> MainTexture() const { return TextureOf("_MainTex").Texture; }
    void SetMainTexture(Asset<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
    void SetMainTextureScaleAndOffset(Vector2 scale, Vector2 offset) { SetTextureScaleAndOffset("_MainTex", scale, offset); }

    // Without shader and values.
    static const Asset<Material>& Standard();
    // A copy to change. As long as it differs in nothing but colour and main texture, both are drawn in one go.
    static std::shared_ptr<Material> Copy(const Asset<Material>& original);
    // Whose shader and values are used: its own, those of the original, or none for the standard look. `tint`: the colour that
    // then still has to be multiplied.
    const Material* DrawnAs(Engine::Color& tint) const;

private:
    friend class Graphics;
    void TakeStoredValues();

    Asset<Shader> _shader;
    std::set<std::string> _keywords;
    Asset<Material> _original;
    int _ownChanges = 0, _originalChanges = 0;  // when it was copied
    // As designers write them.
    std::map<std::string, float> _floats;
    std::map<std::string, Engine::Color> _colors;
    std::map<std::string, Asset<Texture>> _textures;
    std::vector<std::string> _storedKeywords;

    REFLECTED
};

}
