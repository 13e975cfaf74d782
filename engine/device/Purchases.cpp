/*
 * Plays a store in which a purchase is paid, refused or left without an answer. Buy starts Sell,
 * which settles the answer and writes a paid purchase to a file before Deliver tells the listener.
 * Confirm takes it out of the file; until then each Initialise delivers it again. Initialise must
 * come before Buy, since it sets the listener and the products.
 */
#include "engine/device/Purchases.h"

#include "engine/device/PhonePage.h"
#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"
#include "engine/object/Guid.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <sstream>

REFLECT_ENUM(Engine::PurchaseFailure, Unknown, PurchasingUnavailable, ProductUnavailable, UserCancelled, PaymentDeclined)

namespace Engine {

static constexpr const char* OpenPurchases = "open-purchases.txt";
static constexpr double SecondsUntilLateAnswer = 120;

// A line a purchase: its id, and the product's.
struct OpenPurchase {
    std::string Id, ProductId;
};

// Gives an empty list when there is no file. Reading splits at white space, so neither id may
// contain any, and a last line without its product is dropped.
static std::vector<OpenPurchase> ReadOpenPurchases() {
    std::vector<OpenPurchase> open;
    if (!Files::Exists(OpenPurchases)) return open;
    std::istringstream lines(Files::ReadAll(OpenPurchases));
    for (OpenPurchase purchase; lines >> purchase.Id >> purchase.ProductId;) open.push_back(purchase);
    return open;
}

static void WriteOpenPurchases(const std::vector<OpenPurchase>& open) {
    std::string text;
    for (const OpenPurchase& purchase : open) text += purchase.Id + " " + purchase.ProductId + "\n";
    Files::WriteSafely(OpenPurchases, text);
}

// An unknown product comes back as unavailable, with its id and no price, so Sell reports it as a
// failure instead of stopping.
StoreProduct LocalPurchases::Find(const std::string& productId) const {
    const auto found = std::ranges::find(_products, productId, &StoreProduct::Id);
    return found == _products.end() ? StoreProduct{productId, "", false} : *found;
}

Task<> LocalPurchases::StartServices(std::string environment) {
    ServiceLog::Write("store services " + environment);
    co_await NextFrame();
    // Offline, this waits instead of failing, as a store without a connection may stay silent.
    co_await Until([] { return !PhonePage::IsOffline; });
    if (FailsStarts) throw Error("the store can't be reached");
}

Task<std::vector<StoreProduct>> LocalPurchases::Initialise(Listener listener) {
    ServiceLog::Write("store initialise");
    co_await NextFrame();
    _listener = std::move(listener);
    _products = LoadAsset<ProductCatalogue>("store/catalogue")->Products();
    // The listener and products must be set by now. Deliver waits a frame first, so nothing is
    // reported while this still runs. Late purchases come without their delay here.
    for (const auto& [id, productId] : ReadOpenPurchases()) StartRoutine(Deliver(Find(productId), id, 0));
    co_return _products;
}

void LocalPurchases::Buy(const std::string& productId) {
    ServiceLog::Write("store buy " + productId);
    StartRoutine(Sell(Find(productId)));
}

// Takes the product by value, because the coroutine lives on after Buy has returned.
Routine LocalPurchases::Sell(StoreProduct product) {
    co_await NextFrame();
    if (PhonePage::IsOffline) co_return;
    if (!product.IsAvailable) {
        _listener.Failed(product, PurchaseFailure::ProductUnavailable);
        co_return;
    }
    Answer answer = NextAnswer;
    if (PhonePage::AsksTester) {
        const auto page = PhonePage::Open("Store");
        // Shows what follows the last dot: "shop.coins.small" gives "small". Without a dot, npos +
        // 1 wraps to 0 and the whole id is shown.
        page->ShowFacts(product.Id.substr(product.Id.rfind('.') + 1) + "\n" + product.Price);
        co_await Until([page] { return page->Answer() != PhonePage::NoAnswer; });
        // The buttons give numbers that must match the order of Answer.
        answer = static_cast<Answer>(page->Answer());
        page->Close();
    }
    switch (answer) {
        // The listener hears nothing, and later purchases end silently above while IsOffline stays
        // set.
        case Answer::NoConnection: PhonePage::IsOffline = true; co_return;
        case Answer::Cancelled: _listener.Failed(product, PurchaseFailure::UserCancelled); co_return;
        case Answer::Declined: _listener.Failed(product, PurchaseFailure::PaymentDeclined); co_return;
        case Answer::Paid:
        case Answer::PaidLate: break;
    }
    // Written down before anything is delivered, so a game that ends during the wait, or before
    // Confirm, finds the purchase again at its next start.
    const std::string id = Guid::New().ToText();
    auto open = ReadOpenPurchases();
    open.push_back({id, product.Id});
    WriteOpenPurchases(open);
    co_await Deliver(product, id, answer == Answer::PaidLate ? SecondsUntilLateAnswer : 0);
}

Routine LocalPurchases::Deliver(StoreProduct product, std::string purchaseId, double seconds) {
    co_await NextFrame();
    co_await RealSeconds(seconds);
    // A purchase held back here stays in the file for a later Initialise.
    if (!PhonePage::IsOffline) _listener.Purchased(product, purchaseId);
}

void LocalPurchases::Confirm(const std::string& purchaseId) {
    ServiceLog::Write("store confirm " + purchaseId);
    auto open = ReadOpenPurchases();
    // The file is written only when something was removed, so confirming twice or with an unknown
    // id changes nothing.
    if (std::erase_if(open, [&](const OpenPurchase& purchase) { return purchase.Id == purchaseId; }) > 0) WriteOpenPurchases(open);
}

Task<std::string> LocalPurchases::Restore() {
    ServiceLog::Write("store restore");
    co_await NextFrame();
    co_return PhonePage::IsOffline ? "No connection" : RestoreProblem;
}

}
