#pragma once
#include <string>

namespace Backend {

// An owned item as the backend's boards show it.
struct BackendItem {
    int ItemID = 0;
    std::string ItemName, Slot;
    int ItemLevel = 0, UpgradeLevel = 0;
};

}
