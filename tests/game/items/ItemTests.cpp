/*
 * Checks the items as defined, the copies that a player owns, the search for them and the formulas
 * and texts around them. Some tests ask the game's own repository and rely on fixed ids in it;
 * others build a piece with Look and Define and wrap it with Own, so that their numbers do not
 * depend on the designers' content. The usual path is from visuals to a definition to an owned
 * item with an upgrade level, whose values are then compared with a table. Tests that check German
 * texts switch the language partway, so their order of lines matters.
 */
#include "engine/object/Random.h"
#include "engine/store/Json.h"
#include "engine/text/Localization.h"
#include "game/character/FormatComparisonValue.h"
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
    // Fills in the visuals while they can still be changed and hands them out as const. The kind
    // of weapon matters only for what is held in the hand.
    static Engine::Asset<ItemVisuals> Look(EquipmentType equipment, HandHeldType handHeld = HandHeldType::None) {
        auto visuals = std::make_shared<ItemVisuals>();
        visuals->equipmentType = equipment;
        visuals->handHeldType = handHeld;
        return std::shared_ptr<const ItemVisuals>(visuals);
    }
    // A definition outside the repository. The filter tests count on its id 7 and the name "Test
    // Piece". The visuals may be null where a test does not need to know what kind of equipment it
    // is.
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
    // Copies the definition, so a later change to the caller's item does not reach the owned one;
    // a test that changes its item has to call this again.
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
            // Ids are collected in the first language only, as the second pass meets the same
            // items again.
            if (std::string(language) == "en") EXPECT_TRUE(ids.insert(item->ID).second) << "the id " << item->ID << " is used twice";
            // Asked of all items, weapons or not, so the answer for things that are not held
            // counts among the 10 kinds below. The same goes for the 12 kinds of consumables.
            weapons.insert(item->GetHandHeldType());
            consumables.insert(item->GetConsumableType());
            PersistentItem owned{Shared<const Item>(item)};
            EXPECT_FALSE(item->GetName().empty());
            // Asks the table itself whether the key exists. The two numbers are there for
            // descriptions that take arguments.
            EXPECT_TRUE(Engine::Localization::TryGet("Game", item->LocalizedDescription.Key(), std::vector<Engine::SmartArgument>{1, 2}))
                << "no description";
            EXPECT_FALSE(item->GetLocalizedDescription().empty());
            EXPECT_GE(owned.GetPrice(), 0);
            EXPECT_GE(owned.GetEssenceShopBuyPrice(), 0);
            EXPECT_GE(owned.GetDungeonPrice(), 0);
            EXPECT_FALSE(owned.ToStatsString().empty());
            for (const auto& bonus : owned.GetItemBonuses()) EXPECT_GT(bonus.Value, 0) << bonus.ToString();
            if (item->GetHandHeldType() != HandHeldType::None) {
                const auto mechanic = HandHeldTypeExtensions::GetMechanicType(item->GetHandHeldType());
                // The text is not looked at; the call only has to get through for each kind of
                // weapon.
                HandHeldTypeExtensions::GetItemDescription(mechanic, {}, MakeShared<PersistentItem>(owned), {});
            }
            if (item->ItemType == ItemType::Equipment) EXPECT_TRUE(item->CanBeEquippedInSlot(item->GetPrimarySlotType()));
        }
    }
    // Exact counts: a kind that loses its last item shows here, and a new one has to be added to
    // the number.
    EXPECT_EQ(weapons.size(), 10u);
    EXPECT_EQ(consumables.size(), 12u);
}

// Tries the 5 qualities with the 7 kinds of equipment, 35 searches in all. One item is enough for
// each, so for HandHeld a single weapon of that quality will do.
TEST_F(ItemTests, EverySearchOfAPremiumChestFindsSomething) {
    for (const Rarity rarity : {Rarity::Common, Rarity::Rare, Rarity::Unique, Rarity::Legendary, Rarity::Mythic})
        for (const EquipmentType type : {EquipmentType::HeadArmor, EquipmentType::ChestArmor, EquipmentType::HandArmor,
                 EquipmentType::HandHeld, EquipmentType::LegArmor, EquipmentType::FeetArmor, EquipmentType::Ring}) {
            ItemFilter filter;
            filter.UseItemLevel = filter.UseRarity = filter.UseEquipmentType = true;
            // Both ends are 32, so only items of exactly that level pass.
            filter.MinItemLevel = filter.MaxItemLevel = 32;
            filter.MinRarity = filter.MaxRarity = rarity;
            filter.EquipmentType = type;
            std::vector<Shared<const Item>> found;
            Repository->GetItems(filter, found);
            EXPECT_FALSE(found.empty()) << Engine::EnumName(rarity) << " " << Engine::EnumName(type);
        }
}

TEST_F(ItemTests, ValuesGrowWithLevelQualityAndBlood) {
    const auto chest = Look(EquipmentType::ChestArmor), sword = Look(EquipmentType::HandHeld, HandHeldType::Sword),
               shield = Look(EquipmentType::HandHeld, HandHeldType::Shield);
    // Each row is applied to a sword, a chest piece, a shield and a ring of the same quality,
    // level and blood. One blood lifts the ring's health at level 1 from 5 to 5 * 1.035 = 5.175
    // and the armor from 2 to 4. The last row repeats the first: without a quality the values are
    // those of Common.
    const struct {
        Rarity Quality;
        int Level, Blood;
        float Damage;
        int Armor;
        float Block, Health;          // a ring's first bonus
        int LowestPrice, PriceLimit;  // without blood and bonuses
    } cases[] = {
        {Rarity::Common, 1, 0, 10.405f, 2, 0.046667f, 5, 10, 13},
        {Rarity::Common, 1, 1, 11.665f, 4, 0.052251f, 5.175f, 10, 13},
        {Rarity::Rare, 10, 0, 42.103f, 32, 0.104828f, 60, 2279, 3083},
        {Rarity::Legendary, 14, 3, 108.256f, 98, 0.167643f, 110.5f, 14810, 20038},
        {Rarity::Unique, 20, 5, 169.771f, 159, 0.203792f, 141, 26441, 35773},
        {Rarity::Abyssal, 32, 10, 1161.189f, 1118, 0.372699f, 348.5f, 401008, 542541},
        {Rarity::None, 1, 0, 10.405f, 2, 0.046667f, 5, 10, 13},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Quality) + " " + std::to_string(c.Level) + " with blood " + std::to_string(c.Blood));
        EXPECT_NEAR(Own(Define(c.Quality, c.Level, sword), c.Blood).GetWeaponDamage(), c.Damage, 0.001f);
        // A sword gives no armor, however much blood it has.
        EXPECT_EQ(Own(Define(c.Quality, c.Level, sword), c.Blood).GetArmor(), 0);
        EXPECT_EQ(Own(Define(c.Quality, c.Level, chest), c.Blood).GetArmor(), c.Armor);
        EXPECT_NEAR(Own(Define(c.Quality, c.Level, shield), c.Blood).GetShieldBlockChance(), c.Block, 1e-6f);
        Item ring = Define(c.Quality, c.Level, Look(EquipmentType::Ring));
        ring.ItemBonuses = {CharacterStat::MaxHealth};
        EXPECT_NEAR(Own(ring, c.Blood).GetItemBonuses()[0].Value, c.Health, 1e-3f);
        // The price is held to a range and not to one number: a Rare chest piece of level 10 may
        // cost from 2279 to 3082.
        const int price = Define(c.Quality, c.Level, chest).GetPrice();
        EXPECT_GE(price, c.LowestPrice);
        EXPECT_LT(price, c.PriceLimit);
        const int bloodied = Own(Define(c.Quality, c.Level, chest), c.Blood).GetPrice();
        // Blood may add up to a quarter, with 1 more for rounding. In whole numbers a price of 10
        // allows 10 * 5 / 4 + 1 = 13. Without blood both prices have to be equal.
        EXPECT_TRUE(c.Blood ? bloodied >= price && bloodied <= price * 5 / 4 + 1 : bloodied == price) << bloodied;
    }
    // Made of level, quality and blood: 20 with Legendary and 3 blood is 27, so quality adds to
    // the score beyond the other two.
    EXPECT_EQ(Item::GetGearScore(20, Rarity::Legendary, 3), 27);
}

TEST_F(ItemTests, LaterBonusesAreWeaker) {
    Item ring = Define(Rarity::Rare, 10, Look(EquipmentType::Ring));
    // Order counts here: the first bonus has its full strength and the second is multiplied by
    // 0.9.
    ring.ItemBonuses = {CharacterStat::MaxHealth, CharacterStat::DodgeChance};
    EXPECT_EQ(Own(ring).GetItemBonuses()[0], CharacterStatModification(CharacterStat::MaxHealth, ModificationType::Additive, 60));
    // 0.03 + 11 * 0.00075377 is 0.03829, half of it 0.01915, and nine tenths of that 0.01723.
    // Without the weakening the value would be off by far more than the tolerance.
    EXPECT_NEAR(Own(ring).GetItemBonuses()[1].Value, (0.03f + 11 * 0.0007537689f) / 2 * 0.9f, 1e-6f);
    ring.ItemBonuses = {CharacterStat::Essence};
    // Essence cannot be an item's bonus. It is refused with an error and not passed over as 0.
    EXPECT_THROW(Own(ring).GetItemBonuses(), Engine::InvalidOperationError);
}

TEST_F(ItemTests, PricesNeitherDrawNorPayTheBuyer) {
    // Taken before the first price and compared after the last one of the piece: asking for a
    // price must not move the shared random sequence, or looking at an item would change later
    // draws.
    const Engine::RandomState before = Engine::Random::State();
    Item piece = Define(Rarity::Common, 1, Look(EquipmentType::ChestArmor));
    EXPECT_GE(piece.GetPrice(), 10);
    EXPECT_LT(piece.GetPrice(), 13);
    // The piece costs at least 10 and sells for 1, so buying and selling it again brings nothing.
    EXPECT_EQ(piece.GetSellPrice(), 1);
    piece.ItemLevel = -5;
    EXPECT_GE(piece.GetPrice(), 10) << "below level 1 the price is that of level 1";
    EXPECT_TRUE(before == Engine::Random::State());
    const struct {
        // The curve is below 0 at the lowest levels, -41 at level 1 and -11 at level 2. The shop's
        // price stops at 0 there, or the buyer would be paid; from level 3 both are the same,
        // starting with 14.
        int Level, Essence, Buy;
    } curve[] = {{1, -41, 0}, {2, -11, 0}, {3, 14, 14}, {5, 50, 50}, {15, 100, 100}, {25, 300, 300}, {32, 800, 800}};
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
    // Moves what fits and reports success even if some is left. A stack holds 10, so of the 7 and
    // 6 potions 3 move over and 3 stay behind.
    EXPECT_TRUE(a.TryStack(b));
    EXPECT_EQ(a.StackCount, 10);
    EXPECT_EQ(b.StackCount, 3);
    // The target is full, so nothing moves and the answer is false.
    EXPECT_FALSE(a.TryStack(b));
    // A split has to leave something on both sides: neither 0 nor the whole 10 can be taken off.
    EXPECT_FALSE(a.SplitStack(0) || a.SplitStack(10));
    const auto split = a.SplitStack(4);
    EXPECT_EQ(split->StackCount + a.StackCount, 10);
    // The new stack is an item of its own and must not share the id of the old one.
    EXPECT_NE(split->Guid, a.Guid);
}

// Saves and other players send whatever they like.
TEST_F(ItemTests, HostileRecordsStillMakeUsableItems) {
    // An empty record, one with an unknown item and numbers far out of range, and one with a
    // negative upgrade and fields that no item has.
    for (const char* text : {"{}", R"({"ItemID":999999,"ItemUpgradeLevel":2000000000,"StackCount":-5,"Flags":77,"equippedInSlot":-3})",
             R"({"ItemID":0,"ItemUpgradeLevel":-1,"index":5,"unknown":{"a":[1]}})"}) {
        PersistentItem item;
        Engine::ReadJson(text, Engine::Type::Of<PersistentItem>(), &item);
        // Reading only fills in the fields; the definition is looked up here by its id. 999999 is
        // not in the repository, and the item still has to answer everything below.
        item.LoadItemFromItemID(*Repository);
        EXPECT_GE(item.ItemUpgradeLevel(), 0);
        // Upgrades are kept from 0 to 10, so 2000000000 may not get through, and a stack of -5 has
        // to come out as at least 1.
        EXPECT_LE(item.ItemUpgradeLevel(), 10);
        EXPECT_GE(item.StackCount, 1);
        // The results are dropped on purpose; each call only has to return.
        item.Name(), item.GetPrimarySlotType(), item.GetItemBonuses(), item.GetWeaponDamage(), item.GetItemGearScore(),
            item.ToStatsString();
        EXPECT_GE(item.GetPrice() + item.GetShopBuyPrice() + item.GetDungeonPrice() + item.GetEssenceShopBuyPrice() + item.GetArmor(), 0);
        EXPECT_FALSE(item.CanBeEquippedInSlot(ItemSlotType::Body));
        PersistentItem other{Repository->GetItem(34)};
        // Such an item neither joins a stack of potions nor takes one in, and its whole stack
        // cannot be split off.
        EXPECT_FALSE(item.TryStack(other) || other.TryStack(item) || item.SplitStack(item.StackCount));
        EXPECT_FALSE(Engine::WriteJson(Engine::Type::Of<PersistentItem>(), item.GetClone(true, true).Get()).empty());
    }
    // Pins the saved form letter by letter: names, order and default values. A renamed field would
    // no longer match the records that already exist. The Guid differs from item to item, so it is
    // put in from the sword itself.
    const PersistentItem sword{Repository->GetItem(0)};
    EXPECT_EQ(Engine::WriteJson(Engine::Type::Of<PersistentItem>(), &sword),
        R"({"Guid":")" + sword.Guid.ToText() +
            R"(","ItemID":0,"index":-1,"equippedInSlot":0,"ItemUpgradeLevel":0,"StackCount":1,"Flags":0})");
}

TEST_F(ItemTests, SpecialItemsPassOnlyWhenTheyAreAskedFor) {
    const struct {
        ItemTag Tag;
        ItemTag Asked;
        bool ById, Bypass, Passes;
    } cases[] = {{ItemTag::Exclusive, ItemTag::None, false, false, false}, {ItemTag::Exclusive, ItemTag::Exclusive, false, false, true},
        {ItemTag::Exclusive, ItemTag::None, true, false, true}, {ItemTag::QuestReward, ItemTag::Shop, false, false, false},
        {ItemTag::Relic, ItemTag::Relic, false, false, true}, {ItemTag::Relic, ItemTag::None, false, true, true}};
    for (const auto& [tag, asked, byId, bypass, passes] : cases) {
        Item item = Define(Rarity::Common, 5, nullptr);
        // Each item carries Shop beside its special tag. So a quest reward asked for by Shop does
        // match the question, and is turned down only because nobody asked for QuestReward.
        item.ItemTags = static_cast<ItemTag>(static_cast<int>(tag) | static_cast<int>(ItemTag::Shop));
        ItemFilter filter;
        // When nothing is asked, the tags are not filtered at all, and an Exclusive item still has
        // to be refused.
        filter.UseItemTags = asked != ItemTag::None;
        filter.ItemTags = asked;
        // Asking for the very id counts as asking for the item: the Exclusive piece passes with id
        // 7 and no tag.
        filter.UseItemId = byId;
        filter.ItemId = 7;
        filter.BypassExclusiveItemTags = bypass;
        EXPECT_EQ(filter.Check(item), passes) << Engine::EnumName(tag) << " asked " << Engine::EnumName(asked);
    }
}

TEST_F(ItemTests, FiltersTakeWhatLiesWithinTheirEnds) {
    Item item = Define(Rarity::Rare, 5, Look(EquipmentType::Ring));
    item.ItemSet = Repository->GetItem(200)->ItemSet;
    // Starts from a new filter each time, so that only the conditions set by change are at work.
    // It looks at the item by reference and sees the change of type made at the end.
    const auto passes = [&](auto change) {
        ItemFilter filter;
        change(filter);
        return filter.Check(item);
    };
    const auto rarity = [&](Rarity least, Rarity most) {
        return passes([=](ItemFilter& f) { f.UseRarity = true, f.MinRarity = least, f.MaxRarity = most; });
    };
    EXPECT_TRUE(rarity(Rarity::Rare, Rarity::Rare));
    EXPECT_TRUE(rarity(Rarity::None, Rarity::Unique)) << "open below";
    // None as the highest rarity does not mean "no limit": it lets nothing of a better quality
    // through, here not even with Common below it.
    EXPECT_FALSE(rarity(Rarity::Common, Rarity::None)) << "never open above";
    EXPECT_FALSE(rarity(Rarity::Unique, Rarity::Mythic));
    const auto level = [&](int least, int most) {
        return passes([=](ItemFilter& f) { f.UseItemLevel = true, f.MinItemLevel = least, f.MaxItemLevel = most; });
    };
    EXPECT_TRUE(level(5, 5));
    EXPECT_FALSE(level(6, 9));
    // The upper end 0 is taken as it is. A filter that sets only the lower end therefore finds
    // nothing from level 1 up.
    EXPECT_FALSE(level(1, 0)) << "an end that was left out is 0";
    const auto score = [&](int least, int most) {
        return passes([=](ItemFilter& f) { f.UseGearScore = true, f.MinGearScore = least, f.MaxGearScore = most; });
    };
    // A Rare piece of level 5 scores 7 without blood. The pair below shows that the score is
    // compared and not the level.
    EXPECT_TRUE(score(7, 7));
    EXPECT_FALSE(score(5, 5));
    const auto name = [&](const char* text, bool isExact, bool isCaseSensitive) {
        return passes(
            [=](ItemFilter& f) { f.UseName = true, f.Name = text, f.ExactName = isExact, f.CaseSensitiveName = isCaseSensitive; });
    };
    EXPECT_TRUE(name("PIECE", false, false));
    EXPECT_FALSE(name("PIECE", false, true));
    // Exact means the whole name; upper and lower case is a question of its own. So "test piece"
    // passes while "piece" alone does not.
    EXPECT_TRUE(name("test piece", true, false));
    EXPECT_FALSE(name("piece", true, false));
    EXPECT_TRUE(passes([](ItemFilter& f) { f.UseSetName = true, f.SetName = "rav"; }));
    // The condition is on but no set is given, which means items without one. This ring got a set
    // above and is turned down.
    EXPECT_FALSE(passes([](ItemFilter& f) { f.UseItemSet = true; })) << "asks for items of no set";
    EXPECT_FALSE(passes([](ItemFilter& f) { f.UseExclusions = true, f.Exclusions = {3, 7}; }));
    // The visuals still say ring, but the type decides first. Even the right id does not help, as
    // the question for equipment has to be met too.
    item.ItemType = ItemType::Relic;
    EXPECT_FALSE(passes([](ItemFilter& f) {
        f.UseItemId = true, f.ItemId = 7, f.UseEquipmentType = true, f.EquipmentType = EquipmentType::Ring;
    })) << "relics are no equipment";
}

TEST_F(ItemTests, SlotsSetsAndLooks) {
    EXPECT_EQ(Repository->GetItem(60)->GetPrimarySlotType(), ItemSlotType::HandHeldLeft);
    // The left hand is only the first choice; the right one has to be open as well.
    EXPECT_TRUE(Repository->GetItem(60)->CanBeEquippedInSlot(ItemSlotType::HandHeldRight));
    EXPECT_EQ(Repository->GetItem(302)->GetPrimarySlotType(), ItemSlotType::Hair);
    const Item necklace = Define(Rarity::Common, 1, Look(EquipmentType::Necklace));
    EXPECT_EQ(necklace.GetPrimarySlotType(), ItemSlotType::Neck);
    // A necklace names the neck as its slot, yet nothing can be put on there. A primary slot is no
    // promise that the item can be worn.
    EXPECT_FALSE(necklace.CanBeEquippedInSlot(ItemSlotType::Neck));
    const auto crown = Repository->GetItem("Barrow Crown");
    // The way from a piece to the relic with its look goes through the shared visuals, not through
    // name or id.
    EXPECT_EQ(Repository->GetTransmogRelicForItemVisuals(crown->ItemVisuals)->ID, 310);
    EXPECT_EQ(Repository->TotalTransmogCount(), 22);
    const auto set = Repository->GetItem(200)->ItemSet;
    std::vector<CharacterStatModification> bonuses;
    // Both calls write to the same list, and with 2 pieces worn it must hold a single bonus at the
    // end.
    set->AddItemBonusesForCharacterStat(2, CharacterStat::CritChance, bonuses);
    set->AddItemBonusesForCharacterStat(2, CharacterStat::MaxFocus, bonuses);
    EXPECT_EQ(bonuses.size(), 1u);
    Engine::OrderedMap<::Skills::SkillID, int> skills;
    set->AddSkillBonuses(5, skills);
    // Skills come in a map of their own: with 5 pieces the set gives one level of HpRegen.
    EXPECT_EQ(skills.Get(::Skills::SkillID::HpRegen), 1);
}

TEST_F(ItemTests, AnEnemysWeaponHasADefinitionOfItsOwn) {
    NpcWeapon weapon;
    weapon.SetWeaponDamage(50);
    const auto sword = Repository->GetItem(0)->ItemVisuals;
    const auto item = weapon.GetPersistentItem(sword);
    EXPECT_EQ(item->GetWeaponDamage(), 50);
    // The same visuals give back the same item and not a new one for each call.
    EXPECT_EQ(weapon.GetPersistentItem(sword), item);
    // Reaches the item that was handed out before, but not the sword whose look it wears: that one
    // stays at level 1 in the repository.
    weapon.SetItemLevel(20);
    EXPECT_EQ(item->item->ItemLevel, 20);
    EXPECT_EQ(Repository->GetItem(0)->ItemLevel, 1);
    // The damage of 50 belongs to the enemy's weapon; a copy starts without it.
    EXPECT_EQ(item->GetClone(false, false)->weaponDamageOverride, 0);
    EXPECT_FALSE(weapon.GetPersistentItem(nullptr));
}

TEST_F(ItemTests, ModificationTexts) {
    const struct {
        CharacterStat Stat;
        ModificationType Type;
        float Value;
        // The stat decides how an additive value reads: 0.05 of CritChance is a percentage, 3 of
        // Armor a plain number. Decimals appear only if needed, as in 12.5 against 25.
        const char* Text;
    } cases[] = {{CharacterStat::CritChance, ModificationType::Additive, 0.05f, "+5%"},
        {CharacterStat::Armor, ModificationType::Additive, 3, "+3"},
        {CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.125f, "+12.5%"},
        {CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.25f, "+25%"}};
    for (const auto& [stat, type, value, text] : cases) EXPECT_EQ(CharacterStatModification(stat, type, value).GetValueString(false), text);
    const CharacterStatModification high(CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.15f),
        low(CharacterStat::ArcaneDamage, ModificationType::Percentage, 0.125f);
    // The value comes first, then its distance to the other: 15 - 12.5 = 2.5 in green for better.
    // For equal values the bracket is left out.
    EXPECT_EQ(high.GetComparisonValueString(low, false), "+15% (<color=green>+2.5%</color>)");
    EXPECT_EQ(high.GetComparisonValueString(high, false), "+15%");
    Engine::Localization::Select("de");
    // The difference follows the language and gets a comma, while the value before it keeps its
    // point.
    EXPECT_EQ(low.GetComparisonValueString(high, false), "+12.5% (<color=red>-2,5%</color>)");
    EXPECT_EQ(CharacterStatModification(CharacterStat::MaxHealth, ModificationType::Additive, 5).GetValueString(true), "+5 LP");
}

TEST_F(ItemTests, ComparisonTexts) {
    using ::Character::FormatComparisonValue;
    // Zero is neither better nor worse and gets no colour. The type of the number shows in the
    // text: a whole 0 stays "+0", a float as a percentage has one decimal.
    EXPECT_EQ(FormatComparisonValue(0, false), "+0");
    EXPECT_EQ(FormatComparisonValue(0.0f, true), "+0.0%");
    EXPECT_EQ(FormatComparisonValue(-3, false), "<color=red>-3</color>");
    EXPECT_EQ(FormatComparisonValue(7, true), "<color=green>+7%</color>");
    // Without percent a float is rounded to a whole number, and a half goes to the even neighbour:
    // 2.5 becomes 2 and 3.5 becomes 4.
    EXPECT_EQ(FormatComparisonValue(2.5f, false), "<color=green>+2</color>");
    EXPECT_EQ(FormatComparisonValue(3.5f, false), "<color=green>+4</color>");
    EXPECT_EQ(FormatComparisonValue(-2.5f, true), "<color=red>-2.5%</color>");
    Engine::Localization::Select("de");
    EXPECT_EQ(FormatComparisonValue(-2.5f, true), "<color=red>-2,5%</color>");
}

TEST_F(ItemTests, TheForge) {
    using ::Util::Formulas;
    // The price in stones depends on quality and level, and not on the blood in the first two
    // rows: 1 stone at 0 as at 9. At 10, the highest upgrade, it is the largest int, which no
    // stock of stones can exceed.
    const struct {
        Rarity Quality;
        int Level, Blood, Stones;
    } cases[] = {{Rarity::Common, 5, 0, 1}, {Rarity::Common, 5, 9, 1}, {Rarity::Rare, 15, 9, 5}, {Rarity::Legendary, 1, 4, 5},
        {Rarity::Common, 20, 4, 5}, {Rarity::Common, 5, 10, 2147483647}};
    for (const auto& [quality, level, blood, stones] : cases)
        EXPECT_EQ(Formulas::GetRequiredBloodstonesForItemUpgrade(Define(quality, level, nullptr), blood), stones);
    const Item unique = Define(Rarity::Unique, 5, nullptr);
    // For this Unique piece unbinding gives back 3 for 3 and 1 for 1.
    EXPECT_EQ(Formulas::GetBloodstoneReturnForUnbind(unique, 3), 3);
    EXPECT_EQ(Formulas::GetBloodstoneReturnForUnbind(unique, 1), 1);
    // One stone shows a chance of one half and five show certainty; the chance does not go beyond
    // 1 by adding up halves.
    EXPECT_FLOAT_EQ(Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(unique, 0, 1), 0.5f);
    EXPECT_FLOAT_EQ(Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(unique, 0, 5), 1.0f);
    // Packs two results into one number: 13 stands for rank 1 and 3 teeth, as long as the teeth
    // stay below 10.
    EXPECT_EQ(Formulas::GetSeasonRank(7) * 10 + Formulas::GetSeasonTeeth(7), 13);
}
