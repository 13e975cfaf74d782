#pragma once
#include "engine/device/ProductCatalogue.h"
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <vector>

namespace Engine {
enum class PurchaseFailure;
}

namespace IAP {

class IapPendingPurchase;
class IapShopEntryData;
class IapShopRepository;

// The store behind the game's purchases: what is paid for lies in a bag beside the player, whatever happens in between. It lives from
// the boot scene to the end of the run.
class IapManager : public Engine::Component {
public:
    static Engine::Ref<IapManager> Instance;

    // What is offered today. The two free packs change at midnight.
    const Engine::Shared<IAP::IapShopRepository>& IapShopRepository();
    // The phone's store has answered; without it nothing can be paid.
    bool IsInitialized() const { return !_products.empty(); }
    // As the phone's store has it; none when it doesn't sell this.
    std::optional<Engine::StoreProduct> GetProductForSKU(const std::string& productId) const;

    // Ends with the signal OnPurchaseSucceeded or OnPurchaseFailed, sometimes days later.
    void PurchaseProduct(Engine::Shared<const IapShopEntryData> entry);
    // Asks the store for what the player bought earlier, and tells him the result.
    void RestorePurchases();

    // Currencies and items into one bag, which opens; what talks remember at once. A free pack has no product.
    void GiveProductContent(const std::optional<Engine::StoreProduct>& product, const Engine::Shared<const IapShopEntryData>& entry,
        const std::string& purchaseId = "");
    // False when no pack has its id.
    bool GiveProductContent(const Engine::StoreProduct& product, const std::string& purchaseId);
    void ConfirmPendingPurchase(const IapPendingPurchase& purchase);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine StartStore();
    void ClaimFreePack(const Engine::Shared<const IapShopEntryData>& entry);
    Engine::Routine Restore();
    void ProcessPurchase(Engine::StoreProduct product, std::string purchaseId);
    void OnPurchaseFailed(Engine::StoreProduct product, Engine::PurchaseFailure reason);

    Engine::Asset<IAP::IapShopRepository> _iapShopRepository;

    Engine::Shared<IAP::IapShopRepository> _today;
    Engine::DateTime _refreshedOn;
    std::vector<Engine::StoreProduct> _products;
    std::vector<Engine::Shared<IapPendingPurchase>> _pendingPurchases;

    REFLECTED
};

}
