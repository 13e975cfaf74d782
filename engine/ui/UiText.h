#pragma once
#include "engine/text/Label.h"
#include "engine/ui/Graphic.h"

namespace Engine {

// A text in the interface, with rich-text tags, inside its rectangle. In a group it asks for the room that its lines take.
class UiText : public Graphic, public Label {
public:
    // The id of the link at a point of the screen; none beside all links.
    std::optional<std::string> LinkAtScreenPoint(Vector2 screenPoint);

protected:
    void OnBuilt() override;
    void Paint(DrawList& list, const Engine::Color& color, const UiContext& context) override;
    Vector2 BoxSize() const override;
    float SmallestSize() const override;
    void OnTextChanged() override { MarkLayout(); }
    void OnContextChanged() override;
    RoomWish Wish(Axis axis) const override;

private:
    mutable std::optional<float> _smallestSize;

    REFLECTED
};

}
