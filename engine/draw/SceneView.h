#pragma once
#include "engine/object/Vector.h"
#include "engine/scene/LayerMask.h"

namespace Engine {

class DrawList;
class Renderer;

// All renderers that are switched on, and what of them a camera sees, in drawing order.
class SceneView {
public:
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    static void Draw(DrawList& list, const Rect& area, LayerMask layers);
};

}
