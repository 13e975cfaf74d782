#include "game/economy/IapManager.h"

#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/ConfirmPopup.h"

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

void IapManager::RestorePurchases() {
    ::UI::ConfirmPopup::ShowNotice(::Localization::LocalizationHelper::GetLocalizedString("IAP/RestoreFailed", "Store unavailable"),
        ::UI::ConfirmPopupTextStyle::Exocet);
}

}
