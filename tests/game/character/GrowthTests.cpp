/*
 * Checks how a player gains strength and loses it again: through skill points, worn item sets,
 * choices made on levelling up, and the buff of a belltower. The fixture registers a small skill
 * tree, starts and settles a world, and lifts the player to level 3, so the tests begin with the
 * same points. They then change him through his public methods and compare levels, points and
 * stats with worked sums. Two tests also save and start the world again, to see that the result
 * comes back from the save.
 */
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/world/areas/BelltowerBuff.h"
#include "tests/game/WorldTest.h"

using enum Skills::SkillID;
using Improvement = Character::CharacterLevelUpImprovement;

// A character of level 3 with a bough of three skills before him.
class GrowthTests : public WorldTest {
protected:
    GrowthTests() {
        // Two locks form a chain: HardHitter needs Smite at level 1, and Charge needs HardHitter
        // at level 3. Smite is there from the start, and the remaining skills hang on nothing. The
        // numbers expected in the tests rest on these values.
        AddContent("player/skills.yaml", R"(
type: Skills.SkillRepository
DefaultUnlockedSkills: {Smite: 1}
_skills:
  - {type: Skills.Passives.Physical.Charge, _skillID: Smite}
  - {type: Skills.Passives.Physical.HardHitter, _skillID: HardHitter, _maxLevel: 5, _lockingSkills: [Smite], _requiredLockingLevels: 1}
  - {type: Skills.Passives.Physical.Charge, _skillID: Charge, _maxLevel: 3, _lockingSkills: [HardHitter], _requiredLockingLevels: 3}
  - {type: Skills.Passives.Physical.Charge, _skillID: AbyssalResonance, _maxLevel: 2}
  - {type: Skills.Passives.Items.Tactician, _skillID: Tactician}
  - {type: Skills.Passives.Defensive.Chunky, _skillID: Chunky, _maxLevel: 5, _characterStatModifications: [{CharacterStat: MaxHealth, ModificationType: Additive, Value: 15}]}
)");
        StartWorld();
        SettleWorld();
        Player().SetXP(Character::Experience::GetCumulativeXpForLevel(3));
    }
    // Looks the player up at each call, so it also reaches the new one after a second StartWorld,
    // when a kept reference would still mean the old one.
    static Character::Player& Player() { return *Character::Player::Current(); }
};

TEST_F(GrowthTests, WhoGivesBackASkillGetsThePointsOfAllThatHangOnIt) {
    EXPECT_EQ(Player().GetAvailableSkillPoints(), 12) << "what he began with costs nothing";
    EXPECT_FALSE(Player().TryLevelUpSkill(Throw)) << "the game has no such skill";
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Player().TryLevelUpSkill(HardHitter));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Player().TryLevelUpSkill(Charge));
    EXPECT_FALSE(Player().TryLevelUpSkill(Charge)) << "that was its highest level";
    // Six levels were bought at one point each, and the two refused tries cost nothing: 12 - 3 - 3
    // = 6.
    EXPECT_EQ(Player().GetAvailableSkillPoints(), 6);

    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(false, false));
    StartWorld();
    Frames(1);
    EXPECT_EQ(Player().GetSkillLevel(Charge), 3);
    EXPECT_EQ(Player().GetAvailableSkillPoints(), 6);

    // HardHitter falls from 3 to 2, below the 3 that Charge needs, so Charge loses its three
    // levels too. One point and three points come back: 6 + 1 + 3 = 10.
    EXPECT_TRUE(Player().TryLevelDownSkill(HardHitter));
    EXPECT_EQ(Player().GetSkillLevel(Charge), 0) << "two levels don't carry it";
    EXPECT_EQ(Player().GetAvailableSkillPoints(), 10);
    // This also brings down HardHitter, which still had two levels, so nothing is left spent.
    EXPECT_TRUE(Player().TryLevelDownSkill(Smite));
    EXPECT_FALSE(Player().TryLevelDownSkill(Smite));
    EXPECT_EQ(Player().GetSpentSkillPoints(), 0);
    EXPECT_TRUE(Player().TryLevelUpSkill(Smite));
    Player().ResetSkillPoints();
    // One more than the 12 at the beginning, because the reset gives back the point that stands in
    // Smite as well.
    EXPECT_EQ(Player().GetAvailableSkillPoints(), 13);
}

TEST_F(GrowthTests, WhoForgetsWhatMadeHimStrongIsAsWeakAsBefore) {
    const int health = Player().MaxHealth();
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Player().TryLevelUpSkill(Chunky));
    // Fills him up to the raised maximum, so that the reset has to lower his present health too
    // and not just the limit.
    Player().SetHealth(Player().MaxHealth());
    // Two levels of Chunky at 15 health each make 30.
    ASSERT_EQ(Player().Health(), health + 30);
    Player().ResetSkillPoints();
    EXPECT_EQ(Player().MaxHealth(), health);
    EXPECT_EQ(Player().Health(), health);
}

TEST_F(GrowthTests, AWornSetTeachesForNothing) {
    static constexpr int AbyssalSpear = 150;
    const auto piece = Player().AddItemToInventory(AbyssalSpear, ItemSlotType::HandHeldRight);
    ASSERT_TRUE(piece);
    EXPECT_EQ(Player().GetSkillLevel(AbyssalResonance), 1);
    // With these arguments the level lent by the spear is left out, and what he learned himself is
    // 0.
    EXPECT_EQ(Player().GetSkillLevel(AbyssalResonance, true, false), 0);
    // The one point is that of Smite; the level from the spear isn't counted as spent.
    EXPECT_EQ(Player().GetSpentSkillPoints(), 1);
    Player().UnequipItem(piece, false, false);
    EXPECT_EQ(Player().GetSkillLevel(AbyssalResonance), 0);
}

TEST_F(GrowthTests, ATalismanBelongsToEverySetThatHeHasBegun) {
    static constexpr int FencersGlove = 205, FencersSignet = 207, MagpiesEye = 237;
    const auto glove = Player().AddItemToInventory(FencersGlove, ItemSlotType::Hands);
    const auto& fencer = glove->item->ItemSet;
    EXPECT_EQ(Player().GetEquippedItemSetCount(fencer), 1);
    const auto talisman = Player().AddItemToInventory(MagpiesEye, ItemSlotType::Talisman);
    // The talisman alone lifts a set already begun by two, from 1 to 3.
    EXPECT_EQ(Player().GetEquippedItemSetCount(fencer), 3) << "this one knows tactics";
    for (const ItemSlotType finger : {ItemSlotType::Finger1, ItemSlotType::Finger2}) Player().AddItemToInventory(FencersSignet, finger);
    // Both rings are the same item, so the second adds nothing: 3 + 1 = 4.
    EXPECT_EQ(Player().GetEquippedItemSetCount(fencer), 4) << "two of a kind count once";
    // For its own set the talisman is just one piece, without the extra count.
    EXPECT_EQ(Player().GetEquippedItemSetCount(talisman->item->ItemSet), 1);
}

TEST_F(GrowthTests, EachLevelBringsHealthAndOneChoice) {
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 3);
    const int health = Player().MaxHealth();
    Player().AddLevelUpImprovement(Improvement::MaxHealth);
    EXPECT_EQ(Player().MaxHealth(), health + 20);
    Player().SetXP(Character::Experience::GetCumulativeXpForLevel(4));
    // The choice gave 20 and level 4 gives 30 more, so he stands 50 above the first value.
    EXPECT_EQ(Player().MaxHealth(), health + 50);
    EXPECT_EQ(Player().Health(), Player().MaxHealth());
    const float crits = Player().GetCharacterStat(Character::CharacterStat::CritChance);
    Player().AddLevelUpImprovement(Improvement::CritChance);
    EXPECT_NEAR(Player().GetCharacterStat(Character::CharacterStat::CritChance), crits + 0.05f, 1e-5f);
    // Three choices at level 3 and one more for level 4, less the two made here.
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 2);
}

TEST_F(GrowthTests, ABlessingHoldsUntilTheNextBell) {
    using World::BelltowerBuff;
    const int health = Player().MaxHealth();
    Player().SetBelltowerBuff(BelltowerBuff::MaxHealth);
    // The same blessing given twice must not pile up, hence the single status effect expected
    // below.
    Player().SetBelltowerBuff(BelltowerBuff::MaxHealth);
    EXPECT_GT(Player().MaxHealth(), health);
    EXPECT_EQ(Player().StatusEffects().size(), 1u);
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(false, false));
    StartWorld();
    Frames(1);
    EXPECT_GT(Player().MaxHealth(), health);
    // None takes the blessing away, even one that was restored from a save, and leaves no status
    // effect behind.
    Player().SetBelltowerBuff(BelltowerBuff::None);
    EXPECT_EQ(Player().MaxHealth(), health);
    EXPECT_TRUE(Player().StatusEffects().empty());
}
