#include "game/economy/IapManager.h"

#include "engine/object/Reflect.h"

REFLECT(IAP::RelicShopEntry)
    FIELD(ItemId)
END
REFLECT(IAP::IapShopRepository, Engine::AssetObject)
    FIELD(RelicShopEntries)
END
REFLECT(IAP::IapManager, Engine::Component)
    FIELD(_shopRepository)
END

namespace IAP {

Engine::Ref<IapManager> IapManager::Instance;

void IapManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

}
