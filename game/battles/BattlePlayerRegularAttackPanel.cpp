/*
 * Makes an attack button out of the weapon in one hand, or the bare fist, with a charge that grows
 * while it is held down. Pressing starts a routine that updates the damage label and the reserved
 * focus each frame; releasing stops it and works out the charge from the time held. In a combo
 * turn the attack joins the queue of the panel above, otherwise it goes straight to the fight.
 */
#include "game/battles/BattlePlayerRegularAttackPanel.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/routine/Routine.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/ui/menus/InventoryItem.h"
#include "game/util/Formulas.h"

REFLECT(Battles::UI::BattlePlayerRegularAttackPanel, Battles::UI::HoldableButton)
    FIELD(_inventoryItem)
    FIELD(_fist)
    FIELD(_label)
    FIELD(_damageTypeIcon)
    FIELD(_mechanicIcon)
    FIELD(_hand)
    FIELD(_isComboVersion)
    FIELD(_focusCost)
END

namespace Battles::UI {

using ::Localization::LocalizationHelper;
using ::Skills::Abilities::RegularWeaponAttackAbility;
using ::Util::Formulas;

// --- what it shows ---

void BattlePlayerRegularAttackPanel::SetItem(Engine::Shared<PersistentItem> item) {
    _item = std::move(item);
    // No item means the fist: its picture is shown, and its damage type is asked from the fighter
    // instead of an item.
    Ability = RegularWeaponAttackAbility::GetProperAbilityBasedOnPersistentItem(_item);
    if (_inventoryItem) _inventoryItem->SetItem(_item, Fighter()->Gender, {}, false, {});
    if (_fist) _fist->SetActive(!_item);
    SetLabel(0);
    ShowIcons();
}

void BattlePlayerRegularAttackPanel::ShowIcons() {
    const auto show = [](const Engine::Ref<Engine::Image>& icon, const Engine::Asset<Engine::Sprite>& sprite) {
        // An icon may be left out of the layout; one that is there but has no sprite to show is
        // hidden.
        if (!icon) return;
        icon->SetPicture(sprite);
        icon->Owner().SetActive(static_cast<bool>(sprite));
    };
    show(_damageTypeIcon, DamageTypeExtensions::GetSprite(_item ? _item->GetDamageType() : Fighter()->GetFistDamageType()));
    const auto mechanic = _item ? HandHeldTypeExtensions::GetMechanicType(_item->item->GetHandHeldType()) : ::HandHeldMechanicType::None;
    show(_mechanicIcon,
        mechanic == ::HandHeldMechanicType::None ? Engine::Asset<Engine::Sprite>() : HandHeldMechanicTypeExtensions::GetSprite(mechanic));
}

// The damage is worked out twice, bare and after the opponent's armour and resistances. The second
// is what the label shows, and the comparison decides on an arrow.
void BattlePlayerRegularAttackPanel::SetLabel(int chargeFocus) {
    const auto fight = BattleController::Instance;
    const auto raw = RegularWeaponAttackAbility::GetDamageRange(Fighter(), _item, chargeFocus, _isComboVersion ? LeastComboFocus : 0, 1);
    const auto shown = Formulas::GetDamageRangeWithArmorAndResistances(
        fight->Player, fight->Opponent, raw, _item ? _item->GetDamageType() : Fighter()->GetFistDamageType(), false, true, true);
    // The sums of both ends are compared: 10 to 20 that becomes 8 to 16 gives 24 / 30 = 0.8 and an
    // arrow down. From 0.9 to 1.05 there is none. A bare damage of zero counts as unchanged, which
    // avoids dividing by it.
    const float before = static_cast<float>(raw.first + raw.second),
                ratio = before > 0 ? static_cast<float>(shown.first + shown.second) / before : 1;
    const std::string arrow = ratio < 0.9f ? "<sprite=\"ArrowDown2\" index=0>" : ratio > 1.05f ? "<sprite=\"ArrowUp2\" index=0>" : "";
    const std::string range = ::Util::HelperMethods::GetRangeString(shown);
    const bool isCharged = chargeFocus > 0 && !_isComboVersion;
    // The key and the arguments below have to be chosen alike: a charged attack with an arrow
    // passes range, arrow and focus, one without an arrow only range and focus.
    const std::string key =
        std::string("Battle/Panel/RegularAttack") + (isCharged ? "Charged" : "") + "Damage" + (arrow.empty() ? "" : "Effectiveness");
    if (_label)
        _label->SetText(!isCharged ? LocalizationHelper::GetLocalizedString(key, range, arrow)
                : arrow.empty()    ? LocalizationHelper::GetLocalizedString(key, range, chargeFocus)
                                   : LocalizationHelper::GetLocalizedString(key, range, arrow, chargeFocus));
    // The combo version shows its least cost even without a charge.
    if (_isComboVersion && _focusCost) _focusCost->SetText(std::to_string(std::max(chargeFocus, LeastComboFocus)));
}

void BattlePlayerRegularAttackPanel::UpdateInteractable(std::optional<bool> overrideInteractable) {
    // A given value replaces the check entirely. Otherwise there must be an ability, and in a
    // combo turn it must be usable at the least combo cost.
    SetInteractable(overrideInteractable.value_or(Ability && Ability->CanUseAbility(Fighter(), _isComboVersion ? LeastComboFocus : 0)));
}

// --- charging ---

int BattlePlayerRegularAttackPanel::QueuedFocus() const {
    const auto panel = _isComboVersion ? Owner().FindAbove<BattlePlayerComboTurnPanel>() : Engine::Ref<BattlePlayerComboTurnPanel>();
    // Outside a combo turn, or without a panel above, nothing is queued.
    return panel ? panel->GetTotalQueuedFocus() : 0;
}

int BattlePlayerRegularAttackPanel::GetClampedFocusCostForHeldTime(float seconds, bool isComboTurn) const {
    // Focus promised to the queue can't be charged again: with 10 focus and 6 queued, a hold worth
    // 7 is cut to 4.
    const int free = Fighter()->Focus() - (isComboTurn ? QueuedFocus() : 0);
    return std::min(Formulas::GetFocusCostForRegularAttackHoldTime(seconds, isComboTurn), free);
}

void BattlePlayerRegularAttackPanel::UpdateChargeLabel(int focus) {
    SetLabel(focus);
    // The reserve covers the queue as well as this charge, so the queued part doesn't drop out
    // while the button is held.
    Fighter()->SetCharacterStat(::Character::CharacterStat::ReservedFocus, static_cast<float>(focus + QueuedFocus()));
}

float BattlePlayerRegularAttackPanel::HeldTime() const { return static_cast<float>(Engine::Time::UnscaledNow() - _pressTime); }

Engine::Routine BattlePlayerRegularAttackPanel::ChargeRoutine() {
    // The loop has no end of its own; a release, a new press or switching off the button stops it.
    while (true) {
        if (HeldTime() > HoldThreshold()) UpdateChargeLabel(GetClampedFocusCostForHeldTime(HeldTime(), _isComboVersion));
        co_await Engine::NextFrame();
    }
}

void BattlePlayerRegularAttackPanel::OnPointerDown(const Engine::PointerEvent& event) {
    // A button that can't be used leaves the press to the base class; a usable one charges
    // instead.
    if (!Interactable()) return HoldableButton::OnPointerDown(event);
    OnPointerEnter(event);
    if (HasChosen()) return;
    _pressTime = Engine::Time::UnscaledNow();
    _chargeRoutine.Stop();
    _chargeRoutine = StartRoutine(ChargeRoutine());
}

void BattlePlayerRegularAttackPanel::OnHeld() {
    if (Ability) Explain(BattlePlayerComboAbilityPanel::GetDescription(*Ability));
}

void BattlePlayerRegularAttackPanel::OnPointerUp(const Engine::PointerEvent& event) {
    HoldableButton::OnPointerUp(event);
    // The running routine is the sign that the press began here, so it has to be read before the
    // routine is stopped.
    const bool wasPressed = _chargeRoutine.IsRunning();
    _chargeRoutine.Stop();
    if (!wasPressed || !Interactable() || HasChosen()) return;
    // Sliding off the button before letting go calls the attack off.
    if (!IsPointerWithin()) return ResetChargeLabel();
    const float held = HeldTime();
    if (_isComboVersion) {
        ResetChargeLabel();
        return QueueAttack(held);
    }
    ::Util::Analytics::LogToCrashlytics("BattlePlayerRegularAttackPanel: Performing or taking turn in active pvp match.");
    // A hold shorter than the threshold is a plain attack with no charge; a longer one spends what
    // the hold is worth, up to the focus the player has.
    BattleController::Instance->ChooseAttack(_hand, held < HoldThreshold() ? 0 : GetClampedFocusCostForHeldTime(held, false));
}

void BattlePlayerRegularAttackPanel::OnDisabled() {
    // If the button is switched off during a press, a later release finds no running routine and
    // does nothing.
    _chargeRoutine.Stop();
    HoldableButton::OnDisabled();
}

void BattlePlayerRegularAttackPanel::QueueAttack(float timeHeld) {
    const int charge = timeHeld >= HoldThreshold() ? GetClampedFocusCostForHeldTime(timeHeld, true) : 0;
    // A combo attack costs at least LeastComboFocus, and only a charge above it counts as one. If
    // that were 2, a charge of 1 would cost 2 and pass on no charge, while a charge of 5 would
    // cost 5 and pass on 5.
    const int cost = std::max(charge, LeastComboFocus);
    // Only this attack's own cost is checked here; QueueAbility checks it again together with the
    // rest of the queue.
    if (!_isComboVersion || !Ability || Fighter()->Focus() < cost) return;
    Owner().FindAbove<BattlePlayerComboTurnPanel>()->QueueAbility(
        Ability->GenerateAbilityData({.Source = BattleController::Instance->Player,
            .Target = BattleController::Instance->Opponent,
            .Hand = _hand,
            .FocusCost = cost,
            .ChargeFocus = charge > LeastComboFocus ? charge : 0}));
}

}
