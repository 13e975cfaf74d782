// One blast. The more focus the enemy has, the harder it is.
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/core/HelperMethods.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/ListeningScope.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/AttackAbility.h"
#include "game/skills/abilities/SpellDamage.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/skills/passives/NumberPassives.h"

namespace Skills::Abilities::Magical {

using namespace Passives;
using ::Battles::StatusEffects::StatusEffectId;
using ::Battles::StatusEffects::AbilityStatusEffects::BatSwarmStatusEffect;
using ::Util::ExtensionMethods::FloatExtensions::Share;
using Who = Engine::Ref<::Character::Character>;

struct EvokeInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Evoke; }
    float _minWeaponDamageModifier = 0.5f, _maxWeaponDamageModifier = 2;
};

// The damage slides between two modifiers with the opponent's focus. After a hit, the blast may
// also make the caster's own bats bite at once.
class EvokeAbility : public AttackAbility {
public:
    float GetMinWeaponDamageModifier(const Who& character) const {
        const float raised = _minWeaponDamageModifier + PassiveBonus(character, ::Skills::SkillID::BareMinimum);
        // The passive lifts the lower end, but never above the upper: with 1 and 5, a bonus of 0.5
        // gives 1.5 and a bonus of 6 gives 5. The inner max is needed because std::clamp must not
        // get a lower bound above its upper one.
        return std::clamp(raised, _minWeaponDamageModifier, std::max(_minWeaponDamageModifier, _maxWeaponDamageModifier));
    }
    std::pair<int, int> GetBaseDamageRangeWithFocusPercent(const Who& character, float focusPercent) const {
        const Who opponent = OpponentOf(character);
        // An opponent with this effect takes the full modifier, whatever his focus.
        const bool isWeak = opponent && opponent->GetStatusEffectCount(StatusEffectId::Opportunist) > 0;
        const float least = GetMinWeaponDamageModifier(character);
        // Half the focus between 1 and 5 gives 1 + 0.5 * 4 = 3. Shares outside 0 to 1 are cut off.
        const float modifier =
            isWeak ? _maxWeaponDamageModifier : least + std::clamp(focusPercent, 0.0f, 1.0f) * (_maxWeaponDamageModifier - least);
        return GetSpellDamageRange(character, character->GetHandHeld(HeldInHand::Right).Get(), modifier, _damageType);
    }
    std::pair<int, int> GetBaseDamageRange(Who character) const override {
        const Who opponent = OpponentOf(character);
        // Without an opponent, as outside a fight, the lowest modifier counts.
        const float focus = opponent ? Share(static_cast<float>(opponent->Focus()), static_cast<float>(opponent->MaxFocus())) : 0;
        return GetBaseDamageRangeWithFocusPercent(character, focus);
    }
    std::string GetDescription(Who character, int) const override {
        return Description().Get(GetMinWeaponDamageModifier(character) * 100, _maxWeaponDamageModifier * 100,
            DamageTypeExtensions::GetLocalizedName(_damageType));
    }
    std::string GetBattleDescription(Who character, int) const override {
        // Takes the low end at no focus and the high end at full focus, which is the widest span.
        // The last argument below is the range for the focus he has now.
        const std::pair range(
            GetBaseDamageRangeWithFocusPercent(character, 0).first, GetBaseDamageRangeWithFocusPercent(character, 1).second);
        return BattleDescription().Get(::Util::HelperMethods::GetRangeString(range), DamageTypeExtensions::GetLocalizedName(_damageType),
            DescribeDamage(character, GetBaseDamageRange(character), _damageType));
    }
    Engine::Routine PerformAbilityRoutine() override {
        const Who source = InstanceData()->Source, target = InstanceData()->Target;
        // Rolled before anything is shown. Strike gets a copy, so the result can still be asked
        // for a hit afterwards.
        const auto result = RollWithExtraCrits();
        ::Skills::SkillVisual::Show(_skillVisual, source, target);
        PlayAbilityAudio();
        co_await Strike(result, GetAttackAnimation());
        if (result.IsHit()) co_await ReleaseBats(source, target);
    }

private:
    ::Util::AttackResult RollWithExtraCrits() {
        // Listens only while this method runs. The result is made before the listener goes, so the
        // bonus counts for this roll and for no later attack.
        const auto crits = Core::Signals::ListenFor<Core::Signals::OnModifyCriticalHitChance>(
            Engine::Bind<&EvokeAbility::OnModifyCriticalHitChanceRegistration>(this));
        return GenerateAttackResultFromInstanceData();
    }
    void OnModifyCriticalHitChanceRegistration(
        Core::Signals::Collector<::Util::PriorityDelegate<Core::Signals::ModifyCriticalHitChanceFunc>> collect) {
        collect({0, ::Util::Step<&EvokeAbility::OnModifyCriticalHitChance>(this)});
    }
    // Adds to the running chance and not to the base, so what earlier steps did is kept: 0.1 and a
    // bonus of 0.25 give 0.35.
    float OnModifyCriticalHitChance(Who source, Who, float, float current) {
        return current + PassiveBonus(source, ::Skills::SkillID::EvokeCrits);
    }

    Engine::Routine ReleaseBats(Who source, Who target) {
        const float chance = PassiveBonus(source, ::Skills::SkillID::Trigger);
        // Without the passive nothing is rolled at all, so no draw is spent.
        if (chance <= 0 || !RollInFight(chance, "Trigger")) co_return;
        // The loop holds its own copy of the list, so it stays whole if effects end during the
        // waits.
        for (const auto swarms = target->GetStatusEffects<BatSwarmStatusEffect>(); const auto& swarm : swarms) {
            // Bats of others are left out. Health is asked anew for each swarm, because the one
            // before may have killed the target.
            if (swarm->StatusEffectSource() != source || target->Health() == 0) continue;
            ::Battles::DamageNumbersManager::DoNameMiddle(SkillRepository::GetInstance()->GetSkill(::Skills::SkillID::Trigger)->GetName());
            // Awaited, so the swarms bite one after another.
            co_await swarm->PerformBatSwarmAttack(true);
        }
    }

    float _minWeaponDamageModifier = 1, _maxWeaponDamageModifier = 5;
    Engine::Asset<Engine::Template> _skillVisual;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Magical::EvokeAbility, Skills::Abilities::AttackAbility)
    FIELD(_minWeaponDamageModifier)
    FIELD(_maxWeaponDamageModifier)
    FIELD(_skillVisual)
END
REFLECT(Skills::Abilities::Magical::EvokeInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_minWeaponDamageModifier)
    FIELD(_maxWeaponDamageModifier)
END
