#include "engine/draw/SceneView.h"

#include "engine/draw/Renderer.h"
#include "engine/draw/SortingGroup.h"
#include "engine/object/Guard.h"

#include <algorithm>
#include <bit>

namespace Engine {

namespace {

// In the order in which they were switched on, with holes until the next drawing.
std::vector<Renderer*> renderers;
bool hasHoles = false;

// A renderer, or a group with a list of its own.
struct Entry {
    std::uint64_t Key;
    const Renderer* Thing;
    int Group;
};
// The first list is that of the world itself. They keep their memory from frame to frame.
std::vector<std::vector<Entry>> lists;
int listCount = 0;
std::uint64_t view = 0;

std::uint64_t KeyOf(SortingLayer layer, int order, float y) {
    // The bits of floats sort like integers once the negative ones are turned round; higher up is drawn earlier.
    const auto bits = std::bit_cast<std::uint32_t>(-y);
    const std::uint32_t height = bits ^ (bits >> 31 ? 0xffffffffu : 0x80000000u);
    constexpr int Limit = 1 << 23;
    const auto place = static_cast<std::uint64_t>(std::clamp(order, -Limit, Limit - 1) + Limit);
    return static_cast<std::uint64_t>(layer) << 56 | place << 32 | height;
}

int NewList() {
    if (listCount == static_cast<int>(lists.size())) lists.emplace_back();
    lists[static_cast<std::size_t>(listCount)].clear();
    return listCount++;
}

void DrawSorted(DrawList& list, int number, void (*draw)(const Renderer&, DrawList&)) {
    auto& entries = lists[static_cast<std::size_t>(number)];
    const auto before = [](const Entry& a, const Entry& b) { return a.Key < b.Key; };
    if (!std::is_sorted(entries.begin(), entries.end(), before)) std::stable_sort(entries.begin(), entries.end(), before);
    for (const Entry& entry : entries) {
        if (entry.Thing) draw(*entry.Thing, list);
        else DrawSorted(list, entry.Group, draw);
    }
}

}

void SceneView::Add(Renderer& renderer) {
    renderer._place = renderers.size();
    renderers.push_back(&renderer);
}

void SceneView::Remove(Renderer& renderer) {
    renderers[renderer._place] = nullptr;
    hasHoles = true;
}

void SceneView::Draw(DrawList& list, const Rect& area, LayerMask layers) {
    if (std::exchange(hasHoles, false)) {
        std::erase(renderers, nullptr);
        for (std::size_t i = 0; i < renderers.size(); ++i) renderers[i]->_place = i;
    }
    ++view;
    listCount = 0;
    NewList();
    const auto listOf = [](SortingGroup* group, const auto& self) -> int {
        if (!group) return 0;
        if (group->_view == view) return group->_members;
        group->_view = view;
        group->_members = NewList();
        const int outer = self(SortingGroup::Above(group->Owner().Parent().Get()), self);
        lists[static_cast<std::size_t>(outer)].push_back(
            {KeyOf(group->_sortingLayer, group->_sortingOrder, group->Owner().Position().Y), nullptr, group->_members});
        return group->_members;
    };
    for (const Renderer* renderer : renderers) {
        const Object& owner = renderer->Owner();
        if (!layers.Contains(owner.Layer()) || !renderer->Bounds().Overlaps(area)) continue;
        lists[static_cast<std::size_t>(listOf(renderer->Group(), listOf))].push_back(
            {KeyOf(renderer->_sortingLayer, renderer->_sortingOrder, owner.Position().Y), renderer, 0});
    }
    DrawSorted(list, 0, [](const Renderer& renderer, DrawList& to) {
        Guard([&] { renderer.Draw(to); }, [&] { return PlaceOf(renderer, "Paint"); });
    });
}

}
