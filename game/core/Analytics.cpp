/*
 * Turns what happens in the game into messages for the event analytics, the progression analytics
 * and the crash reporter. Most handlers send the same facts to both analytics services and many
 * leave a breadcrumb as well. Some handlers trigger others: quest and battle results move the
 * start funnel on, and a completed quest can end the tutorial or count as important. The class
 * itself holds no state; what lasts are the funnel's flags in the preferences and the spending
 * totals on the player.
 */
#include "game/core/Analytics.h"

#include "engine/device/CrashReports.h"
#include "engine/device/EventAnalytics.h"
#include "engine/device/ProgressionAnalytics.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/Lineage.h"
#include "game/character/Player.h"
#include "game/core/AppsFlyerManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestSolutionQuality.h"

#include <algorithm>
#include <cmath>

REFLECT_ENUM(Util::Analytics::StartFunnelEvents, SF_StartSceneWaiting, SF_StartScenePressedContinue, SF_StartSceneNewGame,
    SF_CharacterCreationWaiting, SF_CharacterCreationFinished, SF_IntroSceneWaiting, SF_IntroSceneFinished, SF_WorldSceneWaiting,
    SF_WorldSceneMilenaDialogue, SF_WorldSceneTalkToLudwig, SF_WorldSceneBattleTutorialStarted, SF_WorldSceneBattleTutorialFinished,
    SF_WorldSceneTalkToMilena, SF_WorldSceneOpenedGate, SF_WorldSceneAttackedGhoul, SF_WorldSceneKilledGhoul, SF_WorldSceneKilled3Ghouls,
    SF_WorldSceneCompletedGhoulQuest)

namespace Util {

using Engine::CrashReports;
using Engine::EnumName;
using Engine::Format;
using Engine::ProgressionAnalytics;
using enum Analytics::StartFunnelEvents;

// Compared with the enemy type of PvE battles to find the funnel's steps. A type spelled
// differently is still reported as a battle, but moves no step.
static constexpr const char* GhoulType = "LesserGhoul";
static constexpr const char* TutorialEnemyType = "Ludwig";

// --- events ---

static void SendEvent(const std::string& name, const std::vector<Engine::AnalyticsParameter>& parameters = {}) {
    Engine::EventAnalytics::Get().Send(name, parameters);
}
static void SendDesign(const std::string& identifier) { ProgressionAnalytics::Get().SendDesign(identifier); }
static std::string Text(bool value) { return Engine::ToText(value); }

void Analytics::SendStartFunnelEvent(StartFunnelEvents step) {
    // The name is also the key in the preferences, so a renamed step would be reported again by
    // players who have already passed it.
    const std::string name = EnumName(step);
    // Handlers may report a step as often as it happens; repeats end here.
    if (CustomPrefs::GetBool(name)) return;
    SendEvent(name);
    SendDesign(name);
    LogToCrashlytics("Start Funnel Event: " + name);
    // Set after the sending, so that a step interrupted in between is sent again later rather than
    // lost.
    CustomPrefs::SetBool(name, true);
}

void Analytics::SetSection(const std::string& section) {
    // Without an initialized backend the screen view is dropped, not kept for later. The design
    // event below goes out either way.
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    if (backend && backend->Initialized()) SendEvent("screen_view", {{"screen_name", section}});
    SendDesign("Section:" + section);
}

void Analytics::OnTutorialBegin() {
    SendEvent("tutorial_begin");
    SendDesign("Tutorial:Begin");
    LogToCrashlytics("Tutorial Begin - Character Creation");
}

void Analytics::OnTutorialComplete() {
    SendEvent("tutorial_complete");
    SendDesign("Tutorial:Complete");
    // The attribution service hears of this only if its manager exists; the other reports don't
    // depend on it.
    if (AppsFlyerManager::Instance) AppsFlyerManager::Instance->sentTutorialCompleteEvent();
    LogToCrashlytics("Tutorial Complete - First Quest Finished");
}

void Analytics::LineageSelected(::Character::Lineage lineage) {
    SendEvent("Lineage_Selected", {{"lineage", EnumName(lineage)}});
    SendDesign("Lineage_Selected:" + EnumName(lineage));
}

void Analytics::OnLevelUpButtonClicked() {
    SendEvent("LevelUpButton_Clicked");
    SendDesign("LevelUpButton_Clicked");
}

void Analytics::SpendSkillPoint(const std::string& skillName) {
    SendEvent("SpendSkillPoint", {{"skillName", skillName}});
    SendDesign("SpendSkillPoint:" + skillName);
}

void Analytics::OnPlayerLevelUp(int newLevel) {
    // The level is named by the step just finished: a newLevel of 5 is sent as Level_4_to_5.
    ProgressionAnalytics::Get().SendProgression(
        ProgressionAnalytics::Status::Complete, {"PlayerLevel", Format("Level_{0}_to_{1}", newLevel - 1, newLevel)});
    SendEvent("level_up", {{"newLevel", newLevel}});
    LogToCrashlytics(Format("Player Level Up newLevel:{0}", newLevel));
}

// --- quests ---

bool Analytics::IsImportantQuest(int questId) { return std::ranges::find(ImportantQuestIds, questId) != ImportantQuestIds.end(); }

void Analytics::OnQuestStarted(const QuestSystem::Quest& quest) {
    const std::string type = EnumName(quest.questType);
    SendEvent("OnQuestStarted", {{"questType", type}, {"questId", quest.id}});
    // The same facts again with the id as text: quest 1001 goes out as a number above and as
    // "1001" here. The part and completion events are doubled in the same way.
    SendEvent("OnQuestStartedTest", {{"questType", type}, {"questIdStr", Format("{0}", quest.id)}});
    SendDesign(Format("Quest_Started:{0}:{1}", type, quest.id));
    LogToCrashlytics(Format("Quest Started questId:{0}", quest.id));
}

void Analytics::OnQuestPartStarted(const QuestSystem::Quest& quest, const QuestSystem::QuestPart& part) {
    const std::string type = EnumName(quest.questType);
    SendEvent("level_start", {{"questType", type}, {"questId", quest.id}, {"questPartId", part.id}});
    SendEvent("OnQuestPartStartedTest",
        {{"questType", type}, {"questIdStr", Format("{0}", quest.id)}, {"questPartIdStr", Format("{0}", part.id)}});
    // For part 2 of quest 1001 the first level ends in _1001 and the second is Part_2. The third
    // is a fixed word here, while completion puts the quality of the solution there.
    ProgressionAnalytics::Get().SendProgression(
        ProgressionAnalytics::Status::Start, {Format("Quest{0}_{1}", type, quest.id), Format("Part_{0}", part.id), "QuestProgress"});
    LogToCrashlytics(Format("QuestPart Started questId:{0} questPartId:{1}", quest.id, part.id));
}

void Analytics::OnQuestPartCompleted(
    const QuestSystem::Quest& quest, const QuestSystem::QuestPart* part, QuestSystem::QuestSolutionQuality quality) {
    const std::string type = EnumName(quest.questType), qualityName = EnumName(quality);
    // A quest may complete without a part. The id is then -1, so the events still go out, with
    // Part_-1 as the progression level.
    const int partId = part ? part->id : -1;
    SendEvent("level_end", {{"questType", type}, {"questId", quest.id}, {"questPartId", partId}, {"questSolutionQuality", qualityName}});
    SendEvent("OnQuestPartCompletedTest",
        {{"questType", type}, {"questIdStr", Format("{0}", quest.id)}, {"questPartIdStr", Format("{0}", partId)},
            {"questSolutionQuality", qualityName}});
    ProgressionAnalytics::Get().SendProgression(ProgressionAnalytics::Status::Complete,
        {Format("Quest{0}_{1}", type, quest.id), Format("Part_{0}", partId), "Quality_" + qualityName});
    LogToCrashlytics(Format("QuestPart Completed questId:{0} questPartId:{1}", quest.id, partId));
    // The funnel relies on the part ids of this one quest: part 1 stands for the three killed
    // ghouls, part 2 for the end of the quest. If the parts are renumbered, these numbers must
    // follow.
    if (quest.id == KnownQuests::WhatMends && partId == 1) SendStartFunnelEvent(SF_WorldSceneKilled3Ghouls);
    if (quest.id == KnownQuests::WhatMends && partId == 2) SendStartFunnelEvent(SF_WorldSceneCompletedGhoulQuest);
}

void Analytics::OnQuestCompleted(const QuestSystem::Quest& quest, QuestSystem::QuestSolutionQuality quality) {
    const std::string type = EnumName(quest.questType), qualityName = EnumName(quality);
    SendEvent("OnQuestCompleted", {{"questType", type}, {"questId", quest.id}, {"questSolutionQuality", qualityName}});
    SendEvent(
        "OnQuestCompletedTest", {{"questType", type}, {"questIdStr", Format("{0}", quest.id)}, {"questSolutionQuality", qualityName}});
    SendDesign(Format("Quest_Completed:{0}:{1}", type, quest.id));
    LogToCrashlytics(Format("Quest Completed questId:{0} Quality:{1}", quest.id, qualityName));
    // The two tests are independent, so one quest can both end the tutorial and be sent as
    // important.
    if (quest.id == KnownQuests::LightInTheWindow) OnTutorialComplete();
    if (IsImportantQuest(quest.id)) OnImportantQuestCompleted(quest);
}

void Analytics::OnImportantQuestCompleted(const QuestSystem::Quest& quest) {
    // Type and id are part of the event's name, so each important quest becomes an event of its
    // own, for example one that ends in _1001.
    const std::string name = Format("QC_{0}_{1}", EnumName(quest.questType), quest.id);
    SendEvent(name);
    SendDesign(name);
}

// --- battles ---

static std::vector<std::string> BattleLevels(bool isPvP, const std::string& enemyType, int playerLevel) {
    // Shared by start and end, so that both name a battle alike. A PvE battle against a
    // LesserGhoul at level 3 gives PvEBattle, LesserGhoul, PlayerLevel_3.
    return {isPvP ? "PvPBattle" : "PvEBattle", enemyType, Format("PlayerLevel_{0}", playerLevel)};
}

void Analytics::OnBattleStarted(bool isPvP, const std::string& enemyType, int playerLevel) {
    ProgressionAnalytics::Get().SendProgression(ProgressionAnalytics::Status::Start, BattleLevels(isPvP, enemyType, playerLevel));
    SendEvent("Battle_Started", {{"isPvP", Text(isPvP)}, {"enemyType", enemyType}, {"playerLevel", playerLevel}});
    LogToCrashlytics(Format("Battle Started isPvP:{0} enemyType:{1} playerLevel:{2}", isPvP, enemyType, playerLevel));
    // The start of the battle already counts as the attack, whatever its outcome. The kill is a
    // separate step, sent on completion.
    if (!isPvP && enemyType == GhoulType) SendStartFunnelEvent(SF_WorldSceneAttackedGhoul);
}

void Analytics::OnBattleCompleted(bool isPvP, const std::string& enemyType, int playerLevel, bool isVictory, float battleDuration) {
    using enum ProgressionAnalytics::Status;
    // The score is a whole number: 12.5 is sent as 12 and 13.5 as 14, while the event below keeps
    // the fraction.
    const int score = static_cast<int>(std::lrint(battleDuration));  // a half goes to the even neighbour
    ProgressionAnalytics::Get().SendProgression(isVictory ? Complete : Fail, BattleLevels(isPvP, enemyType, playerLevel), score);
    SendEvent("Battle_Completed",
        {{"isPvP", Text(isPvP)}, {"enemyType", enemyType}, {"playerLevel", playerLevel}, {"isVictory", Text(isVictory)},
            {"battleDuration", battleDuration}});
    LogToCrashlytics(Format("Battle Completed isPvP:{0} enemyType:{1} playerLevel:{2} isVictory:{3} duration:{4}s", isPvP, enemyType,
        playerLevel, isVictory, battleDuration));
    // Only a won PvE battle moves the funnel on. A defeat leaves the step open for a later
    // victory.
    if (isPvP || !isVictory) return;
    if (enemyType == GhoulType) SendStartFunnelEvent(SF_WorldSceneKilledGhoul);
    if (enemyType == TutorialEnemyType) SendStartFunnelEvent(SF_WorldSceneBattleTutorialFinished);
}

// --- what the player gains, spends and says ---

void Analytics::OnEarnVirtualCurrency(const std::string& currencyName, int amount, const std::string& source) {
    SendEvent("earn_virtual_currency", {{"virtual_currency_name", currencyName}, {"value", amount}, {"source", source}});
    // Spending passes category and item in the last two places. Here the source takes the place of
    // the category, and the item stays empty.
    ProgressionAnalytics::Get().SendResource(ProgressionAnalytics::Flow::Source, currencyName, amount, source, "");
}

void Analytics::OnSpendVirtualCurrency(
    const std::string& currencyName, int amount, const std::string& itemName, const std::string& itemCategory) {
    SendEvent("spend_virtual_currency",
        {{"virtual_currency_name", currencyName}, {"value", amount}, {"item_name", itemName}, {"item_category", itemCategory}});
    ProgressionAnalytics::Get().SendResource(ProgressionAnalytics::Flow::Sink, currencyName, amount, itemCategory, itemName);
    const auto player = ::Services::Instance ? ::Services::Instance->Player : nullptr;
    // Both services have been told by now, so without a player only the lifetime totals are left
    // out.
    if (!player) return;
    // The names are matched exactly: a currency in another spelling is reported above but added to
    // no total.
    if (currencyName == "Shards") player->TotalShardsSpent += amount;
    else if (currencyName == "Bloodstones") player->TotalBloodstonesSpent += amount;
    else if (currencyName == "Essence") player->TotalEssenceSpent += amount;
}

void Analytics::WatchedAd(const std::string& placementId) {
    SendEvent("ad_impression", {{"placementId", placementId}});
    SendDesign("Ad_Watched_Rewarded:" + placementId);
    LogToCrashlytics("Ad Watched placementId:" + placementId);
}

void Analytics::RateGameEvent1Reply(bool reply) {
    SendEvent("RateGameEvent1_Reply", {{"reply", Text(reply)}});
    SendDesign("RateGameEvent1_Reply:" + Text(reply));
}

// --- calls of the backend ---

void Analytics::OnCloudFunctionUnreachable(const std::string& functionName) {
    // The results of backend calls go to the event analytics alone, without a design event or
    // breadcrumb.
    SendEvent("CloudFunction_Unreachable", {{"functionName", functionName}});
}

void Analytics::OnCloudFunctionSuccess(const std::string& functionName, int attempts) {
    SendEvent("CloudFunction_Success", {{"functionName", functionName}, {"attempts", attempts}});
}

// The service takes texts of up to 100 characters.
static std::string CutReason(const std::string& reason) {
    // Counts the characters of UTF-8 text, not its bytes: a byte of the form 10xxxxxx continues a
    // character and isn't counted. The loop stops at the first byte of character 101, so no
    // character is split. A text of 120 two-byte letters is cut to 200 bytes, while one of exactly
    // 100 characters runs to the end and stays whole.
    std::size_t end = 0, characters = 0;
    for (; end < reason.size(); ++end)
        if ((reason[end] & 0xC0) != 0x80 && ++characters > 100) break;
    return reason.substr(0, end);
}

void Analytics::OnCloudFunctionHardFailure(const std::string& functionName, int attempts, const std::string& reason) {
    SendEvent("CloudFunction_HardFailure", {{"functionName", functionName}, {"attempts", attempts}, {"reason", CutReason(reason)}});
}

void Analytics::OnCloudFunctionSoftFailure(const std::string& functionName) {
    SendEvent("CloudFunction_SoftFailure", {{"functionName", functionName}});
}

// --- crash reports ---

void Analytics::LogToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Log) " + message); }
void Analytics::LogWarningToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Warning) " + message); }
// Only the prefix tells the three kinds of message apart. Even an error is a mere breadcrumb here;
// a report of its own needs one of the exception methods below.
void Analytics::LogErrorToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Error) " + message); }
void Analytics::LogExceptionToCrashlytics(const std::exception& error) { CrashReports::Get().NonFatal(Engine::Describe(error)); }
void Analytics::LogExceptionToCrashlytics(const std::string& message) { CrashReports::Get().NonFatal("Exception: " + message); }

void Analytics::LogCurrentExceptionToCrashlytics() {
    try {
        // Throws the exception being handled once more, so that the handlers below can tell its
        // type. With no exception being handled, a bare throw ends the program.
        throw;
    } catch (const std::exception& error) {
        LogExceptionToCrashlytics(error);
    } catch (...) {
        // Something thrown that is no std::exception has no description to ask for, so a fixed
        // text is reported.
        LogExceptionToCrashlytics("unknown error");
    }
}

// Writes the open scenes as a text such as "[BootScene] [StartScene, active]". It is a snapshot,
// so it has to be called again after each change of scenes, as Bootstrap's handlers do.
void Analytics::UpdateCurrentScenesCrashlyticsKey() {
    std::string text;
    for (const auto& scene : Engine::Scene::Open())
        text += (text.empty() ? "[" : " [") + scene->Name() + (scene.get() == &Engine::Scene::Active() ? ", active]" : "]");
    CrashReports::Get().SetKey("Current Scenes", text);
}

void Analytics::UpdateAdStateCrashlyticsKey(const std::string& adState) { CrashReports::Get().SetKey("Ad State", adState); }

}
