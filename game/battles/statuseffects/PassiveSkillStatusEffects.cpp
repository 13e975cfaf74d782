/*
 * Gives the passives' and potions' effects their behaviour, while most of their numbers and texts
 * sit in the header. Two of them listen for the start of a turn: one to end itself, one to heal.
 * The two that restore focus work on their own ticks through RegainFocus. The rest change stats
 * through modifications given at construction, or work out a value when a rule asks for it.
 */
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"

#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/items/HandHeldType.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/skills/passives/NumberPassives.h"

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using ::Character::CharacterStat, ::Character::ModificationType;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

void GoodStartStatusEffect::Listen() { On<::Core::Signals::OnBattlePhaseChanged, &GoodStartStatusEffect::OnBattlePhaseChanged>(); }

// Ends at the first combo turn that starts while the carrier is in the fight. Whose turn it is
// doesn't matter here, unlike with the healing below.
void GoodStartStatusEffect::OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
    if (phase == BattlePhase::TurnStart && fight->TurnManager()->IsComboTurn() &&
        fight->IsCharacterPartOfBattle(StatusEffectTarget(), false))
        ForceRemoveStatusEffect();
}

// Looks at both hands on each call, so taking up or laying down a shield counts at once, in the
// description too. A shield in either hand is enough, and two don't reduce the chance twice.
float EtherealPatienceStatusEffect::DodgeChance() const {
    const auto holdsShield = [this](HeldInHand hand) {
        return ::Skills::Passives::TypeInHand(StatusEffectTarget(), hand) == HandHeldType::Shield;
    };
    const bool hasShield = holdsShield(HeldInHand::Left) || holdsShield(HeldInHand::Right);
    return hasShield ? _dodgeChance * ::Skills::Passives::Defensive::EtherealPatience::ShieldMultiplier : _dodgeChance;
}

IronWillStatusEffect::IronWillStatusEffect(Who source, Who target, float armorPercentage, float maxPercentage)
    : SkillEffect(source, target, {{CharacterStat::Armor, ModificationType::Percentage, armorPercentage}}), _maxPercentage(maxPercentage) {}

void IronWillStatusEffect::AddArmorPercentage(float percentage) {
    float& value = _modifications.front().Value;
    // With a limit of 0.25, steps of 0.1 lead from 0.1 to 0.2 and then to 0.25.
    value = std::min(value + percentage, _maxPercentage);
    UpdateStats();
}

// --- after a potion ---

void HpPotionEfficiencyStatusEffect::Listen() {
    On<::Core::Signals::OnBattlePhaseChanged, &HpPotionEfficiencyStatusEffect::OnBattlePhaseChanged>();
}

// The signal comes for others' turns as well, so the carrier is compared with whoever's turn it
// is. A value of 0.05 heals 12 of 240 maximum health.
void HpPotionEfficiencyStatusEffect::OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
    if (phase == BattlePhase::TurnStart && fight->IsCharacterPartOfBattle(StatusEffectTarget(), false) &&
        fight->TurnManager()->GetTurnCharacter() == StatusEffectTarget())
        StatusEffectTarget()->Heal(RoundToInt(Value() * static_cast<float>(StatusEffectTarget()->MaxHealth())), false, true);
}

// A share of the maximum, not of what is missing: 0.1 of 80 asks for 8 points. The pause is
// skipped when no focus was gained.
Engine::Routine FpPotionEfficiencyStatusEffect::TickTurnsInternal() {
    if (RegainFocus(StatusEffectTarget(), RoundToInt(Value() * static_cast<float>(StatusEffectTarget()->MaxFocus()))))
        co_await Engine::Seconds(0.5f);
}

// Here the amount is a fixed number of points, whatever the maximum is.
Engine::Routine HeartyBrewStatusEffect::TickTurnsInternal() {
    if (RegainFocus(StatusEffectTarget(), _fpRegen)) co_await Engine::Seconds(0.5f);
}

// Naming one trait leaves the others at their defaults, so it still counts as positive.
PureArmorStatusEffect::PureArmorStatusEffect(Who source, Who target, float armorPercent, int turns)
    : SkillEffect(source, target, {{CharacterStat::Armor, ModificationType::Percentage, armorPercent}}, {.IsRemovable = false}, turns) {}

// The two numbers have different units: fpRegen is added as points, while the armour is a share,
// such as 0.2 for 20 percent.
StalwartReviveStatusEffect::StalwartReviveStatusEffect(Who source, Who target, int turns, int fpRegen, float extraArmorPercent)
    : SkillEffect(source, target,
          {{CharacterStat::FocusRegen, ModificationType::Additive, static_cast<float>(fpRegen)},
              {CharacterStat::Armor, ModificationType::Percentage, extraArmorPercent}},
          {}, turns) {}

}
