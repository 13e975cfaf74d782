#pragma once
#include <string>

class PersistentItem;

namespace Backend {

// An owned item as the backend's boards show it.
struct BackendItem {
    BackendItem() = default;
    explicit BackendItem(const PersistentItem& owned);

    int ItemID = 0;
    std::string ItemName, Slot;
    int ItemLevel = 0, UpgradeLevel = 0;
};

}
