/*
 * Works out a character's stats and tells others when they change. A read takes the stored number,
 * applies the modifiers of effects and archetype, and holds the result within the stat's range.
 * The modifiers are summed once for each stat and then kept, so whoever changes them must clear
 * the kept sum before the stat is read again. A write touches only the stored number, and whole
 * stats take a route of their own, which also leads a change of health on to AfterHealthChanged.
 * Changes meet in OnCharacterStatChanged, which trims Health and Focus to a lowered maximum before
 * it informs the listeners.
 */
#include "engine/animate/Animator.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Pooled.h"
#include "engine/object/StackTrace.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/CharacterTables.h"
#include "game/character/ModificationType.h"
#include "game/core/Analytics.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

#include <algorithm>

namespace Character {

using namespace ::Util::ExtensionMethods::FloatExtensions;

// --- what changes them ---

void Character::GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    // Adds to the list it is given and leaves what is already in it. An effect that doesn't touch
    // this stat gives nothing.
    for (const auto& effect : GetStatusEffects<::Battles::StatusEffects::CharacterStatStatusEffect>())
        if (const auto modification = effect->GetCharacterStatModification(stat)) modifications.push_back(*modification);
    AddCharacterArchetypeModifiers(stat, modifications);
}

void Character::AddCharacterArchetypeModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    CharacterArchetypeExtensions::AddCharacterStatModifications(CharacterArchetype(), stat, modifications);
}

void Character::AddDodgeModifierBasedOnBlockChance(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    // Can be called for any stat but adds only to DodgeChance. Dodging thus hangs on the block
    // chance, and OnCharacterStatChanged has to drop the kept dodge sum when BlockChanceModifier
    // changes.
    if (stat != CharacterStat::DodgeChance) return;
    const float blockChance = ::Util::Formulas::GetBlockChance({}, const_cast<Character*>(this), false);
    if (ApproximatelyGreaterThan(blockChance, 0))
        modifications.emplace_back(stat, ModificationType::Percentage, ::Util::Formulas::GetDodgeModifierBasedOnBlockChance(blockChance));
}

const Character::Modifiers& Character::GetModifiers(CharacterStat stat) const {
    // The result refers into the cache, so don't hold on to it while entries are cleared.
    if (const auto cached = _cachedCharacterStatModifications.find(stat); cached != _cachedCharacterStatModifications.end())
        return cached->second;
    const Engine::PooledList<CharacterStatModification> modifications;
    GetCharacterStatModifiers(stat, *modifications);
    Modifiers sum;
    // Percentages add up while multipliers multiply: 0.1 and 0.2 make 0.3, but 1.5 and 2 make 3.
    // The order of the modifications therefore doesn't matter.
    for (const CharacterStatModification& modification : *modifications) switch (modification.ModificationType) {
            case ModificationType::Additive: sum.Additive += modification.Value; break;
            case ModificationType::Percentage: sum.Percentage += modification.Value; break;
            case ModificationType::Multiplicative: sum.Multiplier *= modification.Value; break;
            default: throw Engine::OutOfRangeError("modificationType", static_cast<long long>(modification.ModificationType));
        }
    return _cachedCharacterStatModifications[stat] = sum;
}

// --- reading and writing ---

float Character::GetCharacterStat(CharacterStat stat) const {
    // A buildup's fill lives in its effect and not among the stored stats; without such an effect
    // it counts as 0.
    const bool isBuildup = CharacterStatExtensions::IsBuildup(stat);
    const auto buildup = isBuildup ? GetBuildupStatusEffect(CharacterStatExtensions::GetHandHeldMechanicType(stat)) : nullptr;
    const float stored = buildup ? buildup->GetFillAmount() : isBuildup ? 0 : _characterStats.GetValue(stat);
    const Modifiers& modifiers = GetModifiers(stat);
    const float base = stored + modifiers.Additive;
    // An ordinary stat is scaled by its percentage: 100 stored, 10 added, 0.2 and a multiplier of
    // 1.5 give 1.5 * 1.2 * 110 = 198. A stat that is itself a percentage has it added instead: 0.1
    // stored, 0.05 added, 0.2 and 1.5 give 1.5 * 0.35 = 0.525.
    const float value = modifiers.Multiplier *
        (CharacterStatExtensions::IsPercentage(stat) ? modifiers.Percentage + base : (modifiers.Percentage + 1) * base);
    const auto [lowest, highest] = CharacterStatExtensions::GetValidRange(stat);
    return std::clamp(value, lowest, highest);
}

void Character::SetCharacterStat(CharacterStat stat, float value) {
    if (CharacterStats::IsWhole(stat)) return SetWholeStat(stat, RoundToInt(value));
    const float before = _characterStats.GetValue(stat);
    _characterStats.SetValue(stat, value);
    // Compares the stored value read back, so a write that leaves it as it was informs nobody.
    if (!ApproximatelyEqual(before, _characterStats.GetValue(stat))) OnCharacterStatChanged(stat);
}

void Character::SetWholeStat(CharacterStat stat, int value) {
    const int before = _characterStats.GetWholeValue(stat);
    // The maximum is asked for through GetCharacterStat, so modifiers on it count as well.
    _characterStats.SetWholeValue(stat, value, [this](CharacterStat maximum) { return GetCharacterStat(maximum); });
    const int after = _characterStats.GetWholeValue(stat);
    if (before == after) return;
    OnCharacterStatChanged(stat);
    const bool isHealth = stat == CharacterStat::Health;
    // Listeners have heard of the new health by now, so a fall to 0 is announced before Dodging
    // Death can undo it. The health it restores is then announced by a nested call.
    if (isHealth) AfterHealthChanged(before);
    // Health and focus each have a flag of their own, and the stack trace is made only when it is
    // set. The numbers logged are those of this write, even if health has been restored since.
    if (isHealth ? _debugLogHealthChanges : stat == CharacterStat::Focus && _debugLogFocusChanges)
        ::Util::Analytics::LogToCrashlytics(Engine::Format("{0}'s {1} changed from {2} to {3} with stack trace:\n{4}", Owner().Name(),
            isHealth ? "health" : "focus", before, after, Engine::StackTrace()));
}

// Sets just the animator's flag. AfterHealthChanged calls it for the living too, so a revival
// takes the flag back.
void Character::SetIsDead(bool isDead) { SetAnimatorBool(::Util::AnimatorStrings::IsDead, isDead); }

// These getters give the stat with modifiers and range applied, whereas a setter writes the stored
// number beneath them.
int Character::Health() const { return RoundToInt(GetCharacterStat(CharacterStat::Health)); }
int Character::MaxHealth() const { return RoundToInt(GetCharacterStat(CharacterStat::MaxHealth)); }
int Character::Focus() const { return RoundToInt(GetCharacterStat(CharacterStat::Focus)); }
int Character::MaxFocus() const { return RoundToInt(GetCharacterStat(CharacterStat::MaxFocus)); }
int Character::ReservedFocus() const { return RoundToInt(GetCharacterStat(CharacterStat::ReservedFocus)); }
void Character::SetHealth(int health) { SetCharacterStat(CharacterStat::Health, static_cast<float>(health)); }
int Character::GetSkillLevel(::Skills::SkillID, bool, bool) const { return 0; }

// --- who hears of a change ---

void Character::AddListenerOnCharacterStatChanged(CharacterStat stat, Engine::Handler<CharacterStat> handler) {
    // The first listener makes the entry for its stat; a stat without an entry is passed over when
    // changes are announced.
    _onCharacterStatChangeCallbacks[stat].Add(std::move(handler));
}
void Character::RemoveListenerOnCharacterStatChanged(CharacterStat stat, const Engine::Handler<CharacterStat>& handler) {
    _onCharacterStatChangeCallbacks[stat].Remove(handler);
}

void Character::OnCharacterStatChanged(CharacterStat stat) {
    if (_isBeingDestroyed) return;
    // With 80 focus and a maximum that falls to 50, focus is written down to 50 first. Its
    // listeners are told before those of MaxFocus, who then find both values in agreement.
    if (stat == CharacterStat::MaxFocus && Focus() > MaxFocus()) SetCharacterStat(CharacterStat::Focus, static_cast<float>(MaxFocus()));
    if (stat == CharacterStat::MaxHealth && Health() > MaxHealth()) SetHealth(MaxHealth());
    if (const auto listeners = _onCharacterStatChangeCallbacks.find(stat); listeners != _onCharacterStatChangeCallbacks.end())
        listeners->second.Invoke(stat);
    ::Core::Signals::Signals::Get<::Core::Signals::OnCharacterStatChanged>().Dispatch(this, stat);
    if (stat != CharacterStat::BlockChanceModifier) return;
    // Cleared before the news goes out, or listeners would read the old dodge chance. The call
    // below ends there, as DodgeChance leads on to no other stat.
    ClearCachedCharacterStatModifications(CharacterStat::DodgeChance);
    OnCharacterStatChanged(CharacterStat::DodgeChance);
}

void Character::OnCharacterStatsChanged(const std::vector<CharacterStat>& stats) {
    for (const CharacterStat stat : stats) OnCharacterStatChanged(stat);
}

void Character::OnAllCharacterStatsChanged() {
    // A listener may add others.
    const auto listeners = _onCharacterStatChangeCallbacks;
    // Reaches only the listeners of single stats: the general signal isn't sent, and Health and
    // Focus aren't trimmed here.
    for (const auto& [stat, event] : listeners) event.Invoke(stat);
}

}
