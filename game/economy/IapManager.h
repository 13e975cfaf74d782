#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <vector>

namespace IAP {

struct RelicShopEntry {
    int ItemId = 0;
};

// What the in-app store offers.
class IapShopRepository : public Engine::AssetObject {
public:
    std::vector<RelicShopEntry> RelicShopEntries;
};

// The store behind the game's purchases. It lives from the boot scene to the end of the run.
class IapManager : public Engine::Component {
public:
    static Engine::Ref<IapManager> Instance;
    // Asks the store for what the player bought earlier, and tells him the result.
    void RestorePurchases();
    const Engine::Asset<IapShopRepository>& ShopRepository() const { return _shopRepository; }

protected:
    void OnCreated() override;

private:
    Engine::Asset<IapShopRepository> _shopRepository;

    REFLECTED
};

}
