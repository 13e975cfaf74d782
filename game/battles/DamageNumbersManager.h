#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"
#include "game/util/AttackResult.h"

#include <string>

namespace Character {
struct Damage;
}
namespace Engine {
class FloatingNumber;
}

namespace Battles {

// To be built: the numbers and words that rise from characters and things. In a fight they all begin at the same height, unless the
// original one is to be kept. Without an instance in the scene nothing is shown.
class DamageNumbersManager {
public:
    using Number = Engine::Ref<Engine::FloatingNumber>;
    using Place = Engine::Vector3;

    static Number DoAttackResult(
        const ::Util::AttackResult& /*result*/, const ::Character::Damage& /*damage*/, Place /*position*/, bool /*keepOriginalY*/ = false) {
        return {};
    }
    static Number DoDamageNumber(float /*damage*/, DamageType /*damageType*/, ::Util::DamageEffectiveness /*resistance*/, float /*buildUp*/,
        HandHeldMechanicType /*mechanic*/, bool /*isCrit*/, Place /*position*/, bool /*keepOriginalY*/ = false,
        bool /*shakeCameraOnCrit*/ = false) {
        return {};
    }
    static Number DoBleed(
        int /*damage*/, ::Util::DamageEffectiveness /*resistance*/, bool /*isCrit*/, Place /*position*/, bool /*keepOriginalY*/ = false) {
        return {};
    }
    static Number DoDodged(Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoBlocked(Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoStunned(Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoImmune(Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoFocusNumber(float /*focus*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoHealNumber(float /*health*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoGoldLoot(int /*amount*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoShardLoot(int /*amount*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoBloodstoneLoot(int /*amount*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoEssenceLoot(int /*amount*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoXPLoot(int /*amount*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    static Number DoGenericText(const std::string& /*text*/, Place /*position*/, bool /*keepOriginalY*/ = false) { return {}; }
    // In the middle of the screen: the names of passives that act.
    static Number DoGenericTextMiddle(const std::string& /*text*/) { return {}; }
};

}
