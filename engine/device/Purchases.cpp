#include "engine/device/Purchases.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <sstream>

REFLECT_ENUM(Engine::PurchaseFailure, Unknown, PurchasingUnavailable, ProductUnavailable, UserCancelled, PaymentDeclined)

namespace Engine {

static constexpr const char* OpenPurchases = "open-purchases.txt";

static std::vector<std::string> ReadOpenPurchases() {
    std::vector<std::string> ids;
    if (!Files::Exists(OpenPurchases)) return ids;
    std::istringstream lines(Files::ReadAll(OpenPurchases));
    for (std::string id; std::getline(lines, id);) ids.push_back(id);
    return ids;
}

static void WriteOpenPurchases(const std::vector<std::string>& ids) {
    std::string text;
    for (const std::string& id : ids) text += id + "\n";
    Files::WriteSafely(OpenPurchases, text);
}

StoreProduct LocalPurchases::Find(const std::string& productId) const {
    const auto found = std::ranges::find(_products, productId, &StoreProduct::Id);
    return found == _products.end() ? StoreProduct{productId, "", false} : *found;
}

Task<> LocalPurchases::StartServices(std::string environment) {
    ServiceLog::Write("store services " + environment);
    co_await NextFrame();
    if (FailsStarts) throw Error("the store can't be reached");
}

Task<std::vector<StoreProduct>> LocalPurchases::Initialise(Listener listener) {
    ServiceLog::Write("store initialise");
    co_await NextFrame();
    _listener = std::move(listener);
    _products = LoadAsset<ProductCatalogue>("store/catalogue")->Products();
    for (const std::string& id : ReadOpenPurchases()) StartRoutine(Answer(Find(id), {}));
    co_return _products;
}

void LocalPurchases::Buy(const std::string& productId) {
    ServiceLog::Write("store buy " + productId);
    const StoreProduct product = Find(productId);
    const auto failure = product.IsAvailable ? FailsPurchases : PurchaseFailure::ProductUnavailable;
    if (!failure) {
        auto open = ReadOpenPurchases();
        open.push_back(productId);
        WriteOpenPurchases(open);
    }
    StartRoutine(Answer(product, failure));
}

Routine LocalPurchases::Answer(StoreProduct product, std::optional<PurchaseFailure> failure) {
    co_await NextFrame();
    if (failure) _listener.Failed(product, *failure);
    else _listener.Purchased(product);
}

void LocalPurchases::Confirm(const std::string& productId) {
    ServiceLog::Write("store confirm " + productId);
    auto open = ReadOpenPurchases();
    const auto found = std::ranges::find(open, productId);
    if (found == open.end()) return;
    open.erase(found);
    WriteOpenPurchases(open);
}

Task<std::string> LocalPurchases::Restore() {
    ServiceLog::Write("store restore");
    co_await NextFrame();
    co_return RestoreProblem;
}

}
