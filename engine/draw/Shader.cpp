/*
 * Keeps a shader's code as text that can be searched for names, and the numbers and textures that
 * shaders read as named values in two maps. Setters write into the maps and mostly raise a change
 * count, so that a reader who remembers an earlier count can tell that something is new. Getters
 * return copies and fall back to defaults for unknown names.
 */
#include "engine/draw/Shader.h"

#include "engine/draw/Graphics.h"
#include "engine/draw/Texture.h"

namespace Engine {

// The body of a destructor runs before the members go, so Graphics can still reach _programs here.
Shader::~Shader() { Graphics::Forget(*this); }

// A plain text search: "_Main" is also found in code that names only "_MainTex", and a mention in
// a comment counts too.
bool Shader::Has(const std::string& property) const { return _code.find(property) != std::string::npos; }

void ShaderValues::SetVector(const std::string& name, const Numbers& value) {
    _numbers[name] = value;
    if (name == "_Color") _hasColor = true;
    else ++_changeCount;
}

void ShaderValues::SetTexture(const std::string& name, Asset<Texture> texture) {
    // Only the texture is replaced; a scale and offset set earlier under this name stay.
    _pictures[name].Texture = std::move(texture);
    if (name != "_MainTex") ++_changeCount;
}

void ShaderValues::SetTextureScaleAndOffset(const std::string& name, Vector2 scale, Vector2 offset) {
    Picture& picture = _pictures[name];
    picture.Scale = scale;
    picture.Offset = offset;
    ++_changeCount;
}

ShaderValues::Numbers ShaderValues::Vector(const std::string& name) const {
    const auto found = _numbers.find(name);
    return found != _numbers.end() ? found->second : Numbers{};
}

Color ShaderValues::Color(const std::string& name) const {
    const Numbers numbers = Vector(name);
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

ShaderValues::Picture ShaderValues::TextureOf(const std::string& name) const {
    const auto found = _pictures.find(name);
    return found != _pictures.end() ? found->second : Picture{};
}

bool ShaderValues::FindNumbers(const std::string& name, const std::string& texture, Numbers& numbers) const {
    // Numbers stored under the name itself win over those of the picture. A scale of 2, 2 with an
    // offset of 0.5, 0 gives {2, 2, 0.5, 0}. When neither is there, `numbers` stays untouched.
    if (const auto found = _numbers.find(name); found != _numbers.end()) numbers = found->second;
    else if (const auto picture = _pictures.find(texture); picture != _pictures.end())
        numbers = {picture->second.Scale.X, picture->second.Scale.Y, picture->second.Offset.X, picture->second.Offset.Y};
    else return false;
    return true;
}

void ShaderValues::Clear() {
    _numbers.clear();
    _hasColor = false;
    _pictures.clear();
    // Goes on counting instead of returning to 0, so a remembered count can't match by chance
    // after clearing.
    ++_changeCount;
}

ShaderValues& ShaderValues::Global() {
    // Never deleted, so it can still be used while other static objects are destroyed at exit.
    static auto& values = *new ShaderValues();
    return values;
}

}
