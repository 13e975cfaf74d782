#pragma once
#include "engine/object/TextForm.h"
#include "engine/object/Vector.h"
#include "engine/ui/UiComponent.h"

#include <string>

namespace Engine {

// Room left free inside a group's edges. In files "8" for all sides, "8 4" for the sides and above and below, or
// "left right top bottom".
struct Insets {
    int Left = 0, Right = 0, Top = 0, Bottom = 0;

    int Horizontal() const { return Left + Right; }
    int Vertical() const { return Top + Bottom; }
    bool operator==(const Insets&) const = default;
};
template <>
struct TextForm<Insets> {
    static std::string ToText(const Insets& insets);
    static Insets FromText(std::string_view text);
};

enum class Alignment {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};
// 0 for left or top, 0.5 for the middle, 1 for right or bottom.
float FractionOf(Alignment alignment, Axis axis);

// The base of components that place their object's children.
class LayoutGroup : public UiComponent {
public:
    const Insets& Padding() const { return _padding; }
    void SetPadding(const Insets& padding);  // always asks for a new layout
    Alignment ChildAlignment() const { return _alignment; }
    void SetChildAlignment(Alignment alignment);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    bool ArrangesChildren() const override { return true; }
    RoomWish Wish(Axis axis) const override { return _wishes[static_cast<int>(axis)]; }
    void SetWish(Axis axis, RoomWish wish) { _wishes[static_cast<int>(axis)] = wish; }

    int PaddingAlong(Axis axis) const { return axis == Axis::Horizontal ? _padding.Horizontal() : _padding.Vertical(); }
    int PaddingBefore(Axis axis) const { return axis == Axis::Horizontal ? _padding.Left : _padding.Top; }
    // Where content of this length begins.
    float StartOf(Axis axis, float length) const;

private:
    Insets _padding;
    Alignment _alignment = Alignment::UpperLeft;
    RoomWish _wishes[2];

    REFLECTED
};

}
