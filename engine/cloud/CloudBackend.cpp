#include "engine/cloud/CloudBackend.h"

#include "engine/object/Guid.h"
#include "engine/object/Guard.h"
#include "engine/store/Encryption.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unordered_map>

namespace Engine {

namespace {

struct Entry {
    CloudBackend::Function Function;
    CloudBackend::Access Access;
};
std::unordered_map<std::string, Entry>& Functions() {
    static auto& functions = *new std::unordered_map<std::string, Entry>();
    return functions;
}

std::vector<std::pair<std::string, std::string>>& Indexes() {
    static auto& indexes = *new std::vector<std::pair<std::string, std::string>>();
    return indexes;
}

void (*preparation)(const CloudBackend::Request&) = nullptr;

std::int64_t MachineTime() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

CloudBackend::Settings Prepared(CloudBackend::Settings settings) {
    if (!settings.Now) settings.Now = &MachineTime;
    std::filesystem::create_directories(settings.Folder);
    return settings;
}

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return text;
}

Value ReadJsonFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    try {
        return Value::FromJson(text.str());
    } catch (const FormatError& error) {
        Errors::Report(error, "the file " + path.filename().string());
        return {};
    }
}

}

CloudBackend::CloudBackend(Settings settings)
    : _settings(Prepared(std::move(settings))), _data((std::filesystem::path(_settings.Folder) / "backend.sqlite").string()) {
    for (const auto& [collection, path] : Indexes()) _data.AddIndex(collection, path);
}

// --- accounts ---

// "Accounts" are found by user, "Addresses" lead from an e-mail address to its user, "Sessions" from a token.
CloudBackend::Session CloudBackend::Open(const std::string& userId, const std::string& email) {
    const std::string token = Guid::New().ToText();
    _data.Set("Sessions", token, Value::MapOf({{"uid", userId}}));
    return {userId, token, email};
}

// Null when the token leads to nobody.
Value CloudBackend::Account(const std::string& token) {
    const std::string id = token.empty() ? "" : TextOf(_data.Get("Sessions", token), "uid");
    Value account = id.empty() ? Value() : _data.Get("Accounts", id);
    if (!account.IsNull()) account["uid"] = id;
    return account;
}

CloudBackend::Session CloudBackend::SignInAnonymously() {
    Session session;
    _data.Change([&] {
        const std::string id = Guid::New().ToText();
        _data.Set("Accounts", id, Value::MapOf({{"uid", id}, {"email", ""}, {"createdAt", Now()}}));
        session = Open(id, "");
    });
    return session;
}

CloudBackend::Session CloudBackend::SignIn(const std::string& email, const std::string& password) {
    const Value address = _data.Get("Addresses", LowerCase(email));
    if (address.IsNull() || !IsPassword(password, TextOf(address, "password")))
        throw Refusal("The e-mail address or the password is wrong.");
    Session session;
    _data.Change([&] { session = Open(TextOf(address, "uid"), email); });
    return session;
}

CloudBackend::Session CloudBackend::Link(const std::string& token, const std::string& email, const std::string& password) {
    if (password.size() < 6) throw Refusal("The password is too short.");
    const std::string hash = HashPassword(password);  // slow: not while others wait
    Session session;
    _data.Change([&] {
        Value account = Account(token);
        if (account.IsNull()) throw Refusal("Nobody is signed in.");
        if (!TextOf(account, "email").empty()) throw Refusal("The account has an e-mail address already.");
        if (!_data.Get("Addresses", LowerCase(email)).IsNull()) throw Refusal("The e-mail address is in use by another account.");
        const std::string id = TextOf(account, "uid");
        account["email"] = email;
        _data.Set("Accounts", id, account);
        _data.Set("Addresses", LowerCase(email), Value::MapOf({{"uid", id}, {"password", hash}}));
        session = {id, token, email};
    });
    return session;
}

CloudBackend::Session CloudBackend::Renew(const std::string& token) {
    Session session;
    _data.Change([&] {
        const Value account = Account(token);
        if (account.IsNull()) throw Refusal("Nobody is signed in.");
        _data.Delete("Sessions", token);
        session = Open(TextOf(account, "uid"), TextOf(account, "email"));
    });
    return session;
}

CloudBackend::Session CloudBackend::Restore(const std::string& token) {
    const Value account = Account(token);
    return account.IsNull() ? Session() : Session{TextOf(account, "uid"), token, TextOf(account, "email")};
}

// --- functions ---

const std::string& CloudBackend::Request::Text(std::string_view key) const {
    const Value* value = Payload.Find(key);
    if (!value || !value->Text()) throw Refusal("The request lacks \"" + std::string(key) + "\".");
    return *value->Text();
}

void CloudBackend::AddFunction(const std::string& name, Function function, Access access) { Functions()[name] = {function, access}; }

void CloudBackend::AddIndex(const std::string& collection, const std::string& path) { Indexes().emplace_back(collection, path); }

void CloudBackend::SetPreparation(void (*prepare)(const Request&)) { preparation = prepare; }

Value CloudBackend::Call(const std::string& token, const std::string& name, const Value& payload) {
    const auto found = Functions().find(name);
    if (found == Functions().end()) throw ArgumentError("the backend has no function \"" + name + "\"");
    try {
        Value reply;
        _data.Change([&] {
            const Value account = Account(token);
            if (account.IsNull() && found->second.Access == Access::SignedIn) throw Refusal("Nobody is signed in.");
            const std::string caller = account.IsNull() ? "" : TextOf(account, "uid");
            const bool isGuest = account.IsNull() || TextOf(account, "email").empty();
            const Request request{*this, _data, caller, isGuest, payload, Now()};
            if (preparation) preparation(request);
            reply = found->second.Function(request);
        });
        if (!reply.Find("success")) reply["success"] = true;
        return reply;
    } catch (const Refusal& refusal) {
        return Value::MapOf({{"success", false}, {"message", refusal.what()}});
    }
}

// --- live queries ---

void CloudBackend::Watch(int number, CloudQuery query) {
    query.FixTimes(Now());
    _watches.insert_or_assign(number, Watching{std::move(query), {}, true});
}

void CloudBackend::EndWatch(int number) { _watches.erase(number); }

std::vector<std::pair<int, DocumentSnapshot>> CloudBackend::TakeChanges() {
    const bool hasNew = std::any_of(_watches.begin(), _watches.end(), [](const auto& watch) { return watch.second.IsNew; });
    if (!_data.HasChanged() && !hasNew) return {};
    std::int64_t now = 0;
    std::map<std::string, std::vector<Document>> changed;  // each collection is read once
    std::map<int, std::vector<Document>> first;
    try {
        _data.Look([&] {
            now = _data.LastChange();
            for (const auto& [number, watch] : _watches) {
                const std::string& collection = watch.Query.Collection();
                if (watch.IsNew) first[number] = _data.Find(watch.Query);
                else if (!changed.contains(collection)) changed[collection] = _data.ChangedSince(collection, _lastChange);
            }
        });
    } catch (...) {
        _data.ForgetLastLook();
        throw;
    }
    _lastChange = now;

    std::vector<std::pair<int, DocumentSnapshot>> snapshots;
    for (auto& [number, watch] : _watches) {
        const bool isNew = std::exchange(watch.IsNew, false);
        DocumentSnapshot snapshot = isNew ? watch.Begin(first[number]) : watch.Compare(changed[watch.Query.Collection()]);
        if (isNew || !snapshot.Changes.empty()) snapshots.emplace_back(number, std::move(snapshot));
    }
    return snapshots;
}

DocumentSnapshot CloudBackend::Watching::Begin(const std::vector<Document>& documents) {
    DocumentSnapshot snapshot;
    for (const Document& document : documents) {
        snapshot.Changes.push_back({DocumentChange::Kind::Added, document.Id, document.Data});
        Matching.emplace(document.Id, document.Data);
    }
    return snapshot;
}

DocumentSnapshot CloudBackend::Watching::Compare(const std::vector<Document>& changed) {
    DocumentSnapshot snapshot;
    const auto add = [&](DocumentChange::Kind kind, const std::string& id, const Value& document) {
        snapshot.Changes.push_back({kind, id, document});
    };
    for (const Document& document : changed) {
        const auto known = Matching.find(document.Id);
        if (!document.Data.IsNull() && Query.Matches(document.Data)) {
            if (known == Matching.end()) add(DocumentChange::Kind::Added, document.Id, document.Data);
            else if (known->second != document.Data) add(DocumentChange::Kind::Modified, document.Id, document.Data);
            Matching.insert_or_assign(document.Id, document.Data);
        } else if (known != Matching.end()) {
            add(DocumentChange::Kind::Removed, document.Id, known->second);
            Matching.erase(known);
        }
    }
    if (Query.IsOrdered())
        std::stable_sort(snapshot.Changes.begin(), snapshot.Changes.end(),
            [&](const DocumentChange& a, const DocumentChange& b) { return Query.IsBefore(a.Document, b.Document); });
    return snapshot;
}

// --- content ---

Value CloudBackend::ReadContent(const std::string& name) const {
    Value content;
    for (const std::string& folder : _settings.ContentFolders) {
        content = ReadJsonFile(std::filesystem::path(folder) / "backend" / name);
        if (!content.IsNull()) break;
    }
    const Value own = ReadJsonFile(std::filesystem::path(_settings.Folder) / name);
    for (const auto& [key, value] : own.EntriesOfMap()) content[key] = value;
    return content;
}

}
