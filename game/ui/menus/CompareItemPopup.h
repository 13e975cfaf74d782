#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/menus/CompareEntryContext.h"

#include <vector>

class PersistentItem;
enum class ItemSlotType;
namespace Character {
class Character;
class Player;
}
namespace Engine {
class Template;
}

namespace UI {

class CompareItemPopupEntry;

// Shows the card of an item above the screen that asks for it, beside the card of what the player wears in its place. For rings
// and weapons he chooses which finger or hand to look at; who then equips the item asks for that slot.
class CompareItemPopup : public ControllerSupport::PriorityComponent {
public:
    using OwnedItem = Engine::Shared<PersistentItem>;
    using OnAction = Engine::Callback<void(CompareItemPopupEntryAction, OwnedItem)>;

    void InspectItem(const OwnedItem& item, Engine::Ref<::Character::Player> player, CompareEntryContext context, OnAction callback,
        bool allowComparison);
    void CompareItems(ItemSlotType slot, Engine::Ref<::Character::Character> wearer, const OwnedItem& item,
        Engine::Ref<::Character::Character> character, CompareEntryContext context, OnAction callback);
    // Many cards side by side.
    void InspectItems(
        const std::vector<OwnedItem>& items, Engine::Ref<::Character::Player> player, CompareEntryContext context, OnAction callback);
    // After InspectItem: arrows beside the cards, for who steps through a choice of items. They get the item that is shown.
    using OnArrow = Engine::Callback<void(OwnedItem)>;
    void UseComparisonArrows(OnArrow onLeftArrowClicked, OnArrow onRightArrowClicked);
    void LeftArrowClicked() { ArrowClicked(_onLeftArrowClicked); }
    void RightArrowClicked() { ArrowClicked(_onRightArrowClicked); }
    void Close();

    // None when nothing is compared, or the popup isn't shown.
    static ItemSlotType GetCurrentComparisonSlot();
    // For the buttons, from the first to the last offered slot.
    void ChooseSlot(int button);

protected:
    void OnFrame() override;

private:
    void Inspect(const OwnedItem& item, CompareEntryContext context);
    void ShowSlotButtons();
    void ShowLayout(bool isList);
    void ArrowClicked(const OnArrow& handler);
    bool IsInSubMenu() const;

    Engine::Ref<CompareItemPopupEntry> _leftEntry, _rightEntry;
    Engine::Ref<Engine::Object> _leftEmptyEntry;  // he wears nothing there
    Engine::Ref<Engine::Object> _leftPlace, _rightPlace;
    std::vector<Engine::Ref<Engine::Object>> _comparisonButtons;
    Engine::Ref<Engine::Object> _pair, _list, _listParent;  // the two cards, or as many as there are
    Engine::Asset<Engine::Template> _listEntry;
    Engine::Ref<Engine::Object> _arrowsRoot;

    OnArrow _onLeftArrowClicked, _onRightArrowClicked;
    ItemSlotType _currentComparisonSlot{};
    std::vector<ItemSlotType> _offeredSlots;
    // What is compared, to look at it again with another slot.
    Engine::Ref<::Character::Character> _wearer, _character;
    OwnedItem _item;
    CompareEntryContext _context{};
    OnAction _callback;

    REFLECTED
};

}
