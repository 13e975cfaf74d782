#include "game/economy/IapPendingPurchase.h"

#include "game/core/Services.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/IapManager.h"

#include <algorithm>

namespace IAP {

using ::Core::SaveManager;
using ::World::Dungeons::DungeonManager;

IapPendingPurchase::IapPendingPurchase(Engine::StoreProduct product, std::string purchaseId)
    : Product(std::move(product)), PurchaseId(std::move(purchaseId)) {}

// A dungeon's bags go with its room.
static bool CanWorldTakeIt() {
    if (!Services::Instance || Services::IsStarting || Services::IsQuittingOrPaused || !Services::Instance->Player) return false;
    return !DungeonManager::IsPlayerAway();
}

bool IapPendingPurchase::IsIn(const SaveDataDTO* save) const {
    if (!save) return false;
    const auto given = save->GetIapShopEntry(Product.Id).GivenPurchases;
    return std::ranges::find(given, PurchaseId) != given.end();
}
bool IapPendingPurchase::IsInAnySlot() const {
    return std::ranges::any_of(SaveManager::GetAllLocalSaveSlots(), [this](const auto& slot) { return IsIn(slot.second.Get()); });
}

Engine::Routine IapPendingPurchase::GiveAndConfirm() {
    // The game may have ended between the save and the confirmation.
    for (bool isSaved = false; !isSaved;) {
        co_await Engine::NextFrame();
        co_await Engine::Until(&CanWorldTakeIt);
        isSaved = IsInAnySlot();
        if (isSaved) break;
        if (!IapManager::Instance->GiveProductContent(Product, PurchaseId)) co_return;
        const auto world = Services::Instance;
        if (SaveManager::AutoSaveEnabled()) {
            co_await Engine::Until([&] { return !world || SaveManager::Instance->CanSave(); });
            if (world) SaveManager::Instance->SaveData(false, false);
        }
        co_await Engine::Until([&] { return (isSaved = IsIn(SaveManager::Instance->LastSavedDataDTO().Get())) || !world; });
    }
    // The store forgets it now, and this phone may end at once: he finds it in the account when he goes on with another.
    if (const auto backup = ::Core::AutomaticBackup::Instance) backup->SendSoon();
    IapManager::Instance->ConfirmPendingPurchase(*this);
}

}
