/*
 * Turns a route's places into world positions once, when the component is created, and lays one
 * culling circle around all of them. Visibility is then asked of that circle, and its changes are
 * passed on through the route's own event. The actions for coming and going run in list order for
 * the character handed in, and empty entries are skipped.
 */
#include "game/world/characters/PatrolRoute.h"

#include "engine/object/Reflect.h"
#include "game/presentation/CullingComponent.h"
#include "game/world/scripting/CharacterAction.h"

REFLECT_ENUM(Character::StateMachine::PatrolRoutine, Route, Random, Yoyo)
REFLECT(Character::PatrolRouteEntry)
    FIELD(position)
    FIELD(onArrivalActions)
    FIELD(waitMin)
    FIELD(waitMax)
    FIELD(onLeaveActions)
END
REFLECT(Character::PatrolRoute, Engine::Component)
    FIELD(_patrolRoutine)
    FIELD(_newPatrolData)
END

namespace Character {

using Engine::Vector2;

static void Run(const std::vector<Engine::Shared<::World::Actions::CustomAction>>& actions, const Engine::Ref<Character>& character) {
    for (const auto& action : actions)
        if (action) ::World::Actions::InvokeFor(*action, character);
}
void PatrolRouteEntry::OnArrived(Engine::Ref<Character> character) const { Run(onArrivalActions, character); }
void PatrolRouteEntry::OnLeaving(Engine::Ref<Character> character) const { Run(onLeaveActions, character); }

bool PatrolRoute::IsVisible() const { return _cullingComponent->IsVisible(); }

void PatrolRoute::OnCreated() {
    Component::OnCreated();
    // They stay where they are when the route moves.
    Vector2 center;
    for (PatrolRouteEntry& entry : _newPatrolData) {
        entry.WorldPosition = Owner().PointToWorld(entry.position);
        // Adds up to the mean of all places. Without entries the loop never runs, so nothing is
        // divided by 0.
        center = center + entry.WorldPosition * (1.0f / static_cast<float>(_newPatrolData.size()));
    }
    float radius = 0;
    // The 2 leaves room around the outermost place: places at (0, 0) and (4, 0) give the centre
    // (2, 0) and a radius of 4.
    for (const PatrolRouteEntry& entry : _newPatrolData) radius = std::max(radius, Vector2::Distance(center, entry.WorldPosition) + 2);
    _cullingComponent = Engine::MakeShared<::Util::Culling::CullingComponent>();
    _cullingComponent->Setup(_newPatrolData.empty() ? Owner().Position() : Engine::Vector3(center, 0), radius,
        {this, [this](bool isVisible) { OnVisibilityChanged.Invoke(isVisible); }});
}

void PatrolRoute::OnDestroyed() {
    _cullingComponent->CleanUp();
    Component::OnDestroyed();
}

}
