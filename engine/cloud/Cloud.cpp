/*
 * Gives the game its users, functions, documents and settings by sending requests through one
 * CloudLine to a backend, either far away or embedded in the program. Answers are wrapped by
 * line->Later and handed out by Deliver in the Replies phase. Ask puts simulated trouble in place
 * of the backend's answer. Install must come first, as it makes the line; the services exist only
 * once CheckDependencies has succeeded. The signed-in user is shared by all services, and his
 * session is kept in a file, so that he is the same after a restart.
 */
#include "engine/cloud/Cloud.h"

#include "engine/Engine.h"
#include "engine/cloud/CloudLine.h"
#include "engine/cloud/CloudWire.h"
#include "engine/cloud/EmbeddedCloud.h"
#include "engine/object/DateTime.h"
#include "engine/object/Guard.h"
#include "engine/object/Loop.h"
#include "engine/object/Time.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <filesystem>

namespace Engine {

Cloud::Trouble Cloud::Simulated;

namespace {

// Empty until CheckDependencies fills all of them together, and again after Uninstall.
struct Services {
    Shared<CloudApp> App;
    Shared<CloudAuthentication> Authentication;
    Shared<CloudFunctions> Functions;
    Shared<DocumentStore> Documents;
    Shared<RemoteConfiguration> Configuration;
};

std::string place;  // as EngineOptions::Cloud
std::unique_ptr<CloudLine> line;
Services services;
Shared<CloudUser> currentUser;

// By the number of the watch. An entry lives until its registration is stopped or the cloud is
// uninstalled.
std::map<int, Callback<void(const DocumentSnapshot&)>> listeners;

// Milliseconds since the beginning of 1970. A tick is 100 nanoseconds, so 50'000'000 ticks make
// 5'000, and ServerAhead is added in milliseconds.
std::int64_t ServerNow() {
    static const std::int64_t epoch = DateTime::FromUnixMilliseconds(0).Ticks();
    return (Clock::Current().UtcTicks() - epoch) / 10'000 + Cloud::Simulated.ServerAhead;
}

// Who was signed in last, town by town: a guest is the same again when he comes back.
constexpr const char* SessionFile = "session.json";

using Answer = CloudService::Answer;

// What a test wants to go wrong comes in place of an answer.
std::optional<CloudResult<Value>> SimulatedEnd() {
    auto& trouble = Cloud::Simulated;
    if (trouble.IsUnreachable || trouble.TransientFaults > 0) {
        // Each request uses up one: with 2 set, two requests fail and the third gets through.
        // While the backend is unreachable none are used up.
        if (!trouble.IsUnreachable) --trouble.TransientFaults;
        return CloudFault::OfConnection(CloudFault::Connection::NameNotResolved);
    }
    if (trouble.FailsHard) return CloudFault{"Engine.Cloud.InternalError", "The server failed.", {}, {}, false};
    if (trouble.IsCancelled) return CloudResult<Value>{CloudResult<Value>::State::Cancelled, {}, {}};
    return std::nullopt;
}

// Simulated trouble wins over a simulated answer, and the backend is asked only when there is
// neither. Made-up answers also go through the line, so callers meet them in the same way as real
// ones.
void Ask(CloudService::Request request, Answer answer, std::optional<Value> simulated = {}) {
    auto answersLater = line->Later(std::move(answer));
    if (auto end = SimulatedEnd()) answersLater(std::move(*end));
    else if (simulated) answersLater(std::move(*simulated));
    else line->Service().Call(std::move(request), std::move(answersLater));
}

// Runs in a later frame, as if it had been asked for.
void Later(std::function<void()> run) {
    line->Later([run = std::move(run)](const CloudResult<Value>&) { run(); })({});
}

// The same result with another value, or with none when there was none.
template <class T>
CloudResult<T> ResultWith(const CloudResult<Value>& result, T value) {
    // Each CloudResult<T> has a State enum of its own with the same values, hence the cast.
    return {static_cast<typename CloudResult<T>::State>(result.Ended), std::move(value), result.Fault};
}

bool IsFarAway() { return CloudAddress::IsOne(place); }

// The key of a session in the file. A folder is written out in full, so that the same relative
// path from two working directories doesn't mix up their users.
std::string Town() { return place.empty() ? "own" : IsFarAway() ? place : std::filesystem::absolute(place).string(); }

// A map from town to session. A file with "token" at the top holds a single session, which is
// taken as that of the present town. A file that can't be read counts as empty.
Value KeptSessions() {
    if (!Files::Exists(SessionFile)) return Value::EmptyMap();
    try {
        const Value kept = Value::FromJson(Files::ReadAll(SessionFile));
        if (kept.IsMap()) return kept.Find("token") ? Value::MapOf({{Town(), kept}}) : kept;  // once there was only one
    } catch (const Error&) {
        // Nobody is signed in, then.
    }
    return Value::EmptyMap();
}

// A session is a map: "uid", "token" and "email".
void KeepSession(const Value& session) {
    Guard(
        [&] {
            // Reads the whole file and changes one entry, so the sessions of other towns stay. A
            // null session removes the entry.
            Value kept = KeptSessions();
            if (session.IsNull()) kept.Remove(Town());
            else kept[Town()] = session;
            Files::WriteSafely(SessionFile, kept.ToJson());
        },
        [] { return "keeping who is signed in"; });
}

Value KeptSession() {
    const Value sessions = KeptSessions();
    const Value* kept = sessions.Find(Town());
    return kept ? *kept : Value();
}

std::unique_ptr<CloudService> OpenService(CloudService::Watcher watcher) {
    if (IsFarAway()) return std::make_unique<CloudWire>(CloudAddress::Parse(place), std::move(watcher));
    const EngineOptions& options = Options();
    CloudBackend::Settings settings{place.empty() ? Files::FullPath("cloud") : place, options.ContentFolders, &ServerNow};
    settings.IsAmongStrangers = !place.empty();
    // A folder given by name gets no clock from here when there is a screen; without a screen it
    // keeps ServerNow, which tests can shift.
    if (settings.IsAmongStrangers && options.Screen != Display::None) settings.Now = nullptr;  // tests make their own time
    return std::make_unique<EmbeddedCloud>(
        settings, options.Screen == Display::Window, std::move(watcher), [] { return !Cloud::IsReachable(); });
}

void OnSnapshot(int watch, const DocumentSnapshot& snapshot) {
    const auto found = listeners.find(watch);
    // A snapshot may still be on its way when its watch is stopped.
    if (found == listeners.end()) return;
    // A copy, because the listener may stop its own watch, which erases the entry while it runs.
    const auto changed = found->second;
    changed(snapshot);
}

}

// --- users ---

// The engine's own access to users and their sign-in.
struct CloudSessions {
    // Replaces everything the session tells about the user and saves it. Without an email there
    // are no providers.
    static void Apply(CloudUser& user, const Value& session) {
        user._id = TextOf(session, "uid");
        user._token = TextOf(session, "token");
        user._providers.clear();
        if (const std::string email = TextOf(session, "email"); !email.empty()) user._providers.push_back({"password", email});
        KeepSession(session);
    }
    static Shared<CloudUser> NewUser(const Value& session) {
        auto user = MakeShared<CloudUser>();
        Apply(*user, session);
        return user;
    }
    static void Change(Shared<CloudUser> user) {
        currentUser = std::move(user);
        const auto authentication = services.Authentication;
        // Listeners still waiting for their first call are told by the Invoke below; left in the
        // list, they would hear of it twice.
        authentication->_newListeners.clear();
        Guard([&] { authentication->_stateChanged.Invoke(); }, [] { return "who is signed in"; });
        Guard([&] { authentication->TokenChanged.Invoke(); }, [] { return "a new token"; });
    }
    static std::string TokenOfCurrent() { return currentUser ? currentUser->_token : ""; }

    // What is answered with a session. A refusal is a fault here.
    static void Ask(CloudService::Request request, Answer answer) {
        Engine::Ask(std::move(request), [answer = std::move(answer)](const CloudResult<Value>& result) {
            // The backend can answer properly and still refuse; then there is no "uid". Made into
            // a fault here, so that callers need only ask IsDone.
            const bool isRefused = result.IsDone() && !result.Value.Find("uid");
            answer(isRefused ? CloudFault{"Engine.Cloud.AuthenticationError", TextOf(result.Value, "message"), {}, {}, false} : result);
        });
    }
    // A newcomer who has begun to play without the town is known to it as soon as that can be.
    static void SignInOnceThereIsATown() {
        const auto begin = [](const CloudResult<Value>& result) {
            // Somebody may have signed in by the time the answer comes, and he must not be
            // replaced by a guest.
            if (!currentUser && services.Authentication && result.Value.Find("uid")) Change(NewUser(result.Value));
        };
        line->Service().Call({"", "signInAnonymously", {}, true}, line->Later(begin));
    }
    static void SignIn(CloudService::Request request, std::function<void(const CloudResult<Shared<CloudUser>>&)> answer) {
        Ask(std::move(request), [answer = std::move(answer)](const CloudResult<Value>& result) {
            // Comes before the answer, so that CurrentUser() is already the new one there and the
            // listeners have been told.
            if (result.IsDone()) Change(NewUser(result.Value));
            answer(ResultWith(result, result.IsDone() ? currentUser : nullptr));
        });
    }
};

void CloudUser::GetToken(bool isForced, Callback<void(const CloudResult<std::string>&)> answer) {
    CloudSessions::Ask({_token, isForced ? "renewSession" : "restoreSession", {}},
        [user = SharedFromThis(this), answer](const CloudResult<Value>& result) {
            if (!result.IsDone()) return answer(ResultWith(result, std::string()));
            const std::string token = TextOf(result.Value, "token");
            if (TextOf(result.Value, "uid").empty()) {
                user->_isValid = false;
                return answer(CloudFault{"Engine.Cloud.AuthenticationError", "The user is not known any more.", {}, {}, false});
            }
            const bool isNew = user->_token != token;
            // The new token is saved before the caller gets it, and TokenChanged follows after the
            // answer.
            if (isNew) CloudSessions::Apply(*user, result.Value);
            answer(token);
            if (isNew && services.Authentication) services.Authentication->TokenChanged.Invoke();
        });
}

void CloudUser::Link(const std::string& email, const std::string& password, Callback<void(const CloudResult<Shared<CloudUser>>&)> answer) {
    CloudSessions::Ask({_token, "linkAccount", Value::MapOf({{"email", email}, {"password", password}})},
        [user = SharedFromThis(this), answer](const CloudResult<Value>& result) {
            // The same object goes on with the new session, so whoever holds the user sees the
            // email as well. State listeners aren't called, as nobody else is signed in.
            if (result.IsDone()) CloudSessions::Apply(*user, result.Value);
            answer(ResultWith(result, result.IsDone() ? user : nullptr));
        });
}

Shared<CloudUser> CloudAuthentication::CurrentUser() const { return currentUser; }

// A new listener hears once of the present state, in a later frame, even if nothing changes.
void CloudAuthentication::AddStateListener(Handler<> listener) {
    _stateChanged.Add(listener);
    _newListeners.push_back(std::move(listener));
    Later([self = SharedFromThis(this)] {
        // The list is emptied before the calls, so that a listener added by one of them waits for
        // its own turn. One that was removed or has died in the meantime is passed over.
        for (const auto& waiting : std::exchange(self->_newListeners, {}))
            if (self->_stateChanged.Contains(waiting) && waiting.Lives()) Guard([&] { waiting(); }, [] { return "who is signed in"; });
    });
}

void CloudAuthentication::RemoveStateListener(const Handler<>& listener) { _stateChanged.Remove(listener); }

void CloudAuthentication::SignInAnonymously(UserAnswer answer) {
    // A guest who is still valid stays the same one, and the backend isn't asked.
    if (currentUser && currentUser->IsValid() && currentUser->IsAnonymous()) {
        Later([answer, user = currentUser] { answer(user); });
        return;
    }
    CloudSessions::SignIn({"", "signInAnonymously", {}}, [answer = std::move(answer)](const CloudResult<Shared<CloudUser>>& result) {
        // When the connection failed, and not because a test wanted it, the sign-in is asked for
        // once more in the background; the caller still gets the fault now.
        if (!currentUser && result.Fault && result.Fault->IsOfConnection() && Cloud::IsReachable()) CloudSessions::SignInOnceThereIsATown();
        answer(result);
    });
}

void CloudAuthentication::SignIn(const std::string& email, const std::string& password, UserAnswer answer) {
    CloudSessions::SignIn({"", "signIn", Value::MapOf({{"email", email}, {"password", password}})}, std::move(answer));
}

void CloudAuthentication::SignOut() {
    // The user is gone at once, but listeners hear of it later. If somebody has signed in by then,
    // Change has told them already and nothing more is sent.
    currentUser = nullptr;
    KeepSession({});
    Later([] {
        if (!currentUser) CloudSessions::Change(nullptr);
    });
}

void CloudAuthentication::SendPasswordReset(const std::string&, Callback<void(const CloudResult<bool>&)> answer) {
    // There is nobody here who could send mail, and the player must not wait for one.
    Later([answer] { answer(CloudFault{"Engine.Cloud.AuthenticationError", "Mail can't be sent.", {}, {}, false}); });
}

// --- functions and documents ---

void CloudFunctions::Call(const std::string& function, Value payload, Callback<void(const CloudResult<Value>&)> answer) {
    std::optional<Value> simulated;
    // A simulated reply goes before a refusal. It sees the payload here, before that is moved into
    // the request.
    if (const auto& reply = Cloud::Simulated.Answer) simulated = reply(function, payload);
    else if (const auto& refusal = Cloud::Simulated.Refusal; !refusal.empty())
        simulated = Value::MapOf({{"success", false}, {"message", refusal}});
    Ask(
        {CloudSessions::TokenOfCurrent(), function, std::move(payload)}, [answer](const CloudResult<Value>& result) { answer(result); },
        std::move(simulated));
}

QueryRegistration DocumentStore::Listen(CloudQuery query, Callback<void(const DocumentSnapshot&)> changed) {
    static int lastNumber = 0;
    QueryRegistration registration;
    registration._number = ++lastNumber;
    registration._isRunning = std::make_shared<bool>(true);
    // Stored before the watch begins, so that its first snapshot finds a listener. Numbers only go
    // up, so a late snapshot of an ended watch can't reach a newer listener.
    listeners[registration._number] = std::move(changed);
    line->Service().Watch(registration._number, CloudSessions::TokenOfCurrent(), std::move(query));
    return registration;
}

void QueryRegistration::Stop() {
    if (_isRunning) *_isRunning = false;
    // Stopping twice does nothing the second time, as the entry is gone. After Uninstall there is
    // neither an entry nor a line.
    if (listeners.erase(_number) && line) line->Service().EndWatch(_number);
}

// --- remote configuration ---

void RemoteConfiguration::SetDefaults(std::map<std::string, Value> defaults) { _defaults = std::move(defaults); }
void RemoteConfiguration::SetSettings(std::int64_t, std::int64_t fetchInterval) { _interval = fetchInterval; }

bool RemoteConfiguration::ActivateFetched() {
    // An empty fetch never replaces the active settings, and fetching the same values again gives
    // false.
    const bool isNew = !_fetched.empty() && _fetched != _active;
    if (isNew) _active = _fetched;
    return isNew;
}

Task<bool> RemoteConfiguration::Activate() {
    const TaskSource<bool> task;
    Later([task, self = SharedFromThis(this)] { task.SetResult(self->ActivateFetched()); });
    return task.GetTask();
}

Task<bool> RemoteConfiguration::FetchAndActivate() {
    const auto now = static_cast<std::int64_t>(Time::RealSinceStart() * 1000);
    // In milliseconds: with an interval of 60'000 and a fetch at 5'000, a call at 30'000 only
    // activates what is there. A negative _lastFetch always lets the fetch through.
    if (_lastFetch >= 0 && now - _lastFetch < _interval) return Activate();
    const TaskSource<bool> task;
    Ask({"", "getConfiguration", {}}, [task, now, self = SharedFromThis(this)](const CloudResult<Value>& result) {
        if (result.IsCancelled()) return task.Cancel();
        if (!result.IsDone())
            return task.SetError(std::make_exception_ptr(Error(result.Fault ? result.Fault->Message : "the settings can't be fetched")));
        // Set only on success, and to the time of asking, so a failed fetch may be tried again at
        // once.
        self->_lastFetch = now;
        self->_fetched.clear();
        for (const auto& [key, value] : result.Value.EntriesOfMap()) self->_fetched[key] = value;
        task.SetResult(self->ActivateFetched());
    });
    return task.GetTask();
}

// Active values hide defaults of the same key. The pointer leads into these maps and is good only
// until they change.
const Value* RemoteConfiguration::Find(const std::string& key) const {
    for (const auto* values : {&_active, &_defaults})
        if (const auto found = values->find(key); found != values->end()) return &found->second;
    return nullptr;
}
bool RemoteConfiguration::GetBool(const std::string& key) const {
    const Value* value = Find(key);
    return value && value->Bool() && *value->Bool();
}
double RemoteConfiguration::GetDouble(const std::string& key) const {
    const Value* value = Find(key);
    return value ? value->Number() : 0;
}
// Texts come as they are, other values as JSON, and null or unknown keys as an empty text.
std::string RemoteConfiguration::GetText(const std::string& key) const {
    const Value* value = Find(key);
    return !value || value->IsNull() ? "" : value->Text() ? *value->Text() : value->ToJson();
}

// --- start ---

void Cloud::CheckDependencies(Callback<void(bool)> answer) {
    const bool isAvailable = Simulated.HasDependencies;
    const Value kept = KeptSession();
    const auto begin = [kept, isAvailable, answer](const CloudResult<Value>& result) {
        // Without the backend its last word counts: whoever comes while it is away, or has no time, is the same when it is back.
        const bool isAway = IsFarAway() ? !result.Value.Find("uid") : result.Fault && result.Fault->IsOfConnection();
        // Any other fault than a lost connection ends the start, and no services are made.
        if (!result.IsDone() && !isAway) {
            Errors::Report(Error(result.Fault ? result.Fault->Message : "it doesn't answer"), "the start of the backend");
            return answer(false);
        }
        const Value& session = isAway ? kept : result.Value;
        // Made only once: a later call answers again but leaves the services and the user alone.
        if (isAvailable && !services.App) {
            services = {MakeShared<CloudApp>(), MakeShared<CloudAuthentication>(), MakeShared<CloudFunctions>(),
                MakeShared<DocumentStore>(), MakeShared<RemoteConfiguration>()};
            // Set directly and not by Change, as the authentication was made just now and has no
            // listeners yet.
            if (!TextOf(session, "uid").empty()) currentUser = CloudSessions::NewUser(session);
        }
        answer(isAvailable);
    };
    // The kept token asks for the same user again. When a test makes the backend unreachable,
    // `begin` gets a connection fault instead and goes on with the kept session.
    if (IsReachable()) line->Service().Call({TextOf(kept, "token"), "restoreSession", {}}, line->Later(begin));
    else line->Later(begin)(CloudFault::OfConnection(CloudFault::Connection::NotMade));
}

Shared<CloudApp> Cloud::App() { return services.App; }
Shared<CloudAuthentication> Cloud::Authentication() { return services.Authentication; }
Shared<CloudFunctions> Cloud::Functions() { return services.Functions; }
Shared<DocumentStore> Cloud::Documents() { return services.Documents; }
Shared<RemoteConfiguration> Cloud::Configuration() { return services.Configuration; }

bool Cloud::IsReachable() { return !Simulated.IsUnreachable; }

void Cloud::Install() {
    Simulated = {};
    GoTo(Options().Cloud);
    // Looks up `line` in each frame, so GoTo may replace it without a new step.
    Loop::AddStep(Phase::Replies, [] { line->Deliver(); });
}

void Cloud::GoTo(const std::string& town) {
    // Must be set before the line is made, since OpenService chooses the backend by it.
    place = town;
    line = std::make_unique<CloudLine>(&OpenService, &OnSnapshot);
}

void Cloud::Uninstall() {
    line = nullptr;
    listeners.clear();
    services = {};
    currentUser = nullptr;
}

}
