// Duels: ranked ones, their turns, the season's chest, and challenges between friends.
#include "engine/object/Application.h"
#include "game/backend/ActiveMatchComplaint.h"
#include "game/backend/SeasonRewards.h"
#include "game/backend/ServerFunctions.h"
#include "game/backend/TurnData.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"

namespace Backend {

using Engine::Value;
using ::Localization::LocalizationHelper;
using ::UI::ConfirmPopup;

namespace {

// Requests spell this key matchID, while the reply to challengeFriendlyMatch is read under
// matchId.
Value MatchPayload(const std::string& matchId) { return Value::MapOf({{"matchID", matchId}}); }

// What decides whether two games can meet.
Value WithClient(Value payload) {
    // The payload comes by value, so the caller's own map stays without these two entries.
    payload["clientVersion"] = Engine::Application::Version();
    payload["platform"] = FirebaseWrapper::GetPlatformString();
    return payload;
}

// Stands without buttons until the next message.
void ShowProgress(const char* entry) {
    const auto canvas = ::UI::GlobalCanvas::Instance;
    // Without a canvas or popup nothing is shown, and the request that follows goes out all the
    // same.
    if (canvas && canvas->ConfirmPopup()) canvas->ConfirmPopup()->QueryInput(LocalizationHelper::GetLocalizedString(entry), {}, "", "");
}
void ShowFailure(const char* entry) {
    ConfirmPopup::ShowNotice(LocalizationHelper::GetLocalizedString(entry), ::UI::ConfirmPopupTextStyle::Exocet);
}

// The kind and text of the failure are dropped: the player reads only the localized notice, which
// takes the place of the progress message.
void ShowChallengeFailed(FailureType, std::string) { ShowFailure("PvpPanel/FailedSendFriendlyChallenge"); }
void ShowAbortFailed(FailureType, std::string) { ShowFailure("PvpPanel/FailedAbortFriendlyChallenge"); }

}

void FirebaseWrapper::RequestPVPMatch(const std::string& characterJson, OnSuccess<> onSuccess, OnFailure onFailure) {
    // The character travels as one JSON text under a single key, not as a nested map.
    Tell(*this, "requestPVPMatch", Value::MapOf({{"characterDataJson", characterJson}}), onSuccess, onFailure);
}

void FirebaseWrapper::CancelPVPMatchRequest(OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "cancelPVPMatchRequest", {}, onSuccess, onFailure);
}

void FirebaseWrapper::TakeTurnInActiveMatch(
    const std::string& matchId, const TurnData& turn, OnSuccess<std::string> onSuccess, OnFailure onFailure) {
    Value payload = MatchPayload(matchId);
    payload["turnData"] = turn.ToJson();
    // The reply's content isn't looked at: whatever Ask counts as a success reaches the caller as
    // the fixed text SUCCESS.
    Ask(*this, {"takeTurnInActiveMatch"}, payload, [](const Value&) { return "SUCCESS"; }, onSuccess, onFailure);
}

void FirebaseWrapper::ForfeitActiveMatch(const std::string& matchId, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "forfeitActiveMatch", MatchPayload(matchId), onSuccess, onFailure);
}

void FirebaseWrapper::WinActiveMatch(const std::string& matchId, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "winActiveMatch", MatchPayload(matchId), onSuccess, onFailure);
}

void FirebaseWrapper::ComplainAboutActiveMatch(
    const std::string& matchId, ActiveMatchComplaint complaint, OnSuccess<> onSuccess, OnFailure onFailure) {
    Value payload = MatchPayload(matchId);
    // The name goes out, not the number. Reordering the enumerators changes nothing for the
    // server, but renaming one does.
    payload["complaint"] = Engine::EnumName(complaint);
    Tell(*this, "complainAboutActiveMatch", payload, onSuccess, onFailure);
}

// Bound to the account, so two players on one device don't share an open question. For the user id
// u1 the stored key is "Question/Season Chest/u1".
static GiftQuestion AboutChest(const std::string& userId) { return GiftQuestion("Season Chest/" + userId); }

// Answered from the local prefs without asking the server, so it also holds after a restart.
bool FirebaseWrapper::IsSeasonalChestOnItsWay() const { return AboutChest(_userId).IsOpen(); }

void FirebaseWrapper::OpenSeasonalChest(OnSuccess<SeasonRewards> onSuccess, OnFailure onFailure) {
    // The chest's question goes along because its number stays the same while it is open: asking
    // again after a lost reply is then no second use.
    AskForGift(
        *this, {"openSeasonalChest", "No rewards found.", "Failed to parse rewards."}, AboutChest(_userId), {},
        [](const Value& reply) { return Read<SeasonRewards>(Needed(reply, "rewards")); }, onSuccess, onFailure);
}

// --- friendly challenges. A message without buttons must never be the last one ---

void FirebaseWrapper::SendFriendlyChallenge(const std::string& opponentId) {
    // Shown before the request goes out, so that the popup with the Abort button or the failure
    // notice comes after it and replaces it.
    ShowProgress("PvpPanel/SendingFriendlyChallenge");
    // The Abort button needs the match number, which only the reply brings. That is why the popup
    // gets its button here and not at the start.
    const OnSuccess<std::string> onSent = {this, [this](const std::string& matchId) {
                                               // Looked up anew, since the reply comes later and
                                               // the canvas may have gone by then.
                                               const auto canvas = ::UI::GlobalCanvas::Instance;
                                               if (!canvas || !canvas->ConfirmPopup()) return;
                                               // The popup's answer is ignored: Abort is the only
                                               // labelled button, so either value revokes the
                                               // challenge. The match number is captured by value
                                               // because the reference doesn't outlive this
                                               // callback.
                                               canvas->ConfirmPopup()->QueryInput(
                                                   LocalizationHelper::GetLocalizedString("PvpPanel/SendingFriendlyChallenge"),
                                                   {this, [this, matchId](bool) { AbortFriendlyChallengeRequest(matchId); }},
                                                   LocalizationHelper::GetLocalizedString("Abort"), "", ::UI::ConfirmButtonStyle::Red);
                                           }};
    Ask(
        *this, {"challengeFriendlyMatch"}, WithClient(Value::MapOf({{"opponentId", opponentId}})),
        [](const Value& reply) { return TextFormOf(Needed(reply, "matchId")); }, onSent, &ShowChallengeFailed);
}

void FirebaseWrapper::AbortFriendlyChallengeRequest(const std::string& matchId) {
    // Takes the Abort button away while the request runs, so it can't be pressed twice.
    ShowProgress("PvpPanel/AbortingFriendlyChallenge");
    Tell(*this, "revokeFriendlyChallenge", MatchPayload(matchId), {}, &ShowAbortFailed);
}

void FirebaseWrapper::RespondToFriendlyChallenge(const std::string& matchId, bool accept) {
    Value payload = MatchPayload(matchId);
    payload["response"] = accept ? "accept" : "reject";
    // Only a failed acceptance is reported; a failed rejection passes silently. Both branches are
    // written as OnFailure because the conditional needs one common type.
    Tell(*this, "respondToFriendlyChallenge", WithClient(payload), {}, accept ? OnFailure(&ShowChallengeFailed) : OnFailure());
}

}
