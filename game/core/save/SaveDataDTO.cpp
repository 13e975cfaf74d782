/*
 * Fills, reads, writes and queries the document that holds one character's state. The constructor
 * with arguments gives a new character his start, while FromJson fills a default-made document, to
 * which CreateMissingContainers then adds what an old file lacked. One table of fields steers
 * reading, writing and that repair alike. Many of the small helpers use their container without a
 * test, so a document from a file needs CreateMissingContainers before them.
 */
#include "game/core/save/SaveDataDTO.h"

#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/store/Json.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/Analytics.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/progression/KnownQuests.h"
#include "game/skills/SkillRepository.h"

#include <algorithm>

// GetRawJson, FromJson and CreateMissingContainers go by this table and not by the class itself. A
// member that the header declares but this table lacks is neither saved nor loaded.
REFLECT(SaveDataDTO)
    FIELD(fatalError)
    FIELD(saveCount)
    FIELD(saveTime)
    FIELD(saveFirstCreatedVersion)
    FIELD(saveVersion)
    FIELD(playTime)
    FIELD(guid)
    FIELD(createdBy)
    FIELD(appsFlyerID)
    FIELD(name)
    FIELD(seed)
    FIELD(lineage)
    FIELD(playerPosition)
    FIELD(discoveredAreas)
    FIELD(characterAppearanceData)
    FIELD(inventory)
    FIELD(storage)
    FIELD(relics)
    FIELD(discoveredTransmogRelics)
    FIELD(discoveredSetItems)
    FIELD(hasUnseenTransmogItems)
    FIELD(unlockedStorageRows)
    FIELD(playerLevelUpImprovements)
    FIELD(skills)
    FIELD(extraSkillPoints)
    FIELD(crafting)
    FIELD(characterCreatedAt)
    FIELD(lastUpdatedAtServer)
    FIELD(playerHealth)
    FIELD(playerFocus)
    FIELD(playerPrimaryCurrency)
    FIELD(playerPremiumCurrency)
    FIELD(playerTotalShardsSpent)
    FIELD(playerBloodStones)
    FIELD(playerTotalBloodstonesSpent)
    FIELD(playerEssence)
    FIELD(playerTotalEssenceSpent)
    FIELD(playerTotalEssenceGottenFromDungeon)
    FIELD(playerTotalEssenceGottenFromCurrencyExchange)
    FIELD(playerTotalEssenceGottenFromPaidIAP)
    FIELD(playerTotalEssenceGottenFromFreeIAP)
    FIELD(playerTotalShardsSpentOnEssenceExchange)
    FIELD(playerTotalXP)
    FIELD(playerLevel)
    FIELD(playerDeaths)
    FIELD(playerHideHelmet)
    FIELD(discoveredBelltowerBuffs)
    FIELD(belltowerBuff)
    FIELD(fog)
    FIELD(customMapMarker)
    FIELD(lastUnstuckTime)
    FIELD(postionBeforeTeleportToMarid)
    FIELD(battleAbilitySorting)
    FIELD(battleAbilityUsageCount)
    FIELD(battleAbilityCustomOrder)
    FIELD(dailyStats)
    FIELD(dailyBrutalSaveData)
    FIELD(lastTenDailyBrutalKills)
    FIELD(ongoingDailyBrutalStreaks)
    FIELD(lastDailyBrutalKilledDate)
    FIELD(lastChosenDailyBrutalTier)
    FIELD(hasUnseenWorldBrutalChanges)
    FIELD(premiumChestCounts)
    FIELD(wonPveFights)
    FIELD(lastPremiumChestFightCount)
    FIELD(enemySaveData)
    FIELD(npcSaveData)
    FIELD(lootBagSaveData)
    FIELD(lastBloodstonePremiumChestOpenedDate)
    FIELD(challengesSaveData)
    FIELD(defeatedEnemies)
    FIELD(shopBoughtInventories)
    FIELD(iapShopEntries)
    FIELD(seenRelicShopItems)
    FIELD(lastVisitedMaridMonument)
    FIELD(unlockedMaridMonuments)
    FIELD(openedChests)
    FIELD(unlockedBelltowers)
    FIELD(eventChestsLastOpenedTimesUTC)
    FIELD(completedQuests)
    FIELD(activeQuests)
    FIELD(trackedSideQuestID)
    FIELD(hasOpenedChatView)
    FIELD(hasOpenedMapView)
    FIELD(completedTutorials)
    FIELD(hasStartedPremiumChestTutorial)
    FIELD(dungeonSaveData)
    FIELD(hasUsedBloodstoneForge)
    FIELD(discoveredHandHeldTypes)
    FIELD(pvpWins)
    FIELD(defeatedDailyBrutalTiers)
    FIELD(YarnFloats)
    FIELD(YarnBooleans)
    FIELD(YarnStrings)
    FIELD(HasSeenIntroCutscene)
    FIELD(visitedNodes)
END

using Engine::DateTime;

namespace {

constexpr int FirstLegArmor = 18, FirstBodyArmor = 24;
const Engine::Guid FirstShrine = Engine::Guid::Parse("07cd9cec-55c9-423f-952e-b2033a29d68c");

// The list must exist, as none is not caught here; where it may be none, the caller tests first,
// as IsBelltowerUnlocked does.
bool Contains(const SaveList<Engine::Guid>& list, const Engine::Guid& id) {
    return std::find(list->begin(), list->end(), id) != list->end();
}
// The const belongs to the handle and not to the vector behind it, so the new entry reaches
// everybody who shares the list.
void AddOnce(const SaveList<Engine::Guid>& list, const Engine::Guid& id) {
    if (!Contains(list, id)) list->push_back(id);
}

// Lists and maps that are none, also within the records.
void CreateContainers(const Engine::ValueType& type, void* value) {
    using Engine::ValueKind;
    const auto inFields = [](const Engine::Type& record, void* object) {
        for (const Engine::Field* field : record.Fields()) CreateContainers(*field->Value, field->Address(object));
    };
    switch (type.Kind()) {
        case ValueKind::Optional: {
            // What is inside decides: a list or map that is none becomes an empty one, while an
            // optional of another kind stays none, since none is a value of its own there, as with
            // customMapMarker.
            const ValueKind inner = type.Element()->Kind();
            const bool isContainer = inner == ValueKind::List || inner == ValueKind::Map;
            if (void* inside = type.Inside(value)) CreateContainers(*type.Element(), inside);
            else if (isContainer) type.Emplace(value);
            return;
        }
        case ValueKind::List:
        case ValueKind::Map: return type.ForEach(value, [&](const void*, void* element) { CreateContainers(*type.Element(), element); });
        case ValueKind::Record: return inFields(*type.Object(), value);
        case ValueKind::Shared:
            // A shared record that is none stays none. dungeonSaveData relies on this, as it is to
            // be none until the first look at a dungeon.
            if (void* target = type.SharedTarget(value)) inFields(*type.Object(), target);
            return;
        default: return;
    }
}

}

// Some lines below build on defaults from the header: YarnStrings, activeQuests and
// seenRelicShopItems are used without being created here. Services and IapManager must be up
// before a character is made.
SaveDataDTO::SaveDataDTO(const std::string& playerName, float positionX, float positionY, int health,
    const ::Character::CharacterAppearanceData& appearance, ::Character::Lineage playerLineage) {
    guid = Engine::Guid::New().ToText();
    saveFirstCreatedVersion = Engine::Application::Version();
    // Without a backend this stays empty, and SaveManager::PrepareSave enters the user at a later
    // save.
    if (const auto backend = ::Backend::FirebaseWrapper::Instance) createdBy = backend->UserID();
    appsFlyerID = ::Core::SaveManager::UniqueDeviceID();
    (*YarnStrings)["$playerName"] = playerName;
    name = playerName;
    characterAppearanceData = appearance;
    lineage = playerLineage;
    playerHealth = health;
    // Milliseconds, where saveTime below counts ticks. A value other than 0 also tells SaveManager
    // that this is no mere newcomer.
    characterCreatedAt = DateTime::UtcNow().UnixMilliseconds();
    playerPosition = {positionX, positionY};
    discoveredAreas = NewSaveList({::World::AreaID::DuraruruvuVillage});
    saveTime = DateTime::UtcNow().Ticks();
    // Keeps the low 32 bits of the clock: 4294967301 ticks would give 5, and 4294967295 would give
    // -1.
    seed = static_cast<int>(static_cast<std::uint32_t>(DateTime::Now().Ticks()));
    enemySaveData = NewSaveMap<Engine::Guid, Engine::Shared<EnemySaveDataDTO>>();
    lootBagSaveData = NewSaveList<::World::LootBags::LootBagSaveData>();
    challengesSaveData = NewSaveMap<int, std::optional<DateTime>>();
    unlockedMaridMonuments = NewSaveList({FirstShrine});
    openedChests = NewSaveList<Engine::Guid>();
    unlockedBelltowers = NewSaveList<Engine::Guid>();
    (*activeQuests)[KnownQuests::LightInTheWindow].QuestPartId = 1;
    fog = NewSaveMap<int, ::Util::BitArray>();
    dailyStats = Engine::MakeShared<DailyStats>();
    // A map of his own, built from the defaults, so that skills he learns later do not end up in
    // the repository.
    skills = Engine::MakeShared<Engine::OrderedMap<::Skills::SkillID, int>>(Services::Instance->SkillRepository()->DefaultUnlockedSkills);
    inventory = NewSaveList<Engine::Shared<PersistentItem>>();
    for (const auto& [id, slot] : {std::pair(FirstLegArmor, ItemSlotType::Legs), std::pair(FirstBodyArmor, ItemSlotType::Body)}) {
        const auto item = Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(id));
        // Worn pieces lie in the inventory too; this slot is what marks them as equipped.
        item->equippedInSlot = slot;
        inventory->push_back(item);
    }
    storage = NewSaveList<Engine::Shared<PersistentItem>>();
    relics = NewSaveList<Engine::Shared<PersistentItem>>();
    discoveredTransmogRelics = NewSaveList<int>();
    discoveredSetItems = NewSaveList<int>();
    SetAllRelicsAsSeen();
}

std::string SaveDataDTO::GetRawJson() const { return Engine::WriteJson(Engine::Type::Of<SaveDataDTO>(), this); }

Engine::Shared<SaveDataDTO> SaveDataDTO::FromJson(std::string_view json) {
    // A literal null stands for no document and gives none, whereas broken text raises.
    if (json == "null") return {};
    auto document = Engine::MakeShared<SaveDataDTO>();
    Engine::JsonReport report;
    // The report collects keys without a matching field. They do not get into the document, so the
    // next save made from it no longer has them.
    Engine::ReadJson(json, Engine::Type::Of<SaveDataDTO>(), document.Get(), &report);
    for (const std::string& key : report.SkippedKeys)
        ::Util::Analytics::LogExceptionToCrashlytics("Save data: skipped the unknown entry " + key);
    return document;
}

void SaveDataDTO::CreateMissingContainers() {
    // Must come before the loop: CreateContainers passes over a shared record that is none, so the
    // containers inside a dailyStats made later would be missed.
    if (!dailyStats) dailyStats = Engine::MakeShared<DailyStats>();
    for (const Engine::Field* field : Engine::Type::Of<SaveDataDTO>().Fields()) CreateContainers(*field->Value, field->Address(this));
}

// --- helpers ---

void SaveDataDTO::AddEnemySaveData(const Engine::Guid& id, Engine::Shared<EnemySaveDataDTO> data) {
    (*enemySaveData)[id] = std::move(data);
}
Engine::Shared<EnemySaveDataDTO> SaveDataDTO::GetEnemySaveData(const Engine::Guid& id) const { return enemySaveData->Get(id); }
void SaveDataDTO::AddNpcSaveData(const Engine::Guid& id, Engine::Shared<NpcSaveDataDTO> data) { (*npcSaveData)[id] = std::move(data); }
Engine::Shared<NpcSaveDataDTO> SaveDataDTO::GetNpcSaveData(const Engine::Guid& id) const { return npcSaveData->Get(id); }
::IAP::IapShopEntrySaveData SaveDataDTO::GetIapShopEntry(const std::string& productId) const {
    return iapShopEntries ? iapShopEntries->Get(productId) : ::IAP::IapShopEntrySaveData();
}
bool SaveDataDTO::IsChestOpened(const Engine::Guid& id) const { return Contains(openedChests, id); }
void SaveDataDTO::SetChestOpened(const Engine::Guid& id) { AddOnce(openedChests, id); }
bool SaveDataDTO::IsMaridMonumentUnlocked(const Engine::Guid& id) const { return Contains(unlockedMaridMonuments, id); }
void SaveDataDTO::UnlockMaridMonument(const Engine::Guid& id) { AddOnce(unlockedMaridMonuments, id); }
bool SaveDataDTO::IsBelltowerUnlocked(const Engine::Guid& id) const { return unlockedBelltowers && Contains(unlockedBelltowers, id); }
void SaveDataDTO::SetBelltowerUnlocked(const Engine::Guid& id) {
    if (!unlockedBelltowers) unlockedBelltowers = NewSaveList<Engine::Guid>();
    AddOnce(unlockedBelltowers, id);
}

int SaveDataDTO::GetPremiumChestSeed(::World::PremiumChestType chestType) const {
    // Sums in unsigned numbers, which wrap at 2^32 where overflow of an int would be undefined.
    // With seed 7, a chest type numbered 2 and 3 chests counted, the result is 7 + 2000000 + 3 =
    // 2000010. The factor keeps the types apart while their counts stay below a million.
    const auto wrapped = [](int number) { return static_cast<std::uint32_t>(number); };
    return static_cast<int>(
        wrapped(seed) + wrapped(static_cast<int>(chestType)) * 1'000'000u + wrapped(premiumChestCounts->Get(chestType)));
}
// Moves this type's seed on by one, from 2000010 to 2000011 in the example above; the other types
// keep theirs.
void SaveDataDTO::IncreasePremiumChestCount(::World::PremiumChestType chestType) { ++(*premiumChestCounts)[chestType]; }

// Removes nothing, so ids that have left the shop stay listed, and a second call adds no
// duplicates.
void SaveDataDTO::SetAllRelicsAsSeen() {
    for (const auto& entry : ::IAP::IapManager::Instance->IapShopRepository()->RelicShopEntries)
        if (std::find(seenRelicShopItems->begin(), seenRelicShopItems->end(), entry.ItemId) == seenRelicShopItems->end())
            seenRelicShopItems->push_back(entry.ItemId);
}
