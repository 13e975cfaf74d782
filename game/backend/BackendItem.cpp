#include "game/backend/BackendItem.h"

#include "engine/object/Reflect.h"

REFLECT(Backend::BackendItem)
    FIELD(ItemID)
    FIELD(ItemName)
    FIELD(Slot)
    FIELD(ItemLevel)
    FIELD(UpgradeLevel)
END
