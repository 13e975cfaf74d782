#pragma once
#include "engine/cloud/CloudDatabase.h"
#include "engine/cloud/CloudService.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {

// What one running game sees of the embedded backend: accounts, functions and live queries over a database that it shares with
// other games. Everything answers at once; Cloud makes services of it that answer later. One thread uses it.
class CloudBackend final : public CloudService {
public:
    struct Settings {
        std::string Folder;                       // holds the database; other games may use it at the same time
        std::vector<std::string> ContentFolders;  // with backend/season.json and the like; the first that has a file gives it
        std::int64_t (*Now)() = nullptr;          // milliseconds since 1970; none: the machine's clock
    };
    explicit CloudBackend(Settings settings);

    Session SignInAnonymously() override;
    Session SignIn(const std::string& email, const std::string& password) override;
    Session Link(const std::string& token, const std::string& email, const std::string& password) override;
    Session Renew(const std::string& token) override;
    Session Restore(const std::string& token) override;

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
    // Collections in which documents are often looked for by this text of theirs.
    static void AddIndex(const std::string& collection, const std::string& path);
    // Runs before each function, as a part of it: fills a fresh database, ends what its time has come for.
    static void SetPreparation(void (*prepare)(const Request&));
    Value Call(const std::string& token, const std::string& function, const Value& payload) override;
    Value Configuration() override { return ReadContent("remote-config.json"); }

    void Watch(int number, CloudQuery query) override;
    void EndWatch(int number) override;
    std::vector<std::pair<int, DocumentSnapshot>> TakeChanges() override;

    // A JSON file of the content, or of the backend's own folder, which wins key by key. Null when there is none.
    Value ReadContent(const std::string& name) const;
    CloudDatabase& Data() { return _data; }
    std::int64_t Now() const { return _settings.Now(); }

private:
    struct Watching {
        CloudQuery Query;
        std::map<std::string, Value> Matching;
        bool IsNew = true;

        DocumentSnapshot Begin(const std::vector<Document>& documents);
        DocumentSnapshot Compare(const std::vector<Document>& changed);
    };
    Session Open(const std::string& userId, const std::string& email);
    Value Account(const std::string& token);

    Settings _settings;
    CloudDatabase _data;
    std::map<int, Watching> _watches;
    std::int64_t _lastChange = 0;
};

}
