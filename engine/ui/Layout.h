#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// Lays groups out: once a frame those where something changed, and at once for whoever needs the sizes now.
class Layout {
public:
    // What the element wants, or who stands in its group, has changed.
    static void Mark(RectTransform& rectangle);
    static void RebuildNow(RectTransform& rectangle);
    // All that is marked, in all canvases, whose own sizes are made current first.
    static void UpdateAll();

private:
    friend class RectTransform;

    // The engine itself resized it: the group that is doing so knows.
    static void MarkResized(RectTransform& rectangle);
    static void Rebuild(RectTransform& root);
    static void GatherMembers(RectTransform& rectangle);
    static void MeasureTree(RectTransform& rectangle, Axis axis);
    static void ArrangeTree(RectTransform& rectangle, Axis axis);
};

}
