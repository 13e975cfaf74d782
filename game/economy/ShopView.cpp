/*
 * Runs the merchant's screen, where the player buys from a shop's stock, sells from his inventory
 * and can collect some extra gold. OpenShop loads the stock by name, LoadData passes it to
 * SetShopInventory and OnEnabled fills the grid, so the shop has to be set before the view is
 * enabled. Both tabs reuse the same cells. Choosing a cell goes through InspectShopInventoryItem,
 * which updates the item card and the button, and a trade starts from that button. An essence shop
 * takes the same path with another currency and a narrower choice of things to sell.
 */
#include "game/economy/ShopView.h"

#include "engine/draw/Sprite.h"
#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/battles/CharacterBar.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/CurrencyExchangePopup.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/ShopInventory.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestItems.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/framework/UniformTextAutoSize.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/util/FloatExtensions.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

REFLECT(UI::ShopView, UI::Views::View)
    FIELD(_goldCounter)
    FIELD(_essenceCounter)
    FIELD(_goldRoot)
    FIELD(_essenceRoot)
    FIELD(_headerIcon)
    FIELD(_normalHeaderIcon)
    FIELD(_dungeonSetItemShopHeaderIcon)
    FIELD(_goldAdRoot)
    FIELD(_goldAdButton)
    FIELD(_goldAdValueLabel)
    FIELD(_inventoryLabel)
    FIELD(_buyTabButton)
    FIELD(_sellTabButton)
    FIELD(_buyTabSelected)
    FIELD(_sellTabSelected)
    FIELD(_buyTabLabel)
    FIELD(_sellTabLabel)
    FIELD(_shopInventoryItemTemplate)
    FIELD(_gridContainer)
    FIELD(_nameSizes)
    FIELD(_scrollView)
    FIELD(_itemCard)
    FIELD(_buySellButton)
    FIELD(_compareButton)
    FIELD(_buySellLabel)
    FIELD(_nothingLabel)
    FIELD(_buyLocalizedString)
    FIELD(_buyEssenceLocalizedString)
    FIELD(_sellLocalizedString)
    FIELD(_sellEssenceLocalizedString)
    FIELD(_defaultBuyLocalizedString)
    FIELD(_defaultSellLocalizedString)
    FIELD(_playersInventoryLocalizedString)
    FIELD(_confirmSellUpgradedLocalizedString)
    FIELD(_confirmSellProtectedRarityLocalizedString)
    FIELD(_confirmSellButtonLocalizedString)
    FIELD(_notEnoughSpaceLocalizedString)
    OPERATION(BuyTabPressed)
    OPERATION(SellTabPressed)
    OPERATION(InspectItemBuySellPressed)
    OPERATION(CompareItem)
    OPERATION(TryShowGoldAd)
    OPERATION(OpenShardsToEssenceExchangePopup)
END

namespace UI {

using ::Ads::AdManager;
using ::Ads::AdPlacement;
using ::Character::CharacterStat;
using ::Character::Player;
using ::Core::SaveManager;
using ::Util::ExtensionMethods::InputExtensions;
using ::World::Dungeons::DungeonManager;
using ControllerSupport::GameInput;

static constexpr Engine::Color ButtonLetters{1, 1, 1, 1}, DisabledLetters{0.294f, 0.294f, 0.294f, 1};

static Engine::Ref<UIManager> Interface() { return Services::Instance->UIManager(); }

// --- opening and closing ---

void ShopView::OpenShop(const std::string& shopName) {
    const std::string key = "shops/" + shopName;
    // A name without an asset opens nothing and reports nothing.
    if (Engine::AssetStore::Locations(key).empty()) return;
    // Lives on the stack until this call ends, so LoadData takes the asset out of it and doesn't
    // keep the pointer.
    const ShopViewData data(Engine::LoadAsset<ShopInventory>(key));
    Interface()->OpenView(this, &data);
}

void ShopView::LoadData(const Views::ViewData* data) {
    // Null and other kinds of view data both give null here and leave the shop as it was.
    if (const auto* const shop = dynamic_cast<const ShopViewData*>(data)) SetShopInventory(shop->shopInventory);
}

void ShopView::SetShopInventory(Engine::Asset<ShopInventory> shop) {
    // Comes first, because IsEssenceShop and LoadInventory below ask the new shop.
    _shop = std::move(shop);
    _shopInventory = _shop->LoadInventory();
    _headerIcon->SetPicture(IsEssenceShop() ? _dungeonSetItemShopHeaderIcon : _normalHeaderIcon);
    _goldRoot->SetActive(!IsEssenceShop());
    _goldAdRoot->SetActive(!IsEssenceShop());
    _essenceRoot->SetActive(IsEssenceShop());
}

void ShopView::OnEnabled() {
    View::OnEnabled();
    const auto player = Player::Current();
    _goldCounter->SetCharacter(player);
    _essenceCounter->SetCharacter(player);
    // Each opening starts with buying, even if the view was closed on the other tab.
    LoadTab(ShopTab::Buy);
    UpdateAdButton();
    if (const auto map = GameInput::FindMap("Shop")) map->Enable();
    player->AddListenerOnCharacterStatChanged(CharacterStat::Essence, Engine::Bind<&ShopView::OnEssenceChanged>(this));
    GameInput::OnDeviceChanged.Add(Engine::Bind<&ShopView::OnDeviceChanged>(this));
}

void ShopView::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&ShopView::OnDeviceChanged>(this));
    if (const auto map = GameInput::FindMap("Shop")) map->Disable();
    // The player may already be gone when the view closes. The device event above doesn't depend
    // on him and is removed in any case.
    if (const auto player = Player::Current())
        player->RemoveListenerOnCharacterStatChanged(CharacterStat::Essence, Engine::Bind<&ShopView::OnEssenceChanged>(this));
    View::OnDisabled();
}

// --- the counter ---

bool ShopView::IsEssenceShop() const { return _shop->IsDungeonSetItemShop(); }
// Used for paying, for earning and for the test whether he can afford it. The cells get their
// IsEssenceCost from the same question, so price and currency agree.
ResourceType ShopView::Currency() const { return IsEssenceShop() ? ResourceType::Essence : ResourceType::Gold; }

void ShopView::BuyTabPressed() {
    // Loading the open tab again would drop the choice and the scroll position.
    if (_currentShopTab != ShopTab::Buy) LoadTab(ShopTab::Buy);
}
void ShopView::SellTabPressed() {
    if (_currentShopTab != ShopTab::Sell) LoadTab(ShopTab::Sell);
}

// What he carries but doesn't wear. The collector takes only pieces of sets; what a dungeon gave for good isn't sold in there.
std::vector<ShopView::OwnedItem> ShopView::ItemsForSale() const {
    const auto player = Player::Current();
    // Sorted before the copy, so that the cells follow the order of his inventory.
    player->SortInventoryByIndex();
    std::vector<OwnedItem> items;
    std::copy_if(player->Inventory.begin(), player->Inventory.end(), std::back_inserter(items), [this](const OwnedItem& item) {
        const Rarity rarity = item->item ? item->item->Rarity : Rarity::None;
        const bool isKept = DungeonManager::IsInDungeon() && item->IsKeptInDungeons();
        // An essence shop lets a Set piece through but not a Mythic one. Quest items aren't
        // filtered out here: they are listed, and CanSell then keeps the button disabled.
        return item->item && item->equippedInSlot == ItemSlotType::None && !isKept && (!IsEssenceShop() || rarity == Rarity::Set);
    });
    return items;
}

void ShopView::LoadTab(ShopTab tab) {
    _currentShopTab = tab;
    const auto player = Player::Current();
    const bool isSelling = tab == ShopTab::Sell;
    const std::vector<OwnedItem> items = isSelling ? ItemsForSale() : _shopInventory;
    // The cells grow to the longest list so far and are never removed. After a stock of 8, a list
    // of 5 leaves 3 cells over, which get an empty item below and hide themselves.
    while (_inventoryItems.size() < items.size()) {
        _inventoryItems.push_back(Engine::Instantiate(_shopInventoryItemTemplate, _gridContainer)->Get<ShopInventoryItem>());
        _nameSizes->AddText(_inventoryItems.back()->ItemNameLabel());
    }
    for (std::size_t i = 0; i < _inventoryItems.size(); ++i) {
        // SetItem writes the price from these two fields, so they are set before it.
        _inventoryItems[i]->ShopTab = tab;
        _inventoryItems[i]->IsEssenceCost = IsEssenceShop();
        _inventoryItems[i]->SetItem(i < items.size() ? items[i] : OwnedItem(), player->Gender, isSelling);
    }
    _inventoryLabel->SetText(
        isSelling ? _playersInventoryLocalizedString.Get(player->ShownName()) : _shop->ShopNameLocalizedString().Get());

    const auto showTab = [](const auto& button, const auto& selected, const auto& label, bool isCurrent) {
        MarkTab(*button, *label, isCurrent);
        selected->SetActive(isCurrent);
    };
    showTab(_buyTabButton, _buyTabSelected, _buyTabLabel, !isSelling);
    showTab(_sellTabButton, _sellTabSelected, _sellTabLabel, isSelling);

    // The cells now hold other items, so the old choice would point at something the player never
    // picked.
    InspectShopInventoryItem({});
    _scrollView->SetVerticalPosition(1);
    _nameSizes->SetFontSizeToOptimum();
    // A gamepad needs a place to start from. With other devices nothing is chosen until the player
    // does it.
    if (GameInput::IsUsingGamepad()) SelectItemAtIndex(0, false);
}

// Called after the purse has changed, since that decides both which prices are red and whether the
// button can be pressed.
void ShopView::UpdatePrices() {
    for (const auto& cell : _inventoryItems) cell->UpdatePrice();
    UpdateButtons();
}

void ShopView::InspectShopInventoryItem(Cell cell) {
    // A finger that came down before was meant for what lay there. Nobody else has to wait.
    if (cell != _inspectItem) _buySellButton->AwaitReader(0.01f);
    // Off before on, so that choosing the same cell twice leaves it lit.
    if (_inspectItem) _inspectItem->SetHighlight(false);
    _inspectItem = cell;
    // Counts visible cells and not places in _inventoryItems. SelectNeighbour and NavigateGrid go
    // on from this number.
    _selectedIndex = cell ? GetIndexForItem(cell) : 0;
    const bool isShown = cell && cell->GetItem();
    _itemCard->Owner().SetActive(isShown);
    if (isShown) {
        cell->SetHighlight(true);
        _itemCard->InspectItem(cell->GetItem(), Player::Current(), CompareEntryContext::GenericInspect, {});
    }
    UpdateButtons();
}

void ShopView::UpdateButtons() {
    const bool isSelling = _currentShopTab == ShopTab::Sell, isShown = _inspectItem && _inspectItem->GetItem();
    // isShown is tested first because without a choice there is no item to compare with.
    _compareButton->Owner().SetActive(isShown && !Player::Current()->GetPersistentItemsForComparisonTo(_inspectItem->GetItem()).empty());
    bool isPossible = false;
    if (isShown) {
        isPossible = isSelling ? CanSell(_inspectItem->GetItem()) : CanAfford(*_inspectItem);
        const auto& text = isSelling ? IsEssenceShop() ? _sellEssenceLocalizedString : _sellLocalizedString
            : IsEssenceShop()        ? _buyEssenceLocalizedString
                                     : _buyLocalizedString;
        _buySellLabel->SetText(text.Get(_inspectItem->GetPrice()));
    } else _buySellLabel->SetText((isSelling ? _defaultSellLocalizedString : _defaultBuyLocalizedString).Get());
    // During the short rest after a trade the button can't be pressed, yet the letters keep their
    // bright colour, as that follows isPossible alone.
    _buySellButton->SetInteractable(isPossible && !_rest.IsRunning());
    _buySellLabel->SetColor(isPossible ? ButtonLetters : DisabledLetters);
    // Tells three cases apart: nothing to sell, an essence shop with no wares and an ordinary shop
    // that is sold out. It is shown while no cell is visible and is otherwise cleared to an empty
    // text.
    const char* const whyEmpty = isSelling ? "Shop/NothingToSell" : IsEssenceShop() ? "Shop/NothingFoundBelow" : "Shop/SoldOut";
    _nothingLabel->SetText(VisibleItems().empty() ? ::Localization::LocalizationHelper::GetLocalizedString(whyEmpty) : "");
}

void ShopView::InspectItemBuySellPressed() {
    // The gamepad calls this directly, past the button and its disabled state, so the rest is
    // checked here as well.
    if (_rest.IsRunning()) return;
    if (_currentShopTab == ShopTab::Sell) ConfirmTrySell(_inspectItem);
    else TryBuy(_inspectItem);
}

void ShopView::CompareItem() {
    if (_inspectItem && _inspectItem->GetItem())
        Interface()->CompareItemPopup->InspectItem(
            _inspectItem->GetItem(), Player::Current(), CompareEntryContext::GenericInspect, {}, true);
}

void ShopView::OpenShardsToEssenceExchangePopup() { Interface()->CurrencyExchangePopup->Open(ResourceType::Shards, ResourceType::Essence); }

void ShopView::PlaySound(const char* usual, const Engine::Asset<Engine::SoundEvent>& own) const {
    // A shop's own sound goes before the usual one.
    if (own) Engine::Sound::Play(own);
    else ::Audio::SoundEventReferences::PlaySound(usual);
}

// --- buying ---

bool ShopView::CanBuy(const OwnedItem& item, bool alsoCheckIfCanAfford) const {
    const bool isInStock = std::find(_shopInventory.begin(), _shopInventory.end(), item) != _shopInventory.end();
    // This compares gold. CanAfford passes false and checks the price in the shop's own currency
    // instead.
    return isInStock && (!alsoCheckIfCanAfford || Player::Current()->GetResource(ResourceType::Gold) >= item->GetShopBuyPrice());
}

bool ShopView::CanAfford(const ShopInventoryItem& cell) const {
    return CanBuy(cell.GetItem(), false) && Player::Current()->GetResource(Currency()) >= cell.GetPrice();
}

void ShopView::TryBuy(Cell cell) {
    if (!cell || !cell->GetItem() || !CanAfford(*cell)) return;
    const auto player = Player::Current();
    // Checked before paying, so a full inventory costs the player nothing.
    if (player->GetFreeInventorySlotsCount() <= 0) return Interface()->ConfirmPopup->Tell(_notEnoughSpaceLocalizedString.Get());

    // Holds the ware by its own pointer, as it leaves the stock and then the cell further down.
    const OwnedItem ware = cell->GetItem();
    // If the payment fails, stock, cell and inventory all stay as they were.
    if (!Purchase{Currency(), cell->GetPrice(), ware->item->Name, "Shop Purchase"}.Pay()) return;
    player->AddItemToInventory(ware->item, ItemSlotType::None, true);
    PlaySound("ShopBuy", _shop->OverrideBuySound());
    // If the stock doesn't deplete, the ware stays in its cell and remains chosen, nothing is
    // remembered and the button gets no rest.
    if (!_shop->StockDoesNotDeplete()) {
        std::erase(_shopInventory, ware);
        RememberPurchase(ware->ItemID);
        cell->SetItem({}, player->Gender, false);
        SelectNeighbour();
    }
    UpdatePrices();
}

// The merchant doesn't have it again until he restocks; one in a dungeon forgets with the run.
void ShopView::RememberPurchase(int itemId) const {
    const auto dungeons = DungeonManager::IsInDungeon() ? DungeonManager::Instance : Engine::Ref<DungeonManager>();
    const auto run = dungeons ? dungeons->CurrentRunData : Engine::Shared<::World::Dungeons::DungeonRunData>();
    // A reference to the pointer inside the run or the save, so that a map made on the first
    // purchase is stored there. In a dungeon without run data the purchase goes to the save. The
    // ids are kept under the shop's name, one for each purchase.
    auto& bought = run ? run->ShopBoughtInventory : SaveManager::Instance->SaveDataDTO->shopBoughtInventories;
    if (!bought) bought = NewSaveMap<std::string, std::vector<int>>();
    (*bought)[_shop->Name()].push_back(itemId);
}

// --- selling ---

bool ShopView::CanSell(const OwnedItem& item) const {
    const auto& inventory = Player::Current()->Inventory;
    // Looks in the inventory itself and not in the cells, which were filled earlier and may be out
    // of date by now.
    return std::find(inventory.begin(), inventory.end(), item) != inventory.end() && !::QuestSystem::QuestItems::IsNeeded(item->ItemID);
}

void ShopView::ConfirmTrySell(Cell cell) {
    if (!cell || !cell->GetItem()) return;
    const PersistentItem& item = *cell->GetItem();
    const Rarity rarity = item.item->Rarity;
    const bool isProtected = rarity == Rarity::Set || rarity == Rarity::Mythic || rarity == Rarity::Abyssal;
    // Inside a dungeon an upgrade is no reason to ask, but the three rarities above still are.
    const bool isUpgraded = item.ItemUpgradeLevel() > 0 && !DungeonManager::IsInDungeon();
    if (!isProtected && !isUpgraded) return TrySell(cell);
    // If both reasons hold, the upgrade decides the question: a Set piece at level 3, sold outside
    // a dungeon, gets the text about upgrades.
    Interface()->ConfirmPopup->QueryInput(isUpgraded
            ? _confirmSellUpgradedLocalizedString.Get()
            : _confirmSellProtectedRarityLocalizedString.Get(RarityExtensions::GetLocalizedName(rarity)),
        {this,
            [this, cell](bool yes) {
                // The answer comes later, so TrySell checks the cell and its item once more.
                if (yes) TrySell(cell);
            }},
        _confirmSellButtonLocalizedString.Get(), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red, 0,
        ConfirmPopupTextStyle::Merriweather);
}

void ShopView::TrySell(Cell cell) {
    if (!cell || !cell->GetItem() || !CanSell(cell->GetItem())) return;
    const auto player = Player::Current();
    // Read while the cell still holds the item, because GetPrice needs it.
    const int price = cell->GetPrice();
    player->RemoveItemFromInventory(cell->GetItem());
    player->AddResource(Currency(), price, "Shop Sale");
    // The collector may want to sell it back.
    if (IsEssenceShop()) _shopInventory = _shop->LoadInventory();
    PlaySound("ShopSell", _shop->OverrideSellSound());
    // Emptying the cell hides it. SelectNeighbour counts visible cells, so this has to come before
    // it.
    cell->SetItem({}, player->Gender, true);
    SelectNeighbour();
}

// --- from cell to cell ---

std::vector<ShopView::Cell> ShopView::VisibleItems() const {
    // Built anew on each call, so an index taken from it is good until a cell is filled or hidden.
    std::vector<Cell> visible;
    std::copy_if(
        _inventoryItems.begin(), _inventoryItems.end(), std::back_inserter(visible), [](const Cell& cell) { return cell->IsVisible(); });
    return visible;
}

int ShopView::GetIndexForItem(const Cell& cell) const {
    const auto visible = VisibleItems();
    const auto found = std::find(visible.begin(), visible.end(), cell);
    // A hidden or unknown cell gives -1, which SelectItemAtIndex treats as no choice.
    return found == visible.end() ? -1 : static_cast<int>(found - visible.begin());
}

void ShopView::SelectItemAtIndex(int index, bool scroll) {
    const auto visible = VisibleItems();
    // An empty list reaches this as -1 and clears the card instead of reading past the end.
    if (index < 0 || index >= static_cast<int>(visible.size())) return InspectShopInventoryItem({});
    const Cell cell = visible[static_cast<std::size_t>(index)];
    InspectShopInventoryItem(cell);
    if (scroll) ScrollToItem(cell);
}

void ShopView::SelectNeighbour() {
    // The traded cell is hidden by now, so the same index already means the next item. Trading
    // item 2 of 5 chooses the former item 3; trading the last one, 4, is capped to 3; after the
    // only one the result is -1 and nothing is chosen.
    SelectItemAtIndex(std::min(_selectedIndex, static_cast<int>(VisibleItems().size()) - 1), true);
    // A new rest replaces one that is still running, so that the older one can't end it early.
    _rest.Stop();
    _rest = StartRoutine(RestButton());
    // The update made while choosing the neighbour came before the rest began. This one disables
    // the button.
    UpdateButtons();
}

Engine::Routine ShopView::RestButton() {
    co_await Engine::RealSeconds(0.5);
    // Cleared by hand because this routine hasn't ended yet, and UpdateButtons enables the button
    // only if _rest isn't running.
    _rest = {};
    UpdateButtons();
}

void ShopView::NavigateGrid(Engine::Vector2 direction) {
    // Each axis needs more than half a tilt and becomes a single step. Up is positive on the stick
    // but means an earlier row, so its sign is turned round.
    const int columnStep = direction.X > 0.5f ? 1
        : direction.X < -0.5f                 ? -1
                                              : 0,
              rowStep = direction.Y > 0.5f ? -1
        : direction.Y < -0.5f              ? 1
                                           : 0;
    if (columnStep == 0 && rowStep == 0) return;
    const int lastRow = std::max(static_cast<int>(VisibleItems().size()) - 1, 0) / GridColumns;
    // The column is either 0 or 1. From column 0 a step right gives 1; from column 1 another step
    // right gives 2, which still ends as 1; a step left from 0 stays at 0.
    const int column = _selectedIndex % GridColumns + columnStep > 0 ? 1 : 0;
    // Rows stop at both ends. With two columns and 7 visible cells the last row is 6 / 2 = 3, and
    // one step down from index 3 goes to row 2, column 1, which is index 5.
    const int row = std::clamp(_selectedIndex / GridColumns + rowStep, 0, lastRow);
    SelectItemAtIndex(row * GridColumns + column, true);
}

void ShopView::ScrollToItem(const Cell& cell) {
    // Cells may just have been hidden or filled, so the layout is brought up to date before places
    // are measured.
    Engine::Layout::RebuildNow(*_scrollView->Content());
    const auto place = cell->Owner().Get<Engine::RectTransform>();
    // Vertical places are negative below the top of the content, so the sign is turned to compare
    // them with the scroll offset.
    const float top = -place->OffsetMax().Y, bottom = top + place->Height(), window = _scrollView->Viewport()->Height();
    Engine::Vector2 offset = _scrollView->ContentOffset();
    // Scrolls no further than needed. In a window of 500 at offset 0, a cell from 600 to 800 moves
    // the offset to 300; at offset 700 the same cell moves it back to 600. A cell in full view
    // changes nothing.
    if (offset.Y > top) offset.Y = top;
    else if (bottom > offset.Y + window) offset.Y = bottom - window;
    else return;
    // Stops a scroll still under way, which could carry the list on from the new place.
    _scrollView->StopMovement();
    _scrollView->SetContentOffset(offset);
}

// --- keys and gamepads ---

void ShopView::OnDeviceChanged(ControllerSupport::InputDeviceType device) {
    // Picking up a gamepad gives it a place to start from, but doesn't replace what the player has
    // already chosen.
    if (device == ControllerSupport::InputDeviceType::Gamepad && !_inspectItem) SelectItemAtIndex(0, false);
}

void ShopView::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) {
        // Used up here so that the same press doesn't also reach whatever lies behind this view.
        // The return keeps the closing view from handling more input in this frame.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return CloseViaViewManager();
    }
    if (!GameInput::IsUsingGamepad()) return;
    // Drops the focus of the interface itself, because the view keeps its own choice and moves it
    // in NavigateGrid.
    Engine::UiEvents::Select(nullptr);
    if (InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) BuyTabPressed();
    else if (InputExtensions::Triggered(GameInput::Instance->TabRightAction())) SellTabPressed();
    // Comes before the trade and the comparison, so both act on the cell that was reached in this
    // frame.
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction)) NavigateGrid(direction);
    if (_inspectItem && InputExtensions::Triggered(GameInput::FindAction("Shop/Buy & Sell"))) InspectItemBuySellPressed();
    // The button is hidden when there is nothing to compare with, and its key follows that.
    if (_compareButton->Owner().IsActive() && InputExtensions::Triggered(GameInput::FindAction("Shop/Compare"))) CompareItem();
    if (InputExtensions::Triggered(GameInput::FindAction("Shop/Show Gold Ad"))) TryShowGoldAd();
}

// --- some gold for nothing ---

AdPlacement ShopView::GetGoldAdPlacement() { return DungeonManager::IsInDungeon() ? AdPlacement::ShopGoldDungeon : AdPlacement::ShopGold; }

int ShopView::GetAmountOfGoldForAd() const {
    // A fixed amount in dungeons, whatever the player's level.
    if (DungeonManager::IsInDungeon()) return 50;
    const float progress = static_cast<float>(std::max(Player::Current()->Level() - 1, 0)) / 49;
    // Grows with the square of the level: 15 at level 1, 117 at level 8, 1211 at level 25 and 5000
    // at level 50. It isn't capped, so higher levels get more.
    return ::Util::ExtensionMethods::FloatExtensions::RoundToInt(15 + 4985 * progress * progress);
}

// Worked out on opening and after a payout. Three limits must all allow it: the one for the day,
// two uses in each dungeon run and ten minutes since the last time.
void ShopView::UpdateAdButton() {
    static constexpr int UsesInRun = 2, SecondsBetween = 600;
    const AdPlacement placement = GetGoldAdPlacement();
    const auto dungeons = DungeonManager::Instance;
    // Without run data there is no count to go by, so this limit doesn't apply.
    const bool isUsedUp =
        DungeonManager::IsInDungeon() && dungeons && dungeons->CurrentRunData && dungeons->CurrentRunData->GoldAdsWatched >= UsesInRun;
    const auto sinceLast = Engine::DateTime::UtcNow() - SaveManager::Instance->SaveDataDTO->dailyStats->GetAdsLastWatchedTimeUtc(placement);
    // A clock that was set back doesn't hide it for years.
    const bool isRested = std::abs(sinceLast.TotalSeconds()) >= SecondsBetween;
    const bool isShown = AdManager::MayPlayAdToday(placement) && !isUsedUp && isRested;
    _goldAdButton->Owner().SetActive(isShown);
    if (isShown)
        _goldAdValueLabel->SetText("+" + std::to_string(GetAmountOfGoldForAd()) + " <size=130%><voffset=-0.15em>" +
            ResourceTypeExtensions::GetSpriteAsset(ResourceType::Gold) + "</voffset></size>");
}

void ShopView::TryShowGoldAd() {
    // The gamepad key calls this directly, so a hidden button has to be refused here.
    if (!_goldAdButton->Owner().IsActiveInHierarchy()) return;
    // Hidden before the payout, so a second press in the meantime is refused by the test above.
    // UpdateAdButton decides at the end whether it comes back.
    _goldAdButton->Owner().SetActive(false);
    AdManager::IncreaseAdsWatched(GetGoldAdPlacement(), 1);
    OnShowAdResult(true);
}

void ShopView::OnShowAdResult(bool wasEarned) {
    if (wasEarned) {
        // Worked out again with the same formula as the label, so the two agree while level and
        // place stay the same.
        const int amount = GetAmountOfGoldForAd();
        Player::Current()->AddResource(ResourceType::Gold, amount, "Shop Gold Ad");
        Services::Instance->NotificationsManager->AddNotification(
            "+" + std::to_string(amount) + ResourceTypeExtensions::GetSpriteAsset(ResourceType::Gold), NotificationType::Rewards);
        SaveManager::Instance->AutoSaveSoon();
        if (DungeonManager::IsInDungeon() && DungeonManager::Instance->CurrentRunData)
            ++DungeonManager::Instance->CurrentRunData->GoldAdsWatched;
        // The new gold may have made some red prices affordable.
        UpdatePrices();
    }
    UpdateAdButton();
}

}
