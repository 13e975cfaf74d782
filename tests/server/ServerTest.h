#pragma once
#include "engine/cloud/CloudBackend.h"
#include "tests/fixture/GameTest.h"
#include "tests/server/TemporaryPostgres.h"
#include "town/PostgresDatabase.h"

#include <atomic>
#include <mutex>

using namespace Engine;

inline std::atomic<std::int64_t> now;
inline constexpr std::int64_t Second = 1000, Day = 86'400 * Second;

inline Value Map(std::initializer_list<Value::Entry> entries) { return Value::MapOf(entries); }

inline const Value Character = Map({{"characterDataJson",
    R"({"Name":"Hero","Level":7,"Experience":1600,"GearScore":12,"Playtime":3.0,"appsFlyerID":"phone","createdBy":"me"})"}});

// That of a character, by number.
inline std::string GuidOf(int character) { return "c0ffee00-0000-4000-8000-" + std::to_string(100'000'000'000 + character); }

// Where a town keeps what it knows.
enum class Store { File, Postgres };
inline constexpr Store Stores[] = {Store::File, Store::Postgres};
inline std::string NameOf(const testing::TestParamInfo<Store>& store) { return store.param == Store::File ? "File" : "Postgres"; }

// What an answer says at this path. Without it only the test that needs it ends: on a very busy machine a town may answer with something else.
inline const Value& Needed(const Value& answer, std::string_view path) {
    const Value* value = answer.FindPath(path);
    if (!value) throw InvalidOperationError("no \"" + std::string(path) + "\" in the answer " + answer.ToJson().substr(0, 200));
    return *value;
}

// Several players on one backend. They share one connection; that what one game writes reaches the others is the cloud's test.
class ServerTest : public GameTest {
protected:
    struct Player {
        // What he asks reaches the backend in one way or another.
        std::function<Value(const std::string& token, const std::string& function, const Value& payload)> Ask;
        CloudBackend::Session Session;

        Value Call(const char* function, const Value& payload = {}) const { return Ask(Session.Token, function, payload); }
        bool Succeeds(const char* function, Value payload = {}) const {
            return Needed(Call(function, std::move(payload)), "success") == Value(true);
        }
        std::string Refusal(const char* function, Value payload = {}) const {
            const Value reply = Call(function, std::move(payload));
            const Value* message = reply.Find("message");
            return message ? *message->Text() : "no refusal";
        }
        Value User() const { return Needed(Call("getUserData"), "userData"); }
        std::int64_t Number(const char* key) const { return *Needed(User(), key).Integer(); }
    };

    explicit ServerTest(Store store = Store::File) : _database(store == Store::File ? "" : TemporaryPostgres::NewDatabase()) {
        now = 1'700'000'000'000;
        _backend = std::make_unique<CloudBackend>(Settings());
    }
    CloudBackend::Settings Settings() const {
        CloudBackend::Settings settings{
            (DataFolder / "town").string(), {(DataFolder / "content").string(), "content"}, [] { return now.load(); }};
        if (_isOnSmallDisk)
            settings.LeastRoom = 4'000'000, settings.FreeOnDisk = [folder = settings.Folder] {
                std::uintmax_t free = 12'000'000;
                for (const auto& file : std::filesystem::directory_iterator(folder)) free -= std::min(free, file.file_size());
                return free;
            };
        if (!_database.empty()) settings.OpenData = [database = _database] { return std::make_unique<Town::PostgresDatabase>(database); };
        return settings;
    }
    virtual Player Join() {
        return {[this](const auto&... request) { return _backend->Call(request...); }, _backend->SignInAnonymously()};
    }

    // An e-mail address makes an account. Its password, which takes long to compute, is never asked for.
    Player WithAccount(Player player) {
        const std::lock_guard lock(_mutex);
        Value account = _backend->Data().Get("Accounts", player.Session.UserId);
        account["email"] = player.Session.UserId + "@example.org";
        _backend->Data().Set("Accounts", player.Session.UserId, account);
        return player;
    }

    // What a host does to his town by hand.
    void RunInStore(const std::string& sql);

    // Anybody's, or that of one who was found.
    Document LastMatch(const std::string& player = "") {
        const std::lock_guard lock(_mutex);
        CloudQuery query("ActiveMatches");
        if (!player.empty()) query.Equal("playerB.uid", player);
        return _backend->Data().Find(query.OrderBy("createdAtUnix", true)).at(0);
    }
    // A running match and whose turn it is.
    struct Duel {
        std::string Id;
        Player First, Second;
    };
    Duel Fight(const Player& a, const Player& b) {
        now += 1;
        EXPECT_TRUE(a.Succeeds("requestPVPMatch", Character));
        EXPECT_TRUE(b.Succeeds("requestPVPMatch", Character));
        const Document match = LastMatch(b.Session.UserId);
        return *match.Data.Find("currentTurn")->Text() == a.Session.UserId ? Duel{match.Id, a, b} : Duel{match.Id, b, a};
    }

    const std::string _database;  // its address, if it is one
    bool _isOnSmallDisk = false;
    std::unique_ptr<CloudBackend> _backend;
    std::mutex _mutex;  // where players live on several threads, these look for their duels
};
