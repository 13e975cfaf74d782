#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/LoadingWindowScope.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/View.h"

#include <optional>
#include <vector>

namespace ControllerSupport {
enum class InputDeviceType;
}
namespace Engine {
class Button;
struct StoreProduct;
}
namespace IAP {
class IapShopEntryData;
}

namespace UI {

class IapShopEntry;
struct ButtonAndViewConnection;
namespace Util {
class PanelFitter;
}

// The store: packs for money, looks for shards, and something for nothing each day. Below the ground it is closed.
class IapShopView : public UI::Views::View {
public:
    enum Tab { Shards, Relics, Specials, Daily };
    IapShopView();
    ~IapShopView() override;

    // Which one it shows, now or when it opens next; OpenAt opens it, too.
    void OpenTab(int tab);
    static void OpenAt(Tab tab);
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);
    // For whoever can't pay a price: asks whether he wants to see the shards of the store. `no` declines; without it, "Close" does.
    static void OfferShards(const std::string& no = {});

    void PurchaseEntry(Engine::Ref<IapShopEntry> entry);
    void InspectEntry(Engine::Ref<IapShopEntry> entry);

    void Open() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    // One of the tabs with packs. Slots are never made or moved; those without a pack hide.
    struct Shelf {
        std::vector<Engine::Ref<IapShopEntry>>* Slots;
        Engine::Ref<Engine::Object> NothingLeft, Content;
    };
    std::optional<Shelf> ShelfOf(int tab);
    std::vector<Engine::Ref<IapShopEntry>> ShownEntries();

    void SetupEntries();
    void SetupShelf(int tab, const std::vector<Engine::Shared<IAP::IapShopEntryData>>& entries);
    void SetupDailyEntries();
    void Put(const Engine::Ref<IapShopEntry>& slot, const Engine::Shared<const IAP::IapShopEntryData>& entry);
    void FinishShelf(int tab);

    Engine::Routine GiveUpWaiting();
    void OnPurchaseFailed(std::string message);
    void OnPurchaseSucceeded(std::optional<Engine::StoreProduct> product, Engine::Shared<const IAP::IapShopEntryData> entry);
    void EndPurchase();

    std::vector<ButtonAndViewConnection> _tabs;
    std::vector<Engine::Ref<IapShopEntry>> _shardsTabEntries, _specialTabEntries, _dailyTabEntries;
    Engine::Ref<Engine::Object> _noMoreShardsPackagesLabel, _noMoreSpecialPackagesLabel, _noMoreDailyPackagesLabel;
    Engine::Ref<Engine::Object> _shardsTabContent, _specialTabContent, _dailyTabContent;
    Engine::LocalizedString _purchasingLocalizedString, _shopUnavailableLocalizedString, _comesLaterLocalizedString;

    std::optional<Engine::DateTime> _dailyRefreshedTime;
    int _currentTabIndex = 0;
    PadCursor _cursor{PadCursor::Row};
    Engine::Shared<const IAP::IapShopEntryData> _purchased;  // what he waits for
    LoadingWindowScope _loadingWindow;
    Engine::RoutineHandle _waiting;

    REFLECTED
};

}
