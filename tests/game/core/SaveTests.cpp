/*
 * Tests the save system from the single file up to a whole world that is left and entered again.
 * SaveManager keeps the current document in memory and writes it, encrypted, to a numbered slot
 * with a backup beside it. Some tests call its static load and save functions on hand-made
 * documents, others start a world and save through the instance. Around this they check when
 * saving is allowed, what happens to broken files or a killed process, and how days and pauses are
 * counted from the clock.
 */
#include "engine/cloud/Cloud.h"
#include "engine/device/CrashReports.h"
#include "engine/object/Application.h"
#include "engine/object/JobPool.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "engine/store/Files.h"
#include "engine/store/Value.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/characters/Enemy.h"
#include "game/world/map/MapManager.h"
#include "game/world/objects/Chest.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

using Core::SaveManager;
using Engine::Files;
using Engine::MakeShared;
using Engine::Shared;

class SaveTests : public WorldTest {
protected:
    // WasReported reads the reports as LocalCrashReports, so each test begins with the ones that
    // are in use when none are set.
    SaveTests() { Engine::CrashReports::Set(nullptr); }
    static SaveManager& Saves() { return *SaveManager::Instance; }
    // Gives each document an identity of its own, so two of them are the same character only if a
    // test copies the guid. The count serves as a label that tells which save was read back.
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
        // The cast is unchecked and holds only as long as no other kind of reports has been set.
        const auto& reports = static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get());
        for (const auto& lines : {reports.Breadcrumbs(), reports.Errors()})
            for (const auto& line : lines)
                if (line.find(text) != std::string::npos) return true;
        return false;
    }
    static int LoadedCount(int slot) {
        // Folds the three outcomes into one number: -1 for no document, -2 for one that can't be
        // read, otherwise its saveCount.
        const auto document = SaveManager::TryToLoadLocalSaveData(slot);
        return !document ? -1 : document->fatalError ? -2 : document->saveCount;
    }
    // Three plain letters can't be decrypted. They also turn up in the report about the broken
    // file.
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
    // An unforced save is refused for a while after the start, hence SettleWorld before it.
    EXPECT_TRUE(Saves().SaveData(false, false));
    const double playTime = first->playTime;
    EXPECT_GT(playTime, 2);
    // Starting again reads the slot just written: the same guid shows that no second character was
    // made.
    StartWorld();
    const auto again = Saves().SaveDataDTO;
    EXPECT_EQ(again->guid, first->guid);
    EXPECT_DOUBLE_EQ(again->playTime, playTime);
    EXPECT_EQ((*again->inventory)[0]->ItemID, 18);
}

TEST_F(SaveTests, TheDocumentSurvivesWritingAndReading) {
    StartWorld();
    auto& save = *Saves().SaveDataDTO;
    // Fills parts that a new character lacks, along with maps keyed by guid, event and number, so
    // that the round trip covers them too.
    save.dungeonSaveData = MakeShared<DungeonSaveData>();
    save.dungeonSaveData->CurrentRunData = MakeShared<World::Dungeons::DungeonRunData>();
    save.customMapMarker = Engine::Vector2{1, 2.5f};
    (*save.fog)[2] = {{true, false, true}};
    (*save.npcSaveData)[Engine::Guid::New()] = MakeShared<NpcSaveDataDTO>();
    (*save.eventChestsLastOpenedTimesUTC)[Backend::EventID::HalloweenEvent][3] = Engine::DateTime::UtcNow();
    save.dailyStats->SetSkillKills(Skills::SkillID::Smite, 4);
    // Both lists are emptied here and again after reading, so they take no part in the comparison.
    save.discoveredBelltowerBuffs->clear();
    save.discoveredHandHeldTypes->clear();
    const std::string json = save.GetRawJson();
    const auto read = SaveDataDTO::FromJson(json);
    read->discoveredBelltowerBuffs->clear();
    read->discoveredHandHeldTypes->clear();
    // Comparing the text covers every field that is written, without naming them one by one.
    EXPECT_EQ(read->GetRawJson(), json);
}

TEST_F(SaveTests, OldAndForeignDocumentsStillPlay) {
    // An old document with values out of range, an unknown skill, a null item, an empty name in
    // quotes and no guid. Loading must mend it rather than reject it.
    const char* old =
        R"({"saveVersion":"1.1.100","playerBloodStones":9000,"unknown":{"a":1},"skills":{"Regrowth":2,"LinkHealthPlayer":5,"Unheard":1},)"
        R"("inventory":[{"ItemID":205,"Flags":0},null],"discoveredHandHeldTypes":[1,0,3],"YarnStrings":{"$playerName":"\"\""},"dailyStats":{}})";
    // Loading decrypts, so a text written by hand has to be encrypted first.
    Files::Write(SaveManager::GetLocalSaveSlotPath(2), SaveManager::Encrypt(old));
    const auto document = SaveManager::TryToLoadLocalSaveData(2);
    ASSERT_FALSE(document->fatalError);
    EXPECT_TRUE(WasReported("skills.Unheard"));
    // Too high values are cut to their limits: 9000 stones to 5000, and below it skill level 5 to
    // 2.
    EXPECT_EQ(document->playerBloodStones, 5000);
    EXPECT_EQ(document->skills->Get(Skills::SkillID::LinkHealthPlayer), 2);
    EXPECT_EQ(document->YarnStrings->Get("$playerName"), "Noname");
    EXPECT_EQ(*document->discoveredHandHeldTypes, (std::vector{HandHeldType::Sword, HandHeldType::Spear, HandHeldType::None}));
    EXPECT_TRUE(document->fog && document->storage && document->dailyStats && document->playerLevelUpImprovements);
    // These two may be absent, and unlike the containers above they are not made up on loading.
    EXPECT_FALSE(document->customMapMarker || document->dungeonSaveData);
    EXPECT_FALSE(document->guid.empty());
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(2)->guid, document->guid) << "a new identity is written back at once";
}

TEST_F(SaveTests, VersionsCompareByTheirNumbers) {
    // A missing part ranks below a zero, yet an empty text equals 0.0.0. Parts compare as numbers,
    // so 10 is above 9, and a part that is no number throws.
    EXPECT_EQ(SaveManager::CompareVersions("1.2", "1.2.0"), -1);
    EXPECT_EQ(SaveManager::CompareVersions("1.10.0", "1.9.9"), 1);
    EXPECT_EQ(SaveManager::CompareVersions("", "0.0.0"), 0);
    EXPECT_THROW(SaveManager::CompareVersions("1.x.3", "1.0.0"), Engine::FormatError);
}

TEST_F(SaveTests, TheBackupTakesOverAndIsNeverReplacedByABrokenFile) {
    const std::string main = SaveManager::GetLocalSaveSlotPath(1), backup = SaveManager::GetLocalBackupSaveSlotPath(1);
    // Each save moves the previous file to the backup. After three of them the main file holds 3
    // and the backup 2.
    for (int count = 1; count <= 3; ++count) SaveManager::TryToSaveLocalSaveData(Document(count), 1);
    EXPECT_EQ(LoadedCount(1), 3);
    BreakFile(main);
    EXPECT_EQ(LoadedCount(1), 2);
    EXPECT_TRUE(WasReported("Main save data is corrupted!"));
    // The report describes the content by its length, its beginning and the hexadecimal codes of
    // its characters, here those of a, b and c.
    EXPECT_TRUE(WasReported("length=3, prefix=\"abc\", charCodes=0061 0062 0063"));
    // The main file is broken at this moment and must not be moved over the backup, which
    // therefore still holds 2.
    SaveManager::TryToSaveLocalSaveData(Document(4), 1);
    EXPECT_EQ(LoadedCount(1), 4);
    Files::Delete(main);
    EXPECT_EQ(LoadedCount(1), 2) << "the good backup stayed";
    // The backup alone makes the slot count as used, while deleting reports false because the main
    // file is gone.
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
    // The start never finishes, so no unforced save can replace the broken file.
    EXPECT_TRUE(Services::IsStarting);
    const auto notice = UI::GlobalCanvas::Instance->ConfirmPopup();
    ASSERT_TRUE(notice->IsShown());
    EXPECT_NE(notice->Text().find("Fatal data corruption error, please contact support.\n\nPlayerID: "), std::string::npos);
    EXPECT_EQ(Files::ReadAll(SaveManager::GetLocalSaveSlotPath(1)), "abc");
}

TEST_F(SaveTests, AHighestVersionThatIsNoneCountsAsMissing) {
    StartWorld();
    SettleWorld();
    // A text that can't be read as a version must not stop the save. It is replaced by the version
    // now running.
    Saves().SetValue(SaveManager::HighestSaveVersionKey, "soon");
    EXPECT_TRUE(Saves().SaveData(false, false));
    std::string version;
    EXPECT_TRUE(Saves().TryGetValue(SaveManager::HighestSaveVersionKey, version));
    EXPECT_EQ(version, Engine::Application::Version());
}

// A phone can die at any moment, also with a broken file already on it.
TEST_F(SaveTests, AKillAtAnyMomentCostsOneSaveAtMost) {
    // Runs everything twice: once with a sound main file and once with one that is broken anew
    // before each round.
    for (const bool startsBroken : {false, true}) {
        const std::string main = SaveManager::GetLocalSaveSlotPath(3);
        // Two saves, so that the main file and the backup both exist before the first kill.
        SaveManager::TryToSaveLocalSaveData(Document(1), 3);
        SaveManager::TryToSaveLocalSaveData(Document(2), 3);
        int last = 2;
        for (int round = 0; round < 12; ++round) {
            if (startsBroken) BreakFile(main);
            // With a broken main file this is the count of the backup.
            const int before = LoadedCount(3);
            int channel[2];
            ASSERT_EQ(pipe(channel), 0);
            const pid_t child = fork();
            // The child never leaves this loop. If it returned, it would go on running the tests
            // as a second process, and _exit also skips the cleanup that belongs to the parent.
            if (child == 0) {
                for (int count = before + 1;; ++count) {
                    SaveManager::TryToSaveLocalSaveData(Document(count), 3);
                    // Sent after the save has returned, so each number in the pipe stands for a
                    // finished save.
                    if (write(channel[1], &count, sizeof count) < 0) _exit(1);
                }
            }
            // The parent has to give up its own writing end, or the read below would wait forever
            // once the child is dead.
            close(channel[1]);
            // The kill comes later in each round, from 3 ms in the first to 21.8 ms in the last,
            // so it strikes at different points of a save.
            usleep(static_cast<useconds_t>(3000 + round * 1709));
            kill(child, SIGKILL);
            // Collects the dead child and makes sure that it writes nothing more while the files
            // are checked.
            waitpid(child, nullptr, 0);
            // Stays so if the child was killed before its first save was done.
            int finished = before;
            for (int count; read(channel[0], &count, sizeof count) == sizeof count;) finished = count;
            close(channel[0]);
            last = LoadedCount(3);
            // If 9 was the last finished save, 9 or 10 may be found: 10 when the kill fell between
            // the save and its message. After a broken start 8 is accepted too.
            ASSERT_GE(last, finished - (startsBroken ? 1 : 0)) << "round " << round;
            ASSERT_LE(last, finished + 1);
        }
    }
}

TEST_F(SaveTests, WhoChoosesTheSlotToContinue) {
    EXPECT_EQ(SaveManager::GetLatestOrFirstUnusedLocalSaveSlot(), 1);
    // Slots 4 and 7 share the latest time, and the lower number wins. Slot 2 is older and loses
    // although it comes first.
    for (const auto& [slot, time] : {std::pair(4, 50), std::pair(7, 50), std::pair(2, 10)}) {
        const auto document = Document(1);
        document->saveTime = time;
        SaveManager::TryToSaveLocalSaveData(document, slot);
    }
    EXPECT_EQ(SaveManager::GetLatestOrFirstUnusedLocalSaveSlot(), 4);
    EXPECT_EQ(SaveManager::GetFirstUnusedLocalSaveSlot(), 1);
    // Fills all ten slots, after which asking for a free one throws.
    for (int slot = 1; slot <= 10; ++slot) SaveManager::TryToSaveLocalSaveData(Document(1), slot);
    EXPECT_THROW(SaveManager::GetFirstUnusedLocalSaveSlot(), Engine::InvalidOperationError);
}

TEST_F(SaveTests, SavingObeysItsRules) {
    StartWorld();
    // Lets frames pass and then tries an unforced save, whose result tells whether saving was
    // allowed at that moment.
    const auto saves = [&](int frames) {
        Frames(frames);
        return Saves().SaveData(false, false);
    };
    EXPECT_FALSE(saves(1));
    while (Services::IsStarting) Frames(1);
    // Saving stays closed for 120 frames after the start has ended, and the next frame opens it.
    EXPECT_FALSE(saves(120));
    EXPECT_TRUE(saves(1));
    Services::IsQuittingOrPaused = true;
    EXPECT_FALSE(saves(1));
    EXPECT_TRUE(Saves().SaveData(true, false)) << "a forced save asks nobody";
    Services::IsQuittingOrPaused = false;
    const int count = Saves().SaveDataDTO->saveCount;
    // AutoSave only notes the wish. The save itself happens in the next frame, so the count hasn't
    // moved yet.
    for (int i = 0; i < 3; ++i) Saves().AutoSave();
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count);
    Frames(1);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count + 1) << "several wishes of one frame are one save";
    // With the setting off the wish is dropped, and the count stays where it was.
    Util::CustomPrefs::SetBool("AutoSave", false);
    Saves().AutoSave();
    Frames(1);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count + 1);
}

// Such as the pay of a task that was done yesterday without a connection.
TEST_F(SaveTests, AGiftThatComesWhileTheWorldOpensIsSavedAsSoonAsItMayBe) {
    StartWorld();
    while (Services::IsStarting) Frames(1);
    const int count = Saves().SaveDataDTO->saveCount;
    // The wish falls into the time in which saving is closed, and it is kept rather than lost.
    // After 100 frames the 120 are not over, after 200 they are.
    Saves().AutoSaveSoon();
    Frames(100);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count);
    Frames(100);
    EXPECT_EQ(Saves().SaveDataDTO->saveCount, count + 1);
}

// Players have helper threads, most tests don't.
TEST_F(SaveTests, AnAutomaticSaveIsWrittenBesideTheGame) {
    StartWorld();
    SettleWorld();
    ASSERT_TRUE(Saves().SaveData(false, false));
    // With a helper thread running, an automatic save is written there and not within the frame.
    Engine::JobPool::Start(1);
    // Holds no object. Its deleter stops the thread when the test ends, also when an ASSERT leaves
    // it early.
    const std::shared_ptr<void> threads(nullptr, [](void*) { Engine::JobPool::Stop(); });
    struct Listener : Engine::SharedObject {
        void OnSaved() { ++Count; }
        int Count = 0;
    };
    const auto listener = MakeShared<Listener>();
    Core::Signals::Signals::Get<Core::Signals::OnGameSaved>().AddListener(Engine::Bind<&Listener::OnSaved>(listener.Get()));
    // Reads the file itself, not the document in memory.
    const auto savedCount = [&] { return LoadedCount(*Saves().CurrentSaveSlot); };
    const int before = savedCount();

    Saves().AutoSave();
    Frames(1);
    EXPECT_EQ(savedCount(), before + 1) << "whoever reads waits until it is there";
    // The read above has waited for the writing to end, so the signal has gone out by now.
    EXPECT_EQ(listener->Count, 1);
    EXPECT_EQ(Saves().LastSavedDataDTO()->saveCount, before + 1);
    Saves().AutoSave();
    Frames(1);
    // Nothing is read this time, so the signal must come from the frames alone. The loop gives the
    // thread up to 1000 steps of a millisecond each and stops as soon as it has arrived.
    for (int i = 0; i < 1000 && listener->Count < 2; ++i) {
        usleep(1000);
        Frames(1);
    }
    EXPECT_EQ(listener->Count, 2);

    // A folder under the temporary name makes the next write fail.
    Files::CreateFolder(SaveManager::GetLocalSaveSlotPath(*Saves().CurrentSaveSlot) + "_tmp");  // no file can be written there
    Saves().AutoSave();
    Frames(1);
    // The failed save leaves the last saved document as it was, shows a notice and sends no
    // signal.
    EXPECT_EQ(Saves().LastSavedDataDTO()->saveCount, before + 2);
    EXPECT_TRUE(UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown());
    EXPECT_EQ(listener->Count, 2);
}

TEST_F(SaveTests, PreferencesHoldWithoutRoomOnTheDisk) {
    // The preferences are first written under this name, so a folder there makes saving fail.
    Files::CreateFolder("preferences.json_new");
    Util::CustomPrefs::SetInt("Volume", 3);
    // Announces the error before it happens, as the save is meant to log one here.
    ExpectError("writing the preferences");
    Util::CustomPrefs::Save();
    EXPECT_EQ(Util::CustomPrefs::GetInt("Volume"), 3);
    // With the folder gone the same value can be written, since the failure didn't remove it from
    // memory.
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
    // A wrong type throws, while an unknown name merely returns false.
    EXPECT_THROW(Saves().TryGetValue("$gold", text), Engine::InvalidOperationError);
    EXPECT_FALSE(Saves().TryGetValue("$none", text));
    Saves().DefeatedEnemyForQuest(1001, 1, Character::NpcID::Goblin);
    EXPECT_TRUE(Saves().HasCompletedEnemyKillTarget(1001, Character::NpcID::Goblin, 1));
    // A quest without any recorded kill isn't complete, even if the target is 0.
    EXPECT_FALSE(Saves().HasCompletedEnemyKillTarget(9, Character::NpcID::Goblin, 0));
}

namespace {
class PauseListener : public Engine::SharedObject {
public:
    // Keeps each span apart, so a test sees if one pause is announced twice.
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
    // One hour in ticks of 100 ns. The pause must still measure 90 seconds and not 3690, so it
    // can't be taken from local time.
    Clock.SetLocalOffsetTicks(3600LL * 10'000'000);  // the clocks change meanwhile
    Engine::Application::SetPaused(false);
    ASSERT_EQ(listener->Seconds.size(), 1u);
    EXPECT_NEAR(listener->Seconds[0], 90, 0.1);
    Saves().SaveDataDTO->dailyStats->SetPvpWins(3);
    Frames(2);
    // Frames alone don't clear the daily numbers. They go when the clock has moved on by a day.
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
    // Has to be there before the world starts and to outlive its scene loads, for it brings the
    // server's time.
    Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>()->Owner().SurviveSceneLoads();
    StartWorld();
    const auto listener = MakeShared<DayListener>();
    Core::Signals::Signals::Get<Core::Signals::OnNewDay>().AddListener(Engine::Bind<&DayListener::OnNewDay>(listener.Get()));
    SettleWorld();
    auto& save = *Saves().SaveDataDTO;
    (*save.shopBoughtInventories)["VillageShop"] = {3};
    save.dailyStats->SetAdsWatched(2);
    // In milliseconds, a whole day behind. When the phone's clock then jumps a day ahead, the
    // server still has the old day, and nothing may be reset.
    Engine::Cloud::Simulated.ServerAhead = -24 * 3600 * 1000;
    Clock.Advance(86400);
    Frames(10);
    EXPECT_EQ(listener->Days, 0);
    EXPECT_TRUE(WasReported("Server time is not in sync with local time."));
    EXPECT_EQ(save.dailyStats->AdsWatched(), 2);

    // Four minutes of difference are accepted as the same time.
    Engine::Cloud::Simulated.ServerAhead = 4 * 60 * 1000;
    // With the frames before it this stays just under the 300 seconds between two questions, and
    // the next 15 seconds pass them.
    Seconds(290);
    EXPECT_EQ(listener->Days, 0) << "it is asked again every five minutes";
    Seconds(15);
    EXPECT_EQ(listener->Days, 1);
    EXPECT_EQ(save.dailyStats->AdsWatched(), 0);
    EXPECT_NE(save.dailyStats->LastServerVerifiedDayUtcTicks(), 0);
    // The new day also empties what was bought in the shop, not just the daily numbers.
    EXPECT_TRUE(save.shopBoughtInventories->Get("VillageShop").empty());
}

TEST_F(SaveTests, PairingLocalAndCloudCopies) {
    const auto a1 = Document(1), a2 = Document(2), b = Document(3);
    // Makes slots 1 and 3 copies of one character. The one played longer, 9 against 5, is kept,
    // and slot 1 is listed as its duplicate.
    a2->guid = a1->guid;
    a1->playTime = 5;
    a2->playTime = 9;
    const auto broken = Document(4);
    broken->fatalError = true;
    // The empty slot 2 and the unreadable slot 4 are left out, so the characters of slots 3 and 5
    // remain.
    const auto combined = SaveManager::CombineLocalSaveDataAndCloudSummaries({{1, a1}, {2, nullptr}, {3, a2}, {4, broken}, {5, b}}, {});
    ASSERT_EQ(combined.Entries.size(), 2u);
    EXPECT_EQ(combined.Entries[0].LocalSlot, 3);
    EXPECT_EQ(combined.DuplicateSlots, (std::vector{1}));
}

// Everybody else in the scene keeps quiet.
TEST_F(SaveTests, AnUnreadableCharacterBringsOneNoticeAndThenTheTitle) {
    // Both files have to be broken, because a good backup would be loaded in place of the main
    // one.
    for (const auto& path : {SaveManager::GetLocalSaveSlotPath(1), SaveManager::GetLocalBackupSaveSlotPath(1)})
        Engine::Files::Write(path, "abc");
    // Covers the screen as on a real entry. The world never finishes opening, so the notice has to
    // take input despite the cover.
    UI::GlobalCanvas::Instance->FadeInLoadingScreen(0);
    EnterWorld();
    const auto notice = UI::GlobalCanvas::Instance->ConfirmPopup();
    EXPECT_THAT(notice->Text(), testing::StartsWith("Fatal data corruption"));
    EXPECT_TRUE(notice->IsShown());
    EXPECT_TRUE(notice->HasInput()) << "though the cover never goes";
    // Closing the notice starts the way back to the title, and FinishAll completes that load
    // without waiting.
    notice->Cancel();
    Engine::SceneLoader::FinishAll();
    Seconds(2);
    EXPECT_FALSE(notice->IsShown());
    EXPECT_EQ(Engine::Scene::Active().Name(), "StartScene");
}

TEST_F(SaveTests, TheCharacterGoesOnWhereItStopped) {
    EnterWorld();
    const std::string guid = SaveManager::Instance->SaveDataDTO->guid;
    EXPECT_EQ(Services::Instance->Player->Owner().Position(), (Engine::Vector3{-11.4f, 2.3f, 0})) << "before the bakery's door";
    Services::Instance->Player->Owner().SetPosition({6, -1.2f, 0});
    Seconds(5);
    // Counted before leaving, so that anything left over from the first visit or made twice shows
    // up after the second.
    const std::size_t things = Engine::AllRoots().size();
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    const double played = SaveManager::Instance->SaveDataDTO->playTime;
    EXPECT_GT(played, 5);

    EnterWorld();
    EXPECT_EQ(Engine::AllRoots().size(), things) << "nothing is left of the first visit";
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->guid, guid);
    EXPECT_GT(SaveManager::Instance->SaveDataDTO->playTime, played);
    EXPECT_EQ(Services::Instance->Player->Owner().Position(), (Engine::Vector3{6, -1.2f, 0}));
}

// Saving asks the figure how he looks, and it may not know yet.
TEST_F(SaveTests, HisFaceSurvivesALoadThatBreaksOff) {
    EnterWorld();
    const auto figure = [] { return Services::Instance->Player->HumanoidPuppetController(); };
    auto look = figure()->GetAppearanceData(false, false);
    look._frontHair = Engine::AssetReference("characters/hair/bun");
    look._height = 181;
    figure()->LoadCharacterAppearanceData(look);
    Seconds(1);
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    SaveManager::Instance->Reset();
    // Reset comes first, and the slot is then named by hand because the scene is loaded directly
    // here.
    SaveManager::Instance->CurrentSaveSlot = 1;
    Engine::SceneLoader::Load("WorldScene");
    Engine::SceneLoader::FinishAll();
    // Forced, since an unforced save would be refused so early. No frame has passed since the
    // load, so this save must not replace the stored look with an unfinished one.
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    EnterWorld();
    const auto now = figure()->GetAppearanceData(false, false);
    EXPECT_EQ(now._height, 181);
    EXPECT_EQ(now._frontHair, look._frontHair);
}

// Whatever he did to it: who is dead stays so, without a cry, and nothing is there twice.
TEST_F(SaveTests, TheWorldIsAsHeLeftIt) {
    EnterSquare();
    const auto enemies = [] {
        // Includes inactive enemies, so the dead ones are compared as well.
        std::map<std::string, bool> alive;
        for (const auto& enemy : Engine::FindAll<Character::Enemy>(true)) alive[enemy->Owner().Path()] = enemy->Owner().IsActive();
        return alive;
    };
    // Saves and parses the written text, so two states can be compared key by key.
    const auto saved = [] {
        EXPECT_TRUE(SaveManager::Instance->SaveData(false, false));
        return Engine::Value::FromJson(SaveManager::Instance->SaveDataDTO->GetRawJson());
    };
    int deaths = 0;
    for (const auto& enemy : Engine::FindAll<Character::Enemy>()) {
        // Stops after three, which leaves the other enemies untouched for the comparison.
        if (++deaths > 3) break;
        enemy->SetHealth(0);
        enemy->ForceDespawn();
        enemy->OnDefeat();
        enemy->Discovered = true;
    }
    Engine::FindAll<World::Chest>().at(0)->Open();
    Engine::FindAll<World::MaridMonument>().at(0)->Unlock();
    World::LootBags::LootBagManager::Instance->SpawnLootBag({2, -2}, {.Gold = 7});
    Map::MapManager::Instance->SetPlayerCustomMarker({620, 500});
    Services::Instance->Player->Owner().SetPosition({19.5f, 0, 0});
    Seconds(3);
    const auto alive = enemies();
    const std::size_t things = Engine::AllRoots().size();
    const Engine::Value left = saved();

    // Throws away the sounds of the deaths above, so the next log holds those of the new entry
    // alone.
    Engine::Sound::TakeLog();
    EnterWorld();
    EXPECT_THAT(Engine::Sound::TakeLog(), testing::Not(testing::Contains(testing::HasSubstr("Death"))));
    EXPECT_EQ(enemies(), alive);
    // The map of enemies would hide two with the same path, but the number of root objects gives
    // them away.
    EXPECT_EQ(Engine::AllRoots().size(), things);
    EXPECT_EQ(Engine::FindAll<World::LootBags::LootBag>().size(), 1u);
    const Engine::Value now = saved();
    // These tell the time that has passed, and how somebody just moves.
    const std::set<std::string> goOn{"saveCount", "saveTime", "playTime", "lootBagSaveData", "npcSaveData", "dungeonSaveData"};
    for (const auto& [key, value] : left.EntriesOfMap())
        if (!goOn.contains(key)) EXPECT_EQ(now.Find(key)->ToJson(), value.ToJson()) << key;
}
