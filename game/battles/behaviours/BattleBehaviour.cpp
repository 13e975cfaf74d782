/*
 * Makes the object that holds the special rules of a fight from its type, and registers the names
 * of these types for reflection.
 */
#include "game/battles/behaviours/BattleBehaviour.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "game/battles/behaviours/BattleTutorial.h"
#include "game/battles/behaviours/PvpMaridsEffectsBattleBehaviour.h"
#include "game/battles/behaviours/StoryBattleBehaviours.h"

// Lists the names of the enum. A new type needs its name here and a case in GetBehaviour.
REFLECT_ENUM(
    Battles::Behaviours::BattleBehaviourType, None, BattleTutorial, BlackwinBattle, AlaricBattle, PaladinClaesBattle, PvpMaridsEffects)

namespace Battles::Behaviours {

// Each call makes a new object, so no state passes from one fight to another.
Engine::Shared<BattleBehaviour> BattleBehaviour::GetBehaviour(BattleBehaviourType battleBehaviourType) {
    switch (battleBehaviourType) {
        case BattleBehaviourType::None: return {};
        case BattleBehaviourType::BattleTutorial: return Engine::MakeShared<BattleTutorial>();
        case BattleBehaviourType::BlackwinBattle: return Engine::MakeShared<BlackwinBattleBehaviour>();
        case BattleBehaviourType::AlaricBattle: return Engine::MakeShared<AlaricBattleBehaviour>();
        case BattleBehaviourType::PaladinClaesBattle: return Engine::MakeShared<PaladinClaesBattleBehaviour>();
        case BattleBehaviourType::PvpMaridsEffects: return Engine::MakeShared<PvpMaridsEffectsBattleBehaviour>();
    }
    // Reached only by a number that is no named type, such as one from a cast.
    throw Engine::OutOfRangeError("battleBehaviourType", static_cast<long long>(battleBehaviourType));
}

}
