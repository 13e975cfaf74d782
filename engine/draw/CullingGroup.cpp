/*
 * Compares each sphere with what its camera sees and reports the changes to the group's listener.
 * ReportAll, a step of the culling phase, goes through all living groups, notes the changes in
 * Reported and calls the listeners last. The state is shared, so that it outlives a group deleted
 * by a listener.
 */
#include "engine/draw/CullingGroup.h"

#include "engine/draw/Camera.h"
#include "engine/object/Guard.h"
#include "engine/object/Loop.h"

namespace Engine {

struct CullingGroup::State {
    Ref<Camera> Eye;
    Shared<std::vector<BoundingSphere>> Spheres;
    int Count = 0;
    Callback<void(Change)> Listener;
    std::vector<bool> Reported;
    Rect Area;  // that the camera saw last
    bool IsGone = false;

    bool IsLooking() const { return Eye && Eye->IsActiveAndEnabled(); }
    Rect CurrentArea() const { return IsLooking() ? Eye->WorldArea() : Area; }
    // Tests the square around the sphere, so one near a corner may count as seen a little early.
    // With an area 16 wide and a radius of 1, centres up to 9 from the middle are seen. The list
    // must hold at least Count spheres.
    bool Sees(int index, const Rect& area) const {
        const BoundingSphere& sphere = (*Spheres)[static_cast<std::size_t>(index)];
        const Vector2 distance = Vector2(sphere.Center) - area.Center();
        return area.Width > 0 && std::abs(distance.X) <= area.Width / 2 + sphere.Radius &&
            std::abs(distance.Y) <= area.Height / 2 + sphere.Radius;
    }
};

static std::vector<std::weak_ptr<void>> groups;

CullingGroup::CullingGroup() : _state(std::make_shared<State>()) { groups.push_back(_state); }
CullingGroup::~CullingGroup() { _state->IsGone = true; }

void CullingGroup::SetCamera(Ref<Camera> camera) { _state->Eye = camera; }
void CullingGroup::SetSpheres(Shared<std::vector<BoundingSphere>> spheres) { _state->Spheres = std::move(spheres); }
void CullingGroup::SetListener(Callback<void(Change)> listener) { _state->Listener = std::move(listener); }

void CullingGroup::SetCount(int count) {
    _state->Count = count;
    // Added spheres start as not reported; those cut off lose their state and start afresh if the
    // count grows again.
    _state->Reported.resize(static_cast<std::size_t>(count));
}

bool CullingGroup::IsVisible(int index) const { return index >= 0 && index < _state->Count && _state->Sees(index, _state->CurrentArea()); }

void CullingGroup::ReportAll() {
    // All spheres are tested before the first report, since listeners add, move and remove them.
    std::vector<std::pair<std::shared_ptr<State>, Change>> changes;
    // Groups don't sign off when they go. After this sweep each lock below succeeds.
    std::erase_if(groups, [](const auto& group) { return group.expired(); });
    for (const auto& group : groups) {
        const auto state = std::static_pointer_cast<State>(group.lock());
        if (!state->IsLooking()) continue;
        state->Area = state->Eye->WorldArea();
        for (int i = 0; i < state->Count; ++i) {
            const bool isVisible = state->Sees(i, state->Area);
            if (isVisible == state->Reported[static_cast<std::size_t>(i)]) continue;
            // Noted before the listener is called, so a change is not reported again in the next
            // frame even if the listener fails.
            state->Reported[static_cast<std::size_t>(i)] = isVisible;
            changes.emplace_back(state, Change{i, isVisible});
        }
    }
    // An earlier report may have deleted the group or lowered its count, so both are checked again
    // for each change.
    for (const auto& [state, change] : changes)
        if (!state->IsGone && change.Index < state->Count) Guard([&] { state->Listener(change); }, [] { return "a culling report"; });
}

void CullingGroup::Install() { Loop::AddStep(Phase::Culling, &ReportAll); }

}
