#pragma once
#include "engine/object/Guid.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "game/character/CharacterStatModification.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItemFlags.h"

#include <optional>
#include <string>
#include <vector>

class Item;
class ItemRepository;
enum class DamageType;

// One item that somebody owns: a ring on a finger, a stack of potions, a thing in a chest. It points to its definition and
// knows what belongs to this one piece. All questions also have an answer for a piece whose definition the game doesn't know.
class PersistentItem {
public:
    static constexpr int MaxUpgradeLevel = 10;

    PersistentItem();  // as read from a save: counts as seen
    explicit PersistentItem(Engine::Shared<const Item> definition);

    Engine::Guid Guid;
    int ItemID = 0;
    int index = -1;  // its place in its container
    ItemSlotType equippedInSlot = ItemSlotType::None;
    bool HasBeenSeen = true;       // false while it is new to the player
    int weaponDamageOverride = 0;  // of a weapon that an enemy holds
    Engine::Shared<const Item> item;
    int StackCount = 1;
    PersistentItemFlags Flags = PersistentItemFlags::None;

    int ItemUpgradeLevel() const { return _itemUpgradeLevel; }  // its blood level
    void SetItemUpgradeLevel(int level);

    // A copy with a GUID of its own, unless that is cloned as well.
    Engine::Shared<PersistentItem> GetClone(bool cloneEquippedInSlot, bool cloneGuid) const;
    void LoadItemFromItemID(const ItemRepository& repository);

    std::string Name() const;
    ItemSlotType GetPrimarySlotType() const;
    bool CanBeEquippedInSlot(ItemSlotType slot) const;

    // Stacks: whether anything of the other fits onto this; moving what fits; taking some off, none for an impossible count.
    bool CanStack(const PersistentItem& other) const;
    bool TryStack(PersistentItem& other);
    Engine::Shared<PersistentItem> SplitStack(int count);

    // Below the gate he can't sell or throw away a piece of a set or an abyssal one, and nothing pushes it out of its place.
    bool IsKeptInDungeons() const;

    DamageType GetDamageType() const;
    float GetWeaponDamage() const;
    int GetArmor() const;
    float GetShieldBlockChance() const;
    float GetExtraMovementSpeed() const;
    int GetItemGearScore() const;

    // What it adds to its wearer's stats, in the definition's order.
    const std::vector<::Character::CharacterStatModification>& GetItemBonuses() const;
    ::Character::CharacterStatModification GetScaledCharacterStatModificationForItemBonus(::Character::CharacterStat stat) const;
    void AddItemBonusesForCharacterStat(
        ::Character::CharacterStat stat, std::vector<::Character::CharacterStatModification>& modifications) const;

    // Prices. Inside a dungeon run other ones hold; shops there and skilled traders change what a buyer pays.
    int GetPrice() const;
    int GetSellPrice() const;
    int GetShopBuyPrice() const;
    int GetDungeonPrice() const;
    int GetEssencePrice() const;
    int GetEssenceShopBuyPrice() const;
    int GetEssenceSellPrice() const;

    std::string ToStatsString() const;  // English, for logs

private:
    int GetItemLevelWithRarityOffset() const;
    float BloodScalar() const;
    ::Character::CharacterStatModification GetBonus(std::size_t position) const;
    void ClampValuesFromOutside();

    int _itemUpgradeLevel = 0;
    mutable std::optional<std::vector<::Character::CharacterStatModification>> _cachedItemBonuses;

    REFLECTED
};

namespace PersistentItemExtensions {
// Empties `to` and fills it with copies.
void ClonePersistentItems(const std::vector<Engine::Shared<PersistentItem>>& from, std::vector<Engine::Shared<PersistentItem>>& to,
    bool cloneEquippedInSlot, bool cloneGuid);
}
