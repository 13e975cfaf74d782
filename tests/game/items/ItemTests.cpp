#include "engine/object/Random.h"
#include "engine/store/Json.h"
#include "engine/text/Localization.h"
#include "game/character/ModificationType.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSet.h"
#include "game/items/ItemVisuals.h"
#include "game/items/NpcWeapon.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/util/Formulas.h"
#include "tests/fixture/GameTest.h"

#include "engine/object/Reflect.h"

#include <set>

using ::Character::CharacterStat;
using ::Character::CharacterStatModification;
using ::Character::ModificationType;
using Engine::MakeShared;
using Engine::Shared;

class ItemTests : public GameTest {
protected:
    static Engine::Asset<ItemVisuals> Look(EquipmentType equipment, HandHeldType handHeld = HandHeldType::None) {
        auto visuals = std::make_shared<ItemVisuals>();
        visuals->equipmentType = equipment;
        visuals->handHeldType = handHeld;
        return std::shared_ptr<const ItemVisuals>(visuals);
    }
    static Item Define(Rarity rarity, int level, Engine::Asset<ItemVisuals> visuals, ItemType type = ItemType::Equipment) {
        Item item;
        item.ID = 7;
        item.Name = "Test Piece";
        item.ItemType = type;
        item.Rarity = rarity;
        item.ItemLevel = level;
        item.ItemVisuals = visuals;
        return item;
    }
    static PersistentItem Own(const Item& item, int upgradeLevel = 0) {
        PersistentItem owned{Shared<const Item>(MakeShared<Item>(item))};
        owned.SetItemUpgradeLevel(upgradeLevel);
        return owned;
    }
    Engine::Asset<ItemRepository> Repository = Engine::LoadAsset<ItemRepository>("items/repository");
};

// The whole of the designers' work at once: every question has an answer for every item.
TEST_F(ItemTests, EveryItemOfTheGameIsComplete) {
    std::set<int> ids;
    std::set<HandHeldType> weapons;
    std::set<ConsumableType> consumables;
    for (const char* language : {"en", "de"}) {
        Engine::Localization::Select(language);
        for (const auto& item : Repository->Items()) {
            SCOPED_TRACE(item->Name + " in " + language);
            if (std::string(language) == "en") EXPECT_TRUE(ids.insert(item->ID).second) << "the id " << item->ID << " is used twice";
            weapons.insert(item->GetHandHeldType());
            consumables.insert(item->GetConsumableType());
            PersistentItem owned{Shared<const Item>(item)};
            EXPECT_FALSE(item->GetName().empty());
            EXPECT_TRUE(Engine::Localization::TryGet("Game", item->LocalizedDescription.Key(), std::vector<Engine::SmartArgument>{1, 2})) << "no description";
            EXPECT_FALSE(item->GetLocalizedDescription().empty());
            EXPECT_GE(owned.GetPrice(), 0);
            EXPECT_GE(owned.GetEssenceShopBuyPrice(), 0);
            EXPECT_GE(owned.GetDungeonPrice(), 0);
            EXPECT_FALSE(owned.ToStatsString().empty());
            for (const auto& bonus : owned.GetItemBonuses()) EXPECT_GT(bonus.Value, 0) << bonus.ToString();
            if (item->GetHandHeldType() != HandHeldType::None) {
                const auto mechanic = HandHeldTypeExtensions::GetMechanicType(item->GetHandHeldType());
                HandHeldTypeExtensions::GetItemDescription(mechanic, {}, MakeShared<PersistentItem>(owned), {});
            }
            if (item->ItemType == ItemType::Equipment) EXPECT_TRUE(item->CanBeEquippedInSlot(item->GetPrimarySlotType()));
        }
    }
    EXPECT_EQ(weapons.size(), 10u);
    EXPECT_EQ(consumables.size(), 12u);
}

TEST_F(ItemTests, EverySearchOfAPremiumChestFindsSomething) {
    for (const Rarity rarity : {Rarity::Common, Rarity::Rare, Rarity::Unique, Rarity::Legendary, Rarity::Mythic})
        for (const EquipmentType type : {EquipmentType::HeadArmor, EquipmentType::ChestArmor, EquipmentType::HandArmor, EquipmentType::HandHeld, EquipmentType::LegArmor,
                                         EquipmentType::FeetArmor, EquipmentType::Ring}) {
            ItemFilter filter;
            filter.UseItemLevel = filter.UseRarity = filter.UseEquipmentType = true;
            filter.MinItemLevel = filter.MaxItemLevel = 32;
            filter.MinRarity = filter.MaxRarity = rarity;
            filter.EquipmentType = type;
            std::vector<Shared<const Item>> found;
            Repository->GetItems(filter, found);
            EXPECT_FALSE(found.empty()) << Engine::EnumName(rarity) << " " << Engine::EnumName(type);
        }
}

TEST_F(ItemTests, ValuesGrowWithLevelQualityAndBlood) {
    const auto chest = Look(EquipmentType::ChestArmor), sword = Look(EquipmentType::HandHeld, HandHeldType::Sword), shield = Look(EquipmentType::HandHeld, HandHeldType::Shield);
    EXPECT_EQ(Own(Define(Rarity::Common, 1, chest)).GetArmor(), 2);
    EXPECT_NEAR(Own(Define(Rarity::Common, 1, sword)).GetWeaponDamage(), 10.405f, 0.001f);
    EXPECT_NEAR(Own(Define(Rarity::Legendary, 14, sword)).GetWeaponDamage(), 97.91f, 0.01f);
    EXPECT_NEAR(Own(Define(Rarity::Common, 1, sword), 10).GetWeaponDamage(), 10.405f * 1.5f + 10, 0.001f);
    EXPECT_EQ(Own(Define(Rarity::Common, 1, sword)).GetArmor(), 0);
    EXPECT_NEAR(Own(Define(Rarity::Common, 1, shield), 1).GetShieldBlockChance(), 0.0466673f * 1.0125f + 0.005f, 1e-5f);
    EXPECT_EQ(Item::GetGearScore(20, Rarity::Legendary, 3), 27);
    Item ring = Define(Rarity::Rare, 10, Look(EquipmentType::Ring));
    ring.ItemBonuses = {CharacterStat::MaxHealth, CharacterStat::DodgeChance};
    const auto bonuses = Own(ring).GetItemBonuses();
    EXPECT_EQ(bonuses[0], CharacterStatModification(CharacterStat::MaxHealth, ModificationType::Additive, 60));
    EXPECT_NEAR(bonuses[1].Value, (0.03f + 11 * 0.0007537689f) / 2 * 0.9f, 1e-6f);
    EXPECT_NEAR(Own(ring, 10).GetItemBonuses()[0].Value, 60 * 1.7f, 0.001f);
    ring.ItemBonuses = {CharacterStat::Essence};
    EXPECT_THROW(Own(ring).GetItemBonuses(), Engine::InvalidOperationError);
}

TEST_F(ItemTests, PricesNeitherDrawNorPayTheBuyer) {
    const Engine::RandomState before = Engine::Random::State();
    Item piece = Define(Rarity::Common, 1, Look(EquipmentType::ChestArmor));
    EXPECT_GE(piece.GetPrice(), 10);
    EXPECT_LT(piece.GetPrice(), 13);
    EXPECT_EQ(piece.GetSellPrice(), 1);
    piece.ItemLevel = -5;
    EXPECT_GE(piece.GetPrice(), 10) << "below level 1 the price is that of level 1";
    EXPECT_TRUE(before == Engine::Random::State());
    const struct { int Level, Essence, Buy; } curve[] = {{1, -41, 0}, {2, -11, 0}, {3, 14, 14}, {5, 50, 50}, {15, 100, 100}, {25, 300, 300}, {32, 800, 800}};
    for (const auto& [level, essence, buy] : curve) {
        const auto owned = Own(Define(Rarity::Common, level, nullptr));
        EXPECT_EQ(owned.GetEssencePrice(), essence) << level;
        EXPECT_EQ(owned.GetEssenceShopBuyPrice(), buy) << level;
        EXPECT_GE(owned.GetEssenceSellPrice(), 0) << level;
    }
}

TEST_F(ItemTests, StacksMoveAndSplit) {
    const auto potion = Repository->GetItem(34);
    PersistentItem a{potion}, b{potion};
    a.StackCount = 7;
    b.StackCount = 6;
    EXPECT_TRUE(a.TryStack(b));
    EXPECT_EQ(a.StackCount, 10);
    EXPECT_EQ(b.StackCount, 3);
    EXPECT_FALSE(a.TryStack(b));
    EXPECT_FALSE(a.SplitStack(0) || a.SplitStack(10));
    const auto split = a.SplitStack(4);
    EXPECT_EQ(split->StackCount + a.StackCount, 10);
    EXPECT_NE(split->Guid, a.Guid);
}

// Saves and other players send whatever they like.
TEST_F(ItemTests, HostileRecordsStillMakeUsableItems) {
    for (const char* text : {"{}", R"({"ItemID":999999,"ItemUpgradeLevel":2000000000,"StackCount":-5,"Flags":77,"equippedInSlot":-3})",
                             R"({"ItemID":0,"ItemUpgradeLevel":-1,"index":5,"unknown":{"a":[1]}})"}) {
        PersistentItem item;
        Engine::ReadJson(text, Engine::Type::Of<PersistentItem>(), &item);
        item.LoadItemFromItemID(*Repository);
        EXPECT_GE(item.ItemUpgradeLevel(), 0);
        EXPECT_LE(item.ItemUpgradeLevel(), 10);
        EXPECT_GE(item.StackCount, 1);
        item.Name(), item.GetPrimarySlotType(), item.GetItemBonuses(), item.GetWeaponDamage(), item.GetItemGearScore(), item.ToStatsString();
        EXPECT_GE(item.GetPrice() + item.GetShopBuyPrice() + item.GetDungeonPrice() + item.GetEssenceShopBuyPrice() + item.GetArmor(), 0);
        EXPECT_EQ(item.CanBeEquippedInSlot(ItemSlotType::Body), false);
        EXPECT_FALSE(Engine::WriteJson(Engine::Type::Of<PersistentItem>(), item.GetClone(true, true).Get()).empty());
    }
    const PersistentItem sword{Repository->GetItem(0)};
    EXPECT_EQ(Engine::WriteJson(Engine::Type::Of<PersistentItem>(), &sword),
              R"({"Guid":")" + sword.Guid.ToText() + R"(","ItemID":0,"index":-1,"equippedInSlot":0,"ItemUpgradeLevel":0,"StackCount":1,"Flags":0})");
}

TEST_F(ItemTests, SpecialItemsPassOnlyWhenTheyAreAskedFor) {
    const struct { ItemTag Tag; ItemTag Asked; bool ById, Bypass, Passes; } cases[] = {
        {ItemTag::Exclusive, ItemTag::None, false, false, false}, {ItemTag::Exclusive, ItemTag::Exclusive, false, false, true}, {ItemTag::Exclusive, ItemTag::None, true, false, true},
        {ItemTag::QuestReward, ItemTag::Shop, false, false, false}, {ItemTag::Relic, ItemTag::Relic, false, false, true}, {ItemTag::Relic, ItemTag::None, false, true, true}};
    for (const auto& [tag, asked, byId, bypass, passes] : cases) {
        Item item = Define(Rarity::Common, 5, nullptr);
        item.ItemTags = static_cast<ItemTag>(static_cast<int>(tag) | static_cast<int>(ItemTag::Shop));
        ItemFilter filter;
        filter.UseItemTags = asked != ItemTag::None;
        filter.ItemTags = asked;
        filter.UseItemId = byId;
        filter.ItemId = 7;
        filter.BypassExclusiveItemTags = bypass;
        EXPECT_EQ(filter.Check(item), passes) << Engine::EnumName(tag) << " asked " << Engine::EnumName(asked);
    }
    ItemFilter open;
    open.UseRarity = true;
    open.MaxRarity = Rarity::None;
    EXPECT_FALSE(open.Check(Define(Rarity::Common, 5, nullptr))) << "an upper end of None lets nothing pass";
    open.MaxRarity = Rarity::Rare;
    EXPECT_TRUE(open.Check(Define(Rarity::Common, 5, nullptr)));
}

TEST_F(ItemTests, SlotsSetsAndLooks) {
    EXPECT_EQ(Repository->GetItem(60)->GetPrimarySlotType(), ItemSlotType::HandHeldLeft);
    EXPECT_TRUE(Repository->GetItem(60)->CanBeEquippedInSlot(ItemSlotType::HandHeldRight));
    EXPECT_EQ(Repository->GetItem(302)->GetPrimarySlotType(), ItemSlotType::Hair);
    const Item necklace = Define(Rarity::Common, 1, Look(EquipmentType::Necklace));
    EXPECT_EQ(necklace.GetPrimarySlotType(), ItemSlotType::Neck);
    EXPECT_FALSE(necklace.CanBeEquippedInSlot(ItemSlotType::Neck));
    const auto crown = Repository->GetItem("Barrow Crown");
    EXPECT_EQ(Repository->GetTransmogRelicForItemVisuals(crown->ItemVisuals)->ID, 310);
    EXPECT_EQ(Repository->TotalTransmogCount(), 2);
    const auto set = Repository->GetItem(200)->ItemSet;
    std::vector<CharacterStatModification> bonuses;
    set->AddItemBonusesForCharacterStat(2, CharacterStat::CritChance, bonuses);
    set->AddItemBonusesForCharacterStat(2, CharacterStat::MaxFocus, bonuses);
    EXPECT_EQ(bonuses.size(), 1u);
    Engine::OrderedMap<::Skills::SkillID, int> skills;
    set->AddSkillBonuses(5, skills);
    EXPECT_EQ(skills.Get(::Skills::SkillID::HpRegen), 1);
}

TEST_F(ItemTests, AnEnemysWeaponHasADefinitionOfItsOwn) {
    NpcWeapon weapon;
    weapon.SetWeaponDamage(50);
    const auto sword = Repository->GetItem(0)->ItemVisuals;
    const auto item = weapon.GetPersistentItem(sword);
    EXPECT_EQ(item->GetWeaponDamage(), 50);
    EXPECT_EQ(weapon.GetPersistentItem(sword), item);
    weapon.SetItemLevel(20);
    EXPECT_EQ(item->item->ItemLevel, 20);
    EXPECT_EQ(Repository->GetItem(0)->ItemLevel, 1);
    EXPECT_EQ(item->GetClone(false, false)->weaponDamageOverride, 0);
    EXPECT_FALSE(weapon.GetPersistentItem(nullptr));
}

TEST_F(ItemTests, ModificationTexts) {
    const struct { CharacterStat Stat; ModificationType Type; float Value; const char* Text; } cases[] = {
        {CharacterStat::CritChance, ModificationType::Additive, 0.05f, "+5%"}, {CharacterStat::Armor, ModificationType::Additive, 3, "+3"},
        {CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.125f, "+12.5%"}, {CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.25f, "+25%"}};
    for (const auto& [stat, type, value, text] : cases) EXPECT_EQ(CharacterStatModification(stat, type, value).GetValueString(false), text);
    const CharacterStatModification high(CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.15f), low(CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.125f);
    EXPECT_EQ(high.GetComparisonValueString(low, false), "+15% (<color=green>+2.5%</color>)");
    EXPECT_EQ(high.GetComparisonValueString(high, false), "+15%");
    Engine::Localization::Select("de");
    EXPECT_EQ(low.GetComparisonValueString(high, false), "+12.5% (<color=red>-2,5%</color>)");
    EXPECT_EQ(CharacterStatModification(CharacterStat::MaxHealth, ModificationType::Additive, 5).GetValueString(true), "+5 LP");
}

TEST_F(ItemTests, TheForge) {
    using ::Util::Formulas;
    const struct { Rarity Quality; int Level, Blood, Stones; } cases[] = {{Rarity::Common, 5, 0, 1}, {Rarity::Common, 5, 9, 1}, {Rarity::Rare, 15, 9, 5}, {Rarity::Legendary, 1, 4, 5}, {Rarity::Common, 20, 4, 5}, {Rarity::Common, 5, 10, 2147483647}};
    for (const auto& [quality, level, blood, stones] : cases) EXPECT_EQ(Formulas::GetRequiredBloodstonesForItemUpgrade(Define(quality, level, nullptr), blood), stones);
    const Item unique = Define(Rarity::Unique, 5, nullptr);
    EXPECT_EQ(Formulas::GetBloodstoneReturnForUnbind(unique, 3), 3);
    EXPECT_EQ(Formulas::GetBloodstoneReturnForUnbind(unique, 1), 1);
    EXPECT_FLOAT_EQ(Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(unique, 0, 1), 0.5f);
    EXPECT_FLOAT_EQ(Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(unique, 0, 5), 1.0f);
    EXPECT_EQ(Formulas::GetSeasonRank(7) * 10 + Formulas::GetSeasonTeeth(7), 13);
}
