#pragma once
#include "engine/object/Component.h"

namespace Backend {
enum class MatchType;
}
namespace Battles {
class BattleController;
}
namespace Character {
class Enemy;
}

namespace World {

// Names the one enemy who returns again and again, and tells the board of the bravest after each fight with him how often the player has
// killed him.
class ReincarnateEnemyManager : public Engine::Component {
public:
    static Engine::Ref<ReincarnateEnemyManager> Instance;
    const Engine::Ref<::Character::Enemy>& Enemy() const { return _enemy; }

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnBattleFinished(Engine::Ref<::Battles::BattleController> battle, ::Backend::MatchType type);

    Engine::Ref<::Character::Enemy> _enemy;

    REFLECTED
};

}
