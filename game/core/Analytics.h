#pragma once
#include <array>
#include <exception>
#include <string>

namespace Character {
enum class Lineage;
}
namespace QuestSystem {
class Quest;
class QuestPart;
enum class QuestSolutionQuality;
}

namespace Util {

// The game's one way to tell its makers what happened. Events are counted by two services; breadcrumbs and non-fatal reports go
// to the crash reporter.
class Analytics {
public:
    // The steps of a player's first run. Each is reported once per installation; preferences and both services know it by its name.
    enum class StartFunnelEvents {
        SF_StartSceneWaiting = 0,
        SF_StartScenePressedContinue,
        SF_StartSceneNewGame,
        SF_CharacterCreationWaiting,
        SF_CharacterCreationFinished,
        SF_IntroSceneWaiting,
        SF_IntroSceneFinished,
        SF_WorldSceneWaiting,
        SF_WorldSceneMilenaDialogue,
        SF_WorldSceneTalkToLudwig,
        SF_WorldSceneBattleTutorialStarted,
        SF_WorldSceneBattleTutorialFinished,
        SF_WorldSceneTalkToMilena,
        SF_WorldSceneOpenedGate,
        SF_WorldSceneAttackedGhoul,
        SF_WorldSceneKilledGhoul,
        SF_WorldSceneKilled3Ghouls,
        SF_WorldSceneCompletedGhoulQuest,
    };
    static void SendStartFunnelEvent(StartFunnelEvents step);

    // Where the player is.
    static constexpr const char* SectionOther = "other";
    static constexpr const char* SectionOverworld = "overworld";
    static constexpr const char* SectionDungeon = "dungeon";
    static constexpr const char* SectionPvP = "pvp";
    static void SetSection(const std::string& section);

    static void OnTutorialBegin();
    static void OnTutorialComplete();
    static void LineageSelected(::Character::Lineage lineage);
    static void OnLevelUpButtonClicked();
    static void SpendSkillPoint(const std::string& skillName);
    static void OnPlayerLevelUp(int newLevel);

    // The first of them ends the tutorial.
    static constexpr std::array ImportantQuestIds = {1001, 1002, 1007, 1014, 1019, 1024, 1033};
    static bool IsImportantQuest(int questId);
    static void OnQuestStarted(const QuestSystem::Quest& quest);
    static void OnQuestPartStarted(const QuestSystem::Quest& quest, const QuestSystem::QuestPart& part);
    static void OnQuestPartCompleted(
        const QuestSystem::Quest& quest, const QuestSystem::QuestPart* part, QuestSystem::QuestSolutionQuality quality);
    static void OnQuestCompleted(const QuestSystem::Quest& quest, QuestSystem::QuestSolutionQuality quality);
    static void OnImportantQuestCompleted(const QuestSystem::Quest& quest);

    static void OnBattleStarted(bool isPvP, const std::string& enemyType, int playerLevel);
    static void OnBattleCompleted(bool isPvP, const std::string& enemyType, int playerLevel, bool isVictory, float battleDuration);

    // Currencies are "Gold", "Shards", "Bloodstones" and "Essence"; what the player spends of the last three counts for life.
    static void OnEarnVirtualCurrency(const std::string& currencyName, int amount, const std::string& source);
    static void OnSpendVirtualCurrency(
        const std::string& currencyName, int amount, const std::string& itemName, const std::string& itemCategory);
    static void WatchedAd(const std::string& placementId);
    static void RateGameEvent1Reply(bool reply);

    // How each call of the backend ended.
    static void OnCloudFunctionUnreachable(const std::string& functionName);
    static void OnCloudFunctionSuccess(const std::string& functionName, int attempts);
    static void OnCloudFunctionHardFailure(const std::string& functionName, int attempts, const std::string& reason);
    static void OnCloudFunctionSoftFailure(const std::string& functionName);

    static void LogToCrashlytics(const std::string& message);
    static void LogWarningToCrashlytics(const std::string& message);
    static void LogErrorToCrashlytics(const std::string& message);
    // A non-fatal report. The text form may be called from any thread.
    static void LogExceptionToCrashlytics(const std::exception& error);
    static void LogExceptionToCrashlytics(const std::string& message);
    // For a catch block: reports whatever was caught.
    static void LogCurrentExceptionToCrashlytics();

    // Keys that every report carries: the open scenes, the state of the advertisements.
    static void UpdateCurrentScenesCrashlyticsKey();
    static void UpdateAdStateCrashlyticsKey(const std::string& adState);

    // For development only; they write nothing anywhere.
    static void Log(const std::string&) {}
    static void LogWarning(const std::string&) {}
    static void LogError(const std::string&) {}
    static void LogException(const std::exception&) {}
};

}
