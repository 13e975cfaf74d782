#pragma once
#include "engine/object/Shared.h"

#include <cstdint>
#include <string>

namespace Engine {
struct DocumentChange;
}

namespace Backend {

struct FriendlyChallengeDataPlayer {
    std::string uid, displayName;
    int rating = 0;
};

// A friendly duel that one player offers to another, and what became of the offer.
struct FriendlyChallengeData {
    // Raises an error when the document can't be read.
    static Engine::Shared<FriendlyChallengeData> FromDocument(const Engine::DocumentChange& document);
    std::string ToString() const;

    FriendlyChallengeDataPlayer challenger, opponent;
    std::string matchID;
    std::int64_t timestamp = 0;  // Unix milliseconds
    bool accepted = false, rejected = false, revoked = false;
};

}
