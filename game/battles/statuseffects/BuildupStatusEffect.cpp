/*
 * Keeps the buildups that hits leave on a character, and what happens when they fill, fade or run
 * empty. Additions and removals both go through one path: the fill is measured, the subclass
 * changes it, it is measured again, a signal goes out, and a hook reacts to the new fill. One
 * family keeps a single number; the other keeps a list of entries, each with its share of the fill
 * and its own damage. Stun and bleed act on being full, poison hurts at each tick, and an empty
 * buildup is reset through its target.
 */
#include "game/battles/statuseffects/BuildupStatusEffect.h"

#include "engine/animate/Animator.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleView.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Damage.h"
#include "game/character/PuppetTransform.h"
#include "game/core/Analytics.h"
#include "game/core/HelperMethods.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/world/characters/NPC.h"

#include <algorithm>
#include <numeric>

namespace Battles::StatusEffects::BuildupStatusEffects {

using ::Character::CharacterStat;
using ::Character::PuppetTransform;
using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Skills::Passives::PassiveBonus;
using ::Util::Formulas;
using namespace ::Skills::Passives;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using Who = Engine::Ref<::Character::Character>;

// --- what all have in common ---

template <class Change>
void BuildupStatusEffect::ChangeFillAmount(Change change) {
    // The carrier may let go of it meanwhile.
    const auto self = Engine::SharedFromThis(this);
    // Measured on both sides instead of trusting the amount asked for, as the subclass may let
    // less through: with Full at 1, adding 0.3 to 0.9 reports 0.9 and 1.
    const float before = GetFillAmount();
    change();
    const float after = GetFillAmount();
    // Goes out before the hook, so listeners still see a full bleed before it is emptied. It is
    // sent even if nothing changed.
    Signals::Get<::Core::Signals::OnBuildupFillAmountChanged>().Dispatch(self, before, after);
    AfterFillAmountChanged(before, after);
}

void BuildupStatusEffect::AddFillAmount(Who source, float effectValue, float fillAmount) {
    ChangeFillAmount([&] { AddFillAmountInternal(source, effectValue, fillAmount); });
}
void BuildupStatusEffect::RemoveFillAmount(float amount) {
    ChangeFillAmount([&] { RemoveFillAmountInternal(amount); });
}
void BuildupStatusEffect::RemoveFillAmountFromTickDecreaseValue() {
    RemoveFillAmount(HandHeldMechanicTypeExtensions::GetTickValueDecrease(HandHeldMechanicType()));
}

// An override has to end with this call, or an empty buildup would stay on its target. The
// comparison is approximate because repeated subtraction of floats can leave a crumb instead of 0.
void BuildupStatusEffect::AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter) {
    if (ApproximatelyEqual(fillAmountAfter, 0)) return RemoveStatusEffect();
    ::Util::Analytics::LogToCrashlytics(Engine::Format(
        "{0} on {1} fill change {2} > {3}", Engine::EnumName(StatusEffectId()), _target->Name(), fillAmountBefore, fillAmountAfter));
}

// Tolerant, since a sum of several float entries may end a hair below Full.
bool BuildupStatusEffect::IsFull() const { return ApproximatelyGreaterThanOrEqualTo(GetFillAmount(), Full); }

Engine::Routine BuildupStatusEffect::Tick() {
    RemoveFillAmountFromTickDecreaseValue();
    co_return;
}

StatusEffects::StatusEffectId BuildupStatusEffect::StatusEffectId() const {
    return HandHeldMechanicTypeExtensions::GetStatusEffectId(HandHeldMechanicType());
}
StatusEffects::StatusEffectType BuildupStatusEffect::StatusEffectType() const { return StatusEffects::StatusEffectType::Negative; }
// Whoever opposes the target now, not whoever filled the buildup. Outside a battle it is empty, so
// callers must cope with having no source.
Who BuildupStatusEffect::StatusEffectSource() const {
    return BattleController::Instance ? BattleController::Instance->GetOpponentTo(_target) : Who();
}
std::string BuildupStatusEffect::StatusEffectIconText() const {
    return std::to_string(RoundToInt(_target->GetBuildupPercent(HandHeldMechanicType()) * 100));
}
std::string BuildupStatusEffect::StatusEffectName() const {
    return ::Character::CharacterStatExtensions::GetLocalizedName(HandHeldMechanicTypeExtensions::GetCharacterStat(HandHeldMechanicType()));
}
std::string BuildupStatusEffect::StatusEffectDescription() const {
    return HandHeldTypeExtensions::GetBattleDescription(HandHeldMechanicType(), StatusEffectSource(), _target);
}
void BuildupStatusEffect::RemoveStatusEffect() { _target->ResetBuildup(HandHeldMechanicType()); }

// The fill is also read as a stat of the target, so each change to it has to be announced there as
// well as by the fill signal.
static void AnnounceStat(const BuildupStatusEffect& buildup) {
    buildup.StatusEffectTarget()->OnCharacterStatChanged(HandHeldMechanicTypeExtensions::GetCharacterStat(buildup.HandHeldMechanicType()));
}

// --- those that only fill ---

PenetrateBuildup::PenetrateBuildup(Who target) : SimpleFillBuildupStatusEffect(target, ::HandHeldMechanicType::Penetrate) {}
// The type handed over here is the key by which the shared methods find id, name and tick
// decrease.
RendBuildup::RendBuildup(Who target) : SimpleFillBuildupStatusEffect(target, ::HandHeldMechanicType::Rend) {}
WeakenBuildup::WeakenBuildup(Who target) : SimpleFillBuildupStatusEffect(target, ::HandHeldMechanicType::Weaken) {}
StunBuildup::StunBuildup(Who target) : SimpleFillBuildupStatusEffect(target, ::HandHeldMechanicType::Stun) {}

// Source and effect value don't matter here, only the fill, which stops at Full.
void SimpleFillBuildupStatusEffect::AddFillAmountInternal(Who, float, float fillAmount) {
    _fillAmount = std::clamp(_fillAmount + fillAmount, 0.0f, Full);
    AnnounceStat(*this);
}
void SimpleFillBuildupStatusEffect::RemoveFillAmountInternal(float amount) {
    _fillAmount = std::clamp(_fillAmount - amount, 0.0f, Full);
    AnnounceStat(*this);
}

// Only a rise that reaches Full stuns. Adding to a full buildup is clamped, so before and after
// are equal and no second stun comes of it. A stun already present is armed again instead of being
// doubled.
void StunBuildup::AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter) {
    if (ApproximatelyGreaterThan(fillAmountAfter, fillAmountBefore) && IsFull()) {
        const auto stunned = StatusEffectTarget()->GetStatusEffect<StunnedStatusEffect>();
        if (stunned) stunned->SetHasTriggered(false);
        else StatusEffectTarget()->AddStatusEffect(Engine::MakeShared<StunnedStatusEffect>(StatusEffectSource(), StatusEffectTarget()));
    }
    BuildupStatusEffect::AfterFillAmountChanged(fillAmountBefore, fillAmountAfter);
}

Engine::Routine StunBuildup::Tick() {
    const auto stunned = StatusEffectTarget()->GetStatusEffect<StunnedStatusEffect>();
    // Below Full it fades like the others. Once full it holds still until the stun has triggered
    // or is gone, and then goes all at once.
    if (!IsFull()) RemoveFillAmountFromTickDecreaseValue();
    else if (!stunned || stunned->HasTriggered()) RemoveStatusEffect();
    co_return;
}

// --- those that hurt ---

float DamageBuildupStatusEffect::GetFillAmount() const {
    return std::accumulate(
        _buildupEntries.begin(), _buildupEntries.end(), 0.0f, [](float sum, const Entry& entry) { return sum + entry.FillAmount; });
}

void DamageBuildupStatusEffect::AddFillAmountInternal(Who source, float effectValue, float fillAmount) {
    if (IsFull()) return;
    // The entry gets only the room that is left, but keeps its whole damage: at 0.9 of 1, a hit
    // worth 0.3 is stored with 0.1. The source's strength is fixed at this moment, so later
    // changes to his stats don't touch it.
    _buildupEntries.push_back({std::min(fillAmount, Full - GetFillAmount()), effectValue * GetDamageMultiplier(source)});
    AnnounceStat(*this);
}

void DamageBuildupStatusEffect::RemoveFillAmountInternal(float amount) {
    // Oldest first. Taking 0.3 from entries of 0.2 and 0.5 erases the first and leaves 0.4 in the
    // second. An entry about equal to the amount is erased whole, so no sliver stays behind.
    while (ApproximatelyGreaterThan(amount, 0) && !_buildupEntries.empty()) {
        Entry& oldest = _buildupEntries.front();
        if (ApproximatelyLessThan(amount, oldest.FillAmount)) {
            oldest.FillAmount -= amount;
            break;
        }
        amount -= oldest.FillAmount;
        _buildupEntries.erase(_buildupEntries.begin());
    }
    AnnounceStat(*this);
}

// Weighted by fill: 0.2 with damage 10 and 0.6 with damage 20 give 2.5 + 15 = 17.5. Without
// entries the division is never reached and the result is 0.
float DamageBuildupStatusEffect::GetMeanDamage() const {
    const float fill = GetFillAmount();
    return std::accumulate(_buildupEntries.begin(), _buildupEntries.end(), 0.0f,
        [fill](float sum, const Entry& entry) { return sum + entry.Damage * (entry.FillAmount / fill); });
}

int DamageBuildupStatusEffect::RollDamage(
    DamageType damageType, float baseDamage, float extraCritChance, const char* roll, bool& isCrit) const {
    const Who source = StatusEffectSource(), target = StatusEffectTarget();
    // With no source there is no chance of a critical hit, and the extra chance is dropped too.
    const float chance = source ? Formulas::GetCritChance(source, target) + extraCritChance : 0;
    {
        const BattleRandom::Scope random;
        isCrit = ::Util::HelperMethods::RollChance(chance, roll);
    }
    return RoundToInt(Formulas::GetDamageWithArmorAndResistances(source, target, baseDamage, damageType, isCrit, true, true));
}

// Gives back what the target reports as taken, which is what the damage numbers show.
int DamageBuildupStatusEffect::Deal(DamageType damageType, int damage) {
    const Who target = StatusEffectTarget();
    return target->TakeDamage({::Character::DamageSourceType::Status, damageType, damage, StatusEffectSource(), target}).Value;
}

// What fills it is as strong as whoever strikes.
static float GetStrength(const Who& source, CharacterStat damage, float passives) {
    // Stat and passives are added before the NPC's multiplier applies: 0.2 and 0.1 give 1.3, and a
    // multiplier of 2 makes it 2.6. Without a source the stat counts as 0.
    const auto npc = Engine::RefCast<::Character::NPC>(source);
    return (1 + (source ? source->GetCharacterStat(damage) : 0) + passives) * (npc ? npc->GetDamageMultiplier() : 1);
}
static ::Util::DamageEffectiveness EffectOn(const Who& target, CharacterStat resistance) {
    return Formulas::GetDamageEffectivenessFromResistance(target->GetCharacterStat(resistance));
}

::HandHeldMechanicType BleedBuildup::HandHeldMechanicType() const { return ::HandHeldMechanicType::Bleed; }

float BleedBuildup::GetDamageMultiplier(Who source) const {
    return BleedModifier * GetStrength(source, CharacterStat::SlashingDamage, PassiveBonus(source, SkillID::BleedExpert));
}

void BleedBuildup::AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter) {
    if (ApproximatelyGreaterThanOrEqualTo(fillAmountAfter, Full)) {
        // The entries must outlast this call, since its listeners are handed the effect itself.
        Haemorrhage();
        _buildupEntries.clear();
    }
    // The fill is read again, because after clearing it is 0 and the base then removes the effect.
    // The old value would still say Full.
    BuildupStatusEffect::AfterFillAmountChanged(fillAmountBefore, GetFillAmount());
}

void BleedBuildup::Haemorrhage() {
    const Who target = StatusEffectTarget();
    bool isCrit = false;
    const int damage = RollDamage(
        DamageType::Slashing, GetBleedBaseDamage(), PassiveBonus(StatusEffectSource(), SkillID::BleedMastery), "Bleed Crit", isCrit);
    const int taken = Deal(DamageType::Slashing, damage);
    if (taken > 0)
        DamageNumbersManager::DoBleed(
            taken, EffectOn(target, CharacterStat::SlashingResistance), isCrit, target->GetTransform(PuppetTransform::Above)->Position());
    ::Audio::SoundEventReferences::PlaySound("BleedDump", target->GetTransform(PuppetTransform::Center));
    // Sent even if no damage came through; only the number above depends on that.
    Signals::Get<::Core::Signals::OnBleedProc>().Dispatch(Engine::SharedFromThis(this));
}

::HandHeldMechanicType PoisonBuildup::HandHeldMechanicType() const { return ::HandHeldMechanicType::Poison; }

float PoisonBuildup::GetDamageMultiplier(Who source) const {
    return GetStrength(source, CharacterStat::PiercingDamage, PassiveBonus(source, SkillID::PoisonExpert));
}

float PoisonBuildup::GetPoisonBaseDamage() const {
    float damage = GetMeanDamage();
    const auto worse = StatusEffectTarget()->GetStatusEffect<PassiveSkillStatusEffects::DaggerAndKatanaStatusEffect>();
    // Poison is worse only while the target bleeds as well: damage 10 with a value of 0.2 becomes
    // 12.
    if (worse && StatusEffectTarget()->GetBuildupPercent(::HandHeldMechanicType::Bleed) > 0) damage += damage * worse->Value();
    // Grows evenly with the fill: between modifiers of 0.5 and 1.5, a half-full buildup would give
    // 1.
    return Round(damage * (MinPoisonModifier + (MaxPoisonModifier - MinPoisonModifier) * std::clamp(GetFillAmount() / Full, 0.0f, 1.0f)));
}

Engine::Routine PoisonBuildup::Tick() {
    const Who target = StatusEffectTarget();
    // For the dead, or once the battle is decided, the tick ends here: no damage, no decrease and
    // no wait.
    if (target->Health() == 0 || (BattleController::Instance && BattleController::Instance->AreBattleEndConditionsMet())) co_return;
    bool isCrit = false;
    const int damage = RollDamage(
        DamageType::Piercing, GetPoisonBaseDamage(), PassiveBonus(StatusEffectSource(), SkillID::PoisonMastery), "Poison Crit", isCrit);
    if (damage > 0) {
        const int taken = Deal(DamageType::Piercing, damage);
        if (const auto puppet = target->PuppetController()) puppet->PlayAnimationState(::Util::AnimatorStrings::GetHit);
        const auto view = BattleController::View();
        if (const auto bar = view ? view->GetCharacterBar(target, CharacterStat::Poison) : nullptr) bar->PulseScale(1.3f, 0.25f, 0, 0.25f);
        DamageNumbersManager::DoDamageNumber(static_cast<float>(taken), DamageType::Piercing,
            EffectOn(target, CharacterStat::PiercingResistance), 0, ::HandHeldMechanicType::Poison, isCrit,
            target->GetTransform(PuppetTransform::Above)->Position(), false, true);
        ::Audio::SoundEventReferences::PlaySound("PoisonTick", target->GetTransform(PuppetTransform::Center));
    }
    // Only after the damage, so the tick hurts by the fill it began with. It also runs when the
    // damage rounded to 0, or weak poison would never fade.
    RemoveFillAmountFromTickDecreaseValue();
    co_await Engine::Seconds(0.5);
}

}
