#pragma once
#include "engine/object/Vector.h"
#include "engine/scene/LayerMask.h"

namespace Engine {

class DrawList;
class Renderer;
class SortingGroup;

// All renderers that are switched on, and what of them a camera sees, in drawing order.
class SceneView {
public:
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    // Its bounds or its place in the order may be others than before.
    static void Touch(Renderer& renderer);
    static void Draw(DrawList& list, const Rect& area, LayerMask layers);

private:
    static void Refresh();
    static int ListOf(SortingGroup* group);
};

}
