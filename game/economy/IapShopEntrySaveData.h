#pragma once
#include "engine/object/DateTime.h"

namespace IAP {

// How often a product of the store was bought.
struct IapShopEntrySaveData {
    int Purchases = 0;
    Engine::DateTime LastPurchaseDate;
};

}
