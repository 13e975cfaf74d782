#pragma once
#include "game/items/AppearanceType.h"
#include "game/items/ConsumableAnimationType.h"
#include "game/items/ConsumableType.h"
#include "game/items/DamageType.h"
#include "game/items/EquipmentType.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/HandHeldType.h"
#include "game/items/HeldInHand.h"
#include "game/items/ItemSlotType.h"
#include "game/items/ItemTag.h"
#include "game/items/ItemType.h"
#include "game/items/PersistentItemFlags.h"
#include "game/items/Rarity.h"
#include "game/items/ResourceType.h"

#include "engine/object/Asset.h"
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"

#include <span>
#include <string>

namespace Battles::StatusEffects {
enum class StatusEffectId;
enum class StatusEffectType;
}
namespace Character {
class Character;
class Player;
enum class CharacterSoundType;
enum class CharacterStat;
}
namespace Engine {
class Sprite;
}
namespace Skills {
enum class SkillID;
}
class PersistentItem;

// What holds for every value of the item world's enumerations. A value outside a table raises an out-of-range error that
// names the argument.

namespace RarityExtensions {
std::string GetLocalizedName(Rarity rarity);
int GetRarityOffset(Rarity rarity);  // how much better than its level
Engine::Color GetRarityColor(Rarity rarity);
}

namespace DamageTypeExtensions {
std::string GetLocalizedName(DamageType damageType);
bool IsPhysical(DamageType damageType);
bool IsMagical(DamageType damageType);
::Character::CharacterStat GetResistanceStat(DamageType damageType);
::Character::CharacterStat GetDamageStat(DamageType damageType);
::Character::CharacterSoundType GetCharacterSoundType(DamageType damageType);
Engine::Asset<Engine::Sprite> GetSprite(DamageType damageType);
// A picture within a text. Percent of the line's size, if 0 or more; raised by so many ems.
std::string GetSpriteAsset(DamageType damageType, int sizePercent = -1, float verticalOffset = 0);
}

namespace HandHeldTypeExtensions {
std::string GetLocalizedName(HandHeldType handHeldType);
DamageType GetDamageType(HandHeldType handHeldType);
float GetAttackPercentageModifier(HandHeldType handHeldType);
::Skills::SkillID GetAbility(HandHeldType handHeldType);
HandHeldMechanicType GetMechanicType(HandHeldType handHeldType);
float GetDefaultMass(HandHeldType handHeldType);
// What a weapon's mechanic does in this character's hands, compared with another weapon if one is given.
std::string GetItemDescription(HandHeldMechanicType mechanicType, Engine::Ref<::Character::Character> character,
    const Engine::Shared<PersistentItem>& item, const Engine::Shared<PersistentItem>& itemToCompareWith);
// What the buildup on the target, caused by the source, does now.
std::string GetBattleDescription(
    HandHeldMechanicType mechanicType, Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target);
}

namespace HandHeldMechanicTypeExtensions {
std::span<const HandHeldMechanicType> HandHeldMechanicTypes();
std::string GetLocalizedName(HandHeldMechanicType mechanicType);
::Character::CharacterStat GetCharacterStat(HandHeldMechanicType mechanicType);
::Battles::StatusEffects::StatusEffectId GetStatusEffectId(HandHeldMechanicType mechanicType);
::Battles::StatusEffects::StatusEffectType GetStatusEffectType(HandHeldMechanicType mechanicType);
HandHeldType GetHandHeldType(HandHeldMechanicType mechanicType);
float GetThreshold(HandHeldMechanicType mechanicType);
float GetDefaultBuildupAmount(HandHeldMechanicType mechanicType);
float GetTickValueDecrease(HandHeldMechanicType mechanicType);
bool IsBuildUp(HandHeldMechanicType mechanicType);
Engine::Asset<Engine::Sprite> GetSprite(HandHeldMechanicType mechanicType);
std::string GetSpriteAsset(HandHeldMechanicType mechanicType, int sizePercent = -1, float verticalOffset = 0);
}

namespace HeldInHandExtensions {
std::string GetLocalizedName(HeldInHand heldInHand);
HeldInHand GetOppositeHand(HeldInHand heldInHand);
ItemSlotType GetItemSlot(HeldInHand heldInHand);
}

namespace EquipmentTypeExtensions {
std::string GetLocalizedName(EquipmentType equipmentType);
std::string GetEnglishName(EquipmentType equipmentType);
std::span<const ItemSlotType> GetValidItemSlots(EquipmentType equipmentType);
ItemSlotType GetPrimarySlotType(EquipmentType equipmentType, HandHeldType handHeldType);
float GetTypeScalar(EquipmentType equipmentType);
}

namespace AppearanceTypeExtensions {
std::span<const ItemSlotType> GetValidItemSlots(AppearanceType appearanceType);
}

namespace ItemSlotTypeExtensions {
std::string GetItemSlotTypeComparisonName(ItemSlotType itemSlotType);
std::string GetReasonOfPadlock();  // at the belt, the only place that has one
bool IsRelicSlot(ItemSlotType itemSlotType);
int GetSortingValue(ItemSlotType itemSlotType);  // the order of equipment lists
}

namespace ItemTypeExtensions {
std::string GetLocalizedName(ItemType itemType);
}

namespace ConsumableTypeExtensions {
bool IsPotion(ConsumableType consumableType);
bool IsEquippable(ConsumableType consumableType);
bool ShouldUseAnimation(ConsumableType consumableType);
bool IsConsumableOutsideOfBattle(ConsumableType consumableType);
bool IsDungeonConsumable(ConsumableType consumableType);
int GetStackSize(ConsumableType consumableType);
ConsumableAnimationType GetAnimationType(ConsumableType consumableType);
std::string GetLocalizedBattleDescription(
    ConsumableType consumableType, Engine::Ref<::Character::Player> player, const Engine::Shared<PersistentItem>& item);
}

namespace ConsumableAnimationTypeExtensions {
int GetAnimationStateHash(ConsumableAnimationType animationType, bool isInBattle);
// Parts of the animation's length.
float GetConsumeNormalizedTime(ConsumableAnimationType animationType);
float GetFinishNormalizedTime(ConsumableAnimationType animationType, bool isInBattle);
}

namespace ResourceTypeExtensions {
std::string GetSpriteAsset(ResourceType resourceType);
}

// For item tags and the flags of owned items alike: a value and a mask.
namespace FlagExtensions {
template <class Flags>
bool HasAnyFlag(Flags value, Flags mask) {
    return (static_cast<int>(value) & static_cast<int>(mask)) != 0;
}
template <class Flags>
bool HasAllFlags(Flags value, Flags mask) {
    return (static_cast<int>(value) & static_cast<int>(mask)) == static_cast<int>(mask);
}
// Every bit of the value lies in the mask.
template <class Flags>
bool IsExactMatch(Flags value, Flags mask) {
    return (static_cast<int>(value) & ~static_cast<int>(mask)) == 0;
}
template <class Flags>
bool HasOnlyFlags(Flags value, Flags mask) {
    return HasAnyFlag(value, mask) && IsExactMatch(value, mask);
}
}
namespace ItemTagExtensions = FlagExtensions;
namespace PersistentItemFlagsExtensions = FlagExtensions;
