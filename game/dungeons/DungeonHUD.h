#pragma once
#include "engine/object/Component.h"

#include <vector>

namespace Engine {
class UiText;
}

namespace UI::Dungeon {

// Marks for the dead of a room, one after another.
struct DungeonHudKillIndicators {
    std::vector<Engine::Ref<Engine::Object>> KillIndicators;
};

// How deep he is, what kind of room it is, and how many of its enemies are dead.
class DungeonHUD : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnDungeonDepthChanged();
    void UpdateRoomProgression();

    std::vector<Engine::Ref<Engine::UiText>> _depthTexts;
    Engine::Ref<Engine::Object> _normalRoomRoot, _treasureRoomRoot, _bossRoomRoot, _safeRoomRoot;
    std::vector<DungeonHudKillIndicators> _killIndicators;

    REFLECTED
};

}
