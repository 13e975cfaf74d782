// What somebody does in his turn, and how an attack ends.
#include "engine/animate/Animator.h"
#include "engine/object/Enum.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterStat.h"
#include "game/character/Damage.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/HelperMethods.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/ConsumeConsumable.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

namespace Battles {

using namespace ::Skills::Passives;
using ::Character::CharacterSoundType, ::Character::CharacterStat, ::Character::PuppetTransform;
using ::Core::Announce, ::Core::Guarded;
using ::Skills::SkillID;
using ::Skills::Abilities::RegularWeaponAttackAbility;
using ::Util::Analytics;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using StatusEffects::StatusEffectId;
using Ability = BattleController::Ability;
using Fighter = BattleController::Fighter;

// Where the floating numbers and words for a fighter appear.
static Engine::Vector3 Above(const Fighter& fighter) { return fighter->GetTransform(PuppetTransform::Above)->Position(); }

static void AnnouncePassive(SkillID skill) {
    // A skill that the repository doesn't know is passed over without a message.
    const auto found = ::Skills::SkillRepository::GetInstance()->GetSkill(skill);
    if (found) DamageNumbersManager::DoNameMiddle(found->GetName());
}

// --- the weapon in his hand ---

BattleController::Ability BattleController::GetRegularWeaponAttackInstance(
    Fighter source, Fighter target, ::HeldInHand hand, int focusCost, int focusCharge, bool canTriggerRage) const {
    // Gives an empty Ability when no attack fits the hand, so callers must test the result. The
    // charge is capped by the focus the source has: asking for 30 with 20 left charges 20.
    const auto attack = RegularWeaponAttackAbility::Find(source, hand);
    if (!attack) {
        Analytics::LogErrorToCrashlytics("Regular Attack had invalid Ability Class Type!");
        return {};
    }
    return attack->GetInstance(attack->GenerateAbilityData({.Source = source,
        .Target = target,
        .Hand = hand,
        .FocusCost = focusCost,
        .ChargeFocus = std::min(focusCharge, source->Focus()),
        .CanTriggerRage = canTriggerRage}));
}

void BattleController::PerformRegularWeaponAttack(Fighter source, Fighter target, ::HeldInHand hand, int focusCharge, bool canTriggerRage) {
    // The charge is passed twice, as the cost and as the charge. Without a target or a fitting
    // attack the turn is skipped, so that the fight doesn't wait for an action that won't come.
    const Ability attack =
        target ? GetRegularWeaponAttackInstance(source, target, hand, focusCharge, focusCharge, canTriggerRage) : Ability();
    if (attack) PerformAbilities({attack});
    else SkipTurn();
}

void BattleController::PerformPlayerAttackWithHand(::HeldInHand hand, int focus) {
    PerformRegularWeaponAttack(Player, Opponent, hand, focus, true);
}

void BattleController::ConsumeConsumable(Fighter character, Engine::Shared<PersistentItem> item) {
    using ::Skills::Abilities::ConsumeConsumable;
    // A consumable takes the same road as any other ability, as a queue of one.
    // PerformAbilitiesRoutine recognizes it by this skill ID when it looks for quick hands.
    const auto consume = ::Skills::SkillRepository::GetInstance()->GetSkill<ConsumeConsumable>(SkillID::ConsumeConsumable);
    PerformAbilities({consume->GetInstance(consume->GetAbilityData(character, item))});
}

// --- what was chosen is done ---

void BattleController::PerformAbilities(std::vector<Ability> queue) {
    // SkipTurn is handed over as the way out should the routine fail, so the fight can go on.
    StartRoutine(Guarded(PerformAbilitiesRoutine(std::move(queue)), "PerformAbilitiesRoutine", [this] { SkipTurn(); }));
}

// Adds up what one fighter's abilities cost from a given place to the end. Entries without data or
// from another source count nothing: costs of 20, 30 and 25 give 55 from place 1.
static int SumOfCosts(const std::vector<Ability>& queue, std::size_t first, const Fighter& source) {
    int sum = 0;
    for (std::size_t i = first; i < queue.size(); ++i)
        if (const auto data = queue[i]->InstanceData(); data && data->Source == source) sum += data->FocusCost;
    return sum;
}

// Not a mere question: the effect that makes an ability free is used up by asking. Call it once
// for each ability performed, and only when its instance data has a source.
static bool IsFree(const Ability& ability) {
    // Answered before the gifts are looked at, so an echo doesn't use one up.
    if (ability->IsSpellEcho()) return true;
    const auto uses = [&ability](SkillID skill, StatusEffectId gift) {
        const auto effect = ability->SkillID() == skill ? ability->InstanceData()->Source->GetStatusEffect(gift)
                                                        : Engine::Shared<StatusEffects::StatusEffect>();
        if (effect) effect->ForceRemoveStatusEffect();
        return static_cast<bool>(effect);
    };
    return uses(SkillID::Evoke, StatusEffectId::PiercingTrigger) || uses(SkillID::Afterlife, StatusEffectId::FreePassage);
}

Engine::Routine BattleController::PerformAbilitiesRoutine(std::vector<Ability> queue) {
    // Empty entries must go first, since the log line and the loop below read each ability without
    // a test.
    std::erase(queue, nullptr);
    for (const Ability& ability : queue)
        Analytics::LogToCrashlytics("PerformAbilitiesRoutine: Queueing ability " + ability->GetName() + " with ID " +
            std::string(Engine::EnumName(ability->SkillID())));
    // A call that comes while another is under way is dropped together with its abilities, not
    // kept for later.
    if (IsPerforming) {
        Analytics::LogToCrashlytics("PerformAbilitiesRoutine: Already performing, ignoring call.");
        co_return;
    }
    // Set before the first co_await; otherwise a second call could slip in while this one waits.
    IsPerforming = true;
    AbilitiesQueue = std::move(queue);
    // Needs the queue in place and the focus still unspent, because it compares the two.
    AddExhaustAttack();
    // Takes the phase that is about to end, so it has to come before the change to Performing.
    co_await WaitForBattleFlowInterrupters(_battlePhase);
    SetBattlePhase(::Battles::BattlePhase::Performing);
    co_await CheckPause();
    ClosePlayerPanels();

    // Whoever has stepped forward is noted here, so that he walks up once for several attacks and
    // can be sent back afterwards.
    std::vector<Fighter> moved;
    std::vector<Ability> performed;
    // The queue may grow while it is performed.
    for (std::size_t i = 0; i < AbilitiesQueue.size(); ++i) {
        // A copy, not a reference: an echo inserted into the queue may move its elements while
        // this ability is still in use.
        const Ability ability = AbilitiesQueue[i];
        const Fighter source = ability->InstanceData() ? ability->InstanceData()->Source : Fighter();
        if (!source) continue;
        // Reserves the cost of what is still to come. With costs of 20, 30 and 25, the reserve is
        // 55 during the first, 25 during the second and 0 during the third.
        source->SetCharacterStat(CharacterStat::ReservedFocus, static_cast<float>(SumOfCosts(AbilitiesQueue, i + 1, source)));
        if (!IsFree(ability)) GainFocus(source, -ability->InstanceData()->FocusCost);
        CurrentAbility = ability;
        if (ability->UseAttackPosition() && Opponent && std::ranges::find(moved, source) == moved.end()) {
            moved.push_back(source);
            co_await MoveToAttackPosition(source, GetOpponentTo(source), ability);
        }
        // Asked again here because a fighter may have gone while the other was walking up.
        if (!Player || !Opponent) break;  // he strikes at the air
        Announce<::Core::Signals::PrePerformAbility>(ability);
        co_await Guarded(Perform(ability), std::string(Engine::EnumName(ability->SkillID())));
        performed.push_back(ability);
        Announce<::Core::Signals::PostPerformAbility>(ability);
        CurrentAbility = nullptr;
        // A fall or a disappearance ends the queue before an echo can be rolled, and the remaining
        // abilities are dropped.
        if (!Player || Player->Health() == 0 || !Opponent || Opponent->Health() == 0) break;
        // The place right behind this ability, so an echo is the next thing performed.
        RollSpellEcho(ability, i + 1);
        co_await CheckPause();
    }
    AbilitiesQueue.clear();
    // Once the fight is decided nobody walks back. Otherwise the living return one after the
    // other, in the order in which they stepped forward.
    if (!AreBattleEndConditionsMet())
        for (const Fighter& fighter : moved)
            if (fighter && fighter->Health() >= 1) co_await MoveBackToBattlePosition(fighter, GetOpponentTo(fighter));
    // Leaving the loop early can leave focus reserved for abilities that were not performed.
    ReleaseReservedFocus();
    // Quick hands have time for something else.
    const bool isQuick = !IsPvp() && performed.size() == 1 && performed[0]->SkillID() == SkillID::ConsumeConsumable &&
        performed[0]->InstanceData()->Source->GetSkillLevel(SkillID::QuickHands) >= 1;
    // The same contestant decides again instead of ending his turn. This holds outside PvP, and
    // only if a single consumable was all he performed.
    if (isQuick) StartRoutine(Guarded(DecisionRoutine(_battleTurnManager->GetTurnContestant()), "DecisionRoutine", [this] { SkipTurn(); }));
    else PerformTurnEnd(_battleTurnManager->GetTurnContestant());
}

// Whoever vanishes in the middle takes the rest of it with him.
Engine::Routine BattleController::Perform(Ability ability) {
    // A null reference is swallowed only when one of the fighters is gone, as the ability was then
    // still reaching for him. With both present it is a real error and is thrown on.
    try {
        co_await ability->PerformAbilityRoutine();
    } catch (const Engine::NullReferenceError&) {
        if (Player && Opponent) throw;
    }
}

// Who spends all of his focus in a combo strikes once more.
void BattleController::AddExhaustAttack() {
    // The queue must cost exactly the focus he has: with 60 focus, 25 and 35 earn the extra
    // strike, 25 and 30 don't. Being rooted rules it out, and so does a regular turn.
    const Fighter fighter = _battleTurnManager->GetTurnCharacter();
    if (!_battleTurnManager->IsComboTurn() || !fighter || fighter->GetStatusEffectCount(StatusEffectId::Exhaust) == 0 ||
        fighter->IsRooted() || fighter->Focus() != SumOfCosts(AbilitiesQueue, 0, fighter))
        return;
    AnnouncePassive(SkillID::Exhaust);
    // The strike costs nothing, so the sum just compared stays right, and it can't trigger rage.
    // It goes to the end, after everything he chose.
    if (const Ability attack = GetRegularWeaponAttackInstance(fighter, GetOpponentTo(fighter), ::HeldInHand::Right, 0, 0, false))
        AbilitiesQueue.push_back(attack);
}

// Echoes are turned away at once, so one spell gives at most one echo and no chain. Beyond that it
// takes a magical ability and at least one level of SpellEcho.
void BattleController::RollSpellEcho(const Ability& ability, std::size_t place) {
    const Fighter source = ability->InstanceData()->Source;
    if (ability->IsSpellEcho() || ability->SkillCategory() != ::Skills::SkillCategory::Magical || !source ||
        source->GetSkillLevel(SkillID::SpellEcho) < 1)
        return;
    const float chance = PassiveBonus(source, SkillID::SpellEcho);
    // The lambda keeps the BattleRandom scope to this one roll; it has ended by the time the echo
    // is made.
    const bool echoes = [chance] {
        const BattleRandom::Scope random;
        return ::Util::HelperMethods::RollChance(chance, "Spell Echo");
    }();
    if (!echoes) return;
    // Shares the instance data of the first casting, so source and target are the same. Its cost
    // is not paid, since IsFree knows echoes, nor reserved, since the loop sums only what lies
    // behind the ability being performed.
    const Ability echo = ability->GetInstance(ability->InstanceData());
    echo->SetIsSpellEcho(true);
    AbilitiesQueue.insert(AbilitiesQueue.begin() + static_cast<std::ptrdiff_t>(place), echo);
    DamageNumbersManager::DoNameMiddle(ability->GetName());
}

// Who does nothing may gain by it.
void BattleController::RewardPatience(const Fighter& fighter) {
    if (fighter->GetSkillLevel(SkillID::Patience) > 0) {
        // Shows what GainFocus reports, not the bonus itself; if that is nothing, the number is
        // left out but the passive is still named.
        const int gained = GainFocus(fighter, RoundToInt(PassiveBonus(fighter, SkillID::Patience)));
        if (gained > 0) DamageNumbersManager::DoFocusNumber(static_cast<float>(gained), Above(fighter));
        AnnouncePassive(SkillID::Patience);
    }
    if (fighter->GetSkillLevel(SkillID::IronWill) > 0) {
        using StatusEffects::PassiveSkillStatusEffects::IronWillStatusEffect;
        const auto passive = ::Skills::SkillRepository::GetInstance()->GetSkill<Defensive::IronWill>(SkillID::IronWill);
        const float armor = PassiveBonus(fighter, SkillID::IronWill);
        // Repeated waiting strengthens the one effect instead of stacking new ones. The upper
        // limit is handed over when the effect is first made.
        if (const auto effect = fighter->GetStatusEffect<IronWillStatusEffect>()) effect->AddArmorPercentage(armor);
        else fighter->AddStatusEffect(Engine::MakeShared<IronWillStatusEffect>(fighter, fighter, armor, passive->_maxArmorPercent));
    }
}

// --- how an attack ends ---

void BattleController::PerformAttackFromAttackResult(Fighter source, Fighter target, const ::Util::AttackResult& result) {
    // A miss does no damage, but a blocked blow still builds up its weapon's effect. That method
    // sorts out dodges itself.
    if (!result.IsHit()) return PerformHandHeldBuildupFromAttackResult(source, target, result);
    // The damage returned by the target is what the numbers below show, along with the result. It
    // must be taken first, since later steps ask whether he still lives.
    const ::Character::Damage damage = target->TakeDamage(::Character::Damage(result, source, target));
    if (result.skillId != SkillID::Sunlight && result.skillId != SkillID::Evoke && result.skillId != SkillID::BatSwarm) {
        // An enchanted weapon sounds like what it is, not like its magic: a blade with a magical
        // damage type uses the sound of the blade's own type.
        const bool isEnchanted = result.weapon && DamageTypeExtensions::IsMagical(result.damageType);
        PlayVoice(target,
            DamageTypeExtensions::GetCharacterSoundType(
                isEnchanted ? HandHeldTypeExtensions::GetDamageType(result.weapon->item->GetHandHeldType()) : result.damageType));
    }
    // Fists, teeth and tusks sound like weapons do.
    if (!result.weapon && ::Skills::Abilities::HasAllFlags(result.abilityType, ::Skills::Abilities::MeleeAttack))
        PlayVoice(source, CharacterSoundType::UnarmedAttack);
    // A fighter may be without a puppet; then movement and blood are left out, while damage,
    // sounds and numbers remain.
    if (target->PuppetController()) target->PuppetController()->FrontAnimator()->Play(::Util::AnimatorStrings::GetHit);
    // Only a survivor cries out at the hit.
    if (target->Health() > 0) PlayVoice(target, CharacterSoundType::GetHit);
    PerformHandHeldBuildupFromAttackResult(source, target, result);
    DamageNumbersManager::DoAttackResult(result, damage, Above(target));
    if (target->PuppetController()) target->PuppetController()->PlayBlood(result.isCrit ? 300 : 50);
    if (result.isCrit) ::Audio::SoundEventReferences::PlaySound("Crit");
}

// The counterpart for blows that don't land; on a hit it does nothing. Whatever was neither hit
// nor dodged is treated as blocked.
void BattleController::PerformDodgeOrBlockFromAttackResult(Fighter, Fighter target, const ::Util::AttackResult& result) {
    if (result.IsHit()) return;
    const auto puppet = target->PuppetController();
    const auto play = [&puppet](int movement) {
        if (puppet) puppet->FrontAnimator()->Play(movement);
    };
    if (!result.isDodged) {
        // A flipped puppet shows its hands the other way round, so the right hand is then checked
        // for the shield instead of the left.
        const auto inFront = target->GetHandHeld(puppet && puppet->IsFlipped() ? ::HeldInHand::Right : ::HeldInHand::Left);
        const bool hasShield = inFront && inFront->item->GetHandHeldType() == HandHeldType::Shield;
        play(hasShield ? ::Util::AnimatorStrings::BlockLeft : ::Util::AnimatorStrings::BlockRight);
        DamageNumbersManager::DoBlocked(Above(target));
        return;
    }
    play(::Util::AnimatorStrings::Dodge);
    DamageNumbersManager::DoDodged(Above(target));
    // This bonus is a plain amount of focus, while the healing below is a share of maximum health:
    // 0.05 with 200 health heals 10.
    const int focus = GainFocus(target, RoundToInt(PassiveBonus(target, SkillID::RefreshingDodge)));
    if (focus > 0) DamageNumbersManager::DoFocusNumber(static_cast<float>(focus), Above(target));
    const float health = PassiveBonus(target, SkillID::HealingDodge);
    if (health > 0) target->Heal(RoundToInt(health * static_cast<float>(target->MaxHealth())), false, true);
}

void BattleController::PerformHandHeldBuildupFromAttackResult(Fighter source, Fighter target, const ::Util::AttackResult& result) {
    const HandHeldMechanicType mechanic = result.handHeldMechanicType;
    // Dodging avoids buildup altogether; blocking merely weakens it further down.
    if (result.isDodged || mechanic == HandHeldMechanicType::None) return;
    float amount = result.handHeldMechanicBuildup;
    // The hammer bonus is a fraction turned into whole points and is added before the halving: 20
    // with a bonus of 0.1 becomes 30, and 15 if blocked.
    if (mechanic == HandHeldMechanicType::Stun && result.weapon && result.weapon->item->GetHandHeldType() == HandHeldType::Hammer)
        amount += static_cast<float>(RoundToInt(PassiveBonus(source, SkillID::Hammertime) * 100));
    if (result.isBlocked) amount *= 0.5f;
    // The buildup effects are shown only when AddBuildup returns true, and only if there is a view
    // to show them.
    if (!target->AddBuildup(source, mechanic, result.handHeldMechanicEffectValue, amount)) return;
    if (const auto view = View()) view->ShowBuildupEffectsAt(target, mechanic);
}

}
