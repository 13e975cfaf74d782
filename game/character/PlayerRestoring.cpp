// How a player comes out of a save, and how what is wrong there is mended.
#include "engine/object/Application.h"
#include "engine/object/Enum.h"
#include "game/battles/statuseffects/BelltowerBuffStatusEffect.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Lineage.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"

#include <cmath>
#include <set>

namespace Character {

using OwnedItem = Player::OwnedItem;
using OwnedItems = std::vector<OwnedItem>;
using ::Core::SaveManager;
using ::Localization::LocalizationHelper;

// The flag falls before reading and rises only once ReadSave() has run to its end, so an exception
// in between leaves _isRestored false and the player holding whatever was assigned up to that
// point. The exception goes no further than this method: it is logged and the user gets a notice.
// The save itself must not be null, since it is dereferenced both inside and after the try block.
void Player::LoadSaveData(Engine::Shared<SaveDataDTO> save) {
    _isRestored = false;
    try {
        ReadSave(*save);
        _isRestored = true;
    } catch (...) {
        ::Util::Analytics::LogCurrentExceptionToCrashlytics();
        ::UI::ConfirmPopup::ShowNotice(
            LocalizationHelper::GetLocalizedString("Player/LoadingFailed"), ::UI::ConfirmPopupTextStyle::Merriweather);
    }
    // Stands outside the try block, so helmet and look are taken from the save even when
    // ReadSave() failed halfway.
    SetHideHelmet(save->playerHideHelmet);
    LoadLook(save);
}

// Tries three places in turn: the saved point, the last visited shrine, the spawn point of the
// scene. One bad coordinate is enough to reject the saved point, so (NaN, 4) leads to the shrine.
// A saved (0, 0) is finite and therefore accepted as it is.
static Engine::Vector3 PlaceToBegin(Engine::Vector2 saved) {
    if (std::isfinite(saved.X) && std::isfinite(saved.Y)) return {saved.X, saved.Y, 0};
    if (const auto shrine = ::World::MaridMonument::GetLastVisitedMaridMonument()) return shrine->SpawnPosition();
    return Services::Instance->PlayerSpawnPoint->Position();
}

// Counts that nobody can reach would overflow their sums.
static int WithinReach(int count) { return std::clamp(count, 0, 1'000'000); }

// A missing list becomes an empty one. Ids that the item repository can't resolve are dropped
// unless keepsUnknown is set; then the list is passed on unchanged.
static std::vector<int> KnownIds(const SaveList<int>& saved, bool keepsUnknown) {
    if (!saved) return {};
    std::vector<int> ids = *saved;
    if (!keepsUnknown) std::erase_if(ids, [](int id) { return !Services::Instance->ItemRepository()->GetItem(id); });
    return ids;
}

// Both collections are emptied first, so a missing map means no growth and not the growth from
// before. Counts are cut to the maximum of their improvement and then raised to at least 0: with a
// maximum of 10, a saved 14 becomes 10 and a saved -2 becomes 0.
void Player::RestoreGrowth(
    const SaveMap<CharacterLevelUpImprovement, int>& improvements, const SaveMap<::Skills::SkillID, int>& skills, int extraSkillPoints) {
    LevelUpImprovements.clear();
    if (improvements)
        for (const auto& [improvement, count] : *improvements)
            if (improvement != CharacterLevelUpImprovement::None && Engine::IsEnumMember(improvement))
                LevelUpImprovements[improvement] =
                    WithinReach(std::min(count, CharacterLevelUpImprovementExtensionMethods::GetMaxAmount(improvement)));
    Skills.Clear();
    // Skills without a definition or with a level below 1 get no entry at all. Levels past the top
    // are lowered to it: 7 in a skill with MaxLevel() 5 is restored as 5.
    if (skills)
        for (const auto& [id, level] : *skills)
            if (const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(id); skill && level >= 1)
                Skills[id] = std::min(level, skill->MaxLevel());
    ExtraSkillPoints = WithinReach(extraSkillPoints);
}

// The order matters in several places below: growth, buff and items come before the cached stats
// are cleared, and those are cleared before health and focus are set. Any step may throw;
// LoadSaveData() catches it, and the steps after it are then skipped.
void Player::ReadSave(const SaveDataDTO& save) {
    if (const std::string* name = save.YarnStrings->Find("$playerName")) SetName(*name);
    Owner().SetPosition(PlaceToBegin(save.playerPosition));
    if (save.discoveredAreas) DiscoveredAreas = *save.discoveredAreas;
    // A lineage value outside the enum falls back to None, so no later code meets a number it has
    // no case for.
    Lineage = Engine::IsEnumMember(save.lineage) ? save.lineage : ::Character::Lineage::None;
    RestoreGrowth(save.playerLevelUpImprovements, save.skills, save.extraSkillPoints);
    CharacterCreatedAt = save.characterCreatedAt;

    SetPrimaryCurrency(save.playerPrimaryCurrency);
    SetPremiumCurrency(save.playerPremiumCurrency);
    SetBloodstones(save.playerBloodStones);
    SetEssence(save.playerEssence);
    TotalShardsSpent = save.playerTotalShardsSpent;
    TotalBloodstonesSpent = save.playerTotalBloodstonesSpent;
    TotalEssenceSpent = save.playerTotalEssenceSpent;
    // The saved level goes along with the total, as RestoreExperience() uses it as a lower bound.
    RestoreExperience(save.playerTotalXP, save.playerLevel, false);
    RestoreBelltowerBuff(
        save.belltowerBuff, save.discoveredBelltowerBuffs ? *save.discoveredBelltowerBuffs : std::vector<::World::BelltowerBuff>());

    // If the highest version found in the save is newer than the running one, ids unknown here may
    // be real items there. They are then set aside in the _unknown lists or kept among the
    // discoveries instead of being dropped. A save without any version counts as not newer.
    const auto highestVersion = SaveManager::GetHighestSaveVersion(save);
    const bool wasPlayedOnNewerVersion =
        highestVersion && SaveManager::CompareVersions(*highestVersion, Engine::Application::Version()) > 0;
    RestoreInventory(save.inventory, wasPlayedOnNewerVersion);
    // Comes before RestoreStorage(), which measures every saved cell against TotalStorageSlots().
    SetUnlockedStorageTabsFromShards(save.unlockedStorageRows);
    RestoreStorage(save.storage, wasPlayedOnNewerVersion);
    RestoreRelics(save.relics, wasPlayedOnNewerVersion);
    DiscoveredSetItems = KnownIds(save.discoveredSetItems, wasPlayedOnNewerVersion);
    DiscoveredTransmogRelics = KnownIds(save.discoveredTransmogRelics, wasPlayedOnNewerVersion);
    // Has to follow the restored inventory and storage as well as the assignment above, which
    // replaces the whole list and would wipe out anything added to it earlier.
    CheckInventoryAndStorageForTransmogRelicsDiscoveries();
    RefreshItemSkills();

    // Last, since all of the above raises how much he can have.
    ClearAllCachedCharacterStatModifications();
    SetWholeStat(CharacterStat::Health, std::max(save.playerHealth, 1));  // nobody saves while he is dying
    SetWholeStat(CharacterStat::Focus, save.playerFocus);
    CheckPassiveSkillInstances();
    OnAllCharacterStatsChanged();
}

// --- numbers ---

void Player::RestoreExperience(int total, int level, bool canGoPastMaxLevel) {
    // Total and level can disagree, and the higher one wins. If the total is only enough for level
    // 4 but the save says 6, the total is raised to the cumulative amount for level 6. A total
    // that is worth more than the level stays untouched, and a level below 1 is ignored.
    if (level >= 1 && Experience::GetLevelFromTotalExperience(total, canGoPastMaxLevel) < level)
        total = Experience::GetCumulativeXpForLevel(level);
    SetWholeStat(CharacterStat::Experience, total);
}

void Player::RestoreBelltowerBuff(::World::BelltowerBuff active, std::vector<::World::BelltowerBuff> discovered) {
    using ::Battles::StatusEffects::BelltowerBuffStatusEffect;
    // Values outside the enum are removed here and replaced by None for the active buff, so both
    // fields hold only known buffs afterwards.
    std::erase_if(discovered, [](auto buff) { return !Engine::IsEnumMember(buff); });
    DiscoveredBelltowerBuffs = std::move(discovered);
    if (!Engine::IsEnumMember(active)) active = ::World::BelltowerBuff::None;
    BelltowerBuff = active;
    // The active buff is always among the discovered ones after this, even if the save listed it
    // only as active. That goes for None too.
    if (std::find(DiscoveredBelltowerBuffs.begin(), DiscoveredBelltowerBuffs.end(), active) == DiscoveredBelltowerBuffs.end())
        DiscoveredBelltowerBuffs.push_back(active);
    // An effect that is already on the player is left alone, so restoring twice doesn't add a
    // second one.
    if (active != ::World::BelltowerBuff::None && !GetStatusEffect<BelltowerBuffStatusEffect>())
        AddStatusEffect(Engine::MakeShared<BelltowerBuffStatusEffect>(this, this, active, true));
}

// --- things ---

Engine::Vector2 Player::GetPlaceForLostItems() const {
    // Needs a LootBagManager. The restoring methods make sure there is one before they drop
    // anything.
    return ::World::LootBags::LootBagManager::Instance->GetSuggestedLootBagSpawnPosition();
}

// Puts one item into a bag of its own and tells the player a few frames later. It doesn't take the
// item out of any list; the callers do that by returning true to erase_if.
void Player::DropLostItem(const OwnedItem& item, const char* text) {
    ::World::LootBags::LootBagContent content;
    content.Loot = {item};
    ::World::LootBags::LootBagManager::Instance->SpawnLootBag(GetPlaceForLostItems(), std::move(content));
    // Captures only the pointer, not the characters, so text must outlive the delay. The callers
    // here pass string literals, which do.
    const auto tell = [text] {
        ::UI::ConfirmPopup::ShowNotice(LocalizationHelper::GetLocalizedString(text), ::UI::ConfirmPopupTextStyle::Merriweather);
    };
    ::Util::CoroutineManager::CoroutineManager::ExecuteInFrames({this, tell});
}

// Looks up the definition behind each saved item id and returns the items that have one, in their
// saved order. Null entries vanish. Items without a definition go to unknown, or are left out
// altogether if that is null. The restoring methods rely on item->item being set for all that is
// returned.
OwnedItems Player::WithDefinitions(const OwnedItems& saved, OwnedItems* unknown) const {
    OwnedItems known;
    for (const OwnedItem& item : saved) {
        if (!item) continue;
        item->LoadItemFromItemID(*Services::Instance->ItemRepository());
        if (item->item) known.push_back(item);
        else if (unknown) unknown->push_back(item);
    }
    return known;
}

void Player::RestoreInventory(const SaveList<OwnedItem>& saved, bool keepsUnknown) {
    // Cleared even when the save has no inventory, so leftovers of an earlier load aren't mistaken
    // for this one's. Inventory itself stays as it was in that case.
    _unknownInventory.clear();
    if (!saved) return;
    Inventory = WithDefinitions(*saved, keepsUnknown ? &_unknownInventory : nullptr);
    // A reference into the save data that SaveManager holds, so hand-held types added below are
    // recorded there directly.
    auto& knownTypes = *SaveManager::Instance->SaveDataDTO->discoveredHandHeldTypes;
    std::set<ItemSlotType> takenSlots;
    std::set<int> takenCells;
    // Settles slots and cells in list order, where the first claim wins. If two items both claim
    // HandHeldLeft, the second loses the slot and gets index -1; if two unworn items both claim
    // cell 5, the second gets -1.
    for (const OwnedItem& item : Inventory) {
        ItemSlotType& slot = item->equippedInSlot;
        const bool isMisplaced =
            !Engine::IsEnumMember(slot) || (item->item->ItemType == ItemType::Consumable && !item->CanBeEquippedInSlot(slot));
        // The slot is claimed only if the item may stay in it: thanks to the short circuit, a
        // misplaced item never blocks the slot for a rightful one further on.
        if (slot != ItemSlotType::None && (isMisplaced || !takenSlots.insert(slot).second)) slot = ItemSlotType::None, item->index = -1;
        // One thing to a cell, and none to what he wears.
        if (slot != ItemSlotType::None || item->index >= MaxInventorySize || !takenCells.insert(item->index).second) item->index = -1;
        // Only what is held in a hand counts as a discovered hand-held type; the rest of the loop
        // body is skipped for all else.
        if (slot != ItemSlotType::HandHeldLeft && slot != ItemSlotType::HandHeldRight) continue;
        const HandHeldType type = item->item->GetHandHeldType();
        if (std::find(knownTypes.begin(), knownTypes.end(), type) == knownTypes.end()) knownTypes.push_back(type);
    }
    // Must wait until the loop is through, for only then is it known which cells the saved
    // positions really occupy.
    PlaceItemsWithoutCell();
    // Without a manager there is nowhere to drop things, so items that found no cell stay in the
    // inventory with a negative index instead of being lost.
    const bool hasBags = static_cast<bool>(::World::LootBags::LootBagManager::Instance);
    std::erase_if(Inventory, [&](const OwnedItem& item) {
        const bool isLost = hasBags && item->equippedInSlot == ItemSlotType::None && item->index < 0;
        if (isLost) DropLostItem(item, "Player/InventoryPastCapacity");
        return isLost;
    });
}

void Player::RestoreStorage(const SaveList<OwnedItem>& saved, bool keepsUnknown) {
    _unknownStorage.clear();
    if (!saved) return;
    Storage = WithDefinitions(*saved, keepsUnknown ? &_unknownStorage : nullptr);
    std::set<int> takenCells;
    for (const OwnedItem& item : Storage) {
        // Nothing in storage is worn, whatever the save says.
        item->equippedInSlot = ItemSlotType::None;
        if (item->index >= TotalStorageSlots() || !takenCells.insert(item->index).second) item->index = -1;
    }
    const bool hasBags = static_cast<bool>(::World::LootBags::LootBagManager::Instance);
    std::erase_if(Storage, [&](const OwnedItem& item) {
        // New cells are sought only after the loop above has decided which saved ones stay taken.
        // What finds no cell is dropped in a bag, or kept with its negative index if there are no
        // bags.
        if (item->index < 0) item->index = GetFirstFreeStorageIndex(-1);
        if (item->index >= 0 || !hasBags) return false;
        DropLostItem(item, "Player/StoragePastCapacity");
        return true;
    });
}

// Relics have neither slots nor cells to check, so resolving their definitions is enough. Without
// a saved list the present relics stay.
void Player::RestoreRelics(const SaveList<OwnedItem>& saved, bool keepsUnknown) {
    _unknownRelics.clear();
    if (saved) Relics = WithDefinitions(*saved, keepsUnknown ? &_unknownRelics : nullptr);
}

}
