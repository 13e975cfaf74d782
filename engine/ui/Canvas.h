#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// A sheet of the interface. The topmost one covers the whole screen; what stands below it is drawn in the order of the
// hierarchy, later things above earlier ones. Sheets are drawn by sorting order.
class Canvas : public UiComponent {
public:
    // In screen pixels.
    Vector2 PixelSize() const;
    // Screen pixels for each unit; see CanvasScaler.
    float ScaleFactor() const;
    // Up to 32767. A canvas inside another one with the order 0 stays in its place there.
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order) { _sortingOrder = order; }
    bool IsRoot() const;

    // The visible sheets that are drawn as a whole, the lowest first.
    static std::vector<Ref<Canvas>> InDrawingOrder();

    // Makes every sheet as large as the screen is now.
    static void FitAllToScreen();

protected:
    void OnBuilt() override;
    void Narrow(UiContext& context) const override;
    const Canvas* AsCanvas() const override { return this; }

private:
    friend class CanvasScaler;
    friend class UiWalk;

    bool IsSheetOfItsOwn() const { return _sortingOrder != 0 || IsRoot(); }
    void FitToScreen();

    int _sortingOrder = 0;
    Vector2 _fittedSize;  // in units

    REFLECTED
};

}
