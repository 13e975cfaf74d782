#pragma once
#include "engine/cloud/CloudDatabase.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {

// What one running game sees of the embedded backend: accounts, functions and live queries over a database that it shares with
// other games. Everything answers at once; Cloud makes services of it that answer later. One thread uses it.
class CloudBackend {
public:
    struct Settings {
        std::string Folder;                       // holds the database; other games may use it at the same time
        std::vector<std::string> ContentFolders;  // with backend/season.json and the like; the first that has a file gives it
        std::int64_t (*Now)() = nullptr;          // milliseconds since 1970; none: the machine's clock
    };
    explicit CloudBackend(Settings settings);

    // A request that is answered with a reason for the player to read: {"success": false, "message": ...}.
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

    // --- functions ---
    struct Request {
        CloudBackend& Backend;
        CloudDatabase& Data;
        std::string CallerId;  // from the session, never from the payload
        bool IsGuest;
        const Value& Payload;
        std::int64_t Now;

        // A text of the payload. A missing one is refused.
        const std::string& Text(std::string_view key) const;
    };
    using Function = Value (*)(const Request&);
    enum class Access { SignedIn, Everybody };
    // Once for the process; server/ does so before the game begins. All that a function writes happens together or not at all.
    static void AddFunction(const std::string& name, Function function, Access access = Access::SignedIn);
    // Runs before each function, as a part of it: fills a fresh database, ends what its time has come for.
    static void SetPreparation(void (*prepare)(const Request&));
    // A map in any case. Raises an error for a function that doesn't exist or breaks.
    Value Call(const std::string& token, const std::string& function, const Value& payload);

    // --- live queries ---
    // The caller numbers its watches.
    void Watch(int number, CloudQuery query);
    void EndWatch(int number);
    // What changed since this was last asked, watch by watch; the first answer of each has all documents there are.
    std::vector<std::pair<int, DocumentSnapshot>> TakeChanges();

    // A JSON file of the content, or of the backend's own folder, which wins key by key. Null when there is none.
    Value ReadContent(const std::string& name) const;
    CloudDatabase& Data() { return _data; }
    std::int64_t Now() const { return _settings.Now(); }

private:
    struct Watching {
        CloudQuery Query;
        std::map<std::string, Value> Matching;
        bool IsNew = true;
    };
    Session Open(const std::string& userId, const std::string& email);
    Value Account(const std::string& token);

    Settings _settings;
    CloudDatabase _data;
    std::map<int, Watching> _watches;
    std::int64_t _lastChange = 0;
};

}
