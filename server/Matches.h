#pragma once
#include "server/Server.h"

namespace Server {

// Duels. Both games compute the same fight; the server keeps the turns and the time. It never computes the fight, so it believes nobody
// that he has won: whoever has lost says so himself, or lets his time run out.
class Matches {
public:
    // `type` is RANKED or FRIENDLY. The characters are maps.
    static void Begin(const Request& request, const char* type, const std::string& playerA, const Value& characterA,
        const std::string& playerB, const Value& characterB);
    // Only games of the same version compute the same fight.
    static bool CanMeet(const Value& characterA, const Value& characterB);
    // Ends the matches in which somebody's time has run out.
    static void Settle(const Request& request);
    // For a caller who searches: somebody may be there for him now who wasn't before.
    static void LookAgain(const Request& request);
};

}
