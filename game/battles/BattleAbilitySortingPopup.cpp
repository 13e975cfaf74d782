/*
 * Shows the player's abilities in their current order and lets him change it. Picking a mode,
 * resetting the usage counts or dropping one ability on another writes to the save, then refreshes
 * the entries, then dispatches OnAbilitySortingChanged, so listeners find the new order in place.
 * A drag starts at an entry, passes through the popup to the proxy, and comes back to the popup
 * with the entry it was dropped on. With a gamepad, OnFrame steers the dropdown and the reset
 * button instead.
 */
#include "game/battles/BattleAbilitySortingPopup.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/util/FloatExtensions.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT(Battles::UI::BattleAbilitySortingEntry, Battles::UI::HoldableButton)
    FIELD(_focusLabel)
    FIELD(_icon)
END
REFLECT(Battles::UI::BattleAbilitySortingDragProxy, Engine::Component)
    FIELD(_abilityIcon)
END
REFLECT(Battles::UI::BattleAbilitySortingPopup, Engine::Component)
    FIELD(_sortingDropdown)
    FIELD(_resetUsageButton)
    FIELD(_sortingEntries)
    FIELD(_entriesCanvasGroup)
    FIELD(_dragProxy)
    FIELD(_noAbilitiesText)
    OPERATION(ResetUsage)
    OPERATION(Close)
END

namespace Battles::UI {

using ::ControllerSupport::GameInput;
using ::Core::Signals::OnAbilitySortingChanged, ::Core::Signals::Signals;

static SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

// --- one ability ---

void BattleAbilitySortingEntry::LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability) {
    Ability = std::move(ability);
    // An empty place is switched off as a whole, and that is what lets the drag code treat an
    // active entry as one that has an ability.
    Owner().SetActive(static_cast<bool>(Ability));
    if (!Ability) return;
    _focusLabel->SetText(std::to_string(Ability->GetFocusCost(Fighter())));
    _icon->SetPicture(Ability->Icon());
}

void BattleAbilitySortingEntry::OnHeld() { Explain(BattlePlayerComboAbilityPanel::GetDescription(*Ability)); }
// The entry doesn't drag by itself; the popup above it decides whether the present mode allows it.
void BattleAbilitySortingEntry::OnMovedAway() { Owner().FindAbove<BattleAbilitySortingPopup>()->StartDragging(*this); }

// --- dragging ---

void BattleAbilitySortingDragProxy::StartDrag(::Skills::SkillID skill, const Engine::Asset<Engine::Sprite>& icon) {
    _skillID = skill;
    _abilityIcon->SetPicture(icon);
    // Moved before it is shown, so it doesn't appear for a moment where the last drag ended.
    Owner().SetPosition(GameInput::MousePosition());
    Owner().SetActive(true);
}

// Finds the entry with the largest overlap. Overlaps of 0, 300 and 120 give the second; without
// any overlap the result is null, because an area must exceed the starting 0. Of two nearly equal
// areas the earlier entry keeps its place.
Engine::Ref<BattleAbilitySortingEntry> BattleAbilitySortingDragProxy::Receiver() const {
    const Engine::Rect own = Get<Engine::RectTransform>()->WorldBounds();
    Engine::Ref<BattleAbilitySortingEntry> best;
    float most = 0;
    for (const auto& entry : Owner().FindAbove<BattleAbilitySortingPopup>()->Entries()) {
        // Empty places are inactive and can't receive anything.
        if (!entry->Owner().IsActive()) continue;
        const float area = ::Util::ExtensionMethods::RectExtensions::OverlapArea(entry->Get<Engine::RectTransform>()->WorldBounds(), own);
        if (!::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(area, most)) continue;
        most = area;
        best = entry;
    }
    return best;
}

void BattleAbilitySortingDragProxy::OnFrame() {
    Owner().SetPosition(GameInput::MousePosition());
    // Fades the icon while letting go here would change nothing.
    _abilityIcon->SetAlpha(Receiver() ? 1 : 0.3f);
    // The release is noticed by asking each frame, after the position was updated, so the drop
    // counts where the pointer is now.
    if (!GameInput::OnTapOrClickHeld()) StopDrag();
}

void BattleAbilitySortingDragProxy::StopDrag() {
    // Looked up while the proxy is still active and in place; it is hidden before the popup
    // reacts.
    const auto receiver = Receiver();
    Owner().SetActive(false);
    if (receiver) Owner().FindAbove<BattleAbilitySortingPopup>()->OnDropped(_skillID, *receiver);
}

// --- the order ---

void BattleAbilitySortingPopup::OnStarted() {
    Component::OnStarted();
    _sortingDropdown->OnValueChanged = {this, &BattleAbilitySortingPopup::OnDropdownValueChanged};
}

void BattleAbilitySortingPopup::OnEnabled() {
    Component::OnEnabled();
    SetupDropdown();
    UpdateAbilities();
}

void BattleAbilitySortingPopup::OnDisabled() {
    _cursor.Leave();
    _sortingDropdown->Close();
    // Closing the popup in the middle of a drag hides the proxy without StopDrag, so nothing is
    // swapped.
    _dragProxy->Owner().SetActive(false);
    Component::OnDisabled();
}

void BattleAbilitySortingPopup::Close() { Owner().SetActive(false); }

// Each time, since the language may be another one.
void BattleAbilitySortingPopup::SetupDropdown() {
    // Cleared first, or each opening would add the four options again. They must be added in the
    // enum's order, since OnDropdownValueChanged casts the chosen index straight to the enum.
    _sortingDropdown->RemoveAllDropdownOptions();
    for (const auto sorting :
        {BattleAbilitySorting::Focus, BattleAbilitySorting::Alphabetical, BattleAbilitySorting::Usage, BattleAbilitySorting::Custom})
        _sortingDropdown->AddDropdownOption(BattleAbilitySortingExtensions::GetLocalizedName(sorting));
    // Set quietly: showing the saved mode is not a change and shouldn't write the save or dispatch
    // the signal.
    _sortingDropdown->SetValueWithoutNotify(static_cast<int>(Save().battleAbilitySorting));
}

void BattleAbilitySortingPopup::UpdateAbilities() {
    const auto abilities = BattleAbilitySortingExtensions::GetSortedAbilities(::Character::Player::Current());
    // Goes through the places, not the abilities: with 12 places and 9 abilities the last 3 are
    // emptied and hidden. Abilities beyond the last place are not shown.
    for (std::size_t i = 0; i < _sortingEntries.size(); ++i)
        _sortingEntries[i]->LoadAbility(i < abilities.size() ? abilities[i] : Engine::Asset<::Skills::Abilities::Ability>());
    _resetUsageButton->SetInteractable(Save().battleAbilitySorting == BattleAbilitySorting::Usage);
    _noAbilitiesText->SetActive(abilities.empty());
    // Dimmed in the modes where StartDragging refuses, as a hint that the entries can't be moved.
    _entriesCanvasGroup->SetAlpha(Save().battleAbilitySorting == BattleAbilitySorting::Custom ? 1 : 0.7f);
}

void BattleAbilitySortingPopup::OnDropdownValueChanged(int value) {
    Save().battleAbilitySorting = static_cast<BattleAbilitySorting>(value);
    UpdateAbilities();
    Signals::Get<OnAbilitySortingChanged>().Dispatch();
}

void BattleAbilitySortingPopup::ResetUsage() {
    Save().battleAbilityUsageCount->Clear();
    UpdateAbilities();
    Signals::Get<OnAbilitySortingChanged>().Dispatch();
}

void BattleAbilitySortingPopup::StartDragging(const BattleAbilitySortingEntry& entry) {
    if (entry.Ability && Save().battleAbilitySorting == BattleAbilitySorting::Custom)
        _dragProxy->StartDrag(entry.Ability->SkillID(), entry.Ability->Icon());
}

void BattleAbilitySortingPopup::OnDropped(::Skills::SkillID skill, const BattleAbilitySortingEntry& droppedOn) {
    // Starts from the complete sorted list rather than the saved order, so abilities not yet in
    // that order are saved along with the rest.
    std::vector<::Skills::SkillID> order;
    for (const auto& ability : BattleAbilitySortingExtensions::GetSortedAbilities(::Character::Player::Current()))
        order.push_back(ability->SkillID());
    // Reading droppedOn.Ability relies on Receiver, which passes over inactive and therefore empty
    // entries.
    const auto from = std::find(order.begin(), order.end(), skill),
               to = std::find(order.begin(), order.end(), droppedOn.Ability->SkillID());
    if (from == order.end() || to == order.end()) return;
    // The two change places and the others stay: in A, B, C, D, dropping A on C gives C, B, A, D.
    std::iter_swap(from, to);
    *Save().battleAbilityCustomOrder = std::move(order);
    UpdateAbilities();
    Signals::Get<OnAbilitySortingChanged>().Dispatch();
}

// --- with a gamepad ---

void BattleAbilitySortingPopup::OnFrame() {
    if (!GameInput::Hears(*this)) return;
    if (GameInput::WasCancelled()) {
        ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
        // Cancelling goes one step back at a time: an open dropdown closes first, and the next
        // press closes the popup.
        return _sortingDropdown->IsOpen() ? _sortingDropdown->Close() : Close();
    }
    if (!GameInput::IsUsingGamepad()) return _cursor.Leave();
    // Cleared each frame while a gamepad is used, since _cursor and _dropdownHighlightIndex keep
    // track of the place instead.
    Engine::UiEvents::Select(nullptr);
    // Marks one option and unmarks the others, and remembers the index for the next step and for
    // submitting.
    const auto highlight = [this](int index) {
        for (int i = 0; i < _sortingDropdown->OptionCount(); ++i) _sortingDropdown->GetOption(i)->SetHighlighted(i == index);
        _dropdownHighlightIndex = index;
    };
    if (_sortingDropdown->IsOpen()) {
        // Up lowers the index, since the first option has index 0. It stops at either end without
        // wrapping, and tilts of half or less are ignored.
        if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.Y) > 0.5f)
            highlight(std::clamp(_dropdownHighlightIndex + (direction.Y > 0 ? -1 : 1), 0, _sortingDropdown->OptionCount() - 1));
        if (!GameInput::WasSubmitted()) return;
        _sortingDropdown->SetValue(_dropdownHighlightIndex);
        _sortingDropdown->Close();
        // While the list is open the cursor behind it must not move.
        return;
    }
    const Engine::Ref<Engine::Object> list = &_sortingDropdown->Owner(), reset = &_resetUsageButton->Owner();
    const auto choice = _cursor.Navigate<Engine::Object>({list, reset});
    if (!choice) return;
    if (choice == reset) return ::Util::ExtensionMethods::InteractableExtensionMethods::Click(_resetUsageButton);
    _sortingDropdown->Open();
    // Begins at the option in force, so submitting at once keeps the present mode.
    highlight(_sortingDropdown->SelectedIndex());
}

}
