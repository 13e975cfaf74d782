#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Engine {
class GridLayoutGroup;
class RectTransform;
}

namespace UI::Util {

enum class GridViewShowType { FitInGrid = 0, FitInHorizontal, FitInVertical };

// Sizes the cells of a grid so that its columns or rows fill a rectangle.
class AutoGridSizer : public Engine::Component {
public:
    GridViewShowType showType = GridViewShowType::FitInHorizontal;
    Engine::Ref<Engine::GridLayoutGroup> grid;
    Engine::Ref<Engine::RectTransform> parent;
    bool preserveAspect = false;
    int overrideChildCount = 0;  // 0: as many as there are

    int ChildCount() const;
    void AutoSizeGridCell();
    void AutoSizeGridCellAtEndOfFrame();

protected:
    void OnStarted() override;
    void OnEnabled() override;

private:
    void OnForceAdjustCanvases();
    Engine::Routine EndOfFrameRoutine();

    bool _resizeOnEnable = false;

    REFLECTED
};

}
