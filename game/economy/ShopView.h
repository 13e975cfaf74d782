#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/economy/ShopInventoryItem.h"
#include "game/ui/framework/View.h"

#include <vector>

class ShopInventory;
enum class ResourceType;
namespace Ads {
enum class AdPlacement;
}
namespace Battles::UI {
class CharacterBar;
}
namespace Character {
enum class CharacterStat;
}
namespace ControllerSupport {
enum class InputDeviceType;
}
namespace Engine {
class Button;
class Image;
class ScrollView;
class SoundEvent;
class Sprite;
class Template;
}

namespace UI {

class CompareItemPopupEntry;
namespace Util {
class UniformTextAutoSize;
}

struct ShopViewData : Views::ViewData {
    explicit ShopViewData(Engine::Asset<ShopInventory> shop) : shopInventory(std::move(shop)) {}
    Engine::Asset<ShopInventory> shopInventory;
};

// A merchant's counter: the player buys from the stock of the day, and sells what he carries. One shop takes essence, all others
// gold.
class ShopView : public Views::View {
public:
    using Cell = Engine::Ref<ShopInventoryItem>;
    using OwnedItem = Engine::Shared<PersistentItem>;
    static constexpr int GridColumns = 2;

    // The stock's name below content/shops. Nothing opens when there is none.
    void OpenShop(const std::string& shopName);
    void LoadData(const Views::ViewData* data) override;
    void SetShopInventory(Engine::Asset<ShopInventory> shop);

    void BuyTabPressed();
    void SellTabPressed();
    void LoadTab(ShopTab tab);
    ShopTab CurrentShopTab() const { return _currentShopTab; }

    void InspectShopInventoryItem(Cell cell);
    void InspectItemBuySellPressed();
    void CompareItem();
    void TryBuy(Cell cell);
    // Asks before what is rare or was forged is gone.
    void ConfirmTrySell(Cell cell);
    void TrySell(Cell cell);
    bool CanBuy(const OwnedItem& item, bool alsoCheckIfCanAfford) const;
    bool CanSell(const OwnedItem& item) const;

    void OpenShardsToEssenceExchangePopup();

    // Some gold for nothing, a few times a day.
    int GetAmountOfGoldForAd() const;
    void TryShowGoldAd();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    bool IsEssenceShop() const;
    ResourceType Currency() const;
    bool CanAfford(const ShopInventoryItem& cell) const;
    void UpdateButtons();
    void UpdatePrices();
    // He took the gamepad just now, and stands somewhere.
    void OnDeviceChanged(ControllerSupport::InputDeviceType device);
    void OnEssenceChanged(::Character::CharacterStat /*stat*/) { UpdatePrices(); }
    std::vector<OwnedItem> ItemsForSale() const;
    void RememberPurchase(int itemId) const;
    void PlaySound(const char* usual, const Engine::Asset<Engine::SoundEvent>& own) const;

    // Cells that are seen count, in their order.
    std::vector<Cell> VisibleItems() const;
    int GetIndexForItem(const Cell& cell) const;
    void SelectItemAtIndex(int index, bool scroll);
    // After a thing left the counter. Another one lies under the finger now, so the button rests a moment.
    void SelectNeighbour();
    Engine::Routine RestButton();
    void NavigateGrid(Engine::Vector2 direction);
    void ScrollToItem(const Cell& cell);

    static ::Ads::AdPlacement GetGoldAdPlacement();
    void UpdateAdButton();
    void OnShowAdResult(bool wasEarned);

    Engine::Ref<Battles::UI::CharacterBar> _goldCounter, _essenceCounter;
    Engine::Ref<Engine::Object> _goldRoot, _essenceRoot;
    Engine::Ref<Engine::Image> _headerIcon;
    Engine::Asset<Engine::Sprite> _normalHeaderIcon, _dungeonSetItemShopHeaderIcon;
    Engine::Ref<Engine::Object> _goldAdRoot;
    Engine::Ref<Engine::Button> _goldAdButton;
    Engine::Ref<Engine::UiText> _goldAdValueLabel;
    Engine::Ref<Engine::UiText> _inventoryLabel, _nothingLabel;
    Engine::Ref<Engine::Button> _buyTabButton, _sellTabButton;
    Engine::Ref<Engine::Object> _buyTabSelected, _sellTabSelected;
    Engine::Ref<Engine::UiText> _buyTabLabel, _sellTabLabel;
    Engine::Asset<Engine::Template> _shopInventoryItemTemplate;
    Engine::Ref<Engine::Object> _gridContainer;
    Engine::Ref<Util::UniformTextAutoSize> _nameSizes;
    Engine::Ref<Engine::ScrollView> _scrollView;
    Engine::Ref<CompareItemPopupEntry> _itemCard;
    Engine::Ref<Engine::Button> _buySellButton, _compareButton;
    Engine::Ref<Engine::UiText> _buySellLabel;
    Engine::LocalizedString _buyLocalizedString, _buyEssenceLocalizedString, _sellLocalizedString, _sellEssenceLocalizedString,
        _defaultBuyLocalizedString, _defaultSellLocalizedString, _playersInventoryLocalizedString, _confirmSellUpgradedLocalizedString,
        _confirmSellProtectedRarityLocalizedString, _confirmSellButtonLocalizedString, _notEnoughSpaceLocalizedString;

    ShopTab _currentShopTab = ShopTab::Buy;
    Engine::Asset<ShopInventory> _shop;
    std::vector<OwnedItem> _shopInventory;  // what is left of the stock
    std::vector<Cell> _inventoryItems;      // made so far; those that aren't needed are hidden
    Cell _inspectItem;
    int _selectedIndex = 0;
    Engine::RoutineHandle _rest;

    REFLECTED
};

}
