/*
 * Works out what an owned piece is worth and what it does, from its definition and its own upgrade
 * level and stack count. A piece read from a save knows just its ItemID, so LoadItemFromItemID has
 * to find the definition before the answers are more than fallbacks. Weapon damage, armor, block
 * chance and bonuses start from the item level and add an upgrade part steered by BloodScalar.
 * Bonuses are cached until SetItemUpgradeLevel drops them. Sell and shop prices build on GetPrice,
 * which picks the dungeon price or the ordinary one.
 */
#include "game/items/PersistentItem.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

#include <algorithm>

using ::Character::CharacterStat;
using ::Character::CharacterStatModification;
using ::Character::ModificationType;
using ::World::Dungeons::DungeonManager;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// The definition isn't saved, only its ItemID. HasBeenSeen and weaponDamageOverride are left out
// too, so a piece read back has their defaults, seen and 0.
REFLECT(PersistentItem)
    FIELD(Guid)
    FIELD(ItemID)
    FIELD(index)
    FIELD(equippedInSlot)
    FIELD_AS(_itemUpgradeLevel, "ItemUpgradeLevel")
    FIELD(StackCount)
    FIELD(Flags)
    AFTER_READING(ClampValuesFromOutside)
END

// 1.1 to the power of a level, multiplied out: two phones must agree on a duel's damage, and pow may differ.
static float Growth(int level) {
    // Multiplied in double and narrowed once at the end. Growth(2) is 1.21; a level of 0 or less
    // skips the loop and gives 1.
    double growth = 1;
    for (int i = 0; i < level; ++i) growth *= 1.1;
    return static_cast<float>(growth);
}

PersistentItem::PersistentItem() : Guid(Engine::Guid::New()) {}
// The default constructor supplies the GUID. The definition must not be null, as its ID is read
// here.
PersistentItem::PersistentItem(Engine::Shared<const Item> definition) : PersistentItem() {
    item = std::move(definition);
    ItemID = item->ID;
}

// A forged level would give any damage.
void PersistentItem::ClampValuesFromOutside() {
    // The setter also drops bonuses worked out with the unchecked level. StackCount gets no upper
    // bound, since reading doesn't fill in the definition that knows MaxStackSize.
    SetItemUpgradeLevel(std::clamp(_itemUpgradeLevel, 0, MaxUpgradeLevel));
    StackCount = std::max(StackCount, 1);
}

// Doesn't clamp the level. The cache has to go on every call, as GetBonus depends on the level and
// NpcWeapon counts on the reset after it changes the definition.
void PersistentItem::SetItemUpgradeLevel(int level) {
    _itemUpgradeLevel = level;
    _cachedItemBonuses.reset();
}

// Starts from a fresh piece, which already has a new GUID, an index of -1 and no slot. Members are
// copied one by one, so a member added to the class keeps its default in clones until it is listed
// here. The bonus cache starts empty and fills on first use.
Engine::Shared<PersistentItem> PersistentItem::GetClone(bool cloneEquippedInSlot, bool cloneGuid) const {
    auto clone = Engine::MakeShared<PersistentItem>();
    clone->ItemID = ItemID;
    clone->item = item;
    clone->_itemUpgradeLevel = _itemUpgradeLevel;
    clone->HasBeenSeen = HasBeenSeen;
    clone->StackCount = StackCount;
    clone->Flags = Flags;
    if (cloneEquippedInSlot) {
        clone->index = index;
        clone->equippedInSlot = equippedInSlot;
    }
    if (cloneGuid) clone->Guid = Guid;
    return clone;
}

// Keeps a definition that is already there. An id that the repository doesn't know leaves item
// null, and a later call looks again.
void PersistentItem::LoadItemFromItemID(const ItemRepository& repository) {
    if (!item) item = repository.GetItem(ItemID);
}

std::string PersistentItem::Name() const { return item ? item->Name : ""; }
ItemSlotType PersistentItem::GetPrimarySlotType() const { return item ? item->GetPrimarySlotType() : ItemSlotType::None; }
bool PersistentItem::CanBeEquippedInSlot(ItemSlotType slot) const { return item && item->CanBeEquippedInSlot(slot); }

// --- stacks ---

bool PersistentItem::CanStack(const PersistentItem& other) const {
    return item && other.item && item->ID == other.item->ID && item->CanStack() && other.StackCount > 0 &&
        StackCount < item->MaxStackSize();
}

bool PersistentItem::TryStack(PersistentItem& other) {
    if (!CanStack(other)) return false;
    // The smaller of the free room and what the other holds: 8 of at most 10 meeting 5 takes 2 and
    // leaves 3. The other may end at 0 and still exists then.
    const int moved = std::min(item->MaxStackSize() - StackCount, other.StackCount);
    StackCount += moved;
    other.StackCount -= moved;
    return true;
}

Engine::Shared<PersistentItem> PersistentItem::SplitStack(int count) {
    // At least one must stay behind, so neither stack ends up empty. Taking 2 of 5 gives a new
    // stack of 2, with its own GUID and no slot, and leaves 3 here.
    if (count <= 0 || count >= StackCount) return {};
    auto split = GetClone(false, false);
    split->StackCount = count;
    StackCount -= count;
    return split;
}

// --- fighting values ---

int PersistentItem::GetItemLevelWithRarityOffset() const { return item ? std::max(item->BaseGearScore(), 1) : 1; }
// Kept between 0 and 1, so the upgrade parts below never exceed their full share of the base
// value.
float PersistentItem::BloodScalar() const { return std::clamp(::Util::Formulas::GetBloodLevelScalar(item, _itemUpgradeLevel), 0.0f, 1.0f); }

DamageType PersistentItem::GetDamageType() const {
    const bool isWeapon = item && item->ItemType == ItemType::Equipment && item->GetEquipmentType() == EquipmentType::HandHeld;
    return isWeapon ? HandHeldTypeExtensions::GetDamageType(item->GetHandHeldType()) : DamageType::None;
}

// Doesn't ask what kind of item this is; GetDamageType tells weapons from the rest. An override of
// 1 or more replaces the damage of the level, which is about 10.4 at level 1. An upgrade adds up
// to half of that, and 1 for each upgrade level: an override of 50 with upgrade level 2 and a
// scalar of 0.2 gives 50 + 5 + 2 = 57.
float PersistentItem::GetWeaponDamage() const {
    const float damage =
        weaponDamageOverride >= 1 ? static_cast<float>(weaponDamageOverride) : 15.55f * Growth(GetItemLevelWithRarityOffset()) - 6.7f;
    if (_itemUpgradeLevel < 1) return damage;
    return damage + (1.5f * damage - damage) * BloodScalar() + static_cast<float>(_itemUpgradeLevel);
}

int PersistentItem::GetArmor() const {
    if (!item || item->ItemType != ItemType::Equipment) return 0;
    const EquipmentType type = item->GetEquipmentType();
    if (type == EquipmentType::None || type == EquipmentType::HandHeld || type == EquipmentType::Ring || type == EquipmentType::Talisman)
        return 0;
    // Gives 1 at level 1 and 15.9 at level 10, which the chest's scalar of 1.5 turns into 23.9,
    // rounded to 24. Other pieces that pass the checks above, such as gloves and boots, keep the
    // plain value.
    float armor = (20 * Growth(GetItemLevelWithRarityOffset()) - 20) * 0.5f;
    if (type == EquipmentType::HeadArmor || type == EquipmentType::ChestArmor || type == EquipmentType::LegArmor)
        armor *= EquipmentTypeExtensions::GetTypeScalar(type);
    if (_itemUpgradeLevel >= 1) armor += (1.5f * armor - armor) * BloodScalar() + 2 * static_cast<float>(_itemUpgradeLevel);
    return RoundToInt(armor);
}

float PersistentItem::GetShieldBlockChance() const {
    if (!item || item->GetHandHeldType() != HandHeldType::Shield) return 0;
    // A shield of level 10 blocks 9.4 percent of the time. With a scalar of 1 and upgrade level 10
    // that becomes 11.8, and 0.005 for each level makes it 16.8.
    float chance = 0.04138f + 0.0052873f * static_cast<float>(GetItemLevelWithRarityOffset());
    if (_itemUpgradeLevel >= 1) chance += (1.25f * chance - chance) * BloodScalar() + 0.005f * static_cast<float>(_itemUpgradeLevel);
    return std::clamp(chance, 0.0f, 1.0f);
}

// Counts for capes and wings that are relics. Rarity alone sets the share; the upgrade level plays
// no part. Such a relic with Rarity::None throws.
float PersistentItem::GetExtraMovementSpeed() const {
    if (!item || item->ItemType != ItemType::Relic) return 0;
    if (item->GetEquipmentType() != EquipmentType::Cape && item->GetEquipmentType() != EquipmentType::Wings) return 0;
    switch (item->Rarity) {
        case Rarity::Common:
        case Rarity::Rare: return 0.1f;
        case Rarity::Unique:
        case Rarity::Set: return 0.2f;
        case Rarity::Legendary:
        case Rarity::Mythic: return 0.3f;
        case Rarity::Abyssal: return 0.4f;
        case Rarity::None: break;
    }
    throw Engine::OutOfRangeError("rarity", static_cast<long long>(item->Rarity));
}

int PersistentItem::GetItemGearScore() const { return item ? Item::GetGearScore(item->ItemLevel, item->Rarity, _itemUpgradeLevel) : 0; }

// --- bonuses ---

static float GetBonusScalingFactor(std::size_t position) {
    // From the fifth bonus on, each counts for 0.75.
    static constexpr float Factors[] = {1.0f, 0.9f, 0.85f, 0.8f, 0.75f};
    return Factors[std::min<std::size_t>(position, 4)];
}

// Gives a bonus before its place in the list and the upgrade level are counted in. Health, focus
// and focus regeneration are flat amounts, the others fractions used as percentages. A relic
// throws, so its definition must list no bonuses.
static CharacterStatModification GetBaseCharacterStatModificationForItemBonus(const Item& item, int level, CharacterStat stat) {
    if (item.ItemType == ItemType::Relic) throw Engine::NotImplementedError("relics have no bonuses");
    const float scalar = EquipmentTypeExtensions::GetTypeScalar(item.GetEquipmentType());
    const auto levels = static_cast<float>(level);
    // Stays at start while x is below 1, then climbs until x is 200 and stops there. Critical
    // damage thus ends at 0.05 + 199 * 0.0022613064 = 0.5.
    const auto linear = [](float x, float start, float slope) { return x < 1 ? start : start + (std::min(x, 200.0f) - 1) * slope; };
    const auto percentage = [&](float value) { return CharacterStatModification(stat, ModificationType::Percentage, value); };
    const float x = scalar * levels;
    switch (stat) {
        case CharacterStat::MaxHealth: return {stat, ModificationType::Additive, std::max(scalar * (5 * levels), 1.0f)};
        case CharacterStat::MaxFocus: return {stat, ModificationType::Additive, std::max(0.5f * levels * scalar, 1.0f)};
        case CharacterStat::FocusRegen: return {stat, ModificationType::Additive, linear(x, 1, 0.04522613f)};
        case CharacterStat::CritChance: return percentage(linear(x, 0.03f, 0.00085427135f));
        case CharacterStat::SlashingResistance:
        case CharacterStat::PiercingResistance:
        // Uses a fixed 1.5 in place of the piece's scalar, so physical resistance depends on the
        // level alone and not on the type of equipment.
        case CharacterStat::BluntResistance: return percentage(linear(1.5f * levels, 0.05f, 0.0022613064f));
        case CharacterStat::ArcaneResistance:
        case CharacterStat::DarkResistance:
        case CharacterStat::HolyResistance:
        case CharacterStat::CritDamage: return percentage(linear(x, 0.05f, 0.0022613064f));
        case CharacterStat::DodgeChance:
            return percentage(linear(x, 0.03f, 0.0007537689f) * (item.GetEquipmentType() == EquipmentType::Ring ? 0.5f : 1.0f));
        case CharacterStat::SlashingDamage:
        case CharacterStat::PiercingDamage:
        case CharacterStat::BluntDamage:
        case CharacterStat::ArcaneDamage:
        case CharacterStat::DarkDamage:
        case CharacterStat::HolyDamage:
        case CharacterStat::HumanoidDamage:
        case CharacterStat::SpectreDamage:
        case CharacterStat::BeastDamage: return percentage(linear(x, 0.1f, 0.0025125628f));
        case CharacterStat::ExperienceBonus:
        case CharacterStat::GoldBonus: return percentage(linear(x, 0.03f, 0.002864322f));
        case CharacterStat::VampireDamage: return percentage(linear(x, 0.1f, 0.0015075378f));
        default:
            throw Engine::InvalidOperationError(Engine::Format("Invalid CharacterStat present in ItemBonuses for item id: {0}", item.ID));
    }
}

// Needs a definition and a position within its ItemBonuses; the callers see to both. The place
// counts first, then the upgrade adds up to 70 percent. A chest piece of level 10 with health in
// second place has 75 * 0.9 = 67.5, and with a scalar of 0.5 it has 91.125.
CharacterStatModification PersistentItem::GetBonus(std::size_t position) const {
    auto bonus = GetBaseCharacterStatModificationForItemBonus(*item, GetItemLevelWithRarityOffset(), (*item->ItemBonuses)[position]);
    bonus.Value *= GetBonusScalingFactor(position);
    if (_itemUpgradeLevel >= 1) bonus.Value += (1.7f * bonus.Value - bonus.Value) * BloodScalar();
    return bonus;
}

const std::vector<CharacterStatModification>& PersistentItem::GetItemBonuses() const {
    static const std::vector<CharacterStatModification> none;
    if (!item) return none;
    // Assigning another definition doesn't empty the cache; only SetItemUpgradeLevel does. The
    // caller gets a reference into it, which must not be kept across that call.
    if (!_cachedItemBonuses) {
        std::vector<CharacterStatModification> bonuses;
        for (std::size_t i = 0; item->ItemBonuses && i < item->ItemBonuses->size(); ++i) bonuses.push_back(GetBonus(i));
        _cachedItemBonuses = std::move(bonuses);
    }
    return *_cachedItemBonuses;
}

// Takes the first place where the stat is listed and works the value out without the cache. A stat
// that isn't listed gives a default modification.
CharacterStatModification PersistentItem::GetScaledCharacterStatModificationForItemBonus(CharacterStat stat) const {
    if (item && item->ItemBonuses) {
        const auto found = std::find(item->ItemBonuses->begin(), item->ItemBonuses->end(), stat);
        if (found != item->ItemBonuses->end()) return GetBonus(static_cast<std::size_t>(found - item->ItemBonuses->begin()));
    }
    return {};
}

// Appends one entry for each place where the stat is listed, and leaves what the list already
// held.
void PersistentItem::AddItemBonusesForCharacterStat(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    for (const auto& bonus : GetItemBonuses())
        if (bonus.CharacterStat == stat) modifications.push_back(bonus);
}

bool PersistentItem::IsKeptInDungeons() const { return item && (item->Rarity == Rarity::Set || item->Rarity == Rarity::Abyssal); }

// --- prices ---

int PersistentItem::GetPrice() const {
    if (!item) return 0;
    const int price = DungeonManager::IsInDungeon() ? GetDungeonPrice() : item->GetPrice();
    if (_itemUpgradeLevel < 1) return price;
    const auto exact = static_cast<float>(price);
    // Adds up to a quarter: a price of 100 with a scalar of 0.4 becomes 110.
    return RoundToInt(exact + (1.25f * exact - exact) * BloodScalar());
}

int PersistentItem::GetSellPrice() const { return RoundToInt(static_cast<float>(GetPrice()) * Item::SellPriceMultiplier); }

// The share that merchants let the current player off.
static float ShopDiscount() {
    return std::clamp(::Skills::Passives::PassiveBonus(::Character::Player::Current(), ::Skills::SkillID::Negotiator), 0.0f, 1.0f);
}

int PersistentItem::GetShopBuyPrice() const {
    using ::World::Dungeons::DungeonModifier;
    // The dungeon's surcharge comes first, then the discount, each rounded on its own. A price of
    // 200 with a modifier value of 0.25 is 250, and a discount of 0.1 makes that 225.
    int price = GetPrice();
    if (DungeonManager::IsInDungeon())
        if (const int level = DungeonManager::GetModifierLevel(DungeonModifier::VendorCost); level > 0)
            price = RoundToInt((::World::Dungeons::DungeonModifierExtensions::GetValue(DungeonModifier::VendorCost, level) + 1) *
                static_cast<float>(price));
    return RoundToInt((1 - ShopDiscount()) * static_cast<float>(price));
}

int PersistentItem::GetDungeonPrice() const {
    if (!item) return 0;
    // Consumables marked for dungeons keep their price; the others, potions among them, cost 50.
    if (item->ItemType == ItemType::Consumable)
        return ConsumableTypeExtensions::IsDungeonConsumable(item->GetConsumableType()) ? item->GetPrice() : 50;
    if (item->ItemType != ItemType::Equipment) return item->GetPrice();
    // Level 1 gives 0 and level 32 gives 1, so a common piece runs from 12.5 to 125 and an abyssal
    // one from 750 to 1500. Nothing holds t at 1, so higher levels follow the same line upwards.
    const float t = static_cast<float>(item->ItemLevel - 1) / 31;
    switch (item->Rarity) {
        case Rarity::Common: return RoundToInt(12.5f + 112.5f * t);
        case Rarity::Rare: return RoundToInt(37.5f + 150 * t);
        case Rarity::Unique: return RoundToInt(62.5f + 187.5f * t);
        case Rarity::Legendary: return RoundToInt(250 + 375 * t);
        case Rarity::Set: return RoundToInt(125 + 312.5f * t);
        case Rarity::Mythic: return RoundToInt(625 + 625 * t);
        case Rarity::Abyssal: return RoundToInt(750 + 750 * t);
        case Rarity::None: return 0;
    }
    throw Engine::OutOfRangeError("rarity", static_cast<long long>(item->Rarity));
}

// Negative at levels 1 and 2, with -41 and -11; level 3 is the first above 0, with 14. It rises
// with every level, which keeps it fit for sorting even where the shop prices are cut off at 0.
int PersistentItem::GetEssencePrice() const {
    if (!item) return 0;
    const auto level = static_cast<float>(item->ItemLevel);
    return RoundToInt(0.08426704f * level * level * level - 3.042017f * level * level + 38.45355f * level - 76.7507f);
}
// The curve dips below 0 at the first levels; a shop must not pay its buyers.
int PersistentItem::GetEssenceShopBuyPrice() const { return std::max(GetEssencePrice(), 0); }
int PersistentItem::GetEssenceSellPrice() const {
    return std::max(RoundToInt(static_cast<float>(GetEssencePrice()) * Item::SellPriceMultiplier), 0);
}

// --- text ---

std::string PersistentItem::ToStatsString() const {
    std::string text;
    // A damage type other than None also means that item is set, which this block relies on.
    // Shields have one too, so they show damage and a buildup as well as a block chance.
    if (GetDamageType() != DamageType::None) {
        const auto [least, most] =
            ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(::Character::Player::Current(), this, 0, 0, 1, DamageType::None);
        text += std::to_string(least) + (most == least ? "" : "-" + std::to_string(most)) + " DMG\n";
        const auto mechanic = HandHeldTypeExtensions::GetMechanicType(item->GetHandHeldType());
        if (HandHeldMechanicTypeExtensions::IsBuildUp(mechanic))
            text += HandHeldMechanicTypeExtensions::GetLocalizedName(mechanic) + " Buildup\n";
        text += "\n";
    }
    if (const float chance = GetShieldBlockChance(); chance > 0) text += "Block Chance: " + Engine::FormatNumber(chance, "P") + "\n\n";
    if (const int armor = GetArmor(); armor > 0) text += "Armor: " + std::to_string(armor) + "\n\n";
    if (GetItemBonuses().empty()) return text + "[No Item Bonuses]";
    text += "Item Bonuses:";
    for (const auto& bonus : GetItemBonuses()) text += "\n" + bonus.ToString();
    return text;
}

void PersistentItemExtensions::ClonePersistentItems(const std::vector<Engine::Shared<PersistentItem>>& from,
    std::vector<Engine::Shared<PersistentItem>>& to, bool cloneEquippedInSlot, bool cloneGuid) {
    std::vector<Engine::Shared<PersistentItem>> clones;  // the two may be one list
    for (const auto& item : from)
        if (item) clones.push_back(item->GetClone(cloneEquippedInSlot, cloneGuid));  // files may hold none
    to = std::move(clones);
}
