#pragma once
#include "engine/object/Vector.h"
#include "game/util/AttackResult.h"

#include <string>

namespace Battles {

// The numbers and words that rise from characters.
class DamageNumbersManager {
public:
    static void DoDamageNumber(float /*damage*/, DamageType /*damageType*/, ::Util::DamageEffectiveness /*resistance*/, float /*buildUp*/,
        HandHeldMechanicType /*mechanic*/, bool /*isCrit*/, Engine::Vector3 /*position*/) {}
    static void DoBleed(int /*damage*/, ::Util::DamageEffectiveness /*resistance*/, bool /*isCrit*/, Engine::Vector3 /*position*/) {}
    static void DoHealNumber(float /*health*/, Engine::Vector3 /*position*/) {}
    static void DoGenericTextMiddle(const std::string& /*text*/) {}
};

}
