#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "game/core/InputBlocking.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/menus/CompareEntryContext.h"

#include <string>
#include <vector>

class PersistentItem;
namespace Engine {
class Button;
class UiText;
}
namespace UI {
class InventoryGridItem;
}

namespace UI::Dungeon {

// Three things side by side, of which the player takes one. It stays until he has chosen; some offers can be rolled anew.
class DungeonLootPopup : public ControllerSupport::PriorityComponent {
public:
    using OwnedItem = Engine::Shared<PersistentItem>;
    using OnItemSelected = Engine::Callback<void(::UI::CompareItemPopupEntryAction, OwnedItem)>;

    void Open(OwnedItem left, OwnedItem middle, OwnedItem right, int essence, OnItemSelected onItemSelected, const std::string& headerText,
        ::UI::CompareEntryContext context, bool canReroll = false);
    void Close();
    // The die of the room's end decides what is offered.
    void PerformRoll();
    void PerformRoll(int diceRoll);
    // What a set chest offers.
    void PerformSetRoll();
    // Deep in a run, gear is better for who has bought that.
    static void TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<OwnedItem>& loot);
    void RerollWithPermanentUpgrade();
    void RerollWithAd();
    // From the throw of the die until he has chosen.
    static bool IsChoicePending();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void Inspect(int index);
    void Show(std::vector<OwnedItem> offer, int essence, bool canReroll);
    void OnInspected(::UI::CompareItemPopupEntryAction action, OwnedItem item);
    void OnRollItemSelected(::UI::CompareItemPopupEntryAction action, OwnedItem item);
    int RerollsLeft() const;
    void UpdateRerollUI(bool canReroll);

    std::vector<Engine::Ref<::UI::InventoryGridItem>> _items;  // three
    std::vector<Engine::Ref<Engine::UiText>> _names;
    Engine::Ref<Engine::UiText> _headerText, _essenceText;
    Engine::Ref<Engine::Object> _rerollRoot;
    Engine::Ref<Engine::Button> _rerollButton, _adRerollButton;
    Engine::Ref<Engine::UiText> _rerollLabel, _adRerollLabel;

    OnItemSelected _onItemSelected;
    ::UI::CompareEntryContext _context{};
    PadCursor _cursor{PadCursor::Row, 1.1f, 1};  // begins in the middle
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
