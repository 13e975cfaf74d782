#pragma once
#include "server/Server.h"

namespace Server {

// Friendly duels that players offer each other.
class Challenges {
public:
    // What the caller has offered and nobody has answered yet: the game that offered it is gone.
    static void WithdrawOwn(const Request& request);
};

}
