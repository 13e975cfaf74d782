/*
 * Collects the outermost groups in which something changed and lays them out, in UpdateAll or at
 * once in RebuildNow. Rebuild gathers the members of a tree of groups, then measures from the
 * leaves up and arranges from the root down, one axis after the other. The list of marks and the
 * stack of roots in work are shared by all calls, so a layout can tell its own resizing from a
 * change outside.
 */
#include "engine/ui/Layout.h"

#include "engine/object/Guard.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

namespace {

std::vector<Ref<RectTransform>> marked;
std::vector<const RectTransform*> inWork;

bool IsInWork(const RectTransform* rectangle) { return std::find(inWork.begin(), inWork.end(), rectangle) != inWork.end(); }

int DepthOf(const RectTransform& rectangle) {
    int depth = 0;
    for (const RectTransform* outer = rectangle.Outer(); outer; outer = outer->Outer()) ++depth;
    return depth;
}

}

void Layout::Mark(RectTransform& rectangle) {
    // Groups that stand directly in groups are laid out together, from the outermost.
    RectTransform* root = rectangle.NeedsLayout() ? &rectangle : nullptr;
    // A row in a column in a plain panel marks the column: the walk ends at the first parent that
    // arranges no children.
    for (RectTransform* outer = rectangle.Outer(); outer && outer->ArrangesChildren(); outer = outer->Outer()) root = outer;
    if (!root || root->_isMarkedForLayout || !root->Owner().IsActiveInHierarchy()) return;
    root->_isMarkedForLayout = true;
    marked.emplace_back(root);
}

void Layout::MarkResized(RectTransform& rectangle) {
    // A root in work sets these sizes itself, and marking it again for them would keep the layout
    // from settling.
    if (!inWork.empty()) {
        if (IsInWork(&rectangle)) return;
        for (RectTransform* outer = rectangle.Outer(); outer && outer->ArrangesChildren(); outer = outer->Outer())
            if (IsInWork(outer)) return;
    }
    Mark(rectangle);
}

void Layout::RebuildNow(RectTransform& rectangle) {
    if (rectangle.NeedsLayout()) Rebuild(rectangle);
    // Groups further down that stand in no group of their own may have been resized or filled.
    for (int round = 0; round < 20; ++round) {
        // Copied first, because a rebuild may add to the marks while they are walked.
        std::vector<Ref<RectTransform>> below;
        for (const auto& root : marked)
            if (root && root->Owner().IsBelow(rectangle.Owner())) below.push_back(root);
        if (below.empty()) return;
        for (const auto& root : below)
            if (root && root->_isMarkedForLayout) Rebuild(*root);
        std::erase_if(marked, [](const auto& root) { return !root || !root->_isMarkedForLayout; });
    }
}

void Layout::UpdateAll() {
    Canvas::FitAllToScreen();
    // A layout may resize what holds further groups. Whatever never settles goes on in the next frame.
    for (int round = 0; round < 20 && !marked.empty(); ++round) {
        std::vector<std::pair<int, Ref<RectTransform>>> roots;
        // Emptied before the work, so marks made by a rebuild wait for the next round.
        for (const auto& root : std::exchange(marked, {}))
            if (root) roots.emplace_back(DepthOf(*root), root);
        // Outer roots come first, as they may resize those within.
        std::stable_sort(roots.begin(), roots.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        for (const auto& [depth, root] : roots)
            if (root && root->_isMarkedForLayout) Rebuild(*root);
    }
}

void Layout::Rebuild(RectTransform& root) {
    // Cleared first, so that a change during the layout can mark the root again.
    root._isMarkedForLayout = false;
    inWork.push_back(&root);
    Guard(
        [&] {
            GatherMembers(root);
            // Heights may depend on widths, as in a flexible grid, so the horizontal axis is
            // finished first.
            for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
                MeasureTree(root, axis);
                ArrangeTree(root, axis);
            }
        },
        [&] { return "layout of " + root.Owner().Path(); });
    inWork.pop_back();
}

void Layout::GatherMembers(RectTransform& rectangle) {
    rectangle._members.clear();
    rectangle._needsMeasuring = rectangle.NeedsLayout();
    if (!rectangle._needsMeasuring || !rectangle.ArrangesChildren()) return;
    for (const Object* child : rectangle.Owner().ChildPointers()) {
        RectTransform* member = RectTransform::Of(*child);
        if (!member || !member->TakesPartInLayout()) continue;
        rectangle._members.push_back(member);
        GatherMembers(*member);
    }
}

void Layout::MeasureTree(RectTransform& rectangle, Axis axis) {
    // Children first: a group's Measure may read what its members wish.
    for (std::size_t i = 0; i < rectangle._members.size(); ++i) MeasureTree(*rectangle._members[i], axis);
    if (rectangle._needsMeasuring) {
        rectangle.ForEachPart([axis](UiComponent& part) { part.Measure(axis); });
        rectangle.ForEachPart([axis](UiComponent& part) { part.FitItself(axis); });
    }
    rectangle._measured[static_cast<int>(axis)] = rectangle.Wish(axis);
}

void Layout::ArrangeTree(RectTransform& rectangle, Axis axis) {
    if (rectangle._members.empty()) return;
    rectangle.ForEachPart([axis](UiComponent& part) { part.Arrange(axis); });
    // Members have their new sizes by now and can arrange their own children within them.
    for (std::size_t i = 0; i < rectangle._members.size(); ++i) ArrangeTree(*rectangle._members[i], axis);
}

}
