#pragma once
#include "engine/device/ProductCatalogue.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

class SaveDataDTO;

namespace IAP {

// Something that was paid for and isn't safely the player's yet. It waits for a world that can take it, gives it, and tells the store
// only when a save holds it. Whoever leaves the world before that gets it again in the next one.
class IapPendingPurchase : public Engine::SharedObject {
public:
    IapPendingPurchase(Engine::StoreProduct product, std::string purchaseId);

    const Engine::StoreProduct Product;
    const std::string PurchaseId;  // the store's

    Engine::Routine GiveAndConfirm();

private:
    bool IsIn(const SaveDataDTO* save) const;
    bool IsInAnySlot() const;
};

}
