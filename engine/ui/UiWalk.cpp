/*
 * Walks the rectangles of the canvases depth first, narrowing a context of clip, alpha and hit
 * taking on the way down, and hands over at most one graphic for each object. Paint and GraphicAt
 * share this walk, so the order of drawing also decides what is hit.
 */
#include "engine/ui/UiWalk.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Screen.h"
#include "engine/object/Guard.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

void UiWalk::Visit(const Visitor& visit) {
    for (const auto& sheet : Canvas::InDrawingOrder()) {
        const RectTransform* outer = sheet->Rectangle().Outer();
        UiContext context;
        // The sheet's own rectangle is left to VisitBelow, so that its parts don't narrow the
        // context twice.
        for (; outer; outer = outer->Outer()) outer->Narrow(context);
        VisitBelow(sheet->Rectangle(), context, sheet.Get(), visit);
    }
}

// The context is passed by value: what an object narrows holds for its children but not for its
// siblings.
void UiWalk::VisitBelow(const RectTransform& rectangle, UiContext context, const Canvas* sheet, const Visitor& visit) {
    Graphic* graphic = nullptr;
    for (const auto& handle : rectangle._parts) {
        UiComponent* part = handle.Get();
        if (!part) continue;
        const Canvas* canvas = part->AsCanvas();
        // A nested canvas ends the branch here when it is disabled or is a sheet of its own, which
        // would otherwise be visited twice. The starting sheet is let through, or nothing of it
        // would be visited.
        if (canvas && canvas != sheet && (!canvas->IsEnabled() || canvas->IsSheetOfItsOwn())) return;
        if (!part->IsEnabled()) continue;
        part->Narrow(context);
        if (Graphic* found = part->AsGraphic()) graphic = found;
    }
    // Waits until the loop is over, so that a part listed after the graphic still narrows its
    // context.
    if (graphic) visit(*graphic, context);
    for (const Object* child : rectangle._object->ChildPointers())
        if (const RectTransform* inner = RectTransform::Of(*child); inner && child->IsActive()) VisitBelow(*inner, context, sheet, visit);
}

void UiWalk::Paint(DrawList& list) {
    const Rect screen{0, 0, Screen::Size().X, Screen::Size().Y};
    Visit([&](Graphic& graphic, const UiContext& context) {
        Color color = graphic.Color() * graphic.Tint();
        color.A *= context.Alpha;
        if (color.A <= 0 || !context.Clip.Overlaps(screen)) return;
        list.SetTransform(graphic.Owner().LocalToWorld());
        list.SetClip(context.Clip);
        Guard([&] { graphic.Paint(list, color, context); }, [&] { return PlaceOf(graphic, "Paint"); });
    });
    list.ResetTransform();
    list.ResetClip();
}

Ref<Graphic> UiWalk::GraphicAt(Vector2 screenPoint) {
    Graphic* topmost = nullptr;
    Visit([&](Graphic& graphic, const UiContext& context) {
        // Goes on after a hit: later graphics lie on top, so the last match wins.
        if (context.TakesHits && graphic.IsHitTarget() && context.Clip.Contains(screenPoint) && graphic.IsHit(screenPoint))
            topmost = &graphic;
    });
    return topmost;
}

}
