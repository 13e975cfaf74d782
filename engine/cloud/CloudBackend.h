#pragma once
#include "engine/cloud/Allowance.h"
#include "engine/cloud/CloudDatabase.h"
#include "engine/cloud/LiveQueries.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

// The backend itself: accounts, functions and live queries over a database that it may share with others of its kind. It works inside a game
// (EmbeddedCloud) and for many games at once (town/). Everything answers at once, however long that takes. One thread uses it.
class CloudBackend {
public:
    struct Settings {
        std::string Folder;                       // holds the database; other games may use it at the same time
        std::vector<std::string> ContentFolders;  // with backend/season.json and the like; the first that has a file gives it
        std::int64_t (*Now)() = nullptr;          // milliseconds since 1970; none: the folder's time, which is one for all who share it
        std::function<std::unique_ptr<CloudDatabase>()> OpenData = {};  // none: a file in the folder
        bool IsAmongStrangers = false;                                  // others come and go in the folder, and may do there as they like
        // Bytes of the folder's disk that stay free; with less of them nothing is done that needs more room than before. Of another database its
        // host takes care.
        std::uintmax_t LeastRoom = 0;
        std::function<std::uintmax_t()> FreeOnDisk = {};  // none: what the machine says
    };
    explicit CloudBackend(Settings settings);

    // A request that is answered with a reason for the player to read.
    class Refusal : public Error {
    public:
        using Error::Error;
    };

    // --- accounts ---
    struct Session {
        std::string UserId, Token, Email;  // guests have no e-mail address
    };
    // Each raises a Refusal when it can't be.
    Session SignInAnonymously();
    Session SignIn(const std::string& email, const std::string& password);
    Session Link(const std::string& token, const std::string& email, const std::string& password);
    // The same user with a new token.
    Session Renew(const std::string& token);
    // Empty when the token is not, or no longer, good.
    Session Restore(const std::string& token);
    // An e-mail address as accounts know it, whatever its case.
    static std::string NameOfAddress(std::string email);

    // --- functions ---
    struct Request {
        CloudBackend& Backend;
        CloudDatabase& Data;
        std::string CallerId;  // from the session, never from the payload
        bool IsGuest;
        bool IsNewcomer;  // for a day, also with an e-mail address: nobody asks whether it is his
        const Value& Payload;
        std::int64_t Now;
        const std::string& Address;  // of his game in the network; none within a game

        // A text of the payload. A missing one is refused, and one that is longer than whoever asks expects.
        const std::string& Text(std::string_view key, std::size_t mostBytes = 1000) const;
        // All who share his address may do this together so often a minute, each `toWhom` counted for itself. Within a game nobody counts.
        bool IsAllowedToAddress(const std::string& deed, double perMinute, const std::string& toWhom = "") const;
    };
    using Function = Value (*)(const Request&);
    enum class Access { SignedIn, Everybody };
    static constexpr std::size_t LongRequest = 8'000;
    static constexpr std::size_t MostValues = 50;  // of a request that comes through a network: whatever is long is one text
    // Once for the process; server/ does so before the game begins. All that a function writes happens together or not at all.
    static void AddFunction(
        const std::string& name, Function function, Access access = Access::SignedIn, std::size_t longestRequest = LongRequest);
    // In bytes, as it comes through a network.
    static std::size_t LongestRequest(const std::string& function);
    static void AddIndex(DocumentIndex index);
    // This function goes on when there is no room left.
    static void AddUrgent(const std::string& function);
    // Runs before each function, as a part of it: fills a fresh database, ends what its time has come for.
    static void SetPreparation(void (*prepare)(const Request&));
    // Answers with a map, which tells a refusal, too. Raises an error for a function that doesn't exist or breaks. Accounts can be asked for
    // in this way as well, see CloudService::Call.
    Value Call(const std::string& token, const std::string& function, const Value& payload, const std::string& address = "");
    // A password is checked slowly, on purpose, and without keeping others from the database.
    static bool ChecksPassword(const std::string& function);

    // --- live queries ---
    enum class Whose { Own, Everybodys };
    // Players may watch those documents of a collection that have the text they ask for at this path - in their own ones, their id - and which
    // are not older than they ask. They may watch nothing else.
    static void AddQuery(const std::string& collection, const std::string& path, const std::string& time, Whose whose);
    // The caller numbers his watches. Raises a Refusal when the query is not for whoever has the token.
    void Watch(int number, const std::string& token, CloudQuery query);
    void EndWatch(int number);
    // What changed since this was last asked; the first answer of each watch has all documents there are.
    std::vector<WatchedChanges> TakeChanges();

    // A JSON file of the content, or of the backend's own folder, which wins key by key. Null when there is none.
    Value ReadContent(const std::string& name) const;
    bool HasRoom() const;
    CloudDatabase& Data() { return *_data; }
    std::int64_t Now() const;

private:
    // Within a change. What needs more room than before is refused when there is none, and then never happened.
    void KeepWithinRoom(const std::function<void()>& action);
    Session Open(const std::string& userId, const std::string& email);
    Value Account(const std::string& token);
    Value AccountToLink(const std::string& token, const std::string& email);
    void EndFailingWatches();

    Settings _settings;
    const std::unique_ptr<CloudDatabase> _data;
    std::map<int, CloudQuery> _newWatches;
    LiveQueries _watches;
    std::int64_t _lastChange = 0;
    std::map<std::string, Allowance> _allowances;  // of addresses, by deed
    std::map<std::string, bool> _allowedInCall;    // a database may let a call begin anew, which counts once
};

}
