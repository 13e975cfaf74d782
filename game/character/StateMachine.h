#pragma once

namespace Character::StateMachine {

// What a character does at the moment. Two flags hold for all characters at once.
class StateMachine {
public:
    static inline bool _globalPause = false;
    static inline bool _globalDisableEnemyAttackAi = false;
};

}
