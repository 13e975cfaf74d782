#pragma once

namespace Backend {

// Pending marks the sender's own copy of a message, shown before the server's arrives.
enum class MessageState {
    Pending = 0,
    Approved,
};

}
