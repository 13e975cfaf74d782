/*
 * Runs the forge page, where bloodstones buy a chance to raise a chosen piece of equipment by one
 * level, and where they can be taken out again or bought for shards. ItemSelected sets the item
 * that the cards, buttons and chance are drawn from. Forge checks the request and starts
 * ForgeRoutine, which settles and saves the result before it plays the animation. While that runs,
 * _isForging keeps other actions out. Failure counts are static and outlive the page, while the
 * boost is worked out from a time in the save.
 */
#include "game/economy/BloodstoneCraftingView.h"

#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/ItemType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Achievement.h"
#include "game/progression/AchievementsManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/CraftingItemSelectionPanel.h"
#include "game/util/Formulas.h"
#include "game/util/InputExtensions.h"
#include "game/util/StringExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/objects/PremiumChestType.h"

REFLECT(UI::Bloodstone_Crafting::BloodstoneCraftingView, UI::Views::View)
    FIELD(_header)
    FIELD(_bloodstoneCounter)
    FIELD(_shardsCounter)
    FIELD(_forgeBoostButton)
    FIELD(_forgeBoostValueLabel)
    FIELD(_conversionDropdownRoot)
    FIELD(_conversionLabels)
    FIELD(_chestOffer)
    FIELD(_forgePanel)
    FIELD(_selectItemPanel)
    FIELD(_inputBlockerDuringForge)
    FIELD(_selectItemButton)
    FIELD(_selectOtherItemButton)
    FIELD(_interactionRoot)
    FIELD(_successRateLabel)
    FIELD(_bloodstoneSelectionLabel)
    FIELD(_bloodstoneSelectionRoot)
    FIELD(_forgeButton)
    FIELD(_unbindButton)
    FIELD(_lava)
    FIELD(_lavaSurface)
    FIELD(_successRoot)
    FIELD(_failureRoot)
    FIELD(_successGlow)
    FIELD(_leftItemEntry)
    FIELD(_rightItemEntry)
    FIELD(_rightEmptyRoot)
    FIELD(_fullyUpgradedRoot)
    FIELD(_lavaAnimationDuration)
    FIELD(_lavaSound)
    OPERATION(OpenSelectItemPanel)
    OPERATION(DecreaseBloodstones)
    OPERATION(IncreaseBloodstones)
    OPERATION(Forge)
    OPERATION(Unbind)
    OPERATION(TryShowAd)
    OPERATION(ToggleConversionDropdown)
    OPERATION(ConvertShardsToBloodstones)
    OPERATION(CloseButtonClicked)
END

namespace UI::Bloodstone_Crafting {

using ::Ads::AdManager, ::Ads::AdPlacement;
using ::Audio::SoundEventReferences;
using ::Character::CharacterStat, ::Character::Player;
using ::ControllerSupport::GameInput;
using ::Core::SaveManager;
using ::Localization::LocalizationHelper;
using ::Util::Formulas;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

static constexpr const char* Flame = "<sprite=\"ForgeFire\" index=0>";
static constexpr float AdBoostSeconds = 3600, AdBoostAmount = 0.1f, FadeDuration = 0.5f, GlowStays = 0.25f;
// Both offers have the same rate of 10 shards for a bloodstone. The list counts its entries from
// 1, so entry 2 is the offer at index 1.
static constexpr struct {
    int Shards, Bloodstones;
    const char* Sound;
} Offers[] = {{10, 1, "ConvertShards"}, {100, 10, "ConvertManyShards"}};
// It follows the length of the table: another offer moves the chest down by one, and
// _conversionLabels then needs one more label.
static constexpr int ChestOffer = static_cast<int>(std::size(Offers));  // the last one: the day's chest of bloodstones

// Compares calendar days by the local clock, so the chest is back after midnight and not 24 hours
// after the last one.
static bool IsChestOffered() {
    return SaveManager::Instance->SaveDataDTO->lastBloodstonePremiumChestOpenedDate.Date() != Engine::DateTime::Now().Date();
}

static std::string Sign(ResourceType type) { return ResourceTypeExtensions::GetSpriteAsset(type); }

static void Tell(const std::string& key) { ::UIManager::Current()->ConfirmPopup->Tell(LocalizationHelper::GetLocalizedString(key)); }

// --- what makes a try likelier ---

static std::map<int, int> failures;
// The counts are held in memory and not in the save. Being static, they would carry over into a
// new start of the game's state if this did not clear them.
static const Engine::Startup reset(Engine::StartupWave::Resets, [] { failures.clear(); });

// Looks the item up without adding it, so asking leaves no empty entries behind; an item that is
// missing has no failures.
int BloodstoneCraftingView::GetBloodstoneForgeFailureCount(int itemId) {
    const auto found = failures.find(itemId);
    return found == failures.end() ? 0 : found->second;
}
void BloodstoneCraftingView::IncrementBloodstoneForgeFailureCount(int itemId) { ++failures[itemId]; }
void BloodstoneCraftingView::ResetBloodstoneForgeFailureCount(int itemId) { failures.erase(itemId); }

// The boost has no flag of its own: it is on while the last watched time lies less than an hour
// away. Without the absolute value, a time in the future would give a negative span, and the boost
// would last until the clock had caught up and another hour had passed.
bool BloodstoneCraftingView::IsForgeAdBoostActive() {
    const auto since =
        Engine::DateTime::UtcNow() - SaveManager::Instance->SaveDataDTO->dailyStats->GetAdsLastWatchedTimeUtc(AdPlacement::ForgeBoost);
    return std::abs(since.TotalSeconds()) < AdBoostSeconds;  // also for a clock that was set back
}
bool BloodstoneCraftingView::IsForgeBoostActive() { return GetForgeBoostAmount() > 0; }
// The two parts are added as shares: an upgrade worth 0.05 and the advertisement's 0.1 make 0.15.
// The upgrade counts inside a dungeon only, the advertisement everywhere.
float BloodstoneCraftingView::GetForgeBoostAmount() {
    using namespace ::World::Dungeons;
    const float below = DungeonManager::IsInDungeon()
        ? DungeonPermanentUpgradeExtensions::GetValue(DungeonPermanentUpgrade::ForgeChance,
              DungeonManager::Instance->GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::ForgeChance))
        : 0;
    return below + (IsForgeAdBoostActive() ? AdBoostAmount : 0);
}

// --- opening and closing ---

void BloodstoneCraftingView::OnStarted() {
    View::OnStarted();
    // ShowChance and the forging use the item's definition without testing it, so an entry without
    // one must not get through here.
    _selectItemPanel->ValidItemPredicate = [](const PersistentItem& item) {
        return item.item && item.item->ItemType == ::ItemType::Equipment;
    };
    _selectItemPanel->ItemSelectedAction = {this, &BloodstoneCraftingView::ItemSelected};
    _selectItemPanel->CloseRequestedAction = {this, &BloodstoneCraftingView::CloseSelectItemPanel};
}

// The page opens without an item each time, which also clears the leftovers of an animation that
// closing had cut short.
void BloodstoneCraftingView::OnEnabled() {
    View::OnEnabled();
    ItemSelected({});
    ShowCounters({});
    ShowBoostButton();
    for (const CharacterStat stat : {CharacterStat::BloodStone, CharacterStat::PremiumCurrency})
        Player::Current()->AddListenerOnCharacterStatChanged(stat, Engine::Bind<&BloodstoneCraftingView::ShowCounters>(this));
    if (const auto map = GameInput::FindMap("Forge")) map->Enable();
}

void BloodstoneCraftingView::OnDisabled() {
    if (const auto map = GameInput::FindMap("Forge")) map->Disable();
    // The player may already be gone when the page is torn down. The stats must be the same as in
    // OnEnabled, or a listener stays behind.
    if (const auto player = Player::Current())
        for (const CharacterStat stat : {CharacterStat::BloodStone, CharacterStat::PremiumCurrency})
            player->RemoveListenerOnCharacterStatChanged(stat, Engine::Bind<&BloodstoneCraftingView::ShowCounters>(this));
    // Something else may have closed it in the middle of the work.
    _forgeRoutine.Stop();
    Engine::Sound::Stop(_lavaSound);
    // A stopped routine never reaches its own last steps, so the flag and the blocker are put back
    // here. The forging itself is not lost, as its result was saved before the animation began.
    _isForging = false;
    _inputBlockerDuringForge->SetActive(false);
    _conversionDropdownRoot->SetActive(false);
    View::OnDisabled();
}

// Closes one layer at a time: the item selection first, and the page on the next call.
void BloodstoneCraftingView::CloseButtonClicked() {
    if (_isForging) return;
    if (_selectItemPanel->Owner().IsActive()) CloseSelectItemPanel();
    else CloseViaViewManager();
}

void BloodstoneCraftingView::ShowHeader(const std::string& key) {
    _header->SetText("<sprite=\"BulletPointSmall\" index=0>" + LocalizationHelper::GetLocalizedString("Forge/Header/" + key));
}

// The stat is not looked at, as both counters are written on each change. The chance follows
// because the stones owned limit how many can be put in.
void BloodstoneCraftingView::ShowCounters(CharacterStat) {
    const auto player = Player::Current();
    _bloodstoneCounter->SetText(Sign(ResourceType::BloodStone) + " " + std::to_string(player->GetResource(ResourceType::BloodStone)));
    _shardsCounter->SetText(Sign(ResourceType::Shards) + " " + std::to_string(player->GetResource(ResourceType::Shards)));
    ShowChance();
}

// --- what lies on the anvil ---

void BloodstoneCraftingView::OpenSelectItemPanel() {
    if (_isForging) return;
    _forgePanel->SetActive(false);
    _selectItemPanel->Owner().SetActive(true);
    _conversionDropdownRoot->SetActive(false);
    ShowHeader("ChooseItem");
}

void BloodstoneCraftingView::CloseSelectItemPanel() {
    _selectItemPanel->Owner().SetActive(false);
    _forgePanel->SetActive(true);
    _conversionDropdownRoot->SetActive(false);
    ShowHeader("TheForge");
}

// Also called with nothing, to clear the anvil, and with the same item, to redraw it after a
// change. The item is stored first because the Show methods below read it.
void BloodstoneCraftingView::ItemSelected(Engine::Shared<PersistentItem> item) {
    _selectedItem = std::move(item);
    // Zero is no amount to forge with; ShowChance lifts it to the least that is needed.
    if (_selectedItem) _bloodstonesToUse = 0;  // what the next level needs
    _forgeButton->AwaitReader();
    ShowCards();
    ShowInteractables();
    ShowChance();
    CloseSelectItemPanel();
    // Nothing goes on of a work that was broken off.
    const auto show = [](auto& thing, float alpha) {
        // A fade still running would overwrite the new value on its next step, so it has to go
        // first.
        Engine::Tween::KillAll(&thing);
        thing.SetAlpha(alpha);
    };
    show(*_successRoot, 0);
    show(*_failureRoot, 0);
    show(*_successGlow, 0);
    show(*_lava, 0);
    show(*_interactionRoot, 1);
    _lava->SetFillAmount(0);
}

// Tells three cases apart: no item, one that can rise, and one at the highest level. The right
// side is empty in the first and the last, and the last has its own notice as well.
void BloodstoneCraftingView::ShowCards() {
    const bool canRise = _selectedItem && _selectedItem->ItemUpgradeLevel() < PersistentItem::MaxUpgradeLevel;
    _selectItemButton->SetActive(!_selectedItem);
    _selectOtherItemButton->SetActive(static_cast<bool>(_selectedItem));
    _leftItemEntry->Owner().SetActive(static_cast<bool>(_selectedItem));
    _rightItemEntry->Owner().SetActive(canRise);
    _rightEmptyRoot->SetActive(!canRise);
    _fullyUpgradedRoot->SetActive(_selectedItem && !canRise);
    const auto player = Player::Current();
    if (_selectedItem) _leftItemEntry->InspectItem(_selectedItem, player, CompareEntryContext::GenericInspect, {});
    if (!canRise) return;
    // The preview raises a clone, so the real item keeps its level until the forging succeeds.
    const auto next = _selectedItem->GetClone(false, false);
    next->SetItemUpgradeLevel(_selectedItem->ItemUpgradeLevel() + 1);
    _rightItemEntry->InspectItem(next, player, CompareEntryContext::GenericInspect, {}, _selectedItem, player);
}

// What he took along below the gate is a copy: its stones are still in the real one.
static bool CanUnbind(const PersistentItem& item) {
    return item.ItemUpgradeLevel() > 0 && item.Flags != PersistentItemFlags::BroughtIntoDungeon;
}

// At the highest level the stone selection and the forge button go, but the page stays usable for
// unbinding.
void BloodstoneCraftingView::ShowInteractables() {
    _interactionRoot->Owner().SetActive(static_cast<bool>(_selectedItem));
    if (!_selectedItem) return;
    const int level = _selectedItem->ItemUpgradeLevel();
    _bloodstoneSelectionRoot->SetActive(level < PersistentItem::MaxUpgradeLevel);
    _forgeButton->Owner().SetActive(level < PersistentItem::MaxUpgradeLevel);
    _unbindButton->Owner().SetActive(CanUnbind(*_selectedItem));
}

// Sets no bounds itself; ShowChance brings the number back into range before it is shown.
void BloodstoneCraftingView::ChangeBloodstones(int difference) {
    _bloodstonesToUse += difference;
    ShowChance();
}

// More than a display: it also corrects _bloodstonesToUse, so it has to run after each change of
// the item, the number or the stones owned.
void BloodstoneCraftingView::ShowChance() {
    if (!_selectedItem || _selectedItem->ItemUpgradeLevel() >= PersistentItem::MaxUpgradeLevel) return;
    const Item& definition = *_selectedItem->item;
    const int level = _selectedItem->ItemUpgradeLevel();
    const int needed = Formulas::GetRequiredBloodstonesForItemUpgrade(definition, level);
    const int owned = Player::Current()->GetResource(ResourceType::BloodStone);
    // With 5 needed and 12 owned the choice runs from 5 to 12. With 3 owned it stays at 5, shown
    // in red. The inner maximum is needed because a clamp with its upper bound below its lower one
    // is undefined.
    _bloodstonesToUse = std::clamp(_bloodstonesToUse, needed, std::max(needed, owned));
    _bloodstoneSelectionLabel->SetText(
        Sign(ResourceType::BloodStone) + (owned < needed ? " <#ff4040>" : " <#ffffff>") + std::to_string(_bloodstonesToUse) + "</color>");
    // Rounds to whole percent, so 0.347 becomes 35%.
    const auto percent = [](float share) { return std::to_string(std::lrint(share * 100)) + "%"; };
    std::string chance = percent(Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(definition, level, _bloodstonesToUse));
    // The boost stands beside the chance as a separate amount, such as 60% +10%, and is not added
    // into the first number.
    if (IsForgeBoostActive())
        chance += ::Util::ExtensionMethods::StringExtensions::AddHighlight(" +" + percent(GetForgeBoostAmount()) + Flame);
    _successRateLabel->SetText(chance);
}

// --- the work ---

void BloodstoneCraftingView::SetIsForging(bool isForging) {
    _isForging = isForging;
    _inputBlockerDuringForge->SetActive(isForging);
    ShowHeader(isForging ? "Forging" : "TheForge");
}

void BloodstoneCraftingView::Forge() {
    _conversionDropdownRoot->SetActive(false);
    if (_isForging || !_selectedItem || _selectedItem->ItemUpgradeLevel() >= PersistentItem::MaxUpgradeLevel) return;
    // The two tests differ: this one is about the number chosen, the next about the stones owned.
    // The page can show a number that the player cannot pay, because ShowChance does not go below
    // what is needed.
    if (_bloodstonesToUse < Formulas::GetRequiredBloodstonesForItemUpgrade(*_selectedItem->item, _selectedItem->ItemUpgradeLevel()))
        return Tell("Forge/Notification/NotEnoughBloodstonesSelected");
    if (Player::Current()->GetResource(ResourceType::BloodStone) < _bloodstonesToUse)
        return Tell("Forge/Notification/NotEnoughBloodstones");
    // Refused before anything is spent, since the result has to be saved as soon as it is known.
    if (!SaveManager::Instance->CanSave()) return Tell("Forge/Notification/CanNotForge");
    // The handle is kept so that OnDisabled can stop the animation.
    _forgeRoutine = StartRoutine(ForgeRoutine());
}

// Who wears it feels it at once, and it is kept whatever happens to the page.
void BloodstoneCraftingView::AfterChange() {
    SaveManager::Instance->AutoSave();
    if (_selectedItem->equippedInSlot == ItemSlotType::None) return;
    const auto player = Player::Current();
    // The cache goes before the notices, or listeners that ask for a stat would get the value from
    // before the change. An item that is not worn has no part in the stats and never comes this
    // far.
    player->ClearAllCachedCharacterStatModifications();
    player->OnCharacterStatChanged(CharacterStat::Armor);
    for (const auto& bonus : _selectedItem->GetItemBonuses()) player->OnCharacterStatChanged(bonus.CharacterStat);
}

// All that counts happens before the first wait: the roll, the payment, the new level and the
// save. Closing the page during the animation can therefore neither undo a failure nor lose a
// success.
Engine::Routine BloodstoneCraftingView::ForgeRoutine() {
    SetIsForging(true);
    // The routine holds its own reference, so the item stays the same one, and alive, over all the
    // waits.
    const auto item = _selectedItem;
    const int level = item->ItemUpgradeLevel();
    // Rolled before the payment and the failure count, because both change what the chance rests
    // on. Paying 10 of 12 stones leaves 2, and the redraw that follows may already set
    // _bloodstonesToUse to another number.
    const bool isSuccess = ::Util::HelperMethods::RollChance(
        Formulas::GetSuccessProbabilityForBloodstoneItemUpgrade(*item->item, level, _bloodstonesToUse, true, true));
    // The stones are gone whether the roll succeeded or not.
    Player::Current()->RemoveResource(ResourceType::BloodStone, _bloodstonesToUse, "Forge");
    if (isSuccess) {
        item->SetItemUpgradeLevel(level + 1);
        ResetBloodstoneForgeFailureCount(item->ItemID);
    } else IncrementBloodstoneForgeFailureCount(item->ItemID);
    // Set before AfterChange, so that it goes into the same save.
    SaveManager::Instance->SaveDataDTO->hasUsedBloodstoneForge = true;
    AfterChange();

    SoundEventReferences::PlaySound("ForgeStart");
    Engine::Sound::Play(_lavaSound);
    _successRoot->SetAlpha(0);
    _failureRoot->SetAlpha(0);
    _lava->SetAlpha(1);
    _lava->SetFillAmount(0);
    // Not awaited, so the controls fade out while the lava rises.
    Engine::FadeTo(*_interactionRoot, 0, FadeDuration);
    co_await Engine::FillTo(*_lava, 1, _lavaAnimationDuration).SetEase(Engine::Ease::Linear);

    SoundEventReferences::PlaySound(isSuccess ? "ForgeSuccess" : "ForgeFailure");
    // The cards wait for the lava to reach the top; redrawn earlier, they would give the result
    // away. After a failure the item is unchanged and they can stay.
    if (isSuccess) ShowCards();
    co_await Engine::FadeTo(isSuccess ? *_successRoot : *_failureRoot, 1, FadeDuration);
    if (isSuccess) {
        co_await Engine::FadeTo(*_successGlow, 1, FadeDuration);
        co_await Engine::Seconds(GlowStays);
        co_await Engine::FadeTo(*_successGlow, 0, FadeDuration);
    }
    Engine::Sound::Stop(_lavaSound);
    // The controls are still invisible here, so buttons that no longer apply, as at the highest
    // level, vanish before the fade brings the rest back.
    ShowInteractables();
    ShowChance();
    Engine::FadeTo(*_lava, 0, FadeDuration);
    co_await Engine::FadeTo(*_interactionRoot, 1, FadeDuration);
    // Input is released last, when the controls are fully visible again.
    SetIsForging(false);
    ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_BLOODSTONEFORGE);
    // Forge refuses an item at the highest level, so finding it there now means that this very try
    // has reached it.
    if (item->ItemUpgradeLevel() == PersistentItem::MaxUpgradeLevel)
        ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_MAXBLOODSTONE);
}

void BloodstoneCraftingView::Unbind() {
    _conversionDropdownRoot->SetActive(false);
    if (_isForging || !_selectedItem || !CanUnbind(*_selectedItem)) return;
    if (!SaveManager::Instance->CanSave()) return Tell("Forge/Notification/CanNotUnbind");
    // Worked out for the question alone. UnbindNow does it again when the answer comes.
    const int stones = Formulas::GetBloodstoneReturnForUnbind(*_selectedItem->item, _selectedItem->ItemUpgradeLevel());
    ::UIManager::Current()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("Forge/ConfirmUnbind", stones),
        {this,
            [this](bool yes) {
                if (yes) UnbindNow();
            }},
        LocalizationHelper::GetLocalizedString("Forge/UnbindAction"), ConfirmPopup::CancelLocalizedString().Get());
}

void BloodstoneCraftingView::UnbindNow() {
    // The answer comes later than the question, so the item is tested once more; with none chosen
    // or nothing left in it, nothing is paid out.
    if (!_selectedItem || _selectedItem->ItemUpgradeLevel() == 0) return;
    // Has to be read before the level is set to 0, because the return depends on it.
    const int stones = Formulas::GetBloodstoneReturnForUnbind(*_selectedItem->item, _selectedItem->ItemUpgradeLevel());
    Player::Current()->AddResource(ResourceType::BloodStone, stones, "Unbind");
    _selectedItem->SetItemUpgradeLevel(0);
    AfterChange();
    SoundEventReferences::PlaySound("Unbind");
    // Choosing the same item again redraws the cards, buttons and chance for level 0.
    ItemSelected(_selectedItem);
}

// --- a better chance, for an hour ---

void BloodstoneCraftingView::ShowBoostButton() {
    // Hidden when the day's uses are gone and also while a boost runs, so the hour cannot be
    // restarted halfway through.
    _forgeBoostButton->Owner().SetActive(AdManager::MayPlayAdToday(AdPlacement::ForgeBoost) && !IsForgeAdBoostActive());
    _forgeBoostValueLabel->SetText(
        LocalizationHelper::GetLocalizedString("Forge/Boost", std::lrint(AdBoostAmount * 100)) + " <size=140%>" + Flame);
}

void BloodstoneCraftingView::TryShowAd() {
    // The button's visibility is the permission. The gamepad calls this method without pressing
    // the button, so it has to be tested here.
    if (!_forgeBoostButton->Owner().IsActive()) return;
    // This starts the boost: IsForgeAdBoostActive reads the time that is written along with the
    // count. Both parts of the page are then redrawn from it.
    AdManager::IncreaseAdsWatched(AdPlacement::ForgeBoost, 1);
    ShowBoostButton();
    ShowChance();
}

// --- bloodstones for shards ---

void BloodstoneCraftingView::ToggleConversionDropdown() {
    // The labels are written on each toggle, so the chest's price and whether it is still offered
    // are up to date when the list opens.
    const bool opens = !_conversionDropdownRoot->IsActive();
    _conversionDropdownRoot->SetActive(opens);
    const auto write = [this](int offer, int bloodstones, int shards) {
        _conversionLabels.at(static_cast<std::size_t>(offer))
            ->SetText("<#ffdb73>+" + std::to_string(bloodstones) + "</color>" + Sign(ResourceType::BloodStone) + " " +
                std::to_string(shards) + Sign(ResourceType::Shards));
    };
    for (int i = 0; i < ChestOffer; ++i) write(i, Offers[i].Bloodstones, Offers[i].Shards);
    write(ChestOffer, PremiumChestPopup::BloodstoneAmount, PremiumChestPopup::GetCost(::World::PremiumChestType::Bloodstone));
    _chestOffer->SetActive(IsChestOffered());
    // The cursor starts afresh, without an entry left over from the last time.
    _conversionCursor.Leave();
}

// Entries count from 1: the first two are the exchanges, 10 shards for 1 bloodstone and 100 for
// 10, and 3 is the chest. Other numbers throw.
void BloodstoneCraftingView::ConvertShardsToBloodstones(int entry) {
    if (entry == ChestOffer + 1) {
        _conversionDropdownRoot->SetActive(false);
        // Tested again on picking: without an offer the entry does no more than close the list.
        if (IsChestOffered()) ::UIManager::Current()->PremiumChestPopup->OpenChest(::World::PremiumChestType::Bloodstone);
        return;
    }
    if (entry < 1 || entry > ChestOffer) throw Engine::OutOfRangeError("entry", entry);
    const auto offer = Offers[entry - 1];
    const Purchase exchange{ResourceType::Shards, offer.Shards, "Forge"};
    exchange.Ask(LocalizationHelper::GetLocalizedString("Forge/ConfirmExchange/Message", offer.Shards, offer.Bloodstones),
        LocalizationHelper::GetLocalizedString("Forge/ConfirmExchange/Exchange"),
        {this, [exchange, offer] {
             // Payment is taken on the answer, not on the question. If it fails, no bloodstones
             // are given and no sound is played.
             if (!exchange.Pay()) return;
             Player::Current()->AddResource(ResourceType::BloodStone, offer.Bloodstones, "Forge");
             SoundEventReferences::PlaySound(offer.Sound);
         }});
}

// --- keys and gamepads ---

void BloodstoneCraftingView::RollLava() {
    // The fill amount runs from 0 to 1 and so serves directly as an anchor: at 0.4 the surface
    // lies at 40% of its parent's height, on top of the lava. At 0 it is hidden.
    const float height = _lava->FillAmount();
    _lavaSurface->SetAlpha(height > 0 ? _lava->Alpha() : 0);
    _lavaSurface->Rectangle().SetAnchors({0, height}, {1, height});
    // Sways up to 60 units to either side, once in about 3.1 seconds. Unscaled time keeps it
    // moving while the game's time is slowed or stopped.
    _lavaSurface->Rectangle().SetAnchoredPosition({60 * static_cast<float>(std::sin(Engine::Time::UnscaledNow() * 2)), 0});
}

void BloodstoneCraftingView::OnFrame() {
    RollLava();
    // Compares with the last frame and stores the new value in one step, so the page is redrawn on
    // the frame when a boost starts or runs out and not on the others.
    if (const bool isActive = IsForgeAdBoostActive(); isActive != std::exchange(_wasForgeBonusTimerActiveLastFrame, isActive)) {
        ShowChance();
        ShowBoostButton();
    }
    // The lava and the boost's timer come before this line because they must go on during forging,
    // when input is ignored.
    if (!HasInput() || _isForging || !GameInput::Instance || _selectItemPanel->Owner().IsActive()) return;
    if (GameInput::WasCancelled()) {
        // Used up here, so that the same press is not taken again by something else that listens
        // for it.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        if (_conversionDropdownRoot->IsActive()) ToggleConversionDropdown();
        else CloseButtonClicked();
    } else if (GameInput::IsUsingGamepad()) OnFrameWithGamepad();
    else _conversionCursor.Leave();
}

void BloodstoneCraftingView::OnFrameWithGamepad() {
    const auto pressed = [](const char* action) { return InputExtensions::Triggered(GameInput::FindAction(action)); };
    // Nothing keeps the focus, because the submit button has its own meaning on this page and must
    // not also press a selected button.
    Engine::UiEvents::Select(nullptr);
    if (pressed("Forge/Toggle Conversion")) return ToggleConversionDropdown();
    // An open list takes all input, so forging or unbinding cannot be set off behind it.
    if (_conversionDropdownRoot->IsActive()) {
        if (_conversionCursor.Navigate(_conversionLabels)) {
            // Read before the toggle, which makes the cursor leave its entry.
            const int entry = _conversionCursor.Index() + 1;
            ToggleConversionDropdown();
            ConvertShardsToBloodstones(entry);
        }
        return;
    }
    if (pressed("Forge/Open Item Selection")) return OpenSelectItemPanel();
    if (pressed("Forge/Show Boost Ad")) return TryShowAd();
    // Without an item, submitting opens the selection; with one, the same button forges.
    if (!_selectedItem) {
        if (GameInput::WasSubmitted()) OpenSelectItemPanel();
        return;
    }
    // Goes through the button instead of calling Forge, so that the gamepad takes the same way as
    // a click.
    if (GameInput::WasSubmitted()) return InteractableExtensionMethods::Click(_forgeButton);
    if (InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) DecreaseBloodstones();
    if (InputExtensions::Triggered(GameInput::Instance->TabRightAction())) IncreaseBloodstones();
    if (pressed("Forge/Unbind")) Unbind();
}

}
