#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/menus/CompareEntryContext.h"

#include <string>
#include <vector>

class PersistentItem;
namespace UI {
enum class CompareItemPopupEntryAction;
}

namespace UI::Dungeon {

// To be built: three things side by side, of which the player takes one.
class DungeonLootPopup : public ControllerSupport::PriorityComponent {
public:
    void Open(Engine::Shared<PersistentItem> left, Engine::Shared<PersistentItem> middle, Engine::Shared<PersistentItem> right, int essence,
        Engine::Callback<void(::UI::CompareItemPopupEntryAction, Engine::Shared<PersistentItem>)> onItemSelected,
        const std::string& headerText, ::UI::CompareEntryContext context, bool canReroll = false);
    void Close();
    // The die of the room's end decides what is offered.
    void PerformRoll();
    // What a set chest offers.
    void PerformSetRoll();
    // Deep in a run, gear is better for who has bought that.
    static void TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<Engine::Shared<PersistentItem>>& loot);

    REFLECTED
};

}
