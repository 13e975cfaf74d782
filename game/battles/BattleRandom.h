#pragma once
#include "engine/object/Random.h"

#include <string>

namespace Battles {

// The luck of a fight: a stream of random numbers of its own, which is the same for both players of a duel and which nothing else in
// the game disturbs. Whoever rolls for the fight does it within a Scope, and never waits there.
class BattleRandom {
public:
    // Numbers are drawn from the fight's stream while one lives. They may nest.
    class Scope {
    public:
        Scope() { LoadBattleState(); }
        ~Scope() { Restore(); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;
    };

    static int BattleSeed();
    static void SetSeed(int seed);
    static void LoadBattleState();
    static void Restore();
    static std::string StateToString(const Engine::RandomState& state);
    static void Init();
};

}
