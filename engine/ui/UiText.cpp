/*
 * Lays a Label out in the box of its RectTransform and paints it there. Until the object is built,
 * the box and the smallest letter size are zero; OnBuilt then drops what was laid out with them.
 * The smallest size is worked out on demand and kept until the context changes.
 */
#include "engine/ui/UiText.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::UiText, Engine::Graphic)
    FIELD(_text)
    FIELD(_style)
END

namespace Engine {

Vector2 UiText::BoxSize() const { return IsBuilt() ? Rectangle().Size() : Vector2{}; }

void UiText::OnBuilt() {
    Graphic::OnBuilt();
    ForgetLayout();
}

float UiText::SmallestSize() const {
    if (!IsBuilt()) return 0;
    if (!_smallestSize) {
        const UiContext context = Context();
        // What stands around it may be drawn larger or smaller for good; what just unfolds isn't.
        const float scale = std::clamp(Owner().WorldScale().X / context.PixelsPerUnit, 0.75f, 1.5f);
        // Letters that are drawn larger may be smaller in canvas units: with SmallestLetters 12, a
        // scale of 3 is held at 1.5 and gives 8.
        _smallestSize = context.SmallestLetters / scale;
    }
    return *_smallestSize;
}

void UiText::OnContextChanged() {
    Graphic::OnContextChanged();
    const auto before = std::exchange(_smallestSize, std::nullopt);
    // Lines are broken again only if the size had been asked for before and now differs.
    if (before && *before != SmallestSize()) BreakAnew();
}

void UiText::Paint(DrawList& list, const Engine::Color& color, const UiContext& context) {
    Label::Paint(list, Rectangle().LocalRect().Position(), color, context.PixelsPerUnit);
}

RoomWish UiText::Wish(Axis axis) const {
    // Its width is final when its height is asked for.
    const float length = axis == Axis::Horizontal ? PreferredSize().X : PreferredSize(BoxSize().X).Y;
    return {0, length, -1, 0};
}

std::optional<std::string> UiText::LinkAtScreenPoint(Vector2 screenPoint) {
    return LinkAt(Rectangle().ScreenToLocal(screenPoint) - Rectangle().LocalRect().Position());
}

}
