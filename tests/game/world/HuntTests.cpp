// The great hunts, fought in the real world: that of the day with its pay, and the world's own.
#include "engine/cloud/Cloud.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/economy/LootBagPopup.h"
#include "game/presentation/UIManager.h"
#include "game/progression/DailyBrutalsPanel.h"
#include "game/progression/QuestManager.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/areas/ReincarnateEnemyManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/PlayerByHimself.h"

using World::BrutalManager;

// Plays hunts in the full world with a player who walks and fights by himself. Fight repeats until
// a given enemy has fallen, and the tests then look at the streak, the rewards and the next
// appearance. The clock and the simulated cloud are changed to reach other days and refusals.
class HuntTests : public PlayerByHimself {
protected:
    // Somebody to whom the sanctum is open, and who has seen the trophies.
    void BeginHunting(int level) {
        BeginAt(level);
        // The backend object belongs to the world that was just begun, so a test that begins again
        // has to add it again.
        Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
        const auto quests = Services::Instance->QuestManager;
        // The quest must be running before it can be moved on to step 3.
        quests->StartQuest(2024);
        quests->ProgressQuest(2024, QuestSystem::QuestSolutionQuality::NotAnEnding, 3);
    }
    static Engine::Ref<Character::Player> Self() { return Services::Instance->CurrentPlayer; }
    static BrutalManager& Hunts() { return *BrutalManager::Instance; }

    // Sends the player to the enemy until its kill count rises, healing him before each attempt.
    // After five failed attempts the assertion ends this method only; the calling test goes on, so
    // its own checks fail as well.
    void Fight(Engine::Ref<Character::Enemy> enemy) {
        // The count is compared with its value at the start, so an enemy that has fallen before
        // can be fought again.
        const int before = enemy->TimesKilled;
        for (int attempt = 0; enemy->TimesKilled == before; ++attempt) {
            ASSERT_LT(attempt, 5) << "he is too strong";
            Self()->SetHealth(Self()->MaxHealth());
            GoTo(enemy->Owner().Position(), 0.9f);
            // Waits at most 100 frames for the fight to begin, or for the enemy to fall, before
            // waiting for its end. Without this, the player would still count as free and the next
            // line would return at once.
            for (int i = 0; i < 100 && enemy->TimesKilled == before && IsFree(); ++i) Frames(1);
            Until("the fight is over", &PlayerByHimself::IsFree, 900);
        }
    }
};

TEST_F(HuntTests, TheBrutalOfTheDayIsFoughtAtTheChosenStrengthAndPays) {
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    // Kept from before the strength is changed, to compare it with the one that takes its place.
    const auto weak = Hunts().DailyBrutalData().Brutal;
    Core::SaveManager::Instance->SaveDataDTO->lastChosenDailyBrutalTier = 2;
    // The chosen tier takes effect only with an update, which puts a stronger enemy in place of
    // the first.
    Hunts().UpdateDailyBrutalState();
    const auto brutal = Hunts().DailyBrutalData().Brutal;
    EXPECT_NE(brutal, weak);
    EXPECT_GT(brutal->MaxHealth(), weak->MaxHealth());
    Fight(brutal);
    PrintFights();
    ASSERT_EQ(Hunts().DailyBrutalStreak.size(), 1u);
    EXPECT_EQ(Hunts().DailyBrutalStreak[0].Tier, 2);
    // The kill is recorded at once, but its reward is left for the player to collect.
    EXPECT_FALSE(Hunts().DailyBrutalStreak[0].Claimed);
    EXPECT_FALSE(Hunts().DailyBrutalData().IsValid()) << "he comes back tomorrow";
    // Another update on the same day must not bring him back.
    Hunts().UpdateDailyBrutalState();
    Frames(10);
    EXPECT_FALSE(Hunts().DailyBrutalData().IsValid());
}

// Whoever has read the board may leave, grow and come back: he hunts the same one at the same place.
TEST_F(HuntTests, TheQuarryStaysWhereTheBoardSaysAllDay) {
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    // Collects hints over all days, while "told" starts empty each day. Eight days with three
    // visits make 24 placements.
    std::set<std::string> places;
    for (int day = 0; day < 8; ++day) {
        std::set<std::string> told;
        for (int visit = 0; visit < 3; ++visit) {
            // As with each start of the game, he is placed anew.
            Engine::Cloud::Simulated.Refusal = "Nobody is here.";
            // With the backend refusing, an update removes the Brutal. Once the refusal is lifted,
            // the next update has to place him from scratch.
            Hunts().UpdateDailyBrutalState();
            Until("he is gone", [] { return !Hunts().DailyBrutalData().IsValid(); });
            Engine::Cloud::Simulated = {};
            // The player gains experience between visits, so a choice that depended on it could
            // show up as a second entry for the day.
            Self()->SetXP(Self()->XP() + 700);
            Hunts().UpdateDailyBrutalState();
            Until("he is back", [] { return Hunts().DailyBrutalData().IsValid(); });
            const auto& today = Hunts().DailyBrutalData();
            // Name and hint form one text, so a change in either makes a second entry.
            told.insert(today.Brutal->Owner().Name() + " " + today.Route.LocalizedHint.Get());
            places.insert(today.Route.LocalizedHint.Get());
        }
        EXPECT_EQ(told.size(), 1u) << "day " << day;
        // Moves on only after the three visits, so they all fall on the same day.
        Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(1).Ticks());
    }
    EXPECT_EQ(places.size(), 3u) << "he doesn't always walk there";
}

TEST_F(HuntTests, WhoeverFellOnceIsThereWhenHisDayReturns) {
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    // Remembered to recognise the family after the rotation has gone round once.
    const int family = Hunts().DailyBrutalData().DailyBrutalId;
    EXPECT_EQ(Hunts().DailyBrutalData().Brutal->EnemyType(), Character::EnemyType::Brutal);
    Fight(Hunts().DailyBrutalData().Brutal);
    // The world is begun again below, so the kill has to be in the save to be known there.
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));

    // As many days as the rotation is long, after which the same family has its turn.
    Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(static_cast<double>(Hunts().DailyBrutalRotation().size())).Ticks());
    Begin();
    Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
    Until("the same Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    Wait(1);
    const auto brutal = Hunts().DailyBrutalData().Brutal;
    EXPECT_EQ(Hunts().DailyBrutalData().DailyBrutalId, family);
    // The old kill is still counted, and yet he must stand there alive and active: having fallen
    // once may not keep him dead.
    EXPECT_EQ(brutal->TimesKilled, 1);
    EXPECT_TRUE(brutal->Health() > 0 && brutal->Owner().IsActiveInHierarchy());
}

TEST_F(HuntTests, VampiresComeBackToWhoeverLearnsToHuntThem) {
    BeginHunting(12);
    // Counts families by the archetype of their first tier, which stands for the whole family
    // here.
    const auto count = [](Character::CharacterArchetype archetype) {
        return std::ranges::count_if(Hunts().DailyBrutals(),
            [archetype](const auto& family) { return family.GetBrutalForTier(1)->CharacterArchetype() == archetype; });
    };
    EXPECT_GE(count(Character::CharacterArchetype::Vampire), 1);
    EXPECT_GE(count(Character::CharacterArchetype::Beast), 1);
    EXPECT_GE(count(Character::CharacterArchetype::Spectre), 1);
}

// He comes only where the backend agrees what day it is, and stays no longer than he is wanted.
TEST_F(HuntTests, NobodyGainsADayByTurningTheClock) {
    // In milliseconds: 4 minutes are 240,000, and a full day is 24 * 60 * 60,000 = 86,400,000.
    constexpr std::int64_t Minute = 60'000;
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    auto& trouble = Engine::Cloud::Simulated;
    // Each row sets how far the server is ahead of the local clock, whether it refuses, and when
    // the last kill was. A negative day means that the local clock runs a day ahead. Small
    // differences are tolerated.
    const struct {
        const char* Situation;
        std::int64_t ServerAhead;
        const char* Refusal;
        int LastKill;  // days ago; 1000: never
        bool IsThere;
    } cases[] = {
        {"a clock that is a little late", 4 * Minute, "", 1000, true},
        {"a clock that was turned", -24 * 60 * Minute, "", 1000, false},
        {"a silent server", 0, "Nobody is here.", 1000, false},
        {"he fell today", 0, "", 0, false},
        {"he fell long ago", 0, "", 9, true},
    };
    for (const auto& c : cases) {
        trouble.ServerAhead = c.ServerAhead;
        trouble.Refusal = c.Refusal;
        // Emptied for each row, so that a kill from an earlier one doesn't decide this one.
        Hunts().DailyBrutalStreak.clear();
        // 0 days ago is today, which keeps him away; 9 days ago leaves him free to come. A row
        // with 1000 adds no kill.
        if (c.LastKill < 1000) Hunts().DailyBrutalStreak.push_back({Engine::DateTime::Today().AddDays(-c.LastKill), 1, 1, true});
        Hunts().UpdateDailyBrutalState();
        // The outcome is read only after a pause, which gives the update time to bring him or take
        // him away.
        Wait(2);
        EXPECT_EQ(Hunts().DailyBrutalData().IsValid(), c.IsThere) << c.Situation;
    }
    // The simulated cloud is shared, so its settings are put back for whatever runs next.
    trouble = {};
}

TEST_F(HuntTests, MidnightInTheFightTakesNoVictoryAway) {
    using Battles::BattleController;
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    // A copy, because the manager's data changes once the day is over and the old date and family
    // are compared below.
    const auto today = Hunts().DailyBrutalData();
    Self()->Owner().SetPosition(today.Brutal->Owner().Position());
    Until("the fight", [] { return BattleController::IsAnyBattleActive(); });
    // The date changes only after the battle has begun.
    Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(1).Ticks());
    // The fight is already running, so this sees it through and goes back for another attempt if
    // the player loses.
    Fight(today.Brutal);
    ASSERT_EQ(Hunts().DailyBrutalStreak.size(), 1u);
    // The victory belongs to the day of the hunt and not to the day on which the enemy fell.
    EXPECT_EQ(Hunts().DailyBrutalStreak[0].Date, today.Date);
    Until("the next day's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    EXPECT_EQ(Hunts().DailyBrutalData().Date, Engine::DateTime::Today());
    // Neighbouring days never share a family in the rotation, so the new quarry must be a
    // different one.
    EXPECT_NE(Hunts().DailyBrutalData().DailyBrutalId, today.DailyBrutalId);
}

// What nobody fetched comes by itself: a day's pay with the next kill, a week's with the next day, and to whoever is below the gate at home.
TEST_F(HuntTests, NoPayIsLost) {
    using World::PremiumChestType;
    using World::LootBags::LootBag;
    BeginHunting(12);
    Until("today's Brutal", [] { return Hunts().DailyBrutalData().IsValid(); });
    // Counts only bags of the given kind that last forever, which keeps out bags that vanish after
    // a while.
    const auto bags = [](PremiumChestType kind) {
        const auto all = Engine::FindAll<LootBag>();
        return std::ranges::count_if(all, [&](const auto& bag) { return bag->PremiumChestType() == kind && bag->LastsForEver(); });
    };
    const Engine::DateTime yesterday = Engine::DateTime::Today().AddDays(-1);
    // One kill from yesterday with its reward not yet claimed; today's kill has to trigger the
    // payment.
    Hunts().DailyBrutalStreak = {{yesterday, 1, 1, false}};
    // Both are read before the fight. The check below asks for at least this sum, as the kill can
    // bring experience of its own.
    const int experience = Self()->XP(), pay = Hunts().GetDailyBrutalRewards(yesterday, 1, 0).Experience;
    Fight(Hunts().DailyBrutalData().Brutal);
    Until("the pay of yesterday", [] { return Hunts().DailyBrutalStreak.front().Claimed; });
    EXPECT_EQ(bags(PremiumChestType::Common), 1);
    EXPECT_GE(Self()->XP(), experience + pay);
    EXPECT_FALSE(Hunts().DailyBrutalStreak.back().Claimed) << "that of today waits on the board";

    // A full week of seven kills in which only the last reward is still open. Once the next day
    // comes, the week has to be closed and paid.
    Hunts().DailyBrutalStreak.assign(7, {Engine::DateTime::Today(), 1, 1, true});
    Hunts().DailyBrutalStreak.back().Claimed = false;
    Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(1).Ticks());
    auto& dungeons = *World::Dungeons::DungeonManager::Instance;
    // First obstacle: a current dungeon is set, so the finished week must wait although the day
    // has changed.
    dungeons.CurrentDungeon = Engine::Object::Create("Room")->Add<World::Dungeons::Dungeon>();
    Hunts().UpdateDailyBrutalState();
    Wait(2);
    // Closed below, the game opens in the world, and takes him back.
    dungeons.CurrentRunData = Engine::MakeShared<World::Dungeons::DungeonRunData>();
    dungeons.CurrentRunData->State = World::Dungeons::DungeonState::InDungeon;
    // Second obstacle: no dungeon is set any more, but the run data still says that he is in one.
    // The seven entries have to stay as they are.
    dungeons.CurrentDungeon = nullptr;
    Wait(2);
    EXPECT_EQ(Hunts().DailyBrutalStreak.size(), 7u);
    // With the run gone as well, nothing holds the week back: the list is emptied and the weekly
    // bag appears.
    dungeons.CurrentRunData = nullptr;
    Until("a new week", [] { return Hunts().DailyBrutalStreak.empty(); });
    // The rarity may be either of the two, so the sum is checked: exactly one bag, neither none
    // nor two.
    EXPECT_EQ(bags(PremiumChestType::Unique) + bags(PremiumChestType::Mythic), 1);
    // The list is empty now, but the finished week still counts its seven days.
    EXPECT_EQ(Hunts().GetTotalDailyBrutalStreakDayCount(), 7);
}

TEST_F(HuntTests, TheWorldsOwnBrutalsAreCountedAsTheyFall) {
    BeginHunting(14);
    ASSERT_EQ(Hunts().GetWorldBrutalsKilledCount(), 0);
    // Any one of the world's Brutals would do; the first is taken. One kill is enough for the
    // bronze achievement and completes quest 2024.
    Fight(Hunts().WorldBrutals().front().Brutal);
    PrintFights();
    EXPECT_EQ(Hunts().GetWorldBrutalsKilledCount(), 1);
    EXPECT_TRUE(Hunts().HasUnlockedWorldBrutalsBronzeAchievement());
    EXPECT_TRUE(Hunts().HasUnseenWorldBrutalUpdates());
    EXPECT_TRUE(QuestSystem::QuestManager::IsQuestCompleted(2024));
}

TEST_F(HuntTests, ArthurComesBackAndCountsIt) {
    BeginHunting(14);
    // The same object is used throughout: it falls, comes back and keeps its count, which is why
    // name, health and kills can be compared on it.
    const auto arthur = World::ReincarnateEnemyManager::Instance->Enemy();
    const std::string name = arthur->Name();
    EXPECT_TRUE(name.ends_with(" 1")) << name;
    // Copied as a number before the first fight, because the enemy's own value grows when he
    // returns.
    const int health = arthur->MaxHealth();
    Fight(arthur);
    // The number at the end of the name goes up as soon as he falls, before he is back.
    EXPECT_TRUE(arthur->Name().ends_with(" 2")) << arthur->Name();
    // Resting comes first, and only then the wait until he has spawned; his health and the second
    // fight need him back in the world.
    Rest();
    Until("he is back", [&] { return arthur->EnemySpawnState() == Character::EnemySpawnState::Spawned; });
    EXPECT_GT(arthur->MaxHealth(), health);
    Fight(arthur);
    PrintFights();
    EXPECT_EQ(arthur->TimesKilled, 2);
}
