// The two things that are held in a fight: weapon attacks, which charge with focus, and consumables, which tell what they do.
#include "engine/object/Time.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/character/Player.h"
#include "game/input/BattleInputController.h"
#include "game/input/GameInput.h"
#include "game/items/ConsumableType.h"

namespace ControllerSupport {

using ::Battles::BattleController;

static constexpr int LeastQueuedFocus = 20;  // what an uncharged attack of a combo costs

// Both hands share one path. A release also hands over its action, because ReleaseAttack asks it
// for a device.
void BattleInputController::OnLeftAttackStarted(Engine::InputAction&) { StartAttack(::HeldInHand::Left); }
void BattleInputController::OnLeftAttackCanceled(Engine::InputAction& action) { ReleaseAttack(::HeldInHand::Left, action); }
void BattleInputController::OnRightAttackStarted(Engine::InputAction&) { StartAttack(::HeldInHand::Right); }
void BattleInputController::OnRightAttackCanceled(Engine::InputAction& action) { ReleaseAttack(::HeldInHand::Right, action); }

// Reads the cached panels, so it gives an empty result until CacheBattleUI has found the view.
// Callers have to check for that.
BattleInputController::AttackPanel BattleInputController::AttackPanelOf(::HeldInHand hand) const {
    const auto of = [hand](const auto& panel) -> AttackPanel {
        return !panel ? AttackPanel() : hand == ::HeldInHand::Left ? panel->_leftHandAttackPanel : panel->_rightHandAttackPanel;
    };
    return IsComboTurn() ? of(_comboTurnPanel) : of(_regularTurnPanel);
}

// Begins a hold but attacks nothing yet; the release decides. A hand already held keeps its first
// start time. Category 1, the ability list, and an open consumable belt both keep weapons from
// starting.
void BattleInputController::StartAttack(::HeldInHand hand) {
    if (_selectedConsumableSlot != ::ItemSlotType::None || HoldOf(hand).IsHeld || !MayAct() || IsInputBlocked() ||
        GetCurrentCategoryIndex() == 1)
        return;
    // Has to come before AttackPanelOf, which looks only at cached panels.
    CacheBattleUI();
    const auto panel = AttackPanelOf(hand);
    if (!panel || !panel->_interactable) return;
    // Unscaled time, so the speed of the game doesn't change how fast an attack charges.
    // ShowCharge and ReleaseAttack measure against the same clock.
    HoldOf(hand) = {true, Engine::Time::UnscaledNow()};
}

void BattleInputController::ShowCharge(::HeldInHand hand) {
    const AttackHold& hold = HoldOf(hand);
    const auto panel = AttackPanelOf(hand);
    if (!hold.IsHeld || !panel) return;
    const auto heldTime = static_cast<float>(Engine::Time::UnscaledNow() - hold.Start);
    // Below the threshold the label is left alone, so a short tap shows no charge. The cost comes
    // from the same call that PerformAttack makes, so label and attack agree.
    if (heldTime >= _holdThreshold) panel->UpdateChargeLabel(panel->GetClampedFocusCostForHeldTime(heldTime, IsComboTurn()));
}

// Ends a hold and tells whether there was one. Only IsHeld is cleared: Start has to survive, since
// ReleaseAttack reads it afterwards.
bool BattleInputController::DropAttack(::HeldInHand hand) {
    if (!std::exchange(HoldOf(hand).IsHeld, false)) return false;
    if (const auto panel = AttackPanelOf(hand)) panel->ResetChargeLabel();
    return true;
}

void BattleInputController::ReleaseAttack(::HeldInHand hand, const Engine::InputAction& action) {
    // The hold and its label are cleared in either case, but a cancel whose action has no device
    // ends without an attack.
    if (!DropAttack(hand) || !action.Device()) return;
    const auto heldTime = static_cast<float>(Engine::Time::UnscaledNow() - HoldOf(hand).Start);
    // A belt opened or a popup shown during the hold stops the attack here.
    if (_selectedConsumableSlot == ::ItemSlotType::None && !IsInputBlocked()) PerformAttack(hand, heldTime);
}

void BattleInputController::PerformAttack(::HeldInHand hand, float heldTime) {
    if (!MayAct()) return;
    CacheBattleUI();
    const auto battle = BattleController::Instance;
    const auto panel = AttackPanelOf(hand);
    // A tap shorter than the threshold gives focus 0, the uncharged attack.
    const int focus = panel && heldTime >= _holdThreshold ? panel->GetClampedFocusCostForHeldTime(heldTime, IsComboTurn()) : 0;
    if (IsComboTurn()) {
        if (!panel || !panel->_interactable || !panel->Ability) return;
        // A focus of 35 costs 35 and charges 35. With 15, or exactly 20, the attack counts as
        // uncharged: it costs 20 and charges 0.
        const bool isCharged = focus > LeastQueuedFocus;
        _comboTurnPanel->QueueAbility(panel->Ability->GenerateAbilityData({.Source = battle->Player,
            .Target = battle->Opponent,
            .Hand = hand,
            .FocusCost = isCharged ? focus : LeastQueuedFocus,
            .ChargeFocus = isCharged ? focus : 0}));
        return;
    }
    // A regular turn commits to the attack at once, while a combo turn has only queued it above.
    battle->ChooseAttack(hand, focus);
}

// --- consumables: three slots above two ---

void BattleInputController::SetSelectedConsumableSlot(::ItemSlotType slot) {
    // Changing the slot through this method keeps the highlight in step with it.
    _selectedConsumableSlot = slot;
    RefreshConsumableHighlight();
}

void BattleInputController::OnToggleConsumables(Engine::InputAction&) {
    // The same conditions under which HandleConsumables would close the belt again on the next
    // frame.
    if (!IsRegularTurn() || !MayAct() || IsInputBlocked() || GetCurrentCategoryIndex() == 1) return;
    SetSelectedConsumableSlot(_selectedConsumableSlot == ::ItemSlotType::None ? ::ItemSlotType::Consumable1 : ::ItemSlotType::None);
}

void BattleInputController::RefreshConsumableHighlight() {
    CacheBattleUI();
    if (!_regularTurnPanel) return;
    if (_regularTurnPanel->_consumablePanelHighlight)
        _regularTurnPanel->_consumablePanelHighlight->SetActive(_selectedConsumableSlot != ::ItemSlotType::None);
    // Runs over all panels, so the slot that was left loses its mark as the new one gains it.
    for (const auto& panel : _regularTurnPanel->_consumablePanels) panel->SetSelected(panel->_itemSlotType == _selectedConsumableSlot);
}

Engine::Ref<::Battles::UI::BattlePlayerRegularConsumablePanel> BattleInputController::GetSelectedConsumablePanel() const {
    if (_regularTurnPanel)
        for (const auto& panel : _regularTurnPanel->_consumablePanels)
            if (panel->_itemSlotType == _selectedConsumableSlot) return panel;
    return {};
}

static ::ItemSlotType SlotAfter(::ItemSlotType slot, Engine::Vector2 direction) {
    using enum ::ItemSlotType;
    // The sideways step does arithmetic on the enum, so the five consumable slots must have
    // consecutive values.
    const int first = static_cast<int>(Consumable1), last = static_cast<int>(Consumable5), now = static_cast<int>(slot);
    // Sideways wins over up and down, and runs through both rows: right from the third slot leads
    // to the fourth, left from the first stays put.
    if (std::abs(direction.X) > 0.5f) return static_cast<::ItemSlotType>(std::clamp(now + (direction.X > 0 ? 1 : -1), first, last));
    if (std::abs(direction.Y) <= 0.5f) return slot;
    // Up leads from 4 to 1 and from 5 to 2. Down leads from 1 to 4, and from both 2 and 3 to 5, as
    // the lower row is shorter.
    if (direction.Y > 0) return slot == Consumable4 ? Consumable1 : slot == Consumable5 ? Consumable2 : slot;
    return slot == Consumable1 ? Consumable4 : slot == Consumable2 || slot == Consumable3 ? Consumable5 : slot;
}

// Returns true when the belt has taken this frame's input, and OnFrame then skips the rest of its
// controls.
bool BattleInputController::HandleConsumables() {
    if (_selectedConsumableSlot == ::ItemSlotType::None) {
        // Forgets a press that was begun in the belt, so that it can't be completed when the belt
        // opens again.
        _consumableSubmitHoldStart.reset();
        return false;
    }
    if (!IsRegularTurn() || !MayAct() || IsInputBlocked() || GetCurrentCategoryIndex() == 1) {
        SetSelectedConsumableSlot(::ItemSlotType::None);
        return false;
    }
    const auto input = GameInput::Instance;
    if (!input) return true;
    const double now = Engine::Time::UnscaledNow();
    Engine::Vector2 direction;
    // A press only notes the time. Whether it uses the item or describes it is settled by how long
    // it lasts.
    if (GameInput::WasSubmitted()) _consumableSubmitHoldStart = now;
    else if (_consumableSubmitHoldStart && input->SubmitAction()->IsHeld()) {
        if (now - *_consumableSubmitHoldStart < AbilityInfoHoldThreshold) return true;
        // Cleared before the description opens, so the later release finds no press and consumes
        // nothing.
        _consumableSubmitHoldStart.reset();
        if (const auto panel = GetSelectedConsumablePanel()) panel->OpenDescription();
    } else if (_consumableSubmitHoldStart) {
        _consumableSubmitHoldStart.reset();
        const auto panel = GetSelectedConsumablePanel();
        // Reached on a release before the threshold. An empty or disabled slot uses nothing and
        // leaves the belt open.
        if (!input->SubmitAction()->Device() || !panel || panel->ConsumableType == ::ConsumableType::None || !panel->_interactable)
            return true;
        panel->Consume();
        SetSelectedConsumableSlot(::ItemSlotType::None);
    } else if (GameInput::WasCancelled()) SetSelectedConsumableSlot(::ItemSlotType::None);
    else if (input->TryGetNavigationDirection(direction)) SetSelectedConsumableSlot(SlotAfter(_selectedConsumableSlot, direction));
    return true;
}

}
