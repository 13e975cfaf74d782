/*
 * Switches a mark on while at least one of the two free packs is unclaimed today. The answer is
 * worked out anew from the save on enabling, on a new day and after a successful purchase; nothing
 * is kept in between.
 */
#include "game/economy/IapDailyNotification.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/IapShopRepository.h"

REFLECT(UI::IapDailyNotification, Engine::Component)
    FIELD(_dailyNotification)
END

namespace UI {

using ::Core::Signals::Signals;

void IapDailyNotification::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<::Core::Signals::OnNewDay>().AddListener(Engine::Bind<&IapDailyNotification::Refresh>(this));
    Signals::Get<::Core::Signals::OnPurchaseSucceeded>().AddListener(Engine::Bind<&IapDailyNotification::OnPurchaseSucceeded>(this));
    // Signals sent while this was disabled went unheard, so the mark is brought up to date at
    // once.
    Refresh();
}

void IapDailyNotification::OnDisabled() {
    Signals::Get<::Core::Signals::OnNewDay>().RemoveListener(Engine::Bind<&IapDailyNotification::Refresh>(this));
    Signals::Get<::Core::Signals::OnPurchaseSucceeded>().RemoveListener(Engine::Bind<&IapDailyNotification::OnPurchaseSucceeded>(this));
    Component::OnDisabled();
}

void IapDailyNotification::Refresh() {
    const auto saves = ::Core::SaveManager::Instance;
    const auto save = saves ? saves->SaveDataDTO : nullptr;
    const auto wasClaimed = [&](const char* id) { return save->GetIapShopEntry(id).LastPurchaseDate.Date() == Engine::DateTime::Today(); };
    using IAP::IapShopRepository;
    // The save is tested first, as wasClaimed reads through it; without a save the mark stays off.
    // One pack claimed and one left still shows it.
    _dailyNotification->SetActive(save && !(wasClaimed(IapShopRepository::FreeShardsId) && wasClaimed(IapShopRepository::FreeEssenceId)));
}

void IapDailyNotification::OnPurchaseSucceeded(std::optional<Engine::StoreProduct>, Engine::Shared<const IAP::IapShopEntryData>) {
    Refresh();
}

}
