#include "engine/cloud/Cloud.h"
#include "engine/device/CrashReports.h"
#include "engine/object/Application.h"
#include "engine/object/JobPool.h"
#include "engine/object/Scene.h"
#include "engine/store/Files.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/items/PersistentItem.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/WorldTest.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

using Core::SaveManager;
using Engine::Files;
using Engine::MakeShared;
using Engine::Shared;

class SaveTests : public WorldTest {
protected:
    SaveTests() { Engine::CrashReports::Set(nullptr); }
    static SaveManager& Saves() { return *SaveManager::Instance; }
    static Shared<SaveDataDTO> Document(int count) {
        auto document = MakeShared<SaveDataDTO>();
        document->CreateMissingContainers();
        document->guid = Engine::Guid::New().ToText();
        document->saveVersion = Engine::Application::Version();
        document->appsFlyerID = "test";
        document->saveCount = count;
        return document;
    }
    static bool WasReported(const std::string& text) {
        const auto& reports = static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get());
        for (const auto& lines : {reports.Breadcrumbs(), reports.Errors()})
            for (const auto& line : lines)
                if (line.find(text) != std::string::npos) return true;
        return false;
    }
    static int LoadedCount(int slot) {
        const auto document = SaveManager::TryToLoadLocalSaveData(slot);
        return !document ? -1 : document->fatalError ? -2 : document->saveCount;
    }
    void BreakFile(const std::string& path) { Files::Write(path, "abc"); }
};

TEST_F(SaveTests, ANewCharacterStartsSavesAndGoesOn) {
    StartWorld();
    const auto first = Saves().SaveDataDTO;
    ASSERT_TRUE(first);
    EXPECT_EQ(first->inventory->size(), 2u);
    EXPECT_EQ((*first->inventory)[1]->equippedInSlot, ItemSlotType::Body);
    EXPECT_EQ(first->playerPosition, (Engine::Vector2{12, -3}));
    EXPECT_EQ(first->seenRelicShopItems->size(), IAP::IapManager::Instance->IapShopRepository()->RelicShopEntries.size());
    EXPECT_EQ(first->YarnStrings->Get("$playerName"), "Player");
    EXPECT_TRUE(Services::IsStarting);
    Frames(6);
    EXPECT_FALSE(Services::IsStarting);
    SettleWorld();
    EXPECT_TRUE(Saves().SaveData(false, false));
    const double playTime = first->playTime;
    EXPECT_GT(playTime, 2);
    StartWorld();
    const auto again = Saves().SaveDataDTO;
    EXPECT_EQ(again->guid, first->guid);
    EXPECT_DOUBLE_EQ(again->playTime, playTime);
    EXPECT_EQ((*again->inventory)[0]->ItemID, 18);
}

TEST_F(SaveTests, TheDocumentSurvivesWritingAndReading) {
    StartWorld();
    auto& save = *Saves().SaveDataDTO;
    save.dungeonSaveData = MakeShared<DungeonSaveData>();
    save.dungeonSaveData->CurrentRunData = MakeShared<World::Dungeons::DungeonRunData>();
    save.customMapMarker = Engine::Vector2{1, 2.5f};
    (*save.fog)[2] = {{true, false, true}};
    (*save.npcSaveData)[Engine::Guid::New()] = MakeShared<NpcSaveDataDTO>();
    (*save.eventChestsLastOpenedTimesUTC)[Backend::EventID::HalloweenEvent][3] = Engine::DateTime::UtcNow();
    save.dailyStats->SetSkillKills(Skills::SkillID::Smite, 4);
    save.discoveredBelltowerBuffs->clear();
    save.discoveredHandHeldTypes->clear();
    const std::string json = save.GetRawJson();
    const auto read = SaveDataDTO::FromJson(json);
    read->discoveredBelltowerBuffs->clear();
    read->discoveredHandHeldTypes->clear();
    EXPECT_EQ(read->GetRawJson(), json);
}

TEST_F(SaveTests, OldAndForeignDocumentsStillPlay) {
    const char* old =
        R"({"saveVersion":"1.1.100","playerBloodStones":9000,"unknown":{"a":1},"skills":{"Regrowth":2,"LinkHealthPlayer":5,"Unheard":1},)"
        R"("inventory":[{"ItemID":205,"Flags":0},null],"discoveredHandHeldTypes":[1,0,3],"YarnStrings":{"$playerName":"\"\""},"dailyStats":{}})";
    Files::Write(SaveManager::GetLocalSaveSlotPath(2), SaveManager::Encrypt(old));
    const auto document = SaveManager::TryToLoadLocalSaveData(2);
    ASSERT_FALSE(document->fatalError);
    EXPECT_TRUE(WasReported("skills.Unheard"));
    EXPECT_EQ(document->playerBloodStones, 5000);
    EXPECT_EQ(document->skills->Get(Skills::SkillID::LinkHealthPlayer), 2);
    EXPECT_EQ(document->YarnStrings->Get("$playerName"), "Noname");
    EXPECT_EQ(*document->discoveredHandHeldTypes, (std::vector{HandHeldType::Sword, HandHeldType::Spear, HandHeldType::None}));
    EXPECT_TRUE(document->fog && document->storage && document->dailyStats && document->playerLevelUpImprovements);
    EXPECT_FALSE(document->customMapMarker || document->dungeonSaveData);
    EXPECT_FALSE(document->guid.empty());
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(2)->guid, document->guid) << "a new identity is written back at once";
}

TEST_F(SaveTests, VersionsCompareByTheirNumbers) {
    EXPECT_EQ(SaveManager::CompareVersions("1.2", "1.2.0"), -1);
    EXPECT_EQ(SaveManager::CompareVersions("1.10.0", "1.9.9"), 1);
    EXPECT_EQ(SaveManager::CompareVersions("", "0.0.0"), 0);
    EXPECT_THROW(SaveManager::CompareVersions("1.x.3", "1.0.0"), Engine::FormatError);
}

TEST_F(SaveTests, TheBackupTakesOverAndIsNeverReplacedByABrokenFile) {
    const std::string main = SaveManager::GetLocalSaveSlotPath(1), backup = SaveManager::GetLocalBackupSaveSlotPath(1);
    for (int count = 1; count <= 3; ++count) SaveManager::TryToSaveLocalSaveData(Document(count), 1);
    EXPECT_EQ(LoadedCount(1), 3);
    BreakFile(main);
    EXPECT_EQ(LoadedCount(1), 2);
    EXPECT_TRUE(WasReported("Main save data is corrupted!"));
    EXPECT_TRUE(WasReported("length=3, prefix=\"abc\", charCodes=0061 0062 0063"));
    SaveManager::TryToSaveLocalSaveData(Document(4), 1);
    EXPECT_EQ(LoadedCount(1), 4);
    Files::Delete(main);
    EXPECT_EQ(LoadedCount(1), 2) << "the good backup stayed";
    EXPECT_TRUE(SaveManager::HasSaveInLocalSlot(1));
    EXPECT_FALSE(SaveManager::TryToDeleteLocalSaveData(1));
    BreakFile(main);
    BreakFile(backup);
    EXPECT_EQ(LoadedCount(1), -2);
}

TEST_F(SaveTests, AnUnreadableSlotIsNeitherPlayedNorOverwritten) {
    BreakFile(SaveManager::GetLocalSaveSlotPath(1));
    BreakFile(SaveManager::GetLocalBackupSaveSlotPath(1));
    StartWorld();
    Frames(10);
    EXPECT_TRUE(Services::IsStarting);
    const auto notice = UI::GlobalCanvas::Instance->ConfirmPopup();
    ASSERT_TRUE(notice->IsShown());
    EXPECT_NE(notice->Text().find("Fatal data corruption error, please contact support.\n\nPlayerID: "), std::string::npos);
    EXPECT_EQ(Files::ReadAll(SaveManager::GetLocalSaveSlotPath(1)), "abc");
}

TEST_F(SaveTests, AHighestVersionThatIsNoneCountsAsMissing) {
    StartWorld();
    SettleWorld();
    Saves().SetValue(SaveManager::HighestSaveVersionKey, "soon");
    EXPECT_TRUE(Saves().SaveData(false, false));
    std::string version;
    EXPECT_TRUE(Saves().TryGetValue(SaveManager::HighestSaveVersionKey, version));
    EXPECT_EQ(version, Engine::Application::Version());
}

// A phone can die at any moment, also with a broken file already on it.
TEST_F(SaveTests, AKillAtAnyMomentCostsOneSaveAtMost) {
    for (const bool startsBroken : {false, true}) {
        const std::string main = SaveManager::GetLocalSaveSlotPath(3);
        SaveManager::TryToSaveLocalSaveData(Document(1), 3);
        SaveManager::TryToSaveLocalSaveData(Document(2), 3);
        int last = 2;
        for (int round = 0; round < 12; ++round) {
            if (startsBroken) BreakFile(main);
            const int before = LoadedCount(3);
            int channel[2];
            ASSERT_EQ(pipe(channel), 0);
            const pid_t child = fork();
            if (child == 0) {
                for (int count = before + 1;; ++count) {
                    SaveManager::TryToSaveLocalSaveData(Document(count), 3);
                    if (write(channel[1], &count, sizeof count) < 0) _exit(1);
                }
            }
            close(channel[1]);
            usleep(static_cast<useconds_t>(3000 + round * 1709));
            kill(child, SIGKILL);
            waitpid(child, nullptr, 0);
            int finished = before;
            for (int count; read(channel[0], &count, sizeof count) == sizeof count;) finished = count;
            close(channel[0]);
            last = LoadedCount(3);
            ASSERT_GE(last, finished - (startsBroken ? 1 : 0)) << "round " << round;
            ASSERT_LE(last, finished + 1);
        }
    }
}

TEST_F(SaveTests, WhoChoosesTheSlotToContinue) {
    EXPECT_EQ(SaveManager::GetLatestOrFirstUnusedLocalSaveSlot(), 1);
    for (const auto& [slot, time] : {std::pair(4, 50), std::pair(7, 50), std::pair(2, 10)}) {
        const auto document = Document(1);
        document->saveTime = time;
        SaveManager::TryToSaveLocalSaveData(document, slot);
    }
    EXPECT_EQ(SaveManager::GetLatestOrFirstUnusedLocalSaveSlot(), 4);
    EXPECT_EQ(SaveManager::GetFirstUnusedLocalSaveSlot(), 1);
    for (int slot = 1; slot <= 10; ++slot) SaveManager::TryToSaveLocalSaveData(Document(1), slot);
    EXPECT_THROW(SaveManager::GetFirstUnusedLocalSaveSlot(), Engine::InvalidOperationError);
}

TEST_F(SaveTests, SavingObeysItsRules) {
    StartWorld();
    const auto saves = [&](int frames) {
        Frames(frames);
        return Saves().SaveData(false, false);
    };
    EXPECT_FALSE(saves(1));
    while (Services::IsStarting) Frames(1);
    EXPECT_FALSE(saves(120));
    EXPECT_TRUE(saves(1));
    Services::IsQuittingOrPaused = true;
    EXPECT_FALSE(saves(1));
    EXPECT_TRUE(Saves().SaveData(true, false)) << "a forced save asks nobody";
    Services::IsQuittingOrPaused = false;
    const int count = Saves().SaveDataDTO->saveCount;
    for (int i = 0; i < 3; ++i) Saves().AutoSave();
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count);
    Frames(1);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count + 1) << "several wishes of one frame are one save";
    Util::CustomPrefs::SetBool("AutoSave", false);
    Saves().AutoSave();
    Frames(1);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count + 1);
}

// Players have helper threads, most tests don't.
TEST_F(SaveTests, AnAutomaticSaveIsWrittenBesideTheGame) {
    StartWorld();
    SettleWorld();
    ASSERT_TRUE(Saves().SaveData(false, false));
    Engine::JobPool::Start(1);
    const std::shared_ptr<void> threads(nullptr, [](void*) { Engine::JobPool::Stop(); });
    struct Listener : Engine::SharedObject {
        void OnSaved() { ++Count; }
        int Count = 0;
    };
    const auto listener = MakeShared<Listener>();
    Core::Signals::Signals::Get<Core::Signals::OnGameSaved>().AddListener(Engine::Bind<&Listener::OnSaved>(listener.Get()));
    const auto savedCount = [&] { return LoadedCount(*Saves().CurrentSaveSlot); };
    const int before = savedCount();

    Saves().AutoSave();
    Frames(1);
    EXPECT_EQ(savedCount(), before + 1) << "whoever reads waits until it is there";
    EXPECT_EQ(listener->Count, 1);
    EXPECT_EQ(Saves().LastSavedDataDTO()->saveCount, before + 1);
    Saves().AutoSave();
    Frames(1);
    for (int i = 0; i < 1000 && listener->Count < 2; ++i) {
        usleep(1000);
        Frames(1);
    }
    EXPECT_EQ(listener->Count, 2);

    Files::CreateFolder(SaveManager::GetLocalSaveSlotPath(*Saves().CurrentSaveSlot) + "_tmp");  // no file can be written there
    Saves().AutoSave();
    Frames(1);
    EXPECT_EQ(Saves().LastSavedDataDTO()->saveCount, before + 2);
    EXPECT_TRUE(UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown());
    EXPECT_EQ(listener->Count, 2);
}

TEST_F(SaveTests, PreferencesHoldWithoutRoomOnTheDisk) {
    Files::CreateFolder("preferences.json_new");
    Util::CustomPrefs::SetInt("Volume", 3);
    ExpectError("writing the preferences");
    Util::CustomPrefs::Save();
    EXPECT_EQ(Util::CustomPrefs::GetInt("Volume"), 3);
    rmdir(Files::FullPath("preferences.json_new").c_str());
    Util::CustomPrefs::Save();
    EXPECT_NE(Files::ReadAll("preferences.json").find("Volume"), std::string::npos);
}

TEST_F(SaveTests, DialogueVariablesKeepTheirTypes) {
    StartWorld();
    Saves().SetValue("$gold", 5.0f);
    float number = 0;
    std::string text;
    EXPECT_TRUE(Saves().TryGetValue("$gold", number));
    EXPECT_EQ(number, 5);
    EXPECT_THROW(Saves().TryGetValue("$gold", text), Engine::InvalidOperationError);
    EXPECT_FALSE(Saves().TryGetValue("$none", text));
    Saves().DefeatedEnemyForQuest(1001, 1, Character::NpcID::Goblin);
    EXPECT_TRUE(Saves().HasCompletedEnemyKillTarget(1001, Character::NpcID::Goblin, 1));
    EXPECT_FALSE(Saves().HasCompletedEnemyKillTarget(9, Character::NpcID::Goblin, 0));
}

namespace {
class PauseListener : public Engine::SharedObject {
public:
    void OnElapsed(Engine::TimeSpan span) { Seconds.push_back(span.TotalSeconds()); }
    std::vector<double> Seconds;
};
}

TEST_F(SaveTests, DaysAndPausesByTheClock) {
    StartWorld();
    const auto listener = MakeShared<PauseListener>();
    Core::Signals::Signals::Get<Core::Signals::OnElapsedTimeDuringPause>().AddListener(
        Engine::Bind<&PauseListener::OnElapsed>(listener.Get()));
    SettleWorld();
    Engine::Application::SetPaused(true);
    Clock.Advance(90);
    Clock.SetLocalOffsetTicks(3600LL * 10'000'000);  // the clocks change meanwhile
    Engine::Application::SetPaused(false);
    ASSERT_EQ(listener->Seconds.size(), 1u);
    EXPECT_NEAR(listener->Seconds[0], 90, 0.1);
    Saves().SaveDataDTO->dailyStats->SetPvpWins(3);
    Frames(2);
    EXPECT_EQ(Saves().SaveDataDTO->dailyStats->PvpWins(), 3);
    Clock.Advance(86400);
    Frames(2);
    EXPECT_EQ(Saves().SaveDataDTO->dailyStats->PvpWins(), 0);
    EXPECT_EQ(Saves().SaveDataDTO->dailyStats->LastServerVerifiedDayUtcTicks(), 0) << "no server, no verified day";
}

namespace {
class DayListener : public Engine::SharedObject {
public:
    void OnNewDay() { ++Days; }
    int Days = 0;
};
}

// A phone whose clock was set forward gets nothing for it.
TEST_F(SaveTests, TheServerConfirmsEachDay) {
    Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>()->Owner().SurviveSceneLoads();
    StartWorld();
    const auto listener = MakeShared<DayListener>();
    Core::Signals::Signals::Get<Core::Signals::OnNewDay>().AddListener(Engine::Bind<&DayListener::OnNewDay>(listener.Get()));
    SettleWorld();
    auto& save = *Saves().SaveDataDTO;
    (*save.shopBoughtInventories)["VillageShop"] = {3};
    save.dailyStats->SetAdsWatched(2);
    Engine::Cloud::Simulated.ServerAhead = -24 * 3600 * 1000;
    Clock.Advance(86400);
    Frames(10);
    EXPECT_EQ(listener->Days, 0);
    EXPECT_TRUE(WasReported("Server time is not in sync with local time."));
    EXPECT_EQ(save.dailyStats->AdsWatched(), 2);

    Engine::Cloud::Simulated.ServerAhead = 4 * 60 * 1000;
    Seconds(290);
    EXPECT_EQ(listener->Days, 0) << "it is asked again every five minutes";
    Seconds(15);
    EXPECT_EQ(listener->Days, 1);
    EXPECT_EQ(save.dailyStats->AdsWatched(), 0);
    EXPECT_NE(save.dailyStats->LastServerVerifiedDayUtcTicks(), 0);
    EXPECT_TRUE(save.shopBoughtInventories->Get("VillageShop").empty());
}

TEST_F(SaveTests, PairingLocalAndCloudCopies) {
    const auto a1 = Document(1), a2 = Document(2), b = Document(3);
    a2->guid = a1->guid;
    a1->playTime = 5;
    a2->playTime = 9;
    const auto broken = Document(4);
    broken->fatalError = true;
    const auto combined = SaveManager::CombineLocalSaveDataAndCloudSummaries({{1, a1}, {2, nullptr}, {3, a2}, {4, broken}, {5, b}}, {});
    ASSERT_EQ(combined.Entries.size(), 2u);
    EXPECT_EQ(combined.Entries[0].LocalSlot, 3);
    EXPECT_EQ(combined.DuplicateSlots, (std::vector{1}));
}
