#include "game/character/DungeonPlayer.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Gender.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/FloatExtensions.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/BelltowerBuff.h"

#include <algorithm>

REFLECT(Character::DungeonPlayer, Character::Player)
END

namespace Character {

using ::World::Dungeons::DungeonManager;
using ::World::Dungeons::DungeonPermanentUpgrade;
using OwnedItem = Player::OwnedItem;
using OwnedItems = std::vector<OwnedItem>;

// The lists hold handles, so copying a list alone would leave both sides pointing at the same
// items.
static OwnedItems CopiesOf(const OwnedItems& items) {
    OwnedItems copies;
    PersistentItemExtensions::ClonePersistentItems(items, copies, true, true);
    return copies;
}

// Worked out from the total experience on each call, so there is no stored level to keep in step
// with it.
int DungeonPlayer::Level() const { return Experience::GetLevelFromTotalExperience(XP(), true); }

// Without a dungeon manager nothing is added and the base count stands. The upgrade's value is a
// float, so it is rounded: 1.9999 counts as 2 slots.
int DungeonPlayer::GetUnlockedConsumableSlots() const {
    const auto dungeons = DungeonManager::Instance;
    const float bought = dungeons ? dungeons->GetUpgradeValue(DungeonPermanentUpgrade::PotionSlots) : 0;
    return Player::GetUnlockedConsumableSlots() + ::Util::ExtensionMethods::FloatExtensions::RoundToInt(bought);
}

// If the manager, the current dungeon or its entrance door is missing, the base class chooses the
// place. The shift of 0.1 applies either way: an entry point at (3, 5) gives (3, 4.9).
Engine::Vector2 DungeonPlayer::GetPlaceForLostItems() const {
    const auto dungeons = DungeonManager::Instance;
    const bool isInRoom = dungeons && dungeons->CurrentDungeon && dungeons->CurrentDungeon->EntranceDoor;
    const Engine::Vector2 place =
        isInRoom ? Engine::Vector2(dungeons->CurrentDungeon->EntranceDoor->EntryPoint()) : Player::GetPlaceForLostItems();
    return place - Engine::Vector2(0, 0.1f);
}

// Also sets the totals of what was spent to zero, so they count from this load or reset, even when
// a resumed run brings its money along.
void DungeonPlayer::SetMoney(int gold, int shards, int bloodstones, int essence) {
    SetPrimaryCurrency(gold);
    SetPremiumCurrency(shards);
    SetBloodstones(bloodstones);
    SetEssence(essence);
    TotalShardsSpent = TotalBloodstonesSpent = TotalEssenceSpent = 0;
}

// Has to run after the items are replaced and before MaxHealth() or MaxFocus() is read, or those
// could still answer from the numbers of the old gear.
void DungeonPlayer::RefreshNumbers() {
    RefreshItemSkills();
    ClearAllCachedCharacterStatModifications();
}

// A look whose height is not above 0 counts as none: the figure is left as it is, yet the items
// are still put on. The look is passed by value because a coroutine keeps such a parameter alive
// while it waits.
Engine::Task<> DungeonPlayer::Dress(CharacterAppearanceData look) {
    if (const auto figure = HumanoidPuppetController(); figure && look._height > 0) co_await figure->LoadCharacterAppearanceData(look);
    // The figure has just put off all that it wore.
    EquippedItemVisuals.clear();
    co_await RefreshItemVisuals(false);
}

// --- a new run ---

// Sets, and for who has paid for it the weapons of the abyss.
static bool MayTakeAlong(const PersistentItem& item) {
    // Only worn equipment qualifies. The test for a missing item stands before the reads of its
    // type and rarity, which would fail without it.
    if (item.equippedInSlot == ItemSlotType::None || !item.item || item.item->ItemType != ItemType::Equipment) return false;
    if (item.item->Rarity == Rarity::Set) return true;
    // All three conditions must hold: an abyssal cape stays behind whatever the upgrade's level,
    // and an abyssal weapon stays behind at level 0.
    return item.item->Rarity == Rarity::Abyssal && item.item->GetEquipmentType() == EquipmentType::HandHeld &&
        DungeonManager::Instance->GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::AbyssalWeapons) > 0;
}
// What belongs to his looks.
static bool IsPartOfHim(const PersistentItem& relic) {
    // A relic without an item gets an empty asset, which makes the test below answer false.
    const auto visuals = relic.item ? relic.item->ItemVisuals : Engine::Asset<ItemVisuals>();
    // Unlike MayTakeAlong, this does not ask whether the piece is worn, so a cape that he owns but
    // has put off comes along as well.
    return visuals &&
        (visuals->appearanceType != AppearanceType::None || visuals->equipmentType == EquipmentType::Cape ||
            visuals->equipmentType == EquipmentType::Wings);
}

// The filter is a plain function pointer, so the same copying serves both inventory and relics.
// The entries are dereferenced at once, so the list must hold no empty handles.
static OwnedItems TakeAlong(const OwnedItems& items, bool (*isTaken)(const PersistentItem&)) {
    OwnedItems taken;
    for (const OwnedItem& item : items) {
        if (!isTaken(*item)) continue;
        taken.push_back(item->GetClone(true, true));
        // Keeps the place from the old list, gaps included: if the item at 1 of 0, 1 and 2 is
        // refused, the clones stand at 0 and 2.
        taken.back()->index = item->index;
        // Assigned, not added, so this replaces whatever flags the item had in the world.
        taken.back()->Flags = PersistentItemFlags::BroughtIntoDungeon;
    }
    return taken;
}

// Storage is not touched here. It is empty at the start of a run only because ResetDungeonPlayer
// cleared it after the last one.
Engine::Task<> DungeonPlayer::LoadFromPlayer(Engine::Ref<Player> player) {
    SetName(player->Name());
    DiscoveredAreas = player->DiscoveredAreas;
    Lineage = player->Lineage;
    LevelUpImprovements.clear();
    Skills = ItemSkills = {};
    ExtraSkillPoints = 0;
    CharacterCreatedAt = player->CharacterCreatedAt;
    SetMoney(0, 0, 0, 0);
    SetWholeStat(CharacterStat::Experience, 0);
    DiscoveredBelltowerBuffs = player->DiscoveredBelltowerBuffs;
    BelltowerBuff = ::World::BelltowerBuff::None;
    SetHideHelmet(player->HideHelmet());
    Inventory = TakeAlong(player->Inventory, &MayTakeAlong);
    Relics = TakeAlong(player->Relics, &IsPartOfHim);
    DiscoveredTransmogRelics.clear();
    // The new items are in place by now, so the maximums read in the next lines count what he took
    // along and nothing older.
    RefreshNumbers();
    SetHealth(MaxHealth());
    SetWholeStat(CharacterStat::Focus, MaxFocus());
    CheckPassiveSkillInstances();
    OnAllCharacterStatsChanged();
    Gender = player->Gender;
    // Comes last because it may suspend; all his numbers are set by then.
    co_await Dress(player->GetCharacterAppearanceData(false, true, false));
}

// --- one that goes on ---

Engine::Task<> DungeonPlayer::LoadFromDungeonSaveData(Engine::Ref<Player> player, Engine::Shared<DungeonSaveData> record) {
    SetName(player->Name());
    // The dungeon's own area goes first, then the player's in their old order.
    DiscoveredAreas = {::World::AreaID::Dungeon};
    DiscoveredAreas.insert(DiscoveredAreas.end(), player->DiscoveredAreas.begin(), player->DiscoveredAreas.end());
    Lineage = player->Lineage;
    RestoreGrowth(record->LevelUpImprovements, record->Skills, record->ExtraSkillPoints);
    // Not part of the record: RefreshNumbers works these out again once the items are back.
    ItemSkills = {};
    CharacterCreatedAt = player->CharacterCreatedAt;
    SetMoney(record->PrimaryCurrency, record->PremiumCurrency, record->Bloodstones, record->Essence);
    RestoreExperience(record->TotalXp, record->Level, true);
    RestoreBelltowerBuff(record->BelltowerBuff, player->DiscoveredBelltowerBuffs);
    SetHideHelmet(record->HideHelmet);
    // A list that the record lacks stays an empty handle instead of becoming an empty list, so the
    // Restore methods can tell the two apart. A list that is there is cloned, so the run does not
    // alter the record's items.
    const auto copy = [](const SaveList<OwnedItem>& items) {
        return items ? Engine::MakeShared<OwnedItems>(CopiesOf(*items)) : SaveList<OwnedItem>();
    };
    RestoreInventory(copy(record->Inventory), false);
    // Tabs paid for with shards belong to the player of the world, so their number comes from him
    // and not from the record.
    SetUnlockedStorageTabsFromShards(player->UnlockedStorageTabsFromShards());
    RestoreStorage(copy(record->Storage), false);
    RestoreRelics(copy(record->Relics), false);
    if (record->DiscoveredTransmogRelics) DiscoveredTransmogRelics = *record->DiscoveredTransmogRelics;
    // Drops ids that the item repository does not know, such as those of items taken out of the
    // game since the record was written. The others keep their order.
    std::erase_if(DiscoveredTransmogRelics, [](int id) { return !Services::Instance->ItemRepository()->GetItem(id); });
    RefreshNumbers();
    // Set only after the refresh, so that any maximum consulted on the way already counts the
    // restored gear.
    SetHealth(record->Health);
    SetWholeStat(CharacterStat::Focus, record->Focus);
    CheckPassiveSkillInstances();
    OnAllCharacterStatsChanged();
    // A clear colour is taken to mean that none was chosen. The usual one is written into the
    // shared record itself, so whoever else holds the record sees it too.
    if (record->CharacterAppearanceData._tattooColor == Engine::Color::Clear)
        record->CharacterAppearanceData._tattooColor = ::Character::CharacterAppearanceData::UsualTattooColor;
    Gender = player->Gender;
    co_await Dress(record->CharacterAppearanceData);
}

// The counterpart of LoadFromDungeonSaveData: a field added to one needs its line in the other.
// Name, lineage, gender and discovered areas are left out because the load takes them from the
// world's player.
void DungeonPlayer::SaveDungeonData(DungeonSaveData& record) const {
    record.CharacterAppearanceData = GetCharacterAppearanceData(false, true, false);
    // Clones again, so that playing on after a save leaves the record as it was.
    record.Inventory = Engine::MakeShared<OwnedItems>(CopiesOf(Inventory));
    record.Storage = Engine::MakeShared<OwnedItems>(CopiesOf(Storage));
    record.Relics = Engine::MakeShared<OwnedItems>(CopiesOf(Relics));
    record.DiscoveredTransmogRelics = Engine::MakeShared<std::vector<int>>(DiscoveredTransmogRelics);
    record.LevelUpImprovements = NewSaveMap<CharacterLevelUpImprovement, int>();
    // Copied entry by entry into a fresh map, since the record has a map type of its own for
    // saves.
    for (const auto& [improvement, count] : LevelUpImprovements) (*record.LevelUpImprovements)[improvement] = count;
    record.Skills = Engine::MakeShared<SkillLevels>(Skills);
    record.ExtraSkillPoints = ExtraSkillPoints;
    record.Health = Health();
    record.Focus = Focus();
    record.PrimaryCurrency = PrimaryCurrency();
    record.PremiumCurrency = PremiumCurrency();
    record.Bloodstones = Bloodstones();
    record.Essence = Essence();
    record.TotalXp = XP();
    record.Level = Level();
    record.BelltowerBuff = BelltowerBuff;
    record.HideHelmet = HideHelmet();
}

// An exception is logged and goes no further, so the caller does not learn of it. The steps after
// the one that threw are skipped, and he may then be only partly emptied.
void DungeonPlayer::ResetDungeonPlayer() {
    try {
        for (OwnedItems* items : {&Inventory, &Storage, &Relics}) items->clear();
        EquippedItemVisuals.clear();
        Skills = ItemSkills = {};
        LevelUpImprovements.clear();
        DiscoveredBelltowerBuffs.clear();
        DiscoveredTransmogRelics.clear();
        ExtraSkillPoints = 0;
        SetMoney(0, 0, 0, 0);
        BelltowerBuff = ::World::BelltowerBuff::None;
        ResetBuildUps();
        ClearAllSelfOwnedStatusEffects(false, false);
        CleanUpPassiveSkillInstances();
        // Follows the clearing of items, skills and effects, so that no number worked out with
        // them outlives them.
        ClearAllCachedCharacterStatModifications();
        if (const auto puppet = PuppetController()) puppet->ResetPuppet();
    } catch (...) {
        ::Util::Analytics::LogCurrentExceptionToCrashlytics();
    }
}

// --- finding things ---

void DungeonPlayer::MakeRoomIn(ItemSlotType slot) {
    const OwnedItem occupant = GetInventoryItemInSlot(slot);
    // An empty slot needs no room, and with a free place in the inventory nothing has to be given
    // up. The steps below are for a full inventory only.
    if (!occupant || GetFreeInventorySlotsCount() > 0) return;
    // The occupant is first offered another slot of its kind. If it sits in the first of two slots
    // that suit it and the second is unlocked and empty, it moves there and nothing is lost. Its
    // present slot never matches, because the occupant itself fills it.
    const auto places = EquipmentTypeExtensions::GetValidItemSlots(occupant->item->GetEquipmentType());
    const auto free =
        std::ranges::find_if(places, [this](ItemSlotType place) { return IsItemSlotUnlocked(place) && !GetInventoryItemInSlot(place); });
    if (free != places.end()) {
        UnequipItem(occupant, false, false);
        EquipItem(occupant, *free, false);
        return;
    }
    // Such an item is never dropped. The slot then stays taken, and the base class receives the
    // new item with the slot still full.
    if (occupant->IsKeptInDungeons()) return;
    // Taken out before it is dropped, so it is never in the inventory and the loot bag at once.
    RemoveItemFromInventory(occupant);
    DropInLootBag(occupant);
    ::Util::CoroutineManager::CoroutineManager::ExecuteInFrames([] {
        // The services are looked up when the message is due and not captured beforehand, as they
        // may be gone by then.
        if (const auto services = Services::Instance; services && services->NotificationsManager)
            services->NotificationsManager->AddNotification(::Localization::LocalizationHelper::GetLocalizedString("Player/InventoryFull"));
    });
}

// A focus potion that comes without a slot is pointed to a consumable slot; a slot that the caller
// names is kept. With None, nothing is moved aside and the base class finds the place.
OwnedItem DungeonPlayer::AddPersistentItemToInventory(const OwnedItem& item, ItemSlotType slot) {
    if (slot == ItemSlotType::None && item->item && item->item->GetConsumableType() == ConsumableType::FocusPotion)
        slot = GetFreeConsumableSlot();
    if (slot != ItemSlotType::None) MakeRoomIn(slot);
    return Player::AddPersistentItemToInventory(item, slot);
}

}
