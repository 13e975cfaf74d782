#include "game/dungeons/DungeonLootPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Dungeon::DungeonLootPopup, ControllerSupport::PriorityComponent)
END

namespace UI::Dungeon {

void DungeonLootPopup::Open(Engine::Shared<PersistentItem>, Engine::Shared<PersistentItem>, Engine::Shared<PersistentItem>, int,
    Engine::Callback<void(::UI::CompareItemPopupEntryAction, Engine::Shared<PersistentItem>)>, const std::string&,
    ::UI::CompareEntryContext, bool) {}
void DungeonLootPopup::Close() {}
void DungeonLootPopup::PerformRoll() {}
void DungeonLootPopup::PerformSetRoll() {}
void DungeonLootPopup::TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<Engine::Shared<PersistentItem>>&) {}

}
