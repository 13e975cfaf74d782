#pragma once
#include "engine/object/Vector.h"
#include "engine/scene/LayerMask.h"

namespace Engine {

class DrawList;
class Object;
class Renderer;
class SortingGroup;

// All renderers that are switched on, and what of them a camera sees, in drawing order.
class SceneView {
public:
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    // Its bounds or its place in the order may be others than before.
    static void Touch(Renderer& renderer);
    // All on the object and below it: they may belong to another group.
    static void TouchBelow(const Object& object);
    static void Draw(DrawList& list, const Rect& area, LayerMask layers);
    // What begins outside of the area and no farther than `margin` from it, in no order.
    static void DrawAround(DrawList& list, const Rect& area, float margin, LayerMask layers);

private:
    static void Refresh();
    static int ListOf(SortingGroup* group);
};

}
