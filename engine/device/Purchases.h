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

// The phone's store, where players pay with money. It may stay silent, for ever or for days: without a connection, or while somebody
// else has to allow the purchase.
class Purchases : public DeviceService<Purchases, LocalPurchases> {
public:
    struct Listener {
        // Paid, with the purchase's own id. It comes again at each start of the game, perhaps more often, until it is confirmed; so
        // confirm only what is safely the player's.
        Callback<void(StoreProduct, std::string)> Purchased;
        Callback<void(StoreProduct, PurchaseFailure)> Failed;
    };

    // Before anything else; the environment is "production" or one for trials.
    virtual Task<> StartServices(std::string environment) = 0;
    // Gives what can be bought.
    virtual Task<std::vector<StoreProduct>> Initialise(Listener listener) = 0;
    // The listener hears of it once there is an answer.
    virtual void Buy(const std::string& productId) = 0;
    virtual void Confirm(const std::string& purchaseId) = 0;
    // Looks for earlier purchases of this player. The answer says what went wrong; it is empty when all is well.
    virtual Task<std::string> Restore() = 0;
};

// Everything is free here. What isn't confirmed stands in "open-purchases.txt" in the data folder.
class LocalPurchases final : public Purchases {
public:
    Task<> StartServices(std::string environment) override;
    Task<std::vector<StoreProduct>> Initialise(Listener listener) override;
    void Buy(const std::string& productId) override;
    void Confirm(const std::string& purchaseId) override;
    Task<std::string> Restore() override;

    // In the order of the buttons of content/phone/Store.yaml. A late one comes after two minutes, or at the next start.
    enum class Answer { Paid, PaidLate, Cancelled, Declined, NoConnection };
    Answer NextAnswer = Answer::Paid;  // when no tester is asked
    bool FailsStarts = false;
    std::string RestoreProblem;

private:
    Routine Sell(StoreProduct product);
    Routine Deliver(StoreProduct product, std::string purchaseId, double seconds);
    StoreProduct Find(const std::string& productId) const;

    Listener _listener;
    std::vector<StoreProduct> _products;
};

}
