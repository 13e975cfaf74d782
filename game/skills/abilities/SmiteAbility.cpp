// Both hands strike, right after each other.
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

namespace Skills::Abilities::Physical {

using Who = Engine::Ref<::Character::Character>;

// Tuning for SmiteAbility: one modifier, which counts for both hands.
struct SmiteInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Smite; }
    float _weaponDamageModifier = 1.5f;
};

// The common data plus one prepared blow per hand, so that both blows are settled when the ability
// is chosen.
struct SmiteAbilityData : AbilityData {
    Engine::Shared<RegularWeaponAttackAbilityData> FirstAttackData, SecondAttackData;
};

class SmiteAbility : public Ability {
public:
    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> = {}) const override { return {}; }
    std::string GetDescription(Who, int) const override { return Description().Get(_weaponDamageModifier * 100); }
    std::string GetBattleDescription(Who character, int) const override {
        // Each hand is described on its own, since the two may hold different weapons with
        // different damage types. The right one comes first, as in the strike.
        const auto [right, rightType] = DescribeBlow(character, HeldInHand::Right, _weaponDamageModifier);
        const auto [left, leftType] = DescribeBlow(character, HeldInHand::Left, _weaponDamageModifier);
        return BattleDescription().Get(right, rightType, left, leftType);
    }
    Engine::Shared<AbilityData> GenerateAbilityData(Who source) const override {
        const auto data = Engine::MakeShared<SmiteAbilityData>();
        // Copies the common part made by the base class into the larger object. It must come
        // before the blows, because they read data->Target.
        static_cast<AbilityData&>(*data) = *Ability::GenerateAbilityData(source);
        data->FirstAttackData = Blow(source, data->Target, HeldInHand::Right);
        data->SecondAttackData = Blow(source, data->Target, HeldInHand::Left);
        return data;
    }
    Engine::Routine PerformAbilityRoutine() override {
        const auto data = Engine::SharedCast<SmiteAbilityData>(InstanceData());
        if (!data) co_return;
        PlayAbilityAudio();
        co_await Strike(data->FirstAttackData);
        // The first blow may have killed or removed either fighter, so the second is struck only
        // if both are still there and alive.
        if (data->Source && data->Target && data->Source->Health() > 0 && data->Target->Health() > 0)
            co_await Strike(data->SecondAttackData);
    }

private:
    Engine::Shared<RegularWeaponAttackAbilityData> Blow(const Who& source, const Who& target, HeldInHand hand) const {
        // BlowOf throws when a hand has no blow, so Smite's data can't be made for such a fighter.
        // Rage is switched off because each blow would otherwise bring a follow-up with the other
        // hand, giving up to four strikes instead of two.
        return BlowOf(source, hand)
            ->GenerateAbilityData(
                {.Source = source, .Target = target, .Hand = hand, .WeaponDamageModifier = _weaponDamageModifier, .CanTriggerRage = false});
    }
    // Looks the blow up again from the hand as it is now, so a weapon changed since the data was
    // made strikes with its own ability.
    static Engine::Routine Strike(Engine::Shared<RegularWeaponAttackAbilityData> data) {
        return BlowOf(data->Source, data->Hand)->GetInstance(data)->PerformAbilityRoutine();
    }

    float _weaponDamageModifier = 1.5f;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Physical::SmiteAbility, Skills::Abilities::Ability)
    FIELD(_weaponDamageModifier)
END
REFLECT(Skills::Abilities::Physical::SmiteInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_weaponDamageModifier)
END
