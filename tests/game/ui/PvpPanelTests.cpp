// The hub's second tab, and another player whom the same backend knows.
#include "engine/object/Enum.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FriendlyChallengeData.h"
#include "game/backend/PVPSeasonData.h"
#include "game/backend/UserData.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/CustomLineView.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/ShopView.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Challenge.h"
#include "game/progression/ChallengeManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/util/ScreenChecker.h"
#include "game/world/characters/Enemy.h"
#include "tests/game/ui/OnlineTest.h"

using namespace Engine;
using Battles::BattleController;

// Plays the hub's duel tab from both sides at once. The player acts through Panel, Hub and Popup,
// while the rival is played by the test itself, which invokes the server functions by name through
// Call. Time moves just as far as Frames, Seconds and Until let it, so the order of these calls is
// the order in which the two games act. Cloud::Simulated is shared state that makes the server
// unreachable, lets it refuse, fakes its answers or shifts its clock, and a test that goes on
// afterwards has to set it back first. Two battle controllers matter throughout: PVEInstance for
// fights in the world and PVPInstance for duels, with Instance pointing at the one in charge.
class PvpPanelTests : public OnlineTest {};

TEST_F(PvpPanelTests, ASearchLeadsToADuelAndTheDuelToANewRating) {
    EXPECT_EQ(TextOf("Content/Standing/Rank"), "Rank 20");
    Panel->FindMatch();
    Frames(5);
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Search"));
    EXPECT_FALSE(IsShown("Content/Arena/Duel/Find"));
    EXPECT_EQ(TextOf("Content/Arena/Duel/Search/Words").substr(0, 7), "Looking");
    // A second press while the first search is running must start nothing new; it just brings up
    // the notice. The duel that begins later clears that notice by itself.
    Panel->FindMatch();
    EXPECT_EQ(Notice(), "You are looking for a duel already, or in the middle of one.");
    Call("requestPVPMatch", Character());
    ASSERT_TRUE(Until(IsDuelling));
    EXPECT_EQ(Notice(), "");
    ASSERT_TRUE(Until([] { return BattleController::PVPInstance->IsBattleActive(); }));
    EXPECT_FALSE(Core::SaveManager::Instance->CanSave());

    // The rival gives up here, so the player wins. Ratings count downwards: a win takes one off,
    // and the rank falls with it from 20 to 19, the lower number being the better one.
    Call("forfeitActiveMatch", Value::MapOf({{"matchID", LastMatch()}}));
    const auto results = Find<UI::PostMatchResultsPopup>();
    ASSERT_TRUE(Until([&] { return results->Owner().IsActive(); }));
    EXPECT_FALSE(IsDuelling());
    EXPECT_EQ(Hub->UserData()->rating, 99);
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->pvpWins, 1);
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->dailyStats->PvpParticipations(), 1);
    results->Close();
    Hub->OpenTab(1);
    Seconds(3);
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Find"));
    EXPECT_EQ(TextOf("Content/Standing/Rank"), "Rank 19");
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());

    // The same two search again, but the rival forfeited before both had acted, so they are not
    // put together straight away. Twenty seconds in all must pass without a duel, and the rival's
    // game has to be heard from in between, which the test does by calling getUserData for it.
    Panel->FindMatch();
    Call("requestPVPMatch", Character());
    Seconds(15);
    Call("getUserData", {});  // as a game does that waits
    Seconds(5);
    EXPECT_FALSE(IsDuelling()) << "others go first, since he gave up before both had acted";
    Call("getUserData", {});  // as his game does while he waits
    EXPECT_TRUE(Until(IsDuelling)) << "but nobody else is in the town";
}

// Fallen, given up, late, gone: he learns what came of it, and the world is as it was.
TEST_F(PvpPanelTests, EveryDuelEnds) {
    const auto duel = BattleController::PVPInstance;
    // A lambda and not a value, because each case below has a match of its own: LastMatch() has to
    // be read when the case acts, not when the table is built.
    const auto its = [&] { return Value::MapOf({{"matchID", LastMatch()}}); };
    // Do runs while the opponent is due to move, Shown is a piece of the last message seen before
    // the duel ends, and Change is what is added to the rating. Minus one is therefore a win for
    // the player, plus one a defeat, and zero a duel that counts for nobody.
    const struct {
        const char* How;
        std::function<void()> Do;
        const char* Shown;
        int Change;  // of his rating
    } cases[] = {
        {"the other one gives up", [&] { Call("forfeitActiveMatch", its()); }, "has left the duel", -1},
        {"he gives up himself", [&] { duel->ForfeitActivePvpMatch(); }, "You have given up", 1},
        {"the games have parted",
            [&] {
                // The complaint is sent as the rival's game would send it: the match's id with the
                // reason beside it. Such a duel is called off and leaves the rating alone.
                Value complaint = its();
                complaint["complaint"] = "HealthDesync";
                Call("complainAboutActiveMatch", complaint);
            },
            "called off", 0},
        {"the other one has gone", [] {}, "has left the duel", -1},
        {"he has fallen",
            [&] {
                duel->Player->SetHealth(0);
                duel->SkipTurn();
            },
            "You have been beaten", 1},
        {"the other one has fallen, and his game is gone",
            [&] {
                // The opponent falls on the player's side, but no word of it comes from the
                // rival's game. A win isn't granted on the word of one side, so this ends as
                // called off, with the rating unchanged.
                duel->Opponent->SetHealth(0);
                duel->SkipTurn();
            },
            "called off", 0},
        {"the server has gone", [] { Cloud::Simulated.IsUnreachable = true; }, "called off", 0},
    };
    // The cases run one after the other in the same world, so the rating is compared with what it
    // was at the start of the case, and whatever a case changes must be undone before the next
    // begins.
    for (const auto& [how, act, shown, change] : cases) {
        const int before = Hub->UserData()->rating;
        Panel->FindMatch();
        Call("requestPVPMatch", Character());
        const auto isHisTurn = [&] {
            return duel->BattlePhase() == Battles::BattlePhase::Decision && duel->TurnManager()->GetTurnCharacter() == duel->Player;
        };
        const auto isOthersTurn = [&] {
            return duel->BattlePhase() == Battles::BattlePhase::Decision && duel->TurnManager()->GetTurnCharacter() == duel->Opponent;
        };
        ASSERT_TRUE(Until([&] { return isHisTurn() || isOthersTurn(); })) << how;
        // Either side may have the first move. If it is the player, he passes, so that act() meets
        // the duel in the same state in each case: waiting for the opponent.
        if (isHisTurn()) duel->TakeTurnInActivePvpMatch({"SkipTurn"});
        ASSERT_TRUE(Until(isOthersTurn)) << how;
        EXPECT_NE(Thing("Opponent's Turn")->Get<UiText>()->Text().find("is thinking"), std::string::npos) << how;
        act();
        std::string last;
        const auto label = Thing("Message");
        ASSERT_TRUE(Until([&] {
            // The message is gone once the duel is over, so its text is noted at each poll while
            // it can be seen. What remains in last is the final thing the player could read.
            if (label->IsActiveInHierarchy()) last = label->Get<UiText>()->Text();
            return !IsDuelling();
        })) << how;
        EXPECT_NE(last.find(shown), std::string::npos) << how << ": " << last;
        // The network comes back before the results are read. Left as it was after the case of the
        // lost server, it would spoil whatever follows.
        Cloud::Simulated.IsUnreachable = false;
        Seconds(4);
        const auto results = Find<UI::PostMatchResultsPopup>();
        const std::string title = results->Owner().ChildByName("Frame/Title")->Get<UiText>()->Text();
        EXPECT_NE(title.find(change < 0 ? "You have beaten"
                          : change > 0  ? "has beaten you"
                                        : "After the duel"),
            std::string::npos)
            << title;
        results->Close();
        // The duel must leave no trace but the rating: saving is allowed again, input is free, the
        // world's battles run on, and Instance points back at the world's controller.
        EXPECT_EQ(Hub->UserData()->rating, before + change) << how;
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave()) << how;
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false)) << how;
        EXPECT_FALSE(BattleController::PVEInstance->IsPaused) << how;
        EXPECT_EQ(BattleController::Instance, BattleController::PVEInstance) << how;
        // After an early forfeit the same two are kept apart for a while, as the first test shows,
        // so the next search is given somebody else to find.
        AnotherRivalComes();
    }
}

// A match doesn't ask whether it suits him.
TEST_F(PvpPanelTests, ADuelInTheMiddleOfAFightLetsItGoOnAfterwards) {
    using Battles::BattlePhase;
    const auto world = BattleController::PVEInstance, duel = BattleController::PVPInstance;
    const auto wolf = Find<::Character::Enemy>("Wolf");
    const auto player = Services::Instance->Player;
    // Being in the decision phase on his turn is not enough. While an action is being performed,
    // or once he has chosen one, another strike would be a second action in the same turn.
    const auto isHisTurn = [&] {
        return world->BattlePhase() == BattlePhase::Decision && world->TurnManager()->GetTurnCharacter() == player &&
            !world->IsPerforming && !world->PlayerHasChosenActionThisTurn;
    };
    const auto strike = [&] { world->ChooseAttack(HeldInHand::Right, 0); };
    // The duel breaks into the fight at three different points of a round. Going on afterwards
    // means something else at each: the round is being set up, a choice is awaited, or a blow is
    // under way.
    for (const BattlePhase phase : {BattlePhase::Setup, BattlePhase::Decision, BattlePhase::Performing}) {
        const std::string when = EnumName(phase);
        player->SetHealth(player->MaxHealth());
        // A fight that outlived the last round of the loop is carried on; a new one is started
        // just when none is running. The player's health is filled up first, so that he lasts
        // through the interruptions.
        if (!world->IsBattleActive()) world->StartFight(player, wolf);
        const auto isThere = [&] {
            // The decision phase comes by waiting. The other two come round again when somebody
            // acts, so the player strikes whenever he is due until the wanted phase is seen.
            if (phase != BattlePhase::Decision && isHisTurn()) strike();
            return world->BattlePhase() == phase;
        };
        ASSERT_TRUE(Until(isThere)) << when;
        Panel->FindMatch();
        Call("requestPVPMatch", Character());
        ASSERT_TRUE(Until([&] { return duel->BattlePhase() == BattlePhase::Decision; })) << when;
        EXPECT_TRUE(world->IsPaused) << when;
        // Both healths are taken once the world is paused and compared after five seconds. A
        // single blow landing behind the duel would make the pairs differ.
        const int health = wolf->Health(), own = player->Health();
        Seconds(5);
        EXPECT_EQ(std::pair(wolf->Health(), player->Health()), std::pair(health, own)) << when << ": the world waits";
        EndDuel();
        Find<UI::PostMatchResultsPopup>()->Close();
        EXPECT_EQ(BattleController::Instance, world) << when;
        // Being unpaused would not prove much. The fight has to reach the player's turn again,
        // accept a strike and finish performing it, unless that strike ends the fight.
        ASSERT_TRUE(Until(isHisTurn)) << when;
        strike();
        ASSERT_TRUE(Until([&] { return !world->IsPerforming || !world->IsBattleActive(); })) << when;
    }
    // Brings the fight to an end within a bounded number of rounds. The player is kept at full
    // health and the wolf at one point at most: 40 becomes 1, while 0 stays 0, so that a wolf
    // already beaten is not revived.
    for (int i = 0; i < 200 && world->IsBattleActive(); ++i) {
        player->SetHealth(player->MaxHealth());
        wolf->SetHealth(std::min(wolf->Health(), 1));
        // The wait also ends when the fight does, so whether it is still active is asked once more
        // before striking.
        if (Until([&] { return isHisTurn() || !world->IsBattleActive(); }) && world->IsBattleActive()) strike();
        Frames(10);
    }
    EXPECT_FALSE(world->IsBattleActive());
    Seconds(4);
    EXPECT_FALSE(UIManager::Current()->HasOpenView());
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
}

TEST_F(PvpPanelTests, ATalkIsPutAsideAndStandsWhereItStood) {
    // The runner found in the scene is put into Services as well as kept here, so that the game's
    // code and the test speak of the same one.
    const auto talks = Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
    const auto line = [] { return Find<UI::CustomLineView>()->Owner().FindBelow<UiText>(true)->Text(); };
    Hub->Close();
    talks->StartDialogue("Gossip");
    Seconds(3);
    const std::string before = line();
    // Return would normally carry the talk forward. Pressed five times during the duel, it must
    // not reach the talk, which still shows the same line afterwards.
    Duel([&] {
        for (int i = 0; i < 5; ++i) Press(Key::Return);
    });
    EXPECT_TRUE(talks->IsDialogueRunning());
    EXPECT_EQ(line(), before);
    for (int i = 0; i < 3; ++i) Press(Key::Return);
    Seconds(1);
    EXPECT_TRUE(line() != before || !talks->IsDialogueRunning()) << "it goes on";

    // Talks the conversation through to its end, so that the same one can be started afresh during
    // the next duel. The limit of ten keeps a talk that hangs from holding up the test.
    for (int i = 0; i < 10 && talks->IsDialogueRunning(); ++i) {
        Press(Key::Return);
        Seconds(1);
    }
    // Here the talk begins while the duel is already on. It has to stay in the background without
    // catching hits, and come forward afterwards at its opening line, which is what before holds.
    Duel([&] {
        talks->StartDialogue("Gossip");  // as a scene does when it ends
        Seconds(1);
        for (int i = 0; i < 5; ++i) Press(Key::Return);
        EXPECT_FALSE(talks->CanvasGroup()->BlocksHits());
    });
    EXPECT_TRUE(talks->CanvasGroup()->BlocksHits());
    EXPECT_EQ(line(), before);
}

TEST_F(PvpPanelTests, WhatIsOpenComesBackAfterwards) {
    const auto interface = UIManager::Current();
    const auto shop = interface->AccessView<UI::ShopView>();
    const auto book = interface->AccessView<CharacterView>();
    const Ref<UI::Views::View> fight = interface->AccessView<Battles::UI::BattleView>();
    Hub->Close();
    const struct {
        const char* What;
        std::function<void()> Open;
        std::function<bool()> IsOpen;
    } cases[] = {
        {"a shop", [&] { shop->OpenShop("VillageShop"); }, [&] { return shop->IsOpen(); }},
        {"the book", [&] { book->OpenViaViewManager(); }, [&] { return book->IsOpen(); }},
    };
    // Each view is opened the way the game opens it, must give way to the battle's view during the
    // duel, and must be back after it. One press of Escape then has to close it and leave input,
    // HUD and saving as if no duel had come between.
    for (const auto& [what, open, isOpen] : cases) {
        open();
        Frames(5);
        ASSERT_TRUE(isOpen()) << what;
        Duel([&] { EXPECT_TRUE(fight->IsOpen() && !shop->IsOpen() && !book->IsOpen()) << what; });
        EXPECT_TRUE(isOpen()) << what;
        EXPECT_FALSE(fight->IsOpen()) << what;
        Press(Key::Escape);
        Frames(5);
        EXPECT_FALSE(shop->IsOpen() || book->IsOpen()) << what;
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false)) << what;
        EXPECT_TRUE(interface->HUD->Owner().IsActiveInHierarchy()) << what;
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave()) << what;
    }
    // What he was asked about may not be there any more.
    const auto question = interface->ConfirmPopup;
    question->QueryInput("Sell all of them?", {});
    // A question is treated differently from the shop and the book: it goes away when the duel
    // begins and does not return.
    Duel([&] { EXPECT_FALSE(question->IsShown()); });
    EXPECT_FALSE(question->IsShown());
}

// Whoever still listened would take what the next opponent does, and in the end call off his duel.
TEST_F(PvpPanelTests, NobodyWaitsForATurnThatHasEndedOtherwise) {
    const auto duel = BattleController::PVPInstance;
    Panel->FindMatch();
    Call("requestPVPMatch", Character());
    // This check also acts: on the player's own turn it passes for him. Polled by Until, it
    // therefore brings the duel to the opponent's turn whoever begins.
    const auto isOthersTurn = [&] {
        if (duel->BattlePhase() != Battles::BattlePhase::Decision) return false;
        const bool isOwnTurn = duel->TurnManager()->GetTurnCharacter() == duel->Player;
        if (isOwnTurn) duel->TakeTurnInActivePvpMatch({"SkipTurn"});
        return !isOwnTurn;
    };
    ASSERT_TRUE(Until(isOthersTurn));
    // The duel ends while the opponent's turn is still being awaited, without that turn ever
    // arriving. This is the point at which a wait could be left behind.
    duel->Opponent->SetHealth(0);
    duel->SkipTurn();
    ASSERT_TRUE(Until([] { return !IsDuelling(); }));
    // A wait left over from the duel would show itself later, so the loading window is watched
    // second by second for 45 seconds and not looked at once.
    for (int i = 0; i < 45; ++i) {
        Seconds(1);
        ASSERT_FALSE(Thing("Loading Window")->IsActiveInHierarchy()) << "after " << i << " seconds";
    }
}

TEST_F(PvpPanelTests, NobodyIsAskedAboutADuelThatIsOver) {
    const auto question = UIManager::Current()->ConfirmPopup;
    // Fleeing asks for confirmation first. The question is left unanswered while the duel ends
    // around it, so it has to be taken down by the duel's end and not by a click.
    Duel([&] {
        BattleController::PVPInstance->Flee();
        Seconds(1);
        EXPECT_TRUE(question->IsShown());
    });
    EXPECT_FALSE(question->IsShown());
}

// Its dice would change what only one of the two games rolls.
TEST_F(PvpPanelTests, AFightThatASceneBeginsWaitsForTheEndOfTheDuel) {
    const auto world = BattleController::PVEInstance;
    Duel([&] {
        // An unchanged seed shows that the request for a fight has not touched the dice the duel
        // is rolling with.
        const int seed = Battles::BattleRandom::BattleSeed();
        world->StartFight(Services::Instance->Player, Find<::Character::Enemy>("Wolf"));
        Seconds(3);
        EXPECT_FALSE(world->IsBattleActive());
        EXPECT_EQ(Battles::BattleRandom::BattleSeed(), seed);
        EXPECT_EQ(BattleController::Instance, BattleController::PVPInstance);
    });
    // The fight was put off, not dropped: with the duel over it starts without being asked for
    // again and takes Instance back.
    EXPECT_TRUE(Until([&] { return world->BattlePhase() == Battles::BattlePhase::Decision; }));
    EXPECT_EQ(BattleController::Instance, world);
}

// The other one must not wait for ever for somebody who has gone.
TEST_F(PvpPanelTests, WhoLeavesTheWorldWhileADuelBeginsHasLostIt) {
    Panel->FindMatch();
    Call("requestPVPMatch", Character());
    // Scheduled but not necessarily begun is the moment wanted here. The scene opened next holds
    // one empty object, so the duel's world disappears while the duel is starting.
    ASSERT_TRUE(Until([] { return BattleController::PVPInstance->IsBattleScheduled; }));
    OpenScene("objects:\n  Nothing:\n");
    Seconds(5);
    EXPECT_FALSE(Backend::FirebaseWrapper::Instance->IsSubscribedToActiveMatches()) << "else he could never search again";
    // Call speaks for the rival, so this is the rival's rating as the server has it, not the
    // player's.
    const auto rating = [&] { return *Call("getUserData").Find("userData")->Find("rating")->Integer(); };
    Value late = Value::MapOf({{"matchID", LastMatch()}, {"complaint", "OpponentDidNotTakeTurn"}});
    // The rival moves, the server's clock jumps ahead, and the rival complains that no answer
    // came. If that settles nothing, the rating is still 100 and it is tried again, three times at
    // most. A win for him brings it to 99.
    for (int i = 0; i < 3 && rating() == 100; ++i) {
        Call("takeTurnInActiveMatch", Value::MapOf({{"matchID", LastMatch()}, {"turnData", R"({"actions":["SkipTurn"]})"}}));
        Cloud::Simulated.ServerAhead += 70'000;
        Call("complainAboutActiveMatch", late);
    }
    EXPECT_EQ(rating(), 99);
}

TEST_F(PvpPanelTests, WhoStopsSearchingIsNotFound) {
    Panel->FindMatch();
    Frames(5);
    // With the server refusing, the search cannot be taken back. The panel must go on showing it
    // and give the server's reason, and pressing twice must do no harm.
    Cloud::Simulated.Refusal = "Not now.";
    Panel->AbortSearch();
    Panel->AbortSearch();
    Frames(5);
    EXPECT_EQ(Notice(), "The search goes on. Not now.");
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Search"));
    Cloud::Simulated.Refusal = "";
    Popup().ResetAndHide();
    Panel->AbortSearch();
    Frames(5);
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Find"));
    Call("requestPVPMatch", Character());
    Seconds(1);
    EXPECT_FALSE(IsDuelling());
    // The rival's own request is withdrawn as well; otherwise he would still be waiting and be
    // found by the search below, which is meant to find nobody.
    Call("cancelPVPMatchRequest");

    // Nobody comes, and then he leaves the world in the middle of a search.
    Panel->FindMatch();
    // A search gives up after five minutes: it is still shown after 299 seconds and gone at about
    // 301.
    Seconds(299);
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Search"));
    Seconds(2);
    EXPECT_TRUE(IsShown("Content/Arena/Duel/Find"));
    Panel->FindMatch();
    Frames(5);
    // Character() is called before the scene is replaced, so that the request below does not
    // depend on anything that disappears with it. That no match comes of it shows that leaving has
    // withdrawn the search.
    const Value character = Character();
    OpenScene("objects:\n  Nothing:\n");
    Frames(5);
    Call("requestPVPMatch", character);
    EXPECT_TRUE(HasNoMatch());
}

TEST_F(PvpPanelTests, ASearchOutlastsAHubThatStartsAnew) {
    // The server knows the name but fails at everything else, so the restarted hub ends up without
    // user data. The search begun before must survive this and still be found once the hub has
    // started properly.
    Cloud::Simulated.Answer = [](const std::string& function, const Value&) {
        return Value::FromJson(function == "getDisplayName" ? R"({"success":true,"displayName":"Ann"})" : R"({"success":false})");
    };
    Panel->FindMatch();
    Hub->OnRetryButtonClicked();
    Seconds(12);
    ASSERT_FALSE(Hub->UserData());
    Cloud::Simulated.Answer = {};
    Hub->OnRetryButtonClicked();
    Seconds(12);
    Call("requestPVPMatch", Character());
    EXPECT_TRUE(Until(IsDuelling));
}

TEST_F(PvpPanelTests, AChallengeIsAnsweredAskedAboutOrDeclinedWithoutAWord) {
    // Finds out what became of a challenge by revoking it as the rival. An answer with a message
    // means there was nothing left to revoke, since it had already been declined; one without
    // means that it was still open until now.
    const auto offer = [&](const std::string& id) {
        Frames(5);
        const Value me = Value::MapOf({{"matchID", id}});
        return Call("revokeFriendlyChallenge", me).Find("message") ? "over" : "withdrawn";
    };
    // Each refuses by itself.
    const std::pair<const char*, std::pair<std::function<void()>, std::function<void()>>> reasons[] = {
        {"blocked",
            {[&] { Backend::BlockedPlayersManager::BlockPlayer(RivalId()); },
                [&] { Backend::BlockedPlayersManager::UnblockPlayer(RivalId()); }}},
        {"switched off",
            {[] { Util::CustomPrefs::SetBool("Allow Friendly Challenges", false); },
                [] { Util::CustomPrefs::SetBool("Allow Friendly Challenges", true); }}},
        {"searching", {[&] { Panel->FindMatch(); }, [&] { Panel->AbortSearch(); }}},
    };
    for (const auto& [why, switches] : reasons) {
        switches.first();
        Frames(5);
        EXPECT_STREQ(offer(Challenge()), "over") << why;
        EXPECT_EQ(Notice(), "") << why;
        // Sent and revoked with no frame between, so the player's game hears of both together.
        // Neither the question nor the news of its withdrawal may appear.
        Call("revokeFriendlyChallenge", Value::MapOf({{"matchID", Challenge()}}));  // before he could be asked
        Frames(5);
        EXPECT_EQ(Notice(), "") << why;
        Cloud::Simulated.ServerAhead += 61'000;  // he may challenge again
        switches.second();
        Frames(5);
    }
    // With every reason lifted again, the same challenge does bring up the question. Without this,
    // the silence above could also mean that challenges never arrive.
    const std::string id = Challenge();
    Frames(5);
    EXPECT_NE(Notice().find("challenges you to a duel"), std::string::npos);
    EXPECT_STREQ(offer(id), "withdrawn");
    Frames(5);
    EXPECT_EQ(Notice(), "The challenge was withdrawn.");
    Popup().Cancel();

    Challenge();
    Frames(5);
    Popup().Confirm();
    ASSERT_TRUE(Until(IsDuelling));
    ASSERT_TRUE(Until([] { return BattleController::PVPInstance->IsBattleActive(); }));
    // A duel between friends ends by forfeit like the others, but shows no results and must leave
    // no subscription to matches behind.
    Call("forfeitActiveMatch", Value::MapOf({{"matchID", LastMatch()}}));
    ASSERT_TRUE(Until([] { return !IsDuelling(); }));
    Seconds(3);
    EXPECT_FALSE(Find<UI::PostMatchResultsPopup>()->Owner().IsActive()) << "nothing was at stake";
    EXPECT_FALSE(Backend::FirebaseWrapper::Instance->IsSubscribedToActiveMatches());
}

TEST_F(PvpPanelTests, WhoComesBackAsAGuestIsChallengedAsOne) {
    const std::string before = Me();
    Backend::FirebaseWrapper::Instance->Logout();
    Frames(5);
    Hub->OnRetryButtonClicked();
    Seconds(2);
    // Starting again after the logout gives the player a new id. The challenge must reach him
    // under that one, so the game has to listen anew and not under the old id.
    ASSERT_NE(Me(), before);
    ASSERT_EQ(Hub->UserData()->uid, Me());
    Challenge();
    Frames(5);
    EXPECT_NE(Notice().find("challenges you to a duel"), std::string::npos) << Notice();
}

TEST_F(PvpPanelTests, WhoChallengesHearsWhatBecomesOfIt) {
    // Sends a challenge, checks that the player is told to wait, and returns its document. The
    // lambda answer calls this itself, so each answer belongs to a fresh challenge.
    const auto challenge = [&] {
        Clock.Advance(0.1);  // the newest one is the last
        Panel->SendFriendlyChallengeAsync(RivalId());
        Frames(10);
        EXPECT_NE(Notice().find("Waiting for an answer"), std::string::npos) << Notice();
        return LastChallenge();
    };
    const auto answer = [&](const char* response) {
        Call("respondToFriendlyChallenge", Value::MapOf({{"matchID", challenge().Id}, {"response", response}}));
        Frames(5);
    };
    answer("reject");
    EXPECT_EQ(Notice(), "Your challenge was declined.");
    Popup().Cancel();
    challenge();
    Popup().Confirm();
    Frames(10);
    EXPECT_EQ(Notice(), "") << "he has called it off";

    // Accepted, but nobody opens the arena.
    Document lost = challenge();
    // The acceptance is written straight into the store, so the server function that would accept
    // it never runs. The player must not wait for ever: after 62 seconds the notice and the
    // subscription are both gone.
    lost.Data["accepted"] = true;
    _town->Data().Set("FriendlyChallenges", lost.Id, lost.Data);
    Frames(5);
    EXPECT_NE(Notice().find("accepted"), std::string::npos);
    Seconds(62);
    EXPECT_EQ(Notice(), "");
    EXPECT_FALSE(Backend::FirebaseWrapper::Instance->IsSubscribedToActiveMatches());

    answer("accept");
    ASSERT_TRUE(Until(IsDuelling));
    EXPECT_EQ(Notice(), "");
    EndDuel();

    // His line was silent when the other one accepted. An earlier duel, which broke off, is still open.
    Document earlier = Match();
    // A copy of the last match is made to look like a running one of just now. When the next duel
    // starts, the game has two to choose from and must join the one that belongs to the challenge.
    earlier.Data["matchState"] = "STARTED";
    earlier.Data["createdAtUnix"] = TownTime();
    _town->Data().Set("ActiveMatches", "0 broken off", earlier.Data);
    const std::string id = challenge().Id;
    // Listening is stopped before the rival accepts, so the news goes unheard for 30 seconds. It
    // is then handed to the panel by hand, as the listener would have done, and must still lead
    // into the duel.
    Backend::FirebaseWrapper::Instance->UnsubscribeFromFriendlyChallengeListeners();
    Call("respondToFriendlyChallenge", Value::MapOf({{"matchID", id}, {"response", "accept"}}));
    Seconds(30);
    const Document accepted = LastChallenge();
    Panel->OnFriendlyChallengeChanged(
        Backend::FriendlyChallengeData::FromDocument({DocumentChange::Kind::Modified, accepted.Id, accepted.Data}),
        DocumentChange::Kind::Modified);
    ASSERT_TRUE(Until(IsDuelling));
    EXPECT_EQ(BattleController::PVPInstance->ActiveMatch()->id, LastMatch());
    EndDuel();
}

TEST_F(PvpPanelTests, TwoWhoChallengeEachOtherAreInOneDuel) {
    Panel->SendFriendlyChallengeAsync(RivalId());
    Frames(10);
    // The order matters: the player's own id has to be read before the rival's challenge is made,
    // since that one would then be the last.
    const std::string own = LastChallenge().Id, others = Challenge();
    Frames(5);
    EXPECT_NE(Notice().find("challenges you to a duel"), std::string::npos);
    // Both challenges are accepted, the rival's by the player and the player's by the rival. Just
    // one match may come of it, with no notice and no subscription left over.
    Popup().Confirm();
    Call("respondToFriendlyChallenge", Value::MapOf({{"matchID", own}, {"response", "accept"}}));
    ASSERT_TRUE(Until(IsDuelling));
    EndDuel();
    EXPECT_EQ(Matches().size(), 1u);
    EXPECT_EQ(Notice(), "");
    EXPECT_FALSE(Backend::FirebaseWrapper::Instance->IsSubscribedToActiveMatches());
}

TEST_F(PvpPanelTests, AnEndedSeasonGivesWayToTheNextAndItsChest) {
    const auto season = Hub->PvpSeasonData();
    // Turns days into clock ticks, ten million to the second. Fractions are welcome: 11 / 1440.0
    // is eleven minutes.
    const auto day = [](double days) { return static_cast<std::int64_t>(days * 86'400 * 1e7); };
    EXPECT_EQ(TextOf("Content/Standing/Season"), "Season 1 ends in 29 days, 23 h");
    // Of the 29 days and 23 hours, 29 and a half days pass, which leaves somewhat over eleven
    // hours. The text must change from days to hours by itself.
    Clock.SetUtcTicks(Clock.UtcTicks() + day(29.5));
    Seconds(2);
    EXPECT_EQ(TextOf("Content/Standing/Season").substr(0, 19), "Season 1 ends in 11");
    // One second past the end. The panel hides its content until the server has named the next
    // season, so it stays hidden as long as nobody can be reached and returns within 70 seconds of
    // the connection.
    Clock.SetUtcTicks(season->SeasonEndsAt().Ticks() + 10'000'000);
    Seconds(1);
    EXPECT_FALSE(IsShown("Content"));
    EXPECT_EQ(TextOf("Loading").substr(0, 19), "The season is over.");
    Cloud::Simulated.IsUnreachable = true;
    Clock.SetUtcTicks(Clock.UtcTicks() + day(11 / 1440.0));
    Seconds(10);
    EXPECT_FALSE(IsShown("Content"));
    Cloud::Simulated.IsUnreachable = false;
    Seconds(70);
    EXPECT_TRUE(IsShown("Content"));
    EXPECT_EQ(Hub->PvpSeasonData()->currentSeason, 2);

    Hub->UserData()->hasSeasonalChestToOpen = true;
    Panel->UpdatePanel();
    const auto talks = Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
    talks->StartDialogue("Gossip");
    Frames(5);
    Panel->TryOpenSeasonChest();
    EXPECT_EQ(Notice().substr(0, 32), "This is no place to open a chest") << "not in a talk";
    Popup().Cancel();
    for (int i = 0; i < 10 && talks->IsDialogueRunning(); ++i) {
        Press(Key::Return);
        Seconds(1);
    }
    Cloud::Simulated.IsUnreachable = true;
    // An attempt that fails must cost nothing: the chest can still be opened, and the input is not
    // left blocked by the attempt.
    Panel->TryOpenSeasonChest();
    Seconds(10);
    EXPECT_TRUE(IsShown("Content/Arena/Chest/Open")) << "offline it stays for later";
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    Cloud::Simulated.IsUnreachable = false;
    Cloud::Simulated.Answer = [](const std::string&, const Value&) {
        return Value::FromJson(R"({"success":true,"rewards":{"gold":700,"shards":20}})");
    };
    const int gold = Services::Instance->Player->PrimaryCurrency();
    // Two presses before the first answer is in must pay once: 700 more gold, not 1400.
    Panel->TryOpenSeasonChest();
    Panel->TryOpenSeasonChest();
    Frames(5);
    EXPECT_EQ(Services::Instance->Player->PrimaryCurrency(), gold + 700);
    EXPECT_FALSE(IsShown("Content/Arena/Chest/Open"));
}

TEST_F(PvpPanelTests, TeethAndRankEndWhereTheNewRatingHasThem) {
    const auto results = Find<UI::PostMatchResultsPopup>();
    const auto page = results->Owner().ChildByName("Frame/Page");
    const auto ranks = page->ChildByName("Window/Ranks")->Get<RectTransform>();
    // Filled teeth are the white ones, and their number is 5 minus the remainder of the rating by
    // 5: a rating of 12 fills 3, 11 fills 4, 10 all 5 and 9 just 1.
    const auto teeth = [&] {
        int filled = 0;
        for (int i = 1; i <= 5; ++i)
            if (page->ChildByName("Jaw/Tooth " + std::to_string(i))->Get<Image>()->Color() == Color::White) ++filled;
        return filled;
    };
    // The rank changes where the rating passes a multiple of five. From 10 to 9 the player moves
    // up one rank and begins again with a single tooth; from 9 to 10 he drops back to a full jaw.
    const struct {
        int Before, After, Teeth, Rank;  // 1: the better rank, above the old one
    } cases[] = {{12, 11, 4, 0}, {11, 12, 3, 0}, {10, 9, 1, 1}, {9, 10, 5, -1}, {12, 12, 3, 0}};
    for (const auto& [before, after, filled, rank] : cases) {
        results->ShowResults(before, after);
        Seconds(4);
        EXPECT_EQ(teeth(), filled) << before;
        // The strip is three ranks high, so one rank is a third of its height: one rank up moves
        // it by minus a third, one rank down by plus a third, and an unchanged rank leaves it at
        // zero.
        EXPECT_NEAR(ranks->AnchoredPosition().Y, -rank * ranks->Height() / 3, 0.1f) << before;
        // Whoever doesn't wait for the end sees nothing of it the next time.
        results->ShowResults(9, 10);
        // Closed after two seconds, where the checks above wait four. The next case then shows
        // whether anything of the broken-off display has remained.
        Seconds(2);
        results->Close();
    }
}

TEST_F(PvpPanelTests, TheWinnersPayIsToldBesideTheResults) {
    Object::Create("Screen Checker")->Add<Util::ScreenChecker>();
    const auto results = Find<UI::PostMatchResultsPopup>();
    const auto notices = Services::Instance->NotificationsManager;
    // Four screens, each upright and on its side, from a long narrow phone to one that is nearly
    // square. Where there is little room beside or above the window, the notice is most likely to
    // be pushed over it or off the screen.
    for (const auto& [width, height] : {std::pair(1080, 2400), {1080, 1920}, {1620, 2160}, {1812, 2176}})
        for (const auto side : {DeviceOrientation::Portrait, DeviceOrientation::LandscapeLeft}) {
            Screen::SetAllowedSides({});
            Screen::Simulate(Screen::Device{width, height, {}, side});
            Seconds(1);
            results->ShowResults(10, 9);
            notices->AddNotification("+400 Gold", UI::NotificationType::Rewards);
            Seconds(2);
            const Rect window = RectTransform::Of(*results->Owner().ChildByName("Frame"))->WorldBounds();
            const Rect notice = RectTransform::Of(*notices->Owner().ChildByName("Plain"))->WorldBounds();
            const bool isOnScreen = notice.Y >= 0 && notice.Top() <= Screen::Size().Y;
            EXPECT_TRUE(isOnScreen && !notice.Overlaps(window)) << Screen::Width() << " x " << Screen::Height();
            results->Close();
            Seconds(4);
        }
}

TEST_F(PvpPanelTests, UprightADuelIsSeenBelowTheChat) {
    Object::Create("Screen Checker")->Add<Util::ScreenChecker>();
    Screen::SetAllowedSides({});
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
    Seconds(1);
    Hub->ToggleFullscreen();
    ASSERT_TRUE(Hub->IsFullscreen());
    // The hub stays open during the duel but has to give up the full screen, which would cover the
    // fight.
    Duel([&] {
        EXPECT_TRUE(Hub->IsOpen());
        EXPECT_FALSE(Hub->IsFullscreen()) << "his clock runs";
    });
}

TEST_F(PvpPanelTests, AStrangerIsReportedOnceAndHisPageOpensAnew) {
    const auto page = UIManager::Current()->InspectOnlineCharacter;
    // Opens a player's page, gives the answer two seconds to arrive, and tells whether the page
    // can be seen.
    const auto open = [&](const std::string& who) {
        page->OpenUserId(who, who == Me(), true);
        Seconds(2);
        return page->Owner().IsActiveInHierarchy();
    };
    const auto report = [&] {
        page->ReportPlayerButtonPressed();
        Popup().Confirm();
        Seconds(30);
        return Notice();
    };
    ASSERT_TRUE(open(RivalId()));
    Cloud::Simulated.IsUnreachable = true;
    EXPECT_EQ(report(), "Your report did not get through. Nobody answers. Is your device online?") << "it may be tried again";
    Cloud::Simulated.IsUnreachable = false;
    Popup().Cancel();
    EXPECT_EQ(report().substr(0, 9), "Thank you");
    Popup().Cancel();
    // This time no confirmation is given: the refusal comes at once on pressing the button,
    // because the last report got through. The failed one before it did not count.
    page->ReportPlayerButtonPressed();
    EXPECT_EQ(Notice(), "You have reported this player already.");
    Popup().Cancel();

    ASSERT_TRUE(open(Me()));
    EXPECT_TRUE(open("nobody")) << "what he looked at stays";
    Popup().Cancel();
    page->CloseButtonPressed();
    // Closed again before the answer has come. When it does arrive, it must not open the page
    // behind the player's back, and the next proper opening must still work.
    page->OpenUserId(RivalId(), false, true);
    page->CloseButtonPressed();
    Seconds(2);
    EXPECT_FALSE(page->Owner().IsActive());
    EXPECT_TRUE(open(RivalId()));
    page->CloseButtonPressed();
    Hub->Close();
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
}

class DuelBelowGroundTests : public OnlineTest {
protected:
    DuelBelowGroundTests() : OnlineTest(WayBelow) {}
};

// Only friends can find him there. He fights as who he is in the world, with what he has there.
TEST_F(DuelBelowGroundTests, AFriendsDuelLeavesTheRunAsItWas) {
    using World::Dungeons::DungeonManager;
    const auto services = Services::Instance;
    services->DungeonPlayer = FindFirst<::Character::DungeonPlayer>(true);
    constexpr int Potion = 34;
    const auto count = [](const Ref<::Character::Player>& player) {
        return std::ranges::count_if(player->Inventory, [](const auto& item) { return item->ItemID == Potion; });
    };
    // Two characters carry the same potion, the one of the world and the one of the dungeon, so
    // that it can be told afterwards whose supply the duel has used up.
    services->Player->AddItemToInventory(Potion, ItemSlotType::Consumable1);
    DungeonManager::Instance->EnterDungeon();
    ASSERT_TRUE(Until([] { return !DungeonManager::IsLoadingOrUnloadingDungeon(); }));
    const Ref<::Character::Player> diver = services->DungeonPlayer;
    diver->AddItemToInventory(Potion, ItemSlotType::Consumable1);
    Seconds(2);
    Panel->FindMatch();
    EXPECT_NE(Notice(), "") << "nobody searches here";
    Popup().Cancel();
    Hub->UserData()->hasSeasonalChestToOpen = true;
    Panel->UpdatePanel();
    Panel->TryOpenSeasonChest();
    EXPECT_NE(Notice(), "") << "nor is the season's chest opened, which is the world's";
    Popup().Cancel();
    const Vector3 place = diver->Owner().Position();
    // What blocks input below ground is counted before the duel and compared after it; the number
    // need not be zero, just the same.
    const int blocking = Util::InputBlocking::BlockingUiCount();
    Challenge();
    Frames(5);
    Popup().Confirm();
    const auto duel = BattleController::PVPInstance;
    ASSERT_TRUE(Until([&] { return duel->BattlePhase() == Battles::BattlePhase::Decision; }));
    const Vector3 middle = (duel->Player->Owner().Position() + duel->Opponent->Owner().Position()) * 0.5f;
    EXPECT_NEAR(middle.X, duel->Owner().Position().X, 0.5f) << "on the hill, not beside it";
    // Notes the world character's potion as used up in this duel. After the end his is gone and
    // the diver still has his own, hence the pair of 0 and 1.
    duel->ConsumedConsumables[services->Player->GetInventoryItemInSlot(ItemSlotType::Consumable1)] = ItemSlotType::Consumable1;
    EndDuel();
    EXPECT_TRUE(DungeonManager::IsInDungeon());
    EXPECT_EQ(::Character::Player::Current(), diver);
    EXPECT_EQ(diver->Owner().Position(), place);
    EXPECT_EQ(std::pair(count(services->Player), count(diver)), std::pair(0l, 1l));
    EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), blocking);
}

class DuelTaskTests : public OnlineTest {
protected:
    DuelTaskTests() : OnlineTest("  Tasks: {template: templates/Challenges}\n") {}
};

TEST_F(DuelTaskTests, TheDaysDuelsAreCountedOnItsPapers) {
    const auto isDone = [](int paper) { return Challenges::ChallengeManager::Instance->GetChallenge(paper)->AreRequirementsMet(); };
    // One duel fulfils the paper for winning but not the one for taking part twice, which needs
    // the second. The paper for winning is then claimed without the test doing anything for it.
    constexpr int TakingPartTwice = 6, Winning = 7;
    EXPECT_FALSE(isDone(Winning));
    Duel();
    EXPECT_TRUE(isDone(Winning));
    EXPECT_FALSE(isDone(TakingPartTwice));
    Duel();
    EXPECT_TRUE(isDone(TakingPartTwice));
    EXPECT_TRUE(Until([] { return Challenges::ChallengeManager::Instance->GetChallenge(Winning)->IsClaimed(); }));
}
