#pragma once
#include "engine/device/DeviceService.h"
#include "engine/device/ProductCatalogue.h"
#include "engine/object/Callback.h"
#include "engine/routine/Task.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {

class LocalPurchases;

enum class PurchaseFailure { Unknown, PurchasingUnavailable, ProductUnavailable, UserCancelled, PaymentDeclined };

// The phone's store, where players pay with money.
class Purchases : public DeviceService<Purchases, LocalPurchases> {
public:
    struct Listener {
        // Paid. It comes again at each start of the game until it is confirmed, so confirm only what is safely the player's.
        Callback<void(StoreProduct)> Purchased;
        Callback<void(StoreProduct, PurchaseFailure)> Failed;
    };

    // Before anything else; the environment is "production" or one for trials.
    virtual Task<> StartServices(std::string environment) = 0;
    // Gives what can be bought.
    virtual Task<std::vector<StoreProduct>> Initialise(Listener listener) = 0;
    // The listener hears of it, once.
    virtual void Buy(const std::string& productId) = 0;
    virtual void Confirm(const std::string& productId) = 0;
    // Looks for earlier purchases of this player. The answer says what went wrong; it is empty when all is well.
    virtual Task<std::string> Restore() = 0;
};

// Everything is free here. What isn't confirmed stands in "open-purchases.txt" in the data folder.
class LocalPurchases final : public Purchases {
public:
    Task<> StartServices(std::string environment) override;
    Task<std::vector<StoreProduct>> Initialise(Listener listener) override;
    void Buy(const std::string& productId) override;
    void Confirm(const std::string& productId) override;
    Task<std::string> Restore() override;

    bool FailsStarts = false;
    std::optional<PurchaseFailure> FailsPurchases;
    std::string RestoreProblem;

private:
    Routine Answer(StoreProduct product, std::optional<PurchaseFailure> failure);
    StoreProduct Find(const std::string& productId) const;

    Listener _listener;
    std::vector<StoreProduct> _products;
};

}
