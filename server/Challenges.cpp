// A friendly duel that one player offers to another. The answer is written once; the offer never changes again.
#include "server/Challenges.h"

#include "engine/object/Guid.h"
#include "server/Characters.h"
#include "server/Matches.h"
#include "server/Users.h"

namespace Server {

namespace {

// A copy from the moment of the offer: a later change of name or rating doesn't reach it. The
// fields are read without a check, so the user must have all three.
Value Player(const Value& user) {
    return Value::MapOf({{"uid", *user.Find("uid")}, {"displayName", *user.Find("displayName")}, {"rating", *user.Find("rating")}});
}

bool IsOpen(const Value& offer) { return !IsTrue(offer, "accepted") && !IsTrue(offer, "rejected") && !IsTrue(offer, "revoked"); }

// Sets one mark and writes the whole offer back. It doesn't look whether the offer is still open;
// that is for the callers to do first.
void Close(const Request& request, const std::string& id, Value offer, const char* as) {
    offer[as] = true;
    request.Data.Set("FriendlyChallenges", id, offer);
}

std::vector<Document> OwnOffers(const Request& request) {
    // Finds closed offers too. Those who want to change one must ask IsOpen, while the count of
    // recent challenges needs them all.
    return request.Data.Find(CloudQuery("FriendlyChallenges").Equal("challenger.uid", request.CallerId));
}

// Two who challenge each other fight one duel, or none. And whoever is in a duel can't be waited for in another one.
void CloseOwnOffers(const Request& request, const std::string& challengerId, bool hasAccepted) {
    // After an acceptance, the caller's open offer to the same challenger is marked accepted, as
    // their duel settles it, and his offers to others are revoked. After a rejection only the one
    // to the challenger is revoked, and the others stay open.
    for (const Document& offer : OwnOffers(request)) {
        const bool isMutual = TextOf(offer.Data, "opponent.uid") == challengerId;
        if (IsOpen(offer.Data) && (isMutual || hasAccepted))
            Close(request, offer.Id, offer.Data, isMutual && hasAccepted ? "accepted" : "revoked");
    }
}

// Nobody is drowned in challenges, not even by somebody who comes as many, and each has one at a time. The game that made the last one may be
// gone: a new one takes its place.
void MakeRoomForAnother(const Request& request, const std::string& opponentId) {
    constexpr std::int64_t Minute = 60'000;
    constexpr int MostPerMinute = 5;
    // A used-up allowance of the address starts the count at the limit, so the refusal below
    // follows whatever the caller's own offers say.
    int recent = request.IsAllowedToAddress("challenge", MostPerMinute, opponentId) ? 0 : MostPerMinute;
    for (const Document& offer : OwnOffers(request)) {
        const std::int64_t age = request.Now - IntegerOf(offer.Data, "timestamp");
        // Adds 1 for each offer younger than a minute, also if it was answered or revoked. Four
        // such offers leave room for another, five don't; one exactly 60,000 milliseconds old no
        // longer counts.
        recent += age >= 0 && age < Minute;
    }
    Challenges::WithdrawOwn(request);
    if (recent >= MostPerMinute) throw Refusal("You challenge too often. Take a breath.");
}

void RefuseOtherVersion(const Value& a, const Value& b) {
    if (a.IsNull() || b.IsNull()) throw Refusal("Both players need a character.");
    if (!Matches::CanMeet(a, b)) throw Refusal("This player has another version of the game.");
}

Value Challenge(const Request& request) {
    const std::string& opponentId = request.Text("opponentId");
    const Value opponent = Users::Get(request, opponentId);
    if (opponent.IsNull() || opponentId == request.CallerId) throw Refusal("This player can't be challenged.");
    // Comes after the check of the opponent, so that a mistaken id neither uses up the allowance
    // nor withdraws the caller's open offer.
    MakeRoomForAnother(request, opponentId);
    RefuseOtherVersion(Characters::Get(request, request.CallerId), Characters::Get(request, opponentId));
    // The same text is the offer's key and the match id by which both sides name it later.
    const std::string id = Engine::Guid::New().ToText();
    request.Data.Set("FriendlyChallenges", id,
        Value::MapOf({{"challenger", Player(Users::Caller(request))}, {"opponent", Player(opponent)}, {"timestamp", request.Now},
            {"accepted", false}, {"rejected", false}, {"revoked", false}}));
    return Value::MapOf({{"matchId", id}});
}

// `side` of it is the caller.
Value Get(const Request& request, const char* side) {
    const Value offer = request.Data.Get("FriendlyChallenges", request.Text("matchID"));
    // Whoever isn't on the given side hears that there is none, so a challenger can't answer his
    // own offer and an opponent can't revoke it.
    if (TextOf(offer, std::string(side) + ".uid") != request.CallerId) throw Refusal("There is no such challenge.");
    return offer;
}

void RefuseAnswered(const Value& offer) {
    if (!IsOpen(offer)) throw Refusal("The challenge is over.");
}

Value Revoke(const Request& request) {
    const Value offer = Get(request, "challenger");
    RefuseAnswered(offer);
    Close(request, request.Text("matchID"), offer, "revoked");
    return {};
}

Value Respond(const Request& request) {
    const Value offer = Get(request, "opponent");
    const std::string& response = request.Text("response");
    const bool accepts = response == "accept";
    if (!accepts && response != "reject") throw Refusal("There is no such answer.");
    // Must stand before RefuseAnswered, which would refuse an accepted offer. If A and B
    // challenged each other and B accepts first, B's own offer is marked accepted as well; when A
    // then accepts that one, he ends here, and no second duel begins.
    if (accepts && IsTrue(offer, "accepted")) return {};  // the other one was faster, and their duel has begun
    RefuseAnswered(offer);
    const std::string challengerId = TextOf(offer, "challenger.uid");
    Close(request, request.Text("matchID"), offer, accepts ? "accepted" : "rejected");
    CloseOwnOffers(request, challengerId, accepts);
    if (!accepts) return {};
    // Read now and not taken from the offer: either character may have changed since, so their
    // versions are compared once more.
    const Value theirs = Characters::Get(request, challengerId), own = Characters::Get(request, request.CallerId);
    RefuseOtherVersion(theirs, own);
    Matches::Begin(request, "FRIENDLY", challengerId, theirs, request.CallerId, own);
    return {};
}

const Functions functions{
    {"challengeFriendlyMatch", &Challenge}, {"revokeFriendlyChallenge", &Revoke}, {"respondToFriendlyChallenge", &Respond}};
// One entry for each side of an offer, as a player is the challenger in some and the opponent in
// others.
const Queries queries{{"FriendlyChallenges", "challenger.uid", "timestamp"}, {"FriendlyChallenges", "opponent.uid", "timestamp"}};
const Indexes indexes{{"FriendlyChallenges", "challenger.uid"}, {"FriendlyChallenges", "opponent.uid"}};

}

void Challenges::WithdrawOwn(const Request& request) {
    // Answered offers keep their marks; only those still open are revoked.
    for (const Document& offer : OwnOffers(request))
        if (IsOpen(offer.Data)) Close(request, offer.Id, offer.Data, "revoked");
}

}
