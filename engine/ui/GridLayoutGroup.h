/*
 * Declares a layout group whose members get one common cell size, with setters that ask for a new
 * layout.
 */
#pragma once
#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Flexible: as many columns as fit.
enum class GridConstraint { Flexible, FixedColumnCount, FixedRowCount };

// Places children row by row in cells of one size.
class GridLayoutGroup : public LayoutGroup {
public:
    Vector2 CellSize() const { return _cellSize; }
    void SetCellSize(Vector2 size);
    Vector2 Spacing() const { return _spacing; }
    void SetSpacing(Vector2 spacing);
    GridConstraint Constraint() const { return _constraint; }
    void SetConstraint(GridConstraint constraint);
    int ConstraintCount() const { return _constraintCount; }
    // Counts below 1 are raised to 1. A flexible grid takes no notice of the count.
    void SetConstraintCount(int count);

protected:
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    // Returns at least 1, so callers may divide by it.
    int ColumnsFor(int members) const;
    float LengthOf(Axis axis, int cells) const;

    Vector2 _cellSize{100, 100}, _spacing;
    GridConstraint _constraint = GridConstraint::Flexible;
    int _constraintCount = 2;

    REFLECTED
};

}
