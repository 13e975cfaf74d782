#pragma once
#include "engine/draw/CardName.h"
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Engine {

class Texture;

// How things are coloured: a file `content/shaders/Water.glsl` with a function in the language of OpenGL ES 3,
//
//     uniform float _Speed;
//     vec4 Shade(vec2 source, vec4 color) { return color * texture(_MainTex, source + vec2(_Speed * Time, 0)); }
//
// `color` is the thing's own; the result's parts are multiplied by its alpha. Besides _MainTex and _MainTex_ST, the texture and its
// scale and offset, it may use Time, the names that ShaderValues::Global sets, and the `place` of the point in the world.
class Shader : public AssetObject {
public:
    explicit Shader(std::string code) : _code(std::move(code)) {}
    ~Shader() override;
    const std::string& Code() const { return _code; }
    // Whether the code names it.
    bool Has(const std::string& property) const;

private:
    friend class Graphics;
    std::string _code;
    // One program for each set of switched on keywords.
    mutable std::map<std::set<std::string>, CardName> _programs;
};

// Named values that a shader reads. On a single renderer they replace those of its material.
class ShaderValues {
public:
    using Numbers = std::array<float, 4>;
    struct Picture {
        Asset<Engine::Texture> Texture;
        Vector2 Scale{1, 1}, Offset;
    };

    void SetFloat(const std::string& name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetInt(const std::string& name, int value) { SetVector(name, {static_cast<float>(value), 0, 0, 0}); }
    void SetColor(const std::string& name, const Color& value) { SetVector(name, {value.R, value.G, value.B, value.A}); }
    void SetVector(const std::string& name, const Numbers& value);
    void SetTexture(const std::string& name, Asset<Texture> texture);
    void SetTextureScaleAndOffset(const std::string& name, Vector2 scale, Vector2 offset);

    bool Has(const std::string& name) const { return _numbers.contains(name) || _pictures.contains(name); }
    // Has "_Color"; asked for everything that is drawn.
    bool HasColor() const { return _hasColor; }
    float Float(const std::string& name) const { return Vector(name)[0]; }
    int Int(const std::string& name) const { return static_cast<int>(Vector(name)[0]); }
    Numbers Vector(const std::string& name) const;
    Engine::Color Color(const std::string& name) const;
    Picture TextureOf(const std::string& name) const;
    void Clear();

    // Grows with every change but those of "_Color" and "_MainTex", which things can carry themselves.
    int ChangeCount() const { return _changeCount; }
    // The numbers of that name, or the scale and offset of a texture; false when there are none.
    bool FindNumbers(const std::string& name, const std::string& texture, Numbers& numbers) const;

    // For all shaders.
    static ShaderValues& Global();

protected:
    int _changeCount = 0;
    bool _hasColor = false;

private:
    std::map<std::string, Numbers> _numbers;
    std::map<std::string, Picture> _pictures;
};

}
