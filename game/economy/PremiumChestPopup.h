#pragma once
#include "game/input/PriorityComponent.h"

namespace World {
enum class PremiumChestType;
namespace LootBags {
struct LootBagContent;
}
}

namespace UI {

// To be built: offers a chest that is opened for shards; what was in it lies in a bag beside the player.
class PremiumChestPopup : public ControllerSupport::PriorityComponent {
public:
    // Offers one. An offer that is closed is gone.
    void OpenChest(::World::PremiumChestType type);
    void TryPayOpen();
    void Close();
    // In shards, also of those that open for nothing.
    static int GetCost(::World::PremiumChestType type);
    // The next chest of a kind always holds the same for the same character.
    static ::World::LootBags::LootBagContent GetLoot(::World::PremiumChestType type);

    // What a chest sounds like, also where another page shows it.
    void PlayAppearance(::World::PremiumChestType type);  // and goes on until StopLoops
    void PlayOpening(::World::PremiumChestType type);
    void StopLoops();

    REFLECTED
};

}
