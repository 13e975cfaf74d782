#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/cloud/CloudResult.h"
#include "engine/object/Callback.h"
#include "engine/object/Event.h"
#include "engine/routine/Task.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

// The services of the game's backend. Each request answers exactly once, on the main thread, in a later frame; answers and
// snapshots come in the order in which the backend made them. Nothing reaches a callback whose owner is gone.

// Somebody who is signed in, with a password or as a guest.
class CloudUser : public SharedObject {
public:
    struct Provider {
        std::string Id;  // "password"
        std::string Email;
    };

    const std::string& Id() const { return _id; }
    // False once the backend doesn't know the user any more.
    bool IsValid() const { return _isValid; }
    bool IsAnonymous() const { return _providers.empty(); }
    const std::vector<Provider>& Providers() const { return _providers; }

    // What proves the identity to the backend; a new one when forced.
    void GetToken(bool isForced, Callback<void(const CloudResult<std::string>&)> answer);
    // Gives a guest an e-mail address and password; the id stays. Fails when the address has an account already.
    void Link(const std::string& email, const std::string& password, Callback<void(const CloudResult<Shared<CloudUser>>&)> answer);

private:
    friend struct CloudSessions;
    std::string _id, _token;
    std::vector<Provider> _providers;
    bool _isValid = true;
};

class CloudAuthentication : public SharedObject {
public:
    using UserAnswer = Callback<void(const CloudResult<Shared<CloudUser>>&)>;

    // None when nobody is signed in. Whoever was signed in at the end of the last run still is.
    Shared<CloudUser> CurrentUser() const;

    // A listener is called once soon after it was added, and then whenever somebody signs in or out.
    void AddStateListener(Handler<> listener);
    void RemoveStateListener(const Handler<>& listener);
    Event<> TokenChanged;

    // As a guest: a guest who is signed in stays, anybody else is replaced by a new one.
    void SignInAnonymously(UserAnswer answer);
    // When it fails, the user before it stays signed in.
    void SignIn(const std::string& email, const std::string& password, UserAnswer answer);
    void SignOut();
    void SendPasswordReset(const std::string& email, Callback<void(const CloudResult<bool>&)> answer);

private:
    friend struct CloudSessions;
    Event<> _stateChanged;
    std::vector<Handler<>> _newListeners;
};

class CloudFunctions : public SharedObject {
public:
    // The payload is a map, or null for none.
    void Call(const std::string& function, Value payload, Callback<void(const CloudResult<Value>&)> answer);
};

// A running query. Copies mean the same one. Stopping it twice is harmless; nothing arrives afterwards, not even a snapshot that
// waits already.
class QueryRegistration {
public:
    void Stop();
    explicit operator bool() const { return _isRunning && *_isRunning; }

private:
    friend class DocumentStore;
    std::shared_ptr<bool> _isRunning;
    int _number = 0;
};

class DocumentStore : public SharedObject {
public:
    // Documents are never kept on the device here, whatever this says.
    void SetPersistence(bool) {}
    QueryRegistration Listen(CloudQuery query, Callback<void(const DocumentSnapshot&)> changed);
};

// Settings of the game that the backend can change without a new version.
class RemoteConfiguration : public SharedObject {
public:
    void SetDefaults(std::map<std::string, Value> defaults);
    void SetSettings(std::int64_t timeoutMilliseconds, std::int64_t fetchIntervalMilliseconds);
    // True when values were fetched earlier in this run and hold from now on.
    Task<bool> Activate();
    // True when new values hold from now on. Asks the backend only once in the interval.
    Task<bool> FetchAndActivate();

    // The backend's value, else the default. One that doesn't fit reads as false, 0 or its text.
    bool GetBool(const std::string& key) const;
    double GetDouble(const std::string& key) const;
    std::string GetText(const std::string& key) const;

private:
    const Value* Find(const std::string& key) const;
    bool ActivateFetched();

    std::map<std::string, Value> _defaults, _fetched, _active;
    std::int64_t _interval = 0, _lastFetch = -1;
};

class CloudApp : public SharedObject {};

class Cloud {
public:
    // Looks whether everything the services need is there. They are none until the answer is true.
    static void CheckDependencies(Callback<void(bool isAvailable)> answer);
    static Shared<CloudApp> App();
    static Shared<CloudAuthentication> Authentication();
    static Shared<CloudFunctions> Functions();
    static Shared<DocumentStore> Documents();
    static Shared<RemoteConfiguration> Configuration();

    // Whether the backend can be reached, which is not the same as having a network.
    static bool IsReachable();

    // What a test makes go wrong. The engine's start clears it.
    struct Trouble {
        bool HasDependencies = true;
        bool IsUnreachable = false;
        int TransientFaults = 0;  // so many more calls can't connect
        bool FailsHard = false;
        bool IsCancelled = false;
        std::string Refusal;  // answered by every function, unless empty
        // Answers in place of the functions.
        std::function<Value(const std::string& function, const Value& payload)> Answer;
        std::int64_t ServerAhead = 0;  // milliseconds by which the backend's clock differs from the device's
    };
    static Trouble Simulated;

    static void Install();
    static void Uninstall();  // ends what was asked for, without answers
    // Where the backend is, in place of what the engine's options say: before anything is asked.
    static void GoTo(const std::string& town);
};

}
