// One player tells the server everything that it must not believe. All others play on.
#include "tests/server/ServerTest.h"

class HostilePlayerTests : public ServerTest {
protected:
    HostilePlayerTests() : Villain(Join()) { Villain.Call("clientInitChatAndPVP", Character); }

    static Value Json(const char* key, std::string text) { return Map({{key, std::move(text)}}); }
    static Value With(const char* field, const std::string& value) {
        return Json("characterDataJson", "{\"" + std::string(field) + "\":" + value + "}");
    }
    Value Turn(const std::string& actions) {
        return Map(
            {{"matchID", _match}, {"turnData", R"({"actions":)" + actions + R"(,"playerAHealthAtStart":1,"playerBHealthAtStart":1})"}});
    }

    // Two others live their whole day in the town.
    void ExpectThatOthersPlayOn() {
        now += 20 * Second;
        const Player ann = Join(), bob = Join();
        for (const Player& player : {ann, bob}) {
            EXPECT_TRUE(player.Succeeds("clientInitChatAndPVP", Character));
            EXPECT_TRUE(player.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", "Good evening"}})));
            EXPECT_TRUE(player.Succeeds("getRecentMessages", Map({{"channel", "global"}})));
            EXPECT_TRUE(player.Succeeds("saveCharacterBackupFunction", Map({{"characterData", R"({"guid":"g"})"}})));
            EXPECT_EQ(player.Call("listCharacterBackupsFunction").Find("characters")->AsList()->size(), 1u);
            for (const char* board :
                {"getSeasonalLeaderboard", "getAllTimeLeaderboard", "getReincarnateEnemyLeaderboard", "getDungeonRecordLeaderboard"})
                EXPECT_GE(player.Call(board).Find("leaderboard")->AsList()->size(), 7u) << board;
        }
        const Duel duel = Fight(ann, bob);
        EXPECT_TRUE(duel.First.Succeeds("forfeitActiveMatch", Map({{"matchID", duel.Id}})));
        EXPECT_EQ(duel.Second.Number("rating"), 99);
    }

    Player Villain;
    std::string _match;
};

TEST_F(HostilePlayerTests, WhatGamesCouldNotReadIsRefused) {
    const auto duel = Fight(Villain, Join());
    _match = duel.Id;
    const std::string deep = std::string(40, '[') + std::string(40, ']');
    const std::pair<const char*, Value> lies[] = {
        {"updateLatestCharacter", With("Skills", deep)},
        {"updateLatestCharacter", With("Anything", deep)},
        {"updateLatestCharacter", With("Name", '"' + std::string(200'000, 'x') + '"')},
        {"updateLatestCharacter", With("Experience", "99999999999")},
        {"updateLatestCharacter", With("Level", "\"ten\"")},
        {"updateLatestCharacter", With("Equipment", R"([{"Guid":"nobody"}])")},
        {"updateLatestCharacter", With("CharacterAppearanceData", R"({"_skinColor":"red"})")},
        {"updateLatestCharacter", With("CharacterAppearanceData", R"({"_height":1e300})")},
        {"updateLatestCharacter", With("Skills", R"({"Smite":3000000000})")},
        {"requestPVPMatch", With("Equipment", "7")},
        {"clientInitChatAndPVP", With("LevelUpImprovements", "[1]")},
        {"updateReincarnateEnemyRecord", Json("reincarnateEnemyRecord", "3000000000")},
        {"updateDungeonRecord", Json("dungeonRecordJson", R"({"ClearedDepth":3000000000})")},
        {"updateDungeonRecord", Json("dungeonRecordJson", R"({"ClearedDepth":-1})")},
        {"addChatMessage", Map({{"channel", "global"}, {"message", "\u00a0\u3000\u200b \n"}})},
        {"addChatMessage", Map({{"channel", "global"}, {"message", "Hi"}, {"clientid", std::string(37, 'c')}})},
        {"challengeFriendlyMatch", Map({{"opponentId", "nobody"}})},
    };
    for (const auto& [function, payload] : lies) {
        EXPECT_FALSE(Villain.Succeeds(function, payload)) << function << " " << payload.ToJson().substr(0, 100);
        ExpectThatOthersPlayOn();
    }
    const Player& first = duel.First;
    for (const char* actions : {"7", "[7]", R"(["Consume:"])", R"(["Consume:A:B"])", R"(["RegularWeaponAttack:Right:-5"])",
             R"(["RegularWeaponAttack:Right"])", R"(["Smite; DROP TABLE"])", R"([""])"})
        EXPECT_EQ(first.Refusal("takeTurnInActiveMatch", Turn(actions)), "The turn can't be read.") << actions;
    std::string many = "[\"Smite\"";
    for (int i = 0; i < 30; ++i) many += ",\"Smite\"";
    EXPECT_FALSE(first.Succeeds("takeTurnInActiveMatch", Turn(many + "]")));
    EXPECT_TRUE(first.Succeeds("takeTurnInActiveMatch", Turn(R"(["Smite","RegularWeaponAttack:Left:20","Consume:Consumable2"])")));
    ExpectThatOthersPlayOn();
}

TEST_F(HostilePlayerTests, RowsThatAStrangerWroteHarmNobody) {
    const Player& me = Villain;
    const std::string id = me.Session.UserId;
    const std::pair<const char*, Value> rows[] = {{"Users", Map({})}, {"Users", Map({{"displayName", 7}, {"rating", "best"}})},
        {"Users", "text"}, {"Searches", Map({{"since", "long ago"}})},
        {"Searches", Map({{"since", now}, {"character", Map({{"Skills", 1}})}})}, {"ActiveMatches", Map({})}, {"Claims", Map({})},
        {"Claims", Map({{"due", 1}, {"by", "me"}})}, {"ChatMessages", Map({{"channel", "global"}})}, {"FriendlyChallenges", Map({})},
        {"BackupSummaries", Map({{"owner", id}})}, {"Sessions", Map({})}, {"Accounts", Map({})}};
    for (const auto& [collection, row] : rows) {
        _backend->Data().Set(collection, "0", row);
        ExpectThatOthersPlayOn();
        EXPECT_TRUE(me.Succeeds("listCharacterBackupsFunction")) << collection << " " << row.ToJson();
    }
}

TEST_F(HostilePlayerTests, NobodyIsFlooded) {
    const Player ann = Join();
    ann.Call("clientInitChatAndPVP", Character);
    const Value her = Map({{"opponentId", ann.Session.UserId}});
    for (int i = 0; i < 5; ++i) {
        const Value offer = Villain.Call("challengeFriendlyMatch", her);
        ASSERT_TRUE(offer.Find("matchId")) << i;
        EXPECT_FALSE(Villain.Succeeds("challengeFriendlyMatch", her)) << "one at a time";
        EXPECT_TRUE(Villain.Succeeds("revokeFriendlyChallenge", Map({{"matchID", *offer.Find("matchId")}})));
    }
    EXPECT_EQ(Villain.Refusal("challengeFriendlyMatch", her), "You challenge too often. Take a breath.");
    now += 61 * Second;
    EXPECT_TRUE(Villain.Succeeds("challengeFriendlyMatch", her));
}

TEST_F(HostilePlayerTests, OnlyGamesOfOneVersionMeet) {
    const auto character = [](const char* version) { return Json("characterDataJson", "{\"Version\":\"" + std::string(version) + "\"}"); };
    const Player old = Join(), young = Join(), second = Join();
    old.Call("requestPVPMatch", character("1.4"));
    young.Call("requestPVPMatch", character("1.5"));
    EXPECT_TRUE(_backend->Data().Find(CloudQuery("ActiveMatches")).empty());
    second.Call("requestPVPMatch", character("1.4"));
    EXPECT_EQ(*LastMatch().Data.FindPath("playerA.uid")->Text(), old.Session.UserId);
    old.Call("updateLatestCharacter", character("1.4"));
    young.Call("updateLatestCharacter", character("1.5"));
    EXPECT_EQ(
        old.Refusal("challengeFriendlyMatch", Map({{"opponentId", young.Session.UserId}})), "This player has another version of the game.");
}

TEST_F(HostilePlayerTests, AWrongClockSilencesNobody) {
    const auto say = [&] { return Villain.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", "one\ntwo"}})); };
    now += Day;
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(say());
    now -= Day;
    EXPECT_TRUE(say());
    const Value recent = Villain.Call("getRecentMessages", Map({{"channel", "global"}}));
    EXPECT_EQ(*recent.Find("messages")->AsList()->front().Find("message")->Text(), "one two");
}
