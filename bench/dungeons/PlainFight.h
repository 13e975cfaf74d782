#pragma once
#include "engine/object/Ref.h"

namespace Character {
class Enemy;
class Player;
}

// A fight in which both sides strike as the game's formulas say, the enemy with all that his skill set has, and nothing else happens. Nobody is
// hurt by it. It needs a BattleController that is idle.
struct PlainFight {
    int Turns = 0;   // the player's
    float Cost = 0;  // of all his health
    bool IsWon = true;

    // He comes with this health and these potions, and drinks below a third; what is left of both he keeps.
    static PlainFight Between(
        const Engine::Ref<::Character::Player>& player, const Engine::Ref<::Character::Enemy>& enemy, int& health, int& potions);
    static void DrinkWhenWeak(const Engine::Ref<::Character::Player>& player, int& health, int& potions);
};
