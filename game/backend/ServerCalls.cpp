// How a request to the server is made, repeated and answered.
#include "engine/object/Log.h"
#include "game/backend/ServerFunctions.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"

namespace Backend {

using Engine::CloudFault;
using Engine::CloudResult;
using Engine::Value;
using ::Util::Analytics;

namespace {

// The first send isn't counted: a request goes out at most 4 times, with waits of 0.5, 1 and 2
// seconds between.
constexpr int MaxTransientRetries = 3;
constexpr const char* FailedWithoutReason = "Cloud function call failed.";

// Searches each fault and the chain of first inner ones below it, as the cause may lie under
// general wrappers. Only failures from before a connection was made count: the server can't have
// acted on such a request, so repeating it does nothing twice.
bool IsTransientConnectivityFault(const std::optional<CloudFault>& fault) {
    if (!fault) return false;
    for (const CloudFault* each : fault->Flattened())
        for (; each; each = each->Inner.empty() ? nullptr : &each->Inner.front())
            if (each->Status == CloudFault::Connection::NameNotResolved || each->Status == CloudFault::Connection::NotMade) return true;
    return false;
}

std::string Describe(const CloudFault& fault) { return fault.TypeName + ": " + fault.Message; }

// Outermost first, for instance "A: x ---> B: y". Of several inner faults only the first is
// followed.
std::string BuildExceptionChainMessage(const CloudFault& fault) {
    return Describe(fault) + (fault.Inner.empty() ? "" : " ---> " + BuildExceptionChainMessage(fault.Inner.front()));
}

// The town speaks English. What players often hear stands in the tables by these words.
std::string InPlayersLanguage(const std::string& reason) {
    return ::Localization::LocalizationHelper::TryGetLocalizedString("Refusals/" + reason).value_or(reason);
}

const CloudFault& Innermost(const CloudFault& fault) { return fault.Inner.empty() ? fault : Innermost(fault.Inner.front()); }

}

// Only a soft failure's text reaches the player; for a hard one he gets a general sentence,
// whatever the technical text says.
std::string ReasonForPlayer(FailureType type, const std::string& text) {
    return type == FailureType::Soft ? text : ::Localization::LocalizationHelper::GetLocalizedString("Online/NobodyAnswers");
}

// One request through all its attempts. It is shared and constant, so a retry sends the same
// payload and answers to the same callbacks.
struct FirebaseWrapper::ServerCall {
    std::string Function;
    Value Payload;
    OnSuccess<const Value&> Succeeded;
    OnFailure Failed;
};

void FirebaseWrapper::CallCloudFunction(
    const std::string& function, Value payload, OnSuccess<const Value&> onSuccess, OnFailure onFailure) {
    if (!Engine::Cloud::IsReachable()) {
        Analytics::OnCloudFunctionUnreachable(function);
        return onFailure(FailureType::Hard, "No network connection.");
    }
    if (!_functions) return onFailure(FailureType::Hard, "Firebase not initialized yet.");
    CallCloudFunctionInternal(
        std::make_shared<const ServerCall>(ServerCall{function, std::move(payload), std::move(onSuccess), std::move(onFailure)}), 0);
}

void FirebaseWrapper::CallCloudFunctionInternal(SharedCall call, int attempt) {
    // The attempt number travels with the reply, as the call itself doesn't remember how often it
    // was sent.
    _functions->Call(call->Function, call->Payload,
        {this, [this, call, attempt](const CloudResult<Value>& result) {
             try {
                 OnReply(call, attempt, result);
             } catch (const std::exception& error) {
                 // The server has done its work: whoever can't use the answer gets no second
                 // one.
                 Analytics::LogExceptionToCrashlytics("The answer of " + call->Function + " was not handled: " + Engine::Describe(error));
             }
         }});
}

void FirebaseWrapper::OnReply(const SharedCall& call, int attempt, const CloudResult<Value>& result) {
    if (!result.IsDone()) {
        // A cancelled request counts as one without a fault, so it isn't repeated.
        const auto fault = result.IsCancelled() ? std::nullopt : result.Fault;
        if (attempt < MaxTransientRetries && IsTransientConnectivityFault(fault)) {
            StartRoutine(
                RetryAfterDelay(0.5 * (1 << attempt), {this, [this, call, attempt] { CallCloudFunctionInternal(call, attempt + 1); }}));
            return;
        }
        // Statistics get the innermost fault, the caller the whole chain. Attempts count from 0,
        // hence the 1 added.
        Analytics::OnCloudFunctionHardFailure(call->Function, attempt + 1, fault ? Describe(Innermost(*fault)) : FailedWithoutReason);
        return call->Failed(FailureType::Hard, fault ? BuildExceptionChainMessage(*fault) : FailedWithoutReason);
    }
    const Value* success = result.Value.Find("success");
    // Only an explicit false is a refusal. A reply without "success", or where it is no bool,
    // passes as success.
    if (success && success->Bool() && !*success->Bool()) {
        Analytics::OnCloudFunctionSoftFailure(call->Function);
        const Value* message = result.Value.Find("message");
        return call->Failed(FailureType::Soft, message && !message->IsNull() ? InPlayersLanguage(TextFormOf(*message)) : "Unknown error.");
    }
    Analytics::OnCloudFunctionSuccess(call->Function, attempt + 1);
    call->Succeeded(result.Value);
}

// Both parameters are taken by value: the routine keeps its own copies, while references could be
// dead after the wait.
Engine::Routine FirebaseWrapper::RetryAfterDelay(double delay, OnSuccess<> action) {
    co_await Engine::Seconds(delay);
    action();
}

void FirebaseWrapper::RunWithAuthCheck(OnSuccess<> action, OnFailure onFailure) {
    if (!_isInitialized) return onFailure(FailureType::Hard, "Firebase not initialized yet.");
    if (HasIdentity()) return action();
    // The refresh hands over no result, so the identity is looked at again.
    RefreshTokenIfNeeded({this, [this, action, onFailure] {
                              if (HasIdentity()) action();
                              else onFailure(FailureType::Hard, "Authentication failed.");
                          }});
}

// --- the kinds of functions ---

const Value& Needed(const Value& reply, std::string_view key) {
    const Value* section = reply.Find(key);
    // Thrown without a text, so that Succeeds falls back on the function's MissingText.
    if (!section || section->IsNull()) throw MissingData();
    return *section;
}

void Send(FirebaseWrapper& client, const ServerFunction& function, Value payload, FirebaseWrapper::OnSuccess<const Value&> onReply,
    FirebaseWrapper::OnFailure onFailure) {
    if (function.IsForEverybody)
        return client.CallCloudFunction(function.Name, std::move(payload), std::move(onReply), std::move(onFailure));
    // The check may answer after this call has returned, so name and payload are captured by
    // themselves and not through the reference `function`. `onFailure` is copied, not moved, as
    // the check needs it too.
    client.RunWithAuthCheck({&client,
                                [&client, name = function.Name, payload = std::move(payload), onReply = std::move(onReply), onFailure] {
                                    client.CallCloudFunction(name, payload, onReply, onFailure);
                                }},
        onFailure);
}

// Only the reading runs in here. Ask calls the caller's callback after this has returned true, so
// errors in there aren't taken for an unreadable reply.
bool Succeeds(const ServerFunction& function, const std::function<void()>& reading, const FirebaseWrapper::OnFailure& onFailure) {
    try {
        reading();
        return true;
    } catch (const MissingData& missing) {
        // The type matters for gifts: AskForGift closes its question on a soft failure, but leaves
        // it open on a hard one, such as the unreadable reply below.
        onFailure(FailureType::Soft, *missing.what() ? missing.what() : function.MissingText);
    } catch (const std::exception& error) {
        Engine::Log::Warning("The reply of {0} can't be read: {1}", function.Name, error.what());
        onFailure(FailureType::Hard, function.UnreadableText);
    }
    return false;
}

void Tell(FirebaseWrapper& client, const char* function, Value payload, FirebaseWrapper::OnSuccess<> onSuccess,
    FirebaseWrapper::OnFailure onFailure) {
    // With only the name given, IsForEverybody stays false, so the player must be signed in. The
    // reply is dropped unread.
    Send(client, {function}, std::move(payload), {&client, [onSuccess = std::move(onSuccess)](const Value&) { onSuccess(); }},
        std::move(onFailure));
}

}
