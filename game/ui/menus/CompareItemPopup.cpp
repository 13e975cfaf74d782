/*
 * Shows an item alone, beside what is worn in the same slot, or in a row with others. InspectItem
 * decides between the first two: it either calls Inspect or picks a slot and goes on to
 * CompareItems, which remembers its arguments so that ChooseSlot can repeat the comparison with
 * another slot. _offeredSlots drives both the slot buttons and the tab keys, and
 * _currentComparisonSlot is what other screens ask for through GetCurrentComparisonSlot. The cards
 * themselves write the texts and report the actions; this class only arranges them.
 */
#include "game/ui/menus/CompareItemPopup.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

REFLECT(UI::CompareItemPopup, ControllerSupport::PriorityComponent)
    FIELD(_leftEntry)
    FIELD(_rightEntry)
    FIELD(_leftEmptyEntry)
    FIELD(_leftPlace)
    FIELD(_rightPlace)
    FIELD(_comparisonButtons)
    FIELD(_pair)
    FIELD(_list)
    FIELD(_listParent)
    FIELD(_listEntry)
    FIELD(_arrowsRoot)
    OPERATION(Close)
    OPERATION(ChooseSlot)
    OPERATION(LeftArrowClicked)
    OPERATION(RightArrowClicked)
END

namespace UI {

using ::Character::Player;
using ::Util::ExtensionMethods::InputExtensions;
using ControllerSupport::GameInput;
using Tutorials::TutorialBase;
using Tutorials::TutorialID::EquipStep2;
using Tutorials::TutorialID::EquipStep3;
using enum ItemSlotType;

// 0x84 is 132, so each channel comes to about 0.518: a middle grey for the caption of the slot
// that is already shown.
static constexpr Engine::Color CurrentSlotColor{0x84 / 255.0f, 0x84 / 255.0f, 0x84 / 255.0f, 1};

// Relics carry an equipment type too, so the item type is tested as well. Without that, a relic of
// the hand-held kind would be offered the two hands like a weapon.
static bool IsKind(const PersistentItem& item, EquipmentType kind) {
    return item.item->ItemType == ItemType::Equipment && item.item->GetEquipmentType() == kind;
}

// Worn by the player himself. What others wear is compared like any other thing.
static bool IsWornBy(const Engine::Ref<Player>& player, const CompareItemPopup::OwnedItem& item) {
    const auto owns = [&item](const auto& items) { return std::ranges::find(items, item) != items.end(); };
    // The slot is tested first, which spares both searches for an item that nobody wears. Without
    // a player the answer is no.
    return item->equippedInSlot != None && player && (owns(player->Inventory) || owns(player->Relics));
}

void CompareItemPopup::InspectItem(
    const OwnedItem& item, Engine::Ref<Player> player, CompareEntryContext context, OnAction callback, bool allowComparison) {
    ItemSlotType slot = item->GetPrimarySlotType();
    // Inspect doesn't take these two as parameters but reads them from the members, so they have
    // to be set before it is called.
    _character = player;
    _callback = callback;
    // The card stands alone in three cases: the caller wants no comparison, the item fits no slot,
    // or the player wears it already and it would be compared with itself.
    if (!allowComparison || slot == None || IsWornBy(player, item)) return Inspect(item, context);
    // The primary slot is only the default for a weapon. A hand that holds the same type replaces
    // it, and since the right hand is looked at last, it wins when both match.
    if (IsKind(*item, EquipmentType::HandHeld)) {
        // Swords with swords.
        for (const ItemSlotType hand : {HandHeldLeft, HandHeldRight})
            if (const auto held = player->GetInventoryItemInSlot(hand);
                held && held->item->GetHandHeldType() == item->item->GetHandHeldType())
                slot = hand;
        // The tutorial steps come after the search, so they overrule it: step 2 fixes the right
        // hand, step 3 the left.
        if (TutorialBase::IsShowingAny({EquipStep2})) slot = HandHeldRight;
        if (TutorialBase::IsShowingAny({EquipStep3})) slot = HandHeldLeft;
    }
    CompareItems(slot, player, item, player, context, callback);
}

static bool IsShownInMiddle(CompareEntryContext context) {
    using enum CompareEntryContext;
    return context == LootBag || context == LootBagTaken || context == GenericInspectCenter || context == DungeonRollLoot ||
        context == DungeonRollLootEquipOnly;
}

void CompareItemPopup::Inspect(const OwnedItem& item, CompareEntryContext context) {
    // With no slot and nothing offered, GetCurrentComparisonSlot answers None and ShowSlotButtons
    // switches off the buttons an earlier comparison may have left on.
    _currentComparisonSlot = None;
    _offeredSlots.clear();
    ShowSlotButtons();
    ShowLayout(false);
    // What he wears lies on the left, as in a comparison, and what he finds in the middle.
    const bool isLeft = IsWornBy(Player::Current(), item) || context == CompareEntryContext::StorageInventory;
    const bool isInMiddle = IsShownInMiddle(context);
    // Outside the middle contexts both places stay on, so a lone card keeps its side. In the
    // middle only the place with the card remains: an unworn item from a LootBag is a right card,
    // so the left place goes off.
    _leftPlace->SetActive(!isInMiddle || isLeft);
    _rightPlace->SetActive(!isInMiddle || !isLeft);
    _leftEmptyEntry->SetActive(false);
    _leftEntry->Owner().SetActive(isLeft);
    _rightEntry->Owner().SetActive(!isLeft);
    const auto card = isLeft ? _leftEntry : _rightEntry;
    Owner().SetActive(true);
    card->InspectItem(item, _character, context, _callback);
    item->HasBeenSeen = true;
}

void CompareItemPopup::CompareItems(ItemSlotType slot, Engine::Ref<::Character::Character> wearer, const OwnedItem& item,
    Engine::Ref<::Character::Character> character, CompareEntryContext context, OnAction callback) {
    _currentComparisonSlot = slot;
    _wearer = wearer;
    _item = item;
    _character = character;
    _context = context;
    _callback = callback;
    // Slots are offered only for rings and hand-held items, and not during the two tutorial steps.
    // With an empty list the buttons are hidden and OnFrame ignores the tab keys, so the
    // tutorial's hand can't be changed.
    _offeredSlots.clear();
    if (!TutorialBase::IsShowingAny({EquipStep2, EquipStep3})) {
        if (IsKind(*item, EquipmentType::Ring)) _offeredSlots = {Finger1, Finger2, Finger3, Finger4};
        if (IsKind(*item, EquipmentType::HandHeld)) _offeredSlots = {HandHeldRight, HandHeldLeft};
    }
    ShowSlotButtons();
    ShowLayout(false);

    // Only a Player can be asked what lies in a slot. For another wearer the cast gives nothing,
    // worn stays empty and the empty place is shown.
    const auto player = Engine::RefCast<Player>(wearer);
    const OwnedItem worn = player ? player->GetInventoryItemInSlot(slot) : OwnedItem();
    _leftPlace->SetActive(true);
    _rightPlace->SetActive(true);
    _leftEntry->Owner().SetActive(static_cast<bool>(worn));
    _leftEmptyEntry->SetActive(!worn);
    Owner().SetActive(true);
    if (worn) {
        // Gets no callback, for in this context the card offers no actions and is only there to be
        // read.
        _leftEntry->InspectItem(worn, wearer, CompareEntryContext::ComparisonEquipped, {});
        worn->HasBeenSeen = true;
    }
    _rightEntry->Owner().SetActive(true);
    // What is worn and who wears it go along, so that this card can write the difference behind
    // each number.
    _rightEntry->InspectItem(item, character, context, callback, worn, wearer);
    item->HasBeenSeen = true;
}

void CompareItemPopup::InspectItems(
    const std::vector<OwnedItem>& items, Engine::Ref<Player> player, CompareEntryContext context, OnAction callback) {
    _currentComparisonSlot = None;
    _offeredSlots.clear();
    ShowSlotButtons();
    ShowLayout(true);
    _listParent->DestroyChildren();
    Owner().SetActive(true);
    for (const OwnedItem& item : items) {
        Engine::Instantiate(_listEntry, _listParent)->Get<CompareItemPopupEntry>()->InspectItem(item, player, context, callback);
        item->HasBeenSeen = true;
    }
    // The layout is rebuilt before the scroll position is set, so that the position applies to the
    // new cards and not to the row as it was.
    Engine::Layout::RebuildNow(*_list->Get<Engine::RectTransform>());
    _list->Get<Engine::ScrollView>()->SetHorizontalPosition(0);
}

void CompareItemPopup::ShowLayout(bool isList) {
    _pair->SetActive(!isList);
    _list->SetActive(isList);
}

// --- stepping through a choice ---

void CompareItemPopup::UseComparisonArrows(OnArrow onLeftArrowClicked, OnArrow onRightArrowClicked) {
    _onLeftArrowClicked = std::move(onLeftArrowClicked);
    _onRightArrowClicked = std::move(onRightArrowClicked);
    _arrowsRoot->SetActive(true);
}

// The handler refers to one of the two members, which UseComparisonArrows and Close both
// overwrite. Calling the member directly could destroy it while it runs.
void CompareItemPopup::ArrowClicked(const OnArrow& handler) {
    const OnArrow kept = handler;  // it may open the next item, with arrows of its own
    if (kept) kept(_rightEntry->PersistentItem());
}

// --- which hand, which finger ---

void CompareItemPopup::ShowSlotButtons() {
    // The button's index is also the index of its slot. With two hands offered, buttons 0 and 1
    // show right and left, and any further ones go off.
    for (std::size_t i = 0; i < _comparisonButtons.size(); ++i) {
        _comparisonButtons[i]->SetActive(i < _offeredSlots.size());
        if (i >= _offeredSlots.size()) continue;
        const bool isCurrent = _offeredSlots[i] == _currentComparisonSlot;
        // The slot on view can't be chosen again.
        _comparisonButtons[i]->Get<Engine::Button>()->SetInteractable(!isCurrent);
        _comparisonButtons[i]->ChildByName("Selected")->SetActive(isCurrent);
        // A gamepad's buttons go to and fro: they stand at the first and the last.
        if (const auto key = _comparisonButtons[i]->ChildByName("Key")) key->SetActive(i == 0 || i + 1 == _offeredSlots.size());
        const auto caption = _comparisonButtons[i]->FindBelow<Engine::UiText>(true);
        caption->SetText(ItemSlotTypeExtensions::GetItemSlotTypeComparisonName(_offeredSlots[i]));
        caption->SetColor(isCurrent ? CurrentSlotColor : Engine::Color::White);
    }
}

void CompareItemPopup::ChooseSlot(int button) {
    // A button beyond the offered slots does nothing. The slot is passed by value, so it survives
    // when CompareItems clears _offeredSlots.
    if (button >= 0 && button < static_cast<int>(_offeredSlots.size()))
        CompareItems(_offeredSlots[static_cast<std::size_t>(button)], _wearer, _item, _character, _context, _callback);
}

void CompareItemPopup::Close() {
    // The arrows last until here: another slot chosen through ChooseSlot keeps them, while the
    // next item starts without, until UseComparisonArrows is called again.
    _onLeftArrowClicked = _onRightArrowClicked = {};
    _arrowsRoot->SetActive(false);
    Owner().SetActive(false);
}

ItemSlotType CompareItemPopup::GetCurrentComparisonSlot() {
    const auto interface = ::UIManager::Current();
    const auto popup = interface ? interface->CompareItemPopup : Engine::Ref<CompareItemPopup>();
    // Close leaves _currentComparisonSlot as it was, so a hidden popup still holds an old slot.
    // The test for being active keeps that from being taken for a current one.
    return popup && popup->Owner().IsActiveInHierarchy() ? popup->_currentComparisonSlot : None;
}

bool CompareItemPopup::IsInSubMenu() const {
    return std::ranges::any_of(Owner().FindAllBelow<CompareItemPopupEntry>(), [](const auto& card) { return card->IsInSubMenu(); });
}

void CompareItemPopup::OnFrame() {
    if (!HasInput() || IsInSubMenu()) return;  // the card closes its group first
    if (GameInput::WasCancelled()) {
        // Consumed before closing, so that the same press isn't read once more by whoever looks at
        // it after this popup.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return Close();
    }
    if (_arrowsRoot->IsActive() && GameInput::IsUsingGamepad()) {
        if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) return LeftArrowClicked();
        if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) return RightArrowClicked();
    }
    const int count = static_cast<int>(_offeredSlots.size());
    const int step = InputExtensions::Triggered(GameInput::Instance->TabLeftAction()) ? -1
        : InputExtensions::Triggered(GameInput::Instance->TabRightAction())           ? 1
                                                                                      : 0;
    if (count == 0 || step == 0) return;
    const auto current = std::find(_offeredSlots.begin(), _offeredSlots.end(), _currentComparisonSlot) - _offeredSlots.begin();
    // Adding count keeps the sum from going negative, since % would then give a negative rest.
    // With four fingers, from index 0 one step left is (0 - 1 + 4) % 4 = 3, and from 3 one step
    // right is (3 + 1 + 4) % 4 = 0.
    ChooseSlot((static_cast<int>(current) + step + count) % count);
}

}
