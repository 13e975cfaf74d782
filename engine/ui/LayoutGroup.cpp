/*
 * Holds what layout groups share: padding with its text form, alignment, and where content begins.
 * Setting these and switching the group on or off ask for a new layout.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

#include <sstream>

REFLECT_ENUM(
    Engine::Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight)

REFLECT(Engine::LayoutGroup, Engine::UiComponent)
    FIELD(_padding)
    FIELD(_alignment)
END

namespace Engine {

std::string TextForm<Insets>::ToText(const Insets& insets) {
    return Format("{0} {1} {2} {3}", insets.Left, insets.Right, insets.Top, insets.Bottom);
}

Insets TextForm<Insets>::FromText(std::string_view text) {
    std::istringstream stream{std::string(text)};
    std::vector<int> numbers;
    for (int number; stream >> number;) numbers.push_back(number);
    // The end must have been reached: "8 z" stops at the letter and is refused, as are three
    // numbers.
    if (stream.eof() && numbers.size() == 1) return {numbers[0], numbers[0], numbers[0], numbers[0]};
    if (stream.eof() && numbers.size() == 2) return {numbers[0], numbers[0], numbers[1], numbers[1]};
    if (stream.eof() && numbers.size() == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
    throw FormatError("\"" + std::string(text) + "\" should be one, two or four whole numbers");
}

float FractionOf(Alignment alignment, Axis axis) {
    // The order of the enum counts: LowerCenter is 7, so 7 % 3 = 1 gives 0.5 across and 7 / 3 = 2
    // gives 1 down.
    const int place = static_cast<int>(alignment);
    return static_cast<float>(axis == Axis::Horizontal ? place % 3 : place / 3) * 0.5f;
}

void LayoutGroup::SetPadding(const Insets& padding) {
    _padding = padding;
    MarkLayout();
}

void LayoutGroup::SetChildAlignment(Alignment alignment) {
    _alignment = alignment;
    MarkLayout();
}

void LayoutGroup::OnEnabled() { MarkLayout(); }
void LayoutGroup::OnDisabled() { MarkLayout(); }

float LayoutGroup::StartOf(Axis axis, float length) const {
    // Size 300, padding 10 on both sides and content 100 leave 180, so centred content begins at
    // 10 + 90 = 100. Content that is too long makes this negative, and when centred it sticks out
    // equally on both sides.
    const float free = Along(Rectangle().Size(), axis) - static_cast<float>(PaddingAlong(axis)) - length;
    return static_cast<float>(PaddingBefore(axis)) + free * FractionOf(_alignment, axis);
}

}
