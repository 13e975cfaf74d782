#include "engine/cloud/CloudBackend.h"
#include "engine/object/Enum.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/FriendlyChallengeData.h"
#include "tests/game/backend/BackendTest.h"

using Engine::Cloud;
using Engine::CloudBackend;
using Engine::DocumentChange;
using Engine::Shared;
using Engine::Value;
using testing::ElementsAre;
using testing::IsEmpty;

static std::int64_t ServerNow() { return Backend::FirebaseWrapper::GetCurrentUnixTimestampMillis() + Cloud::Simulated.ServerAhead; }

// Another player's game shares the backend's folder, as a second process does.
class LiveQueryTests : public BackendTest {
protected:
    LiveQueryTests() {
        // The player's phone is an hour late, and the server knows better.
        Cloud::Simulated.ServerAhead = 3'600'000;
        _other = std::make_unique<CloudBackend>(CloudBackend::Settings{(DataFolder / "cloud").string(), {"content"}, &ServerNow});
        _session = _other->SignInAnonymously();
        EXPECT_TRUE(Call("clientInitChatAndPVP", Character));
        Backend->ClientInitChatAndPVP("{}", {}, Failed());
        Frames(2);
    }
    // The other player's request.
    bool Call(const char* function, const Value& payload) { return *_other->Call(_session.Token, function, payload).Find("success")->Bool(); }
    void Say(const char* text) { EXPECT_TRUE(Call("addChatMessage", Value::MapOf({{"channel", "town"}, {"message", text}}))); }
    void Write(const char* collection, const char* id, const std::string& json) { _other->Data().Set(collection, id, Value::FromJson(json)); }
    std::vector<std::string> Arrived() {
        Frames(1);
        return TakeAnswers();
    }
    Client::OnSuccess<Shared<Backend::ChatMessage>> Chat() {
        return {_owner, [this](const Shared<Backend::ChatMessage>& chat) { Answers.push_back(chat->message); }};
    }
    Client::OnMatch Match(const char* event) {
        return {_owner, [this, event](const Shared<Backend::ActiveMatchMessage>& match) {
                    Answers.push_back(std::string(event) + " turn " + std::to_string(match->turnIndex) + " " + Engine::EnumName(match->matchState) + " " + Engine::EnumName(match->matchType));
                    _lastMatch = match;
                }};
    }
    void ListenToChallenges() {
        Backend->SubscribeToFriendlyChallenges(Backend->UserID(), {_owner, [this](const Shared<Backend::FriendlyChallengeData>& challenge, DocumentChange::Kind kind) {
                                                                       _lastChallenge = challenge->matchID;
                                                                       Answers.push_back(std::to_string(static_cast<int>(kind)) + (challenge->accepted ? " accepted" : challenge->revoked ? " revoked" : " open"));
                                                                   }});
        Frames(1);
    }

    inline static const Value Character = Value::MapOf({{"characterDataJson", R"({"Name":"Other","Level":7})"}});
    std::unique_ptr<CloudBackend> _other;
    CloudBackend::Session _session;
    Shared<Backend::ActiveMatchMessage> _lastMatch;
    std::string _lastChallenge;
};

TEST_F(LiveQueryTests, ChatReachesThePlayerFromTheMomentHeListens) {
    Say("before");
    Frames(1);
    const auto registration = Backend->SubscribeToMessages("town", Chat());
    Frames(1);
    Say("one");
    Say("two");
    EXPECT_THAT(Arrived(), testing::UnorderedElementsAre("one", "two"));
    // One message that can't be read, and one listener who fails, keep nothing from the others.
    const std::string time = std::to_string(ServerNow());
    Write("ChatMessages", "a", R"({"channel":"town","timestamp":)" + time + R"(,"message":"good","uid":"u","displayName":"U"})");
    Write("ChatMessages", "b", R"({"channel":"town","timestamp":)" + time + R"(,"message":7,"uid":"u","displayName":"U"})");
    Write("ChatMessages", "c", R"({"channel":"town","timestamp":)" + time + R"(,"message":"fine","uid":"u","displayName":"U","supporterStatus":9000000000})");
    Write("ChatMessages", "d", R"({"channel":"town","timestamp":)" + time + R"(,"message":"last","uid":"u","displayName":"U"})");
    EXPECT_THAT(Arrived(), testing::UnorderedElementsAre("good", "last"));
    EXPECT_EQ(Reports().size(), 2u);
    Say("too late");
    auto stopped = registration;
    stopped.Stop();
    EXPECT_THAT(Arrived(), IsEmpty());
}

TEST_F(LiveQueryTests, AMatchStartsAndFollowsItsTurns) {
    Backend->SubscribeToMatchStarted(Backend->UserID(), Match("started"), Match("changed"));
    EXPECT_TRUE(Backend->IsSubscribedToActiveMatches());
    Backend->RequestPVPMatch(R"({"Name":"Me"})", {}, Failed());
    Frames(2);
    EXPECT_TRUE(Call("requestPVPMatch", Character));
    EXPECT_THAT(Arrived(), ElementsAre("started turn 0 STARTED RANKED"));
    EXPECT_EQ(_lastMatch->playerA.uid, Backend->UserID());
    EXPECT_EQ(_lastMatch->playerB.onlineCharacterDTO.ToJson(), R"({"Name":"Other","Level":7})");
    EXPECT_EQ(_lastMatch->createdAt.UnixMilliseconds(), _lastMatch->createdAtUnix);

    Backend->ForfeitActiveMatch(_lastMatch->id, {}, Failed());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), ElementsAre("changed turn 0 COMPLETED RANKED"));
    EXPECT_EQ(_lastMatch->winner, _session.UserId);
    Backend->UnsubscribeFromActiveMatchListeners();
    EXPECT_FALSE(Backend->IsSubscribedToActiveMatches());
}

TEST_F(LiveQueryTests, ABadMatchEndsItsSnapshotAndAStoppedQueryItsDelivery) {
    const auto match = [&](const char* fields) {
        return R"({"playerA":{"uid":")" + Backend->UserID() + R"("},"playerB":{"uid":"b"},"createdAt":{"_seconds":1,"_nanoseconds":0},"createdAtUnix":)" + std::to_string(ServerNow()) + fields + "}";
    };
    Backend->SubscribeToMatchStarted(Backend->UserID(), Match("started"), Match("changed"));
    Frames(1);
    Write("ActiveMatches", "a", match(R"(,"turnData":{},"matchType":"friendly","matchState":"7","turnIndex":4294967299,"maridHPBuff":"2")"));
    Write("ActiveMatches", "b", match(""));
    Write("ActiveMatches", "c", match(R"(,"turnData":{})"));
    EXPECT_THAT(Arrived(), ElementsAre("started turn 3 STARTED FRIENDLY"));
    EXPECT_EQ(_lastMatch->maridHPBuff, 2);
    EXPECT_EQ(Reports().size(), 1u);

    Backend->UnsubscribeFromActiveMatchListeners();
    Backend->SubscribeToMatchStarted(Backend->UserID(), {_owner, [this](const Shared<Backend::ActiveMatchMessage>& started) {
                                                             Answers.push_back(started->id);
                                                             Backend->UnsubscribeFromActiveMatchListeners();
                                                         }}, {});
    EXPECT_THAT(Arrived(), ElementsAre("a")) << "whoever has found his match wants no other";
}

TEST_F(LiveQueryTests, ChallengesArriveWithWhatBecomesOfThem) {
    ListenToChallenges();
    EXPECT_TRUE(Call("challengeFriendlyMatch", Value::MapOf({{"opponentId", Backend->UserID()}})));
    EXPECT_THAT(Arrived(), ElementsAre("0 open"));
    EXPECT_TRUE(Call("revokeFriendlyChallenge", Value::MapOf({{"matchID", _lastChallenge}})));
    EXPECT_THAT(Arrived(), ElementsAre("1 revoked"));
    _other->Data().Delete("FriendlyChallenges", _lastChallenge);
    EXPECT_THAT(Arrived(), ElementsAre("2 revoked"));

    // A snapshot that waits already is not delivered any more.
    EXPECT_TRUE(Call("challengeFriendlyMatch", Value::MapOf({{"opponentId", Backend->UserID()}})));
    Backend->UnsubscribeFromEverything();
    EXPECT_THAT(Arrived(), IsEmpty());
}
