/*
 * Answers questions about the item enums, such as names, icons, stats, slots and animations,
 * mostly from constant tables. RowOf finds the row for a value or throws, so a new enum member
 * needs a row in each table that may be asked about it. Names and sprite tags are built from the
 * members' numbers and names, which ties the enums to the text and sprite assets. The tables of
 * hand-held types and of mechanics refer to each other and have to agree. Texts for items and
 * battles combine these rows with numbers from the formulas and from the characters and items
 * passed in.
 */
#include "game/items/TypeTables.h"

#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/text/Localization.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/ConsumableStatusEffects.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/FormatComparisonValue.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/PersistentItem.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/SpriteReferences.h"
#include "game/util/StringExtensions.h"

#include "engine/object/Enum.h"

using ::Character::CharacterStat;
using ::Localization::LocalizationHelper;
using namespace ::Util::ExtensionMethods::FloatExtensions;

namespace {

// Never returns, so functions that end with it need no value after their switch. The number is
// reported because a value outside the enum has no name.
template <class E>
[[noreturn]] void OutOfRange(const char* argument, E value) {
    throw Engine::OutOfRangeError(argument, static_cast<long long>(value));
}

// Searches from the top and returns a reference into the table, so the rows must outlive the call,
// as the static ones here do. Each row type needs a member called Value. A value without a row
// throws under the argument's name.
template <class Rows, class E>
const auto& RowOf(const Rows& rows, E value, const char* argument) {
    for (const auto& row : rows)
        if (row.Value == value) return row;
    OutOfRange(argument, value);
}

// The key is the prefix and the member's number: Rarity::Legendary is 3 and reads the text
// Rarity/3. Renumbering an enum would therefore mix up its texts. The none member shares the
// single entry None, whatever the prefix.
template <class E>
std::string LocalizedName(const char* prefix, E value, E none) {
    return LocalizationHelper::GetLocalizedString(value == none ? "None" : prefix + std::to_string(static_cast<int>(value)));
}

// The enum needs a member None, which gives no tag at all. The sprite asset goes by the member's
// name, so renaming a member loses its icon.
template <class E>
std::string SpriteTag(E value, int sizePercent, float verticalOffset) {
    if (value == E::None) return "";
    std::string tag = "<sprite=\"" + Engine::EnumName(value) + "\" index=0>";
    // A negative size means that the text's own size is kept. A size of 80 and an offset of 0.2
    // put the sprite inside a size tag, and that inside an offset tag.
    if (sizePercent >= 0) tag = "<size=" + std::to_string(sizePercent) + "%>" + tag + "</size>";
    if (!ApproximatelyEqual(verticalOffset, 0)) tag = "<voffset=" + Engine::ToText(verticalOffset) + "em>" + tag + "</voffset>";
    return tag;
}

}

// --- rarity ---

namespace RarityExtensions {

// One row for each rarity. None has the offset and the white of Common, so a piece without a
// rarity can still be shown and counted.
static constexpr struct {
    Rarity Value;
    int Offset;
    Engine::Color Color;
} Rows[] = {
    {Rarity::Common, -1, {1, 1, 1}},
    {Rarity::Rare, 2, {0.807843f, 0.698039f, 0.239216f}},
    {Rarity::Unique, 4, {0.592157f, 0.501961f, 0.764706f}},
    {Rarity::Legendary, 6, {0.807843f, 0.450980f, 0.078431f}},
    {Rarity::Set, 7, {0.176471f, 0.662745f, 0.211765f}},
    {Rarity::Mythic, 8, {0.925490f, 0.674510f, 0.552941f}},
    {Rarity::Abyssal, 9, {0.698039f, 0.223529f, 0.239216f}},
    {Rarity::None, -1, {1, 1, 1}},
};

std::string GetLocalizedName(Rarity rarity) { return LocalizedName("Rarity/", rarity, Rarity::None); }
int GetRarityOffset(Rarity rarity) { return RowOf(Rows, rarity, "rarity").Offset; }
Engine::Color GetRarityColor(Rarity rarity) { return RowOf(Rows, rarity, "rarity").Color; }

}

// --- damage ---

namespace DamageTypeExtensions {

using ::Character::CharacterSoundType;

// Pairs each damage type with the stat that resists it, the stat that raises it and the sound of
// its impact. The None row lets a lookup for no damage type answer None instead of throwing.
static constexpr struct {
    DamageType Value;
    CharacterStat Resistance, Damage;
    CharacterSoundType Sound;
} Rows[] = {
    {DamageType::Blunt, CharacterStat::BluntResistance, CharacterStat::BluntDamage, CharacterSoundType::BluntImpact},
    {DamageType::Piercing, CharacterStat::PiercingResistance, CharacterStat::PiercingDamage, CharacterSoundType::PiercingImpact},
    {DamageType::Slashing, CharacterStat::SlashingResistance, CharacterStat::SlashingDamage, CharacterSoundType::SlashingImpact},
    {DamageType::Arcane, CharacterStat::ArcaneResistance, CharacterStat::ArcaneDamage, CharacterSoundType::ArcaneImpact},
    {DamageType::Dark, CharacterStat::DarkResistance, CharacterStat::DarkDamage, CharacterSoundType::DarkImpact},
    {DamageType::Holy, CharacterStat::HolyResistance, CharacterStat::HolyDamage, CharacterSoundType::HolyImpact},
    {DamageType::None, CharacterStat::None, CharacterStat::None, CharacterSoundType::None},
};

std::string GetLocalizedName(DamageType damageType) { return LocalizedName("DamageType/Name/", damageType, DamageType::None); }
// Compares the enum's numbers. The physical types have to stay together from Blunt to Slashing,
// and the magical ones from Arcane to Holy; a type placed in between would join that group.
bool IsPhysical(DamageType damageType) { return damageType >= DamageType::Blunt && damageType <= DamageType::Slashing; }
bool IsMagical(DamageType damageType) { return damageType >= DamageType::Arcane && damageType <= DamageType::Holy; }
CharacterStat GetResistanceStat(DamageType damageType) { return RowOf(Rows, damageType, "damageType").Resistance; }
CharacterStat GetDamageStat(DamageType damageType) { return RowOf(Rows, damageType, "damageType").Damage; }
CharacterSoundType GetCharacterSoundType(DamageType damageType) {
    // Searches by itself and not through RowOf, so an unknown type is silent here where the stats
    // above would throw.
    for (const auto& row : Rows)
        if (row.Value == damageType) return row.Sound;
    return CharacterSoundType::None;
}
Engine::Asset<Engine::Sprite> GetSprite(DamageType damageType) {
    const auto sprites = ::Util::SpriteReferences::Instance;
    // Without the sprite references the answer is an empty asset, so callers must cope with a
    // missing icon.
    return sprites ? sprites->GetDamageTypeSprite(damageType) : Engine::Asset<Engine::Sprite>();
}
std::string GetSpriteAsset(DamageType damageType, int sizePercent, float verticalOffset) {
    return SpriteTag(damageType, sizePercent, verticalOffset);
}

}

// --- what is held in a hand ---

namespace HandHeldTypeExtensions {

using ::Skills::SkillID;

// The None row stands for the bare hand, which strikes blunt at full strength with an ability of
// its own. Sword, rapier and mace have no mechanic. For the others the mechanic has to name the
// same weapon in its own table further down.
static constexpr struct {
    HandHeldType Value;
    ::DamageType Damage;
    float AttackPercentage;
    SkillID Ability;
    HandHeldMechanicType Mechanic;
    float Mass;
} Rows[] = {
    {HandHeldType::None, ::DamageType::Blunt, 1.0f, SkillID::RegularEmptyHand, HandHeldMechanicType::None, 1.0f},
    {HandHeldType::Sword, ::DamageType::Slashing, 0.95f, SkillID::RegularSword, HandHeldMechanicType::None, 1.5f},
    {HandHeldType::Dagger, ::DamageType::Piercing, 0.75f, SkillID::RegularDagger, HandHeldMechanicType::Poison, 0.45f},
    {HandHeldType::Spear, ::DamageType::Piercing, 0.9f, SkillID::RegularSpear, HandHeldMechanicType::Penetrate, 2.3f},
    {HandHeldType::Hammer, ::DamageType::Blunt, 0.9f, SkillID::RegularHammer, HandHeldMechanicType::Stun, 3.0f},
    {HandHeldType::Axe, ::DamageType::Slashing, 0.8f, SkillID::RegularAxe, HandHeldMechanicType::Rend, 2.5f},
    {HandHeldType::Shield, ::DamageType::Blunt, 0.4f, SkillID::RegularShield, HandHeldMechanicType::Weaken, 5.0f},
    {HandHeldType::Rapier, ::DamageType::Piercing, 1.0f, SkillID::RegularRapier, HandHeldMechanicType::None, 0.8f},
    {HandHeldType::Mace, ::DamageType::Blunt, 1.0f, SkillID::RegularMace, HandHeldMechanicType::None, 3.0f},
    {HandHeldType::Katana, ::DamageType::Slashing, 0.7f, SkillID::RegularKatana, HandHeldMechanicType::Bleed, 1.0f},
};
static const auto& Row(HandHeldType type) { return RowOf(Rows, type, "handHeldType"); }

std::string GetLocalizedName(HandHeldType handHeldType) { return LocalizedName("HandHeldType/Name/", handHeldType, HandHeldType::None); }
::DamageType GetDamageType(HandHeldType handHeldType) { return Row(handHeldType).Damage; }
float GetAttackPercentageModifier(HandHeldType handHeldType) { return Row(handHeldType).AttackPercentage; }
SkillID GetAbility(HandHeldType handHeldType) { return Row(handHeldType).Ability; }
HandHeldMechanicType GetMechanicType(HandHeldType handHeldType) { return Row(handHeldType).Mechanic; }
float GetDefaultMass(HandHeldType handHeldType) { return Row(handHeldType).Mass; }

// Describes a weapon's mechanic for an item, and how it compares with another piece if one is
// given. Bleed and poison depend on the weapon's damage, rend on the character; the remaining
// texts have fixed numbers or none.
std::string GetItemDescription(HandHeldMechanicType mechanicType, Engine::Ref<::Character::Character> character,
    const Engine::Shared<PersistentItem>& item, const Engine::Shared<PersistentItem>& itemToCompareWith) {
    using ::Character::FormatComparisonValue;
    using namespace ::Battles::StatusEffects::BuildupStatusEffects;
    // Read before the switch, so item must be set even when there is no mechanic.
    const float damage = item->GetWeaponDamage();
    // The 0 is only a placeholder. Every use of a difference checks itemToCompareWith first, so it
    // never shows up as a gain over nothing.
    const float compared = itemToCompareWith ? itemToCompareWith->GetWeaponDamage() : 0;
    switch (mechanicType) {
        case HandHeldMechanicType::None: return "";
        case HandHeldMechanicType::Bleed: {
            constexpr float Modifier = BleedBuildup::BleedModifier;
            const int bleeding = RoundToInt(Modifier * damage);
            // Both sides are rounded before subtracting, so the difference agrees with the two
            // numbers a player sees. Were the modifier 0.3, damages of 42 and 30 would show 13
            // with a difference of 4, from 13 and 9.
            const int difference = bleeding - RoundToInt(Modifier * compared);
            if (itemToCompareWith && difference != 0)
                return LocalizationHelper::GetLocalizedString(
                    "ItemDescription/BleedCompare", bleeding, FormatComparisonValue(difference, false));
            return LocalizationHelper::GetLocalizedString("ItemDescription/Bleed", bleeding);
        }
        case HandHeldMechanicType::Stun: return LocalizationHelper::GetLocalizedString("ItemDescription/Stun");
        case HandHeldMechanicType::Penetrate: return LocalizationHelper::GetLocalizedString("ItemDescription/Penetrate", 0, 100);
        case HandHeldMechanicType::Poison: {
            constexpr float Low = PoisonBuildup::MinPoisonModifier, High = PoisonBuildup::MaxPoisonModifier;
            const float low = Low * damage, high = High * damage;
            // Compares the middles of the two ranges and rounds once. With modifiers of 0.2 and
            // 0.4, damages of 50 and 40 give 10 to 20 against 8 to 16, so the middles 15 and 12
            // differ by 3.
            const int difference = RoundToInt((low + high) / 2 - (Low * compared + High * compared) / 2);
            if (itemToCompareWith && difference != 0)
                return LocalizationHelper::GetLocalizedString(
                    "ItemDescription/PoisonCompare", RoundToInt(low), RoundToInt(high), FormatComparisonValue(difference, false));
            return LocalizationHelper::GetLocalizedString("ItemDescription/Poison", RoundToInt(low), RoundToInt(high));
        }
        case HandHeldMechanicType::Rend: {
            // The formulas give multipliers, so the 1 is taken off before showing percent: 1.25
            // reads as 25.
            const auto [least, most] = ::Util::Formulas::GetRendCritChanceModifierRange(character);
            return LocalizationHelper::GetLocalizedString(
                "ItemDescription/Rend", RoundToInt((least - 1) * 100), RoundToInt((most - 1) * 100));
        }
        case HandHeldMechanicType::Weaken: return LocalizationHelper::GetLocalizedString("ItemDescription/Weaken", 10, 100);
    }
    // Reached only by a number outside the enum, as every member returns above.
    OutOfRange("mechanicType", mechanicType);
}

// What bleeding or poison on the target costs it; nothing without a buildup.
static int GetBuildupDamage(HandHeldMechanicType mechanicType, const Engine::Ref<::Character::Character>& source,
    const Engine::Ref<::Character::Character>& target) {
    using namespace ::Battles::StatusEffects::BuildupStatusEffects;
    // No target and a target without this buildup both give 0, so the text can be shown before
    // anything has built up.
    const auto buildup = target ? target->GetBuildupStatusEffect(mechanicType) : nullptr;
    if (!buildup) return 0;
    // A buildup that isn't bleeding is taken for poison without a further check. This may
    // therefore be asked only about Bleed and Poison, the two cases that lead here.
    const auto bleed = Engine::SharedCast<BleedBuildup>(buildup);
    const float base = bleed ? bleed->GetBleedBaseDamage() : Engine::SharedCast<PoisonBuildup>(buildup)->GetPoisonBaseDamage();
    // The types match the weapons that cause these effects: a katana slashes and a dagger pierces.
    // The armor and resistances of the target then apply to the base damage.
    const DamageType damageType = bleed ? DamageType::Slashing : DamageType::Piercing;
    return RoundToInt(::Util::Formulas::GetDamageWithArmorAndResistances(source, target, base, damageType, false, true, true));
}

// Describes a mechanic as it stands between two fighters, where GetItemDescription speaks about a
// weapon. Source is the one who inflicts it and target the one who suffers.
std::string GetBattleDescription(
    HandHeldMechanicType mechanicType, Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target) {
    using ::Util::Formulas;
    // The entry goes by the member's name and not by its number, so here it is renaming a member
    // that loses the text.
    const std::string entry = "StatusEffects/Description/" + Engine::EnumName(mechanicType);
    switch (mechanicType) {
        case HandHeldMechanicType::None: return "";
        case HandHeldMechanicType::Bleed:
        case HandHeldMechanicType::Poison:
            return LocalizationHelper::GetLocalizedString(entry, GetBuildupDamage(mechanicType, source, target));
        case HandHeldMechanicType::Stun: return LocalizationHelper::GetLocalizedString(entry);
        case HandHeldMechanicType::Penetrate:
            // Shows how much armor is lost: the plain stat less what the formulas still count. A
            // stat of 80 of which 60 counts reads as 20. The target is used directly and must be
            // set, unlike for bleed and poison.
            return LocalizationHelper::GetLocalizedString(
                entry, RoundToInt(target->GetCharacterStat(CharacterStat::Armor) - Formulas::GetCharacterArmor(target)));
        case HandHeldMechanicType::Rend:
            // Turns a multiplier into percent, as in the item's text, but leaves the rounding to
            // the text entry.
            return LocalizationHelper::GetLocalizedString(entry, (Formulas::GetRendCritChanceModifier(source, target) - 1) * 100);
        case HandHeldMechanicType::Weaken:
            // The target is the one who blocks, so it comes first. The chance is worked out twice
            // with just the last flag changed, and the difference is shown in percent points: 0.25
            // against 0.1 reads as 15.
            return LocalizationHelper::GetLocalizedString(
                entry, (Formulas::GetBlockChance(target, source, true) - Formulas::GetBlockChance(target, source, false)) * 100);
    }
    OutOfRange("mechanicType", mechanicType);
}

}

namespace HandHeldMechanicTypeExtensions {

using namespace ::Battles::StatusEffects;

// HandHeld is the way back from a mechanic to its weapon and must mirror the Mechanic column of
// the hand-held table: Bleed names the katana, and the katana's row names Bleed. Buildup is
// measured against the threshold of 100, so at 18 a time it takes six additions to reach it if
// nothing is lost in between.
static constexpr struct {
    HandHeldMechanicType Value;
    CharacterStat Stat;
    StatusEffectId Effect;
    HandHeldType HandHeld;
    float Buildup, Decrease;
} Rows[] = {
    {HandHeldMechanicType::None, CharacterStat::None, StatusEffectId::None, HandHeldType::None, 0, 0},
    {HandHeldMechanicType::Bleed, CharacterStat::Bleed, StatusEffectId::Bleed, HandHeldType::Katana, 18, 1.35f},
    {HandHeldMechanicType::Stun, CharacterStat::Stun, StatusEffectId::Stun, HandHeldType::Hammer, 30, 2.5f},
    {HandHeldMechanicType::Penetrate, CharacterStat::Penetrate, StatusEffectId::Penetrate, HandHeldType::Spear, 25, 3.4f},
    {HandHeldMechanicType::Poison, CharacterStat::Poison, StatusEffectId::Poison, HandHeldType::Dagger, 24, 1.55f},
    {HandHeldMechanicType::Rend, CharacterStat::Rend, StatusEffectId::Rend, HandHeldType::Axe, 23, 4.0f},
    {HandHeldMechanicType::Weaken, CharacterStat::Weaken, StatusEffectId::Weaken, HandHeldType::Shield, 36, 1.9f},
};
static const auto& Row(HandHeldMechanicType type) { return RowOf(Rows, type, "mechanicType"); }

std::span<const HandHeldMechanicType> HandHeldMechanicTypes() {
    // Static, so the span returned stays valid after the call.
    static const auto types = Engine::EnumValues<HandHeldMechanicType>();
    return types;
}
// Borrows the name of the matching stat, so a mechanic and its stat read the same everywhere.
std::string GetLocalizedName(HandHeldMechanicType mechanicType) {
    return ::Character::CharacterStatExtensions::GetLocalizedName(GetCharacterStat(mechanicType));
}
CharacterStat GetCharacterStat(HandHeldMechanicType mechanicType) { return Row(mechanicType).Stat; }
StatusEffectId GetStatusEffectId(HandHeldMechanicType mechanicType) { return Row(mechanicType).Effect; }
// Goes through the table although only None matters, so an unknown value throws instead of passing
// for a negative effect.
StatusEffectType GetStatusEffectType(HandHeldMechanicType mechanicType) {
    return Row(mechanicType).Value == HandHeldMechanicType::None ? StatusEffectType::None : StatusEffectType::Negative;
}
HandHeldType GetHandHeldType(HandHeldMechanicType mechanicType) { return Row(mechanicType).HandHeld; }
float GetThreshold(HandHeldMechanicType mechanicType) {
    // The row isn't used; the lookup is there to throw for an unknown mechanic. The threshold is
    // 100 for every known one, None included.
    Row(mechanicType);
    return 100;
}
float GetDefaultBuildupAmount(HandHeldMechanicType mechanicType) {
    // A number outside the enum gets this error and never reaches the table. A member that lacks a
    // row passes the check and fails in Row instead.
    if (!Engine::IsEnumMember(mechanicType)) throw Engine::NotImplementedError("no buildup is known for this mechanic");
    return Row(mechanicType).Buildup;
}
float GetTickValueDecrease(HandHeldMechanicType mechanicType) { return Row(mechanicType).Decrease; }
// Doesn't look at the table: whatever isn't None counts, even a number outside the enum.
bool IsBuildUp(HandHeldMechanicType mechanicType) { return mechanicType != HandHeldMechanicType::None; }
Engine::Asset<Engine::Sprite> GetSprite(HandHeldMechanicType mechanicType) {
    const auto sprites = ::Util::SpriteReferences::Instance;
    return sprites ? sprites->GetHandHeldMechanicTypeSprite(mechanicType) : Engine::Asset<Engine::Sprite>();
}
std::string GetSpriteAsset(HandHeldMechanicType mechanicType, int sizePercent, float verticalOffset) {
    return SpriteTag(mechanicType, sizePercent, verticalOffset);
}

}

namespace HeldInHandExtensions {

std::string GetLocalizedName(HeldInHand heldInHand) { return LocalizedName("HeldInHand/", heldInHand, HeldInHand::None); }
// None stays None, so callers need no check for an empty hand. Applying it twice gives the first
// hand back.
HeldInHand GetOppositeHand(HeldInHand heldInHand) {
    switch (heldInHand) {
        case HeldInHand::None: return HeldInHand::None;
        case HeldInHand::Right: return HeldInHand::Left;
        case HeldInHand::Left: return HeldInHand::Right;
    }
    OutOfRange("heldInHand", heldInHand);
}
// Right and left hand each have a slot of their own, the same two that BothHands lists below.
ItemSlotType GetItemSlot(HeldInHand heldInHand) {
    switch (heldInHand) {
        case HeldInHand::None: return ItemSlotType::None;
        case HeldInHand::Right: return ItemSlotType::HandHeldRight;
        case HeldInHand::Left: return ItemSlotType::HandHeldLeft;
    }
    OutOfRange("heldInHand", heldInHand);
}

}

// --- equipment ---

namespace EquipmentTypeExtensions {

// The rows below hold spans into these arrays, so they must live as long as the table. Order
// matters: GetPrimarySlotType takes the first slot, which makes the right hand and the first
// finger the default places.
static constexpr ItemSlotType Head[] = {ItemSlotType::Head}, Body[] = {ItemSlotType::Body}, Hands[] = {ItemSlotType::Hands},
                              Legs[] = {ItemSlotType::Legs}, Feet[] = {ItemSlotType::Feet}, Neck[] = {ItemSlotType::Neck},
                              Back[] = {ItemSlotType::Back}, Talisman[] = {ItemSlotType::Talisman},
                              BothHands[] = {ItemSlotType::HandHeldRight, ItemSlotType::HandHeldLeft},
                              Fingers[] = {ItemSlotType::Finger1, ItemSlotType::Finger2, ItemSlotType::Finger3, ItemSlotType::Finger4};

// Scalar weighs what a piece of this type gives: item bonuses use it for any type, armor for head,
// chest and legs.
struct EquipmentRow {
    EquipmentType Value;
    std::span<const ItemSlotType> Slots;
    float Scalar;
};
// Cape and wings share the back, so one excludes the other. The scalar shows best on health: at
// level 10 a necklace gives 5 * 10 * 2.5 = 125 and a ring 50, before the bonus's place and
// upgrades count.
static const EquipmentRow Rows[] = {
    {EquipmentType::None, {}, 1.0f},
    {EquipmentType::HeadArmor, Head, 1.2f},
    {EquipmentType::ChestArmor, Body, 1.5f},
    {EquipmentType::HandArmor, Hands, 1.0f},
    {EquipmentType::HandHeld, BothHands, 1.4f},
    {EquipmentType::LegArmor, Legs, 1.3f},
    {EquipmentType::FeetArmor, Feet, 1.0f},
    {EquipmentType::Ring, Fingers, 1.0f},
    {EquipmentType::Necklace, Neck, 2.5f},
    {EquipmentType::Cape, Back, 1.5f},
    {EquipmentType::Wings, Back, 1.5f},
    {EquipmentType::Talisman, Talisman, 1.0f},
};

std::string GetLocalizedName(EquipmentType equipmentType) { return LocalizedName("EquipmentType/", equipmentType, EquipmentType::None); }
// Reads the English text whatever language is set. The key is put together by hand and has to stay
// the same as the one that LocalizedName builds.
std::string GetEnglishName(EquipmentType equipmentType) {
    return Engine::Localization::GetFor(
        "en", "Game", equipmentType == EquipmentType::None ? "None" : "EquipmentType/" + std::to_string(static_cast<int>(equipmentType)));
}
std::span<const ItemSlotType> GetValidItemSlots(EquipmentType equipmentType) { return RowOf(Rows, equipmentType, "equipmentType").Slots; }
// A shield belongs in the left hand first, although its valid slots begin with the right one. A
// type without slots gives None, which also keeps front from being called on an empty span.
ItemSlotType GetPrimarySlotType(EquipmentType equipmentType, HandHeldType handHeldType) {
    if (equipmentType == EquipmentType::HandHeld && handHeldType == HandHeldType::Shield) return ItemSlotType::HandHeldLeft;
    const auto slots = GetValidItemSlots(equipmentType);
    return slots.empty() ? ItemSlotType::None : slots.front();
}
float GetTypeScalar(EquipmentType equipmentType) { return RowOf(Rows, equipmentType, "equipmentType").Scalar; }

}

std::span<const ItemSlotType> AppearanceTypeExtensions::GetValidItemSlots(AppearanceType appearanceType) {
    // Static because the spans returned point into them after the call has ended.
    static constexpr ItemSlotType Hair[] = {ItemSlotType::Hair}, Beard[] = {ItemSlotType::Beard}, FaceTattoo[] = {ItemSlotType::FaceTattoo};
    switch (appearanceType) {
        case AppearanceType::None: return {};
        case AppearanceType::Hair: return Hair;
        case AppearanceType::Beard: return Beard;
        case AppearanceType::FaceTattoo: return FaceTattoo;
    }
    OutOfRange("appearanceType", appearanceType);
}

namespace ItemSlotTypeExtensions {

std::string GetItemSlotTypeComparisonName(ItemSlotType itemSlotType) {
    const auto name =
        LocalizationHelper::TryGetLocalizedString("ItemSlotType/ComparisonName/" + std::to_string(static_cast<int>(itemSlotType)));
    // Slots without a text of their own fall back to the member's name, split into words. That
    // fallback is the same in every language.
    return name ? *name : ::Util::ExtensionMethods::StringExtensions::SplitPascalCase(Engine::EnumName(itemSlotType));
}
// Puts the translated name of the skill into the text, so the hint follows the skill if it is
// renamed.
std::string GetReasonOfPadlock() {
    return LocalizationHelper::GetLocalizedString(
        "InventoryView/BeltLocked", LocalizationHelper::GetLocalizedString("Skills/Name/WellPrepared"));
}
// The back is the one relic slot that isn't about looks alone: capes and wings there also give
// movement speed.
bool IsRelicSlot(ItemSlotType itemSlotType) {
    return itemSlotType == ItemSlotType::Back || itemSlotType == ItemSlotType::Hair || itemSlotType == ItemSlotType::Beard ||
        itemSlotType == ItemSlotType::FaceTattoo;
}
// The place in this list is the sorting value, from 0 for the head upwards, whatever numbers the
// enum has. The left hand comes before the right.
int GetSortingValue(ItemSlotType itemSlotType) {
    using enum ItemSlotType;
    static constexpr ItemSlotType Order[] = {Head, Body, Hands, Legs, Feet, Talisman, Back, HandHeldLeft, HandHeldRight, Finger1, Finger2,
        Finger3, Finger4, Consumable1, Consumable2, Consumable3, Consumable4, Consumable5, Hair, Beard, FaceTattoo};
    for (int i = 0; i < static_cast<int>(std::size(Order)); ++i)
        if (Order[i] == itemSlotType) return i;
    // Slots that aren't listed sort last and tie with one another. Adding to this value would
    // overflow an int.
    return std::numeric_limits<int>::max();
}

}

std::string ItemTypeExtensions::GetLocalizedName(ItemType itemType) { return LocalizedName("ItemType/", itemType, ItemType::None); }

// --- consumables ---

namespace ConsumableTypeExtensions {

// One consumable's traits. The flags are independent of each other: a prismatic potion is a potion
// that can be equipped but can't be used outside of battle.
struct ConsumableRow {
    ConsumableType Value;
    bool IsPotion, IsEquippable, IsUsableOutside, IsForDungeons;
    ConsumableAnimationType Animation;
    int StackSize;
};
// Everything equippable here stacks to 10 and the rest to 1. The four types marked for dungeons
// are also the ones that keep their own price there, as PersistentItem's dungeon price asks for
// that flag.
static constexpr ConsumableRow Rows[] = {
    {ConsumableType::None, false, false, false, false, ConsumableAnimationType::None, 1},
    {ConsumableType::HealthPotion, true, true, true, false, ConsumableAnimationType::Drink, 10},
    {ConsumableType::FocusPotion, true, true, true, false, ConsumableAnimationType::Drink, 10},
    {ConsumableType::SkillBook, false, false, true, true, ConsumableAnimationType::Use, 1},
    {ConsumableType::SkillsReset, false, false, true, true, ConsumableAnimationType::Use, 1},
    {ConsumableType::AfterlifeRecharge, false, false, true, true, ConsumableAnimationType::Use, 1},
    {ConsumableType::LootBox, false, false, true, true, ConsumableAnimationType::Use, 1},
    {ConsumableType::PrismaticPotion, true, true, false, false, ConsumableAnimationType::Drink, 10},
    {ConsumableType::WatchersEye, false, true, false, false, ConsumableAnimationType::Eat, 10},
    {ConsumableType::WitchFinger, false, true, false, false, ConsumableAnimationType::Eat, 10},
    {ConsumableType::MoonfangCandy, false, true, false, false, ConsumableAnimationType::Eat, 10},
    {ConsumableType::CursedCandyApple, false, true, false, false, ConsumableAnimationType::Eat, 10},
};
static const ConsumableRow& Row(ConsumableType type) { return RowOf(Rows, type, "consumableType"); }

bool IsPotion(ConsumableType consumableType) { return Row(consumableType).IsPotion; }
bool IsEquippable(ConsumableType consumableType) { return Row(consumableType).IsEquippable; }
// Follows whether the type can be equipped, not the Animation column: a skill book answers false
// although its row says Use.
bool ShouldUseAnimation(ConsumableType consumableType) { return IsEquippable(consumableType); }
bool IsConsumableOutsideOfBattle(ConsumableType consumableType) { return Row(consumableType).IsUsableOutside; }
bool IsDungeonConsumable(ConsumableType consumableType) { return Row(consumableType).IsForDungeons; }
int GetStackSize(ConsumableType consumableType) { return Row(consumableType).StackSize; }
// None is a possible answer, and the animation table below has no row for it. Check for it before
// asking that table.
ConsumableAnimationType GetAnimationType(ConsumableType consumableType) { return Row(consumableType).Animation; }

// What the player's passives add to a potion.
static std::string TextOfPassives(Engine::Ref<::Character::Player> player, std::initializer_list<::Skills::SkillID> passives) {
    std::string text;
    for (const auto passive : passives) {
        const int level = player->GetSkillLevel(passive);
        // A passive that the player hasn't learned adds nothing. Learned ones appear in the order
        // given, each set off by a blank line, so a player with none sees the plain text.
        if (level <= 0) continue;
        const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(passive);
        text += "\n\n" + ::Util::ExtensionMethods::StringExtensions::AddHighlight(skill->GetName()) + ": " +
            skill->GetDescription(player, level);
    }
    return text;
}

// Builds the text for using a consumable in battle. For both potions the player must be set, since
// the passives are read from him, and the item feeds the share that is restored. Other types take
// their numbers from the constants of their status effect, so text and effect stay in step.
std::string GetLocalizedBattleDescription(
    ConsumableType consumableType, Engine::Ref<::Character::Player> player, const Engine::Shared<PersistentItem>& item) {
    using ::Skills::SkillID;
    using namespace ::Battles::StatusEffects::ConsumableStatusEffects;
    const std::string entry = "ConsumableType/BattleDescription/" + std::to_string(static_cast<int>(consumableType));
    switch (consumableType) {
        case ConsumableType::HealthPotion:
            // The formula gives a share, shown as percent: 0.4 reads as 40. Purify is listed for
            // both potions, the other two passives belong to one potion each.
            return LocalizationHelper::GetLocalizedString(entry, ::Util::Formulas::GetPotionPercentage(player, item) * 100) +
                TextOfPassives(player, {SkillID::HpPotionEfficiency, SkillID::HeartyBrew, SkillID::Purify});
        case ConsumableType::FocusPotion:
            return LocalizationHelper::GetLocalizedString(entry, ::Util::Formulas::GetPotionPercentage(player, item) * 100) +
                TextOfPassives(player, {SkillID::FpPotionEfficiency, SkillID::EnchantedBrew, SkillID::Purify});
        case ConsumableType::PrismaticPotion:
            return LocalizationHelper::GetLocalizedString(
                entry, PrismaticPotionStatusEffect::DefaultWeaponDamagePercent * 100, PrismaticPotionStatusEffect::DefaultTurns);
        case ConsumableType::WatchersEye:
            return LocalizationHelper::GetLocalizedString(entry, WatchersEyeStatusEffect::ResistancesDecreasePerStack * 100);
        case ConsumableType::WitchFinger: return LocalizationHelper::GetLocalizedString(entry);
        case ConsumableType::MoonfangCandy:
            return LocalizationHelper::GetLocalizedString(entry, MoonfangCandyStatusEffect::DamageIncreasePerStack * 100);
        case ConsumableType::CursedCandyApple:
            return LocalizationHelper::GetLocalizedString(entry, CursedCandyAppleStatusEffect::DefaultTurns);
        // Types without a battle text, such as books and loot boxes, give an empty one. Unlike the
        // table lookups, an unknown number doesn't throw here.
        default: return "";
    }
}

}

namespace ConsumableAnimationTypeExtensions {

// State and BattleState name the animation to play. The three times are fractions of its length;
// Ends and EndsInBattle differ because the two places play different animations.
struct AnimationRow {
    ConsumableAnimationType Value;
    const char *State, *BattleState;
    float Consumes, Ends, EndsInBattle;
};
// Consumes has to come before both ends in every row, or the animation would be over before the
// item takes effect. Drinking takes effect at 0.25 and ends at 0.6, or at 0.78 in battle.
static constexpr AnimationRow Rows[] = {
    {ConsumableAnimationType::Drink, "DrinkPotion", "DrinkPotionBattle", 0.25f, 0.6f, 0.78f},
    {ConsumableAnimationType::Eat, "EatConsumable", "EatConsumableBattle", 0.4f, 0.7f, 0.8f},
    {ConsumableAnimationType::Use, "UseConsumable", "UseConsumableBattle", 0.4f, 0.6f, 0.78f},
};

// The hash is made from the state's name, so the names in the table must match those of the
// animation states letter for letter.
int GetAnimationStateHash(ConsumableAnimationType animationType, bool isInBattle) {
    const AnimationRow& row = RowOf(Rows, animationType, "animationType");
    return Engine::StableHash(isInBattle ? row.BattleState : row.State);
}
// One moment serves both inside and outside of battle; only the end has two values.
float GetConsumeNormalizedTime(ConsumableAnimationType animationType) { return RowOf(Rows, animationType, "animationType").Consumes; }
float GetFinishNormalizedTime(ConsumableAnimationType animationType, bool isInBattle) {
    const AnimationRow& row = RowOf(Rows, animationType, "animationType");
    return isInBattle ? row.EndsInBattle : row.Ends;
}

}

// Builds the tag by itself because ResourceType has no None, which SpriteTag needs. Experience and
// items have no icon of this kind and give an empty text, so the result can be joined to an amount
// without a check.
std::string ResourceTypeExtensions::GetSpriteAsset(ResourceType resourceType) {
    switch (resourceType) {
        case ResourceType::Gold:
        case ResourceType::Shards:
        case ResourceType::BloodStone:
        case ResourceType::Essence: return "<sprite=\"" + Engine::EnumName(resourceType) + "\" index=0>";
        case ResourceType::XP:
        case ResourceType::Item: return "";
    }
    OutOfRange("resourceType", resourceType);
}
