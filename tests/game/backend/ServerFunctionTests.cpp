/*
 * Checks the client's server functions one by one: the request each sends, the result it reads
 * from a reply and the failure it tells when the reply is no use. A table holds one row per call,
 * and a single test runs each row through its good reply, its bad replies and a refusal. Reply()
 * installs the backend's answer and records the requests, while callbacks write short texts into
 * Answers, which the tests take after some frames. Further tests cover repeated attempts, lost
 * connections, questions about gifts and backups of characters. "Soft:" and "Hard:" tell the two
 * kinds of failure apart.
 */
#include "engine/object/Enum.h"
#include "game/backend/ActiveMatchComplaint.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/SeasonRewards.h"
#include "game/backend/StartupData.h"
#include "game/backend/TurnData.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/ui/framework/Redeem.h"
#include "game/ui/online/LeaderboardData.h"
#include "game/ui/online/LeaderboardType.h"
#include "tests/game/backend/BackendTest.h"

using Backend::ChatMessage;
using Backend::StartupData;
using Backend::UserData;
using Engine::Cloud;
using Engine::Shared;
using Engine::Value;
using testing::ElementsAre;
using testing::IsEmpty;
using UI::LeaderboardType;

class ServerFunctionTests : public BackendTest {
protected:
    // The backend gives this reply to the next requests, and what it was asked is kept: function, payload.
    void Reply(const std::string& json) {
        // The reply is parsed once and kept in the callback, and it stays in force until the next
        // Reply() or until Cloud::Simulated is reset. The payload is taken by value because it is
        // changed below.
        Cloud::Simulated.Answer = [this, reply = Value::FromJson(json)](const std::string& function, Value payload) {
            // Each question about a gift has a number of its own.
            if (const std::string number = Engine::TextOf(payload, "question"); !number.empty()) {
                Questions.push_back(number);
                // The number differs each time, so a fixed text takes its place in the recorded
                // request and the table can compare it.
                payload["question"] = "its number";
            }
            Requests.push_back(function + " " + payload.ToJson());
            return reply;
        };
    }
    // Results go into the same list as the texts of Done() and Failed(), so a test that takes the
    // answers sees if both success and failure were called.
    void Note(const std::string& text) { Answers.push_back(text); }

    // Questions keeps the real numbers, which Requests no longer shows.
    std::vector<std::string> Requests, Questions;

public:
    // Success callbacks that write down the part of the result that shows it was read.
    Client::OnSuccess<> Nothing() { return Done(); }
    // Each callback carries an owner. Once that is gone, the callback isn't called any more, which
    // a test below relies on.
    Client::OnSuccess<std::string> Text() {
        return {_owner, [this](const std::string& text) { Note(text); }};
    }
    Client::OnSuccess<Shared<UserData>> User() {
        return {_owner, [this](const Shared<UserData>& user) { Note(user->displayName); }};
    }
    // Uses both parts without asking whether they are there: a success must bring the user and the
    // season.
    Client::OnSuccess<StartupData> Startup() {
        return {_owner, [this](const StartupData& data) {
                    Note(data.UserData->displayName + " in season " + std::to_string(data.PVPSeasonData->currentSeason));
                }};
    }
    // The level shows that the character was read and not only the user.
    Client::OnSuccess<Shared<UserData>, Backend::OnlineCharacterDTO> UserAndCharacter() {
        return {_owner, [this](const Shared<UserData>& user, const Backend::OnlineCharacterDTO& character) {
                    Note(user->displayName + " " + std::to_string(character.Level));
                }};
    }
    Client::OnSuccess<std::vector<std::string>, std::string> Titles() {
        return {_owner, [this](const std::vector<std::string>& titles, const std::string& active) {
                    Note(std::to_string(titles.size()) + " titles, active: " + active);
                }};
    }
    // Each name is followed by a blank, so two backups give "backups: Mira Odo " and an empty list
    // gives "backups: ".
    Client::OnSuccess<std::vector<Backend::CharacterBackupSummaryDTO>> Backups() {
        return {_owner, [this](const std::vector<Backend::CharacterBackupSummaryDTO>& list) {
                    std::string names;
                    for (const auto& backup : list) names += backup.name + " ";
                    Note("backups: " + names);
                }};
    }
    Client::OnSuccess<std::vector<Shared<ChatMessage>>> Messages() {
        return {_owner, [this](const std::vector<Shared<ChatMessage>>& messages) {
                    std::string texts;
                    for (const auto& message : messages) texts += message->message + " ";
                    Note(texts);
                }};
    }
    // Writes the number and name of each row, such as "1 Ann 2 Bob ". The number comes from the
    // client, since the replies in the table have none.
    static std::string Describe(const std::vector<UI::LeaderboardData>& rows) {
        std::string text;
        for (const auto& row : rows) text += std::to_string(row.Number) + " " + row.UserData->displayName + " ";
        return text;
    }
    Client::OnSuccess<std::vector<UI::LeaderboardData>> Rows() {
        return {_owner, [this](const std::vector<UI::LeaderboardData>& rows) { Note(Describe(rows)); }};
    }
    // The type of this callback chooses the form of FetchLeaderboardData that also reads
    // "currentUser"; Rows() chooses the one without it.
    Client::OnSuccess<std::vector<UI::LeaderboardData>, Shared<UserData>> RowsAndUser() {
        return {_owner, [this](const std::vector<UI::LeaderboardData>& rows, const Shared<UserData>& user) {
                    Note(Describe(rows) + "me: " + user->displayName);
                }};
    }
    // Makes the fixture's failure callback reachable for the functions in the table, which are not
    // members.
    Client::OnFailure Failure() { return Failed(); }
};

namespace {

// One call of the client with the expected request and a few replies. The members are filled by
// position, so their order must stay as it is.
struct Case {
    const char* Request;  // function and payload
    // A plain function pointer, so the lambdas can capture nothing and get the client and the test
    // as arguments.
    void (*Ask)(Backend::FirebaseWrapper& backend, ServerFunctionTests& test);
    const char* Reply;
    // The text that the success callback is expected to note, "done" where the function has no
    // result.
    const char* Result;
    // The second text is whatever must be noted, which need not be a failure: for the list of
    // backups a reply without "characters" gives the success "backups: ".
    std::vector<std::pair<const char*, const char*>> Failures;  // reply, failure
};

// "null" after a function's name means that it sends no payload. Where data is missing the failure
// is soft, and data that can't be read mostly gives a hard one: a rating of 3000000000 is beyond
// 32 bits. Members are found in any case, as DISPLAYNAME shows. A null in a list is skipped and
// not counted, so Bob is number 2. The time 1700000000123.0 is refused because it is not written
// as an integer, and the largest 64-bit number is read but is no date.
const Case Cases[] = {
    {"getUserData null", [](auto& b, auto& t) { b.FetchUserData(t.User(), t.Failure()); },
        R"({"success":true,"userData":{"DISPLAYNAME":"Ann","unknown":[1]}})", "Ann",
        {{R"({})", "Soft: No user data found."}, {R"({"userData":null})", "Soft: No user data found."},
            {R"({"userData":"Ann"})", "Hard: Failed to parse player data."},
            {R"({"userData":{"rating":3000000000}})", "Hard: Failed to parse player data."}}},
    {"getPVPSeasonDataAndUserData null", [](auto& b, auto& t) { b.GetUserDataAndPVPSeasonData(t.Startup(), t.Failure()); },
        R"({"userData":{"displayName":"Ann"},"pvpSettings":{"currentSeason":4}})", "Ann in season 4",
        {{R"({"userData":{}})", "Soft: No user data found."}, {R"({"userData":{},"pvpSettings":null})", "Soft: No user data found."},
            {R"({"userData":{},"pvpSettings":7})", "Hard: Failed to parse player data."}}},
    {R"(clientInitChatAndPVP {"characterDataJson":"{}"})", [](auto& b, auto& t) { b.ClientInitChatAndPVP("{}", t.Startup(), t.Failure()); },
        R"({"userData":{"displayName":"Ann"},"pvpSettings":{"currentSeason":4}})", "Ann in season 4",
        {{R"({})", "Soft: No user data found."}}},
    {R"(updateLatestCharacter {"characterDataJson":"{}"})",
        [](auto& b, auto& t) { b.SendCurrentCharacterData("{}", t.Nothing(), t.Failure()); }, R"("anything")", "done", {}},
    {R"(getLatestCharacterForUserID {"playerID":"bob"})",
        [](auto& b, auto& t) { b.GetLatestCharacterDataForUser("bob", t.Text(), t.Failure()); },
        R"({"latestCharacter":{"Level":7,"Playtime":1.0}})", R"({"Level":7,"Playtime":1.0})",
        {{R"({})", "Soft: No data found for latestCharacter."},
            {R"({"latestCharacter":null})", "Soft: Invalid data format for latestCharacter."},
            {R"({"latestCharacter":"{}"})", "Soft: Invalid data format for latestCharacter."}}},
    {R"(getLatestCharacterAndUserDataForUserID {"playerID":"bob"})",
        [](auto& b, auto& t) { b.GetLatestCharacterAndUserDataForUserID("bob", t.UserAndCharacter(), t.Failure()); },
        R"({"userData":{"displayName":"Bob"},"latestCharacter":{"Level":7}})", "Bob 7",
        {{R"({"userData":{}})", "Soft: Either no UserData or OnlineCharacterDTO found."},
            {R"({"userData":{},"latestCharacter":5})", "Hard: Failed to parse UserData or OnlineCharacterDTO."}}},
    {"getDisplayName null", [](auto& b, auto& t) { b.FetchPlayerOnlineName(t.Text(), t.Failure()); }, R"({"displayName":"Ann"})", "Ann",
        {{R"({})", "Soft: No name found."}, {R"({"displayName":7})", "Soft: No name found."}, {R"([])", "Soft: No name found."}}},
    {R"(changeDisplayNameIfNameIsFree {"displayName":"Ann"})",
        [](auto& b, auto& t) { b.ChangeDisplayName("Ann", t.Nothing(), t.Failure()); }, "{}", "done", {}},
    {R"(addUserTitle {"title":"Duelist","setActive":true})",
        [](auto& b, auto& t) { b.AddUserTitle("Duelist", true, t.Nothing(), t.Failure()); }, "{}", "done", {}},
    {R"(setActiveTitle {"title":"Duelist"})", [](auto& b, auto& t) { b.SetActiveTitle("Duelist", t.Nothing(), t.Failure()); }, "{}", "done",
        {}},
    {"getAvailableTitles null", [](auto& b, auto& t) { b.GetAvailableTitles(t.Titles(), t.Failure()); },
        R"({"titles":["a","b"],"activeTitle":"b"})", "2 titles, active: b",
        {{R"({"activeTitle":"b"})", "Soft: No titles found."}, {R"({"titles":"a"})", "Hard: Failed to parse titles data."}}},
    {R"(reportPlayer {"reportedPlayerId":"bob"})", [](auto& b, auto& t) { b.ReportPlayer("bob", t.Nothing(), t.Failure()); }, "{}", "done",
        {}},
    {"listCharacterBackupsFunction null", [](auto& b, auto& t) { b.ListCharacterBackups(t.Backups(), t.Failure()); },
        R"({"characters":[{"name":"Mira"},null,{"name":"Odo"}]})", "backups: Mira Odo ",
        {{R"({})", "backups: "}, {R"({"characters":null})", "backups: "},
            {R"({"characters":[3]})", "Hard: Failed to parse character backups list."}}},
    {R"(deleteCharacterBackupFunction {"guid":"g"})", [](auto& b, auto& t) { b.DeleteCharacterBackup("g", t.Nothing(), t.Failure()); },
        "{}", "done", {}},

    {R"(requestPVPMatch {"characterDataJson":"{}"})", [](auto& b, auto& t) { b.RequestPVPMatch("{}", t.Nothing(), t.Failure()); }, "{}",
        "done", {}},
    {"cancelPVPMatchRequest null", [](auto& b, auto& t) { b.CancelPVPMatchRequest(t.Nothing(), t.Failure()); }, "{}", "done", {}},
    {R"(takeTurnInActiveMatch {"matchID":"m","turnData":"{\"actions\":[\"SkipTurn\"],\"timestamp\":5,\"playerAHealthAtStart\":120,\"playerBHealthAtStart\":95}"})",
        [](auto& b, auto& t) { b.TakeTurnInActiveMatch("m", {{"SkipTurn"}, 5, 120, 95}, t.Text(), t.Failure()); }, "null", "SUCCESS", {}},
    {R"(forfeitActiveMatch {"matchID":"m"})", [](auto& b, auto& t) { b.ForfeitActiveMatch("m", t.Nothing(), t.Failure()); }, "{}", "done",
        {}},
    {R"(winActiveMatch {"matchID":"m"})", [](auto& b, auto& t) { b.WinActiveMatch("m", t.Nothing(), t.Failure()); }, "{}", "done", {}},
    {R"(complainAboutActiveMatch {"matchID":"m","complaint":"OpponentDidNotTakeTurn"})",
        [](auto& b, auto& t) {
            // The complaint travels as the name of its enum value, not as a number.
            b.ComplainAboutActiveMatch("m", Backend::ActiveMatchComplaint::OpponentDidNotTakeTurn, t.Nothing(), t.Failure());
        },
        "{}", "done", {}},
    {R"(openSeasonalChest {"question":"its number"})",
        [](auto& b, auto& t) {
            // The client itself serves as the owner here, because the fixture's own is not
            // accessible from outside the class.
            b.OpenSeasonalChest({&b,
                                    [&t](const Backend::SeasonRewards& rewards) {
                                        // Text() makes a callback that is called on the spot, only
                                        // to write the line down.
                                        t.Text()(std::to_string(rewards.gold) + " gold, " + std::to_string(rewards.shards) + " shards");
                                    }},
                t.Failure());
        },
        R"({"rewards":{"gold":200,"shards":5}})", "200 gold, 5 shards",
        {{R"({})", "Soft: No rewards found."}, {R"({"rewards":[]})", "Hard: Failed to parse rewards."}}},

    {R"(addChatMessage {"channel":"town","message":"Hello","clientid":"c"})",
        [](auto& b, auto& t) {
            // Only the channel, the text and the clientid go to the server, as the request above
            // shows; the other fields of a message are not sent.
            ChatMessage message;
            message.channel = "town";
            message.message = "Hello";
            message.clientid = "c";
            b.SendChatMessage(message, t.Nothing(), t.Failure());
        },
        "{}", "done", {}},
    {R"(getRecentMessages {"channel":"town"})", [](auto& b, auto& t) { b.FetchRecentMessages("town", t.Messages(), t.Failure()); },
        R"({"messages":[{"message":"one"},{"message":"two"}]})", "one two ",
        {{R"({})", "Soft: No messages found."}, {R"({"messages":{}})", "Hard: Failed to parse messages."}}},
    {"getSeasonalLeaderboard null",
        [](auto& b, auto& t) { b.FetchLeaderboardData(LeaderboardType::SoloPvpSeasonal, t.Rows(), t.Failure()); },
        R"({"leaderboard":[{"displayName":"Ann"},null,{"displayName":"Bob"}]})", "1 Ann 2 Bob ",
        {{R"({})", "Soft: No leaderboard data found."}, {R"({"leaderboard":1})", "Hard: Failed to parse leaderboard data."}}},
    {"getAllTimeLeaderboard null",
        [](auto& b, auto& t) { b.FetchLeaderboardData(LeaderboardType::SoloPvpAllTime, t.RowsAndUser(), t.Failure()); },
        R"({"leaderboard":[{"displayName":"Ann"}],"currentUser":{"displayName":"Bob"}})", "1 Ann me: Bob",
        {{R"({"currentUser":{}})", "Soft: No leaderboard data found."},
            {R"({"leaderboard":[]})", "Hard: Failed to parse leaderboard data."}}},
    {"getClansLeaderboard null", [](auto& b, auto& t) { b.FetchLeaderboardData(LeaderboardType::Clans, t.Rows(), t.Failure()); },
        R"({"leaderboard":[]})", "", {}},
    {"getReincarnateEnemyLeaderboard null",
        [](auto& b, auto& t) { b.FetchLeaderboardData(LeaderboardType::ReincarnateEnemy, t.Rows(), t.Failure()); }, R"({"leaderboard":[]})",
        "", {}},
    {"getDungeonRecordLeaderboard null", [](auto& b, auto& t) { b.FetchLeaderboardData(LeaderboardType::Dungeon, t.Rows(), t.Failure()); },
        R"({"leaderboard":[]})", "", {}},
    {R"(updateReincarnateEnemyRecord {"reincarnateEnemyRecord":"12"})",
        [](auto& b, auto& t) { b.UpdateReincarnateEnemyRecord(12, t.Nothing(), t.Failure()); }, "{}", "done", {}},
    {R"(updateDungeonRecord {"dungeonRecordJson":"{}"})", [](auto& b, auto& t) { b.UpdateDungeonRecord("{}", t.Nothing(), t.Failure()); },
        "{}", "done", {}},
    {R"(redeemCodeForPlayer {"code":" LANTERN","characterGuid":null,"question":"its number"})",
        [](auto& b, auto& t) {
            // The code goes out as it was typed, with its blank and capitals.
            b.RedeemCode(" LANTERN",
                {&b,
                    [&t](const Redeem& reward) {
                        // data1 comes as the string "50" and is read as a number. data2 is missing
                        // and adds nothing, so the line is "ESSENCE 50".
                        t.Text()(
                            Engine::EnumName(reward.redeem) + " " + std::to_string(reward.GetData1AsInt()) + reward.GetData2AsString());
                    }},
                t.Failure());
        },
        R"({"rewardData":{"redeem":10,"data1":"50"}})", "ESSENCE 50",
        {{R"({})", "Soft: No reward found for this code."}, {R"({"rewardData":null})", "Soft: No reward found for this code."},
            {R"({"rewardData":{"redeem":"much"}})", "Hard: Failed to parse reward data."}}},
    {"getServerTime null",
        [](auto& b, auto& t) { b.GetServerTime({&b, [&t](std::int64_t time) { t.Text()(std::to_string(time)); }}, t.Failure()); },
        R"({"timestamp":1700000000123})", "1700000000123",
        {{R"({})", "Soft: Invalid server time response."}, {R"({"timestamp":1700000000123.0})", "Soft: Invalid server time response."}}},
    {"getServerTime null",
        [](auto& b, auto& t) { b.GetServerTimeInLocalTime({&b, [&t](Engine::DateTime time) { t.Text()(time.ToIso()); }}, t.Failure()); },
        R"({"timestamp":0})", "1970-01-01T02:00:00+02:00",
        {{R"({"timestamp":9223372036854775807})", "Hard: Failed to parse server time."}}},
};

}

TEST_F(ServerFunctionTests, EachSendsItsPayloadAndReadsItsReply) {
    // Two hours ahead of UTC, which the last row of the table needs: the timestamp 0 becomes 02:00
    // local time.
    Clock.SetLocalOffsetTicks(2 * 3600 * Engine::TimeSpan::TicksPerSecond);
    for (const Case& each : Cases) {
        SCOPED_TRACE(each.Request);
        // Runs one exchange. The two traces, request and reply, name the row when an expectation
        // fails.
        const auto expect = [&](const std::string& reply, const std::string& answer) {
            SCOPED_TRACE(reply);
            Reply(reply);
            each.Ask(*Backend, *this);
            // Taking the list also empties it for the next exchange. Exactly one request may have
            // gone out, and it must be there before any frame runs.
            EXPECT_THAT(std::exchange(Requests, {}), ElementsAre(each.Request)) << "a known player's request starts inside the call";
            // The reply reaches the callbacks during these frames, so the answers can't be taken
            // earlier.
            Frames(2);
            EXPECT_THAT(TakeAnswers(), ElementsAre(answer));
        };
        expect(each.Reply, each.Result);
        for (const auto& [reply, failure] : each.Failures) expect(reply, failure);
        // The refusal has to win over each function's own reading of the reply. For the backups it
        // has no "characters" either, and would otherwise pass for an empty list.
        expect(R"({"success":false,"message":"Not today."})", "Soft: Not today.");
    }
}

TEST_F(ServerFunctionTests, WhoHeardNoAnswerAboutAGiftAsksTheSameAgain) {
    // Redeems a code and gives the number of the question that was sent with it.
    const auto ask = [&](const char* code, const char* reply) {
        Reply(reply);
        Backend->RedeemCode(code, {_owner, [this](const Redeem&) { Note("a gift"); }}, Failed());
        Frames(2);
        return Questions.back();
    };
    constexpr const char *Unreadable = R"({"rewardData":{"redeem":"much"}})", *Gift = R"({"rewardData":{"redeem":10,"data1":"50"}})",
                         *Refusal = R"({"success":false})";
    // The reward can't be read, so the client doesn't know whether the gift was given. It must
    // keep this number, by which the server can recognize the repeated request.
    const std::string first = ask("Lantern", Unreadable);
    EXPECT_NE(ask("RAVEN", Gift), first) << "another code, another question";
    // Capitals and blanks make no difference for the question: "lan tern " is the same code as
    // "Lantern". This time the gift arrives, which settles the question.
    EXPECT_EQ(ask("lan tern ", Gift), first);
    const std::string second = ask("lantern", Refusal);
    EXPECT_NE(second, first) << "he knows that he has had it";
    // A refusal is an answer as well, so the next attempt has a new number again.
    EXPECT_NE(ask("lantern", Refusal), second);
}

TEST_F(ServerFunctionTests, OnlyTheBooleanFalseIsARefusal) {
    const auto ask = [&](const char* reply) {
        Reply(reply);
        // Calls the general function beneath the others and notes the raw data, so nothing but the
        // check of "success" comes in between.
        Backend->CallCloudFunction("any", {}, {_owner, [this](const Value& data) { Note(data.ToJson()); }}, Failed());
        Frames(2);
        // Throws if there was no answer, so a call that stays silent fails the test.
        return TakeAnswers().at(0);
    };
    EXPECT_EQ(ask(R"({"success":false})"), "Soft: Unknown error.");
    EXPECT_EQ(ask(R"({"success":false,"message":null})"), "Soft: Unknown error.");
    // A message that isn't a string is turned into text, while a missing one and null give the
    // standard text above.
    EXPECT_EQ(ask(R"({"success":false,"message":7})"), "Soft: 7");
    // The string "false" doesn't refuse anything; the reply is passed on unchanged, like the list
    // below, which has no members at all.
    EXPECT_EQ(ask(R"({"success":"false"})"), R"({"success":"false"})");
    EXPECT_EQ(ask(R"([1])"), "[1]");
}

TEST_F(ServerFunctionTests, LostConnectionsAreTriedAgainAfterGrowingWaits) {
    // Lets the next requests fail as often as told and gives the times of the repeated attempts in
    // seconds.
    const auto ask = [&](int faults) {
        Cloud::Simulated.TransientFaults = faults;
        Engine::ServiceLog::Take();
        Backend->FetchPlayerOnlineName({_owner, [this](const std::string&) { Note("a name"); }}, Failed());
        // The time of each request, since a fault is used up by it.
        std::vector<double> times;
        // Read only after the call, because the first request has started inside it and used up a
        // fault. With 10 faults 9 are left here, so that first attempt isn't among the times.
        int left = Cloud::Simulated.TransientFaults;
        // 249 frames of 0.02 seconds are almost five seconds, more than the 3.5 that the three
        // waits take together.
        for (int frame = 1; frame < 250; ++frame) {
            Frames(1);
            if (Cloud::Simulated.TransientFaults < left) times.push_back(frame * 0.02);
            left = Cloud::Simulated.TransientFaults;
        }
        return times;
    };
    // The single fault is used up inside the call, and the second attempt, which succeeds, uses
    // none. The log confirms the two attempts.
    EXPECT_THAT(ask(1), IsEmpty());
    EXPECT_THAT(Engine::ServiceLog::Take(), ElementsAre(R"(event "CloudFunction_Success" functionName="getDisplayName" attempts=2)"));
    EXPECT_THAT(TakeAnswers(), ElementsAre("a name"));

    // More faults than the client has attempts, so it has to give up.
    const auto times = ask(10);
    // Must hold before the times are read by index.
    ASSERT_EQ(times.size(), 3u) << "four requests";
    // The waits double: 0.5, 1 and 2 seconds, so the requests come near 0.5, 1.5 and 3.5.
    EXPECT_NEAR(times[0], 0.5, 0.05);
    EXPECT_NEAR(times[1] - times[0], 1, 0.05);
    EXPECT_NEAR(times[2] - times[1], 2, 0.05);
    EXPECT_THAT(TakeAnswers(),
        ElementsAre("Hard: Engine.Cloud.AggregateError: A request failed. ---> Engine.Cloud.ConnectionError: The name of the server can't "
                    "be resolved."));
    // The caller hears of the outer error with the inner one behind it, but the log names only the
    // inner one as the reason.
    EXPECT_THAT(Engine::ServiceLog::Take(),
        ElementsAre(
            R"(event "CloudFunction_HardFailure" functionName="getDisplayName" attempts=4 reason="Engine.Cloud.ConnectionError: The name of the server can't be resolved.")"));
}

TEST_F(ServerFunctionTests, OtherFaultsEndTheCallAtOnce) {
    // Reports a player under the fault set before and gives the caller's answers first, then the
    // lines of the log.
    const auto ask = [&] {
        Engine::ServiceLog::Take();
        Backend->ReportPlayer("bob", Done(), Failed());
        // Two seconds, long enough for a second attempt after half a second, had there been one.
        // The logs say attempts=1.
        Frames(100);
        // Back to a working backend, so each case below sets only its own fault.
        Cloud::Simulated = {};
        auto all = TakeAnswers();
        for (auto& line : Engine::ServiceLog::Take()) all.push_back(line);
        return all;
    };
    Cloud::Simulated.FailsHard = true;
    EXPECT_THAT(ask(),
        ElementsAre("Hard: Engine.Cloud.InternalError: The server failed.",
            R"(event "CloudFunction_HardFailure" functionName="reportPlayer" attempts=1 reason="Engine.Cloud.InternalError: The server failed.")"));
    // A cancelled call has no error of its own, so the client's standard text stands in both
    // places.
    Cloud::Simulated.IsCancelled = true;
    EXPECT_THAT(ask(),
        ElementsAre("Hard: Cloud function call failed.",
            R"(event "CloudFunction_HardFailure" functionName="reportPlayer" attempts=1 reason="Cloud function call failed.")"));
    // A refusal by the server is a soft failure, and its event has neither attempts nor a reason.
    Cloud::Simulated.Refusal = "No.";
    EXPECT_THAT(ask(), ElementsAre("Soft: No.", R"(event "CloudFunction_SoftFailure" functionName="reportPlayer")"));
    Cloud::Simulated.IsUnreachable = true;
    Backend->ReportPlayer("bob", Done(), Failed());
    EXPECT_THAT(TakeAnswers(), ElementsAre("Hard: No network connection.")) << "inside the call";
    // The fault is still set, as only ask() resets it. The log line of the call before is dropped
    // at the start of ask(), so one event remains.
    EXPECT_THAT(ask(), ElementsAre("Hard: No network connection.", R"(event "CloudFunction_Unreachable" functionName="reportPlayer")"));
    // Events need no callbacks.
    Backend->ReportPlayer("bob", {}, {});
    Frames(2);
    // The event is written although nobody listens for the outcome.
    EXPECT_EQ(Engine::ServiceLog::Take().size(), 1u);
}

TEST_F(ServerFunctionTests, AnErrorOfTheCallerIsNoFailureOfTheServer) {
    Reply(R"({"displayName":"Ann"})");
    Backend->FetchPlayerOnlineName({_owner,
                                       [this](const std::string&) {
                                           Note("called");
                                           // The request itself has succeeded. The error must not
                                           // reach Failed(), or the caller would be told of both
                                           // success and failure; it goes into the reports, with
                                           // the function's name.
                                           throw Engine::InvalidOperationError("no place for the name");
                                       }},
        Failed());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), ElementsAre("called"));
    EXPECT_THAT(Reports(), ElementsAre(testing::AllOf(testing::HasSubstr("getDisplayName"), testing::HasSubstr("no place for the name"))));

    // Whoever has gone hears nothing.
    Backend->FetchPlayerOnlineName(Text(), Failed());
    // The request is already on its way. Its reply finds no owner, and neither callback may run.
    _owner = nullptr;
    Frames(2);
    EXPECT_THAT(TakeAnswers(), IsEmpty());
    EXPECT_EQ(Reports().size(), 1u);
}

TEST_F(ServerFunctionTests, ACharacterComesBackFromTheCloudAsItWas) {
    const auto document = Engine::MakeShared<SaveDataDTO>();
    // Has to come before the fields below, since YarnFloats is written through a pointer.
    document->CreateMissingContainers();
    document->guid = Engine::Guid::New().ToText();
    // The quotation marks must survive being written into JSON and read back.
    document->name = "Mira \"the Wren\"";
    document->createdBy = Backend->UserID();
    document->playTime = 3;
    // -0.1 has no exact binary form, so the text in between must have enough digits to give the
    // same float again. The 16777216 below is 2^24, up to which a float holds each whole number.
    document->playerPosition = {1, -0.1f};
    (*document->YarnFloats)["$coins"] = 16777216;
    document->lastUnstuckTime = Engine::DateTime::UtcNow();
    // Reading adds to what a new document has in these two.
    const auto withoutStart = [](SaveDataDTO& each) {
        // Empties the lists in the document it is given, not in a copy. The document that is sent
        // below has therefore been emptied as well, and both texts are made in the same way.
        each.discoveredBelltowerBuffs->clear();
        each.discoveredHandHeldTypes->clear();
        return each.GetRawJson();
    };
    // Taken before anything is sent, as the measure for what comes back.
    const std::string before = withoutStart(*document);

    const Client::OnSuccess<Shared<SaveDataDTO>> onDocument = {
        _owner, [&](const Shared<SaveDataDTO>& found) { Note(withoutStart(*found)); }};
    // Gives the anonymous account a password, without which the player could not return to it
    // after signing in as someone else.
    Backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    Frames(2);
    // The three requests go out without waiting for each other. The backup must be stored before
    // it is read and listed, and the answers come in the same order: the GUID, the document, the
    // list.
    Backend->SaveCharacterBackup(document, Text(), Failed());
    Backend->GetCharacterBackup(document->guid, onDocument, Failed());
    Backend->ListCharacterBackups(Backups(), Failed());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), ElementsAre(document->guid, before, "backups: " + document->name + " "));

    // Players know each other's GUIDs.
    const std::string owner = Backend->UserID();
    // Now the client is another player, who has no backups but knows the GUID.
    Backend->SignInAnonymously({});
    Frames(2);
    Backend->GetCharacterBackup(document->guid, onDocument, Failed());
    // Deletes without callbacks, so nothing is heard of it here. That it had no effect shows at
    // the end, where the owner still finds his character.
    Backend->DeleteCharacterBackup(document->guid, {}, {});
    Frames(2);
    EXPECT_THAT(TakeAnswers(), ElementsAre("Soft: There is no such character."));
    Backend->SignInWithEmailAndPassword("ann@example.org", "123456", {});
    Frames(2);
    // Without the same id, the last question would be asked by the wrong player and prove nothing.
    ASSERT_EQ(Backend->UserID(), owner);
    Backend->GetCharacterBackup(document->guid, onDocument, Failed());
    Frames(2);
    // The whole document is compared as text, so a single field that was lost or rounded would
    // show.
    EXPECT_THAT(TakeAnswers(), ElementsAre(before));
}
