// One turn: it begins, somebody decides, his deeds are done (BattleActions.cpp), it ends.
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Pooled.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/Duel.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/util/Formulas.h"

namespace Battles {

using ::Character::CharacterStat;
using ::Core::Announce, ::Core::Guarded, ::Core::TryTo;
using ::Core::Signals::InterruptBattleFlowFunc;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;
using Fighter = BattleController::Fighter;

// Reads the focus back after writing it, so the result is the change that really took place. With
// 8 before, an amount of 5 and a stat that ends at 10, it gives 2.
int BattleController::GainFocus(const Fighter& fighter, int amount) {
    const int before = fighter->Focus();
    fighter->SetCharacterStat(CharacterStat::Focus, static_cast<float>(before + amount));
    return fighter->Focus() - before;
}

// Sets the reservation of both fighters to zero and passes over an empty place. DecisionRoutine
// calls it before anybody chooses, so nothing reserved in one turn is still held in the next.
void BattleController::ReleaseReservedFocus() {
    for (const Fighter& fighter : {Fighter(Player), Opponent})
        if (fighter) fighter->SetCharacterStat(CharacterStat::ReservedFocus, 0);
}

// --- its beginning ---

Engine::Routine BattleController::OnTurnStarted(Contestant contestant) {
    // Must come before the interrupters below, which are told _battlePhase.
    SetBattlePhase(::Battles::BattlePhase::TurnStart);
    PlayerHasChosenActionThisTurn = false;
    co_await CheckPause();
    if (!Player || !Opponent) co_return SkipTurn();  // somebody has vanished; the next opponent steps in, or the fight ends
    const bool isCombo = _battleTurnManager->IsComboTurn(), wasCombo = _battleTurnManager->WasPreviousTurnComboTurn();
    // Shown only for the first of several combo turns in a row.
    if (const auto view = View(); view && isCombo && !wasCombo) view->ShowComboTurnNotification();
    Analytics::LogToCrashlytics(
        Engine::Format("OnTurnStart: Turn started routine for Contestant: {0}, isComboTurn: {1}, wasPreviousTurnComboTurn: {2}",
            Engine::EnumName(contestant), isCombo, wasCombo));
    const auto regenerate = [isCombo](const Fighter& fighter) { GainFocus(fighter, ::Util::Formulas::GetFocusRegen(fighter, isCombo)); };
    // In duels and ordinary turns, only the one whose turn begins regains focus.
    if (IsPvp() || !isCombo) {
        regenerate(GetCharacter(contestant));
    } else if (!wasCombo) {
        // Outside duels both regain focus together, and only as a run of combo turns begins. For
        // the turns ordinary, combo, combo: the first pays its contestant, the second pays both,
        // the third nobody.
        regenerate(Player);
        regenerate(Opponent);
    }
    // Each interrupter has to finish before the decision starts, so the panels don't open over it.
    co_await WaitForBattleFlowInterrupters(_battlePhase);
    co_await CheckPause();
    co_await DecisionRoutine(contestant);
}

// --- the decision ---

Engine::Routine BattleController::DecisionRoutine(Contestant contestant) {
    const Fighter fighter = GetCharacter(contestant);
    SetBattlePhase(::Battles::BattlePhase::Decision);
    // Has to be false before the wait for the player further down: goesOn takes a true value as a
    // sign that the turn is already moving, and a leftover from the last turn would end that wait
    // at once.
    IsPerforming = false;
    AbilitiesQueue.clear();
    CurrentAbility = nullptr;
    PlayerHasChosenActionThisTurn = false;
    ReleaseReservedFocus();
    co_await CheckPause();
    // Who died before he could act doesn't act, and nobody strikes him: the next one steps in.
    if (!Opponent || Opponent->Health() <= 0 || AreBattleEndConditionsMet()) co_return SkipTurn();
    // Empty if he has no such effect, hence the double question.
    const auto stun = fighter->GetStatusEffect<StatusEffects::StunnedStatusEffect>();
    const bool isStunned = stun && stun->ShouldStunThisTurn();
    if (isStunned) {
        stun->SetHasTriggered(true);
        co_await ShowStun(fighter == Player);
    }
    // A duel gets the stun as an argument instead of being skipped here. The handle is kept so
    // that PerformTurnEndRoutine can stop whatever still runs.
    if (IsPvp()) {
        _duelTurn = StartRoutine(Guarded(_duel->DecideTurn(fighter, isStunned), "DecideTurn", [this] { SkipTurn(); }));
    } else if (isStunned) {
        SkipTurn();
    } else if (fighter == Player) {
        // The panels, or whoever plays for him, go on from here.
        if (const auto view = View()) {
            if (_battleTurnManager->IsComboTurn()) view->ShowComboTurnPanel(true);
            else view->ShowPlayerTurnPanel(true);
        }
        // Keeps the number of this turn, because CurrentTurn may have advanced by the time it is
        // asked. If turn 7 has ended and 8 is running, it still compares with 7.
        const auto goesOn = [this, turn = _battleTurnManager->CurrentTurn] {
            return IsPerforming || LastTurnThatEndedOrIsEnding == turn || !IsBattleActive();
        };
        // The player's choice ends the wait but doesn't count as going on. Whoever sets that flag
        // must have begun to perform by the time this routine resumes, or the turn is skipped.
        co_await Engine::Until([this, goesOn] { return PlayerHasChosenActionThisTurn || !Player || !Opponent || goesOn(); });
        // Somebody has vanished while he thought, or what he chose has failed before it began.
        if (!goesOn()) SkipTurn();
    } else {
        // The opponent doesn't strike into a running dialogue. The runner itself may disappear
        // meanwhile, which also ends the wait.
        if (const auto talks = GameDialogueRunner::Current(); talks && talks->IsDialogueRunning()) {
            co_await Engine::Until([talks] { return !talks || !talks->IsDialogueRunning(); });
            co_await CheckPause();
        }
        PerformOpponentTurn();
    }
}

// DecisionRoutine waits for all of it, so a stunned fighter's turn ends no sooner than a second
// after the message appears.
Engine::Routine BattleController::ShowStun(bool isPlayer) {
    const auto view = View();
    if (view)
        view->SetTopLabel(
            LocalizationHelper::GetLocalizedString(isPlayer ? "Battle/Notification/PlayerStunned" : "Battle/Notification/OpponentStunned"),
            true, true);
    _battlePositionController->ShakeCameraTarget();
    co_await Engine::Seconds(1);
    co_await CheckPause();
    if (view) view->ShowTopLabel(false);
}

// The listeners only hand in their functions while the signal is announced. The routines then run
// one after the other, never side by side, and the caller goes on after the last.
Engine::Routine BattleController::WaitForBattleFlowInterrupters(::Battles::BattlePhase phase) {
    std::vector<InterruptBattleFlowFunc> interrupters;
    Announce<::Core::Signals::OnInterruptBattleFlow>(Engine::Ref<BattleController>(this), phase, ::Core::Signals::Collector(interrupters));
    for (const auto& interrupter : interrupters) co_await Guarded(interrupter(), "OnInterruptBattleFlow");
}

void BattleController::ClosePlayerPanels() {
    const auto view = View();
    if (!view) return;
    view->ShowPlayerTurnPanel(false);
    view->ShowComboTurnPanel(false);
}

// Can be called from several places for the same turn: once the turn is ending, a further call
// does nothing, so patience isn't rewarded twice. Who flees gets no such reward.
void BattleController::SkipTurn() {
    if (LastTurnThatEndedOrIsEnding == _battleTurnManager->CurrentTurn) return;
    ClosePlayerPanels();
    if (const Fighter fighter = _battleTurnManager->GetTurnCharacter(); fighter && !PlayerFleeing)
        TryTo("RewardPatience", [&] { RewardPatience(fighter); });
    PerformTurnEnd(_battleTurnManager->GetTurnContestant());
}

// --- its end ---

void BattleController::PerformTurnEnd(Contestant contestant) { StartRoutine(PerformTurnEndRoutine(contestant)); }

// Claims the turn, lets interrupters finish, ticks the effects, sends the fighters back to their
// places and only then moves the turn manager on.
Engine::Routine BattleController::PerformTurnEndRoutine(Contestant contestant) {
    Analytics::LogToCrashlytics(
        "PerformTurnEndRoutine: Starting turn end routine for Contestant: " + std::string(Engine::EnumName(contestant)));
    // Asked again here because PerformTurnEnd can be reached without SkipTurn. Nothing waits
    // between this question and the claim below, so two calls can't both get through.
    if (LastTurnThatEndedOrIsEnding == _battleTurnManager->CurrentTurn) {
        Analytics::LogExceptionToCrashlytics(
            "PerformTurnEndRoutine: LastTurnThatEndedOrIsEnding is the same as CurrentTurn, ignoring call.");
        co_return;
    }
    constexpr float MomentOfQuiet = 0.03f;
    LastTurnThatEndedOrIsEnding = _battleTurnManager->CurrentTurn;
    StopRoutine(_duelTurn);  // however it ended: what still waited for it would take the messages of the next one
    MakeContestantsFaceEachOther();
    co_await Engine::Seconds(MomentOfQuiet);
    co_await CheckPause();
    // Still the phase in which the turn was ended. The listeners are asked a second time below,
    // then with TurnEnd.
    co_await WaitForBattleFlowInterrupters(_battlePhase);
    MakeContestantsFaceEachOther();
    co_await CheckPause();

    SetBattlePhase(::Battles::BattlePhase::TurnEnd);
    // Only the effects of the one whose turn ends are ticked, not those of his opponent.
    if (const Fighter fighter = GetCharacter(contestant)) co_await Guarded(fighter->TickStatusEffects(), "TickStatusEffects");
    co_await CheckPause();
    // An Afterlife revives here, before anybody asks who is dead.
    co_await WaitForBattleFlowInterrupters(_battlePhase);
    MakeContestantsFaceEachOther();
    co_await CheckPause();

    // One after the other, and not at all if the fight is about to end.
    if (!AreBattleEndConditionsMet())
        for (const Fighter& fighter : {Fighter(Player), Opponent}) co_await Guarded(TakeUpPosition(fighter), "TakeUpPosition");
    // Without a current message the previous one stays as it is.
    if (_currentActiveMatchMessage) _previousActiveMatchMessage = std::exchange(_currentActiveMatchMessage, nullptr);
    if (IsPvp()) _duel->LogTurn();
    // Last, because until the number changes, every further call to end this turn is recognised
    // and ignored.
    _battleTurnManager->EndTurn();
}

// A hand counts only if it holds something. Otherwise an empty hand marked as sheathed would keep
// TakeUpPosition waiting for a weapon that can't be drawn.
static bool HasSheathedWeapon(const Fighter& fighter) {
    const auto puppet = fighter ? Engine::RefCast<::Character::HumanoidPuppetController>(fighter->PuppetController())
                                : Engine::Ref<::Character::HumanoidPuppetController>();
    return puppet &&
        ((puppet->LeftWeaponSheathed && fighter->GetHandHeld(::HeldInHand::Left)) ||
            (puppet->RightWeaponSheathed && fighter->GetHandHeld(::HeldInHand::Right)));
}

// Takes the fighter by value, since the routine goes on across several frames.
Engine::Routine BattleController::TakeUpPosition(Fighter fighter) {
    constexpr float Strayed = 1;
    if (!fighter) co_return;
    const Engine::Vector2 way = _battlePositionController->GetBasePosition(fighter, true) - fighter->Owner().Position();
    // Small shifts are left alone: at a distance of 0.8 he stays, at 1.5 he walks back, and only
    // then draws.
    if (way.Length() > Strayed) co_await MoveBackToBattlePosition(fighter, GetOpponentTo(fighter));
    if (!HasSheathedWeapon(fighter)) co_return;
    fighter->CharacterUnsheatheWeaponsStart();
    // The call above only starts the drawing; the turn can't end before the weapons are out.
    co_await Engine::Until([fighter] { return !HasSheathedWeapon(fighter); });
}

}
