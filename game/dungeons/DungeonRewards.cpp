// What a run brings, and what the save keeps of it.
#include "engine/object/Application.h"
#include "engine/object/Enum.h"
#include "engine/object/Guard.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Lineage.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/util/FloatExtensions.h"
#include "game/util/IntExtensions.h"
#include "game/world/objects/LootBag.h"

#include <algorithm>
#include <set>

namespace World::Dungeons {

using ::Core::SaveManager;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;

static void Tell(const char* text) {
    ::UI::ConfirmPopup::ShowNotice(LocalizationHelper::GetLocalizedString(text), ::UI::ConfirmPopupTextStyle::Merriweather);
}

// --- the save ---

void DungeonManager::SaveData(Engine::Shared<SaveDataDTO>) {
    // On the way into a room there is a run, but not yet the player who belongs to it.
    if (!_isLoadingOrLeavingDungeon || _isSavingItself) WriteRun(static_cast<bool>(CurrentDungeon));
}

// Copies the run in memory into the save document, or removes it there when no run is in memory.
// withPlayer also writes the dungeon character, so pass true only while he really holds the state
// of this run; otherwise what was saved of him is overwritten.
void DungeonManager::WriteRun(bool withPlayer) {
    if (!_dungeonSaveData) return;
    auto& saved = _dungeonSaveData->CurrentRunData;
    if (!CurrentRunData) {
        saved = nullptr;
        return;
    }
    if (!saved) saved = Engine::MakeShared<DungeonRunData>();
    // CopyFrom leaves the two without common containers, so what happens in play doesn't show in
    // the document until the next WriteRun.
    saved->CopyFrom(*CurrentRunData);
    if (withPlayer) ::Services::Instance->DungeonPlayer->SaveDungeonData(*_dungeonSaveData);
}

void DungeonManager::SaveNow() {
    if (!SaveManager::AutoSaveEnabled()) return;
    // Lets SaveData write the run although travel is under way, as when EnterRoom and
    // ReturnToWorld save. In ReturnToWorld the room is already gone, so only the run is written
    // and the character stays as he was last written.
    _isSavingItself = true;
    SaveManager::Instance->SaveData(true, false);
    _isSavingItself = false;
}

void DungeonManager::LoadSaveData(Engine::Shared<SaveDataDTO> save) {
    if (!save->dungeonSaveData) save->dungeonSaveData = Engine::MakeShared<DungeonSaveData>();
    _dungeonSaveData = save->dungeonSaveData;
    // In this order: LimitNumbers walks through DungeonModifiers without asking whether it is
    // there.
    _dungeonSaveData->EnsureNoNullContainers();
    _dungeonSaveData->LimitNumbers();
    const auto& run = _dungeonSaveData->CurrentRunData;
    if (!run || run->State == DungeonState::NotInDungeon) return;
    // A mark still set here was never taken back by MarkInBattle(false). The exchange clears it,
    // so one quit counts once: from 0 to 1 gives the first message, from 1 to 2 and beyond the
    // second.
    if (std::exchange(run->InBattle, false))
        Tell(++run->TimesQuitDuringBattle == 1 ? "Dungeon/QuitDuringBattleMessage1" : "Dungeon/QuitDuringBattleMessage2");
    if (!CurrentRunData) CurrentRunData = Engine::MakeShared<DungeonRunData>();
    // After the lines above, so that the run in play starts with the mark cleared and the new
    // count.
    CurrentRunData->CopyFrom(*run);
}

// Changes the mark in the document that was saved last and has that one saved again, so the run in
// play isn't written in the middle of a fight. LoadSaveData reads the mark back. Without a saved
// run there is nothing to mark.
void DungeonManager::MarkInBattle(bool isInBattle) {
    const auto saves = SaveManager::Instance;
    const auto last = saves ? saves->LastSavedDataDTO() : nullptr;
    if (!last || !last->dungeonSaveData || !last->dungeonSaveData->CurrentRunData) return;
    last->dungeonSaveData->CurrentRunData->InBattle = isInBattle;
    saves->TryToResaveLastSavedData();
}

// Gives a copy. No manager, no run and nothing bought in this shop all give an empty list, so
// callers can't tell them apart.
std::vector<int> DungeonManager::GetBoughtItems(const std::string& shop) {
    const auto run = Instance ? Instance->CurrentRunData : nullptr;
    const auto* bought = run ? run->ShopBoughtInventory->Find(shop) : nullptr;
    return bought ? *bought : std::vector<int>();
}

// --- in the rooms ---

void DungeonManager::OpenRoomClearReward(DungeonClearRewardType type) {
    const auto popup = ::Services::Instance->UIManager()->DungeonLootPopup;
    if (!popup) return;
    if (type == DungeonClearRewardType::Normal) return popup->PerformRoll();
    if (type != DungeonClearRewardType::Set) return;
    popup->PerformSetRoll();
    // The roll is under way by now; only the counting needs a run and a save.
    if (!_dungeonSaveData || !CurrentRunData) return;
    const auto holds = [depth = CurrentDungeonDepth()](
                           const std::vector<int>& depths) { return std::find(depths.begin(), depths.end(), depth) != depths.end(); };
    auto& opened = *_dungeonSaveData->OpenedGuaranteedSetChests;
    // Each guaranteed depth is noted once. If 10 is in the data and not yet in the list, a set
    // chest at depth 10 adds it; in a later run it is found there and the list stays as it is.
    if (holds(Data().GuaranteedSetChestDepths) && !holds(opened)) opened.push_back(CurrentDungeonDepth());
    // Asked before the count goes up. The total holds the runs that have ended and SetChestsOpened
    // this one, so both are 0 only at the very first set chest.
    if (_dungeonSaveData->TotalSetChestsOpened == 0 && CurrentRunData->SetChestsOpened == 0) Tell("Dungeons/FirstSetChestConfirmation");
    ++CurrentRunData->SetChestsOpened;
}

// Opens as many boxes from the inventory as the counter says, one roll after the other, each once
// the choice before it is made. With 3 counted but only 2 in the bag it rolls twice, finds no
// third, sets the counter to 0 and ends.
Engine::Routine DungeonManager::ForceOpenLootBoxes() {
    while (CurrentRunData && CurrentRunData->LootBoxesUsedBeforeSave > 0) {
        co_await Engine::Until([] { return !::UI::Dungeon::DungeonLootPopup::IsChoicePending(); });
        // The wait can last many frames, and the run may have ended meanwhile.
        if (!CurrentRunData) co_return;
        const auto diver = ::Services::Instance->DungeonPlayer;
        const auto box = std::ranges::find_if(diver->Inventory, [](const auto& item) {
            return item->item->ItemType == ItemType::Consumable && item->item->GetConsumableType() == ConsumableType::LootBox;
        });
        if (box == diver->Inventory.end()) {
            CurrentRunData->LootBoxesUsedBeforeSave = 0;
            co_return;
        }
        // The count and the box go before the roll, so a run saved from here on doesn't open the
        // same box again.
        --CurrentRunData->LootBoxesUsedBeforeSave;
        diver->RemoveItemFromInventory(*box);
        if (const auto popup = ::Services::Instance->UIManager()->DungeonLootPopup) popup->PerformRoll();
        // Gives the popup a frame before the loop asks again whether a choice is pending.
        co_await Engine::NextFrame();
    }
}

// --- the end of a run ---

::World::LootBags::LootBagContent DungeonManager::CollectRewards(float& eventBonus, std::string& eventName) const {
    // Only counts and pays nothing, so ReturnToWorld can still turn the end into a pause if this
    // throws. It has to run before ShowWorldPlayer, which resets the character whose purse and
    // bags are read here.
    const auto diver = ::Services::Instance->DungeonPlayer;
    const auto player = ::Services::Instance->Player;
    const auto backend = ::Services::FirebaseWrapper();
    const auto fromServer = backend ? backend->CachedBootstrapData() : nullptr;
    const auto event =
        fromServer && fromServer->Events ? fromServer->Events->GetActiveEvent(::Backend::EventModifierType::ExtraEssence) : nullptr;
    // No event, or a value of 0 or less, adds nothing; a value of 250 counts as 100.
    const float extra = event && event->ModifierValue > 0 ? std::min(event->ModifierValue, 100.0f) : 0;  // whatever the town says
    const auto base = static_cast<float>(AddWithinLimits(diver->Essence(), GetEssenceReward(CurrentDungeonDepth())));
    ::World::LootBags::LootBagContent rewards;
    rewards.Gold = diver->PrimaryCurrency();
    rewards.Shards = diver->PremiumCurrency();
    rewards.Bloodstones = diver->Bloodstones();
    // The bonuses are added up before they multiply. With 200 essence carried, 100 for the depth,
    // 0.5 from modifiers and 0.25 from the event, this is 1.75 * 300 = 525.
    rewards.Essence = RoundToInt((1 + GetRewardBonusFromModifiers() + extra) * base);
    // The event is named only if its own share rounds to at least 1. With 0.25 on a base of 1 it
    // doesn't, and both outputs keep what the caller put in.
    if (RoundToInt(extra * base) > 0) eventBonus = extra, eventName = event->ShownName();

    // Sets that nobody in the world has seen yet.
    std::set<int> known(player->DiscoveredSetItems.begin(), player->DiscoveredSetItems.end());
    // insert succeeds only for an ID that isn't in the set yet, so two copies of a new item give
    // one entry. Items flagged as brought in are passed over before that, and don't hide a copy
    // found below.
    for (const auto* owned : {&diver->Inventory, &diver->Storage})
        for (const auto& item : *owned)
            if (item->item->Rarity == Rarity::Set && item->Flags != PersistentItemFlags::BroughtIntoDungeon &&
                known.insert(item->ItemID).second)
                rewards.Loot.push_back(Engine::MakeShared<PersistentItem>(item->item));
    return rewards;
}

void DungeonManager::PayOut(::World::LootBags::LootBagContent rewards) {
    const auto player = ::Services::Instance->Player;
    // Amounts of 0 or less are skipped, and each kind of money has a Guard of its own.
    for (const ResourceType money : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence})
        if (const int amount = *rewards.Amount(money); amount > 0)
            Engine::Guard([&] { player->AddResource(money, amount, "Dungeon"); }, [] { return "The pay of a run"; });
    if (const auto save = SaveManager::Instance->SaveDataDTO)
        save->playerTotalEssenceGottenFromDungeon = AddWithinLimits(save->playerTotalEssenceGottenFromDungeon, rewards.Essence);
    // Loot only makes the items known to the player here; it puts none of them into his bags. Each
    // ID enters the list once.
    for (const auto& item : rewards.Loot)
        if (std::ranges::find(player->DiscoveredSetItems, item->ItemID) == player->DiscoveredSetItems.end())
            player->DiscoveredSetItems.push_back(item->ItemID);
}

// Comes after UpdateDungeonRecord, which adds the counts of the run to the totals itself. Called
// without a run, it leaves the figures of the last one alone.
void DungeonManager::EndRun() {
    if (_dungeonSaveData && CurrentRunData) {
        _dungeonSaveData->LastRunKills = CurrentRunData->Kills;
        _dungeonSaveData->TotalKills += CurrentRunData->Kills;
        _dungeonSaveData->LastRunDepth = CurrentRunData->CurrentDepth;
        _dungeonSaveData->LastRunClearedDepth = CurrentRunData->ClearedDepth;
        _dungeonSaveData->TotalSetChestsOpened += CurrentRunData->SetChestsOpened;
    }
    // Has to come before WriteRun, which removes the saved run only when none is in memory.
    CurrentRunData = nullptr;
    // Also out of the document: whoever saves now saves the money as well.
    WriteRun(false);
}

// Takes its picture while the dungeon character still has his belongings and the totals don't yet
// include the run, so before ShowWorldPlayer and EndRun.
static DungeonRecord Describe(const DungeonRunData& run, const DungeonSaveData& saved) {
    const auto& player = *::Services::Instance->Player;
    auto& diver = *::Services::Instance->DungeonPlayer;
    // The record outlives the run. With shared pointers, every later change to the modifiers or
    // upgrades in the save would change the record too.
    const auto copy = [](const auto& shared) { return Engine::MakeShared<std::remove_cvref_t<decltype(*shared)>>(*shared); };
    DungeonRecord record;
    record.Version = Engine::Application::Version();
    record.Lineage = Engine::EnumName(player.Lineage);
    record.CharacterArchetype = Engine::EnumName(player.CharacterArchetype());
    record.OverworldLevel = player.Level();
    record.OverworldGold = player.PrimaryCurrency();
    record.OverworldShards = player.PremiumCurrency();
    record.OverworldBloodstones = player.Bloodstones();
    record.OverworldEssence = player.Essence();
    record.OverworldPlaytime = SaveManager::Instance->SaveDataDTO->playTime;
    record.CurrentDepth = run.CurrentDepth;
    record.ClearedDepth = run.ClearedDepth;
    record.Kills = run.Kills;
    record.DamageTaken = run.DamageTaken;
    record.DamageDealt = run.DamageDealt;
    record.TimesHit = run.TimesHit;
    record.TimesDodged = run.TimesDodged;
    record.TimesBlocked = run.TimesBlocked;
    record.TimesRevived = run.TimesRevived;
    record.SetChestsOpened = run.SetChestsOpened;
    record.Playtime = run.Playtime;
    // Sorts the character's own inventory, not a copy, by the slot each item is worn in. It is
    // stable, so items of equal value keep their order.
    std::ranges::stable_sort(
        diver.Inventory, {}, [](const auto& item) { return ItemSlotTypeExtensions::GetSortingValue(item->equippedInSlot); });
    record.Inventory = NewSaveList<::Backend::BackendItem>();
    for (const auto& item : diver.Inventory) record.Inventory->emplace_back(*item);
    record.LevelUpImprovements = NewSaveMap<::Character::CharacterLevelUpImprovement, int>();
    for (const auto& [improvement, count] : diver.LevelUpImprovements) (*record.LevelUpImprovements)[improvement] = count;
    record.Skills = Engine::MakeShared<::Character::Player::SkillLevels>(diver.Skills);
    record.AbilitiesUsed = copy(run.AbilitiesUsed);
    record.ExtraSkillPoints = diver.ExtraSkillPoints;
    record.Gold = diver.PrimaryCurrency();
    record.Shards = diver.PremiumCurrency();
    record.Bloodstones = diver.Bloodstones();
    record.Essence = diver.Essence();
    record.TotalXp = diver.XP();
    record.Level = diver.Level();
    record.BelltowerBuff = diver.BelltowerBuff;
    // The saved totals end with the run before this one, so its own counts are added: 200 kills in
    // the save and 30 in the run give 230. TimesEntered is taken as it stands.
    record.TotalSetChestsOpened = saved.TotalSetChestsOpened + run.SetChestsOpened;
    record.TotalTimesEntered = saved.TimesEntered;
    record.TotalKills = saved.TotalKills + run.Kills;
    record.Modifiers = copy(saved.DungeonModifiers);
    record.PermanentUpgrades = copy(saved.PermanentUpgrades);
    return record;
}

// The best one is sent after each run: what was lost offline arrives with the next.
void DungeonManager::UpdateDungeonRecord() {
    static constexpr const char* FirstVersionWithRecords = "1.4.133";
    try {
        // A run that began under an older version is neither recorded nor does it send the record
        // that is there.
        if (!_dungeonSaveData || SaveManager::CompareVersions(CurrentRunData->Version, FirstVersionWithRecords) < 0) return;
        // Only a greater depth counts. With 12 on record another 12 changes nothing, and 13
        // replaces all of it. A first run that cleared nothing is 0 against 0 and leaves the
        // record empty.
        if (_dungeonSaveData->DungeonRecord.ClearedDepth < CurrentRunData->ClearedDepth)
            _dungeonSaveData->DungeonRecord = Describe(*CurrentRunData, *_dungeonSaveData);
        if (const auto backend = ::Services::FirebaseWrapper())
            backend->UpdateDungeonRecord(_dungeonSaveData->DungeonRecord.ToJson(), {}, {});
    } catch (...) {
        // An error ends here, since ReturnToWorld calls this before it counts the rewards, and a
        // failed record must not cost him those.
        Analytics::LogCurrentExceptionToCrashlytics();
    }
}

}
