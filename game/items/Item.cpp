/*
 * Works out what follows from an item's definition: its kinds, gear score, prices, shown texts,
 * slots and stack size. Nothing is stored, so a changed field shows in the next call. The kind
 * getters read ItemVisuals and the other methods ask them, which makes a definition without
 * visuals None in all four kinds. ItemType is asked apart from that and decides first which of the
 * kinds counts.
 */
#include "game/items/Item.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/ConsumableStatusEffects.h"
#include "game/items/ItemSet.h"
#include "game/items/ItemVisuals.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

using namespace ::Util::ExtensionMethods::FloatExtensions;

REFLECT(Item)
    FIELD(ID)
    FIELD(Name)
    FIELD(Description)
    FIELD(LocalizedDescription)
    FIELD(ItemVisuals)
    FIELD(ItemType)
    FIELD(OverridePrice)
    FIELD(PriceOverride)
    FIELD(Rarity)
    FIELD(ItemSet)
    FIELD(Affinity)
    FIELD(ItemLevel)
    FIELD(ItemBonuses)
    FIELD(ItemTags)
END

AppearanceType Item::GetAppearanceType() const { return ItemVisuals ? ItemVisuals->appearanceType : AppearanceType::None; }
EquipmentType Item::GetEquipmentType() const { return ItemVisuals ? ItemVisuals->equipmentType : EquipmentType::None; }
HandHeldType Item::GetHandHeldType() const { return ItemVisuals ? ItemVisuals->handHeldType : HandHeldType::None; }
ConsumableType Item::GetConsumableType() const { return ItemVisuals ? ItemVisuals->consumableType : ConsumableType::None; }

int Item::GetBaseGearScore(int itemLevel, ::Rarity rarity) { return itemLevel + RarityExtensions::GetRarityOffset(rarity); }
int Item::GetGearScore(int itemLevel, ::Rarity rarity, int upgradeLevel) {
    // An upgrade is worth half a point and the cast cuts off the rest: base 20 with 3 upgrades
    // gives 21.5, so 21, and a single upgrade leaves it at 20.
    return static_cast<int>(static_cast<float>(GetBaseGearScore(itemLevel, rarity)) + 0.5f * static_cast<float>(upgradeLevel));
}

static double PriceFactor(::Rarity rarity) {
    switch (rarity) {
        case ::Rarity::Common:
        case ::Rarity::None: return 1;
        case ::Rarity::Rare: return 1.5;
        case ::Rarity::Unique: return 2.5;
        case ::Rarity::Legendary: return 4;
        case ::Rarity::Set: return 6;
        case ::Rarity::Mythic: return 8;
        case ::Rarity::Abyssal: return 9;
    }
    // Reached by values outside the enumeration; a new rarity needs its own case above or its
    // items have no price.
    throw Engine::OutOfRangeError("rarity", static_cast<long long>(rarity));
}

int Item::GetPrice() const {
    // Taken as it stands: level, rarity, bonuses and the random spread don't touch it.
    if (OverridePrice) return PriceOverride;
    // Below level 1 the range of prices would turn upside down.
    const int level = std::clamp(ItemLevel, MinItemLevel, MaxItemLevel);
    // Becomes 1.1 to the power of the level. A common potion of level 1 costs 550 - 553 + 15 = 12
    // before the spread, which then draws from the range 10 to 13.
    double growth = 1;
    for (int i = 0; i < level; ++i) growth *= 1.1;
    double price = (growth * 50 * 10 - 553 + 15 * level) * PriceFactor(Rarity);
    if (ItemType == ::ItemType::Equipment) {
        // Each bonus adds a tenth of the price so far, so three make it 1.3 times as high. The
        // factor for rings and necklaces comes on top of that.
        if (ItemBonuses) price += price * static_cast<double>(ItemBonuses->size()) * 0.1;
        if (GetEquipmentType() == EquipmentType::Necklace) price *= 2.5;
        if (GetEquipmentType() == EquipmentType::Ring) price *= 2;
    }
    // No effect up to level 5, twice the price at level 10, and five times from level 25 on.
    price *= std::clamp(level / 5.0, 1.0, 5.0);
    // A fresh generator seeded with the ID draws the same number in each call, so the spread of 15
    // percent either way belongs to the item. Another ID or a second draw before this one would
    // change the price.
    Engine::RandomGenerator random(ID);
    return random.Range(static_cast<int>(0.85 * price), static_cast<int>(1.15 * price));
}

// 8 percent, rounded: a price of 12 gives 0.96, so 1, while a price of 6 gives 0.48 and sells for
// nothing.
int Item::GetSellPrice() const { return RoundToInt(static_cast<float>(GetPrice()) * SellPriceMultiplier); }

std::string Item::GetName() const {
    // A relic tagged as a look is shown under its kind of equipment. The Name field stays as it is
    // for those who match on it.
    const bool isLook = ItemType == ::ItemType::Relic && ItemTagExtensions::HasAnyFlag(ItemTags, ItemTag::Transmog);
    return isLook ? EquipmentTypeExtensions::GetLocalizedName(GetEquipmentType()) : Name;
}

std::string Item::GetLocalizedDescription() const {
    using namespace ::Battles::StatusEffects::ConsumableStatusEffects;
    if (LocalizedDescription.IsEmpty()) return Description;
    // The numbers come from the effects themselves, so the text follows when they are tuned.
    // Fractions are multiplied by 100 to read as percent, and the order of the arguments must fit
    // the text.
    switch (GetConsumableType()) {
        case ConsumableType::PrismaticPotion:
            return LocalizedDescription.Get(
                PrismaticPotionStatusEffect::DefaultWeaponDamagePercent * 100, PrismaticPotionStatusEffect::DefaultTurns);
        case ConsumableType::WatchersEye: return LocalizedDescription.Get(WatchersEyeStatusEffect::ResistancesDecreasePerStack * 100);
        case ConsumableType::MoonfangCandy: return LocalizedDescription.Get(MoonfangCandyStatusEffect::DamageIncreasePerStack * 100);
        case ConsumableType::CursedCandyApple: return LocalizedDescription.Get(CursedCandyAppleStatusEffect::DefaultTurns);
        default: return LocalizedDescription.Get();
    }
}

ItemSlotType Item::GetPrimarySlotType() const {
    if (ItemType == ::ItemType::Equipment || ItemType == ::ItemType::Relic) {
        // Appearance goes before equipment: a hair relic gets the hair slot whatever its equipment
        // type says.
        const auto appearanceSlots = AppearanceTypeExtensions::GetValidItemSlots(GetAppearanceType());
        return appearanceSlots.empty() ? EquipmentTypeExtensions::GetPrimarySlotType(GetEquipmentType(), GetHandHeldType())
                                       : appearanceSlots.front();
    }
    const bool isEquippable = ItemType == ::ItemType::Consumable && ConsumableTypeExtensions::IsEquippable(GetConsumableType());
    return isEquippable ? ItemSlotType::Consumable1 : ItemSlotType::None;
}

bool Item::CanBeEquippedInSlot(ItemSlotType slot) const {
    // Relies on the five consumable slots standing next to each other in ItemSlotType. An
    // equippable consumable fits each of them, though its primary slot is the first.
    if (slot >= ItemSlotType::Consumable1 && slot <= ItemSlotType::Consumable5)
        return ItemType == ::ItemType::Consumable && ConsumableTypeExtensions::IsEquippable(GetConsumableType());
    // A necklace names its slot, but nobody can wear one.
    if (slot == ItemSlotType::Neck || (ItemType != ::ItemType::Equipment && ItemType != ::ItemType::Relic)) return false;
    const auto accepts = [slot](std::span<const ItemSlotType> slots) { return std::find(slots.begin(), slots.end(), slot) != slots.end(); };
    return accepts(AppearanceTypeExtensions::GetValidItemSlots(GetAppearanceType())) ||
        accepts(EquipmentTypeExtensions::GetValidItemSlots(GetEquipmentType()));
}

int Item::MaxStackSize() const {
    return ItemType == ::ItemType::Consumable ? ConsumableTypeExtensions::GetStackSize(GetConsumableType()) : 1;
}
