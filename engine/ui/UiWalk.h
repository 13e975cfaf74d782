#pragma once
#include "engine/ui/UiComponent.h"

#include <functional>

namespace Engine {

class DrawList;

// Goes over what can be seen of the interface, in the order in which it is drawn.
class UiWalk {
public:
    using Visitor = std::function<void(Graphic& graphic, const UiContext& context)>;

    static void Visit(const Visitor& visit);
    static void Paint(DrawList& list);
    // The topmost graphic that takes hits at this point; none when the finger goes through to the world.
    static Ref<Graphic> GraphicAt(Vector2 screenPoint);

private:
    static void VisitBelow(const RectTransform& rectangle, UiContext context, const Canvas* sheet, const Visitor& visit);
};

}
