/*
 * Answers questions about hands, fights and health, and carries out the deeds that passives share,
 * such as raising damage or queueing a blow. The shapes below turn signals into calls of their
 * subclasses' hooks: each handler first checks that the change concerns the holder and his fight,
 * then calls GiveEffect, AtTurnStart or OnBuildup. The current fight comes from
 * BattleController::Instance, which may be empty, so most questions test it first.
 */
#include "game/skills/passives/InstancePassive.h"

#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/PuppetTransform.h"
#include "game/core/HelperMethods.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

namespace Skills::Passives {

using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Battles::BattleController, ::Battles::BattlePhase, ::Battles::DamageNumbersManager;
using Who = Engine::Ref<::Character::Character>;

// --- questions ---

HandHeldType TypeInHand(const Who& character, HeldInHand hand) {
    const auto item = character->GetHandHeld(hand);
    return item ? item->item->GetHandHeldType() : HandHeldType::None;
}

bool HoldsPair(const Who& character, HandHeldType one, HandHeldType other) {
    const HandHeldType left = TypeInHand(character, HeldInHand::Left), right = TypeInHand(character, HeldInHand::Right);
    return (left == one && right == other) || (left == other && right == one);
}

bool IsFighting(const Who& character) {
    const auto fight = BattleController::Instance;
    return fight && fight->IsBattleActive() && fight->IsCharacterPartOfBattle(character, false);
}

Who OpponentOf(const Who& character) {
    const auto fight = BattleController::Instance;
    return fight ? fight->GetOpponentTo(character) : Who();
}

float HealthShare(const Who& character) {
    return Share(static_cast<float>(character->Health()), static_cast<float>(character->MaxHealth()));
}

bool IsMeleeAttack(const ::Util::AttackResult& attack) { return Abilities::HasAllFlags(attack.abilityType, Abilities::MeleeAttack); }

bool RollInFight(float chance, const char* name) {
    // Must have a name: an unnamed scope would end before the roll.
    const ::Battles::BattleRandom::Scope random;
    return ::Util::HelperMethods::RollChance(chance, name);
}

// --- deeds ---

::Character::Damage MoreDamage(const ::Character::Damage& original, ::Character::Damage current, float share) {
    // The share is taken from the original, so steps add up instead of compounding: 100 with 10%
    // and then 20% becomes 110 and then 130, not 132.
    current.Value += RoundToInt(share * static_cast<float>(original.Value));
    return current;
}

::Util::AttackResult MoreDamage(::Util::AttackResult attack, float share) {
    // Here the share is of the attack's present base, so repeated calls compound: 100 with 10%
    // twice gives 121.
    attack.baseDamage += static_cast<float>(RoundToInt(attack.baseDamage * share));
    attack.RecalculateDamageFromBaseDamage();
    return attack;
}

// Call it only during a fight, as the instance isn't tested here.
void QueueCounterBlow(const Who& character) {
    const auto fight = BattleController::Instance;
    const auto current = std::ranges::find(fight->AbilitiesQueue, fight->CurrentAbility);
    // Inserting after end() would be undefined.
    if (current == fight->AbilitiesQueue.end()) return;
    const auto blow = fight->GetRegularWeaponAttackInstance(character, fight->GetOpponentTo(character), HeldInHand::Right, 0, 0, false);
    if (!blow) return;
    blow->SetUseAttackPosition(false);  // from where he stands
    // Goes before whatever is already waiting: A, B becomes A, blow, B while A is current. The
    // iterator was found earlier, so nothing in between may change the queue.
    fight->AbilitiesQueue.insert(std::next(current), blow);
}

// --- all instances ---

void InstancePassive::Announce() const { DamageNumbersManager::DoNameMiddle(GetName()); }

static void ShowGain(
    DamageNumbersManager::Number (*show)(float, Engine::Vector3, bool), int gain, const Who& character, const std::string& name) {
    if (gain <= 0) return;
    DamageNumbersManager::SetHeading(
        show(static_cast<float>(gain), character->GetTransform(::Character::PuppetTransform::Above)->Position(), false), name);
}

void InstancePassive::GainFocus(float amount) const {
    const int before = Holder()->Focus();
    Holder()->SetCharacterStat(::Character::CharacterStat::Focus, static_cast<float>(before + RoundToInt(amount)));
    // Focus is read again, so only the real change is shown: if 8 plus 5 stops at 10, the number
    // is 2.
    ShowGain(&DamageNumbersManager::DoFocusNumber, Holder()->Focus() - before, Holder(), GetName());
}

int InstancePassive::GainHealth(float amount) const {
    const int gain = Holder()->Heal(RoundToInt(amount), false, false);
    ShowGain(&DamageNumbersManager::DoHealNumber, gain, Holder(), GetName());
    return gain;
}

// --- shapes ---

void LowHealthPassive::Listen() {
    // Set before subscribing, so the first change has a true value to compare with.
    _previousHealth = Holder()->Health();
    OnStat<&LowHealthPassive::OnHealthChanged>(Holder(), ::Character::CharacterStat::Health);
}

void LowHealthPassive::OnHealthChanged(::Character::CharacterStat) {
    const float before =
        Share(static_cast<float>(std::exchange(_previousHealth, Holder()->Health())), static_cast<float>(Holder()->MaxHealth()));
    // Only the crossing counts: with a threshold of 0.3 and 100 maximum health, 35 to 25 triggers,
    // 25 to 20 doesn't. The old value is replaced even outside fights, so a fall there isn't made
    // up for later.
    if (ApproximatelyGreaterThanOrEqualTo(before, Threshold()) && ApproximatelyLessThan(HealthShare(Holder()), Threshold()) && IsFighting())
        GiveEffect();
}

void PhasePassive::OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
    if (phase == BattlePhase::TurnStart && fight->IsCharacterPartOfBattle(Holder(), false)) AtTurnStart(*fight);
}

bool BuildupPassive::IsFilled(float before, float after) {
    constexpr float Full = 100;
    // 80 to 100 counts as filled; staying at 100 or dropping from it doesn't.
    return ApproximatelyGreaterThan(after, before) && ApproximatelyGreaterThanOrEqualTo(after / Full, 1);
}

void BuildupPassive::OnBuildupFillAmountChanged(
    Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BuildupStatusEffect> buildup, float before, float after) {
    if (IsFighting() && buildup->StatusEffectTarget() == Opponent()) OnBuildup(buildup->HandHeldMechanicType(), before, after);
}

}
