/*
 * Draws a label in the world: sizes are kept in world units, turned into font units for the label,
 * and turned back by the matrix it is painted with.
 */
#include "engine/text/TextRenderer.h"

#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::TextRenderer, Engine::Renderer)
    FIELD(_text)
    FIELD(_style)
    FIELD(_size)
END

namespace Engine {

static constexpr float Unit = 0.01f;

// 2 world units are 200 for the label.
Vector2 TextRenderer::BoxSize() const { return _size / Unit; }

Rect TextRenderer::Bounds() const {
    const Rect area = TextArea();
    return ToWorld(Owner(), {area.X * Unit - _size.X / 2, area.Y * Unit - _size.Y / 2, area.Width * Unit, area.Height * Unit});
}

void TextRenderer::Paint(DrawList& list, const Engine::Color& color) const {
    Matrix matrix = Owner().LocalToWorld();
    matrix.X = matrix.X * Unit;
    matrix.Y = matrix.Y * Unit;
    const Ref<Camera> camera = Camera::Main();
    // The orthographic size is half the view's height: 1080 pixels at size 5 give 108 per world
    // unit.
    const float pixelsPerUnit = camera ? camera->PixelArea().Height / (2 * camera->OrthographicSize()) : 100;
    list.SetTransform(matrix);
    // The matrix already holds Unit, so this is pixels per font unit.
    Label::Paint(list, BoxSize() / -2, color, pixelsPerUnit * matrix.Y.Length());
    list.ResetTransform();
}

}
