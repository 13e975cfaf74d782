// One player tells the town everything that it must not believe, and sends what no game would. All others play on.
#include "engine/cloud/HeldMemory.h"
#include "engine/object/Application.h"
#include "engine/object/Finally.h"
#include "engine/object/Guid.h"
#include "tests/server/Stranger.h"
#include "tests/server/WireTest.h"

#include <sanitizer/allocator_interface.h>
#include <sys/resource.h>

#include <chrono>

class HostilePlayerTests : public WireTest, public testing::WithParamInterface<Store> {
protected:
    HostilePlayerTests() : WireTest(GetParam()), Villain(Join()) { Villain.Call("clientInitChatAndPVP", Character); }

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
        const Player ann = WithAccount(Join()), bob = WithAccount(Join());
        for (const Player& player : {ann, bob}) {
            EXPECT_TRUE(player.Succeeds("clientInitChatAndPVP", Character));
            EXPECT_TRUE(player.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", "Good evening"}})));
            EXPECT_TRUE(player.Succeeds("getRecentMessages", Map({{"channel", "global"}})));
            EXPECT_TRUE(player.Succeeds("saveCharacterBackupFunction", Map({{"characterData", R"({"guid":")" + GuidOf(1) + "\"}"}})));
            EXPECT_EQ(Needed(player.Call("listCharacterBackupsFunction"), "characters").AsList()->size(), 1u);
            for (const char* board :
                {"getSeasonalLeaderboard", "getAllTimeLeaderboard", "getReincarnateEnemyLeaderboard", "getDungeonRecordLeaderboard"})
                EXPECT_GE(Needed(player.Call(board), "leaderboard").AsList()->size(), 7u) << board;
        }
        const Duel duel = Fight(ann, bob);
        EXPECT_TRUE(duel.First.Succeeds("forfeitActiveMatch", Map({{"matchID", duel.Id}})));
        EXPECT_EQ(duel.Second.Number("rating"), 99);
    }
    // And what do they notice? While he is at it, two others duel, open a board and hear each other in the chat. Once he has left, the town's memory
    // is as it was.
    template <class Attack>
    void ExpectThatOthersNoticeNothing(const Attack& attack) {
        attack();  // what is set aside once and for all
        const std::size_t before = LeastMemory();
        std::atomic<bool> isOver = false;
        auto others = std::async(std::launch::async, [&] {
            do {
                PlayBesideHim();
                std::this_thread::sleep_for(std::chrono::milliseconds(500));
            } while (!isOver);
        });
        {
            const Finally end{[&] { isOver = true; }};
            attack();
        }
        others.get();
        EXPECT_LT(LeastMemory(before), before + Noise);
        ExpectThatOthersPlayOn();
    }
    void PlayBesideHim() {
        Ears ears;
        const auto wire =
            std::make_shared<CloudWire>(AddressOf(_port), [&](int, const DocumentSnapshot& snapshot) { ears.Hear(snapshot); });
        const Player ann = Join(), bob = WireTest::Join(wire);
        const Duel duel = Fight(ann, bob);
        EXPECT_TRUE(duel.First.Succeeds("forfeitActiveMatch", Map({{"matchID", duel.Id}})));
        EXPECT_TRUE(ann.Succeeds("getSeasonalLeaderboard"));
        wire->Watch(1, bob.Session.Token, Chat());
        bob.User();
        // On a busy machine he also hears again what was said shortly before he asked.
        const std::string greeting = "evening, " + ann.Session.UserId;
        Say(ann, greeting.c_str());
        EXPECT_TRUE(ears.HeardAfter(greeting).ends_with(greeting + " "));
    }
    // What the process uses, once all who have left are gone. A busy machine sees them off late: as long as it becomes less, they are on
    // their way.
    static constexpr std::size_t Noise = 5'000'000;
    static std::size_t LeastMemory(std::size_t enough = 0) {
        std::size_t least = SIZE_MAX;
        for (int looks = 0; looks < 100 && least > enough + Noise; ++looks) {
            std::this_thread::sleep_for(std::chrono::milliseconds(enough ? 50 : 5));
            const std::size_t now = __sanitizer_get_current_allocated_bytes();
            if (now < least) looks = 0;
            least = std::min(least, now);
        }
        return least;
    }

    // As many as the machine lets one process have, with both ends in it.
    static std::size_t MostConnections() {
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = files.rlim_max;
        setrlimit(RLIMIT_NOFILE, &files);
        return files.rlim_max / 2 - 200;
    }

    // Each of its conditions has such a long text.
    static std::string WatchWith(int conditions, std::size_t length) {
        Value::List filters;
        for (int i = 0; i < conditions; ++i) filters.push_back(Value::List{0, "channel", std::string(length, 'c')});
        return Map({{"watch", 1}, {"query", Map({{"collection", "ChatMessages"}, {"filters", filters}, {"isDescending", false}})}})
            .ToJson();
    }

    Player Villain;
    std::string _match;
};

TEST_P(HostilePlayerTests, WhatGamesCouldNotReadIsRefused) {
    const auto duel = Fight(Villain, Join());
    _match = duel.Id;
    const std::string deep = std::string(40, '[') + std::string(40, ']');
    const std::pair<const char*, Value> lies[] = {
        {"updateLatestCharacter", With("Skills", deep)},
        {"updateLatestCharacter", With("Anything", deep)},
        {"updateLatestCharacter", With("Name", '"' + std::string(200'000, 'x') + '"')},
        {"updateLatestCharacter", With("OfANewerGame", '"' + std::string(20'000, 'x') + '"')},
        {"updateLatestCharacter", With("Experience", "99999999999")},
        {"updateLatestCharacter", With("Level", "\"ten\"")},
        {"updateLatestCharacter", With("Equipment", R"([{"Guid":"nobody"}])")},
        {"updateLatestCharacter", With("CharacterAppearanceData", R"({"_skinColor":"red"})")},
        {"updateLatestCharacter", With("CharacterAppearanceData", R"({"_height":1e300})")},
        {"updateLatestCharacter", With("Skills", R"({"Smite":3000000000})")},
        {"requestPVPMatch", With("Equipment", "7")},
        {"clientInitChatAndPVP", With("LevelUpImprovements", "[1]")},
        {"updateReincarnateEnemyRecord", Json("reincarnateEnemyRecord", "2147483647")},
        {"updateDungeonRecord", Json("dungeonRecordJson", R"({"ClearedDepth":1001})")},
        {"updateDungeonRecord", Json("dungeonRecordJson", R"({"ClearedDepth":-1})")},
        {"addChatMessage", Map({{"channel", "global"}, {"message", "\u00a0\u3000\u200b \n"}})},
        {"addChatMessage", Map({{"channel", "global"}, {"message", "Hi"}, {"clientid", std::string(37, 'c')}})},
        {"addChatMessage", Map({{"channel", "the villain's"}, {"message", "Hi"}})},
        {"challengeFriendlyMatch", Map({{"opponentId", "nobody"}})},
        {"redeemCodeForPlayer", Map({{"code", "LANTERN"}, {"characterGuid", std::string(1000, 'c')}})},
        {"getClientBootstrapData", Json("clientVersion", std::string(2000, '1'))},
        {"getClientBootstrapData", Json("clientVersion", std::string(300'000, '1'))},
    };
    for (const auto& [function, payload] : lies) {
        EXPECT_FALSE(Villain.Succeeds(function, payload)) << function << " " << payload.ToJson().substr(0, 100);
        ExpectThatOthersPlayOn();
    }
    const Player& first = duel.First;
    for (const std::string& actions : std::vector<std::string>{"7", "[7]", R"(["RegularWeaponAttack:Right:-5"])",
             R"(["Smite; DROP TABLE"])", R"([""])", "[\"" + std::string(101, 'a') + "\"]"})
        EXPECT_EQ(first.Refusal("takeTurnInActiveMatch", Turn(actions)), "The turn can't be read.") << actions;
    std::string many = "[\"Smite\"";
    for (int i = 0; i < 30; ++i) many += ",\"Smite\"";
    EXPECT_FALSE(first.Succeeds("takeTurnInActiveMatch", Turn(many + "]")));
    EXPECT_TRUE(first.Succeeds("takeTurnInActiveMatch", Turn(R"(["Smite","RegularWeaponAttack:Left:20","OneThatOnlyGamesKnow:A:B"])")));
    ExpectThatOthersPlayOn();
}

TEST_P(HostilePlayerTests, RowsThatAStrangerWroteHarmNobody) {
    const Player& me = Villain;
    const std::string id = me.Session.UserId;
    const std::pair<const char*, Value> rows[] = {{"Users", Map({})}, {"Users", Map({{"displayName", 7}, {"rating", "best"}})},
        {"Users", "text"}, {"Searches", Map({{"since", "long ago"}})},
        {"Searches", Map({{"since", now.load()}, {"character", Map({{"Skills", 1}})}})}, {"ActiveMatches", Map({})}, {"Claims", Map({})},
        {"Claims", Map({{"due", 1}, {"by", "me"}})}, {"ChatMessages", Map({{"channel", "global"}})}, {"FriendlyChallenges", Map({})},
        {"BackupSummaries", Map({{"owner", id}})}, {"Sessions", Map({})}, {"Accounts", Map({})}};
    for (const auto& [collection, row] : rows) {
        _backend->Data().Set(collection, "0", row);
        ExpectThatOthersPlayOn();
        EXPECT_TRUE(me.Succeeds("listCharacterBackupsFunction")) << collection << " " << row.ToJson();
    }
}

TEST_P(HostilePlayerTests, NobodyIsFlooded) {
    const Player ann = Join();
    ann.Call("clientInitChatAndPVP", Character);
    const Value her = Map({{"opponentId", ann.Session.UserId}});
    for (int i = 0; i < 5; ++i) {
        const Value offer = Villain.Call("challengeFriendlyMatch", her);
        ASSERT_TRUE(offer.Find("matchId")) << i;
        if (i % 2 == 0) EXPECT_TRUE(Villain.Succeeds("revokeFriendlyChallenge", Map({{"matchID", *offer.Find("matchId")}})));
    }
    EXPECT_EQ(Villain.Refusal("challengeFriendlyMatch", her), "You challenge too often. Take a breath.");
    now += 61 * Second;
    EXPECT_TRUE(Villain.Succeeds("challengeFriendlyMatch", her));

    // Nor does it help him to come as many.
    const auto countOfGuests = [&](const char* function, const Value& payload) {
        int count = 0;
        while (count < 100) {
            const Player guest = Join();
            guest.Call("clientInitChatAndPVP", Character);
            if (!guest.Succeeds(function, payload)) break;
            ++count;
        }
        return count;
    };
    now += Day;
    EXPECT_EQ(countOfGuests("challengeFriendlyMatch", her), 5);
    EXPECT_EQ(countOfGuests("addChatMessage", Map({{"channel", "westwood"}, {"message", "noise"}})), 60);
    const Value greeting = Map({{"channel", "westwood"}, {"message", "Good evening"}});
    EXPECT_FALSE(WithAccount(Join()).Succeeds("addChatMessage", greeting)) << "any e-mail address makes an account";
    EXPECT_TRUE(ann.Succeeds("addChatMessage", greeting)) << "she is here since yesterday";
}

TEST_P(HostilePlayerTests, WhoEndsEachDuelAsItBeginsKeepsNobodyFromOthers) {
    for (const char* end : {"complainAboutActiveMatch", "forfeitActiveMatch"}) {
        const Player ann = Join(), bob = Join();
        const auto hasVillain = [&](const Value& match) {
            return TextOf(match, "playerA.uid") == Villain.Session.UserId || TextOf(match, "playerB.uid") == Villain.Session.UserId;
        };
        bool haveMet = false;
        Villain.Call("requestPVPMatch", Character);
        for (int search = 0; search < 6 && !haveMet; ++search) {
            now += Second;
            (search % 2 == 0 ? ann : bob).Call("requestPVPMatch", Character);
            const Document match = LastMatch();
            haveMet = !hasVillain(match.Data);
            if (haveMet || TextOf(match.Data, "matchState") == "COMPLETED") continue;
            EXPECT_TRUE(Villain.Succeeds(end, Map({{"matchID", match.Id}, {"complaint", "HealthDesync"}})));
            Villain.Call("requestPVPMatch", Character);
        }
        EXPECT_TRUE(haveMet) << end;
    }
}

TEST_P(HostilePlayerTests, NobodyHasMoreThanThreeDuels) {
    const Player bob = Join();
    const auto duels = [&] {
        std::string states;
        const std::lock_guard lock(_mutex);
        for (const Document& duel : _backend->Data().Find(CloudQuery("ActiveMatches").OrderBy("createdAtUnix")))
            states += TextOf(duel.Data, "matchState") == "COMPLETED" ? 'x' : 'o';
        return states;
    };
    // Two that came to nothing don't meet again at once.
    const auto fight = [&] {
        now += 400 * Second;
        return Fight(Villain, bob).Id;
    };
    const std::string first = fight();
    fight(), fight();
    EXPECT_EQ(duels(), "ooo") << "a dead line may leave them open";
    EXPECT_TRUE(Villain.Succeeds("forfeitActiveMatch", Map({{"matchID", LastMatch().Id}})));
    const std::int64_t lost = Villain.Number("rating");
    fight();
    EXPECT_EQ(duels(), "ooo") << "the one that was over is gone";
    EXPECT_EQ(Villain.Number("rating"), lost);
    fight();
    EXPECT_EQ(duels(), "ooo");
    EXPECT_EQ(Villain.Number("rating"), lost + 1) << "he has given up the first one";
    EXPECT_FALSE(bob.Succeeds("forfeitActiveMatch", Map({{"matchID", first}})));
}

TEST_P(HostilePlayerTests, OnlyGamesOfOneVersionMeet) {
    const auto character = [](const char* version) { return Json("characterDataJson", "{\"Version\":\"" + std::string(version) + "\"}"); };
    const Player old = Join(), young = Join(), second = Join();
    Villain.Call("requestPVPMatch", character("1.4"));
    Villain.Call("updateLatestCharacter", character("1.5"));
    now += 25 * Second;  // he says nothing for so long that he isn't found
    old.Call("requestPVPMatch", character("1.4"));
    Villain.User();
    young.Call("requestPVPMatch", character("1.5"));
    EXPECT_TRUE(_backend->Data().Find(CloudQuery("ActiveMatches")).empty());
    second.Call("requestPVPMatch", character("1.4"));
    EXPECT_EQ(*LastMatch().Data.FindPath("playerA.uid")->Text(), old.Session.UserId);
    old.Call("updateLatestCharacter", character("1.4"));
    young.Call("updateLatestCharacter", character("1.5"));
    EXPECT_EQ(
        old.Refusal("challengeFriendlyMatch", Map({{"opponentId", young.Session.UserId}})), "This player has another version of the game.");
}

TEST_P(HostilePlayerTests, AWrongClockSilencesNobody) {
    const auto say = [&] { return Villain.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", "one\ntwo"}})); };
    now += Day;
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(say());
    now -= Day;
    EXPECT_TRUE(say());
    const Value recent = Villain.Call("getRecentMessages", Map({{"channel", "global"}}));
    EXPECT_EQ(TextOf(Needed(recent, "messages").AsList()->at(0), "message"), "one two");
}

INSTANTIATE_TEST_SUITE_P(In, HostilePlayerTests, testing::ValuesIn(Stores), &NameOf);

// --- what is no game at all ---

TEST_P(HostilePlayerTests, GarbageEndsItsOwnConnectionOnly) {
    const std::string garbage[] = {std::string(100'000, '\xee'), "POST /calls HTTP/1.1\r\nContent-Length: 5\r\n\r\nhello",
        "\x16\x03\x01 a TLS greeting", "GET /" + std::string(100'000, 'a'), Stranger::Greeting + std::string(100, '\xff'),
        Stranger::Greeting + Stranger::Frame("hello"), Stranger::Greeting + Stranger::Frame("{}"),
        Stranger::Greeting + Stranger::Frame("[[[[[[[[[["), Stranger::Greeting + Stranger::Frame(std::string(100'000, '[')),
        Stranger::Greeting + Stranger::Frame(R"({"watch":1,"query":{"collection":7}})"),
        Stranger::Greeting + Stranger::Frame(WatchWith(6, 10)), Stranger::Greeting + Stranger::Frame(WatchWith(5, 10'000)),
        Stranger::Greeting +
            Stranger::Frame("{\"call\":1,\"payload\":[0" +
                [] {
                    std::string zeros;
                    for (int i = 0; i < 100'000; ++i) zeros += ",0";
                    return zeros;
                }() +
                "]}"),
        Stranger::Greeting + Stranger::Frame("the first of a billion", 1'000'000'000),
        Stranger::Greeting + Stranger::Frame("more than there are", ~0ull >> 1)};
    ExpectThatOthersNoticeNothing([&] {
        for (const std::string& words : garbage) {
            Stranger stranger(_port);
            stranger.Say(words);
            EXPECT_TRUE(stranger.IsSentAway()) << words.substr(0, 200);
        }
    });
    Stranger polite(_port);
    polite.Say(Stranger::Greeting + Stranger::Frame(R"({"call":1,"function":"getServerTime"})"));
    EXPECT_NE(polite.HearUpTo("timestamp"), "") << "the same way, but what a game would say";
}

TEST_P(HostilePlayerTests, NobodyNoticesACrowdThatSaysNothing) {
    const std::size_t count = std::min<std::size_t>(5000, MostConnections());
    ExpectThatOthersNoticeNothing([&] {
        std::vector<Stranger> crowd;
        for (std::size_t i = 0; i < count; ++i) {
            crowd.emplace_back(_port, 2);
            if (i % 2 == 0) crowd.back().Say(Stranger::Greeting.substr(0, i % Stranger::Greeting.size()));
        }
        std::this_thread::sleep_for(std::chrono::seconds(1));  // the others play on meanwhile
    });
}

TEST_P(HostilePlayerTests, NobodyTakesAllThePlaces) {
    constexpr int Most = 20;
    CloseTown();
    _town = std::make_unique<Town::Host>(Town::Host::Settings{Settings(), _port, "", "", Most});
    const std::string greeting = Stranger::Greeting + Stranger::Frame(R"({"call":1,"function":"getServerTime"})");
    std::vector<Stranger> crowd;
    for (int i = 0; i < Most; ++i) {
        crowd.emplace_back(_port, 2).Say(greeting);
        EXPECT_NE(crowd.back().HearUpTo("timestamp"), "") << i << " has a place once he is answered";
    }
    Stranger late(_port, 2);
    late.Say(greeting);
    EXPECT_TRUE(late.IsSentAway());
    ExpectThatOthersPlayOn();
    crowd.clear();
    bool isLetIn = false;
    for (int tries = 0; tries < 100 && !isLetIn; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        Stranger later(_port, 2);
        later.Say(greeting);
        isLetIn = !later.HearUpTo("timestamp").empty();
    }
    EXPECT_TRUE(isLetIn) << "others have left";
}

// Memory is set aside for all of the greeting that somebody announces. This machine has little.
TEST_P(HostilePlayerTests, WhoBeginsToGreetFromManyAddressesLeavesPlacesAndMemory) {
    constexpr int Megabytes = 200, Addresses = 5, Each = 400;
    CloseTown();
    const Finally isItselfAgain{[] { Application::Simulated.TotalMemory.reset(); }};
    Application::Simulated.TotalMemory = Megabytes;
    setenv("SSL_CERT_FILE", OpenTownWithCertificate().c_str(), 1);
    const std::string_view greeting("\x16\x03\x01\x00\x04\x01\x01\xfb\xd0", 9);
    ExpectThatOthersNoticeNothing([&] {
        const std::size_t before = LeastMemory();
        std::vector<Stranger> crowd;
        for (int i = 0; i < Addresses * Each; ++i) crowd.emplace_back(_port, 2 + i / Each).Say(greeting);
        for (int looks = 0; looks < 100; ++looks) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            ASSERT_LT(__sanitizer_get_current_allocated_bytes(), before + Megabytes * 1'000'000 / 2);
        }
        Join();
    });
}

// As if strangers had sent the halves of long texts, until the town wanted no more of them.
TEST_P(HostilePlayerTests, WhoBeginsLongTextsFromManyAddressesKeepsNobodyFromHisCharacter) {
    constexpr std::size_t Piece = 100'000;
    const Player ann = WithAccount(Join());
    const std::string large = R"({"guid":")" + GuidOf(1) + R"(","story":")" + std::string(600'000, 'x') + "\"}";
    std::vector<std::unique_ptr<Engine::HeldMemory>> crowd;
    for (int address = 0; address < 20; ++address) {
        crowd.push_back(std::make_unique<Engine::HeldMemory>(std::make_shared<Engine::HeldMemory::Sum>()));
        while (crowd.back()->Take(Piece)) {}
        crowd.back()->GiveBack(Piece);
    }
    EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", Map({{"characterData", large}})));
    EXPECT_TRUE(ann.Succeeds("getCharacterBackupFunction", Map({{"guid", GuidOf(1)}})));
}

TEST_P(HostilePlayerTests, WhoAsksAndNeverListensIsSentAway) {
    const std::string backup = R"({"guid":")" + GuidOf(1) + R"(","story":")" + std::string(1'900'000, 'x') + "\"}";
    ExpectThatOthersNoticeNothing([&] {
        std::string questions;  // in the name of several guests, since each of them may ask only so much
        for (int guest = 0; guest < 6; ++guest) {
            const Player player = WithAccount(Join());
            EXPECT_TRUE(player.Succeeds("saveCharacterBackupFunction", Map({{"characterData", backup}})));
            for (int call = 1; call <= 5; ++call)
                questions += Stranger::Frame(Map({{"call", call}, {"token", player.Session.Token},
                                                     {"function", "getCharacterBackupFunction"}, {"payload", Map({{"guid", GuidOf(1)}})}})
                        .ToJson());
        }
        Stranger stranger(_port);
        bool isHeard = stranger.Say(Stranger::Greeting + questions);
        for (int tries = 0; tries < 1200 && isHeard; ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            isHeard = stranger.Say(Stranger::Frame(R"({"endWatch":1})"));
        }
        EXPECT_FALSE(isHeard);
    });
}

// Each search begins a duel, with two characters that are as large as may be. He watches all of them.
TEST_P(HostilePlayerTests, WhoSearchesAllTheTimeFillsNothing) {
    const Value character = Json("characterDataJson", R"({"Version":"his own","OfANewerGame":")" + std::string(9'000, 'x') + "\"}");
    ExpectThatOthersNoticeNothing([&] {
        std::vector<Player> guests;
        std::vector<std::shared_ptr<CloudWire>> wires;
        for (int i = 0; i < 4; ++i) {
            wires.push_back(std::make_shared<CloudWire>(AddressOf(_port), [](int, const DocumentSnapshot&) {}));
            guests.push_back(WireTest::Join(wires.back()));
            for (const char* side : {"playerA.uid", "playerB.uid"})
                wires.back()->Watch(
                    side[6], guests.back().Session.Token, CloudQuery("ActiveMatches").Equal(side, guests.back().Session.UserId));
        }
        for (int search = 0; search < 100; ++search) guests[static_cast<std::size_t>(search % 4)].Call("requestPVPMatch", character);
        std::map<std::string, int> duels;
        const std::lock_guard lock(_mutex);
        for (const Document& duel : _backend->Data().Find(CloudQuery("ActiveMatches")))
            for (const char* side : {"playerA.uid", "playerB.uid"}) ++duels[TextOf(duel.Data, side)];
        for (const Player& guest : guests) EXPECT_LE(duels[guest.Session.UserId], 4);
    });
}

TEST_P(HostilePlayerTests, WhoKeepsCharactersOfAMillionThingsIsRefused) {
    const auto backup = [](int count) {
        std::string lists = "[]";
        for (int i = 1; i < count; ++i) lists += ",[]";
        return Map({{"characterData", "{\"guid\":\"" + GuidOf(1) + "\",\"deeds\":[" + lists + "]}"}});
    };
    const Value largest = backup(99'000), larger = backup(101'000);
    ExpectThatOthersNoticeNothing([&] {
        const Player player = WithAccount(Join());
        EXPECT_FALSE(player.Succeeds("saveCharacterBackupFunction", larger));
        EXPECT_TRUE(player.Succeeds("saveCharacterBackupFunction", largest));
        EXPECT_TRUE(player.Succeeds("getCharacterBackupFunction", Map({{"guid", GuidOf(1)}})));
    });
}

TEST_P(HostilePlayerTests, WhoFillsTheTownKeepsNobodyOutForGood) {
    CloseTown();
    _isOnSmallDisk = true;
    OpenTown();
    const auto backup = [&](int number) {
        return Map({{"characterData", "{\"guid\":\"" + GuidOf(number) + "\",\"story\":\"" + std::string(300'000, 'x') + "\"}"}});
    };
    const char* const save = "saveCharacterBackupFunction";
    const Player ann = WithAccount(Join()), bob = Join(), villain = WithAccount(Join());
    EXPECT_TRUE(ann.Succeeds(save, backup(1)));
    const auto [id, first, second] = Fight(ann, bob);
    int count = 0;
    while (count < 30 && villain.Succeeds(save, backup(count))) ++count;
    if (GetParam() == Store::File) {
        EXPECT_EQ(villain.Refusal(save, backup(count)), "The town is full.");
        EXPECT_EQ(std::ssize(*Needed(villain.Call("listCharacterBackupsFunction"), "characters").AsList()), count);
        CloudWire newcomer(AddressOf(_port), [](int, const DocumentSnapshot&) {});
        EXPECT_EQ(TextOf(Ask(newcomer, {"", "signInAnonymously", {}}).Value, "message"), "The town is full.");
    }

    // Who is here goes on.
    for (int i = 0; i < 50; ++i) ASSERT_TRUE(bob.Succeeds("clientInitChatAndPVP", Character)) << i;
    const Value grown = Json("characterDataJson", R"({"Version":"1.5","OfANewerGame":")" + std::string(9'000, 'x') + "\"}");
    EXPECT_TRUE(bob.Succeeds("clientInitChatAndPVP", grown));
    EXPECT_TRUE(ann.Succeeds(save, backup(1)));
    EXPECT_TRUE(bob.Succeeds("addChatMessage", Map({{"channel", "global"}, {"message", "No room at the inn"}})));
    for (const Player& player : {first, second})
        EXPECT_TRUE(player.Succeeds("takeTurnInActiveMatch", Map({{"matchID", id}, {"turnData", R"({"actions":["SkipTurn"]})"}})));
    EXPECT_TRUE(first.Succeeds("forfeitActiveMatch", Map({{"matchID", id}})));
    EXPECT_EQ(second.Number("rating"), 99);

    while (count-- > 0) EXPECT_TRUE(villain.Succeeds("deleteCharacterBackupFunction", Map({{"guid", GuidOf(count)}})));
    ExpectThatOthersPlayOn();  // though the file is as large as before
}

TEST_P(HostilePlayerTests, WhoAsksWithoutPauseIsTold) {
    ExpectThatOthersNoticeNothing([&] {
        const Player loud = Join();
        std::string refusal = "no refusal";
        for (int i = 0; i < 400 && refusal == "no refusal"; ++i) refusal = loud.Refusal("getUserData");
        EXPECT_EQ(refusal, "You ask too often. Take a breath.");
    });
}

TEST_P(HostilePlayerTests, WhoAnnouncesMuchGetsNoMemoryForIt) {
    constexpr int Many = 200;
    constexpr std::size_t Announced = 4'900'000;
    ExpectThatOthersNoticeNothing([&] {
        const std::size_t before = LeastMemory();
        std::vector<Stranger> crowd;
        for (int i = 0; i < Many; ++i) {
            crowd.emplace_back(_port);
            crowd.back().Say(Stranger::Greeting + Stranger::Frame("{", Announced));
        }
        for (int looks = 0; looks < 30; ++looks) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            EXPECT_LT(__sanitizer_get_current_allocated_bytes(), before + Many * Announced / 10);
        }
    });
}

TEST_P(HostilePlayerTests, WhoWatchesWhatNobodyCanSayDeafensNobody) {
    const std::string query = R"({"collection":"ChatMessages","filters":[[0,"channel","a\u0000b"]],"isDescending":false})";
    ExpectThatOthersNoticeNothing([&] {
        Stranger stranger(_port);
        stranger.Say(
            Stranger::Greeting + Stranger::Frame(R"({"watch":1,"token":")" + Villain.Session.Token + R"(","query":)" + query + "}"));
        EXPECT_NE(stranger.HearUpTo("refused"), "");
    });
}

// Each line that is said would cost as much as there are watches for it.
TEST_P(HostilePlayerTests, WhoWatchesTheSameAgainAndAgainHearsItOnce) {
    constexpr int Watches = 20;
    int lines = 0;
    ExpectThatOthersNoticeNothing([&] {
        Stranger stranger(_port);
        stranger.Say(Stranger::Greeting);
        for (int watch = 1; watch <= Watches; ++watch)
            stranger.Say(Stranger::Frame("{\"watch\":" + std::to_string(watch) + R"(,"token":")" + Villain.Session.Token +
                R"(","query":{"collection":"ChatMessages","filters":[[0,"channel","westwood"]],"isDescending":false}})"));
        EXPECT_NE(stranger.HearUpTo("\"watch\":" + std::to_string(Watches) + ","), "");
        const std::string line = "Boo " + std::to_string(++lines);
        Say(Villain, line.c_str());
        stranger.Say(Stranger::Frame(R"({"call":1,"function":"getServerTime"})"));
        const std::string heard = stranger.HearUpTo("\"answer\":1");
        EXPECT_NE(heard.find(line), std::string::npos);
        EXPECT_EQ(heard.find(line), heard.rfind(line));
    });
}

// Each time he is shown all that was said, which takes the town longer than him.
TEST_P(HostilePlayerTests, WhoAsksToWatchAndLeavesCostsNothingMore) {
    constexpr int Visits = 20, Watches = 20;  // more than a player may ask for in a minute
    std::string watches;
    for (int watch = 1; watch <= Watches; ++watch)
        watches += Stranger::Frame("{\"watch\":" + std::to_string(watch) + R"(,"token":")" + Villain.Session.Token +
            R"(","query":{"collection":"ChatMessages","filters":[[0,"channel","westwood"]],"isDescending":false}})");
    CloudBackend otherTown(Settings());
    otherTown.Data().Change([&] {
        otherTown.Data().Set("Counters", "deeds", 1);
        Stranger first(_port, 2);
        first.Say(Stranger::Greeting + Stranger::Frame(R"({"call":1,"function":"signInAnonymously"})"));
        std::this_thread::sleep_for(std::chrono::milliseconds(300));  // he waits for the data, and all others for him
        std::vector<Stranger> crowd;
        for (int visit = 0; visit < Visits; ++visit) {
            crowd.emplace_back(_port, 2).Say(Stranger::Greeting + watches);
            EXPECT_NE(crowd.back().HearUpTo("\r\n\r\n"), "");
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(500));  // they are heard
        crowd.clear();
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
    });
    for (int i = 0; i < 20; ++i) {
        ASSERT_TRUE(Villain.Succeeds("getUserData")) << "what was done for nobody has used up what he may ask";
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
}

// Eight kilobytes of numbers take twenty times as much once they are read, and may wait for long while others keep the data busy.
TEST_P(HostilePlayerTests, WhoseCallsWaitGetsNoMoreMemoryThanHisWordsTake) {
    constexpr int Many = 200, Calls = 12;
    std::string numbers = "0";
    while (numbers.size() < 7'900) numbers += ",0";
    std::string calls;
    for (int call = 1; call <= Calls; ++call)
        calls += Stranger::Frame("{\"call\":" + std::to_string(call) + R"(,"function":"signInAnonymously","payload":[)" + numbers + "]}");
    ExpectThatOthersNoticeNothing([&] {
        std::vector<Stranger> crowd;
        const std::size_t before = LeastMemory();
        std::size_t most = 0;
        CloudBackend otherTown(Settings());
        otherTown.Data().Change([&] {
            otherTown.Data().Set("Counters", "deeds", 1);
            for (int i = 0; i < Many; ++i) crowd.emplace_back(_port, 2).Say(Stranger::Greeting + calls);
            for (int looks = 0; looks < 50; ++looks) {
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
                most = std::max(most, __sanitizer_get_current_allocated_bytes());
            }
        });
        EXPECT_LT(most, before + Many * calls.size() * 2);
    });
}

// To greet somebody with TLS takes the town a thousand times as long as it takes him to ask for it.
TEST_P(HostilePlayerTests, WhoGreetsWithoutEndKeepsNoNewcomerOut) {
    CloseTown();
    setenv("SSL_CERT_FILE", OpenTownWithCertificate().c_str(), 1);
    const std::size_t count = std::min<std::size_t>(600, MostConnections());
    const std::string greeting = Stranger::SecureGreeting();
    ExpectThatOthersNoticeNothing([&] {
        std::vector<Stranger> crowd;
        for (std::size_t i = 0; i < count; ++i) crowd.emplace_back(_port, 2);
        for (Stranger& stranger : crowd) stranger.Say(greeting);
        Join();
        EXPECT_FALSE(crowd.back().IsAnswered()) << "the newcomer has waited for all of them";
        EXPECT_NE(crowd.back().HearUpTo("\x16"), "") << "it is their turn, too";
    });
}

TEST_P(HostilePlayerTests, WhoInventsLongTokensIsSoonForgotten) {
    ExpectThatOthersNoticeNothing([&] {
        for (int guest = 0; guest < 20; ++guest) {
            Stranger stranger(_port);
            stranger.Say(Stranger::Greeting);
            for (int call = 1; call <= 50; ++call)
                stranger.Say(Stranger::Frame(
                    Map({{"call", call}, {"token", Guid::New().ToText() + std::string(7800, 't')}, {"function", "getServerTime"}})
                        .ToJson()));
            EXPECT_NE(stranger.HearUpTo("\"answer\":50"), "");
        }
    });
}

// --- a town that was taken by storm ---

TEST_P(HostilePlayerTests, WhereAllNamesAreTakenNewcomersGetLongerOnes) {
    RunInStore(R"(
        WITH RECURSIVE first(word) AS (VALUES ('ashen'), ('hooded'), ('silent'), ('crimson'), ('gilded'), ('pale'), ('moonlit'), ('wandering')),
            second(word) AS (VALUES ('raven'), ('lantern'), ('pilgrim'), ('wolf'), ('thorn'), ('candle'), ('knight'), ('moth')),
            numbers(number) AS (SELECT 10 UNION ALL SELECT number + 1 FROM numbers WHERE number < 9999)
        INSERT INTO documents SELECT 'Names', first.word || second.word || number, '{"uid":"villain"}', 0 FROM first, second, numbers
        ORDER BY 2 ON CONFLICT DO NOTHING)");
    for (int i = 0; i < 10; ++i) {
        const std::string name = TextOf(Join().User(), "displayName");
        EXPECT_GT(std::ranges::count_if(name, [](unsigned char c) { return std::isdigit(c); }), 4) << name;
        EXPECT_LE(name.size(), 20u) << name;
    }
    ExpectThatOthersPlayOn();
}
