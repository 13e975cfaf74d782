#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/util/AttackResult.h"

#include <optional>
#include <string>
#include <vector>

namespace Character {
struct Damage;
}
namespace Engine {
class FloatingNumber;
class Template;
}

namespace Battles {

// The look of the numbers of one type of damage.
struct DamageNumberByDamageType {
    ::DamageType DamageType{};
    Engine::Asset<Engine::Template> Number;
};

// The numbers and words that rise from characters and things. In a fight they all begin at the same height, unless the original one is
// to be kept. Without an instance in the scene nothing is shown, and the answer is none.
class DamageNumbersManager : public Engine::Component {
public:
    using Number = Engine::Ref<Engine::FloatingNumber>;
    using Place = Engine::Vector3;

    static constexpr float ViewportPositionY = 0.65f;
    static Engine::Ref<DamageNumbersManager> Instance;

    static Number DoAttackResult(
        const ::Util::AttackResult& result, const ::Character::Damage& damage, Place position, bool keepOriginalY = false);
    static Number DoDamageNumber(float damage, DamageType damageType, ::Util::DamageEffectiveness resistance, float buildUp,
        HandHeldMechanicType mechanic, bool isCrit, Place position, bool keepOriginalY = false, bool shakeCameraOnCrit = false);
    static Number DoBleed(int damage, ::Util::DamageEffectiveness resistance, bool isCrit, Place position, bool keepOriginalY = false);
    static Number DoDodged(Place position, bool keepOriginalY = false);
    static Number DoBlocked(Place position, bool keepOriginalY = false);
    static Number DoStunned(Place position, bool keepOriginalY = false);
    static Number DoImmune(Place position, bool keepOriginalY = false);
    static Number DoFocusNumber(float focus, Place position, bool keepOriginalY = false);
    static Number DoHealNumber(float health, Place position, bool keepOriginalY = false);
    static Number DoGoldLoot(int amount, Place position, bool keepOriginalY = false);
    static Number DoShardLoot(int amount, Place position, bool keepOriginalY = false);
    static Number DoBloodstoneLoot(int amount, Place position, bool keepOriginalY = false);
    static Number DoEssenceLoot(int amount, Place position, bool keepOriginalY = false);
    static Number DoXPLoot(int amount, Place position, bool keepOriginalY = false);
    static Number DoGenericText(const std::string& text, Place position, bool keepOriginalY = false);
    // Where it comes from, above it in capitals.
    static void SetHeading(const Number& number, const std::string& heading);
    // In the middle of the screen.
    static Number DoGenericTextMiddle(const std::string& text);
    // A passive or spell that acts by itself.
    static Number DoNameMiddle(const std::string& name) { return DoGenericTextMiddle("<uppercase>" + name + "</uppercase>"); }

protected:
    void OnCreated() override;

private:
    using Look = Engine::Asset<Engine::Template>;
    // All begin here. None without an instance, or for a look that the scene doesn't set.
    static Number Spawn(Look DamageNumbersManager::* look, Place position, bool keepOriginalY, std::optional<float> number = {});
    static Number SpawnFrom(const Look& look, Place position, bool keepOriginalY, std::optional<float> number);
    static Number Say(Look DamageNumbersManager::* look, const std::string& text, Place position, bool keepOriginalY);
    static Number Change(Look DamageNumbersManager::* look, float change, const std::string& what, Place position, bool keepOriginalY);

    std::vector<DamageNumberByDamageType> _damageNumbers;
    Look _focusNumber, _healNumber, _dodged, _blocked, _stunned, _immune, _goldLoot, _shardLoot, _bloodstoneLoot, _essenceLoot, _xpLoot,
        _genericText, _genericTextExcocetMiddle;

    REFLECTED
};

}
