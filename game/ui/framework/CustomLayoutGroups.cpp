/*
 * Lays a row or column out several times within one frame, by starting further passes from inside
 * its own Arrange.
 */
#include "game/ui/framework/CustomLayoutGroups.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

REFLECT(UI::Util::CustomHorizontalLayoutGroup, Engine::HorizontalLayoutGroup)
    FIELD(_extraTimesToRebuild)
END
REFLECT(UI::Util::CustomVerticalLayoutGroup, Engine::VerticalLayoutGroup)
    FIELD(_extraTimesToRebuild)
END

namespace UI::Util {

// Once a frame: the passes inside find the frame's number set.
static void RebuildAgain(Engine::RectTransform& rectangle, int times, int& frame) {
    if (frame == Engine::Time::FrameNumber()) return;
    // Must be set before the loop: a rebuild that reaches this group's Arrange again would
    // otherwise start another loop without end.
    frame = Engine::Time::FrameNumber();
    for (int i = 0; i < times; ++i) Engine::Layout::RebuildNow(rectangle);
}

void CustomHorizontalLayoutGroup::Arrange(Engine::Axis axis) {
    HorizontalLayoutGroup::Arrange(axis);
    // Starts after the base class has arranged the row's main axis; the column does so on the
    // vertical one.
    if (axis == Engine::Axis::Horizontal) RebuildAgain(Rectangle(), _extraTimesToRebuild, _frame);
}

void CustomVerticalLayoutGroup::Arrange(Engine::Axis axis) {
    VerticalLayoutGroup::Arrange(axis);
    if (axis == Engine::Axis::Vertical) RebuildAgain(Rectangle(), _extraTimesToRebuild, _frame);
}

}
