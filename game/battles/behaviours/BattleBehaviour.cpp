#include "game/battles/behaviours/BattleBehaviour.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(
    Battles::Behaviours::BattleBehaviourType, None, BattleTutorial, BlackwinBattle, AlaricBattle, PaladinClaesBattle, PvpMaridsEffects)

namespace Battles::Behaviours {

Engine::Shared<BattleBehaviour> BattleBehaviour::GetBehaviour(BattleBehaviourType) { return {}; }

}
