#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <optional>

namespace Engine {
struct StoreProduct;
}
namespace IAP {
class IapShopEntryData;
}

namespace UI {

// The mark on the way to the store while a free pack of today waits there.
class IapDailyNotification : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    void OnPurchaseSucceeded(std::optional<Engine::StoreProduct> product, Engine::Shared<const IAP::IapShopEntryData> entry);

    Engine::Ref<Engine::Object> _dailyNotification;

    REFLECTED
};

}
