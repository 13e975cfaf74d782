/*
 * Checks the live queries for chat, matches and friendly challenges while a second player changes
 * the same data from another process. Both sides open the backend on one folder. A test
 * subscribes, lets the other side write through Call(), Say() or Write(), then runs a frame with
 * Arrived() and compares the texts which the listeners left in Answers. Subscriptions need a frame
 * of their own before the other side writes, where only later changes are to count.
 */
#include "engine/cloud/CloudBackend.h"
#include "engine/object/Enum.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/FriendlyChallengeData.h"
#include "tests/game/backend/BackendTest.h"

#include <sys/wait.h>
#include <unistd.h>

using Engine::Cloud;
using Engine::CloudBackend;
using Engine::DocumentChange;
using Engine::Shared;
using Engine::Value;
using testing::AnyOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// Reads the offset anew at each call, so it follows Cloud::Simulated. Messages written by the
// tests must take their time from here, not from the phone's clock, which is 3,600,000 ms behind.
static std::int64_t ServerNow() { return Backend::FirebaseWrapper::GetCurrentUnixTimestampMillis() + Cloud::Simulated.ServerAhead; }

// Another player, whose game is a process of its own and shares the backend's folder.
class LiveQueryTests : public BackendTest {
protected:
    LiveQueryTests() {
        // The player's phone is an hour late, and the server knows better.
        Cloud::Simulated.ServerAhead = 3'600'000;
        // Only the session is kept. This backend object is gone at the end of the statement, and
        // each later request opens one of its own in the child process and identifies the player
        // by the token.
        _session = CloudBackend(OthersSettings()).SignInAnonymously();
        EXPECT_TRUE(Call("clientInitChatAndPVP", Character));
        Backend->ClientInitChatAndPVP("{}", {}, Failed());
        Frames(2);
    }
    CloudBackend::Settings OthersSettings() const { return {(DataFolder / "cloud").string(), {"content"}, &ServerNow}; }
    // True when the work ended well.
    bool InOtherProcess(const std::function<bool(CloudBackend& backend)>& work) const {
        // The child is a copy of the whole test process. It may use what the work captured, but
        // changes it makes to variables are lost to the parent; only the files and the exit code
        // come back.
        const pid_t child = fork();
        if (child == 0) {
            bool isDone = false;
            try {
                CloudBackend backend(OthersSettings());
                isDone = work(backend);
            } catch (const std::exception& error) {
                // An exception that left this block would unwind into the child's copy of the test
                // run. It is told here instead, and isDone stays false.
                std::fprintf(stderr, "the other process: %s\n", error.what());
            }
            // Leaves without destructors or exit handlers, which belong to the parent's objects,
            // and without going on with the copied tests.
            _exit(isDone ? 0 : 1);
        }
        int status = 0;
        waitpid(child, &status, 0);
        // A child that was ended by a signal has no exit code and counts as failed too.
        return WIFEXITED(status) && WEXITSTATUS(status) == 0;
    }
    // The other player's request.
    bool Call(const char* function, const Value& payload) const {
        // The reply must have a boolean "success"; its value becomes the exit code of the child.
        return InOtherProcess(
            [&](CloudBackend& backend) { return *backend.Call(_session.Token, function, payload).Find("success")->Bool(); });
    }
    void Say(const char* text) { EXPECT_TRUE(Call("addChatMessage", Value::MapOf({{"channel", "westwood"}, {"message", text}}))); }
    // All at once, so that they come in one snapshot.
    void Write(const char* collection, const std::map<std::string, std::string>& documents) {
        EXPECT_TRUE(InOtherProcess([&](CloudBackend& backend) {
            backend.Data().Change([&] {
                for (const auto& [id, json] : documents) backend.Data().Set(collection, id, Value::FromJson(json));
            });
            return true;
        }));
    }
    std::vector<std::string> Arrived() {
        // One frame is enough for the client to notice what the other process has written, since
        // the child has ended before Call() or Write() returns.
        Frames(1);
        return TakeAnswers();
    }
    Client::OnSuccess<Shared<Backend::ChatMessage>> Chat() {
        return {_owner, [this](const Shared<Backend::ChatMessage>& chat) { Answers.push_back(chat->message); }};
    }
    // The callback keeps the pointer and not the text, so pass a literal or something else that
    // outlives the subscription.
    Client::OnMatch Match(const char* event) {
        return {_owner, [this, event](const Shared<Backend::ActiveMatchMessage>& match) {
                    Answers.push_back(std::string(event) + " turn " + std::to_string(match->turnIndex) + " " +
                        Engine::EnumName(match->matchState) + " " + Engine::EnumName(match->matchType));
                    _lastMatch = match;
                }};
    }
    // Writes the kind of change as its number: in the tests 0 is a new challenge, 1 a changed one
    // and 2 a deleted one. An accepted challenge is told as accepted even if it is revoked as
    // well. The id is kept so that a test can revoke or delete the challenge.
    void ListenToChallenges() {
        Backend->SubscribeToFriendlyChallenges(
            Backend->UserID(), {_owner, [this](const Shared<Backend::FriendlyChallengeData>& challenge, DocumentChange::Kind kind) {
                                    _lastChallenge = challenge->matchID;
                                    Answers.push_back(std::to_string(static_cast<int>(kind)) +
                                        (challenge->accepted         ? " accepted"
                                                : challenge->revoked ? " revoked"
                                                                     : " open"));
                                }});
        Frames(1);
    }

    inline static const Value Character = Value::MapOf({{"characterDataJson", R"({"Name":"Other","Level":7})"}});
    CloudBackend::Session _session;
    Shared<Backend::ActiveMatchMessage> _lastMatch;
    std::string _lastChallenge;
};

TEST_F(LiveQueryTests, ChatReachesThePlayerFromTheMomentHeListens) {
    Say("before");
    Frames(1);
    const auto registration = Backend->SubscribeToMessages("westwood", Chat());
    // "before" must not arrive. This frame also lets the subscription take hold before the next
    // messages are written.
    Frames(1);
    Say("one");
    Say("two");
    EXPECT_THAT(Arrived(), testing::UnorderedElementsAre("one", "two"));
    // One message that can't be read, and one listener who fails, keep nothing from the others.
    const auto chat = [](const char* fields) {
        return R"({"channel":"westwood","uid":"u","displayName":"U","timestamp":)" + std::to_string(ServerNow()) + "," + fields + "}";
    };
    // "b" has a number for its text, and 9000000000 in "c" doesn't fit into 32 bits. Both are left
    // out with a report each, while "d" behind them still arrives.
    Write("ChatMessages",
        {{"a", chat(R"("message":"good")")}, {"b", chat(R"("message":7)")}, {"c", chat(R"("message":"fine","supporterStatus":9000000000)")},
            {"d", chat(R"("message":"last")")}});
    EXPECT_THAT(Arrived(), testing::UnorderedElementsAre("good", "last"));
    EXPECT_EQ(Reports().size(), 2u);
    Say("too late");
    // Copies of a registration stand for the same subscription, so stopping the copy silences the
    // original. "too late" was already written but not yet delivered.
    auto stopped = registration;
    stopped.Stop();
    EXPECT_THAT(Arrived(), IsEmpty());
}

TEST_F(LiveQueryTests, AMatchStartsAndFollowsItsTurns) {
    Backend->SubscribeToMatchStarted(Backend->UserID(), Match("started"), Match("changed"));
    EXPECT_TRUE(Backend->IsSubscribedToActiveMatches());
    Backend->RequestPVPMatch(R"({"Name":"Me"})", {}, Failed());
    Frames(2);
    // The player's own request is already waiting, so this second one completes the pair, and he
    // becomes playerA.
    EXPECT_TRUE(Call("requestPVPMatch", Character));
    EXPECT_THAT(Arrived(), ElementsAre("started turn 0 STARTED RANKED"));
    EXPECT_EQ(_lastMatch->playerA.uid, Backend->UserID());
    EXPECT_THAT(_lastMatch->playerB.onlineCharacterDTO.Name, Not(AnyOf("", "Other"))) << "the town knows who he is";
    EXPECT_EQ(_lastMatch->playerB.onlineCharacterDTO.Level, 7);
    EXPECT_EQ(_lastMatch->createdAt.UnixMilliseconds(), _lastMatch->createdAtUnix);

    Backend->ForfeitActiveMatch(_lastMatch->id, {}, Failed());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), ElementsAre("changed turn 0 COMPLETED RANKED"));
    // Whoever forfeits makes the other player the winner.
    EXPECT_EQ(_lastMatch->winner, _session.UserId);
    Backend->UnsubscribeFromActiveMatchListeners();
    EXPECT_FALSE(Backend->IsSubscribedToActiveMatches());
}

TEST_F(LiveQueryTests, ABadMatchEndsItsSnapshotAndAStoppedQueryItsDelivery) {
    const auto match = [&](const char* fields) {
        return R"({"playerA":{"uid":")" + Backend->UserID() +
            R"("},"playerB":{"uid":"b"},"createdAt":{"_seconds":1,"_nanoseconds":0},"createdAtUnix":)" + std::to_string(ServerNow()) +
            fields + "}";
    };
    Backend->SubscribeToMatchStarted(Backend->UserID(), Match("started"), Match("changed"));
    Frames(1);
    // The documents come in the order of their ids. In "a" the turn 4294967299 is 2^32 + 3 and
    // arrives as 3, and the strings for type and health buff are read as well. "b" has no turnData
    // and ends the snapshot with one report, so the sound match "c" behind it isn't delivered.
    Write("ActiveMatches",
        {{"a", match(R"(,"turnData":{},"matchType":"friendly","matchState":"7","turnIndex":4294967299,"maridHPBuff":"2")")},
            {"b", match("")}, {"c", match(R"(,"turnData":{})")}});
    EXPECT_THAT(Arrived(), ElementsAre("started turn 3 STARTED FRIENDLY"));
    EXPECT_EQ(_lastMatch->maridHPBuff, 2);
    EXPECT_EQ(Reports().size(), 1u);

    Backend->UnsubscribeFromActiveMatchListeners();
    // A new subscription begins with the matches that are already there, so "a" comes again. The
    // listener unsubscribes in the middle of its own delivery, which the query must survive.
    Backend->SubscribeToMatchStarted(Backend->UserID(),
        {_owner,
            [this](const Shared<Backend::ActiveMatchMessage>& started) {
                Answers.push_back(started->id);
                Backend->UnsubscribeFromActiveMatchListeners();
            }},
        {});
    EXPECT_THAT(Arrived(), ElementsAre("a")) << "whoever has found his match wants no other";
}

TEST_F(LiveQueryTests, ChallengesArriveWithWhatBecomesOfThem) {
    ListenToChallenges();
    EXPECT_TRUE(Call("challengeFriendlyMatch", Value::MapOf({{"opponentId", Backend->UserID()}})));
    EXPECT_THAT(Arrived(), ElementsAre("0 open"));
    EXPECT_TRUE(Call("revokeFriendlyChallenge", Value::MapOf({{"matchID", _lastChallenge}})));
    EXPECT_THAT(Arrived(), ElementsAre("1 revoked"));
    // Removes the document itself, without a server function.
    EXPECT_TRUE(InOtherProcess([&](CloudBackend& backend) {
        backend.Data().Delete("FriendlyChallenges", _lastChallenge);
        return true;
    }));
    // A deleted challenge is delivered with its last content, therefore it still says revoked.
    EXPECT_THAT(Arrived(), ElementsAre("2 revoked"));

    // A snapshot that waits already is not delivered any more.
    EXPECT_TRUE(Call("challengeFriendlyMatch", Value::MapOf({{"opponentId", Backend->UserID()}})));
    // No frame has run since the call, so the new challenge is still waiting to be delivered at
    // this point.
    Backend->UnsubscribeFromEverything();
    EXPECT_THAT(Arrived(), IsEmpty());
}
