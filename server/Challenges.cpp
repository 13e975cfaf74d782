// A friendly duel that one player offers to another. The answer is written once; the offer never changes again.
#include "engine/object/Guid.h"
#include "server/Matches.h"
#include "server/Users.h"

namespace Server {

namespace {

Value Player(const Value& user) {
    return Value::MapOf({{"uid", *user.Find("uid")}, {"displayName", *user.Find("displayName")}, {"rating", *user.Find("rating")}});
}

Value Challenge(const Request& request) {
    const std::string& opponentId = request.Text("opponentId");
    const Value opponent = Users::Get(request, opponentId);
    if (opponent.IsNull() || opponentId == request.CallerId) throw Refusal("This player can't be challenged.");
    const std::string id = Engine::Guid::New().ToText();
    request.Data.Set("FriendlyChallenges", id,
        Value::MapOf({{"challenger", Player(Users::Caller(request))}, {"opponent", Player(opponent)}, {"timestamp", request.Now},
            {"accepted", false}, {"rejected", false}, {"revoked", false}}));
    return Value::MapOf({{"matchId", id}});
}

// The offer, as long as it is open and `side` of it is the caller.
Value Open(const Request& request, const char* side) {
    const Value offer = request.Data.Get("FriendlyChallenges", request.Text("matchID"));
    const Value* player = offer.Find(side);
    if (!player || TextOf(*player, "uid") != request.CallerId) throw Refusal("There is no such challenge.");
    if (IsTrue(offer, "accepted") || IsTrue(offer, "rejected") || IsTrue(offer, "revoked")) throw Refusal("The challenge is over.");
    return offer;
}

Value Revoke(const Request& request) {
    Value offer = Open(request, "challenger");
    offer["revoked"] = true;
    request.Data.Set("FriendlyChallenges", request.Text("matchID"), offer);
    return {};
}

Value Respond(const Request& request) {
    Value offer = Open(request, "opponent");
    const std::string& response = request.Text("response");
    if (response != "accept" && response != "reject") throw Refusal("There is no such answer.");
    offer[response == "accept" ? "accepted" : "rejected"] = true;
    request.Data.Set("FriendlyChallenges", request.Text("matchID"), offer);
    if (response == "reject") return {};
    const std::string challengerId = TextOf(*offer.Find("challenger"), "uid");
    const Value theirs = request.Data.Get("Characters", challengerId), own = request.Data.Get("Characters", request.CallerId);
    if (theirs.IsNull() || own.IsNull()) throw Refusal("Both players need a character.");
    Matches::Begin(request, "FRIENDLY", challengerId, theirs, request.CallerId, own);
    return {};
}

const Functions functions{
    {"challengeFriendlyMatch", &Challenge}, {"revokeFriendlyChallenge", &Revoke}, {"respondToFriendlyChallenge", &Respond}};

}

}
