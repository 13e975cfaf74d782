#pragma once
#include "engine/draw/Mesh.h"
#include "engine/draw/Renderer.h"

namespace Engine {

// Shows a flat shape with the main texture of its material: the ground, a camera's picture.
class MeshRenderer : public Renderer {
public:
    // Never none; without one of its own it is a square.
    const Asset<Mesh>& Shape() const;

    Rect Bounds() const override;

protected:
    void Paint(DrawList& list, const Engine::Color& color) const override;

private:
    Asset<Mesh> _shape;

    REFLECTED
};

}
