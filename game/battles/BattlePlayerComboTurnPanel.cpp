/*
 * Keeps the actions of a combo turn in a queue of reusable rows and turns away what the player's
 * focus doesn't cover. Each row that is added or removed leads to OnQueueChanged, which brings the
 * layout, the reserved focus, the buttons and the ability panels into line. Opening empties the
 * queue and locks skip, flee and go until a delay has passed. Performing turns the rows into a
 * list of actions for the fight.
 */
#include "game/battles/BattlePlayerComboTurnPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboQueueEntry.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/input/GameInput.h"
#include "game/skills/SkillID.h"
#include "game/util/UiExtensions.h"

REFLECT(Battles::UI::BattlePlayerComboTurnPanel, Battles::UI::BattleTurnPanel)
    FIELD(_comboQueueParent)
    FIELD(_queueEntry)
    FIELD(_comboQueueScrollRect)
    FIELD(_skipButton)
    FIELD(_fleeButton)
    FIELD(_goButton)
    FIELD(_goButtonDelay)
    OPERATION(PerformQueuedAbilities)
END

namespace Battles::UI {

using ::Util::Analytics;
using ::Util::ExtensionMethods::ScrollRectExtensions;

static Engine::Ref<::Character::Player> Fighter() { return BattleController::Instance->Player; }

// Only the rules change here; the buttons follow at the next UpdateSkipFleeAndGoButtons.
void BattlePlayerComboTurnPanel::ResetPanel() {
    AllowSkip = AllowFlee = true;
    MinimumAbilitiesToPerform = 1;
}

// --- opening ---

void BattlePlayerComboTurnPanel::RefreshData() {
    RemoveAllQueuedAbilities();
    // Emptying the queue hides it only after a pause, but a panel that opens shows the abilities
    // straight away.
    _comboQueueScrollRect->Owner().SetActive(false);
    BattleTurnPanel::RefreshData();
    _leftHandAttackPanel->UpdateInteractable();
    _rightHandAttackPanel->UpdateInteractable();
    UpdateSkipFleeAndGoButtons();
}

void BattlePlayerComboTurnPanel::OnOpening() {
    _skipAndGoButtonsEnabled = false;
    UpdateSkipFleeAndGoButtons();
}

// Whoever taps on in haste doesn't lose his combo.
void BattlePlayerComboTurnPanel::AppendAfterOpening(Engine::Sequence& sequence) {
    sequence.AppendInterval(_goButtonDelay);
    sequence.AppendCallback({this, [this] {
                                 _skipAndGoButtonsEnabled = true;
                                 // The flag alone changes nothing on screen, so the buttons have
                                 // to be worked out again.
                                 UpdateSkipFleeAndGoButtons();
                                 HandOverIfWished();
                             }});
}

void BattlePlayerComboTurnPanel::HandOver() { AutoBattler::HandleComboTurn(BattleController::Instance, this); }

void BattlePlayerComboTurnPanel::UpdateSkipFleeAndGoButtons() {
    const bool isEmpty = _comboQueue.empty();
    _skipButton->SetInteractable(_skipAndGoButtonsEnabled && AllowSkip);
    _fleeButton->SetInteractable(_skipAndGoButtonsEnabled && AllowFlee);
    _goButton->SetInteractable(_skipAndGoButtonsEnabled && HasEnoughQueuedAbilities());
    _skipButton->Owner().SetActive(AllowSkip && isEmpty);
    _fleeButton->Owner().SetActive(AllowFlee && isEmpty);
    // Go takes the place of skip as soon as something is queued, or from the start when skipping
    // isn't allowed. With a minimum of two, one queued action shows go but leaves it unusable; the
    // second one unlocks it.
    _goButton->Owner().SetActive(!(AllowSkip && isEmpty));
}

// --- the queue grows ---

int BattlePlayerComboTurnPanel::GetTotalQueuedFocus() const {
    int total = 0;
    for (const Entry& entry : _comboQueue) total += entry->FocusCost();
    return total;
}

// Rows are created only when the pool is empty, and go back to it in RemoveQueuedAbility.
BattlePlayerComboTurnPanel::Entry BattlePlayerComboTurnPanel::TakeEntry() {
    Entry entry;
    if (_comboQueueEntryPool.empty()) entry = Engine::Instantiate(_queueEntry, _comboQueueParent)->Get<BattlePlayerComboQueueEntry>();
    else {
        entry = _comboQueueEntryPool.back();
        _comboQueueEntryPool.pop_back();
    }
    // A reused row still has its old place among its siblings. Moving it last keeps the order on
    // screen the same as in the queue.
    entry->Owner().SetLastSibling();
    entry->Owner().SetActive(true);
    return entry;
}

void BattlePlayerComboTurnPanel::QueueAbility(Engine::Ref<BattlePlayerComboAbilityPanel> abilityPanel) {
    QueueAbility(abilityPanel->Ability);
    // The list scrolls to the tapped ability even when it was refused.
    if (const auto list = abilityPanel->Owner().FindAbove<Engine::ScrollView>())
        ScrollRectExtensions::ScrollIntoView(list, abilityPanel->Get<Engine::RectTransform>());
}

void BattlePlayerComboTurnPanel::QueueAbility(const Engine::Asset<::Skills::Abilities::Ability>& ability) {
    // The whole queue has to be covered together with the new ability. With 10 focus and 7 already
    // queued, a cost of 3 still fits and 4 is refused. A refusal changes nothing.
    if (Fighter()->Focus() < ability->GetFocusCost(Fighter()) + GetTotalQueuedFocus() || !ability->CanAffordAbility(Fighter())) return;
    _comboQueue.push_back(TakeEntry());
    _comboQueue.back()->LoadAbility(ability);
    // This comes before the scrolling, because it switches on the queue's view, which is hidden
    // while the queue is empty.
    OnQueueChanged(true);
    ShowLastEntry();
}

void BattlePlayerComboTurnPanel::QueueAbility(Engine::Shared<::Skills::Abilities::AbilityData> data) {
    // The cost is the one stored in the data, charge included, and is checked before the data is
    // moved into a row.
    if (Fighter()->Focus() < data->FocusCost + GetTotalQueuedFocus()) return;
    _comboQueue.push_back(TakeEntry());
    _comboQueue.back()->LoadAbilityData(std::move(data));
    OnQueueChanged(true);
    ShowLastEntry();
}

// The abilities have the queue's room while it is empty. They get it back after a pause: the next tap may still be meant for a row.
void BattlePlayerComboTurnPanel::ShareRoom() {
    Engine::Object& queue = _comboQueueScrollRect->Owner();
    // A pause begun when the queue ran empty would otherwise hide it again just after a new row
    // came.
    Engine::Tween::KillAll(&queue);
    if (HasQueuedAbilities()) return queue.SetActive(true);
    Engine::Sequence pause;
    pause.AppendInterval(BattlePlayerComboQueueEntry::SecondTap);
    pause.AppendCallback({&queue, [&queue] { queue.SetActive(false); }});
    pause.SetLink(&queue).SetIdentity(&queue);
}

// With false the reserved focus stays as it is, which RemoveAllQueuedAbilities relies on. The
// queue's room is shared out in either case, even without a player.
void BattlePlayerComboTurnPanel::OnQueueChanged(bool updateReservedFocusBar) {
    ShareRoom();
    if (!Fighter()) return;  // after a duel, when nobody fights in the world
    if (updateReservedFocusBar)
        Fighter()->SetCharacterStat(::Character::CharacterStat::ReservedFocus, static_cast<float>(GetTotalQueuedFocus()));
    UpdateSkipFleeAndGoButtons();
    for (const auto& panel : _abilityPanels) panel->UpdateInteractable();
    _leftHandAttackPanel->UpdateInteractable();
    _rightHandAttackPanel->UpdateInteractable();
}

void BattlePlayerComboTurnPanel::ShowLastEntry() {
    // Selecting a row scrolls to it as well, so the gamepad needs no scrolling of its own.
    if (::ControllerSupport::GameInput::IsUsingGamepad()) return SelectLastQueueEntry();
    ScrollRectExtensions::ScrollToElement(_comboQueueScrollRect, _comboQueue.back()->Get<Engine::RectTransform>());
}

// --- and shrinks ---

void BattlePlayerComboTurnPanel::RemoveQueuedAbility(Entry entry, bool updateReservedFocusBar) {
    // A row that isn't queued stops here. If it went into the pool a second time, TakeEntry could
    // hand out the same row for two actions.
    if (std::erase(_comboQueue, entry) == 0) return;
    entry->Owner().SetActive(false);
    _comboQueueEntryPool.push_back(entry);
    OnQueueChanged(updateReservedFocusBar);
}

void BattlePlayerComboTurnPanel::RemoveSelectedQueuedAbility() {
    if (_comboQueue.empty()) return;
    const int count = static_cast<int>(_comboQueue.size());
    const bool isSelected = _selectedQueueIndex >= 0 && _selectedQueueIndex < count;
    RemoveQueuedAbility(isSelected ? _comboQueue[static_cast<std::size_t>(_selectedQueueIndex)] : _comboQueue.back());
    // The count is from before the removal, so the last index is now count - 2. With three rows
    // and the last selected, min(2, 1) moves the selection to 1. With a single row, min(0, -1)
    // gives -1 and nothing is selected.
    if (isSelected) SelectQueueEntry(std::min(_selectedQueueIndex, count - 2));
}

void BattlePlayerComboTurnPanel::RemoveAllQueuedAbilities() {
    while (!_comboQueue.empty()) RemoveQueuedAbility(_comboQueue.back(), false);
    // The rows drop their highlight themselves when they are switched off, so the index is all
    // that is left to reset.
    _selectedQueueIndex = -1;
}

// --- with a gamepad ---

void BattlePlayerComboTurnPanel::SelectQueueEntry(int index) {
    _selectedQueueIndex = index;
    // Every row is told, so the old highlight goes with the same call; -1 fits no row and clears
    // them all.
    for (std::size_t i = 0; i < _comboQueue.size(); ++i) _comboQueue[i]->SetSelected(static_cast<int>(i) == index);
    if (index >= 0)
        ScrollRectExtensions::ScrollToElement(
            _comboQueueScrollRect, _comboQueue[static_cast<std::size_t>(index)]->Get<Engine::RectTransform>());
}

void BattlePlayerComboTurnPanel::MoveQueueSelection(int direction) {
    const int last = static_cast<int>(_comboQueue.size()) - 1;
    if (last < 0) return;
    // Without a selection, forward starts at the first row and backward at the last. After that it
    // stops at the ends: with four rows, a step forward from index 3 stays at 3.
    SelectQueueEntry(_selectedQueueIndex < 0 ? (direction > 0 ? 0 : last) : std::clamp(_selectedQueueIndex + direction, 0, last));
}

void BattlePlayerComboTurnPanel::SelectLastQueueEntry() {
    if (!_comboQueue.empty()) SelectQueueEntry(static_cast<int>(_comboQueue.size()) - 1);
}

void BattlePlayerComboTurnPanel::ClearQueueSelection() {
    if (_selectedQueueIndex >= 0) SelectQueueEntry(-1);
}

// --- go ---

void BattlePlayerComboTurnPanel::PerformQueuedAbilities() {
    Analytics::LogToCrashlytics("BattlePlayerComboTurnPanel: Performing queued abilities.");
    std::vector<BattleController::ComboAction> actions;
    // The actions are copied out first, as the rows may be emptied before the method ends.
    for (const Entry& entry : _comboQueue) actions.push_back({entry->Ability, entry->AbilityData});
    const auto fight = BattleController::Instance;
    // When the fight refuses the choice, the queue stays as it was.
    if (!fight->ChooseCombo(actions))
        return Analytics::LogToCrashlytics(
            "BattlePlayerComboTurnPanel: Attempted to perform abilities when player has already chosen an action this turn.");
    if (!fight->IsPvp()) RemoveAllQueuedAbilities();  // what is held back for them stays so
}

}
