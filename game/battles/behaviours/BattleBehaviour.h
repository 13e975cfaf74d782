#pragma once
#include "engine/object/Shared.h"

namespace Battles::Behaviours {

enum class BattleBehaviourType {
    None = 0,
    BattleTutorial,
    BlackwinBattle,
    AlaricBattle,
    PaladinClaesBattle,
    PvpMaridsEffects = 666,
};

// The rules that one single fight has beside the usual ones. They hold from its start to its end. A talk or a scene asks
// for them beforehand:
//     BattleController::PVEInstance->BattleBehavioursToLoad.insert(BattleBehaviourType::AlaricBattle);
class BattleBehaviour : public Engine::SharedObject {
public:
    // None for None.
    static Engine::Shared<BattleBehaviour> GetBehaviour(BattleBehaviourType battleBehaviourType);

    // The fighters are known, nothing has begun yet.
    virtual void Init() = 0;
    virtual void CleanUp() = 0;
    // What it forbids and hides on the battle screen: a duel takes all that away, and it is told anew when the fight goes on.
    virtual void ShowRules() {}
};

}
