// Boards: papers on pages, and the hunters' week.
#include "engine/cloud/Cloud.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/presentation/UIManager.h"
#include "game/progression/BrutalsView.h"
#include "game/progression/DailyBrutalsPanel.h"
#include "game/progression/NoticePopup.h"
#include "game/progression/NoticeboardView.h"
#include "game/progression/NoticeboardViewEntry.h"
#include "game/progression/WorldBrutalsPanel.h"
#include "game/progression/WorldBrutalsPanelCard.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/areas/Noticeboard.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/ui/InterfaceTest.h"

using Engine::PadControl;
using UI::Brutals::DailyBrutalsPanel;
using UI::Noticeboard::NoticeboardView;
using World::BrutalManager;

// Builds a board out of generated papers, opens it in the interface and reads back what a player
// would see, as short strings.
class NoticeboardTests : public InterfaceTest {
protected:
    // So many papers, of which the third hangs there until its button was pressed.
    void Open(int papers) {
        // Two assets grow side by side: the papers themselves, and the list by which the board
        // refers to them.
        std::string notices = "type: NoticeboardNoticeData\nassets:\n", board;
        for (int i = 1; i <= papers; ++i) {
            notices += "  N" + std::to_string(i) + ": {_title: Game/Close";
            // The paper's button sets the same key that its condition looks at, so pressing it
            // takes the paper off the board.
            if (i == 3)
                notices +=
                    ", _condition: {type: TempBoolCondition, _key: read}, _actionButtonText: Game/Yes, _actions: [{type: "
                    "SetTempBoolAction, _key: read, _value: true}]";
            notices += "}\n";
            // The inner brackets make the right side a std::string first; without them two
            // character pointers would be added, which doesn't compile.
            board += (i > 1 ? ", " : "") + ("papers/notices/N" + std::to_string(i));
        }
        AddContent("papers/notices.yaml", notices);
        AddContent("papers/Board.yaml", "type: Noticeboard\n_noticesData: [" + board + "]\n_showTimer: true\n");
        StartWorldWithInterface("  Pools: {PoolManager: {_parentlessTransform: Pools}}\n");
        SettleWorld();
        Engine::LoadAsset<World::Noticeboards::Noticeboard>("papers/Board")->OpenNoticeboard();
        Frames(3);
    }
    static Engine::Ref<NoticeboardView> View() { return UIManager::Current()->AccessView<NoticeboardView>(); }
    static std::string Pages() {
        return View()->Owner().ChildByName("Foot")->ChildByName("Pages")->ChildByName("Number")->Get<Engine::UiText>()->Text();
    }
    // One letter for each place from first to third, x for a paper and - for an empty place: a
    // page with a single paper reads "x--".
    static std::string Shown() {
        std::string shown;
        for (const char* place : {"First", "Second", "Third"})
            shown += View()->Owner().ChildByName("Papers")->ChildByName(place)->ChildByName("Paper")->IsActive() ? "x" : "-";
        return shown;
    }
};

TEST_F(NoticeboardTests, PagesGoRoundWithAPadFromPaperToPaper) {
    // Three papers fit on a page, so seven fill two pages and leave one paper on a third.
    TakeGamepad();
    Open(7);
    EXPECT_EQ(Pages() + Shown(), "1/3xxx");
    const auto step = [&](PadControl control) {
        Press(control);
        Frames(30);
        return Pages() + Shown();
    };
    EXPECT_EQ(step(PadControl::DPadLeft), "3/3x--") << "before the first paper stands the last one";
    EXPECT_EQ(step(PadControl::DPadRight), "1/3xxx");
    // These two steps go from the first paper to the third, so the next one to the right has to
    // turn the page. Going left from there comes back to the third paper, not the first.
    step(PadControl::DPadRight);
    step(PadControl::DPadRight);
    EXPECT_EQ(step(PadControl::DPadRight), "2/3xxx");
    EXPECT_EQ(step(PadControl::DPadLeft), "1/3xxx");
    // The last paper of the first page is chosen: pressed, it is gone, and the others move up.
    Press(PadControl::A);
    Frames(5);
    // Six papers are left, which is exactly two pages, and the fourth has moved up into the free
    // place.
    EXPECT_EQ(Pages() + Shown(), "1/2xxx");
}

TEST_F(NoticeboardTests, WhatIsReadInFullCanBeDoneThereToo) {
    Open(3);
    EXPECT_EQ(Shown(), "xxx");
    // With three papers the third place holds the one with a button, so the popup has an action to
    // offer.
    View()->Owner().ChildByName("Papers")->ChildByName("Third")->ChildByName("Paper")->Get<UI::Noticeboard::NoticeboardViewEntry>()->Read();
    const auto popup = UIManager::Current()->NoticePopup;
    ASSERT_TRUE(popup->Owner().IsActive());
    Frames(2);
    // Return runs the paper's action from within the popup. That closes the popup and removes the
    // paper, but the board beneath stays open until Escape.
    Press(Engine::Key::Return);
    Frames(2);
    EXPECT_FALSE(popup->Owner().IsActive());
    EXPECT_EQ(Shown(), "xx-");
    EXPECT_TRUE(View()->IsOpen());
    Press(Engine::Key::Escape);
    Frames(2);
    EXPECT_FALSE(View()->IsOpen());
}

TEST_F(NoticeboardTests, WhoeverReadsABoardHasSeenTheDaysTasks) {
    Open(1);
    auto& today = *Core::SaveManager::Instance->SaveDataDTO->dailyStats;
    for (const char* board : {"boards/boards/Village", "boards/boards/Market"}) {
        // Closes the board of the round before, or the one from Open. The flag is raised after
        // that, so it is the board opened next that has to clear it.
        UIManager::Current()->CloseTopView();
        today.SetHasUnseenChallenges(true);
        Engine::LoadAsset<World::Noticeboards::Noticeboard>(board)->OpenNoticeboard();
        Frames(3);
        EXPECT_FALSE(today.HasUnseenChallenges()) << board;
    }
}

// Puts a week of daily kills straight into the manager, so that the page can be tested without
// fighting.
class HuntingPageTests : public InterfaceTest {
protected:
    // Starts a world with the hunts, the pools and the loot bags that the pay is put into. A test
    // may call it twice to come back to a saved game.
    void Begin() {
        StartWorldWithInterface(R"(
  Hunts: {template: world/Hunts, World.BrutalManager: {_worldBrutals: []}, World.ReincarnateEnemyManager: {_enemy: }}
  Pools: {PoolManager: {_parentlessTransform: Pools}}
  Bags: {template: templates/LootBags}
)");
        SettleWorld();
    }
    void Open(int kills, int weeksBefore = 0) {
        Begin();
        const auto hunts = BrutalManager::Instance;
        hunts->OngoingStreaks = weeksBefore;
        // Entries run from the oldest day to today. With 3 kills they are dated two days ago,
        // yesterday and today, and all but today's are claimed already, so one claim is open. The
        // list is filled before the view opens and reads it.
        for (int day = kills; day > 0; --day)
            hunts->DailyBrutalStreak.push_back({Engine::DateTime::Today().AddDays(1 - day), day, 2, day > 1});
        UIManager::Current()->OpenView<UI::Brutals::BrutalsView>();
        Frames(2);
    }
    static Engine::Ref<DailyBrutalsPanel> Panel() { return Find<DailyBrutalsPanel>(); }
};

TEST_F(HuntingPageTests, AKillIsPaidOnce) {
    Open(3);
    const auto player = Services::Instance->Player;
    const int experience = player->XP();
    const auto& kill = BrutalManager::Instance->DailyBrutalStreak.back();
    // The expected pay comes from the manager itself, so this test is about the pay arriving, not
    // about its amount. It is asked for before the claim changes anything.
    const auto pay = BrutalManager::Instance->GetDailyBrutalRewards(kill.Date, 2, 2);
    Panel()->ClaimReward();
    EXPECT_EQ(player->XP(), experience + pay.Experience);
    // Experience goes straight to the player, while gold, shards and the chest wait in a bag.
    const auto bag = UIManager::Current()->LootBagPopup->CurrentLootBag();
    ASSERT_TRUE(bag);
    EXPECT_EQ(bag->Content().Gold, pay.Gold);
    EXPECT_EQ(bag->Content().Shards, pay.Shards);
    EXPECT_EQ(bag->PremiumChestType(), World::PremiumChestType::Common);
    // The entry is marked as claimed by now, so a second call must leave the experience as it was.
    Panel()->ClaimReward();
    EXPECT_EQ(player->XP(), experience + pay.Experience);
}

// A listener that fails whenever it is called, to interrupt whoever announces a changed stat.
static void Stumble(Character::CharacterStat) { throw Engine::InvalidOperationError("a stumble"); }

TEST_F(HuntingPageTests, TheFourthWeekEndsWithAMythicChest) {
    // Three full weeks before and seven kills in this one make the fourth week complete.
    Open(7, 3);
    // Nor does it get lost when somebody can't follow the new experience.
    Services::Instance->Player->AddListenerOnCharacterStatChanged(Character::CharacterStat::Experience, Engine::Bind<&Stumble>());
    ExpectError("a stumble");
    // The claim raises the experience, which calls the throwing listener, and the chest must still
    // reach the bag.
    Panel()->ClaimReward();
    EXPECT_EQ(UIManager::Current()->LootBagPopup->CurrentLootBag()->PremiumChestType(), World::PremiumChestType::Mythic);
}

TEST_F(HuntingPageTests, NoSaveMakesAWeekLongerThanSevenDays) {
    Begin();
    // The largest int leaves no room for adding the days of this week, so a plain sum would
    // overflow. That is why the streak is later expected to be above 0.
    BrutalManager::Instance->OngoingStreaks = std::numeric_limits<int>::max();
    BrutalManager::Instance->DailyBrutalStreak.assign(50, {Engine::DateTime::Today(), 1, 2, false});
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    // Starts the world again after saving, so the list now comes from the save, where 50 entries
    // must be cut down to 7. The manager is fetched anew through Instance, since it belongs to the
    // new world.
    Begin();
    UIManager::Current()->OpenView<UI::Brutals::BrutalsView>();
    EXPECT_EQ(BrutalManager::Instance->DailyBrutalStreak.size(), 7u);
    EXPECT_GT(Panel()->Streak(), 0);
}

TEST_F(HuntingPageTests, ANewWeekTakesTheOldPayOffThePage) {
    Open(7);
    ASSERT_TRUE(Thing("Claim")->IsActiveInHierarchy());
    BrutalManager::Instance->DailyBrutalStreak.clear();
    // Clearing the list by hand tells nobody, so the signal is sent here. The button must be gone
    // when Dispatch returns, without waiting for a frame.
    Core::Signals::Signals::Get<Core::Signals::OnDailyBrutalDataChanged>().Dispatch({});
    EXPECT_FALSE(Thing("Claim")->IsActiveInHierarchy()) << "a pad would hear of nothing else";
}

TEST_F(HuntingPageTests, WhoAnswersAQuestionAboveItClaimsNothing) {
    Open(3);
    TakeGamepad();
    // Looks the entry up again on each call, so it shows the state after the latest press.
    const auto isPaid = [] { return BrutalManager::Instance->DailyBrutalStreak.back().Claimed; };
    UIManager::Current()->SliderPopup->QueryInput({}, 1, 9, 4, true, "How many?");
    Frames(2);
    // The same button answers the slider and claims the reward. The first press belongs to the
    // popup on top and must not reach the page; the second one does.
    Press(Engine::PadControl::A);
    EXPECT_FALSE(UIManager::Current()->SliderPopup->Owner().IsActive());
    EXPECT_FALSE(isPaid());
    Press(Engine::PadControl::A);
    EXPECT_TRUE(isPaid());
}

TEST_F(HuntingPageTests, CancelClosesTheListOfStrengthsFirst) {
    Open(0);
    // With the list open, Escape has two things it could close. The first press takes the list and
    // leaves the view, the second takes the view.
    Panel()->ToggleTiersDropdown();
    Press(Engine::Key::Escape);
    EXPECT_FALSE(Panel()->IsDropdownOpen());
    EXPECT_TRUE(UIManager::Current()->AccessView<UI::Brutals::BrutalsView>()->IsOpen());
    Press(Engine::Key::Escape);
    EXPECT_FALSE(UIManager::Current()->AccessView<UI::Brutals::BrutalsView>()->IsOpen());
}

TEST_F(HuntingPageTests, WhoTouchesTheListOfStrengthsCanGoOnWithAPad) {
    Open(0);
    // A reference into the save, so the checks below see each new choice without fetching it
    // again.
    const int& tier = Core::SaveManager::Instance->SaveDataDTO->lastChosenDailyBrutalTier;
    Panel()->ChangeTier(3);
    Panel()->ToggleTiersDropdown();
    TakeGamepad();
    // No direction was pressed since the pad was taken up, so A confirms whatever is lit. Tier 3
    // staying as it was shows that the list opens on the current choice.
    Press(Engine::PadControl::A);
    EXPECT_FALSE(Panel()->IsDropdownOpen());
    EXPECT_EQ(tier, 3) << "the chosen one was lit";
    Panel()->ToggleTiersDropdown();
    Frames(2);
    // One step up leads from 3 to 4, so higher tiers stand further up in the list.
    Press(Engine::PadControl::DPadUp);
    Press(Engine::PadControl::A);
    EXPECT_EQ(tier, 4);
}

// Hunts eleven beasts, of which the fifth is a god, and looks at the cards before and after the
// others have fallen.
TEST_F(HuntingPageTests, TheCollectionNamesWhomThePlayerMetAndTheGodsWhenAllOthersFell) {
    std::string world, brutals;
    for (int i = 0; i < 11; ++i) {
        const std::string name = "Beast" + std::to_string(i);
        // Without gravity the beasts stay where they are put, one above the other.
        world += "  " + name + ": {Body: {_gravityScale: 0}, position: 40 " + std::to_string(i) + ", Enemy: {_name: " + name + "}}\n";
        brutals += "{Brutal: " + name + ", IsGodBrutal: " + (i == 4 ? "true" : "false") + "}, ";
    }
    world += "  Hunts: {template: world/Hunts, World.BrutalManager: {_worldBrutals: [" + brutals + "]}, ";
    StartWorldWithInterface(world + "World.ReincarnateEnemyManager: {_enemy: }}\n");
    SettleWorld();
    const auto view = UIManager::Current()->AccessView<UI::Brutals::BrutalsView>();
    const auto open = [&] {
        UIManager::Current()->OpenView<UI::Brutals::BrutalsView>();
        view->OpenTab(0);
        Frames(2);
    };
    // Joins the names on the cards in the order they are found, each followed by a space; hence
    // the space at the end of the expected strings.
    const auto names = [] {
        std::string all;
        for (const auto& card : Find<UI::Brutals::WorldBrutalsPanel>()->Owner().FindAllBelow<UI::Brutals::WorldBrutalsPanelCard>())
            all += card->NameLabel()->Text() + " ";
        return all;
    };
    const auto& hunted = BrutalManager::Instance->WorldBrutals();
    hunted[10].Brutal->Discovered = true;
    open();
    // Ten cards for eleven beasts: the god is left out altogether, not shown as unknown. Beast10
    // is the one that was discovered.
    EXPECT_EQ(names(), "??? ??? ??? ??? ??? ??? ??? ??? ??? Beast10 ");
    // Four in a row, ten in all.
    TakeGamepad();
    using enum Engine::PadControl;
    // Ten cards make rows of four, four and two. The walk goes to the end of the first row and
    // then down twice, where the short last row has no card straight below. It must still end on
    // Beast10, the last card.
    for (const auto direction : {DPadRight, DPadRight, DPadRight, DPadDown, DPadDown, DPadRight, A}) {
        Press(direction);
        Frames(1);
    }
    EXPECT_EQ(Thing("Somebody")->ChildByName("Name")->Get<Engine::UiText>()->Text(), "Beast10");
    view->CloseViaViewManager();
    Frames(2);

    for (const auto& each : hunted) each.Brutal->TimesKilled = each.IsGodBrutal ? 0 : 1;
    open();
    EXPECT_EQ(names(), "??? ??? ??? ??? ??? ??? ??? ??? ??? ??? Beast10 ");
}

// Plays days with a single challenge, won by duels, against a simulated server and a clock that
// the test can move. Each test begins in a fresh world.
class ChallengeTests : public InterfaceTest {
protected:
    ChallengeTests() {
        StartWorldWithInterface(std::string(WayBelow) + R"(
  Duels: {ChallengeManager: {_challenges: [{type: PvpWinChallenge, _id: 7}]}}
  Backend: {FirebaseWrapper: }
)");
        SettleWorld();
    }
    static void WinDuel() {
        // Fetched on every call, so after midnight the win goes to whatever the save holds as the
        // day's stats by then.
        auto& today = *Core::SaveManager::Instance->SaveDataDTO->dailyStats;
        today.SetPvpWins(today.PvpWins() + 1);
    }
    void Wait(int seconds) {
        // 301 seconds come to 3010 rounds of one frame each, far fewer than at the usual pace.
        for (int i = 0; i < 10 * seconds; ++i) {  // in long frames: nobody looks
            Clock.Advance(0.08);
            Frames(1);
        }
    }
    void GoToNextDay() {
        // Jumps to the very start of the next day, then gives the game a second to notice.
        Clock.SetUtcTicks(Engine::DateTime::Today().AddDays(1).Ticks());
        Seconds(1);
    }
    int Payments() const {
        // Counts payments by the money they leave: 400 means two. The division drops any rest
        // below 200, so this holds as long as the challenge is the only thing that brings or costs
        // that much.
        return static_cast<int>(Services::Instance->Player->GetCharacterStat(Character::CharacterStat::PrimaryCurrency)) / Pay;
    }

    static constexpr int Pay = 200;  // of somebody without a level
};

TEST_F(ChallengeTests, EachDayIsPaidOnceWhateverStandsInTheWay) {
    auto& trouble = Engine::Cloud::Simulated;
    const auto dungeons = World::Dungeons::DungeonManager::Instance;
    const struct {
        const char* Situation;
        std::function<void()> Begins;
        // 1 means paid within the first second, in spite of the situation. Higher values are how
        // long to wait once the trouble is over, which is far shorter after a dungeon than after a
        // failed try with the server.
        int SecondsUntilPaid;
    } cases[] = {
        {"nothing", [] {}, 1},
        {"a clock that was turned", [&] { trouble.ServerAhead = 6 * 60'000; }, 301},
        {"a silent server", [&] { trouble.Refusal = "Nobody is here."; }, 301},
        {"a dungeon", [&] { dungeons->CurrentDungeon = Engine::Object::Create("Room")->Add<World::Dungeons::Dungeon>(); }, 6},
    };
    int days = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Situation);
        c.Begins();
        WinDuel();
        Seconds(1);
        // Only the first case is paid by now; the others must still be held back by what stands in
        // the way.
        EXPECT_EQ(Payments(), days + (c.SecondsUntilPaid == 1 ? 1 : 0));
        // The trouble ends before the waiting begins, so what follows shows that the payment is
        // tried again by itself. The simulated cloud is shared, so this also keeps one case out of
        // the next.
        trouble = {};
        dungeons->CurrentDungeon = nullptr;
        Wait(c.SecondsUntilPaid);
        // One payment more than before this case, so after the fourth case there are four.
        EXPECT_EQ(Payments(), ++days);
        // A second win on a day already paid must bring nothing, even after the longest wait in
        // the table.
        WinDuel();
        Wait(301);
        EXPECT_EQ(Payments(), days);
        GoToNextDay();
        EXPECT_EQ(Payments(), days) << "the new day has its own duels";
    }
}

TEST_F(ChallengeTests, WhatWasWonBeforeMidnightTakesNothingFromTheNextDay) {
    WinDuel();
    // The second that passes in here is enough for the answer, so the old day's win is paid
    // although the date has changed.
    GoToNextDay();  // before the server has answered
    EXPECT_EQ(Payments(), 1);
    // The payment just made belongs to yesterday. Were it booked on the new day, this win would
    // find the day already paid and the count would stay at 1.
    WinDuel();
    Seconds(1);
    EXPECT_EQ(Payments(), 2);
}
