#pragma once
#include "server/Server.h"

namespace Server {

// Duels. Both games compute the same fight; the server only records the turns and decides who has won.
class Matches {
public:
    // `type` is RANKED or FRIENDLY. The characters are maps.
    static void Begin(const Request& request, const char* type, const std::string& playerA, const Value& characterA,
        const std::string& playerB, const Value& characterB);
};

}
