#pragma once
#include "engine/object/Component.h"

namespace Map {

enum class GenericMapMarkerType {
    None = 0,
    SideQuestAvailable = 1,
    Blacksmith = 3,
    Shop,
    MaridShrine,
    Belltower,
    Forge,
    Cauldron,
    DungeonSideQuestAvailable,
    ReincarnateEnemy,
    Noticeboard,
    HalloweenChest,
};

// Shows its place on the map, with a sign that tells what is there, for as long as it is switched on.
class GenericMapMarker : public Engine::Component {
public:
    GenericMapMarkerType MarkerType() const { return _markerType; }
    // Whose place it is.
    Engine::Ref<Engine::Object> Target() const {
        return _overrideTargetTransform && _target ? _target : Engine::Ref<Engine::Object>(&Owner());
    }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    GenericMapMarkerType _markerType = GenericMapMarkerType::None;
    bool _overrideTargetTransform = false;
    Engine::Ref<Engine::Object> _target;

    REFLECTED
};

}
