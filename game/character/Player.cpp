#include "game/character/Player.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/items/PersistentItem.h"

#include <algorithm>

REFLECT(Character::Player, Character::Character)
    FIELD(_defaultCharacterAppearance)
END

namespace Character {

static bool Has(const std::vector<Engine::Shared<PersistentItem>>& items, int itemId) {
    return std::any_of(items.begin(), items.end(), [itemId](const auto& item) { return item && item->ItemID == itemId; });
}

bool Player::HasItemInInventory(int itemId) const { return Has(Inventory, itemId); }
bool Player::HasItemInStorage(int itemId) const { return Has(Storage, itemId); }

Engine::Ref<Player> Player::Current() { return Services::Instance ? Services::Instance->CurrentPlayer : Engine::Ref<Player>(); }

}
