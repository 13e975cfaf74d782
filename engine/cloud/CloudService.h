#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/object/Error.h"

#include <string>
#include <utility>
#include <vector>

namespace Engine {

// What the game needs of its backend. Today CloudBackend, a part of the game, does all of it; when thousands play, a hosted service takes
// its place behind this class, and nothing else changes. The game relies on this:
// - A call happens as a whole or not at all, and who calls is known from his token, never from what he sends.
// - What a call changes is among the changes that are taken after it: players see the match before the answer to their search.
// - Changes of one document come in the order in which they were made.
// - One thread uses an object of this class. Everything answers at once, however long that takes; others wait elsewhere (CloudLine).
class CloudService {
public:
    virtual ~CloudService() = default;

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
    virtual Session SignInAnonymously() = 0;
    virtual Session SignIn(const std::string& email, const std::string& password) = 0;
    virtual Session Link(const std::string& token, const std::string& email, const std::string& password) = 0;
    // The same user with a new token.
    virtual Session Renew(const std::string& token) = 0;
    // Empty when the token is not, or no longer, good.
    virtual Session Restore(const std::string& token) = 0;

    // --- functions ---
    // Answers with a map in any case. Raises an error for a function that doesn't exist or breaks.
    virtual Value Call(const std::string& token, const std::string& function, const Value& payload) = 0;
    // Settings of the game, as a map.
    virtual Value Configuration() = 0;

    // --- live queries ---
    // The caller numbers its watches.
    virtual void Watch(int number, CloudQuery query) = 0;
    virtual void EndWatch(int number) = 0;
    // What changed since this was last asked, watch by watch; the first answer of each has all documents there are.
    virtual std::vector<std::pair<int, DocumentSnapshot>> TakeChanges() = 0;
};

}
