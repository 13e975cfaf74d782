#include "game/economy/PremiumChestPopup.h"

#include "engine/object/Reflect.h"
#include "game/world/objects/LootBag.h"

REFLECT(UI::PremiumChestPopup, ControllerSupport::PriorityComponent)
    OPERATION(Close)
END

namespace UI {

void PremiumChestPopup::OpenChest(::World::PremiumChestType) {}
void PremiumChestPopup::TryPayOpen() {}
void PremiumChestPopup::Close() {}
int PremiumChestPopup::GetCost(::World::PremiumChestType) { return 0; }
::World::LootBags::LootBagContent PremiumChestPopup::GetLoot(::World::PremiumChestType) { return {}; }
void PremiumChestPopup::PlayAppearance(::World::PremiumChestType) {}
void PremiumChestPopup::PlayOpening(::World::PremiumChestType) {}
void PremiumChestPopup::StopLoops() {}

}
