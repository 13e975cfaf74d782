/*
 * Declares the shapes of the steps that change battle numbers, and the signals that gather or
 * announce them. The collecting signals take steps from their listeners; the plain ones at the end
 * hand an AttackResult to whoever listens. Most steps get the original value beside the current
 * one, so a step can reckon from the untouched number and still keep what earlier steps did.
 */
#pragma once
#include "game/core/signals/Signals.h"
#include "game/core/signals/Pipeline.h"

enum class HandHeldMechanicType;
class PersistentItem;
namespace Character {
class Character;
struct Damage;
}
namespace Util {
// A declaration is enough to name these types in a signature, even by value; whoever defines or
// calls such a step needs the full definition.
struct AttackResult;
}

namespace Core::Signals {

// The pipelines through which battle numbers are computed. A listener hands its steps to the collector; a step looks at its
// arguments itself and answers the current value when the evaluation does not concern it.

using ModifyWeaponAttackDamageFunc =
    Util::StepFunction<float(Engine::Ref<::Character::Character> character, float original, float current)>;
using ModifyChanceFunc = Util::StepFunction<float(
    Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, float original, float current)>;
using ModifyBlockChanceFunc = ModifyChanceFunc;
using ModifyDodgeChanceFunc = ModifyChanceFunc;
using ModifyCriticalHitChanceFunc = ModifyChanceFunc;
using ModifyCriticalHitDamageModifierFunc = ModifyChanceFunc;
using ModifyBuildupFillAmountFunc = Util::StepFunction<float(Engine::Ref<::Character::Character> source,
    Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic, float original, float current)>;
using ModifyPotionEfficiencyFunc = Util::StepFunction<float(
    Engine::Ref<::Character::Character> character, Engine::Shared<::PersistentItem> potion, float original, float current)>;
using ModifyHealPercentFunc = Util::StepFunction<float(Engine::Ref<::Character::Character> character, float original, float current)>;
using ModifyAfterlifeHealPercentFunc = ModifyHealPercentFunc;
using ModifyBiteHealPercentFunc = ModifyHealPercentFunc;
using ModifyAttackResultFunc = Util::StepFunction<::Util::AttackResult(::Util::AttackResult input)>;
using ModifyDamageFunc = Util::StepFunction<::Character::Damage(::Character::Damage original, ::Character::Damage current)>;

// Several step types are aliases of one signature, so the compiler would accept a dodge step where
// a block step is meant. Only the separate signal classes keep the two apart.
class OnModifyWeaponAttackDamage : public ACollectingSignal<ModifyWeaponAttackDamageFunc> {};
class OnModifyBlockChance : public ACollectingSignal<ModifyBlockChanceFunc> {};
class OnModifyDodgeChance : public ACollectingSignal<ModifyDodgeChanceFunc> {};
class OnModifyCriticalHitChance : public ACollectingSignal<ModifyCriticalHitChanceFunc> {};
class OnModifyCriticalHitDamageModifier : public ACollectingSignal<ModifyCriticalHitDamageModifierFunc> {};
// The steps also get the mechanic, so that one can act on a single kind of buildup and answer
// `current` for the others.
class OnModifyBuildupFillAmount : public ACollectingSignal<ModifyBuildupFillAmountFunc> {};
class OnModifyPotionEfficiency : public ACollectingSignal<ModifyPotionEfficiencyFunc> {};
class OnModifyAfterlifeHealPercent : public ACollectingSignal<ModifyAfterlifeHealPercentFunc> {};
class OnModifyBiteHealPercent : public ACollectingSignal<ModifyBiteHealPercentFunc> {};
// Names the struct as its value, which the float signals above leave out. Its steps get just
// `input`, with no original beside it.
class OnModifyAttackResult : public ACollectingSignal<ModifyAttackResultFunc, ::Util::AttackResult> {};
// A character is about to take damage.
class OnCharacterTakeDamage : public ACollectingSignal<ModifyDamageFunc, ::Character::Damage> {};

// An attack is about to be rolled.
class PreCalculateAttackResult : public ASignal<::Util::AttackResult> {};
// The outcome of an attack is final.
class OnFinalAttackResult : public ASignal<::Util::AttackResult> {};

}
