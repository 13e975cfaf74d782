/*
 * Runs the effects that abilities leave on a character for some turns. They work in three ways: by
 * answering signals about damage, health or attacks, by acting when a turn ticks, or by handing
 * the battle a routine to wait for. Extra damage goes through the formulas, then TakeDamage, and
 * the number shown is what was really taken. It is dealt as Status damage while the answering
 * effects react only to Direct, so they don't set one another off; some also hold _isAnswering
 * while they work. Descriptions ask for the same passives as the effects, so text and effect must
 * be changed together.
 */
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/HeldWeapons.h"

#include "engine/animate/Animator.h"
#include "engine/object/Random.h"
#include "engine/object/Time.h"
#include "engine/routine/Tween.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/PuppetTransform.h"
#include "game/core/HelperMethods.h"
#include "game/core/YieldInstructions.h"
#include "game/core/signals/ListeningScope.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/Setup.h"
#include "game/skills/abilities/SpellDamage.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/skills/passives/SetupPassives.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/ColorExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

namespace Battles::StatusEffects::AbilityStatusEffects {

using namespace ::Skills::Passives;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Character::CharacterStat, ::Character::Damage, ::Character::DamageSourceType, ::Character::PuppetTransform;
using ::Localization::LocalizationHelper;
using ::Skills::SkillID, ::Skills::SkillRepository, ::Skills::SkillVisual;
using ::Util::AttackResult, ::Util::Formulas;
using ::Util::ExtensionMethods::StringExtensions::AddHighlight;

static const Engine::Color Cyan(0, 1, 1);

static Engine::Vector3 Above(const Who& character) { return character->GetTransform(PuppetTransform::Above)->Position(); }
static void AnnouncePassive(SkillID passive) {
    DamageNumbersManager::DoNameMiddle(SkillRepository::GetInstance()->GetSkill(passive)->GetName());
}

// A shield in either hand will do.
static bool HoldsShield(const Who& character) {
    return TypeInHand(character, HeldInHand::Left) == HandHeldType::Shield ||
        TypeInHand(character, HeldInHand::Right) == HandHeldType::Shield;
}

// Deals damage that comes from an effect, not a blow. The amount is worked out against the
// target's defences and rounded first.
void DealStatusDamage(const Who& source, const Who& target, float amount, DamageType damageType, const std::string& heading) {
    const int value = RoundToInt(Formulas::GetDamageWithArmorAndResistances(source, target, amount, damageType, false, true, true));
    // The type Status keeps listeners that wait for Direct damage from answering this. TakeDamage
    // may return another value than it was given, so the number below uses its answer.
    const Damage taken = target->TakeDamage(Damage(DamageSourceType::Status, damageType, value, source, target));
    const float resistance = target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(damageType));
    DamageNumbersManager::SetHeading(
        DamageNumbersManager::DoDamageNumber(static_cast<float>(taken.Value), damageType,
            Formulas::GetDamageEffectivenessFromResistance(resistance), 0, HandHeldMechanicType::None, false, Above(target), false, true),
        heading);
}

// Starts with a line break, so it can be appended straight to a description.
std::string PassiveLine(SkillID passive, const std::string& text) {
    return "\n" + AddHighlight(SkillRepository::GetInstance()->GetSkill(passive)->GetName()) + ": " + text;
}

// What a passive of his opponent adds to an effect on him; nothing without it.
template <class Passive>
static std::string LineOfOpponent(const Who& target, SkillID passive, float Passive::* perLevel) {
    // The bonus is a fraction and the text wants percent: 0.25 is shown as 25. The key ends in the
    // passive's enum name, so a passive used here needs a text under exactly that name.
    const float bonus = PassiveBonus(OpponentOf(target), passive, perLevel);
    return bonus > 0 ? PassiveLine(passive,
                           LocalizationHelper::GetLocalizedString("StatusEffects/Description/" + Engine::EnumName(passive), bonus * 100))
                     : "";
}

// --- abyssal resonance ---

static bool Resonates(const Engine::Shared<PersistentItem>& weapon) {
    // Shared by the particles and the damage. An empty hand is answered here, so callers may read
    // the item after a yes.
    return weapon && weapon->item->Rarity == Rarity::Abyssal && weapon->item->Affinity != DamageType::None;
}

void AbyssalResonanceStatusEffect::Listen() {
    ShowParticles(true);
    On<::Core::Signals::OnCharacterTookDamage, &AbyssalResonanceStatusEffect::OnCharacterTookDamage>();
}

// The particles sit on the weapons, not on this effect, so they have to be switched off by hand
// before the base does its own clean-up.
void AbyssalResonanceStatusEffect::CleanUpInternal() {
    ShowParticles(false);
    SkillEffect::CleanUpInternal();
}

void AbyssalResonanceStatusEffect::ShowParticles(bool isOn) const {
    for (const HeldInHand hand : {HeldInHand::Left, HeldInHand::Right}) {
        const auto weapon = StatusEffectTarget()->GetHandHeld(hand, true);
        // Skips this hand only; the other one may still hold a weapon that resonates.
        if (!Resonates(weapon)) continue;
        ForEachVisualOfWeapon(StatusEffectTarget(), hand, [&](const auto& place) {
            if (isOn) place->EnableAbyssalResonanceParticles(weapon->item->Affinity);
            else place->DisableAbyssalResonanceParticles();
        });
    }
}

// Adds a second hit of the weapon's affinity to a direct blow of the bearer against somebody else.
void AbyssalResonanceStatusEffect::OnCharacterTookDamage(Damage damage) {
    const auto& weapon = damage.AttackResult.weapon;
    // The hit dealt below is Status damage, so it fails this test and can't answer itself.
    // Resonates must stand before the look at the affinity, because it is what rules out an empty
    // weapon. Particles ask for less: they also show for an affinity that isn't magical.
    if (damage.Source != StatusEffectTarget() || damage.Target == StatusEffectTarget() ||
        damage.DamageSourceType != DamageSourceType::Direct || !Resonates(weapon) ||
        !DamageTypeExtensions::IsMagical(weapon->item->Affinity))
        return;
    const DamageType affinity = weapon->item->Affinity;
    const bool isCrit = damage.AttackResult.isCrit;
    // The random scope ends with this lambda, so the roll falls under it, while TakeDamage and
    // whatever listens to it don't.
    const int value = [&] {
        const BattleRandom::Scope random;
        const auto [min, max] =
            Formulas::GetCharacterAttackDamageRangeWithHandHeld(StatusEffectTarget(), weapon.Get(), 0, 0, _weaponDamagePercent, affinity);
        // The upper end is passed as max + 1 so that max itself can be rolled: 8 to 12 becomes
        // Range(8, 13).
        const int base = Engine::Random::Range(min, max + 1);
        // Whether it is critical is taken over from the blow that set it off, not rolled again.
        const float dealt = Formulas::GetDamageWithArmorAndResistances(
            StatusEffectTarget(), damage.Target, static_cast<float>(base), affinity, isCrit, false, true);
        // Strong resistance can't round the hit away: 0.3 would become 0 and is raised to 1.
        return std::max(RoundToInt(dealt), 1);
    }();
    const Damage taken = damage.Target->TakeDamage(Damage(DamageSourceType::Status, affinity, value, StatusEffectTarget(), damage.Target));
    const float resistance = damage.Target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(affinity));
    DamageNumbersManager::DoDamageNumber(static_cast<float>(taken.Value), affinity,
        Formulas::GetDamageEffectivenessFromResistance(resistance), 0, HandHeldMechanicType::None, isCrit, Above(damage.Target));
}

// --- afterlife ---

void AfterlifeStatusEffect::OnInterruptBattleFlow(Engine::Ref<BattleController> controller, BattlePhase phase,
    ::Core::Signals::Collector<::Core::Signals::InterruptBattleFlowFunc> collect) {
    // Waits for the end of the turn instead of acting at the moment of death.
    // AlaricBattleBehaviour counts this effect in the same phase, to hold back its ending while a
    // revival is due.
    if (phase == BattlePhase::TurnEnd && StatusEffectTarget()->Health() == 0 &&
        controller->IsCharacterPartOfBattle(StatusEffectTarget(), false))
        collect(::Util::Step<&AfterlifeStatusEffect::PerformRevive>(this));
}

// The battle waits for this routine, so its pauses set the pace: fall, rise, then perhaps a free
// ability.
Engine::Routine AfterlifeStatusEffect::PerformRevive() {
    const Who risen = StatusEffectTarget();
    co_await Engine::Seconds(0.3f);
    // Lets the death animation play to its end before he rises; without a puppet there is nothing
    // to wait for.
    if (const auto puppet = risen->PuppetController())
        co_await ::Util::YieldInstructions::WaitForAnimatorStateNormalizedTime(puppet->FrontAnimator(), ::Util::AnimatorStrings::Death, 1);
    co_await Engine::Seconds(0.5f);
    ++BattleController::Instance->TriggeredAfterlifeCharacters[risen];
    // The run's own count goes up only for a DungeonPlayer with a run in progress. The count per
    // character above goes up in any case.
    if (const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
        Engine::RefCast<::Character::DungeonPlayer>(risen) && dungeons && dungeons->CurrentRunData)
        ++dungeons->CurrentRunData->AfterlifeChargesUsed;
    // A share of the maximum: 0.3 of 250 brings him back with 75.
    risen->Heal(RoundToInt(_healthPercent * static_cast<float>(risen->MaxHealth())), true, false);
    SkillVisual::Show(_skillVisual, StatusEffectSource(), risen);
    co_await Engine::Seconds(2);
    if (risen->GetSkillLevel(SkillID::TheLongGame) > 0) {
        const auto setup = SkillRepository::GetInstance()->GetSkill<::Skills::Abilities::Ability>(SkillID::Setup);
        const auto data = setup->GenerateAbilityData(risen);
        // The cost is struck out in the data generated for this one use, and before the instance
        // is made from it.
        data->FocusCost = 0;
        AnnouncePassive(SkillID::TheLongGame);
        co_await setup->GetInstance(data)->PerformAbilityRoutine();
    }
    // Comes last, because the routine still reads this effect's fields after its first waits.
    RemoveStatusEffect();
}

// --- bats ---

std::pair<int, int> BatSwarmStatusEffect::GetDamageRange() const {
    // The roll and the description both start from this range, so they can't drift apart.
    return ::Skills::Abilities::GetSpellDamageRange(StatusEffectSource(), _handHeld.Get(), _weaponDamageMultiplier, DamageType::Dark);
}

void BatSwarmStatusEffect::OnModifyCriticalHitChance(
    ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyCriticalHitChanceFunc>> collect) {
    collect({0, ::Util::Step<&BatSwarmStatusEffect::ModifyCriticalHitChance>(this)});
}

float BatSwarmStatusEffect::ModifyCriticalHitChance(Who source, Who, float, float current) {
    return current + PassiveBonus(source, SkillID::BatSwarmCrits);
}

AttackResult BatSwarmStatusEffect::RollAttack() {
    // Listens only while this object lives, that is until the return. The extra chance therefore
    // reaches the bats' own roll and no other attack.
    const auto crits = ::Core::Signals::ListenFor<::Core::Signals::OnModifyCriticalHitChance>(
        Engine::Bind<&BatSwarmStatusEffect::OnModifyCriticalHitChance>(this));
    const BattleRandom::Scope random;
    const auto [min, max] = GetDamageRange();
    const int damage = Engine::Random::Range(min, max + 1);
    // The weapon counts only through the range rolled above; the attack itself names none. It
    // can't be dodged or blocked and leaves armor out.
    return Formulas::GetAttackResult(StatusEffectSource(), StatusEffectTarget(),
        {.SkillID = SkillID::BatSwarm,
            .AbilityType = ::Skills::Abilities::RangedAttack,
            .Weapon = {},
            .BaseDamage = static_cast<float>(damage),
            .DamageSourceType = DamageSourceType::Status,
            .DamageType = DamageType::Dark,
            .CanDodge = false,
            .CanBlock = false,
            .UseArmor = false});
}

// Performs one turn's attack, or with dumpAllDamage those of all turns left in a single blow,
// after which the effect is over.
Engine::Routine BatSwarmStatusEffect::PerformBatSwarmAttack(bool dumpAllDamage) {
    const auto fight = BattleController::Instance;
    // Tested before the visual appears: a dead target or a decided fight gets no further attack.
    if (StatusEffectTarget()->Health() == 0 || fight->AreBattleEndConditionsMet()) co_return;
    const auto visual = SkillVisual::Show(_skillVisual, StatusEffectSource(), StatusEffectTarget());
    // The blow lands in the middle of the visual: of 2 seconds, 1 passes before it and 1 after.
    // Without a visual there is no pause.
    const float half = visual ? visual->TimeToDestroy() * 0.5f : 0;
    co_await Engine::Seconds(half);
    AttackResult result = RollAttack();
    // Starts at 1 because the first roll is already made. With 3 turns left, rolls of 10, 12 and 9
    // are added up to one blow of 31, shown as critical if any of them was.
    for (int turn = 1; dumpAllDamage && turn < TurnsLeft(); ++turn) {
        const AttackResult further = RollAttack();
        result.damage += further.damage;
        result.baseDamage += further.baseDamage;
        result.isCrit |= further.isCrit;
    }
    fight->PerformAttackFromAttackResult(StatusEffectSource(), StatusEffectTarget(), result);
    co_await Engine::Seconds(half);
    if (!dumpAllDamage) co_return;
    // The turns were used up by the sum above, so none may be left to tick.
    SetTurnsLeft(0);
    ForceRemoveStatusEffect();
}

std::string BatSwarmStatusEffect::StatusEffectDescription() const {
    return Text(::Util::HelperMethods::GetRangeString(Formulas::GetDamageRangeWithArmorAndResistances(
        StatusEffectSource(), StatusEffectTarget(), GetDamageRange(), DamageType::Dark, false, false, true)));
}

// --- bite ---

void BiteStatusEffect::Listen() {
    // Without the passive there is nothing to add to attacks, so the effect doesn't listen at all
    // and only heals.
    if (_bloodFrenzyExtraDirectDamagePercent > 0) On<::Core::Signals::OnModifyAttackResult, &BiteStatusEffect::OnModifyAttackResult>();
}

// Heals by a share of maximum health, whatever is missing: 0.05 of 180 is 9. The pause comes only
// if some health was gained, so a tick at full health costs no time.
Engine::Routine BiteStatusEffect::TickTurnsInternal() {
    const int amount = RoundToInt(_healPercentPerTurn * static_cast<float>(StatusEffectTarget()->MaxHealth()));
    if (StatusEffectTarget()->Heal(amount, false, true) > 0) co_await Engine::Seconds(0.5f);
}

void BiteStatusEffect::OnModifyAttackResult(AttackResult attack, AttackSteps collect) {
    // Only direct blows of the bearer against somebody else are strengthened, not damage from
    // effects nor what he does to himself.
    if (attack.source == StatusEffectTarget() && attack.target != StatusEffectTarget() &&
        attack.damageSourceType == DamageSourceType::Direct)
        collect({0, ::Util::Step<&BiteStatusEffect::ModifyAttackResult>(this)});
}

AttackResult BiteStatusEffect::ModifyAttackResult(AttackResult attack) {
    return MoreDamage(std::move(attack), _bloodFrenzyExtraDirectDamagePercent);
}

std::string BiteStatusEffect::StatusEffectDescription() const {
    const float frenzy = _bloodFrenzyExtraDirectDamagePercent * 100;
    return Text(_healPercentPerTurn * 100) +
        (frenzy > 0
                ? PassiveLine(SkillID::BloodFrenzy, LocalizationHelper::GetLocalizedString("StatusEffects/Description/BloodFrenzy", frenzy))
                : "");
}

// --- ethereal ---

float EtherealStatusEffect::DodgeChance() const {
    // The hands are looked at on each call, so taking up or losing a shield changes the chance at
    // once.
    return HoldsShield(StatusEffectTarget()) ? _dodgeChance * ShieldMultiplier : _dodgeChance;
}

void EtherealStatusEffect::OnPostPerformAbility(Engine::Shared<::Skills::Abilities::Ability> ability) {
    const auto data = ability->InstanceData();
    // Attacking gives the bearer away; his other abilities leave the effect in place.
    if (data && data->Source == StatusEffectTarget() && ability->HasAllFlags(::Skills::Abilities::AbilityType::Attack))
        ForceRemoveStatusEffect();
}

Engine::Routine EtherealStatusEffect::TickTurnsInternal() {
    const Who target = StatusEffectTarget();
    const float dodge = PassiveBonus(target, SkillID::EtherealPatience);
    // The follow-up is given only with one turn left. If an attack has ended the effect before
    // that, this point isn't reached and there is none.
    if (TurnsLeft() != 1 || dodge <= 0) co_return;
    const auto patience = SkillRepository::GetInstance()->GetSkill<Defensive::EtherealPatience>(SkillID::EtherealPatience);
    target->AddStatusEffect(
        Engine::MakeShared<PassiveSkillStatusEffects::EtherealPatienceStatusEffect>(target, target, dodge, patience->_turns));
}

// --- linked health ---

void LinkHealthStatusEffect::Listen() {
    // Must be set before listening starts, or the first change would be measured against a stale
    // value.
    _previousHealth = StatusEffectTarget()->Health();
    OnStat<&LinkHealthStatusEffect::OnHealthChanged>(StatusEffectTarget(), CharacterStat::Health);
}

// Gives the opponent a share of what the bearer gains.
void LinkHealthStatusEffect::OnHealthChanged(CharacterStat) {
    const Who target = StatusEffectTarget();
    // Healing the opponent can set off further changes of health before this call returns. The
    // guard keeps such a change from being answered inside the answer.
    if (_isAnswering || !IsFighting(target)) return;
    const AnswerGuard guard(_isAnswering);
    // From 80 to 100 with a share of 0.5 the opponent gets 10. A loss gives a negative number,
    // which the next test drops.
    const int heal = RoundToInt(_percentOfHeal * static_cast<float>(target->Health() - _previousHealth));
    if (const Who enemy = OpponentOf(target); heal > 0 && enemy)
        if (const int gain = enemy->Heal(heal, false, false); gain > 0)
            DamageNumbersManager::SetHeading(
                DamageNumbersManager::DoHealNumber(static_cast<float>(gain), Above(enemy)), StatusEffectName());
    // Done after losses too, so that the next gain counts from the lowest point: 100, then 70,
    // then 90 is a gain of 20. Set last, it also covers changes made during the answer.
    _previousHealth = target->Health();
}

// --- recall ---

Engine::Shared<RecallStatusEffect> RecallStatusEffect::Find(const Who& character, HeldInHand hand) {
    // The hand tells several recalls on one character apart, as each stands for a different thrown
    // weapon.
    for (const auto& recall : character->GetStatusEffects<RecallStatusEffect>())
        if (recall->Hand() == hand) return recall;
    return {};
}

Engine::Asset<Engine::Sprite> RecallStatusEffect::StatusEffectIcon() const {
    const auto skill = SkillRepository::GetInstance()->GetSkill(SkillID::Throw);
    return skill ? skill->Icon() : Engine::Asset<Engine::Sprite>();
}

// With one turn left the weapon comes back in any case. Before that, PerfectTarget gives a chance
// each turn, provided the target was rooted.
Engine::Routine RecallStatusEffect::TickTurnsInternal() {
    if (TurnsLeft() == 1) {
        co_await Recall();
        co_return;
    }
    const float chance = _wasTargetRooted ? PassiveBonus(StatusEffectTarget(), SkillID::PerfectTarget) : 0;
    // A chance of zero is ruled out before the roll, so without the passive no random number is
    // asked for.
    if (chance <= 0 || !RollInFight(chance, "Throw")) co_return;
    AnnouncePassive(SkillID::PerfectTarget);
    co_await Recall();
    // Turns are still left here, so the effect has to be ended by force; otherwise it would try to
    // fetch a weapon already back.
    ForceRemoveStatusEffect();
}

Engine::Routine RecallStatusEffect::Recall() {
    for (const auto& weapon : BattleController::Instance->DetachedWeaponVisualData)
        if (weapon.Character == StatusEffectTarget() && weapon.HeldInHand == _hand) {
            // RecallRoutine erases this entry from the very list the loop walks through, so the
            // loop must end here and not take another step.
            co_await RecallRoutine(weapon);
            co_return;
        }
}

// Takes the data by value: its entry in the list is erased before the routine ends, and a
// reference would dangle.
Engine::Routine RecallStatusEffect::RecallRoutine(::Battles::DetachedWeaponVisualData weapon) {
    constexpr float PostHitWaitTime = 0.5f, NormalizedStartReturnTime = 0.5f, ReturnWeaponTime = 0.3f;
    const auto puppet = Engine::RefCast<::Character::HumanoidPuppetController>(StatusEffectTarget()->PuppetController());
    if (!puppet) co_return;
    // A flipped puppet is mirrored, so the side of the animation changes with it: the right hand
    // plays HammerRight unflipped and HammerLeft flipped, the left hand the other way round.
    const bool isRight = _hand == HeldInHand::Right, isFlipped = puppet->IsFlipped();
    const int catching =
        AttackAnimationExtensions::GetAnimationStateHash(isRight != isFlipped ? AttackAnimation::HammerRight : AttackAnimation::HammerLeft);
    puppet->FrontAnimator()->Play(catching);
    // The animator needs a frame to enter the state before its progress can be read.
    co_await Engine::NextFrame();
    co_await ::Util::YieldInstructions::WaitForAnimatorStateNormalizedTime(puppet->FrontAnimator(), catching, NormalizedStartReturnTime);

    const auto holder = isRight ? (isFlipped ? puppet->FrontRightWeaponHolderFlipped() : puppet->FrontRightWeaponHolder())
                                : (isFlipped ? puppet->FrontLeftWeaponHolderFlipped() : puppet->FrontLeftWeaponHolder());
    if (weapon.WeaponVisual && holder) {
        // Physics would pull against the positions set by hand below.
        if (const auto visual = weapon.WeaponVisual->Get<Rig::WeaponVisual>()) visual->SetPhysicsEnabled(false, 1);
        const Engine::Vector3 from = weapon.WeaponVisual->Position();
        const Engine::Quaternion turn = weapon.WeaponVisual->Rotation();
        // Weapon and holder are tested again every frame, since either may be destroyed during the
        // wait.
        for (float passed = 0; passed < ReturnWeaponTime && weapon.WeaponVisual && holder; passed += Engine::Time::Delta()) {
            const float share = passed / ReturnWeaponTime;
            // The target is read anew each frame, so the weapon also finds a hand that moves.
            // After 0.15 of 0.3 seconds the share is 0.5 and it is halfway there.
            weapon.WeaponVisual->SetPosition(from + (holder->Owner().Position() - from) * share);
            weapon.WeaponVisual->SetRotation(Engine::Quaternion::Slerp(turn, holder->Owner().Rotation(), share));
            co_await Engine::NextFrame();
        }
    }
    // Whatever became of the flight, the hand is armed again.
    StatusEffectTarget()->SetHandHeldEnabled(_hand, true);
    // No wait lies between arming the hand and this, so the flying weapon and the held one aren't
    // seen side by side.
    if (weapon.WeaponVisual) weapon.WeaponVisual->Destroy();
    // Uses the same pair of character and hand by which Recall found the entry.
    std::erase_if(BattleController::Instance->DetachedWeaponVisualData,
        [&](const auto& other) { return other.Character == weapon.Character && other.HeldInHand == weapon.HeldInHand; });
    co_await Engine::Seconds(PostHitWaitTime);
}

std::string RecallStatusEffect::StatusEffectDescription() const {
    // The same chance as in the tick, so the line about the passive appears just when it can take
    // effect.
    const float chance = _wasTargetRooted ? PassiveBonus(StatusEffectTarget(), SkillID::PerfectTarget) : 0;
    return Text(static_cast<int>(_hand), TurnsLeft()) +
        (chance > 0 ? PassiveLine(SkillID::PerfectTarget,
                          LocalizationHelper::GetLocalizedString("StatusEffects/Description/PerfectTarget", chance * 100))
                    : "");
}

// --- root, silence ---

std::string RootStatusEffect::StatusEffectDescription() const {
    return Text() + LineOfOpponent(StatusEffectTarget(), SkillID::Bullseye, &Tactical::Bullseye::_extraDamagePercentPerPoint);
}

std::string SilenceStatusEffect::StatusEffectDescription() const {
    // Stored as a fraction, shown in percent: 0.3 reads 30. At zero the line is left out.
    const float reduction = _focusRegenReductionPercent * 100;
    return Text() +
        (reduction > 0
                ? PassiveLine(SkillID::Suppress, LocalizationHelper::GetLocalizedString("StatusEffects/Description/Suppress", reduction))
                : "");
}

// --- setup ---

void SetupStatusEffect::AddTo(const Who& target, const Who& source, float extraDamageModifier) {
    // A second setup doesn't make a second effect: the running one gains a charge and keeps its
    // own source and damage modifier.
    if (const auto running = target->GetStatusEffect<SetupStatusEffect>()) running->AddCharges(1);
    else target->AddStatusEffect(Engine::MakeShared<SetupStatusEffect>(source, target, extraDamageModifier));
}

void SetupStatusEffect::AddCharges(int count) {
    _charges += count;
    UpdateUI();
}

// Each direct blow against the bearer is followed by extra damage in proportion to it, paid for
// with a charge.
void SetupStatusEffect::OnCharacterTookDamage(Damage damage) {
    const Who target = StatusEffectTarget();
    // The extra damage raises this same signal again. Its type Status and the guard both stop it
    // from spending further charges.
    if (_isAnswering || damage.DamageSourceType != DamageSourceType::Direct || damage.Target != target) return;
    const AnswerGuard guard(_isAnswering);
    float modifier = _extraDamageModifier;
    // This passive belongs to the attacker, not to the source of the setup, and needs a rooted
    // target.
    const float trapped = target->IsRooted() ? PassiveBonus(damage.Source, SkillID::Trapped) : 0;
    if (trapped > 0) {
        AnnouncePassive(SkillID::Trapped);
        // The shares are added, not multiplied: 0.2 and 0.1 make 0.3, so a blow of 50 is followed
        // by 15.
        modifier += trapped;
    }
    // Based on the blow's final value and dealt in the same damage type, though the number is
    // shown as None and Neutral.
    const Damage taken = target->TakeDamage(Damage(
        DamageSourceType::Status, damage.DamageType, RoundToInt(modifier * static_cast<float>(damage.Value)), damage.Source, target));
    DamageNumbersManager::SetHeading(
        DamageNumbersManager::DoDamageNumber(static_cast<float>(taken.Value), DamageType::None, ::Util::DamageEffectiveness::Neutral, 0,
            HandHeldMechanicType::None, false, Above(target), false, true),
        StatusEffectName());
    // A critical blow by someone with CriticalSetup leaves the charge unspent; any other blow
    // takes one.
    if (damage.AttackResult.isCrit && damage.Source && damage.Source->GetSkillLevel(SkillID::CriticalSetup) > 0)
        AnnouncePassive(SkillID::CriticalSetup);
    else AddCharges(-1);
    // The damage and its number come first, so the last charge still has its full effect.
    if (_charges <= 0) ForceRemoveStatusEffect();
}

std::string SetupStatusEffect::StatusEffectIconText() const {
    return ::Util::ExtensionMethods::StringExtensions::AddColorTag(std::to_string(_charges), Cyan);
}

std::string SetupStatusEffect::StatusEffectDescription() const {
    return Text(_extraDamageModifier * 100, _charges, ::Util::ExtensionMethods::ColorExtensions::ToTmpTag(Cyan)) +
        LineOfOpponent(StatusEffectTarget(), SkillID::Harvest, &Tactical::Harvest::_focusPercentPerPoint);
}

// --- thorns ---

void ThornsStatusEffect::OnCharacterTookDamage(Damage damage) {
    const Who target = StatusEffectTarget();
    // A blow that kills isn't reflected, nor is one without a source or dealt by the bearer to
    // himself. Two bearers facing each other don't bounce damage to and fro, since what comes back
    // is Status.
    if (_isAnswering || damage.Target != target || !damage.Source || damage.Source == target ||
        damage.DamageSourceType != DamageSourceType::Direct || target->Health() == 0)
        return;
    const AnswerGuard guard(_isAnswering);
    // The roles are swapped: the bearer becomes the source and the attacker the target. A share of
    // 0.25 of a blow of 40 gives 10, before the attacker's own defences are counted.
    DealStatusDamage(
        target, damage.Source, _percentOfDamageReflected * static_cast<float>(damage.Value), damage.DamageType, StatusEffectName());
}

}
