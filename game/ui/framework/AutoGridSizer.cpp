/*
 * Works out the cell size of a grid from the rectangle it is to fill. AutoSizeGridCell calculates
 * at once when the component starts; later requests wait for the end of the frame. A signal that
 * comes while the object is inactive is kept in _resizeOnEnable and made good in OnEnabled.
 */
#include "game/ui/framework/AutoGridSizer.h"

#include "engine/object/Reflect.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"

REFLECT_ENUM(UI::Util::GridViewShowType, FitInGrid, FitInHorizontal, FitInVertical)
REFLECT(UI::Util::AutoGridSizer, Engine::Component)
    FIELD(showType)
    FIELD(grid)
    FIELD(parent)
    FIELD(preserveAspect)
    FIELD(overrideChildCount)
    OPERATION(AutoSizeGridCell)
    OPERATION(AutoSizeGridCellAtEndOfFrame)
END

namespace UI::Util {

using ::Core::Signals::Signals;

void AutoGridSizer::OnStarted() {
    Component::OnStarted();
    AutoSizeGridCell();
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().AddListener(Engine::Bind<&AutoGridSizer::OnForceAdjustCanvases>(this));
}

void AutoGridSizer::OnForceAdjustCanvases() {
    if (Owner().IsActiveInHierarchy()) AutoSizeGridCellAtEndOfFrame();
    else _resizeOnEnable = true;
}

void AutoGridSizer::OnEnabled() {
    Component::OnEnabled();
    // The exchange also clears the flag, so several missed signals cost one resize.
    if (std::exchange(_resizeOnEnable, false)) AutoSizeGridCellAtEndOfFrame();
}

void AutoGridSizer::AutoSizeGridCellAtEndOfFrame() { StartRoutine(EndOfFrameRoutine()); }

Engine::Routine AutoGridSizer::EndOfFrameRoutine() {
    // The size of the parent is read after the wait and so includes what changed during the frame.
    co_await Engine::EndOfFrame();
    AutoSizeGridCell();
}

int AutoGridSizer::ChildCount() const { return overrideChildCount > 0 ? overrideChildCount : grid->Owner().ChildCount(); }

void AutoGridSizer::AutoSizeGridCell() {
    const int columns = grid->ConstraintCount(), children = ChildCount();
    const int rows = columns > 0 ? children / columns : 0;
    const Engine::Vector2 room = parent->Size(), cell = grid->CellSize(), spacing = grid->Spacing();
    const auto padding = Engine::Vector2{static_cast<float>(grid->Padding().Horizontal()), static_cast<float>(grid->Padding().Vertical())};
    const auto n = static_cast<float>(columns), rowCount = static_cast<float>(rows), count = static_cast<float>(children);
    const bool hasColumns = grid->Constraint() == Engine::GridConstraint::FixedColumnCount;
    // Nothing to divide by: the cells stay as they are.
    const bool keepsCellsAspect = preserveAspect && showType != GridViewShowType::FitInGrid;
    if (columns <= 0 || children <= 0 || (keepsCellsAspect && (cell.X == 0 || cell.Y == 0))) return;

    if (showType == GridViewShowType::FitInGrid) {
        if (rows == 0) return;
        Engine::Vector2 size{room.X / n, room.Y / rowCount};
        // Keeping the aspect means square cells here: 400 by 240 with 4 columns and 3 rows gives
        // 100 by 80, hence 80 by 80.
        if (preserveAspect) size.X = size.Y = std::min(size.X, size.Y);
        return grid->SetCellSize(Engine::Vector2{std::abs(size.X), std::abs(size.Y)} - padding - spacing);
    }
    if (!hasColumns) return;
    // One spacing is taken off per column: 320 wide, padding 20, spacing 10 and 3 columns give
    // (320 - 20 - 30) / 3 = 90.
    Engine::Vector2 size{(room.X - padding.X - spacing.X * n) / n, 0};
    if (showType == GridViewShowType::FitInHorizontal) {
        // With fewer children than columns, rows is 0 and cannot divide; the aspect needs no rows.
        if (!preserveAspect && rows == 0) return;
        size.Y = preserveAspect ? size.X * (cell.Y / cell.X) : (room.Y - padding.Y - spacing.Y * rowCount) / rowCount;
    } else {
        // The height is shared among the children, not the rows.
        size.Y = (room.Y - padding.Y - spacing.Y * count) / count;
        if (preserveAspect) size.X = size.Y * (cell.X / cell.Y);
    }
    grid->SetCellSize({std::abs(size.X), std::abs(size.Y)});
}

}
