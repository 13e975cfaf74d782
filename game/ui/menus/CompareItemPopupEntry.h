#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/menus/CompareEntryContext.h"

#include <vector>

class ItemSetBonus;
class PersistentItem;
enum class Rarity;
namespace Character {
class Character;
class Player;
}
namespace Engine {
class Graphic;
class ScrollView;
class UiText;
}

namespace UI {

class BloodLevel;
class ButtonToButtonCollection;
class InventoryItem;
class LabelValueText;

// A button of the card, and what it asks for. One that offers further ones stands for the first of them.
struct CardButton {
    CompareItemPopupEntryAction Action{};
    Engine::Ref<Engine::Object> Button;
};

// The card of an owned item: all that there is to know about it, how it compares with another one, and what can be done with it
// where it is shown. The card itself does nothing: it tells the screen that showed it.
class CompareItemPopupEntry : public Engine::Component {
public:
    using OwnedItem = Engine::Shared<::PersistentItem>;
    using OnAction = Engine::Callback<void(CompareItemPopupEntryAction, OwnedItem)>;

    // As this character sees it. Numbers are followed by their difference to what the other character has, if there is one.
    void InspectItem(const OwnedItem& item, Engine::Ref<::Character::Character> character, CompareEntryContext context, OnAction callback,
        const OwnedItem& compareTo = {}, Engine::Ref<::Character::Character> compareToCharacter = {});
    const OwnedItem& PersistentItem() const { return _item; }

    // For the buttons, with the action's number: tells the screen, then closes the popup.
    void Report(int action);

    // One of its buttons has opened a group of further ones: until it is closed they take all presses.
    bool IsInSubMenu() const { return static_cast<bool>(GetOpenSubMenu()); }
    Engine::Ref<ButtonToButtonCollection> GetOpenSubMenu() const;
    std::vector<Engine::Ref<Engine::Object>> GetSubMenuButtons() const;

protected:
    void OnFrame() override;
    void OnDisabled() override;

private:
    struct Comparison;

    void ShowHead(Engine::Ref<::Character::Character> character);
    void ShowWeapon(const Comparison& between);
    void ShowArmor(const Comparison& between);
    void ShowBonuses(const Comparison& between);
    void ShowSet(Engine::Ref<::Character::Player> player);
    void ShowSetBonus(std::size_t row, const ItemSetBonus& bonus, const std::string& text, bool isActive);
    void ShowButtons(CompareEntryContext context);
    void CloseSubMenu();

    Engine::Ref<Engine::Graphic> _paper, _background;                           // both in the colour of its quality
    Engine::Ref<Engine::Object> _maxBloodLevelGlow, _maxBloodLevelGlowAbyssal;  // it can't become any better
    Engine::Ref<InventoryItem> _icon;
    Engine::Ref<BloodLevel> _bloodLevel;
    Engine::Ref<Engine::UiText> _name, _rarityAndType, _description;
    Engine::Ref<Engine::Object> _newIndicator;
    // Lines of the body; each is only there when it has something to say.
    Engine::Ref<Engine::UiText> _damage, _critDamageText, _damageTypeText, _affinityText, _handHeldMechanicTypeText, _armor,
        _blockChanceText, _dodgeChanceText, _movementSpeedText, _battleConsumableText, _setItems;
    Engine::Ref<LabelValueText> _statEntryPrototype;
    Engine::Ref<Engine::Object> _setBonusPrototype;  // a picture and a text
    Engine::Ref<Engine::ScrollView> _statsScrollRect;
    float _scrollSpeed = 1000;
    Engine::Ref<Engine::UiText> _value, _level;
    std::vector<CardButton> _buttons;  // as they stand, from left to right
    Engine::Ref<Engine::UiText> _buttonAreaLabel;

    OwnedItem _item;
    OnAction _callback;
    // Made so far; those that aren't needed are hidden.
    std::vector<Engine::Ref<LabelValueText>> _statEntries;
    std::vector<Engine::Ref<Engine::Object>> _setBonuses;
    std::vector<Engine::Ref<Engine::Object>> _activeButtons;
    PadCursor _rowCursor{PadCursor::Row, 1.1f}, _subMenuCursor{PadCursor::Column, 1.1f};

    REFLECTED
};

}
