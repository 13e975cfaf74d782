#pragma once
#include "game/battles/behaviours/BattleBehaviour.h"

namespace Battles::Behaviours {

// To be built: a fight that teaches. The number of the turn tells the lesson.
class BattleTutorial : public BattleBehaviour {
public:
    void Init() override {}
    void CleanUp() override {}
    bool ShouldOpponentSkipTurn() const { return false; }
};

}
