// The connection fails, or the phone sleeps, at any moment from the search to the results. The other one's game goes on meanwhile.
#include "engine/object/Application.h"
#include "engine/object/Loop.h"
#include "game/backend/UserData.h"
#include "game/battles/BattleTurnManager.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/SaveManager.h"
#include "tests/game/ui/OnlineTest.h"

using namespace Engine;
using Battles::BattleController, Battles::BattlePhase;

enum class Moment { BeforeSearch, Search, SetUp, OwnTurn, SendingTurn, TurnOnItsWayBack, OthersTurn, End, Results };
// In the order of Moment, since PlayThrough turns its index into one: 3 is OwnTurn and "in his
// turn".
static constexpr const char* Moments[] = {"before the search", "in the search", "as the duel is set up", "in his turn",
    "as he sends his turn", "as his turn comes back", "in the other's turn", "as the other gives up", "before the results"};
// ShortLoss lasts 8 seconds and LongLoss 80. Sleep stops his game for a minute and leaves him 2
// more seconds without a network.
enum class Trouble { ShortLoss, Sleep, LongLoss };

class LostConnectionTests : public OnlineTest {
protected:
    // Duels begin with effects that change health by themselves; afterwards, skipping turns leaves it alone.
    static constexpr int FirstQuietTurn = 6, LastTurn = 10;

    // A frame of his game, in which he skips his turns, and of the other one's, which does the same and complains as any game does.
    void Play() {
        // The end time isn't cleared here, which keeps Reach from causing a second trouble in the
        // same duel.
        if (_troubleEnds > 0 && TownTime() >= _troubleEnds) Cloud::Simulated.IsUnreachable = false;
        Clock.Advance(0.2);
        Loop::RunFrame();
        // Once they have met the rival stops asking, or he would start another match as soon as
        // this one is over.
        if (IsDuelling()) _isRivalSearching = false;
        if (Duel->IsBattleScheduled) Reach(Moment::SetUp);
        if (Duel->BattlePhase() == BattlePhase::Decision) Decide();
        // Every third frame, so the rival acts each 0.6 seconds of the game's time.
        if (++_frame % 3 == 0) PlayRival();
    }
    void Decide() {
        const int turn = Duel->TurnManager()->CurrentTurn;
        const bool isOwn = Duel->TurnManager()->GetTurnCharacter() == Duel->Player;
        _health = {Duel->Player->Health(), Duel->Opponent->Health()};
        // Turned so that whoever begins comes first: with 50 for him and 40 for a rival who
        // begins, _health is (50, 40) and this is (40, 50).
        if (turn == 1) _healthAtStart = isOwn ? _health : std::pair(_health.second, _health.first);
        if (turn >= FirstQuietTurn) Reach(isOwn ? Moment::OwnTurn : Moment::OthersTurn);
        if (!isOwn || turn == _lastOwnTurn || Duel->PlayerHasChosenActionThisTurn) return;
        // He thinks for five frames, one second, before he skips. The turn's number is remembered
        // then, so that it isn't sent twice.
        if (++_framesOfTurn < 5) return;
        _framesOfTurn = 0;
        _lastOwnTurn = turn;
        if (turn >= FirstQuietTurn) Reach(Moment::SendingTurn);
        Duel->TakeTurnInActivePvpMatch({"SkipTurn"});
        // Right after the call, so the connection fails while the turn's answer is still to come.
        if (turn >= FirstQuietTurn) Reach(Moment::TurnOnItsWayBack);
    }
    void PlayRival() {
        const auto matches = Matches();
        // A finished match counts as none. The rival asks for a new one only until the duel has
        // begun.
        if (matches.empty() || *matches[0].Data.Find("matchState")->Text() == "COMPLETED") {
            if (_isRivalSearching) Call("requestPVPMatch", Character());
            return;
        }
        const Document& match = matches[0];
        const auto number = [&](const char* key) { return *match.Data.Find(key)->Integer(); };
        // In milliseconds, like all times of the town.
        const std::int64_t waited = TownTime() - number("lastTurnAt");
        Value payload = Value::MapOf({{"matchID", match.Id}});
        if (number("turnIndex") >= LastTurn) {
            // The rival gives up from turn 10 on, which brings the duel to an end. The trouble
            // comes first, so the news of it meets a broken connection.
            Reach(Moment::End);
            Call("forfeitActiveMatch", payload);
        } else if (*match.Data.Find("currentTurn")->Text() != RivalId()) {
            payload["complaint"] = "OpponentDidNotTakeTurn";
            // When it isn't the rival's turn he waits 40 seconds and then complains. A loss of 8
            // seconds stays below that, a sleep of 60 doesn't.
            if (waited > 40'000) Call("complainAboutActiveMatch", payload);
        } else if (waited > (number("turnIndex") == 0 ? 12'000 : 4000)) {
            const bool isA = *match.Data.FindPath("playerA.uid")->Text() == RivalId();
            // On turn 0 the rival is the one who begins, so his own health is the first of
            // _healthAtStart. Later _health holds the player's first and the rival's second.
            const auto [others, own] = number("turnIndex") == 0 ? std::pair(_healthAtStart.second, _healthAtStart.first) : _health;
            // The match knows the two as A and B, whoever began, so the values are sorted by the
            // rival's side.
            payload["turnData"] = Value::MapOf({{"actions", Value::List{"SkipTurn"}}, {"playerAHealthAtStart", isA ? own : others},
                                                   {"playerBHealthAtStart", isA ? others : own}})
                                      .ToJson();
            Call("takeTurnInActiveMatch", payload);
        }
    }

    void Reach(Moment moment) {
        // Acts at the chosen moment and once for each Prepare; later calls for the same moment
        // find _troubleEnds set.
        if (moment != _moment || _troubleEnds > 0) return;
        Cloud::Simulated.IsUnreachable = true;
        _troubleEnds = TownTime() + (_trouble == Trouble::LongLoss ? 80'000 : 8000);
        if (_trouble != Trouble::Sleep) return;
        Application::SetPaused(true);
        // His own loop stands still for these sixty steps of a second, while the clock and the
        // rival go on. If it was his turn, the rival's complaint falls into this time.
        for (int second = 0; second < 60; ++second) {
            Clock.Advance(1);
            PlayRival();
        }
        Application::SetPaused(false);
        _troubleEnds = TownTime() + 2000;  // until the phone has found its network again
    }
    void Prepare(Moment moment, Trouble trouble) {
        _moment = moment;
        _trouble = trouble;
        // Zero makes Reach ready again. Turn numbers start over with each duel, so the last own
        // turn has to be forgotten too.
        _troubleEnds = 0;
        _lastOwnTurn = 0;
        _isRivalSearching = true;
    }
    void PlayThrough(Trouble trouble);
    bool HasTrouble() const { return _troubleEnds > 0 && TownTime() < _troubleEnds; }

    const Ref<BattleController> Duel = BattleController::PVPInstance;

private:
    Moment _moment = {};
    Trouble _trouble = {};
    std::int64_t _troubleEnds = 0;
    std::pair<int, int> _health, _healthAtStart;  // his and the other's; of whoever begins and of the other
    bool _isRivalSearching = false;
    int _frame = 0, _lastOwnTurn = 0, _framesOfTurn = 0;
};

void LostConnectionTests::PlayThrough(Trouble trouble) {
    const auto message = Thing("Message");
    const auto results = Find<UI::PostMatchResultsPopup>();
    // Counts seconds of the town, not real ones. The condition is asked once more at the end, so
    // what came true in the last frame still counts.
    const auto playUntil = [&](const auto& holds, int seconds) {
        const std::int64_t end = TownTime() + seconds * 1000;
        while (!holds() && TownTime() < end) Play();
        return holds();
    };
    for (int i = 0; i < static_cast<int>(std::size(Moments)); ++i) {
        const char* const when = Moments[i];
        // The rating is compared over the whole duel, whatever happens to the connection in
        // between.
        const int before = Hub->UserData()->rating;
        Prepare(static_cast<Moment>(i), trouble);
        Reach(Moment::BeforeSearch);
        Panel->FindMatch();
        Reach(Moment::Search);
        ASSERT_TRUE(playUntil(&IsDuelling, 250)) << when << ": he is never found";
        std::string last;
        const auto hasEnded = [&] {
            // The message may be gone by the time the duel is over, so the latest one is kept.
            if (message->IsActiveInHierarchy()) last = message->Get<UiText>()->Text();
            return !IsDuelling();
        };
        ASSERT_TRUE(playUntil(hasEnded, 300)) << when << ": it never ends";
        Reach(Moment::Results);
        EXPECT_TRUE(playUntil([&] { return results->Owner().IsActive(); }, 30)) << when;
        results->Close();
        // A long loss can outlast the duel. This waits until its time is over, but stops before
        // Play would restore the connection, so that is done by hand below.
        playUntil([&] { return !HasTrouble(); }, 200);
        Cloud::Simulated.IsUnreachable = false;
        // What he was told is what the town knows; only without a connection he has to find out later.
        Hub->FetchNewStartupData();
        Seconds(2);
        const int change = Hub->UserData()->rating - before;
        // A lower rating is the better one here: -1 means he won because the other has left, 1
        // that he was beaten, and 0 that the duel didn't count.
        const char* const truth = change < 0 ? "has left the duel" : change > 0 ? "You have been beaten" : "called off";
        if (trouble != Trouble::LongLoss) EXPECT_NE(last.find(truth), std::string::npos) << when << ": " << last << " " << change;
        if (trouble == Trouble::ShortLoss) EXPECT_EQ(change, -1) << when << ": a moment harms nobody";
        EXPECT_EQ(Notice(), "") << when;
        // Nothing of the duel may stay behind: he can save, his input is free, and fights in the
        // world go on.
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave()) << when;
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false)) << when;
        EXPECT_FALSE(BattleController::PVEInstance->IsPaused) << when;
        // The next round needs somebody new to be found.
        AnotherRivalComes();
    }
}

TEST_F(LostConnectionTests, AMomentHarmsNobody) { PlayThrough(Trouble::ShortLoss); }
TEST_F(LostConnectionTests, WhoSleepsForAMinuteIsToldWhatCameOfIt) { PlayThrough(Trouble::Sleep); }
TEST_F(LostConnectionTests, WhoIsCutOffForLongIsInTheWorldAgain) { PlayThrough(Trouble::LongLoss); }
