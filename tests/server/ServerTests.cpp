/*
 * Tells short stories of players who call the town's functions, and runs each of them once for
 * each entry of Stores. Players come from Join or WithAccount and speak through Call, Succeeds,
 * Refusal and Number; where a story needs old or bulky data, it writes to _backend->Data() or runs
 * SQL with RunInStore. Tests move now by hand, so limits by the minute, the silence of a player
 * and the end of a season are reached by adding to it, without waiting. The order within a test
 * matters, as later expectations often rest on what earlier calls have left behind.
 */
#include "tests/server/ServerTest.h"

#include <fstream>

// GoogleTest sets the parameter before it constructs the fixture, and constructs a new one for
// each test. That is why GetParam() can be used in the constructor already, to hand the base its
// store.
class ServerTests : public ServerTest, public testing::WithParamInterface<Store> {
protected:
    ServerTests() : ServerTest(GetParam()) {}
};
// NameOf supplies the last part of each test's name. GoogleTest wants these parts unique and made
// of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(In, ServerTests, testing::ValuesIn(Stores), &NameOf);

TEST_P(ServerTests, PlayersHaveNamesOfTheirOwnAndChangeThemOnce) {
    const Player ann = Join(), bob = Join();
    const std::string name = *ann.Call("getDisplayName").Find("displayName")->Text();
    EXPECT_NE(name, *bob.Call("getDisplayName").Find("displayName")->Text());
    EXPECT_EQ(*ann.Call("getDisplayName").Find("displayName")->Text(), name);
    const auto rename = [](const char* to) { return Map({{"displayName", to}}); };
    // One is too short with 2 letters, two hold signs that are neither letter nor digit, and the
    // last has 30 signs, spaces among them. None of these refusals uses up ann's single change, or
    // the rename to "Annabel" below would fail.
    for (const char* bad : {"ab", "two words", "<b>Ann</b>", "a name of far too many letters"})
        EXPECT_EQ(ann.Refusal("changeDisplayNameIfNameIsFree", rename(bad)), "A name has 3 to 20 letters and digits.");
    EXPECT_TRUE(ann.Succeeds("changeDisplayNameIfNameIsFree", rename("Annabel")));
    // Names are compared without regard to case, so "ANNABEL" collides with "Annabel".
    EXPECT_EQ(bob.Refusal("changeDisplayNameIfNameIsFree", rename("ANNABEL")), "This name is taken.");
    // "Another" is well formed and free, which leaves the change already made as the only reason
    // to refuse it.
    EXPECT_EQ(ann.Refusal("changeDisplayNameIfNameIsFree", rename("Another")), "You have changed your name already.");
    EXPECT_EQ(*ann.User().Find("displayName")->Text(), "Annabel");
    EXPECT_TRUE(*ann.User().Find("hasChangedUsername")->Bool());
}

TEST_P(ServerTests, OthersSeeCharactersWithoutPrivateIds) {
    const Player ann = Join(), bob = Join();
    ASSERT_TRUE(ann.Succeeds("clientInitChatAndPVP", Character));
    const Value seen = bob.Call("getLatestCharacterAndUserDataForUserID", Map({{"playerID", ann.Session.UserId}}));
    const Value& character = *seen.Find("latestCharacter");
    // Compared as text, so the order of the keys and the kind of each number count too: a Playtime
    // of 3 instead of 3.0 would fail.
    EXPECT_EQ(
        character.ToJson(), R"({"Name":"Hero","Level":7,"Experience":1600,"GearScore":12,"Playtime":3.0,"appsFlyerID":"","createdBy":""})");
    EXPECT_EQ(*seen.FindPath("userData.uid")->Text(), ann.Session.UserId);
    EXPECT_FALSE(ann.Succeeds("getLatestCharacterForUserID", Map({{"playerID", bob.Session.UserId}})));
    // "[1]" and "7" are sound JSON but no objects, and the text that breaks off after "a" is no
    // JSON at all. They get the same answer, which names the field and not the cause.
    for (const char* text : {"", "[1]", "{\"a\":", "7"})
        EXPECT_EQ(ann.Refusal("updateLatestCharacter", Map({{"characterDataJson", text}})), "\"characterDataJson\" can't be read.");
    // This text can be parsed, so it passes the check above and is refused by a later one with a
    // message of its own: two of its keys differ only in case.
    EXPECT_EQ(ann.Refusal("updateLatestCharacter", Map({{"characterDataJson", R"({"Name":"Hero","name":"King"})"}})),
        "The character can't be read.")
        << "games would take the second name";
}

TEST_P(ServerTests, OnlyKnownTitlesAreWorn) {
    const Player ann = Join();
    const auto add = [](const char* title, bool isActive) { return Map({{"title", title}, {"setActive", isActive}}); };
    for (const char* title : {"DEV", "MOD", "<color=red>King"}) EXPECT_FALSE(ann.Succeeds("addUserTitle", add(title, true)));
    // "Duelist" can be added, as the next call shows, but ann doesn't have it yet, and only what
    // she has can be made active.
    EXPECT_FALSE(ann.Succeeds("setActiveTitle", Map({{"title", "Duelist"}})));
    EXPECT_TRUE(ann.Succeeds("addUserTitle", add("Duelist", false)));
    // Adding a title a second time succeeds and makes it active, but must not list it twice; the
    // JSON below holds a single "Duelist".
    EXPECT_TRUE(ann.Succeeds("addUserTitle", add("Duelist", true)));
    EXPECT_EQ(ann.Call("getAvailableTitles").ToJson(), R"({"titles":["Duelist"],"activeTitle":"Duelist","success":true})");
    EXPECT_TRUE(ann.Succeeds("setActiveTitle", Map({{"title", ""}})));
    // With no title worn the field is null and not a text, so whoever reads it must check for that
    // before calling Text().
    EXPECT_TRUE(ann.User().Find("activeTitle")->IsNull());
}

TEST_P(ServerTests, BackupsComeBackUnchangedAndOnlyToTheirOwner) {
    const Player ann = WithAccount(Join()), bob = WithAccount(Join());
    // Picked for what is easily lost on the way through a store: a letter outside ASCII, keys with
    // a dollar sign, 1.0 beside 1, a null and the order of keys. The reply is compared with this
    // very text further down, so none of it may be rewritten.
    const std::string text = R"({"guid":")" + GuidOf(1) +
        R"(","name":"Ünal","playerLevel":3,"playTime":12.0,"createdBy":"me","YarnFloats":{"$a":1.0,"$b":1},"none":null})";
    EXPECT_EQ(*ann.Call("saveCharacterBackupFunction", Map({{"characterData", text}})).Find("guid")->Text(), GuidOf(1));
    // The first has no guid and the second one of the wrong form. Neither may be stored, since the
    // guid is part of the place where a backup lies.
    for (const char* nobody : {R"({"name":"nobody"})", R"({"guid":"nobody"})"})
        EXPECT_FALSE(ann.Succeeds("saveCharacterBackupFunction", Map({{"characterData", nobody}})));
    const Value guid = Map({{"guid", GuidOf(1)}});
    EXPECT_EQ(ann.Call("getCharacterBackupFunction", guid).Find("characterData")->ToJson(), text);
    // The character saved above is the first, so i = 30 fills the last of 30 places and i = 31 is
    // the one refused.
    for (int i = 2; i <= 31; ++i) {
        const std::string further = "{\"guid\":\"" + GuidOf(i) + "\"}";
        EXPECT_EQ(ann.Succeeds("saveCharacterBackupFunction", Map({{"characterData", further}})), i <= 30) << i;
    }
    // A full list stops new guids only. The playTime is the same 12.0 as before, so the rule
    // against replacing by less play doesn't apply either.
    EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", Map({{"characterData", text}}))) << "those that are there stay up to date";
    EXPECT_FALSE(bob.Succeeds("getCharacterBackupFunction", guid));
    // Deleting what isn't there counts as done. It reaches only among bob's own backups: ann still
    // has 30 afterwards, although the guid is the same.
    EXPECT_TRUE(bob.Succeeds("deleteCharacterBackupFunction", guid));
    const auto count = [](const Player& player) {
        return player.Call("listCharacterBackupsFunction").Find("characters")->AsList()->size();
    };
    EXPECT_EQ(count(ann), 30u);
    EXPECT_EQ(count(bob), 0u);
    EXPECT_TRUE(ann.Succeeds("deleteCharacterBackupFunction", guid));
    EXPECT_EQ(count(ann), 29u);

    // From a time when a character could be called anything.
    const std::string old = "my hero", place = ann.Session.UserId + "/" + old;
    _backend->Data().Set("Backups", place, Map({{"guid", old}}));
    // A backup consists of two documents under the same key, the character and its summary with
    // the owner. Both are written here, so that listing, reading and deleting meet the same state
    // as after a save.
    _backend->Data().Set("BackupSummaries", place, Map({{"owner", ann.Session.UserId}, {"summary", Map({{"guid", old}})}}));
    EXPECT_EQ(count(ann), 30u);
    // Only saving insists on the form of a guid. If reading and deleting did so too, such old
    // characters would be listed for good, out of their owner's reach.
    EXPECT_TRUE(ann.Succeeds("getCharacterBackupFunction", Map({{"guid", old}})));
    EXPECT_TRUE(ann.Succeeds("deleteCharacterBackupFunction", Map({{"guid", old}})));
    EXPECT_EQ(count(ann), 29u);
}

TEST_P(ServerTests, ABackupIsNeverReplacedByOneThatWasPlayedLess) {
    const Player ann = WithAccount(Join());
    // The time is pasted in as bare text, so that it becomes a JSON number and not a string.
    const auto backup = [](const char* playTime) {
        return Map({{"characterData", "{\"guid\":\"" + GuidOf(1) + "\",\"playTime\":" + playTime + "}"}});
    };
    EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", backup("12.5")));
    EXPECT_EQ(ann.Refusal("saveCharacterBackupFunction", backup("12.25")), "This character was played longer elsewhere.");
    // The refused 12.25 must have left the stored 12.5 alone, not just have been answered with an
    // error.
    EXPECT_EQ(ann.Call("getCharacterBackupFunction", Map({{"guid", GuidOf(1)}})).FindPath("characterData.playTime")->Number(), 12.5);
    // As long is enough, not only longer; otherwise saving the same state again, after a lost
    // answer for instance, would be refused.
    for (const char* asLongOrLonger : {"12.5", "13"}) EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", backup(asLongOrLonger)));
    // One that lay open was played longer by that alone.
    Value further = backup("20");
    // The loop above left 13 in the store. A knownPlayTime of 12.5 says that the sender hasn't
    // seen that state, so even a playTime of 20 doesn't let it replace the backup.
    further["knownPlayTime"] = 12.5;
    EXPECT_FALSE(ann.Succeeds("saveCharacterBackupFunction", further));
    // Now the known time equals the stored 13, so this save builds on the latest state and goes
    // through.
    further["knownPlayTime"] = 13;
    EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", further));
}

TEST_P(ServerTests, BackupsLeaveRoomForAllElse) {
    // The story pads the text to about the wanted size; the guid and the braces come on top of it.
    const auto backup = [](int guid, std::size_t size) {
        return Map({{"characterData", "{\"guid\":\"" + GuidOf(guid) + "\",\"story\":\"" + std::string(size, 'x') + "\"}"}});
    };
    const auto save = [&](const Player& player, int guid, std::size_t size) {
        return player.Refusal("saveCharacterBackupFunction", backup(guid, size));
    };
    EXPECT_EQ(save(Join(), 1, 10), "Characters are kept for players with an account.");
    const Player ann = WithAccount(Join());
    const std::string& id = ann.Session.UserId;
    // A summary alone stands in for 28.2 million bytes of older characters, because room is
    // reckoned from the bytes noted there. This spares the test from saving them.
    _backend->Data().Set("BackupSummaries", id + "/older", Map({{"owner", id}, {"bytes", 28'200'000}}));
    // 28.2 and 1.7 million make 29.9 million, which still fits. "no refusal" is what Refusal gives
    // for a call that succeeds.
    EXPECT_EQ(save(ann, 1, 1'700'000), "no refusal");
    // A second character of that size would bring the sum to 31.6 million, which is too much.
    EXPECT_EQ(save(ann, 2, 1'700'000), "There is no room for further characters.");
    // A save under a guid that is there replaces the old size and isn't added to it: 28.2 and 1.6
    // make 29.8 million.
    EXPECT_EQ(save(ann, 1, 1'600'000), "no refusal");
    // A single character has a limit too, with a message of its own, so a player learns whether
    // one is too large or the sum of them.
    EXPECT_EQ(save(ann, 1, 2'000'000), "\"characterData\" is too large.");
    std::string lists = "[]";
    // This makes 100,001 empty lists in about 300,000 bytes. That is far less than the 1.7 million
    // accepted above, so it is the number of values that is refused here, not the length.
    for (int i = 0; i < 100'000; ++i) lists += ",[]";
    EXPECT_EQ(
        ann.Refusal("saveCharacterBackupFunction", Map({{"characterData", "{\"guid\":\"" + GuidOf(1) + "\",\"deeds\":[" + lists + "]}"}})),
        "\"characterData\" can't be read.")
        << "it takes long to read what is made of many small things";
}

TEST_P(ServerTests, ADuelTakesTurnsStrictlyAndRatesBothPlayers) {
    const Player ann = Join(), bob = Join(), cecil = Join();
    // Fight hands back the match's id and the two players in the order of their turns: first may
    // act at once, second must wait.
    const auto [id, first, second] = Fight(ann, bob);
    const Value match = LastMatch().Data;
    EXPECT_EQ(match.FindPath("turnData")->ToJson(), R"({"actions":[]})");
    EXPECT_EQ(*match.FindPath("playerA.onlineCharacterDTO.appsFlyerID")->Text(), "");
    EXPECT_EQ(*match.FindPath("playerA.onlineCharacterDTO.Name")->Text(), *ann.User().Find("displayName")->Text())
        << "whatever she says she is called";
    EXPECT_EQ(*match.FindPath("playerA.level")->Integer(), 7);
    EXPECT_EQ(*match.Find("maridHPBuff")->Double(), 0.8) << "that of level 7";
    // It carries no timestamp, so a repeated call can't be recognized as such and is judged by
    // whose turn it is.
    const Value turn = Map({{"matchID", id}, {"turnData", R"({"actions":["SkipTurn"],"playerAHealthAtStart":100})"}});
    EXPECT_EQ(second.Refusal("takeTurnInActiveMatch", turn), "It is not your turn.");
    // An outsider gets the answer for a match that doesn't exist and so learns nothing about this
    // one.
    EXPECT_EQ(cecil.Refusal("takeTurnInActiveMatch", turn), "There is no such match.");
    EXPECT_TRUE(first.Succeeds("takeTurnInActiveMatch", turn));
    EXPECT_FALSE(first.Succeeds("takeTurnInActiveMatch", turn)) << "a call that arrived twice";
    EXPECT_EQ(*LastMatch().Data.Find("turnIndex")->Integer(), 1);
    EXPECT_TRUE(second.Succeeds("takeTurnInActiveMatch", turn));

    const Value its = Map({{"matchID", id}});
    EXPECT_TRUE(second.Succeeds("forfeitActiveMatch", its));
    // The call succeeds because the match is over already, but the winner must stay the one whom
    // the forfeit has made so, which the next line checks.
    EXPECT_TRUE(second.Succeeds("winActiveMatch", its)) << "too late, and without effect";
    EXPECT_EQ(*LastMatch().Data.Find("winner")->Text(), first.Session.UserId);
    // Lower is better: both began with 100, the winner falls to 99 and the loser rises to 101.
    EXPECT_EQ(first.Number("rating"), 99);
    EXPECT_EQ(second.Number("rating"), 101);
    EXPECT_EQ(first.Number("winStreak"), 1);
    EXPECT_EQ(second.Number("totalLosses"), 1);
    // After two turns it would be first's turn again, so what refuses this one is the end of the
    // match and not the order.
    EXPECT_FALSE(first.Succeeds("takeTurnInActiveMatch", turn));
}

TEST_P(ServerTests, WhoHasStoppedSearchingIsNotFound) {
    const Player ann = Join(), bob = Join(), cecil = Join();
    ann.Call("requestPVPMatch", Character);
    // Asking twice must neither pair ann with herself nor leave a second search behind for bob to
    // run into after she has cancelled.
    ann.Call("requestPVPMatch", Character);
    EXPECT_TRUE(_backend->Data().Find(CloudQuery("ActiveMatches")).empty()) << "nobody fights himself";
    ann.Call("cancelPVPMatchRequest");
    bob.Call("requestPVPMatch", Character);
    // Bob stays silent for 25 seconds, which is long enough to be passed over although his search
    // was never cancelled.
    now += 25 * Second;
    cecil.Call("requestPVPMatch", Character);
    EXPECT_TRUE(_backend->Data().Find(CloudQuery("ActiveMatches")).empty()) << "his game has said nothing for long";
    // An ordinary call is enough to show that bob is still there and to look for an opponent
    // again. Cecil is playerA although it is bob's call that brings the match about.
    bob.User();
    EXPECT_EQ(TextOf(LastMatch().Data, "playerA.uid"), cecil.Session.UserId);
}

TEST_P(ServerTests, TwoWhoMetInVainMeetAgainOnceTheyHaveWaitedLongForOthers) {
    const Player ann = Join(), bob = Join();
    // The forfeited duel stays in the store, so it is the state and not the mere presence of a
    // match that tells whether a new one has begun.
    const auto areFighting = [&] { return TextOf(LastMatch().Data, "matchState") == "STARTED"; };
    ann.Call("forfeitActiveMatch", Map({{"matchID", Fight(ann, bob).Id}}));
    for (const Player& player : {ann, bob}) player.Call("requestPVPMatch", Character);
    // Both are heard from at 5, 10, 15, 20 and 25 seconds. That keeps their searches alive, so
    // only their earlier meeting can be what holds them apart.
    for (int waited = 5; waited < 30; waited += 5) {
        now += 5 * Second;
        for (const Player& player : {ann, bob}) player.User();
        EXPECT_FALSE(areFighting()) << waited;
    }
    // That makes 35 seconds of waiting. Bob was last heard from 10 seconds ago, which is recent
    // enough for ann's call alone to bring them together.
    now += 10 * Second;
    ann.User();
    EXPECT_TRUE(areFighting());
    // The pairing must have ended both searches; one left over would let a player be drawn into a
    // further duel.
    bob.User();
    EXPECT_TRUE(_backend->Data().Find(CloudQuery("Searches")).empty());
}

TEST_P(ServerTests, ChallengesAreAnsweredOnce) {
    const Player ann = Join(), bob = Join();
    for (const Player& player : {ann, bob}) player.Call("clientInitChatAndPVP", Character);
    const auto challenge = [&] {
        // The reply spells the key "matchId", while the calls that answer it expect "matchID".
        return *ann.Call("challengeFriendlyMatch", Map({{"opponentId", bob.Session.UserId}})).Find("matchId")->Text();
    };
    const auto answer = [](const std::string& id, const char* response) { return Map({{"matchID", id}, {"response", response}}); };
    const std::string revoked = challenge();
    // Only the challenger can take a challenge back, just as only the one challenged can accept
    // it, which is checked further down.
    EXPECT_FALSE(bob.Succeeds("revokeFriendlyChallenge", answer(revoked, "")));
    EXPECT_TRUE(ann.Succeeds("revokeFriendlyChallenge", answer(revoked, "")));
    EXPECT_FALSE(bob.Succeeds("respondToFriendlyChallenge", answer(revoked, "accept")));
    const std::string accepted = challenge();
    EXPECT_FALSE(ann.Succeeds("respondToFriendlyChallenge", answer(accepted, "accept")));
    EXPECT_TRUE(bob.Succeeds("respondToFriendlyChallenge", answer(accepted, "accept")));
    // The first answer is final: a later "reject" can't undo the duel that "accept" has begun.
    EXPECT_FALSE(bob.Succeeds("respondToFriendlyChallenge", answer(accepted, "reject")));
    const Document match = LastMatch();
    EXPECT_EQ(*match.Data.Find("matchType")->Text(), "FRIENDLY");
    // Bob gives up, so a rated match would have brought ann to 99.
    EXPECT_TRUE(bob.Succeeds("forfeitActiveMatch", Map({{"matchID", match.Id}})));
    EXPECT_EQ(ann.Number("rating"), 100) << "friendly matches are not rated";
    // The initializers run from left to right, so next is the newer challenge. It makes the
    // earlier one void, and only next can still be answered.
    const std::string lost = challenge(), next = challenge();
    EXPECT_FALSE(bob.Succeeds("respondToFriendlyChallenge", answer(lost, "accept"))) << "her game has begun anew since";
    EXPECT_TRUE(bob.Succeeds("respondToFriendlyChallenge", answer(next, "reject")));
    EXPECT_FALSE(ann.Succeeds("challengeFriendlyMatch", Map({{"opponentId", ann.Session.UserId}})));
}

TEST_P(ServerTests, TwoWhoChallengeEachOtherFightOneDuelOrNone) {
    const Player ann = Join(), bob = Join(), cecil = Join();
    for (const Player& player : {ann, bob, cecil}) player.Call("clientInitChatAndPVP", Character);
    const auto challenge = [](const Player& by, const Player& whom) {
        now += 61 * Second;  // nobody may do it too often
        return *by.Call("challengeFriendlyMatch", Map({{"opponentId", whom.Session.UserId}})).Find("matchId")->Text();
    };
    const auto answers = [](const Player& player, const std::string& id, const char* response) {
        return player.Succeeds("respondToFriendlyChallenge", Map({{"matchID", id}, {"response", response}}));
    };
    const auto duels = [&] { return _backend->Data().Find(CloudQuery("ActiveMatches")).size(); };
    // The two challenges cross, each made before the other is answered. The order of the
    // declarators is kept, and each moves the clock by 61 seconds.
    std::string anns = challenge(ann, bob), bobs = challenge(bob, ann);
    EXPECT_TRUE(answers(ann, bobs, "accept"));
    // Bob's answer must succeed, since he has done nothing wrong, but it has to lead into the duel
    // that ann's answer has begun. A second match would leave each of them in two duels.
    EXPECT_TRUE(answers(bob, anns, "accept")) << "at the same moment";
    EXPECT_EQ(duels(), 1u);
    // The challenge in the argument is made before it is answered. It is younger than the first
    // duel and so must not be taken for another half of it.
    EXPECT_TRUE(answers(bob, challenge(ann, bob), "accept"));
    EXPECT_EQ(duels(), 2u) << "a later one is a new one";

    anns = challenge(ann, bob), bobs = challenge(bob, ann);
    // By rejecting ann's challenge bob takes back his own to her as well, so ann can no longer
    // accept it.
    EXPECT_TRUE(answers(bob, anns, "reject"));
    EXPECT_FALSE(answers(ann, bobs, "accept")) << "he won't fight";

    anns = challenge(ann, cecil);
    // Accepting bob's challenge withdraws the one that ann has open with cecil; otherwise she
    // would be drawn into two duels at once.
    EXPECT_TRUE(answers(ann, challenge(bob, ann), "accept"));
    EXPECT_FALSE(answers(cecil, anns, "accept")) << "she fights somebody else";

    anns = challenge(ann, bob);
    ann.Call("clientInitChatAndPVP", Character);
    EXPECT_FALSE(answers(bob, anns, "accept")) << "her game has begun anew";
}

TEST_P(ServerTests, AnEndedSeasonFillsChestsAndBeginsAnew) {
    const Player ann = Join(), bob = Join(), cecil = Join();
    // Cecil is known to the town but never fights, so that the end of the season has somebody to
    // pass over.
    cecil.User();
    const auto duel = Fight(ann, bob);
    bob.Call("forfeitActiveMatch", Map({{"matchID", duel.Id}}));
    const auto season = [&](const char* key) {
        return *ann.Call("getPVPSeasonDataAndUserData").FindPath(std::string("pvpSettings.") + key)->Integer();
    };
    EXPECT_EQ(season("currentSeason"), 1);
    // A win isn't enough: the chest is there only once the season has ended.
    EXPECT_FALSE(ann.Succeeds("openSeasonalChest"));
    // 31 days lead past the end of the season. No timer is awaited; the next call already finds
    // the new season.
    now += 31 * Day;
    EXPECT_EQ(season("currentSeason"), 2);
    EXPECT_GT(season("seasonEndsAt"), now);
    // The rating goes back from 99 to 100 and is kept as lastSeasonRating. The wins of the season
    // begin at 0, while totalWins keeps the 1.
    EXPECT_EQ(ann.Number("rating"), 100);
    EXPECT_EQ(ann.Number("lastSeasonRating"), 99);
    EXPECT_EQ(ann.Number("wins"), 0);
    EXPECT_EQ(ann.Number("totalWins"), 1);
    // Ann doesn't fight in the second season. Were its untouched rating of 100 carried over, it
    // would overwrite the 99 that her unopened chest is worth.
    now += 31 * Day;
    EXPECT_EQ(season("currentSeason"), 3);
    EXPECT_EQ(ann.Number("lastSeasonRating"), 99) << "her chest has waited, and is worth what she won it with";
    // The question is a number for this one request. Rewards are kept with it, so the same number
    // gets the same answer again, while no number or another one finds the chest already opened.
    const Value question = Map({{"question", GuidOf(1)}}), rewards = ann.Call("openSeasonalChest", question);
    EXPECT_GT(*rewards.FindPath("rewards.gold")->Integer(), 0);
    EXPECT_EQ(ann.Refusal("openSeasonalChest"), "There is no chest to open.");
    EXPECT_EQ(ann.Refusal("openSeasonalChest", Map({{"question", GuidOf(2)}})), "There is no chest to open.");
    EXPECT_EQ(ann.Call("openSeasonalChest", question), rewards) << "the answer was lost on its way";
    EXPECT_FALSE(cecil.Succeeds("openSeasonalChest")) << "who didn't play gets none";
}

TEST_P(ServerTests, TheBoardBeginsAnewWithTheSeasonAlsoInATownOfOldAccounts) {
    const Player ann = Join(), bob = Join(), cecil = Join(), dora = Join();
    const auto ranks = [&] {
        // Keeps the board's own order and skips rows of anybody but these four, so the text shows
        // both their places and their ratings.
        std::string names;
        const Value board = ann.Call("getSeasonalLeaderboard");
        for (const Value& user : *board.Find("leaderboard")->AsList())
            for (const auto& [player, name] : {std::pair(ann, "Ann "), {bob, "Bob "}, {cecil, "Cecil "}, {dora, "Dora "}})
                if (TextOf(user, "uid") == player.Session.UserId) names += name + std::to_string(*user.Find("rating")->Integer()) + " ";
        return names;
    };
    const auto beat = [&](const Player& winner, const Player& loser) {
        loser.Call("forfeitActiveMatch", Map({{"matchID", Fight(winner, loser).Id}}));
    };
    beat(ann, bob);
    const std::string first = ranks();
    // Cecil and dora have accounts but haven't fought, and so aren't listed.
    EXPECT_EQ(first, "Ann 99 Bob 101 ");
    // As accounts were stored before they had places.
    auto& data = _backend->Data();
    for (const Document& user : data.Find(CloudQuery("Users"))) {
        Value old = user.Data;
        // Without a place the board can't rely on the stored order. It has to find these accounts
        // all the same and show them as before.
        old["place"] = nullptr;
        data.Set("Users", user.Id, old);
    }
    // Overwrites the season with one that ends in a day, so that the 2 days added below lead past
    // its end.
    data.Set("Season", "current", Map({{"currentSeason", 1}, {"seasonEndsAt", now + Day}}));
    EXPECT_EQ(ranks(), first);
    now += 2 * Day;
    beat(cecil, dora);
    // Ann and bob are back at 100 though neither of them has made a call that reset his own rating
    // in between except ann's look at the board; they stand between the new winner's 99 and the
    // new loser's 101.
    EXPECT_EQ(ranks(), "Cecil 99 Ann 100 Bob 100 Dora 101 ");
}

TEST_P(ServerTests, ChatStampsChecksAndForgets) {
    const Player ann = Join();
    now += Day;
    const auto say = [](std::string text) { return Map({{"channel", "global"}, {"message", std::move(text)}, {"clientid", "c1"}}); };
    EXPECT_FALSE(ann.Succeeds("addChatMessage", say(" \n ")));
    EXPECT_FALSE(ann.Succeeds("addChatMessage", say(std::string(5000, 'x'))));
    // The explicit length of 6 keeps the zero in the text; built from the literal alone, the
    // string would end at "quick". Five lines at the same instant are allowed, and the sixth is
    // refused below.
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(ann.Succeeds("addChatMessage", say({"quick\0", 6}))) << "a zero sign hides no line";
    EXPECT_EQ(ann.Refusal("addChatMessage", say("quick")), "You write too fast.");
    for (int i = 0; i < 101; ++i) {
        // 11 seconds between lines keep ann clear of the limit on fast writing, so none of the 101
        // gets lost.
        now += 11 * Second;
        ann.Call("addChatMessage", say(std::to_string(i)));
    }
    const Value recent = ann.Call("getRecentMessages", Map({{"channel", "global"}}));
    const auto& messages = *recent.Find("messages")->AsList();
    // Of 5 and 101 lines the last 100 are given. The quick ones and "0" have dropped out, so the
    // oldest is "1" and the newest "100".
    ASSERT_EQ(messages.size(), 100u);
    EXPECT_EQ(*messages.front().Find("message")->Text(), "1") << "oldest first";
    EXPECT_EQ(*messages.back().Find("timestamp")->Integer(), now);
    EXPECT_EQ(*messages.back().Find("clientid")->Text(), "c1");
    EXPECT_FALSE(messages.back().Find("id")->Text()->empty());
    EXPECT_TRUE(ann.Call("getRecentMessages", Map({{"channel", "nowhere"}})).Find("messages")->AsList()->empty());
}

TEST_P(ServerTests, NewcomersWriteAwayHalfOfWhatOthersHaveSaidAtMost) {
    const Player ann = Join();
    now += Day;
    const auto write = [&](const Player& player, const char* message) {
        now += 3 * Second;
        EXPECT_TRUE(player.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", message}})));
    };
    for (int i = 0; i < 60; ++i) write(ann, "news");
    // He joins after the day has passed, and his 120 lines take 6 minutes, so he is a newcomer
    // throughout.
    const Player guest = Join();
    for (int i = 0; i < 120; ++i) write(guest, "noise");
    const Value recent = ann.Call("getRecentMessages", Map({{"channel", "global"}}));
    const auto& messages = *recent.Find("messages")->AsList();
    // By age alone his 120 lines would fill the 100 places and push out the news. Half of the
    // places are kept, so 50 of the 60 remain.
    EXPECT_EQ(std::ranges::count_if(messages, [](const Value& one) { return TextOf(one, "message") == "news"; }), 50);
    EXPECT_EQ(messages.size(), 100u);
}

TEST_P(ServerTests, BoardsAreOrderedAndRecordsOnlyGrow) {
    const Player ann = Join();
    ann.Call("updateReincarnateEnemyRecord", Map({{"reincarnateEnemyRecord", "41"}}));
    // 7 is less than the 41 on record and must be ignored; the board below would otherwise place
    // ann further down.
    ann.Call("updateReincarnateEnemyRecord", Map({{"reincarnateEnemyRecord", "7"}}));
    EXPECT_FALSE(ann.Succeeds("updateReincarnateEnemyRecord", Map({{"reincarnateEnemyRecord", "many"}})));
    ann.Call("updateDungeonRecord", Map({{"dungeonRecordJson", R"({"ClearedDepth":5})"}}));
    const auto names = [&](const char* function) {
        std::string text;
        const Value reply = ann.Call(function);
        EXPECT_EQ(*reply.FindPath("currentUser.uid")->Text(), ann.Session.UserId);
        // Marks the caller as "ME" and others by two letters, since her own name is given to her
        // by the town and can't be foretold.
        for (const Value& user : *reply.Find("leaderboard")->AsList())
            text += *user.Find("uid")->Text() == ann.Session.UserId ? "ME " : user.Find("displayName")->Text()->substr(0, 2) + " ";
        return text;
    };
    EXPECT_EQ(names("getReincarnateEnemyLeaderboard"), "ME Vi Il Mo Or Si Ba Lu ") << "without those who have none";
    // Each name takes 3 signs with its space, so 9 signs are the first three places.
    EXPECT_EQ(names("getSeasonalLeaderboard").substr(0, 9), "Or Vi Il ") << "the lowest rating leads";
    EXPECT_EQ(names("getClansLeaderboard"), "");
    EXPECT_EQ(ann.Number("ClearedDepth"), 5);
}

TEST_P(ServerTests, CodesWorkOnceForWhomTheyAreMeant) {
    const Player ann = Join();
    const auto redeem = [](const char* code, Value character) { return Map({{"code", code}, {"characterGuid", std::move(character)}}); };
    // The small letters and the space at the end are forgiven: this counts as "LANTERN", so the
    // next call with that spelling finds it used.
    EXPECT_EQ(ann.Call("redeemCodeForPlayer", redeem("lantern ", GuidOf(1))).Find("rewardData")->ToJson(),
        R"({"redeem":0,"data1":250,"data2":0})");
    EXPECT_FALSE(ann.Succeeds("redeemCodeForPlayer", redeem("LANTERN", GuidOf(1))));
    // This code works once for each character, so a second guid of the same player gets it again,
    // and without a guid it can't be redeemed.
    EXPECT_TRUE(ann.Succeeds("redeemCodeForPlayer", redeem("LANTERN", GuidOf(2))));
    EXPECT_FALSE(ann.Succeeds("redeemCodeForPlayer", redeem("LANTERN", nullptr)));
    // This one works once for each player. Used without a character, it is spent for his
    // characters too.
    EXPECT_TRUE(ann.Succeeds("redeemCodeForPlayer", redeem("RAVENFEATHER", nullptr)));
    EXPECT_FALSE(ann.Succeeds("redeemCodeForPlayer", redeem("RAVENFEATHER", GuidOf(1))));
    EXPECT_EQ(ann.Refusal("redeemCodeForPlayer", redeem("SESAME", GuidOf(1))), "There is no such code.");

    const auto ask = [&](const char* code, int question) {
        // A third guid, for which "LANTERN" hasn't been redeemed yet, so the first question below
        // gets a real reward.
        Value payload = redeem(code, GuidOf(3));
        payload["question"] = GuidOf(question);
        return ann.Succeeds("redeemCodeForPlayer", payload);
    };
    EXPECT_TRUE(ask("LANTERN", 1));
    EXPECT_TRUE(ask("LANTERN", 1)) << "the first answer was lost on its way";
    EXPECT_FALSE(ask("LANTERN", 2));
    // It was redeemed above without a question, so there is no stored answer that a question could
    // fetch again.
    EXPECT_FALSE(ask("RAVENFEATHER", 1)) << "used without a number";
}

TEST_P(ServerTests, AHostStrikesAPlayerOutOfTheBoardsAsTheGuideSays) {
    const Player ann = Join(), bob = Join();
    const auto leader = [&] {
        const Value board = ann.Call("getDungeonRecordLeaderboard");
        return TextOf(board.Find("leaderboard")->AsList()->at(0), "uid");
    };
    bob.Call("updateDungeonRecord", Map({{"dungeonRecordJson", R"({"ClearedDepth":1000})"}}));
    EXPECT_EQ(leader(), bob.Session.UserId);
    // The path is relative, so the tests must run from the directory that holds docs.
    std::ifstream file("docs/hosting.md");
    const std::string guide(std::istreambuf_iterator<char>(file), {}), name = "PaleMoth77";
    // Takes the first quoted statement beginning with UPDATE after the first "sqlite3 ". It is cut
    // at the next double quote, so the statement in the guide must not contain one.
    const std::size_t begin = guide.find("\"UPDATE", guide.find("sqlite3 ")) + 1;
    std::string words = guide.substr(begin, guide.find('"', begin) - begin);
    // Bob's name takes the place of the example's. If the guide no longer mentions that name, find
    // gives npos and replace throws, so the test can't pass by doing nothing.
    RunInStore(words.replace(words.find(name), name.size(), TextOf(bob.User(), "displayName")));
    EXPECT_NE(leader(), bob.Session.UserId);
    EXPECT_EQ(bob.Number("ClearedDepth"), 0);
}

TEST_P(ServerTests, AHostGivesAPlayerANewPasswordAsTheGuideSays) {
    CloudBackend& town = *_backend;
    const std::string ann = town.Link(Join().Session.Token, "Ann@example.org", "forgotten").UserId;
    // This second account has the password that the guide's statement is to give to the first.
    town.Link(Join().Session.Token, "ann2@example.org", "remembered");
    std::ifstream file("docs/hosting.md");
    const std::string guide(std::istreambuf_iterator<char>(file), {});
    // Searches backwards from the address to the quote that opens the statement, then forwards to
    // the one that closes it.
    const std::size_t begin = guide.rfind('"', guide.find("'ann@example.org'")) + 1;
    RunInStore(guide.substr(begin, guide.find('"', begin) - begin));
    // Signs in with the second account's password but must reach the first account. The address is
    // written in small letters, unlike when it was linked.
    EXPECT_EQ(town.SignIn("ann@example.org", "remembered").UserId, ann);
}

TEST_P(ServerTests, RowsOfDeletedDocumentsGoOnceEverybodyKnows) {
    CloudDatabase& data = _backend->Data();
    const auto deleteSome = [&](const std::string& name) {
        data.Change([&] {
            for (int i = 0; i < 25; ++i) {
                // Each note is written and deleted at once, so 25 notes leave 25 rows that only
                // say that something has gone.
                data.Set("Notes", name + std::to_string(i), i);
                data.Delete("Notes", name + std::to_string(i));
            }
        });
    };
    const auto rows = [&] { return data.ChangedSince("Notes", 0).size(); };
    const Player ann = Join();
    ann.User();
    deleteSome("old");
    // Moves the count of changes on by 10,000, so the first 25 rows lie far behind while the next
    // 25 are recent.
    RunInStore("UPDATE last_change SET number = number + 10000");
    deleteSome("new");
    std::string token = Join().Session.Token;
    // Each renewal gives a new token, and the next one has to be made with that.
    for (int i = 0; i < 3; ++i) token = _backend->Renew(token).Token;
    EXPECT_EQ(rows(), 44u) << "each takes away more rows than he leaves";
    now += 61 * Second;
    ann.User();
    EXPECT_EQ(rows(), 34u) << "a few at a time";
    // One call took 10 rows, from 44 to 34. The 9 old ones left go now, and further calls must
    // spare the 25 recent ones.
    for (int i = 0; i < 5; ++i) ann.User();
    EXPECT_EQ(rows(), 25u);
}

TEST_P(ServerTests, WhoComesAsManyLeavesNoMoreBehind) {
    // How often in a minute from one address, each of his guests so many times.
    const auto countOf = [&](const char* function, int ofEach, auto join, const auto& payload) {
        // Begins a new minute, so that what was counted for an earlier function no longer matters.
        now += 61 * Second;
        std::string token;
        int count = 0;
        for (; count < 1000; ++count) {
            if (count % ofEach == 0) token = join().Session.Token;
            // The clock stands still in this loop, so it ends at the first refusal, and count is
            // the number of calls that went through. 1000 only bounds it if no limit holds.
            if (!*_backend->Call(token, function, payload(count), "10.0.0.1").Find("success")->Bool()) break;
        }
        return count;
    };
    const auto guest = [&] { return Join(); };
    const Player ann = Join();
    ann.User();
    EXPECT_EQ(countOf("reportPlayer", 1, guest, [&](int) { return Map({{"reportedPlayerId", ann.Session.UserId}}); }), 10);
    // One guest makes all 60 calls. The 61st comes from a new guest and is refused as well, so it
    // is the address that is counted.
    EXPECT_EQ(
        countOf("redeemCodeForPlayer", 60, guest, [](int i) { return Map({{"code", "LANTERN"}, {"characterGuid", GuidOf(i)}}); }), 60);
    EXPECT_EQ(countOf(
                  "saveCharacterBackupFunction", 30, [&] { return WithAccount(Join()); },
                  [](int i) { return Map({{"characterData", "{\"guid\":\"" + GuidOf(i) + "\"}"}}); }),
        100);

    // Five lines are what one player may write at once, as the chat test shows. 600 lines need 120
    // players, and the 121st is the one refused, so 125 suffice.
    std::vector<Player> old;
    for (int i = 0; i < 125; ++i) old.push_back(Join());
    now += Day;
    EXPECT_EQ(countOf(
                  "addChatMessage", 5, [&, i = 0]() mutable { return old[static_cast<std::size_t>(i++)]; },
                  [](int) { return Map({{"channel", "global"}, {"message", "noise"}}); }),
        600);
}

TEST_P(ServerTests, TheFirstDataNeedNobodySignedIn) {
    AddContent("backend/versions.json", R"({"oldestSupported": "1.10", "newest": "1.12.1", "message": "Come along"})");
    // The empty token is that of somebody who hasn't signed in.
    const auto status = [&](const char* version) {
        return _backend->Call("", "getClientBootstrapData", Map({{"clientVersion", version}})).Find("versionStatus")->ToJson();
    };
    // Versions are compared number by number: 9 is less than 10, so 1.9.7 is older than 1.10,
    // though as text it would come later.
    EXPECT_EQ(status("1.9.7"), R"({"isSupported":false,"shouldUpdate":true,"message":"Come along"})");
    // A missing part counts as less: 1.12 comes before 1.12.1, so it is supported but should be
    // updated.
    EXPECT_EQ(status("1.12"), R"({"isSupported":true,"shouldUpdate":true,"message":"Come along"})");
    EXPECT_EQ(status("1.12.1"), R"({"isSupported":true,"shouldUpdate":false,"message":"Come along"})");
    const Value data = _backend->Call("", "getClientBootstrapData", Map({{"clientVersion", "2"}}));
    EXPECT_EQ(*data.FindPath("pvpSettings.MaridHPBuff")->Double(), 0.8);
    EXPECT_EQ(data.FindPath("events.Events")->AsList()->size(), 3u);
    EXPECT_EQ(data.Find("devNews")->AsList()->at(0).Find("date")->ToJson(), R"({"_seconds":1707472800,"_nanoseconds":0})");
    EXPECT_EQ(*_backend->Call("", "getServerTime", {}).Find("timestamp")->Integer(), now);
}

TEST_P(ServerTests, ATurnThatIsSentAgainIsNotDoneTwice) {
    const Duel duel = Fight(Join(), Join());
    // The timestamp is what tells a repeated turn from a new one with the same actions.
    const auto turn = [&](int chosenAt) {
        return Map({{"matchID", duel.Id}, {"turnData", R"({"actions":["SkipTurn"],"timestamp":)" + std::to_string(chosenAt) + "}"}});
    };
    const auto index = [&] { return *LastMatch().Data.Find("turnIndex")->Integer(); };
    EXPECT_TRUE(duel.First.Succeeds("takeTurnInActiveMatch", turn(10)));
    EXPECT_TRUE(duel.First.Succeeds("takeTurnInActiveMatch", turn(10))) << "he has not heard the answer";
    // The same timestamp from the other player is a turn of its own, since repeats are sought
    // among a player's own turns.
    EXPECT_TRUE(duel.Second.Succeeds("takeTurnInActiveMatch", turn(10)));
    // It is first's turn again, so a repeat that went unrecognized would be played as his next one
    // and bring the index to 3 instead of 2.
    EXPECT_TRUE(duel.First.Succeeds("takeTurnInActiveMatch", turn(10))) << "nor that the other one has acted";
    EXPECT_EQ(index(), 2);
    EXPECT_TRUE(duel.First.Succeeds("takeTurnInActiveMatch", turn(11)));
    EXPECT_EQ(index(), 3);
}

TEST_P(ServerTests, PlayersWatchTheChatAndWhatIsTheirOwn) {
    const Player ann = Join(), bob = Join();
    const auto mayWatch = [&](const std::string& token, const CloudQuery& query) {
        try {
            // Watch throws a Refusal for what the player may not see. Other errors aren't caught
            // and fail the test.
            _backend->Watch(1, token, query);
            return true;
        } catch (const CloudBackend::Refusal&) {
            return false;
        }
    };
    const std::string &token = ann.Session.Token, &me = ann.Session.UserId, &other = bob.Session.UserId;
    const CloudQuery chat = CloudQuery("ChatMessages").Equal("channel", "inn").NotOlderThan("timestamp", 0).OrderBy("timestamp", true);
    EXPECT_TRUE(mayWatch(token, chat));
    EXPECT_FALSE(mayWatch("", chat)) << "nobody is signed in";
    // A player may stand on either side of a match, so each side can be asked for, but only with
    // his own id.
    for (const char* side : {"playerA.uid", "playerB.uid"}) {
        EXPECT_TRUE(mayWatch(token, CloudQuery("ActiveMatches").Equal(side, me).NotOlderThan("createdAtUnix", 10'000)));
        EXPECT_FALSE(mayWatch(token, CloudQuery("ActiveMatches").Equal(side, other)));
    }
    EXPECT_TRUE(mayWatch(token, CloudQuery("FriendlyChallenges").Equal("opponent.uid", me).NotOlderThan("timestamp", 10'000)));
    // It would show ann nothing but her own challenges, yet the further condition isn't one that
    // is provided for.
    EXPECT_FALSE(mayWatch(token, CloudQuery("FriendlyChallenges").Equal("opponent.uid", me).Equal("challenger.uid", other)));
    EXPECT_FALSE(mayWatch(token, CloudQuery("Sessions")));
    EXPECT_FALSE(mayWatch(token, CloudQuery("Sessions").Equal("uid", me)));
    // It is the name of the field that is refused here; a value may be any text, a field must be a
    // known one.
    EXPECT_FALSE(mayWatch(token, CloudQuery("ChatMessages").Equal("uid') END OR 1 --", "x")));
    // Even a chat that she may read can't be filtered by other fields, as the result would tell
    // her what they hold.
    EXPECT_FALSE(mayWatch(token, CloudQuery("ChatMessages").Equal("channel", "inn").AtLeast("supporterStatus", 1)));
}
