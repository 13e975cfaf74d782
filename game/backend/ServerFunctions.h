#pragma once
// For this folder's .cpp files: the kinds of server functions. Each operation of the client is one of them, with its own names
// and texts.
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/GiftQuestion.h"
#include "game/backend/ReplyReading.h"

#include <functional>
#include <optional>
#include <tuple>

namespace Backend {

struct ServerFunction {
    const char* Name;
    const char* MissingText = "";     // something that is needed isn't in the reply
    const char* UnreadableText = "";  // it is there, but can't be read
    bool IsForEverybody = false;      // also for players who aren't signed in yet
};

// Raised while a reply is read.
class MissingData : public Engine::Error {
public:
    // Without a text the function's own is used.
    explicit MissingData(const std::string& text = "") : Error(text) {}
};

// A part of the reply. One that is null counts as missing.
const Engine::Value& Needed(const Engine::Value& reply, std::string_view key);

// Sends the request once somebody is signed in.
void Send(FirebaseWrapper& client, const ServerFunction& function, Engine::Value payload,
    FirebaseWrapper::OnSuccess<const Engine::Value&> onReply, FirebaseWrapper::OnFailure onFailure);
// False when the reply can't be used; then the failure was told.
bool Succeeds(const ServerFunction& function, const std::function<void()>& reading, const FirebaseWrapper::OnFailure& onFailure);

// For functions whose reply says nothing but that it is done.
void Tell(FirebaseWrapper& client, const char* function, Engine::Value payload, FirebaseWrapper::OnSuccess<> onSuccess,
    FirebaseWrapper::OnFailure onFailure);

// For functions that answer something: `read` makes it of the reply, one result or a tuple of them. Errors in there are failures of
// the function; errors of the caller's callback are not.
template <class Read, class... Results>
void Ask(FirebaseWrapper& client, const ServerFunction& function, Engine::Value payload, Read read,
    const Engine::Callback<void(Results...)>& onSuccess, const FirebaseWrapper::OnFailure& onFailure) {
    Send(client, function, std::move(payload),
        {&client,
            [=](const Engine::Value& reply) {
                std::optional<std::tuple<Results...>> results;
                if (Succeeds(function, [&] { results.emplace(read(reply)); }, onFailure)) std::apply(onSuccess, *std::move(results));
            }},
        onFailure);
}

// For functions whose answer is a gift, which is given once.
template <class Read, class Gift>
void AskForGift(FirebaseWrapper& client, const ServerFunction& function, const GiftQuestion& question, Engine::Value payload, Read read,
    const Engine::Callback<void(Gift)>& onSuccess, const FirebaseWrapper::OnFailure& onFailure) {
    payload["question"] = question.Number();
    Ask(client, function, std::move(payload),
        [question, read](const Engine::Value& reply) {
            if (!question.IsOpen()) throw MissingData();  // asked twice at once: he has it already
            auto gift = read(reply);
            question.Close();
            return gift;
        },
        onSuccess, {&client, [question, onFailure](FailureType type, const std::string& message) {
                        if (type == FailureType::Soft) question.Close();
                        onFailure(type, message);
                    }});
}

}
