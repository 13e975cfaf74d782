#include "engine/draw/SceneView.h"

#include "engine/draw/Renderer.h"
#include "engine/draw/SortingGroup.h"
#include "engine/object/Guard.h"
#include "engine/object/ParentWatch.h"

#include <algorithm>
#include <bit>

namespace Engine {

namespace {

// What is needed to sort and cull a renderer, close together in memory; the thing itself is only touched when it is drawn.
struct Slot {
    std::uint64_t Key = 0;
    Renderer* Thing;  // none after it was switched off
    const Object* Owner;
    SortingGroup* Group = nullptr;
    Rect Bounds{};
    std::uint32_t Placement = 0;  // at which this was true
    int Layer = 0;
    bool IsStale = true, IsSeen = true;
};
// In drawing order, groups left aside. From frame to frame little changes in it, so that sorting is a matter of few steps.
std::vector<Slot> slots;
bool hasHoles = false;

// The parts of a group, or the world itself: renderers in their order, and groups with lists of their own.
struct Part {
    std::uint64_t Key;
    const Renderer* Thing;
};
struct List {
    std::vector<Part> Things;
    std::vector<std::pair<std::uint64_t, int>> Groups;
};
// The first one is the world. They keep their memory from frame to frame.
std::vector<List> lists;
int listCount = 0;
std::uint64_t view = 0;

std::uint64_t KeyOf(SortingLayer layer, int order, const Object& object) {
    // The bits of floats sort like integers once the negative ones are turned round; higher up is drawn earlier.
    const auto bits = std::bit_cast<std::uint32_t>(-object.LocalToWorld().Origin.Y);
    const std::uint32_t height = bits ^ (bits >> 31 ? 0xffffffffu : 0x80000000u);
    constexpr int Limit = 1 << 23;
    const auto place = static_cast<std::uint64_t>(std::clamp(order, -Limit, Limit - 1) + Limit);
    return static_cast<std::uint64_t>(layer) << 56 | place << 32 | height;
}

// Renderers and their objects lie scattered in memory: the ones to come are fetched while others are dealt with.
constexpr std::size_t Ahead = 8;
template <class T>
void Fetch(const T* thing) {
    for (std::size_t place = 0; place < sizeof(T) + 64; place += 64) __builtin_prefetch(reinterpret_cast<const char*>(thing) + place);
}

void SortSlots() {
    // Each slot moves past those that it has overtaken; after a great change it is quicker to begin anew.
    std::size_t steps = 0;
    const std::size_t limit = slots.size() * 8;
    for (std::size_t i = 1; i < slots.size() && steps < limit; ++i) {
        if (slots[i - 1].Key <= slots[i].Key) continue;
        const Slot slot = slots[i];
        std::size_t at = i;
        for (; at > 0 && slots[at - 1].Key > slot.Key; --at, ++steps) slots[at] = slots[at - 1];
        slots[at] = slot;
    }
    if (steps >= limit) std::stable_sort(slots.begin(), slots.end(), [](const Slot& a, const Slot& b) { return a.Key < b.Key; });
}

int NewList() {
    if (listCount == static_cast<int>(lists.size())) lists.emplace_back();
    lists[static_cast<std::size_t>(listCount)].Things.clear();
    lists[static_cast<std::size_t>(listCount)].Groups.clear();
    return listCount++;
}

void Draw(const Renderer& renderer, DrawList& list) {
    Guard([&] { renderer.Draw(list); }, [&] { return PlaceOf(renderer, "Paint"); });
}

void DrawSorted(DrawList& to, int number) {
    List& list = lists[static_cast<std::size_t>(number)];
    std::stable_sort(list.Groups.begin(), list.Groups.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::size_t next = 0;
    for (const auto& [key, group] : list.Groups) {
        for (; next < list.Things.size() && list.Things[next].Key <= key; ++next) Draw(*list.Things[next].Thing, to);
        DrawSorted(to, group);
    }
    for (; next < list.Things.size(); ++next) {
        if (next + Ahead < list.Things.size()) Fetch(list.Things[next + Ahead].Thing);
        Draw(*list.Things[next].Thing, to);
    }
}

}

void SceneView::Add(Renderer& renderer) {
    renderer._place = slots.size();
    slots.push_back({.Thing = &renderer, .Owner = &renderer.Owner()});
}

void SceneView::Remove(Renderer& renderer) {
    slots[renderer._place].Thing = nullptr;
    hasHoles = true;
}

void SceneView::Touch(Renderer& renderer) {
    if (renderer._place < slots.size() && slots[renderer._place].Thing == &renderer) slots[renderer._place].IsStale = true;
}

void SceneView::TouchBelow(const Object& object) {
    object.Visit([](Object& each) {
        for (Component* component : each.Components())
            if (auto* renderer = dynamic_cast<Renderer*>(component)) Touch(*renderer);
        return true;
    });
}
[[maybe_unused]] static const bool isWatchingParents = (ParentWatch::Changed = &SceneView::TouchBelow, true);

void SceneView::Refresh() {
    const bool hadHoles = std::exchange(hasHoles, false);
    if (hadHoles) std::erase_if(slots, [](const Slot& slot) { return !slot.Thing; });
    std::uint64_t last = 0;
    bool isSorted = true;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        Slot& slot = slots[i];
        if (i + Ahead < slots.size()) {
            Fetch(slots[i + Ahead].Owner);
            Fetch(slots[i + Ahead].Thing);
        }
        const std::uint32_t placement = slot.Owner->PlacementVersion();
        if (slot.IsStale || slot.Placement != placement) {
            slot.Key = KeyOf(slot.Thing->_sortingLayer, slot.Thing->_sortingOrder, *slot.Owner);
            Guard([&] { slot.Bounds = slot.Thing->Bounds(); }, [&] { return PlaceOf(*slot.Thing, "Bounds"); });
            if (slot.IsStale) slot.Group = SortingGroup::Above(slot.Owner);
            slot.Placement = placement;
            slot.IsSeen = slot.Thing->_isSeenByCameras;
            slot.IsStale = false;
        }
        slot.Layer = slot.Owner->Layer();
        isSorted = isSorted && last <= slot.Key;
        last = slot.Key;
    }
    if (!isSorted) SortSlots();
    if (isSorted && !hadHoles) return;
    for (std::size_t i = 0; i < slots.size(); ++i) slots[i].Thing->_place = i;
}

int SceneView::ListOf(SortingGroup* group) {
    if (!group) return 0;
    if (std::exchange(group->_view, view) == view) return group->_members;
    group->_members = NewList();
    const int outer = ListOf(SortingGroup::Above(group->Owner().Parent().Get()));
    lists[static_cast<std::size_t>(outer)].Groups.emplace_back(
        KeyOf(group->_sortingLayer, group->_sortingOrder, group->Owner()), group->_members);
    return group->_members;
}

void SceneView::Draw(DrawList& list, const Rect& area, LayerMask layers) {
    Refresh();
    ++view;
    listCount = 0;
    NewList();
    for (const Slot& slot : slots)
        if (slot.Bounds.Overlaps(area) && layers.Contains(slot.Layer) && slot.IsSeen)
            lists[static_cast<std::size_t>(ListOf(slot.Group))].Things.push_back({slot.Key, slot.Thing});
    DrawSorted(list, 0);
}

void SceneView::DrawAround(DrawList& list, const Rect& area, float margin, LayerMask layers) {
    const Rect wide{area.X - margin, area.Y - margin, area.Width + 2 * margin, area.Height + 2 * margin};
    for (const Slot& slot : slots)
        if (slot.Thing && slot.IsSeen && slot.Bounds.Overlaps(wide) && !slot.Bounds.Overlaps(area) && layers.Contains(slot.Layer))
            Engine::Draw(*slot.Thing, list);
}

}
