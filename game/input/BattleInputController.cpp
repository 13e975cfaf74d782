/*
 * Turns the actions of the "Battle" input map into moves in the player's turn. Attacks, confirming
 * an ability, the belt toggle and the go command arrive through handlers bound while the component
 * is enabled; the other controls are polled in OnFrame. OnFrame passes a row of gates, from a
 * running battle through popups and blocked input to the decision phase, before it reaches the
 * turn's own controls. Questions about the turn are asked afresh, whereas the view and its two
 * turn panels are cached by CacheBattleUI until ResetState drops them. A combo turn collects moves
 * in a queue, and a regular turn carries them out directly.
 */
#include "game/input/BattleInputController.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEvents.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/SettingsView.h"
#include "game/util/FloatExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT(ControllerSupport::BattleInputController, Engine::Component)
    FIELD(_holdThreshold)
END

namespace ControllerSupport {

using ::Battles::BattleController, ::Battles::BattlePhase;

// The one that lists abilities.
static constexpr int AbilityCategory = 1;

Engine::Ref<BattleInputController> BattleInputController::Instance;

// An action that wasn't found counts as not pressed, so polled actions may be absent from the map.
static bool WasPressed(const Engine::Shared<Engine::InputAction>& action) { return action && action->WasPressed(); }

// --- its life ---

void BattleInputController::OnCreated() {
    Component::OnCreated();
    // A second instance leaves before it looks up the map. Its enable and disable steps then find
    // no map and bind nothing.
    if (Instance) return Destroy();
    Instance = this;
    const auto find = [](const std::string& name) { return GameInput::FindAction("Battle/" + name); };
    _map = GameInput::FindMap("Battle");
    _zoomAction = find("Zoom");
    _leftAttackAction = find("Left Attack");
    _rightAttackAction = find("Right Attack");
    _toggleConsumablesAction = find("Toggle Consumables");
    _cycleCategoryAction = find("Cycle Category");
    _confirmAbilityAction = find("Confirm Ability");
    _removeAbilityAction = find("Remove Ability");
    _goAction = find("Go");
    _skipAction = find("Skip");
    _fleeAction = find("Flee");
    _menuAction = find("Menu");
    _toggleAutoBattleAction = find("Toggle Auto Battle");
    _inspectPlayerAction = find("Inspect Player");
    _inspectOpponentAction = find("Inspect Opponent");
    // The names count from 1 and the array from 0: index 0 holds "Select Ability 1".
    for (std::size_t i = 0; i < _selectAbilityActions.size(); ++i)
        _selectAbilityActions[i] = find("Select Ability " + std::to_string(i + 1));
}

void BattleInputController::OnEnabled() {
    Component::OnEnabled();
    // Without a map nothing is bound. With one, the five actions below must exist in it, as they
    // are used without a check.
    if (!_map) return;
    _leftAttackAction->Performed.Add(Engine::Bind<&BattleInputController::OnLeftAttackStarted>(this));
    _leftAttackAction->Canceled.Add(Engine::Bind<&BattleInputController::OnLeftAttackCanceled>(this));
    _rightAttackAction->Performed.Add(Engine::Bind<&BattleInputController::OnRightAttackStarted>(this));
    _rightAttackAction->Canceled.Add(Engine::Bind<&BattleInputController::OnRightAttackCanceled>(this));
    _toggleConsumablesAction->Performed.Add(Engine::Bind<&BattleInputController::OnToggleConsumables>(this));
    _confirmAbilityAction->Performed.Add(Engine::Bind<&BattleInputController::OnConfirmAbilityStarted>(this));
    _confirmAbilityAction->Canceled.Add(Engine::Bind<&BattleInputController::OnConfirmAbilityCanceled>(this));
    _goAction->Performed.Add(Engine::Bind<&BattleInputController::OnGo>(this));
    _map->Enable();
}

void BattleInputController::OnDisabled() {
    // Mirrors OnEnabled line for line. A handler left behind would run twice per press after the
    // next enable.
    if (_map) {
        _leftAttackAction->Performed.Remove(Engine::Bind<&BattleInputController::OnLeftAttackStarted>(this));
        _leftAttackAction->Canceled.Remove(Engine::Bind<&BattleInputController::OnLeftAttackCanceled>(this));
        _rightAttackAction->Performed.Remove(Engine::Bind<&BattleInputController::OnRightAttackStarted>(this));
        _rightAttackAction->Canceled.Remove(Engine::Bind<&BattleInputController::OnRightAttackCanceled>(this));
        _toggleConsumablesAction->Performed.Remove(Engine::Bind<&BattleInputController::OnToggleConsumables>(this));
        _confirmAbilityAction->Performed.Remove(Engine::Bind<&BattleInputController::OnConfirmAbilityStarted>(this));
        _confirmAbilityAction->Canceled.Remove(Engine::Bind<&BattleInputController::OnConfirmAbilityCanceled>(this));
        _goAction->Performed.Remove(Engine::Bind<&BattleInputController::OnGo>(this));
        _map->Disable();
    }
    Component::OnDisabled();
}

// Forgets running holds and the cached view, so that CacheBattleUI looks the view up again. The
// selected ability index is kept; the pending flag makes OnFrame fit it to the new list.
void BattleInputController::ResetState() {
    _leftAttack = _rightAttack = {};
    _consumableSubmitHoldStart.reset();
    _abilityConfirmHeld = _abilityInfoShown = false;
    _battleView = nullptr;
    _regularTurnPanel = nullptr;
    _comboTurnPanel = nullptr;
    _restoreSelectionPending = true;
}

// --- the situation ---

bool BattleInputController::IsBattleActive() const { return BattleController::Instance && BattleController::Instance->IsBattleActive(); }

bool BattleInputController::IsPlayerTurn() const {
    // The turn counts as the player's only in the decision phase, so nothing that rests on this
    // acts while a move is being played out.
    if (!IsBattleActive() || BattleController::Instance->BattlePhase() != BattlePhase::Decision) return false;
    const auto turns = BattleController::Instance->TurnManager();
    return turns && turns->GetTurnCharacter() == BattleController::Instance->Player;
}

// IsPlayerTurn comes first because it proves that the battle and its turn manager exist. Outside
// the player's turn both this and IsComboTurn are false, so one isn't the opposite of the other.
bool BattleInputController::IsRegularTurn() const { return IsPlayerTurn() && !BattleController::Instance->TurnManager()->IsComboTurn(); }
bool BattleInputController::IsComboTurn() const { return IsPlayerTurn() && BattleController::Instance->TurnManager()->IsComboTurn(); }
// Narrower than IsPlayerTurn: it ends as soon as an action is chosen, even though the turn goes
// on.
bool BattleInputController::MayAct() const { return IsPlayerTurn() && !BattleController::Instance->PlayerHasChosenActionThisTurn; }

int BattleInputController::GetCurrentCategoryIndex() const {
    // Whatever isn't a combo turn is answered by the regular panel, the opponent's turn included.
    // With no panel cached the answer is 0.
    if (IsComboTurn()) return _comboTurnPanel ? _comboTurnPanel->GetCurrentCategoryIndex() : 0;
    return _regularTurnPanel ? _regularTurnPanel->GetCurrentCategoryIndex() : 0;
}

int BattleInputController::CategoryCount() const {
    if (IsComboTurn()) return _comboTurnPanel ? _comboTurnPanel->CategoryCount() : 0;
    return _regularTurnPanel ? _regularTurnPanel->CategoryCount() : 0;
}

// Points into the panel's own list, or is null while no panel is cached. Use it at once and don't
// keep it, since it lives no longer than the panel.
const std::vector<BattleInputController::AbilityPanel>* BattleInputController::GetCurrentAbilityPanels() const {
    if (IsComboTurn()) return _comboTurnPanel ? &_comboTurnPanel->_abilityPanels : nullptr;
    return _regularTurnPanel ? &_regularTurnPanel->_abilityPanels : nullptr;
}

bool BattleInputController::IsInputBlocked() const {
    const auto interface = ::UIManager::Current();
    const auto isShown = [](const auto& popup) { return popup && popup->Owner().IsActiveInHierarchy(); };
    // There are two confirm popups, one in the interface and one on the global canvas, and either
    // one blocks.
    if ((interface && isShown(interface->ConfirmPopup)) ||
        (::UI::GlobalCanvas::Instance && isShown(::UI::GlobalCanvas::Instance->ConfirmPopup())))
        return true;
    // An open character popup counts as a block too, which is why OnFrame deals with it before
    // asking here. While no view is cached, this check blocks nothing.
    if (_battleView && (_battleView->IsSettingsMenuOpen() || _battleView->IsAnyCharacterPopupOpen() || !_battleView->HasInput()))
        return true;
    // A duel has put the talk aside.
    return GameDialogueRunner::IsAnyDialogueRunning() && !BattleController::Instance->IsPvp();
}

void BattleInputController::CacheBattleUI() {
    const auto interface = ::UIManager::Current();
    // A found view is kept and not looked up again. If the interface or the view isn't there yet,
    // a later call tries once more.
    if (_battleView || !interface) return;
    _battleView = interface->AccessView<::Battles::UI::BattleView>();
    if (!_battleView) return;
    _regularTurnPanel = _battleView->_playerRegularTurnPanel;
    _comboTurnPanel = _battleView->_playerComboTurnPanel;
}

// The selected index and the shortcut numbers count positions in this filtered list, not in the
// panel's full one. It is built anew on each call, so an index has to be checked against the list
// it is used with.
std::vector<BattleInputController::AbilityPanel> BattleInputController::VisibleAbilities() const {
    std::vector<AbilityPanel> visible;
    if (const auto* panels = GetCurrentAbilityPanels())
        for (const AbilityPanel& panel : *panels)
            if (panel && panel->Owner().IsActive() && panel->Ability) visible.push_back(panel);
    return visible;
}

// --- a frame ---

void BattleInputController::OnFrame() {
    const BattlePhase phase = IsBattleActive() ? BattleController::Instance->BattlePhase() : BattlePhase::None;
    const bool hasBegun = phase != BattlePhase::None && phase != BattlePhase::Setup;
    // A stick still pushed from walking into the fight mustn't move the selection. The flag is
    // raised until the battle has begun and then lasts only while the push stays at 0.5 or more: a
    // drop to 0.3 clears it, and pushing again then navigates. It stands before the return below
    // so that it is raised again between battles.
    _stillWalks = !hasBegun || (_stillWalks && GameInput::Instance && GameInput::Instance->NavigateInput().Length() >= 0.5f);
    if (!IsBattleActive()) return;
    // A tap or a click may have ended the turn: the next one must not begin in the belt, which stops the keys of weapons.
    if (phase != BattlePhase::Decision && _selectedConsumableSlot != ::ItemSlotType::None) SetSelectedConsumableSlot(::ItemSlotType::None);
    if (_battleView) {
        if (!_battleView->HasInput()) return;
        // Has to precede IsInputBlocked, which would end the frame because of this very popup.
        if (_battleView->IsAnyCharacterPopupOpen()) return NavigateCharacterPopup();
    }
    if (IsInputBlocked()) return;
    CacheBattleUI();
    // Stands before the check for a begun battle, so the toggle also works during setup.
    if (WasPressed(_toggleAutoBattleAction) && _battleView && _battleView->IsAutoBattleToggleVisible())
        ::Util::ExtensionMethods::InteractableExtensionMethods::Click(_battleView->_autoBattleToggle);
    if (!hasBegun) return;
    // Looking at either fighter isn't tied to the decision phase, but an open belt rules it out.
    if (_selectedConsumableSlot == ::ItemSlotType::None && _battleView) {
        if (WasPressed(_inspectPlayerAction)) _battleView->TogglePlayerPopup();
        if (WasPressed(_inspectOpponentAction)) _battleView->ToggleOpponentPopup();
    }
    if (phase != BattlePhase::Decision || HandleConsumables()) return;

    // A combo turn may open on the abilities of an earlier fight, when none is selected yet: a gamepad needs one.
    if (GetCurrentCategoryIndex() == AbilityCategory && _restoreSelectionPending &&
        (_selectedAbilityIndex >= 0 || GameInput::IsUsingGamepad())) {
        // Done once, until ResetState raises the flag again.
        _restoreSelectionPending = false;
        SelectOnAbilityList();
    }
    if (MayAct()) {
        ShowCharge(::HeldInHand::Left);
        ShowCharge(::HeldInHand::Right);
    }
    if (!_stillWalks) {
        NavigateCategories();
        NavigateAbilities();
    }
    BrowseComboQueue();
    // An earlier step of the same frame may already have used up the turn, so the methods that
    // spend it check MayAct again themselves.
    RunAbilityShortcuts();
    if (WasPressed(_fleeAction)) Flee();
    if (WasPressed(_removeAbilityAction)) RemoveFromQueue();
    RunAbilityInfoHold();
    if (WasPressed(_skipAction)) Skip();
    Zoom();
    if (WasPressed(_menuAction) && _battleView) _battleView->ShowMenu(true);
}

// Needs a cached view; OnFrame calls it only after checking for one.
void BattleInputController::NavigateCharacterPopup() {
    if (GameInput::WasCancelled()) return _battleView->CloseCharacterPopups();
    const auto popup = _battleView->OpenCharacterPopup();
    if (!popup || !popup->HasNavigables()) return;
    // The selection belongs to the gamepad, so it goes away with any other device.
    if (!GameInput::IsUsingGamepad() || !GameInput::Instance) return popup->ClearSelection();
    Engine::Vector2 direction;
    // The casts cut towards zero: a component of 0.7 becomes 0 and moves nothing.
    if (GameInput::Instance->TryGetNavigationDirection(direction))
        popup->Navigate(static_cast<int>(direction.X), static_cast<int>(direction.Y));
    if (GameInput::WasSubmitted()) popup->SubmitSelected();
}

// --- categories and abilities ---

void BattleInputController::NavigateCategories() {
    const int count = CategoryCount(), current = GetCurrentCategoryIndex();
    if (count <= 0) return;
    int next = current;
    Engine::Vector2 direction;
    // Up goes to the previous category and down to the next, stopping at the ends, while the cycle
    // button wraps round. With three categories, down from index 2 stays there and the button
    // leads to 0.
    if (GameInput::Instance && GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.Y) > 0.5f)
        next = std::clamp(current + (direction.Y > 0 ? -1 : 1), 0, count - 1);
    if (WasPressed(_cycleCategoryAction)) next = (next + 1) % count;
    if (next == current) return;
    // The count above 0 has already shown that the panel for this kind of turn exists.
    if (IsComboTurn()) _comboTurnPanel->SelectCategory(next);
    else _regularTurnPanel->SelectCategory(next);
    // The ability index isn't reset on leaving the list, so coming back finds the same place. Only
    // the marks are cleared when another category opens.
    if (next == AbilityCategory) return SelectOnAbilityList();
    if (const auto* panels = GetCurrentAbilityPanels())
        for (const AbilityPanel& panel : *panels) panel->SetSelected(false);
}

void BattleInputController::SelectOnAbilityList() {
    const int count = static_cast<int>(VisibleAbilities().size());
    if (count == 0) return;
    // Fits an old index to the present list: -1 becomes 0, and 5 with three visible abilities
    // becomes 2. An empty list leaves the index as it was.
    _selectedAbilityIndex = std::clamp(_selectedAbilityIndex, 0, count - 1);
    RefreshAbilitySelection();
}

void BattleInputController::RefreshAbilitySelection() {
    const auto visible = VisibleAbilities();
    // An index outside the visible list means no selection, and the loop below then clears the
    // marks.
    const auto selected = _selectedAbilityIndex >= 0 && _selectedAbilityIndex < static_cast<int>(visible.size())
        ? visible[static_cast<std::size_t>(_selectedAbilityIndex)]
        : AbilityPanel();
    // Goes through the full list, hidden panels too, so that none keeps an old mark.
    if (const auto* panels = GetCurrentAbilityPanels())
        for (const AbilityPanel& panel : *panels) panel->SetSelected(selected && panel == selected);
    if (!selected) return;
    if (const auto list = selected->Owner().FindAbove<Engine::ScrollView>())
        ::Util::ExtensionMethods::ScrollRectExtensions::ScrollIntoView(list, selected->Get<Engine::RectTransform>());
}

void BattleInputController::NavigateAbilities() {
    Engine::Vector2 direction;
    // Sideways moves through abilities and up or down through categories, so the two methods can
    // read the same stick.
    if (GetCurrentCategoryIndex() != AbilityCategory || !GameInput::Instance ||
        !GameInput::Instance->TryGetNavigationDirection(direction) || std::abs(direction.X) <= 0.5f)
        return;
    const int count = static_cast<int>(VisibleAbilities().size());
    if (count == 0) return;
    // Counts "none", -1, as the first ability before the step is taken.
    _selectedAbilityIndex = std::max(_selectedAbilityIndex, 0);
    // Stops at both ends without wrapping.
    const int next = std::clamp(_selectedAbilityIndex + (direction.X > 0 ? 1 : -1), 0, count - 1);
    if (next == _selectedAbilityIndex) return;
    _selectedAbilityIndex = next;
    RefreshAbilitySelection();
}

// Takes the panel for the present turn as given: callers pick the ability from VisibleAbilities,
// which is empty without that panel.
void BattleInputController::UseAbility(const AbilityPanel& ability) {
    CacheBattleUI();
    if (IsComboTurn()) _comboTurnPanel->QueueAbility(ability);
    else _regularTurnPanel->PerformAbility(ability);
}

void BattleInputController::RunAbilityShortcuts() {
    if (!MayAct()) return;
    // If several shortcuts are pressed in one frame, the lowest number wins.
    const auto pressed = std::find_if(_selectAbilityActions.begin(), _selectAbilityActions.end(), &WasPressed);
    if (pressed == _selectAbilityActions.end() || GetCurrentCategoryIndex() != AbilityCategory) return;
    const auto visible = VisibleAbilities();
    // "Select Ability 3" gives index 2, the third visible ability. A number past the end of the
    // list does nothing, and the selection isn't moved.
    const auto index = static_cast<std::size_t>(pressed - _selectAbilityActions.begin());
    if (index < visible.size() && visible[index]->_interactable) UseAbility(visible[index]);
}

// Held longer, it tells about the ability instead of using it.
void BattleInputController::OnConfirmAbilityStarted(Engine::InputAction&) {
    // Asks for the player's turn but not for MayAct, so a description can still be read after an
    // action is chosen. The release checks MayAct before it uses anything.
    if (!IsPlayerTurn() || IsInputBlocked() || GetCurrentCategoryIndex() != AbilityCategory) return;
    _abilityConfirmHeld = true;
    _abilityInfoShown = false;
    _abilityConfirmHoldStart = Engine::Time::UnscaledNow();
}

void BattleInputController::RunAbilityInfoHold() {
    // The shown flag lets the description open once per hold.
    if (!_abilityConfirmHeld || _abilityInfoShown || GetCurrentCategoryIndex() != AbilityCategory) return;
    if (Engine::Time::UnscaledNow() - _abilityConfirmHoldStart < AbilityInfoHoldThreshold) return;
    const auto visible = VisibleAbilities();
    if (_selectedAbilityIndex < 0 || _selectedAbilityIndex >= static_cast<int>(visible.size())) return;
    visible[static_cast<std::size_t>(_selectedAbilityIndex)]->ShowDescription();
    _abilityInfoShown = true;
}

void BattleInputController::OnConfirmAbilityCanceled(Engine::InputAction& action) {
    // Clears both flags on the way out. A release after the description was shown uses nothing,
    // nor does a cancel without a device.
    if (!std::exchange(_abilityConfirmHeld, false) || std::exchange(_abilityInfoShown, false) || !action.Device()) return;
    // Asked again because the turn, the category or a popup may have changed since the press.
    if (!MayAct() || IsInputBlocked() || GetCurrentCategoryIndex() != AbilityCategory) return;
    const auto visible = VisibleAbilities();
    if (_selectedAbilityIndex < 0 || _selectedAbilityIndex >= static_cast<int>(visible.size())) return;
    const AbilityPanel selected = visible[static_cast<std::size_t>(_selectedAbilityIndex)];
    if (selected->_interactable) UseAbility(selected);
}

// --- the combo queue ---

void BattleInputController::BrowseComboQueue() {
    if (!IsComboTurn() || !_comboTurnPanel) return;
    const bool isUsingGamepad = GameInput::IsUsingGamepad();
    // Notices a change of device. Switching to a gamepad marks the last entry and carries on;
    // switching away removes the mark.
    if (std::exchange(_wasUsingGamepadForQueue, isUsingGamepad) != isUsingGamepad) {
        if (!isUsingGamepad) return _comboTurnPanel->ClearQueueSelection();
        _comboTurnPanel->SelectLastQueueEntry();
    } else if (!isUsingGamepad) return;
    if (!_comboTurnPanel->HasQueuedAbilities() || !GameInput::Instance) return;
    const float scroll = GameInput::Instance->ScrollInput().Y;
    // Scrolling up steps back in the queue, down steps forward, and anything within 0.5 of the
    // centre counts as rest.
    const int direction = scroll > 0.5f ? -1 : scroll < -0.5f ? 1 : 0;
    const double now = Engine::Time::UnscaledNow();
    const bool isHeld = direction == _lastComboQueueNavDir;
    // Rest is remembered as direction 0, so the next push acts at once. So does a reversal, since
    // the wait applies only to an unchanged direction.
    if (direction == 0 || (isHeld && now < _comboQueueNavCooldown)) {
        _lastComboQueueNavDir = direction;
        return;
    }
    // The first step is followed by a longer wait than the repeats: held from time 0, the
    // selection moves at 0, 0.3, 0.45 and 0.6 seconds.
    _comboQueueNavCooldown = now + (isHeld ? 0.15 : 0.3);
    _lastComboQueueNavDir = direction;
    _comboTurnPanel->MoveQueueSelection(direction);
}

void BattleInputController::OnGo(Engine::InputAction&) {
    if (!IsComboTurn() || IsInputBlocked()) return;
    CacheBattleUI();
    if (_comboTurnPanel && _comboTurnPanel->HasEnoughQueuedAbilities()) _comboTurnPanel->PerformQueuedAbilities();
}

// One press undoes one thing: a charge of the left hand, else one of the right, else the selected
// entry of the queue.
void BattleInputController::RemoveFromQueue() {
    if (!IsComboTurn()) return;
    // A charge that is under way goes first.
    if (DropAttack(::HeldInHand::Left) || DropAttack(::HeldInHand::Right)) return;
    if (_comboTurnPanel && _comboTurnPanel->HasQueuedAbilities()) _comboTurnPanel->RemoveSelectedQueuedAbility();
}

// --- skip, flee, zoom ---

static bool CanPress(const Engine::Ref<Engine::Button>& button) { return !button || button->IsInteractable(); }

void BattleInputController::Skip() {
    if (!MayAct() || IsInputBlocked()) return;
    CacheBattleUI();
    // Skipping a combo turn means performing an empty queue, so it is refused while something is
    // queued.
    if (IsComboTurn()) {
        if (_comboTurnPanel && _comboTurnPanel->AllowSkip && !_comboTurnPanel->HasQueuedAbilities())
            _comboTurnPanel->PerformQueuedAbilities();
    } else if (_regularTurnPanel && CanPress(_regularTurnPanel->_skipButton)) _regularTurnPanel->SkipTurn();
}

void BattleInputController::Flee() {
    if (!MayAct() || IsInputBlocked()) return;
    CacheBattleUI();
    // A regular panel without a flee button still allows fleeing, because CanPress takes a missing
    // button as pressable.
    const bool isAllowed = IsComboTurn() ? _comboTurnPanel && _comboTurnPanel->AllowFlee && !_comboTurnPanel->HasQueuedAbilities()
                                         : _regularTurnPanel && CanPress(_regularTurnPanel->_fleeButton);
    // The regular panel carries out the flight in a combo turn too, so it must exist in both
    // cases.
    if (isAllowed && _regularTurnPanel) _regularTurnPanel->Flee();
}

// The pointer matters only without a gamepad; with one, the camera zooms wherever the pointer
// rests.
void BattleInputController::Zoom() {
    // Over the panels the wheel is meant for their lists.
    if (!_zoomAction || (!GameInput::IsUsingGamepad() && Engine::UiEvents::IsAnyPointerOver())) return;
    ::UI::SettingsView::ZoomCamera(*_zoomAction);
}

}
