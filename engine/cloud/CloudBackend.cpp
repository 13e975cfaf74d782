/*
 * Answers games out of one database: accounts and their sessions, functions registered by name,
 * and live queries. The registrations are shared by the whole process, and indexes must be added
 * before a backend is constructed, as the constructor hands them to its database. Call runs a
 * registered function inside one Change, together with the look at the account, and turns a
 * Refusal into an answer. A watched query waits in _newWatches until TakeChanges finds its first
 * documents; from then on it is compared with what changed since _lastChange.
 */
#include "engine/cloud/CloudBackend.h"

#include "engine/cloud/FileDatabase.h"
#include "engine/object/Guard.h"
#include "engine/object/Guid.h"
#include "engine/store/Encryption.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <unordered_map>

namespace Engine {

namespace {

struct Entry {
    CloudBackend::Function Function;
    CloudBackend::Access Access;
    std::size_t LongestRequest;
};
std::unordered_map<std::string, Entry>& Functions() {
    // Made at the first use and never destroyed, so static objects of other files may register
    // functions while the program starts, in whatever order they are constructed.
    static auto& functions = *new std::unordered_map<std::string, Entry>();
    return functions;
}

// Functions that Call runs without KeepWithinRoom, so that they can still write when the town is
// full.
std::set<std::string>& Urgent() {
    static auto& urgent = *new std::set<std::string>();
    return urgent;
}

std::vector<DocumentIndex>& Indexes() {
    static auto& indexes = *new std::vector<DocumentIndex>();
    return indexes;
}

// A kind of query that games may watch: over Collection, with one wanted text at Path. Unless it
// is Everybodys, that text must be the caller's own id.
struct WatchableDocuments {
    std::string Collection, Path, Time;
    CloudBackend::Whose Whose;
};
std::vector<WatchableDocuments>& Watchable() {
    static auto& watchable = *new std::vector<WatchableDocuments>();
    return watchable;
}

// Call runs it before each registered function, inside the same Change. Null means that there is
// none.
void (*preparation)(const CloudBackend::Request&) = nullptr;

template <class Time>
std::int64_t Milliseconds(Time time) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

// What it gives to a file that is written now. Players set their clocks ahead; nobody else's season may end by that.
std::int64_t TimeOf(const std::filesystem::path& folder) {
    const auto path = folder / "clock";
    std::ofstream file(path, std::ios::in | std::ios::out);  // in its place, which is always there
    // The first open doesn't create a file, so it fails in a new folder; opening for output alone
    // creates it.
    if (!file) file.open(path);
    // The byte must have left the buffer before the time is read, else the file could still show
    // the time of an earlier write.
    if (!(file << '.').flush()) throw DatabaseError("the time of the folder can't be told");
    file.close();
    return Milliseconds(std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path)));
}

// The database file can't be created in a folder that is missing, so the settings pass through
// here before OpenData sees them.
CloudBackend::Settings Prepared(CloudBackend::Settings settings) {
    if (!settings.Folder.empty()) std::filesystem::create_directories(settings.Folder);
    return settings;
}

std::unique_ptr<CloudDatabase> OpenData(const CloudBackend::Settings& settings) {
    if (settings.OpenData) return settings.OpenData();
    return std::make_unique<FileDatabase>((std::filesystem::path(settings.Folder) / "backend.sqlite").string(),
        settings.IsAmongStrangers ? FileDatabase::Journal::Safe : FileDatabase::Journal::Quick);
}

// Null for a missing file as well as for one that can't be parsed; only the second is reported.
// Callers go on as if the file weren't there.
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

// OpenData reads _settings, so the class must declare _settings before _data: members are
// initialized in the order of their declaration, not of this list.
CloudBackend::CloudBackend(Settings settings) : _settings(Prepared(std::move(settings))), _data(OpenData(_settings)) {
    for (const DocumentIndex& index : Indexes()) _data->AddIndex(index);
}

static std::uintmax_t FreeOnDisk(const std::string& folder) {
    std::error_code error;
    const auto disk = std::filesystem::space(folder, error);
    // A disk that can't be asked counts as having plenty, so an error doesn't make the town look
    // full. It is half of the largest number because HasRoom adds the room inside the database,
    // and the sum must not wrap around to a small one.
    return error ? UINTMAX_MAX / 2 : disk.available;
}

bool CloudBackend::HasRoom() const {
    // Neither without a limit nor with a database that the settings bring along is there anything
    // to measure.
    if (_settings.LeastRoom == 0 || _settings.OpenData) return true;
    const std::uintmax_t onDisk = _settings.FreeOnDisk ? _settings.FreeOnDisk() : FreeOnDisk(_settings.Folder);
    // Room inside the database counts like room on the disk: with 60 MB on the disk, 50 MB inside
    // and a limit of 100 MB there is room still.
    return onDisk + _data->FreeInside() >= _settings.LeastRoom;
}

void CloudBackend::KeepWithinRoom(const std::function<void()>& action) {
    const std::int64_t before = _data->Growth();
    action();
    // The action has written by now, so it has to run inside a Change, which this exception then
    // leaves. An action that didn't make the database grow passes even in a full town, so deleting
    // stays possible.
    if (_data->Growth() > before && !HasRoom()) throw Refusal("The town is full.");
}

std::int64_t CloudBackend::Now() const {
    // With a folder, and no clock in the settings, each call writes to the folder's clock file;
    // ask once and pass the time on.
    if (_settings.Now) return _settings.Now();
    return _settings.Folder.empty() ? Milliseconds(std::chrono::system_clock::now()) : TimeOf(_settings.Folder);
}

// --- accounts ---

// "Accounts" are found by user, "Addresses" lead from an e-mail address to its user, "Sessions" from a token.
CloudBackend::Session CloudBackend::Open(const std::string& userId, const std::string& email) {
    // Writes a session, so it is called inside a Change. The database keeps only the user's id
    // with the token; the e-mail address just goes into the result.
    const std::string token = Guid::New().ToText();
    _data->Set("Sessions", token, Value::MapOf({{"uid", userId}}));
    return {userId, token, email};
}

// Null when the token leads to nobody.
Value CloudBackend::Account(const std::string& token) {
    constexpr std::size_t LongestToken = 100;
    // The token comes from outside. An empty or overlong one isn't even looked for.
    const std::string id = token.empty() || token.size() > LongestToken ? "" : TextOf(_data->Get("Sessions", token), "uid");
    Value account = id.empty() ? Value() : _data->Get("Accounts", id);
    if (!account.IsNull()) account["uid"] = id;
    return account;
}

CloudBackend::Session CloudBackend::SignInAnonymously() {
    Session session;
    _data->Change([&] {
        KeepWithinRoom([&] {
            const std::string id = Guid::New().ToText();
            // The empty address is what makes it a guest, and Call tells newcomers by createdAt.
            // Link changes the address alone, so a guest who links doesn't become a newcomer
            // again.
            _data->Set("Accounts", id, Value::MapOf({{"uid", id}, {"email", ""}, {"createdAt", Now()}}));
            session = Open(id, "");
        });
    });
    return session;
}

std::string CloudBackend::NameOfAddress(std::string email) {
    std::ranges::transform(email, email.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return email;
}

CloudBackend::Session CloudBackend::SignIn(const std::string& email, const std::string& password) {
    const Value address = _data->Get("Addresses", NameOfAddress(email));
    // An unknown address and a wrong password get the same words, so the message doesn't tell
    // which addresses have an account.
    if (address.IsNull() || !IsPassword(password, TextOf(address, "password")))
        throw Refusal("The e-mail address or the password is wrong.");
    Session session;
    // The session shows the address as it was typed now; Renew and Restore return the spelling
    // that Link stored.
    _data->Change([&] { session = Open(TextOf(address, "uid"), email); });
    return session;
}

// The guest who may have this address from now on.
Value CloudBackend::AccountToLink(const std::string& token, const std::string& email) {
    Value account = Account(token);
    if (account.IsNull()) throw Refusal("Nobody is signed in.");
    if (!TextOf(account, "email").empty()) throw Refusal("The account has an e-mail address already.");
    if (!_data->Get("Addresses", NameOfAddress(email)).IsNull()) throw Refusal("The e-mail address is in use by another account.");
    return account;
}

CloudBackend::Session CloudBackend::Link(const std::string& token, const std::string& email, const std::string& password) {
    constexpr std::size_t LongestAddress = 254;
    if (email.empty() || email.size() > LongestAddress) throw Refusal("The e-mail address can't be read.");
    if (password.size() < 6) throw Refusal("The password is too short.");
    AccountToLink(token, email);
    const std::string hash = HashPassword(password);  // slow: not for anybody, and not while others wait
    Session session;
    _data->Change([&] {
        Value account = AccountToLink(token, email);  // meanwhile somebody else may have taken it
        const std::string id = TextOf(account, "uid");
        account["email"] = email;
        KeepWithinRoom([&] {
            // Both entries belong in one Change: SignIn finds the user through the address, while
            // AccountToLink looks at the account to see whether it is still a guest's.
            _data->Set("Accounts", id, account);
            _data->Set("Addresses", NameOfAddress(email), Value::MapOf({{"uid", id}, {"password", hash}}));
        });
        session = {id, token, email};
    });
    return session;
}

CloudBackend::Session CloudBackend::Renew(const std::string& token) {
    Session session;
    // One session goes for each that comes, and KeepWithinRoom is left out, so tokens can be
    // renewed in a full town too. The old token leads to nobody afterwards.
    _data->Change([&] {
        const Value account = Account(token);
        if (account.IsNull()) throw Refusal("Nobody is signed in.");
        _data->Delete("Sessions", token);
        _data->ForgetDeletions(2);  // else a town without room could be filled by this alone
        session = Open(TextOf(account, "uid"), TextOf(account, "email"));
    });
    return session;
}

CloudBackend::Session CloudBackend::Restore(const std::string& token) {
    const Value account = Account(token);
    // An unknown token isn't refused here but gives a default Session. This only reads, so it
    // needs no Change.
    return account.IsNull() ? Session() : Session{TextOf(account, "uid"), token, TextOf(account, "email")};
}

using AccountFunction = CloudBackend::Session (*)(CloudBackend&, const std::string& token, const Value& payload);
// Call looks here first, so these names win over registered functions. Those that write open a
// Change of their own and are therefore run outside the one in Call.
static const std::map<std::string_view, AccountFunction> accountFunctions{
    {"signInAnonymously", [](CloudBackend& backend, const std::string&, const Value&) { return backend.SignInAnonymously(); }},
    {"signIn",
        [](CloudBackend& backend, const std::string&, const Value& payload) {
            return backend.SignIn(TextOf(payload, "email"), TextOf(payload, "password"));
        }},
    {"linkAccount",
        [](CloudBackend& backend, const std::string& token, const Value& payload) {
            return backend.Link(token, TextOf(payload, "email"), TextOf(payload, "password"));
        }},
    {"renewSession", [](CloudBackend& backend, const std::string& token, const Value&) { return backend.Renew(token); }},
    {"restoreSession", [](CloudBackend& backend, const std::string& token, const Value&) { return backend.Restore(token); }}};

// These two hash or check a password, which is slow. Another account function that does so has to
// be named here as well.
bool CloudBackend::ChecksPassword(const std::string& function) { return function == "signIn" || function == "linkAccount"; }

// --- functions ---

const std::string& CloudBackend::Request::Text(std::string_view key, std::size_t mostBytes) const {
    const Value* value = Payload.Find(key);
    if (!value || !value->Text()) throw Refusal("The request lacks \"" + std::string(key) + "\".");
    if (value->Text()->size() > mostBytes) throw Refusal("\"" + std::string(key) + "\" is too large.");
    // The reference points into the payload and is valid only as long as that is.
    return *value->Text();
}

bool CloudBackend::Request::IsAllowedToAddress(const std::string& deed, double perMinute, const std::string& toWhom) const {
    // A call without a network address isn't limited.
    if (Address.empty()) return true;
    // The answer is remembered for this call, so asking again about the same deed and person takes
    // nothing more from the allowance.
    const auto [answer, isNew] = Backend._allowedInCall.try_emplace(deed + " " + toWhom);
    const Allowance::Clock::time_point now{std::chrono::milliseconds(Now)};
    // The first request for a deed sets its rate; another perMinute later has no effect on the
    // allowance that exists. Each pair of address and person is counted by itself.
    if (isNew) answer->second = Backend._allowances.try_emplace(deed, perMinute).first->second.Take(Address + " " + toWhom, 1, now);
    return answer->second;
}

void CloudBackend::AddFunction(const std::string& name, Function function, Access access, std::size_t longestRequest) {
    Functions()[name] = {function, access, longestRequest};
}

std::size_t CloudBackend::LongestRequest(const std::string& function) {
    if (accountFunctions.contains(function)) return 1000;
    const auto found = Functions().find(function);
    // An unknown name gets the general limit; it is Call that rejects it.
    return found == Functions().end() ? LongRequest : found->second.LongestRequest;
}

void CloudBackend::AddIndex(DocumentIndex index) { Indexes().push_back(std::move(index)); }

void CloudBackend::AddUrgent(const std::string& function) { Urgent().insert(function); }

void CloudBackend::SetPreparation(void (*prepare)(const Request&)) { preparation = prepare; }

Value CloudBackend::Call(const std::string& token, const std::string& name, const Value& payload, const std::string& address) {
    // Comes before any look at the token, so a game can read its configuration without being
    // signed in.
    if (name == "getConfiguration") return ReadContent("remote-config.json");
    const auto account = accountFunctions.find(name);
    const auto found = Functions().find(name);
    // An unknown name isn't a refusal: the exception leaves Call.
    if (account == accountFunctions.end() && found == Functions().end())
        throw ArgumentError("the backend has no function \"" + name + "\"");
    try {
        if (account != accountFunctions.end()) {
            const Session session = account->second(*this, token, payload);
            // Account functions answer without "success" when they succeed; only a refusal carries
            // it, as false.
            return Value::MapOf({{"uid", session.UserId}, {"token", session.Token}, {"email", session.Email}});
        }
        Value reply;
        _allowedInCall.clear();
        _data->Change([&] {
            const Value account = Account(token);
            if (account.IsNull() && found->second.Access == Access::SignedIn) throw Refusal("Nobody is signed in.");
            const std::string caller = account.IsNull() ? "" : TextOf(account, "uid");
            constexpr std::int64_t Day = 86'400'000;
            // Taken once, so that the age of the account and the function itself go by the same
            // moment.
            const std::int64_t now = Now();
            const Value* createdAt = account.Find("createdAt");
            const bool isGuest = account.IsNull() || TextOf(account, "email").empty();
            // Who has no readable createdAt counts as a newcomer too. An account made at 1,000 ms
            // stops being one at 86,401,000 ms.
            const bool isNewcomer = !createdAt || !createdAt->Integer() || now - *createdAt->Integer() < Day;
            const Request request{*this, *_data, caller, isGuest, isNewcomer, payload, now, address};
            // Can refuse the call by throwing a Refusal. What it writes comes before
            // KeepWithinRoom begins to measure, so it isn't counted as growth of the function.
            if (preparation) preparation(request);
            const auto answer = [&] { reply = found->second.Function(request); };
            if (Urgent().contains(name)) answer();
            else KeepWithinRoom(answer);
        });
        // A function may set false itself. It then returns normally, so unlike a Refusal this
        // doesn't leave the Change by an exception.
        if (!reply.Find("success")) reply["success"] = true;
        return reply;
    } catch (const Refusal& refusal) {
        return Value::MapOf({{"success", false}, {"message", refusal.what()}});
    }
}

// --- live queries ---

void CloudBackend::AddQuery(const std::string& collection, const std::string& path, const std::string& time, Whose whose) {
    Watchable().push_back({collection, path, time, whose});
}

void CloudBackend::Watch(int number, const std::string& token, CloudQuery query) {
    const std::string caller = TextOf(Account(token), "uid");
    const auto wanted = query.WantedTexts();
    // The query must want exactly one text. If players may watch only their own gifts by "to", the
    // user u1 may ask for "to" = u1, but not for u2, and not without "to".
    const bool isAllowed =
        !caller.empty() && wanted.size() == 1 && std::ranges::any_of(Watchable(), [&](const WatchableDocuments& documents) {
            return documents.Collection == query.Collection() && documents.Path == wanted[0].first &&
                query.IsOtherwiseAbout(documents.Time) && (documents.Whose == Whose::Everybodys || wanted[0].second == caller);
        });
    // No name that anything has. Not each database can look for it.
    constexpr std::size_t LongestText = 100;
    if (isAllowed && (wanted[0].second.size() > LongestText || wanted[0].second.find('\0') != std::string::npos))
        throw Refusal("There is nothing to watch.");
    if (!isAllowed) throw Refusal(caller.empty() ? "Nobody is signed in." : "These documents are not for you.");
    query.FixTimes(Now());
    // Nothing is read yet: the first documents come with the next TakeChanges. A number that is
    // used again before that replaces the query that waits.
    _newWatches.insert_or_assign(number, std::move(query));
}

void CloudBackend::EndWatch(int number) {
    // The query may still wait or run already, so it is removed from both places.
    _newWatches.erase(number);
    _watches.End(number);
}

// What can't be looked for would keep all others waiting. While the database itself is away nobody is to blame.
void CloudBackend::EndFailingWatches() {
    const auto canLook = [this](const auto& read) {
        try {
            _data->Look(read);
            return true;
        } catch (const std::exception&) {
            return false;
        }
    };
    const auto isThere = [&] { return canLook([&] { _data->LastChange(); }); };
    // A query is dropped only if it fails while the database answers both before and after it. If
    // the database goes away in between, the second check fails and the query stays for another
    // try.
    std::erase_if(_newWatches, [&](const auto& watch) { return isThere() && !canLook([&] { _data->Find(watch.second); }) && isThere(); });
}

std::vector<WatchedChanges> CloudBackend::TakeChanges() {
    // A new query needs its first documents even when nothing has changed.
    if (!_data->HasChanged() && _newWatches.empty()) return {};
    std::int64_t now = 0;
    std::map<std::string, std::vector<Document>> changed;
    std::map<int, std::vector<Document>> first;
    try {
        _data->Look([&] {
            // The number of the last change and all documents belong in one Look. A change that
            // came between separate reads would be newer than this number and be taken again the
            // next time.
            now = _data->LastChange();
            for (const std::string& collection : _watches.Collections()) changed[collection] = _data->ChangedSince(collection, _lastChange);
            for (const auto& [number, query] : _newWatches) first[number] = _data->Find(query);
        });
    } catch (...) {
        _data->ForgetLastLook();
        EndFailingWatches();
        throw;
    }
    // Moves on only after the whole look succeeded; after a failure the same changes are read
    // again.
    _lastChange = now;

    std::vector<WatchedChanges> changes;
    // Running queries are compared before the new ones begin, whose first documents come from the
    // same look and contain these changes already.
    for (const auto& [collection, documents] : changed)
        for (auto& seen : _watches.Compare(collection, documents)) changes.push_back(std::move(seen));
    // The exchange empties _newWatches, so each query begins once.
    for (auto& [number, query] : std::exchange(_newWatches, {})) changes.push_back(_watches.Begin(number, std::move(query), first[number]));
    return changes;
}

// --- content ---

Value CloudBackend::ReadContent(const std::string& name) const {
    // The first folder with a readable file wins, and later ones aren't mixed in. Then the town's
    // own file replaces single keys: {"a": 1, "b": 2} with an own {"b": 5} gives {"a": 1, "b": 5}.
    // The files are read anew each time, so edits count from the next call on.
    Value content;
    for (const std::string& folder : _settings.ContentFolders) {
        content = ReadJsonFile(std::filesystem::path(folder) / "backend" / name);
        if (!content.IsNull()) break;
    }
    const Value own = _settings.Folder.empty() ? Value() : ReadJsonFile(std::filesystem::path(_settings.Folder) / name);
    for (const auto& [key, value] : own.EntriesOfMap()) content[key] = value;
    return content;
}

}
