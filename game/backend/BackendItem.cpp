/*
 * Flattens an owned item into plain texts and numbers and registers these fields by name for
 * reflection.
 */
#include "game/backend/BackendItem.h"

#include "engine/object/Reflect.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"

REFLECT(Backend::BackendItem)
    FIELD(ItemID)
    FIELD(ItemName)
    FIELD(Slot)
    FIELD(ItemLevel)
    FIELD(UpgradeLevel)
END

namespace Backend {

// Without its item definition an owned item gets level 0.
BackendItem::BackendItem(const PersistentItem& owned)
    : ItemID(owned.ItemID),
      ItemName(owned.Name()),
      Slot(Engine::EnumName(owned.equippedInSlot)),
      ItemLevel(owned.item ? owned.item->ItemLevel : 0),
      UpgradeLevel(owned.ItemUpgradeLevel()) {}

}
