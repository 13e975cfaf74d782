#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"

namespace Character {
class Enemy;
class PatrolRoute;
}

namespace World {

// Where a Brutal roams, and what hunters are told about it.
struct DailyBrutalPatrolRoute {
    Engine::Ref<::Character::PatrolRoute> Route;
    Engine::LocalizedString LocalizedHint;

    REFLECTED
};

// Today's daily Brutal.
struct DailyBrutalData {
    Engine::DateTime Date;  // midnight, where the player lives
    int DailyBrutalId = 0, Tier = 0;
    Engine::Ref<::Character::Enemy> Brutal;
    DailyBrutalPatrolRoute Route;

    // There is none today, or he is defeated already.
    bool IsValid() const { return static_cast<bool>(Brutal); }
};

}
