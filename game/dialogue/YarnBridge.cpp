#include "game/dialogue/YarnBridge.h"

#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

void YarnBridge::RestockAllShops() {
    const auto saveManager = Core::SaveManager::Instance;
    if (saveManager && saveManager->SaveDataDTO) saveManager->SaveDataDTO->shopBoughtInventories->Clear();
}
