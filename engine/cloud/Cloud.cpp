#include "engine/cloud/Cloud.h"

#include "engine/Engine.h"
#include "engine/cloud/CloudBackend.h"
#include "engine/cloud/CloudLine.h"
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

struct Services {
    Shared<CloudApp> App;
    Shared<CloudAuthentication> Authentication;
    Shared<CloudFunctions> Functions;
    Shared<DocumentStore> Documents;
    Shared<RemoteConfiguration> Configuration;
};

std::unique_ptr<CloudLine> line;
Services services;
Shared<CloudUser> currentUser;

std::map<int, Callback<void(const DocumentSnapshot&)>> listeners;

std::int64_t ServerNow() {
    static const std::int64_t epoch = DateTime::FromUnixMilliseconds(0).Ticks();
    return (Clock::Current().UtcTicks() - epoch) / 10'000 + Cloud::Simulated.ServerAhead;
}

// Who was signed in last, town by town: a guest is the same again when he comes back.
constexpr const char* SessionFile = "session.json";

CloudFault ConnectionFault() {
    const CloudFault cause{
        "Engine.Cloud.ConnectionError", "The name of the server can't be resolved.", CloudFault::Connection::NameNotResolved, {}, false};
    return {"Engine.Cloud.AggregateError", "A request failed.", CloudFault::Connection::None, {cause}, true};
}

CloudFault FaultOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const CloudService::Refusal& refusal) {
        return {"Engine.Cloud.AuthenticationError", refusal.what(), {}, {}, false};
    } catch (const Error& known) {
        return {std::string("Engine.") + known.KindName(), known.what(), {}, {}, false};
    } catch (const std::exception& other) {
        return {"Engine.Cloud.InternalError", other.what(), {}, {}, false};
    }
}

// What a test wants to go wrong comes in place of the work.
template <class T>
std::optional<CloudResult<T>> SimulatedEnd() {
    using State = typename CloudResult<T>::State;
    auto& trouble = Cloud::Simulated;
    if (trouble.IsUnreachable || trouble.TransientFaults > 0) {
        if (!trouble.IsUnreachable) --trouble.TransientFaults;
        return CloudResult<T>{State::Faulted, {}, ConnectionFault()};
    }
    if (trouble.FailsHard)
        return CloudResult<T>{State::Faulted, {}, CloudFault{"Engine.Cloud.InternalError", "The server failed.", {}, {}, false}};
    if (trouble.IsCancelled) return CloudResult<T>{State::Cancelled, {}, {}};
    return std::nullopt;
}

template <class T>
void Ask(std::function<T(CloudService&)> work, std::function<void(CloudResult<T>&)> answer) {
    const auto result = std::make_shared<CloudResult<T>>();
    const bool isSimulated = [&] {
        auto end = SimulatedEnd<T>();
        if (end) *result = std::move(*end);
        return end.has_value();
    }();
    line->Send(
        [result, work = std::move(work), isSimulated](CloudService& backend) {
            if (!isSimulated) result->Value = work(backend);
        },
        [result, answer = std::move(answer)](const std::exception_ptr& error) {
            if (error) *result = {CloudResult<T>::State::Faulted, {}, FaultOf(error)};
            answer(*result);
        });
}

std::string Town() { return Options().CloudFolder.empty() ? "own" : std::filesystem::absolute(Options().CloudFolder).string(); }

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

void KeepSession(const CloudService::Session* session) {
    Guard(
        [&] {
            Value kept = KeptSessions();
            if (session) kept[Town()] = Value::MapOf({{"uid", session->UserId}, {"token", session->Token}, {"email", session->Email}});
            else kept.Remove(Town());
            Files::WriteSafely(SessionFile, kept.ToJson());
        },
        [] { return "keeping who is signed in"; });
}

CloudService::Session KeptSession() {
    const Value sessions = KeptSessions();
    const Value* kept = sessions.Find(Town());
    return kept ? CloudService::Session{TextOf(*kept, "uid"), TextOf(*kept, "token"), TextOf(*kept, "email")} : CloudService::Session();
}

void OnSnapshot(int watch, const DocumentSnapshot& snapshot) {
    const auto found = listeners.find(watch);
    if (found == listeners.end()) return;
    const auto changed = found->second;
    changed(snapshot);
}

}

std::vector<const CloudFault*> CloudFault::Flattened() const {
    if (!IsAggregate) return {this};
    std::vector<const CloudFault*> faults;
    for (const CloudFault& inner : Inner)
        for (const CloudFault* fault : inner.Flattened()) faults.push_back(fault);
    return faults;
}

// --- users ---

// The engine's own access to users and their sign-in.
struct CloudSessions {
    static void Apply(CloudUser& user, const CloudService::Session& session) {
        user._id = session.UserId;
        user._token = session.Token;
        user._providers.clear();
        if (!session.Email.empty()) user._providers.push_back({"password", session.Email});
        KeepSession(&session);
    }
    static Shared<CloudUser> NewUser(const CloudService::Session& session) {
        auto user = MakeShared<CloudUser>();
        Apply(*user, session);
        return user;
    }
    static void Change(Shared<CloudUser> user) {
        currentUser = std::move(user);
        const auto authentication = services.Authentication;
        authentication->_newListeners.clear();
        Guard([&] { authentication->_stateChanged.Invoke(); }, [] { return "who is signed in"; });
        Guard([&] { authentication->TokenChanged.Invoke(); }, [] { return "a new token"; });
    }
    static const std::string& Token(const CloudUser& user) { return user._token; }
    static void Invalidate(CloudUser& user) { user._isValid = false; }

    static void SignIn(std::function<CloudService::Session(CloudService&)> work, CloudAuthentication::UserAnswer answer) {
        Ask<CloudService::Session>(std::move(work), [answer = std::move(answer)](CloudResult<CloudService::Session>& result) {
            if (!result.IsDone()) return answer({static_cast<CloudResult<Shared<CloudUser>>::State>(result.Ended), {}, result.Fault});
            const auto user = NewUser(result.Value);
            Change(user);
            answer({CloudResult<Shared<CloudUser>>::State::Done, user, {}});
        });
    }
};

void CloudUser::GetToken(bool isForced, Callback<void(const CloudResult<std::string>&)> answer) {
    const auto user = SharedFromThis(this);
    Ask<CloudService::Session>(
        [isForced, token = _token](CloudService& backend) { return isForced ? backend.Renew(token) : backend.Restore(token); },
        [user, answer](CloudResult<CloudService::Session>& result) {
            using State = CloudResult<std::string>::State;
            if (!result.IsDone()) return answer({static_cast<State>(result.Ended), {}, result.Fault});
            if (result.Value.UserId.empty()) {
                user->_isValid = false;
                return answer(
                    {State::Faulted, {}, CloudFault{"Engine.Cloud.AuthenticationError", "The user is not known any more.", {}, {}, false}});
            }
            const bool isNew = user->_token != result.Value.Token;
            if (isNew) CloudSessions::Apply(*user, result.Value);
            answer({State::Done, result.Value.Token, {}});
            if (isNew && services.Authentication) services.Authentication->TokenChanged.Invoke();
        });
}

void CloudUser::Link(const std::string& email, const std::string& password, Callback<void(const CloudResult<Shared<CloudUser>>&)> answer) {
    const auto user = SharedFromThis(this);
    Ask<CloudService::Session>([token = _token, email, password](CloudService& backend) { return backend.Link(token, email, password); },
        [user, answer](CloudResult<CloudService::Session>& result) {
            using State = CloudResult<Shared<CloudUser>>::State;
            if (!result.IsDone()) return answer({static_cast<State>(result.Ended), {}, result.Fault});
            CloudSessions::Apply(*user, result.Value);
            answer({State::Done, user, {}});
        });
}

Shared<CloudUser> CloudAuthentication::CurrentUser() const { return currentUser; }

void CloudAuthentication::AddStateListener(Handler<> listener) {
    _stateChanged.Add(listener);
    _newListeners.push_back(std::move(listener));
    line->Send([](CloudService&) {},
        [self = SharedFromThis(this)](const std::exception_ptr&) {
            for (const auto& waiting : std::exchange(self->_newListeners, {}))
                if (self->_stateChanged.Contains(waiting) && waiting.Lives()) Guard([&] { waiting(); }, [] { return "who is signed in"; });
        });
}

void CloudAuthentication::RemoveStateListener(const Handler<>& listener) { _stateChanged.Remove(listener); }

void CloudAuthentication::SignInAnonymously(UserAnswer answer) {
    if (currentUser && currentUser->IsValid() && currentUser->IsAnonymous()) {
        line->Send([](CloudService&) {},
            [answer, user = currentUser](const std::exception_ptr&) { answer({CloudResult<Shared<CloudUser>>::State::Done, user, {}}); });
        return;
    }
    CloudSessions::SignIn([](CloudService& backend) { return backend.SignInAnonymously(); }, std::move(answer));
}

void CloudAuthentication::SignIn(const std::string& email, const std::string& password, UserAnswer answer) {
    CloudSessions::SignIn([email, password](CloudService& backend) { return backend.SignIn(email, password); }, std::move(answer));
}

void CloudAuthentication::SignOut() {
    currentUser = nullptr;
    KeepSession(nullptr);
    line->Send([](CloudService&) {},
        [](const std::exception_ptr&) {
            if (!currentUser) CloudSessions::Change(nullptr);
        });
}

void CloudAuthentication::SendPasswordReset(const std::string&, Callback<void(const CloudResult<bool>&)> answer) {
    // There is nobody here who could send mail, and the player must not wait for one.
    Ask<bool>([](CloudService&) -> bool { throw CloudService::Refusal("Mail can't be sent."); },
        [answer](CloudResult<bool>& result) { answer(result); });
}

// --- functions and documents ---

void CloudFunctions::Call(const std::string& function, Value payload, Callback<void(const CloudResult<Value>&)> answer) {
    const std::string token = currentUser ? CloudSessions::Token(*currentUser) : "";
    std::optional<Value> simulated;
    if (const auto& answer = Cloud::Simulated.Answer) simulated = answer(function, payload);
    else if (const auto& refusal = Cloud::Simulated.Refusal; !refusal.empty())
        simulated = Value::MapOf({{"success", false}, {"message", refusal}});
    Ask<Value>([function, payload = std::move(payload), token, simulated = std::move(simulated)](
                   CloudService& backend) { return simulated ? *simulated : backend.Call(token, function, payload); },
        [answer](CloudResult<Value>& result) { answer(result); });
}

QueryRegistration DocumentStore::Listen(CloudQuery query, Callback<void(const DocumentSnapshot&)> changed) {
    static int lastNumber = 0;
    QueryRegistration registration;
    registration._number = ++lastNumber;
    registration._isRunning = std::make_shared<bool>(true);
    listeners[registration._number] = std::move(changed);
    line->Send([number = registration._number, query = std::move(query)](CloudService& backend) { backend.Watch(number, query); },
        [](const std::exception_ptr&) {});
    return registration;
}

void QueryRegistration::Stop() {
    if (_isRunning) *_isRunning = false;
    if (listeners.erase(_number) && line)
        line->Send([number = _number](CloudService& backend) { backend.EndWatch(number); }, [](const std::exception_ptr&) {});
}

// --- remote configuration ---

void RemoteConfiguration::SetDefaults(std::map<std::string, Value> defaults) { _defaults = std::move(defaults); }
void RemoteConfiguration::SetSettings(std::int64_t, std::int64_t fetchInterval) { _interval = fetchInterval; }

bool RemoteConfiguration::ActivateFetched() {
    const bool isNew = !_fetched.empty() && _fetched != _active;
    if (isNew) _active = _fetched;
    return isNew;
}

Task<bool> RemoteConfiguration::Activate() {
    const TaskSource<bool> task;
    line->Send(
        [](CloudService&) {}, [task, self = SharedFromThis(this)](const std::exception_ptr&) { task.SetResult(self->ActivateFetched()); });
    return task.GetTask();
}

Task<bool> RemoteConfiguration::FetchAndActivate() {
    const auto now = static_cast<std::int64_t>(Time::RealSinceStart() * 1000);
    if (_lastFetch >= 0 && now - _lastFetch < _interval) return Activate();
    const TaskSource<bool> task;
    Ask<Value>([](CloudService& backend) { return backend.Configuration(); },
        [task, now, self = SharedFromThis(this)](CloudResult<Value>& result) {
            if (result.IsCancelled()) return task.Cancel();
            if (!result.IsDone())
                return task.SetError(
                    std::make_exception_ptr(Error(result.Fault ? result.Fault->Message : "the settings can't be fetched")));
            self->_lastFetch = now;
            self->_fetched.clear();
            for (const auto& [key, value] : result.Value.EntriesOfMap()) self->_fetched[key] = value;
            task.SetResult(self->ActivateFetched());
        });
    return task.GetTask();
}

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
std::string RemoteConfiguration::GetText(const std::string& key) const {
    const Value* value = Find(key);
    return !value || value->IsNull() ? "" : value->Text() ? *value->Text() : value->ToJson();
}

// --- start ---

void Cloud::CheckDependencies(Callback<void(bool)> answer) {
    const bool isAvailable = Simulated.HasDependencies;
    const auto kept = std::make_shared<CloudService::Session>(KeptSession());
    const bool isReachable = IsReachable();
    line->Send(
        [kept, isReachable](CloudService& backend) {
            // Without the backend its last word counts.
            if (isReachable) *kept = backend.Restore(kept->Token);
        },
        [kept, isAvailable, answer](const std::exception_ptr& error) {
            if (error || !isAvailable) {
                if (error) Errors::Report(error, "the start of the backend");
                return answer(false);
            }
            if (!services.App) {
                services = {MakeShared<CloudApp>(), MakeShared<CloudAuthentication>(), MakeShared<CloudFunctions>(),
                    MakeShared<DocumentStore>(), MakeShared<RemoteConfiguration>()};
                if (!kept->UserId.empty()) currentUser = CloudSessions::NewUser(*kept);
            }
            answer(true);
        });
}

Shared<CloudApp> Cloud::App() { return services.App; }
Shared<CloudAuthentication> Cloud::Authentication() { return services.Authentication; }
Shared<CloudFunctions> Cloud::Functions() { return services.Functions; }
Shared<DocumentStore> Cloud::Documents() { return services.Documents; }
Shared<RemoteConfiguration> Cloud::Configuration() { return services.Configuration; }

bool Cloud::IsReachable() { return !Simulated.IsUnreachable; }

void Cloud::Install() {
    Simulated = {};
    const EngineOptions& options = Options();
    const CloudBackend::Settings settings{
        options.CloudFolder.empty() ? Files::FullPath("cloud") : options.CloudFolder, options.ContentFolders, &ServerNow};
    line = std::make_unique<CloudLine>(
        [settings] { return std::make_unique<CloudBackend>(settings); }, options.Screen == Display::Window, &OnSnapshot);
    Loop::AddStep(Phase::Replies, [] {
        line->SetLost(!Cloud::IsReachable());
        line->Deliver();
    });
}

void Cloud::Uninstall() {
    line = nullptr;
    listeners.clear();
    services = {};
    currentUser = nullptr;
}

}
