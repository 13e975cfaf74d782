/*
 * Checks what the game's analytics calls hand to the outside services. Each test calls static
 * methods of the class and then drains ServiceLog, a shared list of text lines, so that wording
 * and order are both compared. Funnel steps also leave a flag in CustomPrefs under the step's own
 * name, which keeps them from being sent twice, and spending adds to totals kept by the player.
 * Since Take empties the log, lines left over from earlier have to be taken before the call that
 * is examined.
 */
#include "engine/device/ServiceLog.h"
#include "engine/object/Object.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/AppsFlyerManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestSolutionQuality.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Engine::ServiceLog;
using QuestSystem::Quest;
using QuestSystem::QuestPart;
using QuestSystem::QuestSolutionQuality;
using testing::ElementsAre;
using testing::IsEmpty;
using Util::Analytics;

class AnalyticsTests : public WorldTest {
protected:
    // The base class sets up first, so lines it may have logged are dropped before a test begins.
    AnalyticsTests() { ServiceLog::Take(); }
    // Only the id is set. The "Main" in the expected lines is therefore the type of a
    // default-constructed Quest.
    static Quest MakeQuest(int id) {
        Quest quest;
        quest.id = id;
        return quest;
    }
};

TEST_F(AnalyticsTests, AFunnelStepIsReportedOncePerInstallation) {
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_WorldSceneOpenedGate);
    // Must add nothing: the three lines expected below are those of the first call alone.
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_WorldSceneOpenedGate);
    EXPECT_THAT(ServiceLog::Take(),
        ElementsAre("event \"SF_WorldSceneOpenedGate\"", "design \"SF_WorldSceneOpenedGate\"",
            "breadcrumb (Log) Start Funnel Event: SF_WorldSceneOpenedGate"));
    // Stands for a step reported in an earlier run: the flag alone silences the event, the design
    // line and the breadcrumb.
    Util::CustomPrefs::SetInt("SF_IntroSceneWaiting", 1);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_IntroSceneWaiting);
    EXPECT_THAT(ServiceLog::Take(), IsEmpty());
}

TEST_F(AnalyticsTests, TheFirstQuestEndsTheTutorialAndCountsAsImportant) {
    // Provides the component for the attribution line expected below. Two frames let it start, and
    // what that logs is taken away.
    Engine::Object::Create("Attribution")->Add<Util::AppsFlyerManager>();
    Frames(2);
    ServiceLog::Take();
    // Quest 1001 sets off three groups in this order: the lines of a completed quest, the end of
    // the tutorial, and an event of its own with the id in its name.
    Analytics::OnQuestCompleted(MakeQuest(1001), QuestSolutionQuality::Rare);
    EXPECT_THAT(ServiceLog::Take(),
        ElementsAre("event \"OnQuestCompleted\" questType=\"Main\" questId=1001 questSolutionQuality=\"Rare\"",
            "event \"OnQuestCompletedTest\" questType=\"Main\" questIdStr=\"1001\" questSolutionQuality=\"Rare\"",
            "design \"Quest_Completed:Main:1001\"", "breadcrumb (Log) Quest Completed questId:1001 Quality:Rare",
            "event \"tutorial_complete\"", "design \"Tutorial:Complete\"", "attribution event \"af_tutorial_completion\"",
            "breadcrumb (Log) Tutorial Complete - First Quest Finished", "event \"QC_Main_1001\"", "design \"QC_Main_1001\""));
}

TEST_F(AnalyticsTests, AQuestPartMayBeMissingAtItsEnd) {
    // Without a part the id becomes -1 everywhere, also inside the composed text "Part_-1".
    Analytics::OnQuestPartCompleted(MakeQuest(7), nullptr, QuestSolutionQuality::Abandoned);
    EXPECT_THAT(ServiceLog::Take(),
        ElementsAre("event \"level_end\" questType=\"Main\" questId=7 questPartId=-1 questSolutionQuality=\"Abandoned\"",
            "event \"OnQuestPartCompletedTest\" questType=\"Main\" questIdStr=\"7\" questPartIdStr=\"-1\" "
            "questSolutionQuality=\"Abandoned\"",
            "progression Complete \"QuestMain_7\" \"Part_-1\" \"Quality_Abandoned\"",
            "breadcrumb (Log) QuestPart Completed questId:7 questPartId:-1"));
}

TEST_F(AnalyticsTests, BattlesSendTheirProgressFirstAndScoreRoundsToEven) {
    // Both durations lie exactly between two whole numbers: 2.5 gives 2 and, further down, 3.5
    // gives 4. Rounding halves up would give 3 here. The event itself keeps the unrounded 2.5.
    Analytics::OnBattleCompleted(true, "LesserGhoul", 3, true, 2.5f);
    EXPECT_THAT(ServiceLog::Take(),
        ElementsAre("progression Complete \"PvPBattle\" \"LesserGhoul\" \"PlayerLevel_3\" score 2",
            "event \"Battle_Completed\" isPvP=\"True\" enemyType=\"LesserGhoul\" playerLevel=3 isVictory=\"True\" battleDuration=2.5",
            "breadcrumb (Log) Battle Completed isPvP:True enemyType:LesserGhoul playerLevel:3 isVictory:True duration:2.5s"));
    Analytics::OnBattleCompleted(false, "Ludwig", 3, false, 3.5f);
    EXPECT_EQ(ServiceLog::Take().at(0), "progression Fail \"PvEBattle\" \"Ludwig\" \"PlayerLevel_3\" score 4");
    // A lost fight against Ludwig doesn't finish the tutorial step; the next test shows that a won
    // one does.
    EXPECT_FALSE(Util::CustomPrefs::HasKey("SF_WorldSceneBattleTutorialFinished"));
}

TEST_F(AnalyticsTests, WhatHappensInTheFirstQuestsMovesTheFunnelOn) {
    // The lambdas below hold references to these parts, so they must live as long as the table.
    // Only their ids tell the two steps apart.
    QuestPart first, second;
    first.id = 1;
    second.id = 2;
    const struct {
        const char* Step;
        std::function<void()> Action;
    } cases[] = {
        {"SF_WorldSceneAttackedGhoul", [] { Analytics::OnBattleStarted(false, "LesserGhoul", 1); }},
        {"SF_WorldSceneKilledGhoul", [] { Analytics::OnBattleCompleted(false, "LesserGhoul", 1, true, 9); }},
        {"SF_WorldSceneBattleTutorialFinished", [] { Analytics::OnBattleCompleted(false, "Ludwig", 1, true, 9); }},
        {"SF_WorldSceneKilled3Ghouls",
            [&] { Analytics::OnQuestPartCompleted(MakeQuest(1002), &first, QuestSolutionQuality::NotAnEnding); }},
        {"SF_WorldSceneCompletedGhoulQuest",
            [&] { Analytics::OnQuestPartCompleted(MakeQuest(1002), &second, QuestSolutionQuality::Common); }},
    };
    // Flags stay set from row to row, so the check before each action also proves that no earlier
    // row set this step. Winning against the ghoul, for instance, must not count as winning
    // against Ludwig.
    for (const auto& [step, action] : cases) {
        EXPECT_FALSE(Util::CustomPrefs::GetBool(step)) << step;
        action();
        EXPECT_TRUE(Util::CustomPrefs::GetBool(step)) << step;
    }
}

TEST_F(AnalyticsTests, OnlyLastingCurrenciesCountForLife) {
    // The lines go out all the same; without a player there is just no total to add to.
    Analytics::OnSpendVirtualCurrency("Shards", 30, "Mace", "Weapon");  // nobody is in the world yet
    EXPECT_THAT(ServiceLog::Take(),
        ElementsAre(
            "event \"spend_virtual_currency\" virtual_currency_name=\"Shards\" value=30 item_name=\"Mace\" item_category=\"Weapon\"",
            "resource Sink \"Shards\" 30 \"Weapon\" \"Mace\""));
    StartWorld();
    Frames(1);
    const auto player = Services::Instance->Player;
    // Gold is accepted but touches none of the totals checked below. Shards come twice, hence 20,
    // and Essence once, hence 10.
    for (const char* currency : {"Gold", "Shards", "Shards", "Essence"}) Analytics::OnSpendVirtualCurrency(currency, 10, "Mace", "Weapon");
    EXPECT_EQ(player->TotalShardsSpent, 20);
    EXPECT_EQ(player->TotalEssenceSpent, 10);
    EXPECT_EQ(player->TotalBloodstonesSpent, 0);
}

TEST_F(AnalyticsTests, ALongReasonIsCutBetweenCharacters) {
    std::string umlauts;
    // Each of these takes two bytes in UTF-8, so the text has 101 characters in 202 bytes.
    for (int i = 0; i < 101; ++i) umlauts += "ö";
    Analytics::OnCloudFunctionHardFailure("f", 5, umlauts);
    // Dropping two bytes removes one whole character and leaves 100, which pass uncut. The longer
    // text must end up the same, with no half character at its end.
    Analytics::OnCloudFunctionHardFailure("f", 5, umlauts.substr(2));
    const std::string expected = "event \"CloudFunction_HardFailure\" functionName=\"f\" attempts=5 reason=\"" + umlauts.substr(2) + "\"";
    EXPECT_THAT(ServiceLog::Take(), ElementsAre(expected, expected));
}
