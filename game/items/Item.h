#pragma once
#include "engine/object/Asset.h"
#include "engine/text/Localization.h"
#include "game/character/CharacterStat.h"
#include "game/items/TypeTables.h"

#include <optional>
#include <string>
#include <vector>

class ItemSet;
class ItemVisuals;

// The definition of a kind of thing that can be owned: a weapon, a ring, a potion, a key. What somebody owns is a
// PersistentItem that points here. Ids are stored in every save: never change one, never use one again.
class Item {
public:
    static constexpr int MinItemLevel = 1, MaxItemLevel = 32;
    static constexpr int MinBaseGearScore = 0, MaxBaseGearScore = 41;
    static constexpr float SellPriceMultiplier = 0.08f;

    int ID = 0;
    std::string Name;  // the same in every language; filters match it
    std::string Description;
    Engine::LocalizedString LocalizedDescription;
    Engine::Asset<::ItemVisuals> ItemVisuals;
    ::ItemType ItemType = ::ItemType::None;
    bool OverridePrice = false;
    int PriceOverride = 0;
    ::Rarity Rarity = ::Rarity::Common;
    Engine::Asset<::ItemSet> ItemSet;
    DamageType Affinity = DamageType::None;
    int ItemLevel = 1;
    // The stats that it raises, strongest first. None and empty both mean no bonus.
    std::optional<std::vector<::Character::CharacterStat>> ItemBonuses;
    ItemTag ItemTags = ItemTag::None;

    // Kinds, None for a definition without visuals.
    AppearanceType GetAppearanceType() const;
    EquipmentType GetEquipmentType() const;
    HandHeldType GetHandHeldType() const;
    ConsumableType GetConsumableType() const;

    int BaseGearScore() const { return GetBaseGearScore(ItemLevel, Rarity); }
    static int GetBaseGearScore(int itemLevel, ::Rarity rarity);
    static int GetGearScore(int itemLevel, ::Rarity rarity, int upgradeLevel);

    int GetPrice() const;  // always the same for one item
    int GetSellPrice() const;
    std::string GetName() const;
    std::string GetLocalizedDescription() const;
    ItemSlotType GetPrimarySlotType() const;
    bool CanBeEquippedInSlot(ItemSlotType slot) const;
    int MaxStackSize() const;
    bool CanStack() const { return MaxStackSize() > 1; }
    Engine::Shared<Item> Clone() const { return Engine::MakeShared<Item>(*this); }
};
