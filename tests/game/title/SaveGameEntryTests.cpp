/*
 * Tries the cards of the saved games list: what they show, how touch and the Delete key work on
 * them, and what deletion means for local files and cloud backups. The fixture opens the list from
 * the title and finds a card by its slot number; Delete goes through the card's own question, as a
 * player would. The last test needs its steps in order, because a deletion the cloud missed is
 * remembered per account and carried out by a later synchronization.
 */
#include "engine/cloud/Cloud.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/store/Files.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/CustomPrefs.h"
#include "game/core/save/PendingDeletions.h"
#include "game/title/SaveGameEntry.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "tests/game/title/TitleTest.h"

#include <gmock/gmock.h>

using Core::SaveManager;
using Engine::Cloud, Engine::Files;
using StartScene::SaveGameEntry;

class SaveGameEntryTests : public TitleTest {
protected:
    SaveGameEntryTests() { Util::CustomPrefs::SetBool("Accepted Terms", true); }
    void OpenList() {
        OpenMenu();
        Title().LoadGame();
        Seconds(1);
    }
    // Looked up by name on each call, so the list has to be open.
    SaveGameEntry& Card(int slot) const {
        return *At(("Saved Games/Frame/Page/List/Window/Content/Slot " + std::to_string(slot)).c_str()).Get<SaveGameEntry>();
    }
    // What a player reads on it.
    std::string TextsOf(int slot) const {
        std::string text;
        // Only active labels are read, joined by " | ". A filled slot gives something like name |
        // Level 0 | 1h 1min, while an empty one shows a single text and no separator.
        for (const char* line : {"Name", "Level", "Play Time", "Empty"}) {
            const auto label = Card(slot).Owner().ChildByName(line);
            if (label->IsActive()) text += (text.empty() ? "" : " | ") + label->Get<Engine::UiText>()->Text();
        }
        return text;
    }
    // A finger on a card for so long, moved on the way by so many pixels.
    void Touch(int slot, double seconds, float movement = 0) {
        // A touchscreen is connected only once and then reused.
        if (!Engine::Input::CurrentTouchscreen()) Engine::Input::Connect(std::make_unique<Engine::Touchscreen>());
        auto& screen = *Engine::Input::CurrentTouchscreen();
        const Engine::Vector2 place = Engine::RectTransform::Of(Card(slot).Owner())->WorldBounds().Center();
        screen.PutDown(0, place);
        // The frame lets the game see the finger go down before it moves or lifts. The move comes
        // before the waiting time, so a long drag spends that time away from where it began.
        Frames(1);
        if (movement != 0) screen.Move(0, place + Engine::Vector2{0, movement});
        Seconds(seconds);
        screen.Lift(0, place + Engine::Vector2{0, movement});
        Frames(2);
    }
    // Playing a card sets the current slot, which tells a tap that worked without waiting for the
    // world to load.
    bool IsLeaving() const { return SaveManager::Instance->CurrentSaveSlot.has_value(); }
    void Delete(int slot) {
        Card(slot).OpenDeletePopup();
        ASSERT_TRUE(Question().IsShown());
        Question().Confirm();
        Frames(10);
    }
    void Synchronize() {
        // Runs the synchronization as a routine, frame by frame, and gives up waiting after 500
        // frames.
        const auto routine = SaveManager::Instance->StartRoutine(SaveManager::Instance->SynchronizeCloudSaves());
        for (int i = 0; i < 500 && routine.IsRunning(); ++i) Frames(1);
    }
};

TEST_F(SaveGameEntryTests, CardsTellWhatTheirSlotsHold) {
    // 90061 seconds are one day, one hour, one minute and one second, and 3661 are the same
    // without the day. The cards drop the seconds.
    PutCharacter(1, "Ann", 90061);
    PutCharacter(2, "Bob", 3661);
    Files::Write(SaveManager::GetLocalSaveSlotPath(3), "broken");
    // Slot 2 is left with its backup alone, so its card has to be filled from there.
    Engine::Files::Replace(SaveManager::GetLocalSaveSlotPath(2), SaveManager::GetLocalBackupSaveSlotPath(2));
    OpenList();
    EXPECT_THAT(
        TextsOf(1), testing::AllOf(testing::StartsWith("<noparse>Ann<"), testing::HasSubstr("Level 0"), testing::HasSubstr("1d 1h 1min")));
    EXPECT_THAT(TextsOf(2), testing::AllOf(testing::StartsWith("<noparse>Bob<"), testing::EndsWith("| 1h 1min"))) << "from the backup";
    EXPECT_EQ(TextsOf(3), "Corrupted");
    EXPECT_EQ(TextsOf(4), "An unwritten page");
    // A corrupted slot and an empty one don't ask to be deleted.
    Card(3).OpenDeletePopup();
    Card(4).OpenDeletePopup();
    EXPECT_FALSE(Question().IsShown());
    Delete(2);
    EXPECT_EQ(TextsOf(2), "An unwritten page");
    // The backup was all this slot had, so deletion has to reach it too, or the character would
    // return from it.
    EXPECT_FALSE(SaveManager::HasSaveInLocalSlot(2));
}

TEST_F(SaveGameEntryTests, TapsPlayHoldsDeleteAndDragsScroll) {
    PutCharacter(1, "Ann", 5);
    OpenList();
    // Three lengths are told apart: 0.1 seconds is a tap, 1.2 seconds is a hold, and 0.5 falls
    // between them and does nothing. A movement of 200 pixels cancels both the tap and the hold.
    Touch(1, 0.5);
    EXPECT_FALSE(IsLeaving() || Question().IsShown()) << "neither a tap nor a hold";
    Touch(1, 0.1, 200);
    EXPECT_FALSE(IsLeaving()) << "a drag";
    Touch(1, 1.2, 200);
    EXPECT_FALSE(Question().IsShown());
    Seconds(2);
    Touch(1, 1.2);
    EXPECT_TRUE(Question().IsShown());
    EXPECT_FALSE(IsLeaving()) << "the finger that asked does nothing more";
    Question().Cancel();
    Frames(2);
    Touch(1, 0.1);
    EXPECT_TRUE(IsLeaving());
}

TEST_F(SaveGameEntryTests, TheDeleteKeyIsForTheCardUnderTheMouse) {
    PutCharacter(2, "Ann", 5);
    OpenList();
    // With no pointer over a card the key has nothing to act on. The second press differs only in
    // where the mouse is.
    Press(Engine::Key::Delete);
    EXPECT_FALSE(Question().IsShown());
    if (!Engine::Input::CurrentMouse()) Engine::Input::Connect(std::make_unique<Engine::Mouse>());
    Engine::Input::CurrentMouse()->MoveTo(Engine::RectTransform::Of(Card(2).Owner())->WorldBounds().Center());
    Frames(2);
    Press(Engine::Key::Delete);
    EXPECT_THAT(Question().Text(), testing::HasSubstr("Ann"));
}

TEST_F(SaveGameEntryTests, DeletedCharactersStayAway) {
    Boot();
    WaitForTitle();
    MakeAccount();
    PutCharacter(1, "Ann", 5);
    PutCharacter(2, "Bob", 5);
    Upload("Ann", 5);
    Upload("Bob", 5);
    Title().StartClick();
    Seconds(1.2);
    Title().LoadGame();
    Seconds(1);
    // With the cloud answering, the deletion removes the backup at once and only Bob's is left.
    Delete(1);
    EXPECT_EQ(Backups(), "Bob");
    EXPECT_FALSE(IsLoadingWindowShown());

    // The cloud doesn't hear of this one.
    Cloud::Simulated.FailsHard = true;
    // The local deletion goes through although the cloud call fails, and the loading window must
    // not stay open. Bob's backup survives for now.
    Delete(2);
    EXPECT_FALSE(IsLoadingWindowShown());
    Cloud::Simulated.FailsHard = false;
    EXPECT_EQ(Backups(), "Bob");

    // Another account's visit in between changes nothing.
    const std::string ann = Backend::FirebaseWrapper::Instance->UserID();
    Backend::FirebaseWrapper::Instance->SignInAnonymously({});
    Frames(4);
    MakeAccount("eve@example.org");
    // A synchronization under the other account must not carry out or forget what is still owed
    // for the first. The list is kept by user id, which is why that id was noted before signing
    // out.
    Synchronize();
    EXPECT_THAT(Core::PendingDeletions::Of(ann), testing::ElementsAre(GuidOf("Bob")));

    // The next start signs her in again, and this time the cloud refuses the deletion alone.
    Backend::FirebaseWrapper::Instance->SignInWithEmailAndPassword("ann@example.org", "123456", {});
    Frames(4);
    // The deletion is refused, while any other function gets a list that still holds Bob's backup.
    // That is the awkward case: the cloud offers a character the player has already deleted.
    Cloud::Simulated.Answer = [](const std::string& function, const Engine::Value&) {
        if (function == "deleteCharacterBackupFunction") return Engine::Value::MapOf({{"success", false}, {"message", "not now"}});
        return Engine::Value::FromJson(R"({"success": true, "characters": [{"guid": ")" + GuidOf("Bob") + R"(", "playTime": 5}]})");
    };
    Synchronize();
    EXPECT_EQ(Slots(), "") << "he doesn't come back";
    // With the scripted answer gone, the simulated cloud handles calls itself again. This
    // synchronization carries out the deletion, and only then is the pending entry dropped.
    Cloud::Simulated.Answer = nullptr;
    Synchronize();
    EXPECT_EQ(Slots(), "");
    EXPECT_EQ(Backups(), "");
    EXPECT_THAT(Core::PendingDeletions::Of(ann), testing::IsEmpty());
}
