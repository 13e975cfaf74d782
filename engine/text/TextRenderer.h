#pragma once
#include "engine/draw/Renderer.h"
#include "engine/text/Label.h"

namespace Engine {

// A text in the world, in a box about its object or, without one, from the object on. Like the pixels of pictures, a hundred
// units of its font size make one of the world.
class TextRenderer : public Renderer, public Label {
public:
    Rect Bounds() const override;

protected:
    void Paint(DrawList& list, const Engine::Color& color) const override;
    Vector2 BoxSize() const override;
    void OnTextChanged() override { BoundsChanged(); }

private:
    Vector2 _size;  // in world units before scaling

    REFLECTED
};

}
