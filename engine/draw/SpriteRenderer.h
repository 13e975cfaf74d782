#pragma once
#include "engine/draw/Renderer.h"
#include "engine/physics/OutlineSource.h"

namespace Engine {

class Sprite;

// Shows a sprite in the world, with its pivot at the object.
class SpriteRenderer : public Renderer, public OutlineSource {
public:
    const Asset<Sprite>& Picture() const { return _sprite; }
    void SetPicture(Asset<Sprite> sprite);
    bool FlipX() const { return _flipX; }
    void SetFlipX(bool flip);
    // In units before scaling. A picture with a border keeps its edges when it is stretched.
    Vector2 Size() const;
    void SetSize(Vector2 size);

    Rect Bounds() const override;
    // Around what can be seen of the picture.
    std::vector<Vector2> Outline() const override;

protected:
    void Paint(DrawList& list, const Engine::Color& color) const override;

private:
    struct Shape {
        Vector2 Corners[4];
        Rect Bounds;
    };
    Rect LocalBounds() const;
    const Shape& GetShape() const;

    Asset<Sprite> _sprite;
    bool _flipX = false;
    Vector2 _size;          // zero: the picture's own
    bool _repeats = false;  // fills its size with copies, as a floor of tiles does
    // Small movements that nobody has to lead, each thing in its own time: its top sways by so many units, its light by this part.
    float _sway = 0, _flicker = 0;
    mutable Shape _shape;
    mutable std::uint32_t _placement = 0;
    mutable bool _isShapeStale = true;

    REFLECTED
};

}
