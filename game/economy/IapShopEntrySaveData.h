#pragma once
#include "engine/object/DateTime.h"

#include <string>
#include <vector>

namespace IAP {

// How often a product of the store was bought.
struct IapShopEntrySaveData {
    int Purchases = 0;
    Engine::DateTime LastPurchaseDate;
    std::vector<std::string> GivenPurchases;  // the store's ids of those that were paid, so that none is given twice
};

}
