#pragma once
#include "engine/object/Matrix.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

class Material;
class ShaderValues;
class Sprite;
class Texture;
struct PictureQuad;

// What effects do to a picture; each from 0, nothing, to 1.
struct PictureLook {
    float Greyness = 0;
    float Shine = 0;  // place of a band of light that runs across; none at both ends
    float Glow = 0;   // adds its light to what lies behind, in place of covering it

    bool operator==(const PictureLook&) const = default;
};

// One corner as the graphics card gets it.
struct Vertex {
    struct Bytes {
        std::uint8_t R = 255, G = 255, B = 255, A = 255;
    };

    Vector2 Place;
    Vector2 Source;
    Bytes Color;
    Bytes Look{0, 0, 0, 0};  // greyness, place of the shine, place of this corner on its way, glow
    std::uint32_t Page = 0;  // which texture of its call; set when it is drawn

    static Bytes ToBytes(const Engine::Color& color);
};

// Textured, coloured quads to draw together: all that one camera sees, or the interface. Whoever paints fills it anew each frame;
// what it names must live until the frame is drawn. Neighbours that share a material become one call to the card, up to 16 textures at once.
//
// Quads are drawn in the order in which they are added, unless they are given a sorting key.
class DrawList {
public:
    // Maps all places that are added from now on, e.g. from an object's own units to the world.
    void SetTransform(const Matrix& transform);
    void ResetTransform() { _isMoved = false; }
    // Cuts off what lies outside a rectangle, given in the list's own units.
    void SetClip(const Rect& clip);
    void ResetClip() { _isClipped = false; }
    // Lower ones are drawn first, equal ones in the order of adding.
    void SetSortingKey(std::uint64_t key) { _key = key; }
    // None: the standard one. `values` replace those of the material for this one thing.
    void SetMaterial(const Material* material, const ShaderValues* values = nullptr) { _material = material, _values = values; }

    // `source` is the part of the texture, 0..1 from its lower left corner; without a texture it is a plain area.
    void AddQuad(const Texture* texture, const Rect& place, const Rect& source, const Color& color, const PictureLook& look = {});
    // A sprite in pieces (see PictureQuads.h), all of them inside `whole`, across which the light runs.
    void AddPicture(
        const Sprite& sprite, std::span<const PictureQuad> pieces, const Rect& whole, const Color& color, const PictureLook& look = {});
    // Corners in the order lower left, lower right, upper right, upper left, or the other way round.
    void AddQuad(const Texture* texture, const std::array<Vertex, 4>& corners);
    void AddTriangle(const Texture* texture, const std::array<Vertex, 3>& corners);
    // The quickest way: quads to fill in place, four corners each, neither moved nor clipped.
    Vertex* AddQuads(const Texture* texture, int count);

    void Clear();
    bool IsEmpty() const { return _parts.empty(); }
    const std::vector<Vertex>& Vertices() const { return _vertices; }

    // Neighbouring quads that are drawn alike.
    struct Part {
        std::uint64_t Key;
        const Texture* Picture;
        const Engine::Material* Material;
        const ShaderValues* Values;
        std::uint32_t First, Count;  // quads

        bool LooksLike(const Part& other) const { return Picture == other.Picture && Material == other.Material && Values == other.Values; }
    };
    // In drawing order.
    std::span<const Part> Sorted();

private:
    void AddPiece(
        const Texture* texture, const Rect& place, const Rect& source, const Rect& whole, Vertex::Bytes color, const PictureLook& look);
    Vertex* Append(const Texture* texture, std::uint32_t quads);
    void AddClipped(const Texture* texture, const std::array<Vertex, 4>& corners);

    std::vector<Vertex> _vertices;
    std::vector<Part> _parts;
    bool _isSorted = true;
    std::uint64_t _key = 0;
    const Material* _material = nullptr;
    const ShaderValues* _values = nullptr;
    bool _isMoved = false, _isClipped = false;
    Matrix _transform;
    Rect _clip;
};

}
