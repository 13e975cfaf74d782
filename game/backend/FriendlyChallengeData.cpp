/*
 * Reads a friend's challenge from a changed database document and renders one as text. The
 * reflected names are the document's keys; the match number comes from the document's own id.
 */
#include "game/backend/FriendlyChallengeData.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/backend/ReplyReading.h"

REFLECT(Backend::FriendlyChallengeDataPlayer)
    FIELD(uid)
    FIELD(displayName)
    FIELD(rating)
END

REFLECT(Backend::FriendlyChallengeData)
    FIELD(challenger)
    FIELD(opponent)
    FIELD(matchID)
    FIELD(timestamp)
    FIELD(accepted)
    FIELD(rejected)
    FIELD(revoked)
END

namespace Backend {

Engine::Shared<FriendlyChallengeData> FriendlyChallengeData::FromDocument(const Engine::DocumentChange& document) {
    const auto challenge = Read<Engine::Shared<FriendlyChallengeData>>(document.Document);
    // Set after reading, so the document's id replaces a matchID that the content may have
    // carried.
    challenge->matchID = document.Id;
    return challenge;
}

std::string FriendlyChallengeData::ToString() const {
    return Engine::Format(
        "MatchID: {0}\nChallenger: {1} {2}\nOpponent: {3} {4}\nTimestamp: {5}\nAccepted: {6}\nRejected: {7}\nRevoked: {8}", matchID,
        challenger.uid, challenger.displayName, opponent.uid, opponent.displayName, timestamp, accepted, rejected, revoked);
}

}
