#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Task.h"
#include "engine/routine/Tween.h"
#include "game/character/Character.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/core/save/SaveContainers.h"

#include <vector>

class Item;
class ItemSet;
class ItemVisuals;
class PersistentItem;
class Redeem;
enum class ConsumableType;
enum class EquipmentType;
enum class ItemSlotType;
enum class ResourceType;
namespace Engine {
struct Guid;
}
namespace Backend {
class OnlineCharacterDTO;
}
namespace Skills {
enum class SkillID;
}
namespace World {
enum class BelltowerBuff;
}

namespace Character {

enum class CharacterLevelUpImprovement;
enum class Lineage;
enum class LookDirection;

// The character that the player controls, with all that belongs to him.
class Player : public Character {
public:
    using OwnedItem = Engine::Shared<PersistentItem>;

    // --- what he owns (PlayerInventory.cpp) ---
    static constexpr int MaxInventorySize = 20;
    static constexpr int StorageRowsPerTab = 6, StorageColumnsPerTab = 5, StorageSlotsPerTab = StorageRowsPerTab * StorageColumnsPerTab;
    static constexpr int MaxStorageTabs = 5, MaxStorageSlots = MaxStorageTabs * StorageSlotsPerTab;

    // What he carries. A piece lies in a cell of the bag or is worn, and then takes none; each is a single one.
    std::vector<OwnedItem> Inventory;
    // What he left at a shrine, in stacks.
    std::vector<OwnedItem> Storage;
    // Looks that are worn over the real gear, one of each.
    std::vector<OwnedItem> Relics;
    // Item ids in the order of their discovery.
    std::vector<int> DiscoveredSetItems, DiscoveredTransmogRelics;

    // The item that he owns now; none for an unknown id, a relic that he has, or what found no room and lies on the ground. With a
    // slot he wears it at once; it must fit there.
    OwnedItem AddItemToInventory(int itemId, ItemSlotType slot);
    OwnedItem AddItemToInventory(const Engine::Shared<const Item>& item, ItemSlotType slot, bool hasBeenSeen);
    virtual OwnedItem AddPersistentItemToInventory(const OwnedItem& item, ItemSlotType slot);
    OwnedItem AddPersistentItemCopyToInventory(const OwnedItem& item, ItemSlotType slot, bool cloneGuid);
    OwnedItem AddRelic(int itemId, ItemSlotType slot);
    OwnedItem AddRelic(const Engine::Shared<const Item>& item, ItemSlotType slot, bool hasBeenSeen);
    OwnedItem AddPersistentRelicToRelics(const OwnedItem& relic, ItemSlotType slot);
    bool RemoveItemFromInventory(const OwnedItem& item);  // false when it isn't his
    void RemoveItemFromInventory(int itemId);
    // Of a stack one goes, and is returned.
    OwnedItem TakeOneOf(const OwnedItem& item);
    // At his feet.
    static void DropInLootBag(const OwnedItem& item);

    OwnedItem GetInventoryItemAtIndex(int index) const;
    int GetFirstFreeInventoryIndex() const;  // -1: the bag is full
    int GetFreeInventorySlotsCount() const;
    int GetEquippedInventorySlotsCount() const;
    void SortInventoryByIndex();

    // 0 or 1.
    int UnlockedStorageTabsFromShards() const { return _unlockedStorageTabsFromShards; }
    void SetUnlockedStorageTabsFromShards(int tabs) { _unlockedStorageTabsFromShards = tabs > 0 ? 1 : 0; }
    int TotalStorageTabs() const { return MaxStorageTabs - 1 + _unlockedStorageTabsFromShards; }
    int TotalStorageSlots() const { return TotalStorageTabs() * StorageSlotsPerTab; }
    static int GetStorageTabShardsCost(int tab) { return tab == 1 ? 3000 : -1; }
    OwnedItem GetStorageItemAtIndex(int index) const;
    // In this tab if it has room, else anywhere; -1: everything is full.
    int GetFirstFreeStorageIndex(int tab) const;
    // To this cell, or to the best one for an index below 0. What lies there changes places with it, if that is allowed.
    bool TryMoveItemToInventory(const OwnedItem& item, int index, bool allowSwap);
    bool TryMoveItemToStorage(const OwnedItem& item, int index, int tab, bool allowSwap);

    bool HasItemInInventory(int itemId) const;
    bool HasItemInStorage(int itemId) const;
    bool HasRelic(int itemId) const;
    bool HasEquippedItem(int itemId) const;
    OwnedItem GetItemInInventory(int itemId) const;
    OwnedItem GetItemInInventory(const Engine::Guid& guid) const;
    // The wardrobe learns the look of this piece.
    virtual void TryDiscoverTransmogRelic(const OwnedItem& item);
    void CheckInventoryAndStorageForTransmogRelicsDiscoveries();

    // --- what he wears (PlayerEquipment.cpp) ---
    // All slots but some of those for consumables.
    bool IsItemSlotUnlocked(ItemSlotType slot) const;
    virtual int GetUnlockedConsumableSlots() const;
    ItemSlotType GetFreeConsumableSlot() const;  // None: all are taken
    OwnedItem GetInventoryItemInSlot(ItemSlotType slot) const;
    OwnedItem GetRelicInSlot(ItemSlotType slot) const;
    // Gear and relics alike. What is worn there goes where the new piece comes from.
    void EquipItem(const OwnedItem& item, ItemSlotType slot, bool playSound);
    // With `checkFreeSpace` a full bag keeps it on, and he is told why.
    void UnequipItem(const OwnedItem& item, bool checkFreeSpace, bool playSound);
    void AutoEquipConsumables();
    // What lies in a pouch that a skill no longer opens goes to the bag, or to his feet.
    void EmptyLockedSlots();
    void EquipFirstUnequippedConsumableInSlot(ItemSlotType slot);
    // Whether it does anything outside a fight.
    static bool CanConsume(const PersistentItem& item);
    // He eats or drinks at this moment, in the world or in the menu.
    bool IsConsuming() const;
    void ConsumeItem(const OwnedItem& item, bool doAnimation = false) override;
    bool HasAnyWeaponEquipped() const;
    bool HasWeaponsEquippedInBothHands() const;
    // What he would take off for it, hand by hand and finger by finger. None for what isn't worn at all.
    std::vector<OwnedItem> GetPersistentItemsForComparisonTo(const OwnedItem& item) const;
    // How many pieces of a set count for its bonuses.
    int GetEquippedItemSetCount(const Engine::Asset<ItemSet>& set) const;
    std::vector<Engine::Asset<ItemSet>> GetEquippedItemSets() const;
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand hand, bool ignoreEnabledState = false) const override;
    void SetHandHeldEnabled(::HeldInHand hand, bool enabled) override;
    float GetFistDamage() const override { return 2; }
    bool ShouldFlyInBattle() const override;
    void GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const override;

    // --- how he looks (PlayerLook.cpp) ---
    // In the world; the character menu has another figure, which follows the one who is played now.
    Engine::Ref<::Character::HumanoidPuppetController> HumanoidPuppetController() const;
    // What each slot shows: what he tries on before a relic, a relic before gear. Others show his own hair and skin.
    std::map<ItemSlotType, Engine::Asset<ItemVisuals>> EquippedItemVisuals;
    // After a change of what he wears; what is shown already loads only when forced.
    Engine::Task<> RefreshItemVisualForItemSlot(ItemSlotType slot, bool forceEquip);
    Engine::Task<> RefreshItemVisuals(bool forceEquip);
    bool IsRefreshingItemVisuals() const { return _runningRefreshes > 0; }
    Engine::Task<> EquipItemVisualsToItemSlot(ItemSlotType slot, Engine::Asset<ItemVisuals> visuals);
    Engine::Task<> UnequipItemVisualsFromItemSlot(ItemSlotType slot);
    // He tries it on in the slot that it names, whether he owns it or not; none: he is done.
    void SetPreviewItem(const OwnedItem& item);
    bool HideHelmet() const { return _hideHelmet; }
    void SetHideHelmet(bool hides);
    CharacterAppearanceData GetCharacterAppearanceData(bool withEquippedItemVisuals, bool deepCopy, bool deepCopyKeepData) const override;

    // Over the character's whole life.
    int TotalShardsSpent = 0, TotalBloodstonesSpent = 0, TotalEssenceSpent = 0;

    // Vampire or human, as the story goes.
    std::string ShownName() const override;  // what he typed is no markup
    ::Character::CharacterArchetype CharacterArchetype() const override;
    std::int64_t CharacterCreatedAt = 0;  // Unix milliseconds

    // His bloodline, with its gift.
    ::Character::Lineage Lineage{};
    // What a new character looks like when nobody chose.
    ::Character::CharacterAppearanceData _defaultCharacterAppearance;

    // --- what he becomes (PlayerGrowth.cpp) ---
    // The levels of skills that he bought, and those that the sets lend him which he wears. Only the first ones cost a point each.
    using SkillLevels = Engine::OrderedMap<::Skills::SkillID, int>;
    SkillLevels Skills, ItemSkills;
    int GetSkillLevel(::Skills::SkillID skill, bool includeSkills = true, bool includeItems = true) const override;
    // Beyond the points of his level: from books and rewards.
    int ExtraSkillPoints = 0;
    void AddExtraSkillPoints(int points);
    int GetTotalSkillPoints() const;
    int GetSpentSkillPoints() const;
    int GetAvailableSkillPoints() const { return GetTotalSkillPoints() - GetSpentSkillPoints(); }
    // False when he has no point left, or the skill no further level. Whether it is locked, the skill tree asks.
    bool TryLevelUpSkill(::Skills::SkillID skill);
    // The point is his again, and so are those of all skills that this locks.
    bool TryLevelDownSkill(::Skills::SkillID skill);
    void RecursivelyRemoveSkillsThatAreLocked();
    void ResetSkillPoints();
    // After every change of the sets that he wears.
    void RefreshItemSkills();
    void CheckPassiveSkillInstances() override;

    // How often he chose each at a level-up. Every level brings one choice.
    std::map<CharacterLevelUpImprovement, int> LevelUpImprovements;
    int GetLevelUpImprovementsCountForType(CharacterLevelUpImprovement type) const;
    int GetSpentLevelUpImprovementsCount() const;
    int UnspentLevelUpImprovements() const { return Level() - GetSpentLevelUpImprovementsCount(); }
    void AddLevelUpImprovement(CharacterLevelUpImprovement improvement);

    // The blessing of the last bell that he rang, and all that he ever heard.
    ::World::BelltowerBuff BelltowerBuff{};
    std::vector<::World::BelltowerBuff> DiscoveredBelltowerBuffs;
    void SetBelltowerBuff(::World::BelltowerBuff buff);

    // Enemies leave him alone, and he takes his time.
    bool IsInSafeArea = false;
    bool IsInCave = false, IsInNoFogClearArea = false;
    // Caves and the like have no map.
    bool IsInNoMapArea = false;
    // All where he ever was, in that order.
    std::vector<::World::AreaID> DiscoveredAreas;
    void EnterArea(Engine::Ref<::World::Area> area) override;
    void ExitArea(Engine::Ref<::World::Area> area) override;
    // An area around him may have become safe, or no longer be.
    void ReevaluateSafeAreaStatus();

    // All that he ever learned. A new level heals him.
    int XP() const;
    void SetXP(int total);
    virtual int Level() const;
    // His purse: gold, shards, bloodstones, essence.
    int PrimaryCurrency() const;
    void SetPrimaryCurrency(int amount);
    int PremiumCurrency() const;
    void SetPremiumCurrency(int amount);
    int Bloodstones() const;
    void SetBloodstones(int amount);
    int Essence() const;
    void SetEssence(int amount);
    // Money, experience and the like, and where it comes from or goes to: everybody who gives or takes some does it here. It stays within
    // its limits. Of an item the amount is its id. Without a source the game's makers hear nothing of it.
    void AddResource(ResourceType type, int amount, const std::string& source);
    int GetResource(ResourceType type) const;
    // Whoever takes some looks first whether there is enough. `source`: what was bought; `category`: where.
    void RemoveResource(ResourceType type, int amount, const std::string& source, const std::string& category = "");

    bool IsRestingAtShrine() const { return _isRestingAtShrine; }
    void SetIsRestingAtShrine(bool isResting);
    // How much faster than usual he walks.
    float GetMovementSpeedMultiplier() const;
    // Lies where a tap sends him; may be missing.
    Engine::Ref<Engine::Object> PathingMarker() const { return _pathingMarker; }
    // He never becomes scenery.
    void SetRigidbodyType(Engine::BodyKind type) override;
    // Through a dark screen. An end to wait for.
    Engine::Sequence TeleportTo(Engine::Vector3 position, bool makeCameraFollowPlayer, LookDirection lookDirection);
    // What a redeemed code grants, and what to tell the player about it.
    std::string GrantRewards(const Redeem& redeem);

    // Of what he wears.
    int GetPlayerGearScore() const;
    // As others see him; whoever sends it puts his account's name in.
    ::Backend::OnlineCharacterDTO GetOnlineCharacterDTO() const;

    // The one of the world, or the one of the dungeons while he is there; none outside the world.
    static Engine::Ref<Player> Current();

protected:
    void SetupStates() override;
    void LoadSaveData(Engine::Shared<SaveDataDTO> save) override;
    void SaveData(Engine::Shared<SaveDataDTO> save) override;
    // What he is, gives him nothing; his lineage does.
    void AddCharacterArchetypeModifiers(CharacterStat, std::vector<CharacterStatModification>&) const override {}

    // --- reading a save, of the world or of a dungeon run (PlayerRestoring.cpp): old and damaged ones are mended on the way ---
    // Where things lie that find no room with him.
    virtual Engine::Vector2 GetPlaceForLostItems() const;
    // Items that only a newer version of the game knows stay in the save, if it was there.
    void RestoreInventory(const SaveList<OwnedItem>& saved, bool keepsUnknown);
    void RestoreStorage(const SaveList<OwnedItem>& saved, bool keepsUnknown);
    void RestoreRelics(const SaveList<OwnedItem>& saved, bool keepsUnknown);
    // What the game doesn't know, or more than it allows, takes no points from him.
    void RestoreGrowth(
        const SaveMap<CharacterLevelUpImprovement, int>& improvements, const SaveMap<::Skills::SkillID, int>& skills, int extraSkillPoints);
    // Never less than his saved level needs.
    void RestoreExperience(int total, int level, bool canGoPastMaxLevel);
    void RestoreBelltowerBuff(::World::BelltowerBuff active, std::vector<::World::BelltowerBuff> discovered);

private:
    bool IsCurrent() const { return Current() == this; }
    void ReadSave(const SaveDataDTO& save);
    void SaveBelongings(SaveDataDTO& save) const;
    std::vector<OwnedItem> WithDefinitions(const std::vector<OwnedItem>& saved, std::vector<OwnedItem>* unknown) const;
    void DropLostItem(const OwnedItem& item, const char* text);
    // Gives everything that lies nowhere a cell.
    void PlaceItemsWithoutCell();
    bool ConsumeSpecialItem(ConsumableType type);
    // After a change of what he wears.
    void AnnounceStatsOf(const PersistentItem& item);
    void AddEquipmentCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;

    void AddLevelUpImprovementModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;
    void AddPassiveSkillModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;
    // One of the skills that he bought or got changed its level.
    void AnnounceSkillLevel(::Skills::SkillID skill, bool isBought = true);
    std::vector<Engine::Ref<::Character::HumanoidPuppetController>> Figures() const;
    void ShowHelmet(bool isShown);
    Engine::Task<> ShowInSlot(ItemSlotType slot, EquipmentType type, Engine::Asset<ItemVisuals> visuals);
    Engine::Task<> LoadLook(Engine::Shared<SaveDataDTO> save);

    void UpdateAreaFlags();
    // At his belt, if he owns it.
    void ShowCaveLantern(bool isLit);
    virtual void AnnounceLevel(int level);
    std::string GrantCurrency(ResourceType type, const char* currency, int amount);
    std::string MoveOnMap(int x, int y);

    int _unlockedStorageTabsFromShards = 0;
    OwnedItem _itemAtHisMouth;  // in no bag any more, but saved until he has swallowed it
    std::vector<OwnedItem> _unknownInventory, _unknownStorage, _unknownRelics;
    bool _isRestored = false;  // all of the save was read; before that nothing may take its place
    Engine::Ref<Engine::Object> _pathingMarker;
    Engine::AssetReference _caveLantern;
    Engine::Ref<Engine::Object> _caveLanternParticles;  // its light
    bool _isRestingAtShrine = false;
    bool _hideHelmet = false;
    OwnedItem _previewItem;
    int _runningRefreshes = 0;
    bool _hasLook = false;  // his figure has got the look of his save; before that it must not be saved

    REFLECTED
};

}
