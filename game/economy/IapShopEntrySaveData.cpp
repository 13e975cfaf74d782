/*
 * Lists for reflection what is kept of a product's purchases.
 */
#include "game/economy/IapShopEntrySaveData.h"

#include "engine/object/Reflect.h"

REFLECT(IAP::IapShopEntrySaveData)
    FIELD(Purchases)
    FIELD(LastPurchaseDate)
    FIELD(GivenPurchases)
END
