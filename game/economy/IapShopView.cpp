#include "game/economy/IapShopView.h"

#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"

REFLECT(UI::IapShopView, UI::Views::View)
END

namespace UI {

void IapShopView::OpenTab(int) {}

void IapShopView::OfferShards() {
    using ::Localization::LocalizationHelper;
    const auto interface = ::UIManager::Current();
    const auto store = interface->AccessView<IapShopView>();
    if (!store)
        return interface->ConfirmPopup->QueryInput(
            LocalizationHelper::GetLocalizedString("PremiumChest/NotEnoughShards"), {}, "", ConfirmPopup::OkLocalizedString().Get());
    interface->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("PremiumChest/NotEnoughShards"),
        {store,
            [store](bool yes) {
                if (!yes) return;
                store->OpenTab(Shards);
                store->OpenViaViewManager();
            }},
        LocalizationHelper::GetLocalizedString("OpenShop"), ConfirmPopup::CancelLocalizedString().Get());
}

}
