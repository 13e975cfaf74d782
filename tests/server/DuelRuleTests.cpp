// Who has won a duel, whatever the two games say. The server never computes the fight.
#include "tests/server/ServerTest.h"

class DuelRuleTests : public ServerTest, public testing::WithParamInterface<Store> {
protected:
    DuelRuleTests() : ServerTest(GetParam()) {}

    // "A" acts first, "B" is the other one. Steps: "A turn", "B won", "A late", "B gives up", "A desync", "wait 45" (seconds).
    std::string Play(const std::string& steps) {
        const Duel duel = Fight(Join(), Join());
        const Value its = Map({{"matchID", duel.Id}});
        const auto turn = [&] {
            return Map(
                {{"matchID", duel.Id}, {"turnData", R"({"actions":["SkipTurn"],"playerAHealthAtStart":9,"playerBHealthAtStart":9})"}});
        };
        const auto complain = [&](const char* text) { return Map({{"matchID", duel.Id}, {"complaint", text}}); };
        std::istringstream words(steps);
        for (std::string who, what; words >> who >> what;) {
            const Player& player = who == "A" ? duel.First : duel.Second;
            if (who == "wait") now += std::stoi(what) * Second;
            else if (what == "turn") player.Call("takeTurnInActiveMatch", turn());
            else if (what == "won") player.Call("winActiveMatch", its);
            else if (what == "gives-up") player.Call("forfeitActiveMatch", its);
            else if (what == "late") player.Call("complainAboutActiveMatch", complain("OpponentDidNotTakeTurn"));
            else if (what == "desync") player.Call("complainAboutActiveMatch", complain("HealthDesync"));
            else if (what == "cheated") player.Call("complainAboutActiveMatch", complain("OpponentDoesNotHaveAbility"));
            else ADD_FAILURE() << "no step is called " << what;
        }
        Join().User();  // somebody asks for anything
        const Value match = LastMatch().Data;
        if (*match.Find("matchState")->Text() != "COMPLETED") return "goes on";
        const std::string& winner = *match.Find("winner")->Text();
        const int rated = static_cast<int>(duel.First.Number("rating") - duel.Second.Number("rating"));
        if (winner.empty()) return rated == 0 ? "nobody" : "nobody, but rated";
        const bool isFirst = winner == duel.First.Session.UserId;
        return (isFirst ? "A" : "B") + std::string(rated == (isFirst ? -2 : 2) ? "" : ", but wrongly rated");
    }
};

INSTANTIATE_TEST_SUITE_P(In, DuelRuleTests, testing::ValuesIn(Stores), &NameOf);

TEST_P(DuelRuleTests, NobodyWinsByAFalseClaimAndNobodyLosesToOne) {
    static constexpr struct {
        const char *Steps, *Winner, *Why;
    } Cases[] = {
        {"A turn B gives-up", "A", "he gave up, or has fallen and says so himself"},
        {"A turn A won B gives-up", "A", "both say the same"},
        {"A turn B won A gives-up", "B", "he fell in his own turn"},
        {"A turn A won wait 43", "goes on", "the other one may still speak"},
        {"A turn A won wait 45", "A", "the loser's game has gone"},
        {"A turn A won B turn", "nobody", "one says it's over, the other goes on"},
        {"A won B won", "nobody", "both want it"},
        {"A won wait 61", "goes on", "a false claim in his own first turn"},
        {"A won wait 61 B late wait 200", "nobody", "he claims it and never acts"},
        {"A turn B won wait 43 A late wait 100", "nobody", "the same in the middle"},
        {"wait 59 B late", "goes on", "he still gets ready"},
        {"wait 59 B late wait 2", "B", "the complaint was kept"},
        {"A turn wait 50 A late", "A", "gone in the middle"},
        {"A turn wait 42 A late B turn wait 300", "goes on", "late, but in time"},
        {"A late wait 300", "goes on", "it is he who is waited for"},
        {"A turn wait 43 A late B won wait 10", "A", "who is late can't save himself by a claim"},
        {"A desync", "nobody", "the games have parted"},
        {"A turn B desync", "nobody", "whoever says it"},
        {"A cheated B cheated wait 5", "goes on", "that is only written down"},
        {"A turn B gives-up A gives-up B won A desync", "A", "an end is an end"},
    };
    for (const auto& [steps, winner, why] : Cases) EXPECT_EQ(Play(steps), winner) << steps << ": " << why;
}

// Whoever is losing could call each duel off.
TEST_P(DuelRuleTests, WhoIsBehindLosesTheThirdDuelOfADayThatGamesCallOff) {
    struct Healths {
        int Mine, Others;
    };
    const Player me = Join();
    const auto callOffAfter = [&](const std::vector<Healths>& turns) {
        const Player other = Join();
        const Duel duel = Fight(me, other);
        const bool amA = TextOf(LastMatch().Data, "playerA.uid") == me.Session.UserId;
        const auto turn = [&](const Player& player, Healths healths) {
            const int a = amA ? healths.Mine : healths.Others, b = amA ? healths.Others : healths.Mine;
            const Value data = Map({{"actions", Value::List{"SkipTurn"}}, {"playerAHealthAtStart", a}, {"playerBHealthAtStart", b}});
            EXPECT_TRUE(player.Succeeds("takeTurnInActiveMatch", Map({{"matchID", duel.Id}, {"turnData", data.ToJson()}})));
        };
        for (std::size_t i = 0; i < turns.size(); ++i) turn(i % 2 == 0 ? duel.First : duel.Second, turns[i]);
        const std::int64_t before = me.Number("rating");
        EXPECT_TRUE(me.Succeeds("complainAboutActiveMatch", Map({{"matchID", duel.Id}, {"complaint", "HealthDesync"}})));
        const std::int64_t lost = me.Number("rating") - before;
        EXPECT_EQ(other.Number("rating"), 100 - lost);
        return lost;
    };
    // Both have 100 at first. The turn before the last tells what both games have accepted; the last one may tell anything.
    const auto callOff = [&](Healths accepted) { return callOffAfter({{100, 100}, accepted, {1, 1}}); };
    EXPECT_EQ(callOff({10, 90}), 0);
    EXPECT_EQ(callOff({10, 90}), 0);
    EXPECT_EQ(callOff({10, 90}), 1);
    EXPECT_EQ(callOff({60, 90}), 0) << "he might still have won";
    EXPECT_EQ(callOff({40, 30}), 0) << "the other one was further behind, for the first time";
    EXPECT_EQ(callOffAfter({{100, 0}}), 0) << "nobody has accepted how the fight began";
    now += Day;
    EXPECT_EQ(callOff({10, 90}), 0);
}
