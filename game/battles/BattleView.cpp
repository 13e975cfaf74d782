/*
 * Shows a running battle and passes the player's taps on it to the right popup. Setup fills bars,
 * names, round and queue for one fight, and ResetView clears them again. Requests for the choice
 * panels all go through ShowPanel, which slides them at once or holds them back until a dialogue
 * is over. Popups, bar lookups and taps ask for BattleController::Instance each time and accept
 * that there is none. The automatic battle switch lives in the saved preferences, and both methods
 * that handle it also set the speed of time.
 */
#include "game/battles/BattleView.h"

#include "engine/draw/Camera.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Collider.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleQueueIndicatorManager.h"
#include "game/battles/BattleTurnIndicator.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/FloatingBuildup.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Settings.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/ui/framework/TimedLabel.h"
#include "game/util/PoolManager.h"

REFLECT(Battles::UI::VersusGraphicTimings)
    FIELD(FadeInCanvasGroupDuration)
    FIELD(DelayBeforePlayerTween)
    FIELD(TweenPlayerDuration)
    FIELD(DelayBeforeVersusPunch)
    FIELD(VersusPunchDuration)
    FIELD(DelayBeforeFadeCanvasGroupOut)
    FIELD(FadeOutCanvasGroupDuration)
END
REFLECT(Battles::UI::FloatingBuildupData)
    FIELD(BuildUp)
    FIELD(FloatingBuildup)
END
REFLECT(Battles::UI::BattleView, ::UI::Views::View)
    FIELD(_playerRegularTurnPanel)
    FIELD(_playerComboTurnPanel)
    FIELD(_statusEffectPanel)
    FIELD(_characterBars)
    FIELD(_playerBars)
    FIELD(_opponentBars)
    FIELD(_turnIndicator)
    FIELD(_battleQueueIndicatorManager)
    FIELD(_playerNameLabel)
    FIELD(_opponentNameLabel)
    FIELD(_topLabel)
    FIELD(_timerLabel)
    FIELD(_opponentsTurnLabel)
    FIELD(_comboTurnNotification)
    FIELD(_brutalSlainNotification)
    FIELD(_greatEnemySlainNotification)
    FIELD(_playerPopup)
    FIELD(_opponentPopup)
    FIELD(_settings)
    FIELD(_description)
    FIELD(_autoBattleToggle)
    FIELD(_versusCanvasGroup)
    FIELD(_versusPlayerNameLabel)
    FIELD(_versusPlayerNameOriginTransform)
    FIELD(_versusPlayerRankLabel)
    FIELD(_versusPlayerRankOriginTransform)
    FIELD(_versusOpponentNameLabel)
    FIELD(_versusOpponentNameOriginTransform)
    FIELD(_versusOpponentRankLabel)
    FIELD(_versusOpponentRankOriginTransform)
    FIELD(_versusImage)
    FIELD(_versusShiny)
    FIELD(_versusGraphicTimings)
    FIELD(_floatingTipParent)
    FIELD(_floatingBuildups)
    FIELD(_buildupEffectSpawnCount)
    FIELD(_buildupEffectRadius)
    OPERATION(TogglePlayerPopup)
    OPERATION(ToggleOpponentPopup)
    OPERATION(CloseCharacterPopups)
    OPERATION(ShowMenu)
END

namespace Battles::UI {

using ::Util::CustomPrefs;

// Shared by the choice panels and the status effect panel, so that they move together.
static constexpr float SlideDuration = 0.25f;

// Subscribes here and not in Setup, which runs for each fight and would add the same listener
// again.
void BattleView::OnStarted() {
    View::OnStarted();
    if (_autoBattleToggle) _autoBattleToggle->Changed.Add(Engine::Bind<&BattleView::OnAutoBattleToggleValueChanged>(this));
}

// The countdown doesn't depend on this view being open, so it is stopped by hand before the view
// goes.
void BattleView::OnDestroyed() {
    _timerRoutine.Stop();
    View::OnDestroyed();
}

// --- a fight begins and ends ---

void BattleView::Setup(Engine::Ref<BattleController> fight) {
    SetupPlayerBars(fight->Player);
    SetupOpponentBars(fight->Opponent);
    ShowCharacterBars(true);
    ShowTurnIndicator(true);
    // Shows at least round 1, also when the count still stands at 0 or there is no turn manager
    // yet.
    _turnIndicator->UpdateIndicator(fight->TurnManager() ? std::max(1, fight->TurnManager()->CurrentRound()) : 1, true);
    _battleQueueIndicatorManager->ResetIndicators();
    // A duel has no queue of opponents, so there the indicators stay as the reset left them.
    // Otherwise those already beaten are counted in, for a fight that is set up with some of them
    // gone.
    if (!fight->IsPvp())
        _battleQueueIndicatorManager->SetupIndicators(fight->GetTotalOpponentsCount(), static_cast<int>(fight->DefeatedOpponents.size()));
    // Effects that were there before the fight need their display too. An empty place is passed
    // over.
    for (const auto& fighter : {Engine::Ref<::Character::Character>(fight->Player), fight->Opponent})
        if (fighter)
            for (const auto& effect : fighter->StatusEffects()) effect->SetupUI();
    UpdateAutoBattleToggle(fight);
}

void BattleView::ResetView() {
    ClearTimer();
    ShowOpponentsTurn("");
    ShowCharacterBars(false);
    for (const Bars* bars : {&_playerBars, &_opponentBars})
        for (const auto& bar : *bars) {
            // Also lifts a forced hiding, which would otherwise carry over into the next fight.
            bar->Reset();
            bar->SetForceHide(false);
        }
    ShowTurnIndicator(false);
    _playerComboTurnPanel->RemoveAllQueuedAbilities();
    _playerComboTurnPanel->ResetPanel();
    _playerRegularTurnPanel->ResetPanel();
    _battleQueueIndicatorManager->ResetIndicators();
    CloseCharacterPopups();
    ShowMenu(false);  // it may have lain open while the fight fought itself
    ShowTopLabel(false);
    // Also drops an opening that still waits for a dialogue, because ShowPanel stops the waiting
    // routine first.
    ShowPlayerTurnPanel(false);
    ShowComboTurnPanel(false);
    // Gone at once, whereas the calls above may only have begun a slide.
    _statusEffectPanel->Owner().SetActive(false);
    _statusEffectPanel->CanvasGroup()->SetAlpha(0);
    // Goes back to the saved choice, not to off, so the player's wish outlasts the fight.
    if (_autoBattleToggle) _autoBattleToggle->SetIsOn(CustomPrefs::GetBool(AutoBattler::SwitchKey));
}

// Without a character the name becomes empty, and the bars are told as well, so that they don't
// keep the last one.
static void Bind(const Engine::Ref<Engine::UiText>& name, const std::vector<Engine::Ref<CharacterBar>>& bars,
    const Engine::Ref<::Character::Character>& character) {
    name->SetText(character ? character->ShownName() : "");
    for (const auto& bar : bars) bar->SetCharacter(character);
}

void BattleView::SetupPlayerBars(Engine::Ref<::Character::Character> player) { Bind(_playerNameLabel, _playerBars, player); }
void BattleView::SetupOpponentBars(Engine::Ref<::Character::Character> opponent) { Bind(_opponentNameLabel, _opponentBars, opponent); }
void BattleView::ShowCharacterBars(bool isShown) { _characterBars->SetActive(isShown); }
void BattleView::ShowTurnIndicator(bool isShown) { _turnIndicator->Owner().SetActive(isShown); }
void BattleView::MarkOpponentBeaten(int number) { _battleQueueIndicatorManager->MarkTurnComplete(number); }

Engine::Ref<CharacterBar> BattleView::GetCharacterBar(
    const Engine::Ref<::Character::Character>& character, ::Character::CharacterStat stat) const {
    const auto fight = BattleController::Instance;
    // Returns an empty reference for a stranger or without a fight, so callers have to check the
    // result.
    if (!fight || !fight->IsCharacterPartOfBattle(character, false)) return {};
    // Whoever has passed the question above and isn't the player is taken for the opponent.
    const Bars& bars = fight->Player == character ? _playerBars : _opponentBars;
    const auto bar = std::find_if(bars.begin(), bars.end(), [stat](const auto& one) { return one->ValueStat() == stat; });
    return bar == bars.end() ? Engine::Ref<CharacterBar>() : *bar;
}

// --- the player's choices ---

void BattleView::ShowPanel(bool isCombo, bool isShown) {
    // A new request replaces the one still waiting, so that an old opening can't appear after a
    // later closing. It is carried out at once if nobody talks, in a duel, or if this view is
    // inactive; otherwise it waits.
    _delayedPlayerPanelRoutine.Stop();
    const auto fight = BattleController::Instance;
    // Who is away from the screen has nothing to wait for.
    if (!GameDialogueRunner::IsAnyDialogueRunning() || (fight && fight->IsPvp()) || !Owner().IsActiveInHierarchy())
        return ShowPanelNow(isCombo, isShown);
    _delayedPlayerPanelRoutine = StartRoutine(ShowPanelAfterTalk(isCombo, isShown));
}

// The status effect panel goes along with whichever of the two is meant.
void BattleView::ShowPanelNow(bool isCombo, bool isShown) {
    if (isCombo) _playerComboTurnPanel->SetActive(isShown, SlideDuration);
    else _playerRegularTurnPanel->SetActive(isShown, SlideDuration);
    _statusEffectPanel->SetActive(isShown, SlideDuration);
}

Engine::Routine BattleView::ShowPanelAfterTalk(bool isCombo, bool isShown) {
    // One talk may follow the other at once.
    for (int quietFrames = 0; quietFrames < 3; ++quietFrames) {
        // Needs three frames in a row without a dialogue. After two quiet frames and one with
        // talk, the count is set to -1, the loop raises it to 0, and three more quiet frames are
        // needed.
        co_await Engine::NextFrame();
        // Looks at the end of the frame, so a dialogue that started earlier in the same frame is
        // noticed.
        co_await Engine::EndOfFrame();
        if (GameDialogueRunner::IsAnyDialogueRunning()) quietFrames = -1;
    }
    // Fetched only after the wait, during which the fight may have ended or changed.
    const auto fight = BattleController::Instance;
    const bool isHisTurn =
        fight && fight->BattlePhase() == BattlePhase::Decision && fight->TurnManager()->GetTurnCharacter() == fight->Player;
    // If it is no longer the player's decision, the opening turns into a closing. A closing is
    // carried out in any case.
    ShowPanelNow(isCombo, isShown && isHisTurn);
}

// --- who the fighters are ---

bool BattleView::IsOpen(const Engine::Ref<CharacterPopup>& popup) { return popup && popup->Owner().IsActive(); }

Engine::Ref<CharacterPopup> BattleView::GetPopupForCharacter(const Engine::Ref<::Character::Character>& character) const {
    const auto fight = BattleController::Instance;
    // Without the question for the character, an empty one would equal a missing opponent and get
    // his popup.
    if (!fight || !character) return {};
    if (fight->Player == character) return _playerPopup;
    return fight->Opponent == character ? _opponentPopup : Engine::Ref<CharacterPopup>();
}

// Does nothing outside a fight, as there is nobody to describe.
void BattleView::ShowPlayerPopup() {
    if (BattleController::Instance) _playerPopup->Open(BattleController::Instance->Player);
}
void BattleView::ShowOpponentPopup() {
    if (BattleController::Instance) _opponentPopup->Open(BattleController::Instance->Opponent);
}
void BattleView::TogglePlayerPopup() { IsOpen(_playerPopup) ? _playerPopup->Close() : ShowPlayerPopup(); }
void BattleView::ToggleOpponentPopup() { IsOpen(_opponentPopup) ? _opponentPopup->Close() : ShowOpponentPopup(); }
void BattleView::CloseCharacterPopups() {
    if (_playerPopup) _playerPopup->Close();
    if (_opponentPopup) _opponentPopup->Close();
}
bool BattleView::IsAnyCharacterPopupOpen() const { return IsOpen(_playerPopup) || IsOpen(_opponentPopup); }
// If both are open, the player's is returned.
Engine::Ref<CharacterPopup> BattleView::OpenCharacterPopup() const {
    return IsOpen(_playerPopup) ? _playerPopup : IsOpen(_opponentPopup) ? _opponentPopup : Engine::Ref<CharacterPopup>();
}

// His body on the stage, moved to where he is seen now.
static bool StandsAt(const Engine::Ref<::Character::Character>& character, Engine::Vector3 point) {
    // No character, no puppet or no collider means that he can't be hit by a tap.
    const auto puppet = character ? character->PuppetController() : Engine::Ref<::Character::PuppetController>();
    if (!puppet || !puppet->BattleCollider()) return false;
    constexpr float Finger = 1;  // nobody is too small to be touched
    const Engine::Vector2 body = puppet->BattleCollider()->Bounds().Size();
    // Widens each side on its own: a body 0.6 wide and 2 high counts as 1 by 2, so a tap up to 0.5
    // to the left or right of the center still hits.
    const Engine::Vector2 size{std::max(body.X, Finger), std::max(body.Y, Finger)};
    const Engine::Vector3 center = character->GetTransform(::Character::PuppetTransform::Center)->Position();
    // Half the size to each side, edges included. Depth is ignored, since the tapped point carries
    // none that matters.
    return std::abs(point.X - center.X) <= size.X / 2 && std::abs(point.Y - center.Y) <= size.Y / 2;
}

void BattleView::OnFrame() {
    using ::ControllerSupport::GameInput;
    const auto fight = BattleController::Instance;
    const auto camera = Engine::Camera::Main();
    // The comparison relies on the order of the phases: whatever comes before TurnStart is too
    // early for a tap. A tap on a button or panel isn't meant for the fighters behind it.
    if (!fight || !camera || fight->BattlePhase() < BattlePhase::TurnStart || !GameInput::GetTapOrClickDown() ||
        Engine::UiEvents::IsAnyPointerOver())
        return;
    const Engine::Vector2 pointer = GameInput::MousePosition();
    const Engine::Vector3 point = camera->ScreenToWorld({pointer.X, pointer.Y, 0});
    // The opponent is asked first, so he wins where the two bodies overlap.
    if (StandsAt(fight->Opponent, point)) ShowOpponentPopup();
    else if (StandsAt(fight->Player, point)) ShowPlayerPopup();
}

// --- settings and the fight that fights itself ---

void BattleView::ShowMenu(bool isShown) {
    if (_settings) _settings->SetActive(isShown);
}
bool BattleView::IsSettingsMenuOpen() const { return _settings && _settings->IsActive(); }
// Asks about the parents too, because UpdateAutoBattleToggle hides the toggle by switching off its
// parent, while its own flag stays as it was.
bool BattleView::IsAutoBattleToggleVisible() const { return _autoBattleToggle && _autoBattleToggle->Owner().IsActiveInHierarchy(); }

void BattleView::UpdateAutoBattleToggle(Engine::Ref<BattleController> fight) {
    if (!_autoBattleToggle) return;
    // Offered only if the setting allows it, and neither in a duel nor in the tutorial.
    const bool isOffered = ::Settings::AutoBattle.IsOn() && !fight->IsPvp() && !AutoBattler::IsTutorialBattle();
    const bool isOn = CustomPrefs::GetBool(AutoBattler::SwitchKey);
    _autoBattleToggle->Owner().Parent()->SetActive(isOffered);
    _autoBattleToggle->SetIsOn(isOn);
    // Sets the normal speed as well, so a faster pace from before doesn't leak into a fight
    // without the offer. It stands after SetIsOn to have the last word, should that call raise
    // Changed: the listener doesn't ask whether the toggle is offered.
    Engine::Time::SetScale(isOffered && isOn ? AutoBattler::SpeedMultiplier : 1);
}

void BattleView::OnAutoBattleToggleValueChanged(bool isOn) {
    // Saved before any question about the fight, so a change outside of one counts for the next
    // Setup.
    CustomPrefs::SetBool(AutoBattler::SwitchKey, isOn);
    const auto fight = BattleController::Instance;
    if (!fight || !fight->IsBattleActive()) return;
    Engine::Time::SetScale(isOn && !fight->IsPvp() ? AutoBattler::SpeedMultiplier : 1);
    // A choice already made rules it out, or the automatic battle would act a second time in the
    // same turn.
    const bool isHisTurn = fight->BattlePhase() == BattlePhase::Decision && !fight->PlayerHasChosenActionThisTurn &&
        fight->TurnManager()->GetTurnCharacter() == fight->Player;
    // Switching off changes only the speed and the saved value; what has been started isn't taken
    // back.
    if (!isOn || fight->IsPvp() || !isHisTurn) return;
    // The open panel decides which kind of turn is played. While a panel is still held back by a
    // dialogue, neither is open and nothing is chosen here.
    if (_playerComboTurnPanel->IsOpen()) AutoBattler::HandleComboTurn(fight, _playerComboTurnPanel);
    else if (_playerRegularTurnPanel->IsOpen()) AutoBattler::HandleRegularTurn(fight, _playerRegularTurnPanel);
}

// --- from the wound to the bar ---

void BattleView::ShowBuildupEffectsAt(Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic) {
    // With the view inactive nobody would see the signs, so none are started.
    if (Owner().IsActiveInHierarchy()) StartRoutine(SpawnBuildupEffects(target, mechanic));
}

Engine::Routine BattleView::SpawnBuildupEffects(Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic) {
    // For the eye only: the fight's luck must not notice it.
    static Engine::RandomGenerator generator(13);
    // The target can vanish during this frame, which is why it is checked only afterwards.
    co_await Engine::NextFrame();
    const auto sign =
        std::find_if(_floatingBuildups.begin(), _floatingBuildups.end(), [&](const auto& one) { return one.BuildUp == mechanic; });
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    const auto camera = Engine::Camera::Main();
    // A mechanic without a sign of its own in _floatingBuildups shows nothing.
    if (sign == _floatingBuildups.end() || !pools || !camera || !target) co_return;
    const auto bar = GetCharacterBar(target, HandHeldMechanicTypeExtensions::GetCharacterStat(mechanic));
    const Engine::Vector3 goal = bar ? bar->Owner().Position() : Engine::Vector3();
    // The middle of the body stands for the wound; the exact place of the blow isn't known here.
    const Engine::Vector3 wound = target->GetTransform(::Character::PuppetTransform::Center)->Position();
    for (int i = 0; i < _buildupEffectSpawnCount; ++i) {
        // Scattered in world units before the projection, so the spread on the screen follows the
        // camera's zoom. With a radius of 1, no sign starts more than one unit from the center.
        const Engine::Vector2 around = generator.InsideUnitCircle() * _buildupEffectRadius;
        const Engine::Vector3 screen = camera->WorldToScreen(wound + Engine::Vector3{around.X, around.Y, 0});
        // Taken from the pool, as one hit needs several at once and they are soon done.
        const auto tip = pools->GetInstance(sign->FloatingBuildup, Engine::Ref<Engine::Object>(&_floatingTipParent->Owner()), false);
        // The two points are given differently: the start is local to _floatingTipParent, the goal
        // is the bar's own position.
        tip->PerformFloatingBuildup(_floatingTipParent->ScreenToLocal({screen.X, screen.Y}), goal);
    }
}

}
