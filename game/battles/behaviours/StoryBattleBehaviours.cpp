/*
 * Lets fights of the story stop for a talk and keeps chosen characters alive until then. From Init
 * to CleanUp the base class listens to three signals: at a change of phase it asks the subclass
 * whether to interrupt and hands in its routine, and before a blow or other damage lands it adds a
 * step that limits the damage to a protected target. The subclasses supply the condition, the
 * routine and, if need be, their own rule of protection. One that overrides Init must still call
 * the base, or none of this is hooked.
 */
#include "game/battles/behaviours/StoryBattleBehaviours.h"

#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleView.h"
#include "game/battles/StatusEffectId.h"
#include "game/character/Damage.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dialogue/YarnBridge.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>
#include <limits>

namespace Battles::Behaviours {

using ::Core::Signals::Signals;
using Who = Engine::Ref<::Character::Character>;

// The limit has to see the final damage: a step that raised it afterwards could still kill.
static constexpr std::int32_t LastWord = std::numeric_limits<std::int32_t>::max();

void StoryBattleBehaviour::Init() {
    Signals::Get<::Core::Signals::OnInterruptBattleFlow>().AddListener(Engine::Bind<&StoryBattleBehaviour::OnInterruptBattleFlow>(this));
    Signals::Get<::Core::Signals::OnModifyAttackResult>().AddListener(Engine::Bind<&StoryBattleBehaviour::OnModifyAttackResult>(this));
    Signals::Get<::Core::Signals::OnCharacterTakeDamage>().AddListener(Engine::Bind<&StoryBattleBehaviour::OnCharacterTakeDamage>(this));
    // They have just talked: nobody needs to be told that somebody has seen him.
    if (const auto fight = BattleController::PVEInstance; fight && fight->Opponent)
        fight->OverrideInitialMessage = fight->Opponent->ShownName();
}

// Takes off exactly the three bindings that Init put on; a listener added there needs its removal
// here.
void StoryBattleBehaviour::CleanUp() {
    Signals::Get<::Core::Signals::OnInterruptBattleFlow>().RemoveListener(Engine::Bind<&StoryBattleBehaviour::OnInterruptBattleFlow>(this));
    Signals::Get<::Core::Signals::OnModifyAttackResult>().RemoveListener(Engine::Bind<&StoryBattleBehaviour::OnModifyAttackResult>(this));
    Signals::Get<::Core::Signals::OnCharacterTakeDamage>().RemoveListener(Engine::Bind<&StoryBattleBehaviour::OnCharacterTakeDamage>(this));
    // The talks before the fight and in it can't be saved. At the end of this frame it is over.
    if (const auto saves = ::Core::SaveManager::Instance) saves->AutoSave();
}

// The check for an empty character matters: in a fight without an opponent, two empty references
// would otherwise count as a match.
bool StoryBattleBehaviour::IsOpponent(const Who& character) {
    const auto fight = BattleController::PVEInstance;
    return fight && character && character == fight->Opponent;
}

// The node's name is taken by value, because the coroutine may outlive the caller's string.
// Without a dialogue runner it ends at once, and the caller goes on as if the talk were over.
Engine::Routine StoryBattleBehaviour::Talk(std::string node) {
    if (const auto talks = GameDialogueRunner::Current()) co_await talks->StartDialogueAndWaitForItToFinish(std::move(node));
}

void StoryBattleBehaviour::OnInterruptBattleFlow(Engine::Ref<BattleController> controller, BattlePhase phase,
    ::Core::Signals::Collector<::Core::Signals::InterruptBattleFlowFunc> collect) {
    // The controller is compared first, since the subclasses' conditions read PVEInstance without
    // checking it.
    if (controller == BattleController::PVEInstance && ShouldInterrupt(phase))
        collect(::Util::Step<&StoryBattleBehaviour::Interrupt>(this));
}

void StoryBattleBehaviour::OnModifyAttackResult(
    ::Util::AttackResult result, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyAttackResultFunc>> collect) {
    if (IsProtectedFromAttacks(result.target)) collect({LastWord, ::Util::Step<&StoryBattleBehaviour::ModifyAttackResult>(this)});
}

::Util::AttackResult StoryBattleBehaviour::ModifyAttackResult(::Util::AttackResult result) {
    const int health = result.target->Health();
    // Leaves one point: at 50 health a blow of 80 becomes 49. At 1 health the damage stays 1
    // rather than 0, and the dodge below is what saves the target.
    if (result.damage >= health) result.damage = std::max(health - 1, 1);
    result.isBlocked = false;
    // Overwrites what was rolled before: with 2 or more health the blow counts as a hit, with less
    // as dodged.
    result.isDodged = health < 2;
    return result;
}

void StoryBattleBehaviour::OnCharacterTakeDamage(
    ::Character::Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect) {
    if (IsProtectedFromDamage(damage.Target)) collect({LastWord, ::Util::Step<&StoryBattleBehaviour::ModifyDamage>(this)});
}

::Character::Damage StoryBattleBehaviour::ModifyDamage(::Character::Damage, ::Character::Damage current) {
    const int health = current.Target->Health();
    // Limits the running value, after earlier steps have changed it: 45 against 30 health becomes
    // 29. At 1 health the damage is 0, as there is no dodge to fall back on here.
    if (current.Value >= health) current.Value = health - 1;
    return current;
}

// --- Blackwin ---

bool BlackwinBattleBehaviour::ShouldInterrupt(BattlePhase phase) const {
    // A number of points, not a share of his health. Since he is protected until the talk, even a
    // blow that would have killed him from above this mark leaves him at 1, and the talk comes at
    // the next start of a turn.
    constexpr int Weakened = 400;
    const auto opponent = BattleController::PVEInstance->Opponent;
    return phase == BattlePhase::TurnStart && !_hasDoneDialogue && opponent && opponent->Health() <= Weakened;
}

Engine::Routine BlackwinBattleBehaviour::Interrupt() {
    // Set before the first wait, so the talk can't be asked for twice. It also ends his
    // protection, as both checks below read it.
    _hasDoneDialogue = true;
    co_await Talk("BlackwinBattle");
}

bool BlackwinBattleBehaviour::IsProtectedFromAttacks(const Who& character) const { return !_hasDoneDialogue && IsOpponent(character); }
bool BlackwinBattleBehaviour::IsProtectedFromDamage(const Who& character) const { return !_hasDoneDialogue && IsOpponent(character); }

// --- Alaric ---

void AlaricBattleBehaviour::Init() {
    // The base hooks its signals first; the ban on fleeing comes on top.
    StoryBattleBehaviour::Init();
    ShowRules();
}

// Fleeing is barred in two places, by the button of the regular panel and by a flag of the combo
// panel. Either panel may be missing.
void AlaricBattleBehaviour::ShowRules() {
    const auto view = BattleController::View();
    if (!view) return;
    if (const auto panel = view->_playerRegularTurnPanel; panel && panel->_fleeButton) panel->_fleeButton->SetInteractable(false);
    if (const auto panel = view->_playerComboTurnPanel) panel->AllowFlee = false;
}

bool AlaricBattleBehaviour::ShouldInterrupt(BattlePhase phase) const {
    const auto fight = BattleController::PVEInstance;
    // Whom an Afterlife calls back in a moment hasn't lost yet.
    const bool comesBack =
        fight->Player && fight->Player->Health() == 0 && fight->Player->GetStatusEffectCount(StatusEffects::StatusEffectId::Afterlife) > 0;
    return phase == BattlePhase::TurnEnd && !comesBack && fight->AreBattleEndConditionsMet();
}

Engine::Routine AlaricBattleBehaviour::Interrupt() {
    co_await Engine::Seconds(1);
    co_await Talk("mq1003_alaric");
    // Comes only after the talk has been waited for, so the cutscene doesn't start over it.
    YarnBridge::TriggerEvent("PostAlaricBattleCutscene");
}

// --- Claes ---

bool PaladinClaesBattleBehaviour::ShouldInterrupt(BattlePhase phase) const {
    const auto opponent = BattleController::PVEInstance->Opponent;
    // The check for a maximum above zero guards the division, and the casts keep it from being
    // done in integers, where any wound would give 0. The approximate comparison lets 30 of 200,
    // exactly 15 percent, count despite rounding.
    return phase == BattlePhase::TurnEnd && opponent && opponent->MaxHealth() > 0 &&
        ::Util::ExtensionMethods::FloatExtensions::ApproximatelyLessThanOrEqualTo(
            static_cast<float>(opponent->Health()) / static_cast<float>(opponent->MaxHealth()), TriggerHealthPercent);
}

Engine::Routine PaladinClaesBattleBehaviour::Interrupt() {
    co_await Engine::Seconds(1);
    co_await Talk("A4-PaladinClaesFight");
    // Fetched only after the waits, since the fight may have changed or ended meanwhile. If he is
    // gone or dead, the result is left alone.
    const auto fight = BattleController::PVEInstance;
    if (!fight || !fight->Opponent || fight->Opponent->Health() <= 0) co_return;
    // Both sides are marked as winners, and the message about sparing him takes the place of the
    // final one.
    fight->PlayerWon = fight->OpponentWon = true;
    fight->OverrideFinalMessage = ::Localization::LocalizationHelper::GetLocalizedString("Battle/Notification/EnemySpared");
}

}
