#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/ui/PointerEvent.h"

namespace Backend {
struct UserData;
}
namespace Engine {
class UiText;
}

namespace UI {

// One player on a board. A tap on his name shows him.
class LeaderboardEntry : public Engine::Component, public Engine::PointerClickHandler {
public:
    // Below 0: nobody knows his place.
    void SetData(int number, Engine::Shared<::Backend::UserData> user);
    void OnPointerClick(const Engine::PointerEvent& event) override;

private:
    Engine::Ref<Engine::UiText> _number, _name;
    Engine::Color _ownNameColor;
    Engine::Ref<Engine::UiText> _wins, _totalWins, _rank, _reincarnateEnemyRecord, _dungeonDepthRecord;  // those that the board shows
    Engine::Ref<Engine::Object> _highlight;

    Engine::Shared<::Backend::UserData> _user;

    REFLECTED
};

}
