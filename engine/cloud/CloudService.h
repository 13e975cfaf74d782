#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/cloud/CloudResult.h"

#include <functional>
#include <string>

namespace Engine {

// What the game needs of its backend: EmbeddedCloud, a part of the game, does all of it; a town on another machine does so through CloudWire.
// The game relies on this:
// - A call happens as a whole or not at all, and who calls is known from his token, never from what he sends.
// - Calls begin in the order in which they are made and run side by side. Each is answered exactly once, whatever happens on the way.
// - What a call changes is told before its answer: players see the match before the answer to their search.
// - Changes of one document are told in the order in which they were made, each once, also when the connection broke in between.
// One thread asks. Answers and changes come one at a time, perhaps at once and perhaps on another thread: CloudLine brings them to the frame.
class CloudService {
public:
    // When it ends, what was asked for is still done, but nobody hears of it.
    virtual ~CloudService() = default;

    // --- functions ---
    struct Request {
        std::string Token;  // of the session, or empty
        std::string Function;
        Value Payload;
        bool IsPatient = false;  // waits for a connection, however long that takes
    };
    // A map; one that says {"success": false, "message": ...} is a refusal with a reason for the player to read. A fault when the function
    // doesn't exist or breaks, or when nobody could be asked.
    // Accounts are functions, too. These answer with a session, {"uid", "token", "email"}, whose address is empty for a guest:
    // "signInAnonymously"; "signIn" and "linkAccount" with {"email", "password"}; "renewSession", after which the old token is no longer good;
    // "restoreSession", which is empty when nobody knows the token any more. "getConfiguration" has settings of the game.
    using Answer = std::function<void(CloudResult<Value>)>;
    virtual void Call(Request request, Answer answer) = 0;

    // --- live queries ---
    // The first snapshot of a watch has all documents there are, each further one what has changed since. The caller numbers his watches, and has
    // one at a time for the same text of a collection: a newer one may end the older.
    using Watcher = std::function<void(int watch, DocumentSnapshot snapshot)>;
    virtual void Watch(int number, const std::string& token, CloudQuery query) = 0;
    virtual void EndWatch(int number) = 0;

    // Once a frame: who has no thread of his own works now.
    virtual void OnFrame() {}
};

}
