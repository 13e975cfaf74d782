#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Util::Culling {
class CullingComponent;
}
namespace World::Actions {
class CustomAction;
}

namespace Character {

class Character;

namespace StateMachine {
// Round and round, anywhere, to and fro.
enum class PatrolRoutine { Route = 0, Random, Yoyo };
}

// A place on a patrol, and how long one stays there.
struct PatrolRouteEntry {
    Engine::Vector2 position;  // as seen from the route
    float waitMin = 0, waitMax = 3;
    Engine::Vector2 WorldPosition;

    // What happens when somebody comes or goes; it is meant for him where designers name nobody else.
    std::vector<Engine::Shared<::World::Actions::CustomAction>> onArrivalActions, onLeaveActions;
    void OnArrived(Engine::Ref<Character> character) const;
    void OnLeaving(Engine::Ref<Character> character) const;
};

// Places that a patrol visits. Nobody walks while the whole route is out of sight.
class PatrolRoute : public Engine::Component {
public:
    Engine::Event<bool> OnVisibilityChanged;

    StateMachine::PatrolRoutine PatrolRoutine() const { return _patrolRoutine; }
    const std::vector<PatrolRouteEntry>& PatrolData() const { return _newPatrolData; }
    bool IsVisible() const;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    StateMachine::PatrolRoutine _patrolRoutine = StateMachine::PatrolRoutine::Route;
    std::vector<PatrolRouteEntry> _newPatrolData;
    Engine::Shared<::Util::Culling::CullingComponent> _cullingComponent;

    REFLECTED
};

}
