// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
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

// Each row repeats the enumerators of one header by hand, so a new one has to be added in both
// places to have a name here. The rows hold names without numbers, and a place in the row need not
// be the value: counted from 0, Necklace stands at 8 but has the value 10, and None of DamageType
// stands at 6 but has 999. Saves and content files know the values by these names, so renaming one
// affects data that was written before.
REFLECT_ENUM(ItemType, None, Equipment, Key, Misc, Relic, Consumable)
REFLECT_ENUM(Rarity, Common, Rare, Unique, Legendary, Set, Mythic, Abyssal, None)
REFLECT_ENUM(ItemTag, None, Shop, Drop, QuestReward, Premium, Exclusive, Relic, Transmog)
REFLECT_ENUM(DamageType, Blunt, Piercing, Slashing, Arcane, Dark, Holy, None)
REFLECT_ENUM(HandHeldType, None, Sword, Dagger, Spear, Hammer, Axe, Shield, Rapier, Mace, Katana)
REFLECT_ENUM(HandHeldMechanicType, None, Bleed, Stun, Penetrate, Poison, Rend, Weaken)
REFLECT_ENUM(HeldInHand, None, Right, Left)
REFLECT_ENUM(EquipmentType, None, HeadArmor, ChestArmor, HandArmor, HandHeld, LegArmor, FeetArmor, Ring, Necklace, Cape, Wings, Talisman)
REFLECT_ENUM(AppearanceType, None, Hair, Beard, FaceTattoo)
REFLECT_ENUM(ItemSlotType, None, Neck, Body, Legs, Feet, Hands, HandHeldLeft, HandHeldRight, Finger1, Finger2, Finger3, Finger4, Back, Head,
    Delete, Consumable1, Consumable2, Consumable3, Consumable4, Consumable5, Hair, Beard, FaceTattoo, Talisman)
REFLECT_ENUM(ConsumableType, None, HealthPotion, FocusPotion, SkillBook, SkillsReset, AfterlifeRecharge, LootBox, PrismaticPotion,
    WatchersEye, WitchFinger, MoonfangCandy, CursedCandyApple)
REFLECT_ENUM(ConsumableAnimationType, None, Drink, Eat, Use)
REFLECT_ENUM(ResourceType, Gold, XP, Shards, Item, BloodStone, Essence)
REFLECT_ENUM(PersistentItemFlags, None, BroughtIntoDungeon)
