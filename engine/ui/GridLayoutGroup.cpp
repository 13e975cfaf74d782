/*
 * Measures and places children in a grid of equal cells, row by row. ColumnsFor settles the number
 * of columns for both passes, and LengthOf turns cells into a length with the gaps between them.
 * The horizontal pass has to be complete before the vertical one, since a flexible grid counts its
 * columns from the width it was given.
 */
#include "engine/ui/GridLayoutGroup.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT_ENUM(Engine::GridConstraint, Flexible, FixedColumnCount, FixedRowCount)
REFLECT(Engine::GridLayoutGroup, Engine::LayoutGroup)
    FIELD(_cellSize)
    FIELD(_spacing)
    FIELD(_constraint)
    FIELD(_constraintCount)
END

namespace Engine {

void GridLayoutGroup::SetCellSize(Vector2 size) {
    _cellSize = size;
    MarkLayout();
}

void GridLayoutGroup::SetSpacing(Vector2 spacing) {
    _spacing = spacing;
    MarkLayout();
}

void GridLayoutGroup::SetConstraint(GridConstraint constraint) {
    _constraint = constraint;
    MarkLayout();
}

void GridLayoutGroup::SetConstraintCount(int count) {
    _constraintCount = std::max(count, 1);
    MarkLayout();
}

int GridLayoutGroup::ColumnsFor(int members) const {
    const int count = std::max(_constraintCount, 1);
    if (_constraint == GridConstraint::FixedColumnCount) return count;
    // Rounds up: 5 members in 2 rows need (5 + 1) / 2 = 3 columns.
    if (_constraint == GridConstraint::FixedRowCount) return std::max((members + count - 1) / count, 1);
    const float step = _cellSize.X + _spacing.X;
    // One spacing is added to the room below because the last column has none after it: room 320
    // with cells of 100 and spacing 10 gives 330 / 110 = 3 columns.
    const float room = Rectangle().Width() - static_cast<float>(Padding().Horizontal());
    // A hair more than the room, since sizes that were computed may fall short of a whole number.
    return step > 0 ? std::max(static_cast<int>((room + _spacing.X + 0.001f) / step), 1) : 1;
}

float GridLayoutGroup::LengthOf(Axis axis, int cells) const {
    return cells > 0 ? static_cast<float>(cells) * (Along(_cellSize, axis) + Along(_spacing, axis)) - Along(_spacing, axis) : 0;
}

void GridLayoutGroup::Measure(Axis axis) {
    const auto& members = Rectangle().Members();
    const int count = static_cast<int>(members.size());
    const auto padding = static_cast<float>(PaddingAlong(axis));
    if (axis == Axis::Horizontal && _constraint == GridConstraint::Flexible) {
        const int square = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
        // The width isn't settled yet, so the grid asks for one column at least and prefers a
        // square: 5 members give ceil(2.24) = 3 columns.
        return SetWish(axis, {padding + LengthOf(axis, std::min(count, 1)), padding + LengthOf(axis, square), -1, 0});
    }
    const int columns = ColumnsFor(count);
    const int cells = axis == Axis::Horizontal ? columns : (count + columns - 1) / columns;
    const float length = padding + LengthOf(axis, cells);
    SetWish(axis, {length, length, -1, 0});
}

void GridLayoutGroup::Arrange(Axis axis) {
    const auto& members = Rectangle().Members();
    const int count = static_cast<int>(members.size());
    const int columns = ColumnsFor(count);
    // A row that isn't full is aligned by the cells it has: 2 members in 4 columns count as 2.
    const int used = axis == Axis::Horizontal ? std::min(columns, count) : (count + columns - 1) / columns;
    const float start = StartOf(axis, LengthOf(axis, used));
    // Placing a child may lead to another pass over the group, so the size of the list is read
    // again at each step.
    for (int i = 0; i < count && i < static_cast<int>(members.size()); ++i) {
        const int cell = axis == Axis::Horizontal ? i % columns : i / columns;
        members[static_cast<std::size_t>(i)]->Place(
            axis, start + static_cast<float>(cell) * (Along(_cellSize, axis) + Along(_spacing, axis)), Along(_cellSize, axis));
    }
}

}
