// One thing comes while another isn't over. Whatever the two are, afterwards all is as it was, and the world is the player's again.
//
// A new row of Situations or NewsThatCome meets all those of the other table.
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Application.h"
#include "engine/object/Loop.h"
#include "engine/object/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/CanvasGroup.h"
#include "game/backend/UserData.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleStatusEffectPanel.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/NpcID.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/ShopView.h"
#include "game/economy/ShrineMenu.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/EnvironmentCameraController.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/PostMatchResultsPopup.h"
#include "game/ui/online/PvpPanel.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/environment/FadeableBuilding.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/PlayerByHimself.h"
#include "tests/game/ui/RivalTest.h"

#include <set>

using namespace Engine;
using Battles::BattleController, Battles::BattlePhase;
using World::Dungeons::DungeonManager;

namespace {

// Declared ahead, since the rows below hold pointers to its member functions, while the class
// itself declares the tables of these rows.
class Meeting;

// What the player is in the middle of.
struct Situation {
    // Becomes the last part of the test's name, so it may hold only letters and digits, and no two
    // rows may share one.
    const char* Name;
    void (Meeting::*Begin)();
    // Null where the situation may pass by itself or be ended by the news, as Victory or Chat.
    // Then neither its lasting nor the sameness of the moment is asked, only that all is free
    // again after End.
    bool (Meeting::*Lasts)();
    // Has to lead back to the free world even if the news has already ended the situation;
    // CloseChat, for one, looks first whether there is anything to close.
    void (Meeting::*End)();
};
// What comes meanwhile, and is over again.
struct News {
    const char* Name;
    // Must be over when it returns, with its own pages closed, for the next moment is compared
    // with the one before it. Where it can't happen it may return at once, as BeAttacked does
    // during a talk.
    void (Meeting::*Come)();
};

// Found by GoogleTest through the type's namespace. Without it a failing test would print the row
// as raw bytes.
void PrintTo(const Situation& situation, std::ostream* out) { *out << situation.Name; }

// Brings the player into the town and offers the functions that the two tables point to. A Begin
// leads him into something, a Come disturbs him, an End leads him out, and Moment and ExpectFree
// judge the result. The same world serves one situation through all the news, so whatever a
// function leaves behind is met by the next.
class Meeting : public PlayerByHimself, protected RivalTest {
protected:
    Meeting() {
        Instantiate(LoadAsset<Template>("templates/Backend"));
        Frames(10);  // he signs in before the world opens
        AddContent("dialogue/Gossip.dialogue", R"(
node: Gossip
Have you heard?  #gossip1
Well, I have.  #gossip2
Everybody has.  #gossip3

node: Scene
<<move_cinematic_camera_to_object_with_zoom Milena 2.8 1>>
There she stands.  #gossip4
<<move_cinematic_camera_back 1>>
)");
        Util::CustomPrefs::SetBool("Allow Portrait", true);
        // The fight has to wait for keys: StartFight returns on the player's turn, and that turn
        // must still be open when the news comes.
        Util::CustomPrefs::SetBool(Battles::AutoBattler::SwitchKey, false);
        // TurnPhone ends with the phone held this same way, so the moments before and after it are
        // comparable.
        Screen::Simulate(Screen::Device{.Held = DeviceOrientation::LandscapeLeft});
        Arrive();
    }
    // Called again by BeginLesson after it has deleted the save, so whatever lives in the save or
    // in the world is set up here and not in the constructor.
    void Arrive() {
        EnterSquare();
        Hero().SetBelltowerBuff(::World::BelltowerBuff::MaxHealth);  // is seen in fights
        // He knows how one grows.
        Core::SaveManager::Instance->SaveDataDTO->completedTutorials->push_back(UI::Tutorials::TutorialID::LevelUpStep1);
        // The chat is opened once to have the user data there before anybody challenges him. The
        // popup and the chat are closed again, since either would count among the open pages of
        // the first moment.
        Interface().ChatView->OpenTab(1);
        Await("he is known in the town", [] { return static_cast<bool>(Interface().ChatView->UserData()); });
        Pass(1);
        UI::GlobalCanvas::Instance->ConfirmPopup()->ResetAndHide();  // the rules
        Interface().ChatView->Close();
        OpenTown((DataFolder / "cloud").string());
    }

    // Where he is put after a flight or a dungeon, so that the next news finds him in the same
    // place as the one before.
    static constexpr Vector3 Square{0, -1.2f, 0};
    static UIManager& Interface() { return *UIManager::Current(); }
    static Character::Player& Hero() { return *Services::Instance->CurrentPlayer; }
    static BattleController& Fight() { return *BattleController::PVEInstance; }
    static BattleController& Duel() { return *BattleController::PVPInstance; }

    // The exception leaves all the nested helpers at once. A fatal assertion would only return
    // from the function it stands in, and its caller would go on.
    [[noreturn]] static void GiveUp(const char* what) {
        ADD_FAILURE() << "never: " << what << ", on the screen: " << testing::PrintToString(Pages());
        throw std::runtime_error("he can't go on");
    }
    // Time goes by in long frames, since nobody looks, and nobody answers anything.
    void Pass(double seconds) {
        // The clock moves before each frame, so the frame already sees the new time. At least the
        // given time goes by: ten tenths add up to slightly less than 1 in a double, so Pass(1)
        // runs eleven frames.
        constexpr double Frame = 0.1;
        for (double passed = 0; passed < seconds; passed += Frame) {
            Clock.Advance(Frame);
            Loop::RunFrame();
        }
    }
    void Await(const char* what, const std::function<bool()>& holds) {
        // Waits at most 1500 times 0.1, about 150 seconds of the game's time. If the condition
        // holds already, no time passes at all; it is asked once more at the end, so the last step
        // counts too.
        for (int i = 0; i < 1500 && !holds(); ++i) Pass(0.1);
        if (!holds()) GiveUp(what);
    }
    // The condition is asked once a round, before the keys, so with two keys both are pressed
    // before it is asked again. If it holds from the start, nothing is pressed. Strike relies on
    // being asked every round, since its condition also changes the fighters.
    void PressUntil(const char* what, std::initializer_list<Key> keys, const std::function<bool()>& holds) {
        for (int i = 0; i < 200 && !holds(); ++i)
            for (const Key key : keys) {
                Press(key);
                Pass(0.4);
            }
        if (!holds()) GiveUp(what);
    }

    // --- what he is in the middle of ---
    void DoNothing() {}
    bool IsFree() { return !Util::InputBlocking::ShouldBlockInput(); }

    void BeginFight() {
        for (const auto& npc : Character::NPCManager::Instance->AllNpcs())
            if (const auto enemy = RefCast<Character::Enemy>(npc); enemy && enemy->EnemyType() == Character::EnemyType::Normal &&
                enemy->EnemySpawnState() == Character::EnemySpawnState::Spawned) {
                // The enemy is brought to the player, two units to his side, which spares the walk
                // and keeps the player where he is.
                enemy->Owner().SetPosition(Hero().Owner().Position() + Vector3(2, 0, 0));
                return StartFight(enemy);
            }
        GiveUp("somebody to fight");
    }
    void StartFight(const Ref<Character::Character>& opponent) {
        Fight().StartFight(&Hero(), opponent);
        // Waits out the opening, so that a moment taken after this shows a fight that stands still
        // until he chooses.
        Await("his turn", [] { return IsHisTurn(); });
    }
    void BeginLessonOfFight() {
        // Has to be in the set before the fight starts. The talk that comes with the lesson is
        // then ended, so that the news meets the fight and not the talk.
        Fight().BattleBehavioursToLoad.insert(Battles::Behaviours::BattleBehaviourType::BattleTutorial);
        StartFight(Character::NPCManager::Instance->FindClosestEnabledNPC("Ludwig", {}, false));
        EndTalk();
    }
    static bool IsHisTurn() {
        return Fight().BattlePhase() == BattlePhase::Decision && !Fight().PlayerHasChosenActionThisTurn &&
            Fight().TurnManager()->GetTurnCharacter() == Fight().Player;
    }
    // Asks for the view as well: after a duel has come between, the fight must not only go on but
    // be seen again.
    bool IsFighting() { return Fight().IsBattleActive() && BattleController::View()->Owner().IsActiveInHierarchy(); }
    void Win() {
        Strike();
        EnjoyVictory();
    }
    // Stops as soon as the fight counts as won, without waiting for it to close, so the news falls
    // between the last blow and the loot.
    void BeginVictory() {
        BeginFight();
        Strike();
    }
    // At once: the fight's beginning isn't quite over.
    void Flee() {
        BeginFight();
        Fight().Flee();
        Interface().ConfirmPopup->Confirm();
    }
    void Escape() {
        Await("he has escaped", [] { return !Fight().IsBattleActive(); });
        Hero().Owner().SetPosition(Square);
    }
    // Until the last blow; each may be the one.
    void Strike() {
        PressUntil("he has won", {Key::K, Key::G}, [] {
            // Each round he is healed in full and the opponent is left with 1 health at most, so
            // any blow that lands decides it. The smaller value is taken so that an opponent
            // already at 0 isn't raised to 1 again.
            if (Fight().PlayerWon) return true;
            Fight().Player->SetHealth(Fight().Player->MaxHealth());
            Fight().Opponent->SetHealth(std::min(Fight().Opponent->Health(), 1));
            return false;
        });
    }
    void EnjoyVictory() {
        Await("the fight is over", [] { return !Fight().IsBattleActive(); });
        TakeLoot();
    }
    void FollowLesson() {
        Until("he has learned to fight", [] { return !Fight().IsBattleActive(); }, 600);
        TakeLoot();
    }
    void TakeLoot() {
        // The bag comes some time after the fight, and not after every one, so it is waited for
        // and then emptied only if it is there.
        Pass(3);
        if (const auto bag = Interface().LootBagPopup; bag->Owner().IsActive()) bag->TakeAll();
    }

    void BeginTalk() {
        GameDialogueRunner::Current()->StartDialogue("Gossip");
        Pass(2);
    }
    bool IsTalking() { return GameDialogueRunner::Current()->IsDialogueRunning(); }
    void EndTalk() {
        // Waits for scheduled talks too, while IsTalking asks only for a running one. Otherwise a
        // talk still waiting its turn could begin after the situation has been declared over.
        PressUntil("the talk is over", {Key::Return}, [] { return !GameDialogueRunner::IsDialogueScheduledOrRunning(); });
    }

    void BeginScene() {
        GameDialogueRunner::Current()->StartDialogue("Scene");
        Pass(2);
    }

    void BeginShopping() { Interface().AccessView<UI::ShopView>()->OpenShop("VillageShop"); }
    bool IsShopping() { return Interface().AccessView<UI::ShopView>()->IsOpen(); }
    void Close() { Press(Key::Escape); }

    void BeginReading() { Press(Key::I); }
    bool IsReading() { return Interface().AccessView<CharacterView>()->IsOpen(); }

    void OpenChat() { Press(Key::T); }
    bool IsChatInUse() { return Interface().ChatView->IsInUse(); }
    void CloseChat() {
        if (IsChatInUse()) Press(Key::T);  // a duel closes it
    }

    void BeginLesson() {
        // Each piece of news begins the lesson anew in the same test. From the second time on the
        // quest is still active, so the save is deleted and he arrives as a newcomer.
        if (Services::Instance->QuestManager->IsQuestActive(1003)) {  // nobody is taught twice
            Core::SaveManager::TryToDeleteLocalSaveData(1);
            Arrive();
        }
        Services::Instance->QuestManager->StartQuest(1003);
        GameDialogueRunner::Current()->StartDialogue("Bertram");
        EndTalk();
        Pass(1);
    }
    bool IsLearning() { return UI::Tutorials::TutorialBase::IsShowingAny({UI::Tutorials::TutorialID::OpenMapTutorialStep1}); }
    void EndLesson() {
        Press(Key::M);
        Pass(1);
        Press(Key::Escape);
    }

    void BeginRest() { Interface().ShrineMenu->Owner().SetActive(true); }
    bool IsResting() { return Hero().IsRestingAtShrine(); }
    void EndRest() { Interface().ShrineMenu->Leave(); }

    void BeOfferedChest() { Interface().PremiumChestPopup->OpenChest(World::PremiumChestType::Common); }
    bool IsOfferedChest() { return Interface().PremiumChestPopup->Owner().IsActive(); }

    // Comes back after half a second, while the way down is still under way, so that the news
    // falls into the loading. ArriveBelowAndComeHome waits for the rest.
    void LeaveForBelow() {
        DungeonManager::Instance->EnterDungeon();
        Pass(0.5);
    }
    void ArriveBelowAndComeHome() {
        ArriveBelow();
        ComeHome();
    }
    void GoBelow() {
        DungeonManager::Instance->EnterDungeon();
        ArriveBelow();
    }
    void ArriveBelow() {
        // Both are asked, so that he doesn't count as arrived while the dungeon is still being
        // loaded.
        Await("he is below", [] { return DungeonManager::IsInDungeon() && !DungeonManager::IsLoadingOrUnloadingDungeon(); });
        Pass(2);
        Interface().DungeonLootPopup->Close();
    }
    bool IsBelow() { return DungeonManager::IsInDungeon(); }
    void ComeHome() {
        // The world below has to be his as well before he leaves it. The same questions are asked
        // there as in the town, except that saving must then be impossible.
        ExpectFree();
        DungeonManager::Instance->LeaveDungeon();
        Await("he is home", [] { return !DungeonManager::IsInDungeon() && !DungeonManager::IsLoadingOrUnloadingDungeon(); });
        Pass(3);
        Press(Key::Escape);  // what he has found
        Hero().Owner().SetPosition(Square);
        Pass(2);
    }
    void BeginFightBelow() {
        GoBelow();
        StartFight(DungeonManager::Instance->CurrentDungeon->Enemies.front());
    }
    void WinBelow() {
        Win();
        ComeHome();
    }

    // Needs no End: the journey finishes by itself in the seconds that the test lets pass after
    // the news.
    void BeginTravel() { Hero().TeleportTo({4, -1.2f, 0}, true, Character::LookDirection::None); }

    // --- what comes meanwhile ---
    void BeFoundForDuel() {
        if (DungeonManager::IsPlayerAway()) return BeChallenged();  // nobody searches there
        // The player searches first and the rival asks after him, which brings the two together.
        // Unlike a challenge, this way waits for the page of results and closes it, or it would be
        // found among the open pages later.
        FindFirst<UI::PvpPanel>(true)->FindMatch();
        Call("requestPVPMatch", Character());
        FightDuel();
        Await("the results", [] { return FindFirst<UI::PostMatchResultsPopup>(true)->Owner().IsActive(); });
        Pass(3);
        Press(Key::Escape);
    }
    void BeChallenged() {
        Challenge();
        Frames(10);
        UI::GlobalCanvas::Instance->ConfirmPopup()->Confirm();
        FightDuel();
    }
    void FightDuel() {
        Await("the duel", [] { return Duel().BattlePhase() == BattlePhase::Decision; });
        Pass(1);
        // Taken in the middle of the duel: whatever he was doing before, a dungeon's darkness and
        // the music of another fight must not reach into it.
        const Moment now;
        EXPECT_FALSE(now.IsDark);
        EXPECT_EQ(now.Music, Audio::SoundEventReferences::Instance->SoundEvents().Get("BattleMusicPvp"));
        // The match is given up through a call to the backend, so the duel ends without being
        // played out.
        Call("forfeitActiveMatch", Value::MapOf({{"matchID", LastMatch()}}));
        Await("the end of the duel", [] { return !BattleController::IsDuelUnderWay(); });
        AnotherRivalComes();
    }
    void DeclineChallenge() {
        Challenge();
        Frames(10);
        UI::GlobalCanvas::Instance->ConfirmPopup()->Cancel();
    }
    void BeAttacked() {
        // Returning at once is no loss: the test still asks afterwards that the situation lasts
        // and that all is the same.
        if (BattleController::IsAnyBattleActive() || GameDialogueRunner::IsDialogueScheduledOrRunning() || Hero().IsRestingAtShrine() ||
            DungeonManager::IsPlayerAway())
            return;  // nobody does that
        BeginFight();
        Win();
    }
    // One whole day in ticks of 100 nanoseconds, 86,400 seconds times 10,000,000. Midnight is
    // therefore passed whatever the hour was.
    void SeeMidnight() { Clock.SetUtcTicks(Clock.UtcTicks() + 864'000'000'000); }
    void GrowUp() { Hero().SetXP(Hero().XP() + 200); }
    void TurnPhone() {
        for (const auto side : {DeviceOrientation::Portrait, DeviceOrientation::LandscapeLeft}) {
            Screen::Simulate(Screen::Device{.Held = side});
            Pass(2);
        }
        Interface().ChatView->Close();  // upright it is always there, and stays when the phone lies again
    }
    void LoseNetwork() {
        // The switch belongs to the whole simulated cloud, so it has to be turned back here, or
        // the news after it would run without a network.
        Cloud::Simulated.IsUnreachable = true;
        Pass(10);
        Cloud::Simulated.IsUnreachable = false;
    }
    void PutPhoneAway() {
        Application::SetPaused(true);
        // Ten minutes go by on the clock with a single frame in them, unlike Pass, which would run
        // thousands. The game wakes to find the time gone.
        Clock.Advance(600);
        Frames(1);
        Application::SetPaused(false);
    }

    // --- the questions ---
    // Every page and question that lies on the screen.
    static std::set<std::string> Pages() {
        std::set<std::string> pages;
        // Looks only at the direct children of a group, and counts those that are active together
        // with all above them. The set keeps the names sorted, so two moments with the same pages
        // print the same text.
        const auto note = [&](const Ref<Object>& root) {
            for (const auto& page : root->Children())
                if (page->IsActiveInHierarchy()) pages.insert(page->Name());
        };
        for (const char* group : {"Scaled/Safe", "Scaled/Popups"}) note(Interface().Owner().ChildByName(group));
        note(&UI::GlobalCanvas::Instance->Owner());
        if (const auto cover = Interface().Owner().ChildByName("Fader"); cover->IsActive()) pages.insert("darkness");
        if (Interface().ChatView->IsInUse()) pages.insert("chat");
        return pages;
    }
    // Every field reads the world as the object is made, so declaring a Moment is the taking of
    // it, and where it is declared matters. It leaves out what news may rightly change, such as
    // his experience, his place or the hour.
    struct Moment {
        std::set<std::string> Open = Pages();
        Asset<SoundEvent> Music = TopMusic();
        float Zoom = CameraStuff::CameraController::Instance->GetOrthographicSize();
        bool IsDark = static_cast<bool>(FindFirst<CameraStuff::EnvironmentCameraController>());
        std::size_t Signs = FindAll<Battles::UI::BattleStatusEffectPanelEntry>().size();  // of what works on the fighters
        std::size_t Cleared = CountCleared();
        int Blocks = Util::InputBlocking::BlockingUiCount();
        float Speed = Time::Scale();
    };
    // Parts of houses that make way for fighters.
    static std::size_t CountCleared() {
        return static_cast<std::size_t>(std::ranges::count_if(FindAll<SpriteRenderer>(), [](const auto& part) {
            // Counts a part that is nearly gone but not quite: 0.1 counts, while 0 and 0.5 don't.
            // It must also belong to a building that can fade, so other faint sprites aren't
            // counted.
            return part->Alpha() > 0 && part->Alpha() < 0.2f && part->Owner().template FindAbove<::World::FadeableBuilding>();
        }));
    }
    static Asset<SoundEvent> TopMusic() {
        Audio::MusicData top;
        // With no music on the list the asset is empty, so two silent moments are alike.
        return Audio::MusicManager::Instance->TryGetTopMusicData(top) ? top.SoundEvent : Asset<SoundEvent>();
    }
    static void ExpectSame(const Moment& before) {
        const Moment now;
        // Compared as text, so that a failure names the pages. The zoom alone is given some room,
        // 0.01, as the camera may settle a hair beside its old size.
        EXPECT_EQ(testing::PrintToString(now.Open), testing::PrintToString(before.Open));
        EXPECT_EQ(now.Music, before.Music);
        EXPECT_NEAR(now.Zoom, before.Zoom, 0.01f);
        EXPECT_EQ(now.IsDark, before.IsDark);
        EXPECT_EQ(now.Signs, before.Signs);
        EXPECT_EQ(now.Cleared, before.Cleared);
        EXPECT_EQ(now.Blocks, before.Blocks);
        EXPECT_EQ(now.Speed, before.Speed);
    }
    void ExpectFree() {
        EXPECT_FALSE(Interface().HasOpenView());
        Await("the world is his", [this] { return IsFree(); });  // its parts are loaded while he comes
        EXPECT_TRUE(Interface().HUD->Owner().IsActiveInHierarchy());
        EXPECT_EQ(Interface().HUD->GetHudAlpha(), 1);
        const Vector3 place = Hero().Owner().Position();
        // He walks half a second to one side and then as long to the other, so he ends about where
        // he began. For this reason only the first way is measured; after the second the distance
        // would be near 0 again.
        for (const Key key : {Key::A, Key::D}) {
            Hold(key);
            Pass(0.5);
            Hold(key, 0);
            Frames(2);
            if (key == Key::A) EXPECT_GT(Vector3::Distance(Hero().Owner().Position(), place), 0.3f) << "he walks";
        }
        const auto book = Interface().AccessView<CharacterView>();
        Press(Key::I);
        Pass(0.5);
        EXPECT_TRUE(book->IsOpen());
        Press(Key::Escape);
        Pass(0.5);
        EXPECT_FALSE(book->IsOpen());
        // Saving must work in the town and must not in a dungeon. ComeHome asks this below, the
        // test itself asks it above.
        EXPECT_EQ(Core::SaveManager::Instance->CanSave(), !DungeonManager::IsInDungeon());
    }

public:
    // Public, because the list of tests at the end of the file is made outside the class and reads
    // it.
    static const Situation Situations[];
    static const News NewsThatCome[];
};

const Situation Meeting::Situations[] = {
    {"Nothing", &Meeting::DoNothing, &Meeting::IsFree, &Meeting::DoNothing},
    {"Fight", &Meeting::BeginFight, &Meeting::IsFighting, &Meeting::Win},
    {"LessonOfFight", &Meeting::BeginLessonOfFight, &Meeting::IsFighting, &Meeting::FollowLesson},
    {"Talk", &Meeting::BeginTalk, &Meeting::IsTalking, &Meeting::EndTalk},
    {"Victory", &Meeting::BeginVictory, nullptr, &Meeting::EnjoyVictory},
    {"Flight", &Meeting::Flee, nullptr, &Meeting::Escape},
    {"Scene", &Meeting::BeginScene, &Meeting::IsTalking, &Meeting::EndTalk},
    {"Chat", &Meeting::OpenChat, nullptr, &Meeting::CloseChat},
    {"Shop", &Meeting::BeginShopping, &Meeting::IsShopping, &Meeting::Close},
    {"Book", &Meeting::BeginReading, &Meeting::IsReading, &Meeting::Close},
    {"Chest", &Meeting::BeOfferedChest, &Meeting::IsOfferedChest, &Meeting::Close},
    {"Lesson", &Meeting::BeginLesson, &Meeting::IsLearning, &Meeting::EndLesson},
    {"Rest", &Meeting::BeginRest, &Meeting::IsResting, &Meeting::EndRest},
    {"RoomBelow", &Meeting::GoBelow, &Meeting::IsBelow, &Meeting::ComeHome},
    {"FightBelow", &Meeting::BeginFightBelow, &Meeting::IsFighting, &Meeting::WinBelow},
    {"WayBelow", &Meeting::LeaveForBelow, nullptr, &Meeting::ArriveBelowAndComeHome},
    {"Travel", &Meeting::BeginTravel, nullptr, &Meeting::DoNothing},
};
// The order counts, since all of them come one after another in the same world: the experience
// from Level, for example, is still his when TurnedPhone comes.
const News Meeting::NewsThatCome[] = {
    {"Duel", &Meeting::BeFoundForDuel},
    {"Challenge", &Meeting::BeChallenged},
    {"DeclinedChallenge", &Meeting::DeclineChallenge},
    {"Attack", &Meeting::BeAttacked},
    {"Midnight", &Meeting::SeeMidnight},
    {"Level", &Meeting::GrowUp},
    {"TurnedPhone", &Meeting::TurnPhone},
    {"LostNetwork", &Meeting::LoseNetwork},
    {"Pause", &Meeting::PutPhoneAway},
};

}

class MeetingTests : public Meeting, public testing::WithParamInterface<Situation> {};

TEST_P(MeetingTests, LeaveAllAsItWas) {
    const Situation& situation = GetParam();
    for (const News& news : NewsThatCome) {
        SCOPED_TRACE(news.Name);
        // Taken before the situation begins, and compared once it has ended. The second moment,
        // taken after Begin, is compared while it still lasts. In a shop, for example, the shop's
        // page belongs to the second but must be gone from the first comparison.
        const Moment free;
        (this->*situation.Begin)();
        const Moment before;
        (this->*news.Come)();
        // Gives late effects of the news, such as a page that closes slowly or music that returns,
        // time to settle before anything is compared.
        Pass(3);
        if (situation.Lasts) {
            EXPECT_TRUE((this->*situation.Lasts)());
            ExpectSame(before);
        }
        (this->*situation.End)();
        Pass(2);
        ExpectSame(free);
        ExpectFree();
        if (HasFailure()) return;  // what comes after it may only follow from it
    }
}

// Makes one test of each of the 17 situations, named like In/MeetingTests.LeaveAllAsItWas/Fight.
// Each meets the 9 pieces of news, which makes 153 meetings, and a single situation can be run by
// its name.
INSTANTIATE_TEST_SUITE_P(
    In, MeetingTests, testing::ValuesIn(Meeting::Situations), [](const auto& situation) { return std::string(situation.param.Name); });
