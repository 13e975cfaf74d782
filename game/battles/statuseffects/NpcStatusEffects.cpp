/*
 * Plays out what these effects do in a fight, by two routes. The shield subscribes to the damage
 * signal when it is set up, and answers a matching hit with a step that wipes out its damage. The
 * others work in TickTurnsInternal, a coroutine that does its work and then waits a moment. Those
 * that hurt or kill ask CanStillMatter first, and two of them hold back until one turn is left.
 * Descriptions are built from the current numbers whenever they are asked for.
 */
#include "game/battles/statuseffects/NpcStatusEffects.h"

#include "engine/animate/Animator.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/PuppetTransform.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillVisual.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/ColorExtensions.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

#include <limits>

namespace Battles::StatusEffects::NpcStatusEffects {

using AbilityStatusEffects::DealStatusDamage;
using ::Character::Damage, ::Character::DamageSourceType;
using ::Localization::LocalizationHelper;
using ::Skills::SkillVisual;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

static const Engine::Color Cyan(0, 1, 1);

// Without a puppet there is nothing to animate, and the effect takes its course all the same.
static void Flinch(const Who& character) {
    if (const auto puppet = character->PuppetController()) puppet->FrontAnimator()->Play(::Util::AnimatorStrings::GetHit);
}

// Gives descriptions the damage as the target's armour and resistances would leave it, rounded to
// a whole number. The ticks don't use it: they hand the raw damage to DealStatusDamage.
static int AfterArmor(const Who& source, const Who& target, int damage, DamageType type) {
    return RoundToInt(
        ::Util::Formulas::GetDamageWithArmorAndResistances(source, target, static_cast<float>(damage), type, false, true, true));
}

// A target without health settles the question before the fight is asked. For a living one there
// must be a BattleController.
bool NpcStatusEffect::CanStillMatter() const {
    return StatusEffectTarget()->Health() > 0 && !BattleController::Instance->AreBattleEndConditionsMet();
}

// --- aegis ---

void AbyssalAegisStatusEffect::SetupInternal() {
    NpcStatusEffect::SetupInternal();
    On<::Core::Signals::OnCharacterTakeDamage, &AbyssalAegisStatusEffect::OnCharacterTakeDamage>();
}

// Undoes SetupInternal in reverse: hearing ends first, so no hit reaches the shield while its base
// cleans up.
void AbyssalAegisStatusEffect::CleanUpInternal() {
    EndSubscriptions();
    NpcStatusEffect::CleanUpInternal();
}

// Answers direct hits that somebody else lands on the carrier; what he does to himself, or other
// kinds of damage, costs no charge. Nothing is blocked yet: the charge goes when the collected
// step runs.
void AbyssalAegisStatusEffect::OnCharacterTakeDamage(
    Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect) {
    // Comes to 2147482647, with 1000 higher values left free. ModifyDamage judges the hit by what
    // other steps have left of it, so it belongs behind them.
    constexpr std::int32_t AfterAllOthers = std::numeric_limits<std::int32_t>::max() - 1000;
    if (damage.Target == StatusEffectTarget() && damage.Source != StatusEffectTarget() &&
        damage.DamageSourceType == DamageSourceType::Direct)
        collect({AfterAllOthers, ::Util::Step<&AbyssalAegisStatusEffect::ModifyDamage>(this)});
}

// With 2 charges, hits of 30, 0 and 12 go like this: the 30 becomes 0 and leaves 1 charge, the 0
// passes free of cost, and the 12 becomes 0, takes the last charge and removes the shield.
Damage AbyssalAegisStatusEffect::ModifyDamage(Damage, Damage current) {
    if (current.Value <= 0) return current;
    current.Value = 0;
    DamageNumbersManager::DoGenericTextMiddle(StatusEffectName());
    --_charges;
    UpdateUI();
    if (_charges <= 0) ForceRemoveStatusEffect();
    return current;
}

std::string AbyssalAegisStatusEffect::StatusEffectIconText() const {
    return ::Util::ExtensionMethods::StringExtensions::AddColorTag(std::to_string(_charges), Cyan);
}
std::string AbyssalAegisStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString(
        "StatusEffects/Description/AbyssalAegis", _charges, ::Util::ExtensionMethods::ColorExtensions::ToTmpTag(Cyan));
}

// --- death ---

Engine::Routine DeathStatusEffect::TickTurnsInternal() {
    // Set for 3 turns, it lets the ticks before the last pass without delay and acts on the one
    // that finds TurnsLeft at 1.
    if (!IsLastTick() || !CanStillMatter()) co_return;
    SkillVisual::Show(_skillVisual, StatusEffectSource(), StatusEffectTarget());
    // Takes the health directly instead of dealing damage, so no amount is weighed against armour
    // here.
    StatusEffectTarget()->SetHealth(0);
    Flinch(StatusEffectTarget());
    DamageNumbersManager::DoNameMiddle(StatusEffectName());
    co_await Engine::Seconds(0.5f);
}
std::string DeathStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/Death", TurnsLeft());
}

// --- turn by turn ---

Engine::Routine GenericDamageOverTimeStatusEffect::TickTurnsInternal() {
    // No check for the last turn here: it hurts on each tick that finds the target alive and the
    // fight undecided.
    if (!CanStillMatter()) co_return;
    Flinch(StatusEffectTarget());
    DealStatusDamage(StatusEffectSource(), StatusEffectTarget(), static_cast<float>(_damagePerTurn), _damageType);
    co_await Engine::Seconds(0.5f);
}
std::string GenericDamageOverTimeStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/GenericDamageOverTime",
        AfterArmor(StatusEffectSource(), StatusEffectTarget(), _damagePerTurn, _damageType), _damageType);
}

Engine::Routine GenericHealOverTimeStatusEffect::TickTurnsInternal() {
    // Waits only when health was really gained, so a heal that brings nothing doesn't hold up the
    // turn.
    if (StatusEffectTarget()->Heal(_healPerTurn, false, true) > 0) co_await Engine::Seconds(0.5f);
}
std::string GenericHealOverTimeStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/GenericHealOverTime", _healPerTurn);
}

// --- trap ---

Engine::Routine TrapStatusEffect::TickTurnsInternal() {
    if (!IsLastTick() || !CanStillMatter()) co_return;
    // Kept in the coroutine itself, so the same target is used on both sides of the wait.
    const Who target = StatusEffectTarget();
    SkillVisual::Show(_detonationSkillVisual, StatusEffectSource(), target);
    Engine::Sound::PlayAt(_detonationSound, target->GetTransform(::Character::PuppetTransform::Center));
    // The burst is seen and heard for a second before the damage lands.
    co_await Engine::Seconds(1);
    Flinch(target);
    // The shaking is an extra; without a stage the damage still follows.
    if (const auto stage = BattleController::Instance->PositionController()) stage->ShakeCameraTarget(0.5f, 0.5f, 30);
    DealStatusDamage(StatusEffectSource(), target, static_cast<float>(_damage), _damageType);
    co_await Engine::Seconds(0.5f);
}
std::string TrapStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/Trap",
        AfterArmor(StatusEffectSource(), StatusEffectTarget(), _damage, _damageType), DamageTypeExtensions::GetLocalizedName(_damageType));
}

}
