// What a network does: it is away, slow, or ends in the middle of an answer.
#include "tests/server/WireTest.h"

#include "engine/cloud/Cloud.h"
#include "tests/server/Relay.h"

#include <cstdlib>
#include <thread>

class WireTests : public WireTest {};

TEST_F(WireTests, WhoLosesTheConnectionMissesNothingAndHearsNothingTwice) {
    // Only ann's wire goes through the relay; bob speaks to the town directly, so that what breaks
    // her connection leaves him his.
    Relay relay(_port);
    Ears ears;
    const auto wire =
        std::make_shared<CloudWire>(AddressOf(relay.Port()), [&](int, const DocumentSnapshot& snapshot) { ears.Hear(snapshot); });
    const Player ann = Join(wire), bob = Join();
    Say(bob, "before");
    now += 1;
    // Begins after "before" was said, which the checks below therefore don't expect.
    wire->Watch(7, ann.Session.Token, Chat());
    ann.User();  // the watch has begun
    Say(bob, "one");
    EXPECT_EQ(ears.HeardAfter("one"), "one ");
    // Bob goes on speaking right after the cut. A message lost or told twice would show in the
    // whole text, such as "one two two three ".
    relay.Cut();
    Say(bob, "two");
    Say(bob, "three");
    EXPECT_EQ(ears.HeardAfter("three"), "one two three ");

    CloseTown();
    now += 60 * Second;
    // Calls the backend in this process, without a network and with bob's session, while the town
    // is closed. Ann can learn of "four" only from the data, once the town is open again.
    const Player cecil{[this](const auto&... request) { return _backend->Call(request...); }, bob.Session};
    Say(cecil, "four");  // in another town with the same data
    OpenTown();
    Say(bob, "five");
    EXPECT_EQ(ears.HeardAfter("five"), "one two three four five ") << "as if the town had never been away";
}

TEST_F(WireTests, APhoneThatChangesItsNetworkGoesOn) {
    Relay relay(_port);
    Ears ears;
    const auto wire =
        std::make_shared<CloudWire>(AddressOf(relay.Port()), [&](int, const DocumentSnapshot& snapshot) { ears.Hear(snapshot); });
    const Player ann = Join(wire), bob = Join();
    wire->Watch(1, ann.Session.Token, Chat());
    ann.User();
    relay.Forget();
    // Ann makes no call after this, so her wire must notice by itself, within the 20 seconds or so
    // that HeardAfter waits.
    Say(bob, "hello");
    EXPECT_EQ(ears.HeardAfter("hello"), "hello ") << "though nobody has told the phone that its connection is gone";
}

TEST_F(WireTests, WhoAsksAfterASleepIsNotSentDownADeadLine) {
    Relay relay(_port);
    CloudWire wire(AddressOf(relay.Port()), [](int, const DocumentSnapshot&) {});
    std::promise<void> awake;
    // Sleeping in the callback holds up the wire, as if the machine had slept, so that it can't
    // notice the loss before the next call.
    wire.Call({"", "getServerTime", {}}, [&](const auto&) {
        relay.Forget();
        std::this_thread::sleep_for(std::chrono::milliseconds(5100));  // nothing of the connection runs
        awake.set_value();
    });
    awake.get_future().wait();
    EXPECT_TRUE(Ask(wire, {"", "getServerTime", {}}).IsDone());
}

TEST_F(WireTests, AnAnswerThatBreaksOffIsAFaultAndTheNextCallFindsTheTown) {
    using Status = CloudFault::Connection;
    Relay relay(_port);
    const auto wire = std::make_shared<CloudWire>(AddressOf(relay.Port()), [](int, const DocumentSnapshot&) {});
    const Player ann = WithAccount(Join(wire));
    const auto saveOf = [](std::size_t size) { return R"({"guid":")" + GuidOf(1) + R"(","story":")" + std::string(size, 'x') + "\"}"; };
    // Longer than the 1,000,000 bytes after which the relay cuts, so that the break falls inside
    // the answer.
    const std::string save = saveOf(1'500'000);
    EXPECT_TRUE(ann.Succeeds("saveCharacterBackupFunction", Map({{"characterData", save}})));
    EXPECT_TRUE(WithAccount(Join()).Succeeds("saveCharacterBackupFunction", Map({{"characterData", saveOf(1'999'900)}})))
        << "the largest that there may be";
    const auto statusOf = [&](const char* function, const Value& payload) {
        const auto result = Ask(*wire, {ann.Session.Token, function, payload});
        return result.IsDone() ? Status::None : result.Fault->Flattened().at(0)->Status;
    };
    const Value backup = Map({{"guid", GuidOf(1)}});
    relay.CutAfter(1'000'000);
    EXPECT_EQ(statusOf("getCharacterBackupFunction", backup), Status::TimedOut) << "nobody knows whether it was done";
    // The same wire is used again, without any help from the test, and the save must come back
    // whole.
    EXPECT_EQ(ann.Call("getCharacterBackupFunction", backup).Find("characterData")->ToJson(), save);
    CloseTown();
    Status status = Status::None;
    // The first calls may end otherwise, on the connection that has just been lost; up to 100 are
    // made until one reports NotMade.
    for (int i = 0; i < 100 && status != Status::NotMade; ++i) status = statusOf("getUserData", {});
    EXPECT_EQ(status, Status::NotMade) << "the game may try again";
    OpenTown();
    EXPECT_EQ(statusOf("getUserData", {}), Status::None);
}

TEST_F(WireTests, WhoStartsWhileTheTownIsAwayIsTheSameAndFindsItLater) {
    const auto owner = std::make_shared<int>();
    EngineOptions options = Options();
    options.Cloud = "http://localhost:" + std::to_string(_port);
    // Runs the engine frame by frame until the condition holds, and gives up only after 2000
    // pauses of 5 milliseconds, at least 10 seconds.
    const auto until = [&](const std::function<bool()>& holds) {
        for (int i = 0; i < 2000 && !holds(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Frames(1);
        }
        return holds();
    };
    // Starts the game. Who is not signed in becomes a guest.
    const auto start = [&] {
        StopEngine();
        StartEngine(options);
        bool isAvailable = false, isAnswered = false;
        Cloud::CheckDependencies({owner, [&](bool answer) { isAvailable = answer; }});
        EXPECT_TRUE(until([&] { return isAvailable; }));
        // Counts as answered on a failure too, since the result isn't looked at: so start also
        // returns while the town is closed.
        Cloud::Authentication()->SignInAnonymously({owner, [&](const CloudResult<Shared<CloudUser>>&) { isAnswered = true; }});
        EXPECT_TRUE(until([&] { return isAnswered; }));
        const auto user = Cloud::Authentication()->CurrentUser();
        return user ? user->Id() : "nobody";
    };
    CloseTown();
    EXPECT_EQ(start(), "nobody") << "a newcomer";
    OpenTown();
    // The test doesn't sign in again here: the guest must come about by himself once the town is
    // back.
    EXPECT_TRUE(until([] { return static_cast<bool>(Cloud::Authentication()->CurrentUser()); }));
    const std::string me = Cloud::Authentication()->CurrentUser()->Id();
    CloseTown();
    // The town is away, so the name can only come from what the game has kept.
    EXPECT_EQ(start(), me);
    OpenTown();
    std::string heard;
    const auto ask = [&] {
        Cloud::Functions()->Call(
            "getUserData", {}, {owner, [&](const CloudResult<Value>& result) { heard = TextOf(result.Value, "userData.uid"); }});
    };
    ask();
    EXPECT_TRUE(until([&] { return !heard.empty(); }));
    EXPECT_EQ(heard, me);
}

TEST_F(WireTests, GamesSpeakOnlyToATownThatProvesWhoItIs) {
    CloseTown();
    const std::string certificate = OpenTownWithCertificate();
    // A new wire for each question, so that each greets anew and no earlier trust is carried over.
    const auto isIn = [&](const char* host) {
        CloudWire wire({host, std::to_string(_port), true}, [](int, const DocumentSnapshot&) {});
        return Ask(wire, {"", "getServerTime", {}}).IsDone();
    };
    EXPECT_FALSE(isIn("localhost")) << "nobody has signed this certificate";
    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_TRUE(isIn("localhost"));
    EXPECT_FALSE(isIn("127.0.0.1")) << "it is for another name";
    // Parsing alone decides this, without a connection: plain http is taken for this machine, as
    // with "[::1]" below, but refused for this other host.
    EXPECT_THROW(CloudAddress::Parse("http://town.example.org:4000"), ArgumentError);
    EXPECT_THROW(CloudAddress::Parse("ftp://localhost"), ArgumentError);
    EXPECT_EQ(CloudAddress::Parse("https://town.example.org").Port, "443");
    EXPECT_EQ(CloudAddress::Parse("http://[::1]:4000/").Host, "::1");
}
