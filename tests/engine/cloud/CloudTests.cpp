/*
 * Drives the cloud services through the game's frame loop against a backend in the test's data
 * folder: sign-in, functions, live queries, configuration, and a database that is damaged, out of
 * reach or shared. Answers come in a later frame, so the fixture's helpers start a request, run
 * one frame and then unwrap the answer. Begin has to succeed before a test uses a service, and
 * again after each start of the engine. Some tests open a second backend on the same folder, which
 * plays another game that writes there.
 */
#include "engine/Engine.h"
#include "engine/cloud/Cloud.h"
#include "engine/cloud/CloudLine.h"
#include "engine/cloud/EmbeddedCloud.h"
#include "tests/fixture/GameTest.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <thread>

using namespace Engine;

namespace {

using User = Shared<CloudUser>;
using Change = DocumentChange::Kind;

// Writes a document, and refuses it afterwards if told so.
Value Write(const CloudBackend::Request& request) {
    // Text refuses the request when a field is absent, so a request without "text" ends before
    // anything is written.
    const std::string& id = request.Text("id");
    request.Data.Set("Notes", id, Value::MapOf({{"board", "inn"}, {"text", request.Text("text")}, {"time", request.Now}}));
    // Thrown after Set, so the refused call has already written; the write must be undone, which a
    // test sees by the absence of "+b".
    if (request.Payload.Find("isBad")) throw CloudBackend::Refusal("No, not that.");
    return Value::MapOf({{"id", id}});
}
Value Remove(const CloudBackend::Request& request) {
    request.Data.Delete("Notes", request.Text("id"));
    return {};
}
// This is no Refusal, so the caller gets a faulted result instead of an answer whose success is
// false.
Value Break(const CloudBackend::Request&) { throw OutOfRangeError("index", 7); }

CloudQuery NotesOfTheInn() { return CloudQuery("Notes").Equal("board", "inn"); }

// Joins the changes in their order: a added and b removed give "+a-b". A snapshot without changes
// gives an empty text.
std::string Describe(const DocumentSnapshot& snapshot) {
    std::string text;
    for (const auto& change : snapshot.Changes)
        text += std::string(change.Change == Change::Added ? "+" : change.Change == Change::Modified ? "~" : "-") + change.Id;
    return text;
}

}

class CloudTests : public GameTest {
protected:
    CloudTests() {
        // Without an access a function serves signed-in users only. Those for Everybody also take
        // an empty token, which the test with two lines sends.
        CloudBackend::AddFunction("write", &Write);
        CloudBackend::AddFunction("note", &Write, CloudBackend::Access::Everybody);
        CloudBackend::AddFunction("remove", &Remove);
        CloudBackend::AddFunction("break", &Break, CloudBackend::Access::Everybody);
        // Declares the two paths that the tests' listeners compare with Equal.
        for (const char* path : {"board", "owner.name"}) CloudBackend::AddQuery("Notes", path, "time", CloudBackend::Whose::Everybodys);
    }

    // Returns false both when the answer is no and when none has come after one frame.
    bool Begin() {
        bool isAvailable = false;
        Cloud::CheckDependencies({_owner, [&](bool answer) { isAvailable = answer; }});
        Frames(1);
        return isAvailable;
    }
    // The options are copied before the engine stops, so the next one starts with the same ones
    // and finds what was stored.
    void Restart() {
        const EngineOptions options = Options();
        StopEngine();
        StartEngine(options);
    }

    CloudAuthentication& Auth() { return *Cloud::Authentication(); }
    // The answer is written into a local, so it has to come within the one frame run here; if it
    // doesn't, value() throws.
    CloudResult<User> Wait(const std::function<void(CloudAuthentication::UserAnswer)>& ask) {
        std::optional<CloudResult<User>> result;
        ask({_owner, [&](const CloudResult<User>& answer) { result = answer; }});
        EXPECT_FALSE(result) << "never inside the call";
        Frames(1);
        return result.value();
    }
    CloudResult<User> SignInAnonymously() {
        return Wait([&](auto answer) { Auth().SignInAnonymously(answer); });
    }
    CloudResult<User> SignIn(const std::string& email, const std::string& password) {
        return Wait([&](auto answer) { Auth().SignIn(email, password, answer); });
    }
    CloudResult<Value> Call(const std::string& function, Value payload = {}) {
        std::optional<CloudResult<Value>> result;
        Cloud::Functions()->Call(function, std::move(payload), {_owner, [&](const CloudResult<Value>& answer) {
                                                                    result = answer;
                                                                    // Marks the reply in the text that listeners write
                                                                    // to as well, so that a test can compare the order
                                                                    // of replies and snapshots.
                                                                    _order += "!";
                                                                }});
        EXPECT_FALSE(result);
        Frames(1);
        return result.value();
    }

    std::shared_ptr<int> _owner = std::make_shared<int>();
    std::string _order;
};

TEST_F(CloudTests, ServicesAreNoneBeforeTheyAreAvailable) {
    Cloud::Simulated.HasDependencies = false;
    EXPECT_FALSE(Begin());
    EXPECT_FALSE(Cloud::Authentication());
    // A refused check is not final: the same game may ask again and gets its services then.
    Cloud::Simulated.HasDependencies = true;
    EXPECT_TRUE(Begin());
    EXPECT_TRUE(Cloud::Authentication() && Cloud::Functions() && Cloud::Documents() && Cloud::Configuration());
}

// Static because Bind takes a plain function here; the test sets it back to zero before use.
static int stateCalls;
static void OnState() { ++stateCalls; }

TEST_F(CloudTests, UsersStaySignedInAndGuestsCanBecomeAccounts) {
    ASSERT_TRUE(Begin());
    stateCalls = 0;
    Auth().AddStateListener(Bind<&OnState>());
    EXPECT_EQ(stateCalls, 0);
    Frames(2);
    EXPECT_EQ(stateCalls, 1) << "once, though nobody is signed in";
    EXPECT_FALSE(Auth().CurrentUser());
    const std::string guest = SignInAnonymously().Value->Id();
    EXPECT_EQ(stateCalls, 2);
    // Signing in as a guest while one is signed in keeps that guest.
    EXPECT_EQ(SignInAnonymously().Value->Id(), guest);

    Restart();
    ASSERT_TRUE(Begin());
    ASSERT_TRUE(Auth().CurrentUser());
    EXPECT_EQ(Auth().CurrentUser()->Id(), guest);
    const auto link = [&](const char* email, const char* password) {
        return Wait([&](auto answer) { Auth().CurrentUser()->Link(email, password, answer); }).IsDone();
    };
    // The password of five characters is refused and leaves the guest as he was; the one of six is
    // taken.
    EXPECT_FALSE(link("ann@example.org", "12345"));
    EXPECT_TRUE(Auth().CurrentUser()->IsAnonymous());
    EXPECT_TRUE(link("Ann@example.org", "123456"));
    EXPECT_FALSE(Auth().CurrentUser()->IsAnonymous());
    EXPECT_EQ(Auth().CurrentUser()->Id(), guest);
    // The address is kept as it was typed, yet the calls below find it whatever the case of its
    // letters.
    EXPECT_EQ(Auth().CurrentUser()->Providers().at(0).Email, "Ann@example.org");

    const std::string other = SignInAnonymously().Value->Id();
    EXPECT_NE(other, guest) << "a new guest takes the account's place";
    EXPECT_FALSE(link("ann@EXAMPLE.org", "abcdef")) << "the address has an account";
    EXPECT_FALSE(SignIn("ann@example.org", "wrong!").IsDone());
    // A failed sign-in leaves the current user in place.
    EXPECT_EQ(Auth().CurrentUser()->Id(), other);
    EXPECT_EQ(SignIn("ann@example.org", "123456").Value->Id(), guest);
    Auth().SignOut();
    EXPECT_FALSE(Auth().CurrentUser());
    Restart();
    ASSERT_TRUE(Begin());
    EXPECT_FALSE(Auth().CurrentUser());
}

TEST_F(CloudTests, FunctionsAnswerRefuseOrFailAndWriteAllOrNothing) {
    ASSERT_TRUE(Begin());
    const Value note = Value::MapOf({{"id", "a"}, {"text", "first"}});
    EXPECT_EQ(*Call("write", note).Value.Find("message")->Text(), "Nobody is signed in.");
    SignInAnonymously();
    EXPECT_EQ(*Call("write", Value::MapOf({{"id", "a"}})).Value.Find("message")->Text(), "The request lacks \"text\".");
    const auto listener = Cloud::Documents()->Listen(
        NotesOfTheInn(), {_owner, [&](const DocumentSnapshot& snapshot) { _order += Describe(snapshot) + " "; }});
    // Brings the first snapshot, which is empty. Without this frame "+a" could not be told from
    // the listener's first answer.
    Frames(1);
    EXPECT_TRUE(*Call("write", note).Value.Find("success")->Bool());
    EXPECT_FALSE(*Call("write", Value::MapOf({{"id", "b"}, {"text", "x"}, {"isBad", true}})).Value.Find("success")->Bool());
    // The first two marks are the calls before the listener, the space after them its empty
    // snapshot. Then "+a " precedes its reply, and the refused write adds a reply only.
    EXPECT_EQ(_order, "!! +a !!") << "a snapshot comes before the reply of the call that caused it";

    const auto broken = Call("break");
    EXPECT_EQ(broken.Ended, CloudResult<Value>::State::Faulted);
    EXPECT_EQ(broken.Fault->TypeName, "Engine.ArgumentOutOfRangeException");
    // One fault is used up by one call: the first break fails to connect, the second reaches the
    // function and fails without a connection status.
    Cloud::Simulated.TransientFaults = 1;
    EXPECT_EQ(Call("break").Fault->Flattened().at(0)->Status, CloudFault::Connection::NameNotResolved);
    EXPECT_EQ(Call("break").Fault->Flattened().at(0)->Status, CloudFault::Connection::None);
    // Comes back in place of the function's own answer, for a request that succeeded above.
    Cloud::Simulated.Refusal = "Closed today.";
    EXPECT_EQ(*Call("write", note).Value.Find("message")->Text(), "Closed today.");
}

TEST_F(CloudTests, QueriesFollowWhatOtherGamesWrite) {
    ASSERT_TRUE(Begin());
    SignInAnonymously();
    // Another game on the same folder, whose clock is the backend's too.
    CloudBackend other({(DataFolder / "cloud").string(), {}, nullptr});
    const auto write = [&](const char* id, const char* owner, std::int64_t time) {
        other.Data().Set("Notes", id, Value::MapOf({{"owner", Value::MapOf({{"name", owner}})}, {"time", time}}));
    };
    Cloud::Simulated.ServerAhead = 3'600'000;
    // Ticks become milliseconds, are counted from 1970 instead of the year 1, and get the server's
    // lead of an hour.
    const std::int64_t now = Clock.UtcTicks() / 10'000 - 62'135'596'800'000 + 3'600'000;
    // With a limit of 10'000, a note 10'100 old stays out and one 9'900 old is in. Measured by the
    // game's own clock, an hour behind, the old one would be in too.
    write("old", "ann", now - 10'100);
    write("fresh", "ann", now - 9'900);
    write("bob", "bob", now);
    std::string seen;
    auto registration =
        Cloud::Documents()->Listen(CloudQuery("Notes").Equal("owner.name", "ann").NotOlderThan("time", 10'000).OrderBy("time", true),
            {_owner, [&](const DocumentSnapshot& snapshot) { seen += Describe(snapshot) + " "; }});
    Frames(1);
    write("one", "ann", now + 1);
    write("two", "ann", now + 2);
    Frames(1);
    // Changing the owner takes a note out of the query or brings it in. The three writes before
    // the next frame arrive as one snapshot.
    write("fresh", "bob", now);
    write("one", "ann", now + 5);
    write("bob", "ann", now + 4);
    Frames(1);
    other.Data().Delete("Notes", "two");
    Frames(1);
    // Changes follow the query's order, newest first, with removed ones at the end: two at now + 2
    // before one at now + 1, later one at now + 5 before bob at now + 4.
    EXPECT_EQ(seen, "+fresh +two+one ~one+bob-fresh -two ");
    write("last", "ann", now);
    // The note written just before matches the query but has not been delivered, and must not be
    // after the stop. Stopping twice is allowed.
    registration.Stop();
    registration.Stop();
    Frames(2);
    EXPECT_EQ(seen.find("last"), std::string::npos);
}

// Static because the watchers that count here capture nothing.
static int notesSeenByA, notesSeenByB;

TEST_F(CloudTests, GamesThatWriteAtTheSameTimeLoseNothing) {
    const CloudBackend::Settings settings{(DataFolder / "town").string(), {}, nullptr};
    notesSeenByA = notesSeenByB = 0;
    const auto open = [settings](CloudService::Watcher watcher) { return std::make_unique<EmbeddedCloud>(settings, true, watcher); };
    CloudLine a(open, [](int, const DocumentSnapshot& snapshot) { notesSeenByA += static_cast<int>(snapshot.Changes.size()); });
    CloudLine b(open, [](int, const DocumentSnapshot& snapshot) { notesSeenByB += static_cast<int>(snapshot.Changes.size()); });
    int answers = 0;
    const auto done = [&](const CloudResult<Value>& result) { answers += result.IsDone(); };
    // A third backend on the same folder issues the token, and both lines may use it.
    const std::string token = CloudBackend(settings).SignInAnonymously().Token;
    // Both watch before the first write, so each has to see its own hundred notes and the other's
    // hundred.
    for (CloudLine* line : {&a, &b}) line->Service().Watch(1, token, NotesOfTheInn());
    for (int i = 0; i < 100; ++i)
        for (CloudLine* line : {&a, &b}) {
            // The letter keeps the ids apart, such as 7a and 7b, so no write replaces another and
            // 200 documents come out.
            const std::string id = std::to_string(i) + (line == &a ? "a" : "b");
            line->Service().Call({"", "note", Value::MapOf({{"id", id}, {"text", id}})}, line->Later(done));
        }
    // Ends as soon as the three counts are reached, or after 5000 rounds. The checks for equality
    // then find what is missing as well as what came twice.
    for (int i = 0; i < 5000 && (notesSeenByA < 200 || notesSeenByB < 200 || answers < 200); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frames(1);
        a.Deliver();
        b.Deliver();
    }
    EXPECT_EQ(answers, 200);
    EXPECT_EQ(notesSeenByA, 200);
    EXPECT_EQ(notesSeenByB, 200);
}

// Writes into a town's file past the backend, as anybody can.
static void Scribble(const std::filesystem::path& file, const char* sql) {
    // Opens the file with SQLite directly, so none of the backend's own checks apply to what is
    // written.
    sqlite3* database = nullptr;
    ASSERT_EQ(sqlite3_open(file.c_str(), &database), SQLITE_OK);
    EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(database);
    sqlite3_close(database);
}

TEST_F(CloudTests, ADocumentThatCanNotBeReadHidesNoOther) {
    ASSERT_TRUE(Begin());
    SignInAnonymously();
    std::string seen;
    Cloud::Documents()->Listen(NotesOfTheInn(), {_owner, [&](const DocumentSnapshot& snapshot) { seen += Describe(snapshot) + " "; }});
    const auto write = [&](const char* id) { Call("write", Value::MapOf({{"id", id}, {"text", "hello"}})); };
    write("a");
    // Announces an error that the code below has to report.
    ExpectError("the document Notes/broken");
    // The text breaks off inside a JSON object. The row takes the next change number and
    // last_change moves up with it, so that it looks like a change by another game.
    Scribble(DataFolder / "cloud/backend.sqlite",
        "INSERT INTO documents SELECT 'Notes', 'broken', '{\"owner\":', number + 1 FROM last_change;"
        "UPDATE last_change SET number = number + 1");
    write("b");
    CloudBackend other({(DataFolder / "cloud").string(), {}, nullptr});
    // Announced again, since a new backend reads the whole file for itself and meets the same row.
    ExpectError("the document Notes/broken");
    EXPECT_EQ(other.Data().Find(CloudQuery("Notes")).size(), 2u);
    EXPECT_TRUE(other.Data().Get("Notes", "broken").IsNull());
    // Deleting needs no readable content. No error is announced for the backend opened next, as
    // the broken row is gone by then.
    Call("remove", Value::MapOf({{"id", "broken"}}));
    EXPECT_EQ(CloudBackend({(DataFolder / "cloud").string(), {}, nullptr}).Data().Find(CloudQuery("Notes")).size(), 2u);
    // The leading space is the empty first snapshot; neither the broken row nor its removal shows
    // up.
    EXPECT_EQ(seen, " +a +b ");
}

TEST_F(CloudTests, ATownThatIsNoneGivesWayToANewOneWhichOnlyItsOwnerMayRead) {
    using std::filesystem::perms;
    ASSERT_TRUE(Begin());
    const auto file = DataFolder / "cloud/backend.sqlite";
    // The number of bytes that stay as they were; the rest becomes question marks. SQLite's header
    // takes the first 100 bytes, so 0 ruins it, 100 leaves nothing else, and the larger values
    // move the damage further in.
    for (const int intact : {0, 100, 4096, 8192}) {
        // From the second round on, this is the file that took the place of a damaged one.
        EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
        const EngineOptions options = Options();
        StopEngine();
        const auto size = std::filesystem::file_size(file);
        std::filesystem::resize_file(file, static_cast<std::uintmax_t>(intact));
        // Fills up to the old size. The subtraction is unsigned, so the file must have at least as
        // many bytes as stay intact.
        std::ofstream(file, std::ios::app) << std::string(size - static_cast<std::uintmax_t>(intact), '?');
        StartEngine(options);
        EXPECT_TRUE(Begin()) << intact;
        EXPECT_TRUE(SignInAnonymously().IsDone()) << intact;
        // The damaged file is set aside in its full length, not deleted. It is removed below so
        // that the next round can't find this one's.
        EXPECT_EQ(std::filesystem::file_size(DataFolder / "cloud/backend.sqlite.unreadable"), size) << intact;
        std::filesystem::remove(DataFolder / "cloud/backend.sqlite.unreadable");
    }
}

// No room on the device, or another game that holds the file for long.
// Else another program that looks into the town takes the journal away when it ends, and with it whatever is written from then on.
TEST_F(CloudTests, OtherProgramsSeeThatATownIsInUse) {
    const std::string folder = (DataFolder / "town").string(), file = folder + "/backend.sqlite";
    // POSIX locks belong to the process, and closing one descriptor of a file gives up all its
    // locks there. A second backend in the same process must not cost the first its lock.
    const CloudBackend town({folder, {}}), passwords({folder, {}});
    // A process never conflicts with its own locks, so the attempt has to come from a child, which
    // does not inherit them.
    const pid_t other = fork();
    if (other == 0) {
        // Zeroed, the start and length cover the whole file.
        flock all{};
        all.l_type = F_WRLCK;
        // F_SETLK fails at once instead of waiting, and that refusal is the success here. _exit
        // leaves without running the parent's destructors in the child.
        _exit(fcntl(open(file.c_str(), O_RDWR), F_SETLK, &all) == 0 ? EXIT_FAILURE : EXIT_SUCCESS);
    }
    int result = 0;
    waitpid(other, &result, 0);
    EXPECT_EQ(result, 0);
}

TEST_F(CloudTests, WhoStartsWhileTheTownCanNotBeOpenedFindsItLater) {
    const auto town = DataFolder / "cloud", away = DataFolder / "away";
    // Moves the folder away and puts a plain file under its name, so the folder can be neither
    // opened nor created.
    const auto startWithout = [&] {
        const EngineOptions options = Options();
        StopEngine();
        if (std::filesystem::exists(town)) std::filesystem::rename(town, away);
        std::ofstream(town) << "no folder";
        StartEngine(options);
        ExpectError("the town's data");
        // The services are available even though their data is not.
        EXPECT_TRUE(Begin());
    };
    // The file goes first, since a folder can't be renamed onto a file. On the first round there
    // may be no folder to bring back.
    const auto comeBack = [&] {
        std::filesystem::remove(town);
        if (std::filesystem::exists(away)) std::filesystem::rename(away, town);
    };
    const Value note = Value::MapOf({{"id", "a"}, {"text", "hello"}});
    startWithout();
    EXPECT_TRUE(SignInAnonymously().Fault->IsOfConnection()) << "a newcomer";
    comeBack();
    // Only frames run here, for up to 500 rounds of at least ten milliseconds; no call asks for
    // the sign-in again.
    for (int i = 0; i < 500 && !Auth().CurrentUser(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Frames(1);
    }
    ASSERT_TRUE(Auth().CurrentUser()) << "without asking for anything again";
    const std::string guest = Auth().CurrentUser()->Id();

    startWithout();
    // A guest who was known before stays signed in while the town's folder is out of reach.
    EXPECT_EQ(Auth().CurrentUser()->Id(), guest);
    std::string seen;
    Cloud::Documents()->Listen(NotesOfTheInn(), {_owner, [&](const DocumentSnapshot& snapshot) { seen += Describe(snapshot) + " "; }});
    EXPECT_TRUE(Call("write", note).Fault->IsOfConnection());
    comeBack();
    EXPECT_TRUE(*Call("write", note).Value.Find("success")->Bool());
    // The listener began during the outage and got no empty snapshot then, so its first one
    // already holds the note.
    EXPECT_EQ(seen, "+a ");
}

TEST_F(CloudTests, AGuestIsTheSameAgainInEachTown) {
    EngineOptions options = Options();
    // Each visit starts the engine on another cloud folder. The ids of the first visits have to
    // come back, so a guest is remembered for each folder separately.
    const auto visit = [&](const char* town) {
        StopEngine();
        options.Cloud = (DataFolder / town).string();
        StartEngine(options);
        EXPECT_TRUE(Begin());
        return SignInAnonymously().Value->Id();
    };
    const std::string one = visit("one"), two = visit("two");
    EXPECT_NE(one, two);
    EXPECT_EQ(visit("one"), one);
    EXPECT_EQ(visit("two"), two);
}

TEST_F(CloudTests, ConfigurationHoldsFromTheFetchOnAndAsksOnlyOnceInAnInterval) {
    AddContent("backend/remote-config.json", R"({"gold": 2.5, "open": false, "text": "hello"})");
    ASSERT_TRUE(Begin());
    auto& configuration = *Cloud::Configuration();
    configuration.SetDefaults({{"gold", 1.0}, {"open", true}, {"other", "local"}});
    // The second value is the interval between fetches in milliseconds, ten minutes here.
    configuration.SetSettings(60'000, 600'000);
    const auto end = [&](const Task<bool>& task) {
        Frames(1);
        return task.Result();
    };
    // Nothing has been fetched yet, so there is nothing to activate and the defaults hold.
    EXPECT_FALSE(end(configuration.Activate()));
    EXPECT_TRUE(configuration.GetBool("open"));
    EXPECT_TRUE(end(configuration.FetchAndActivate()));
    EXPECT_FALSE(configuration.GetBool("open"));
    EXPECT_EQ(configuration.GetDouble("gold"), 2.5);
    // The fetched file lacks this key, so the default still answers.
    EXPECT_EQ(configuration.GetText("other"), "local");
    AddContent("backend/remote-config.json", R"({"gold": 3.5})");
    EXPECT_FALSE(end(configuration.FetchAndActivate()));
    // A second more than the interval of 600, so the changed file is fetched now and not before.
    Clock.Advance(601);
    EXPECT_TRUE(end(configuration.FetchAndActivate()));
    EXPECT_EQ(configuration.GetDouble("gold"), 3.5);
}
