// Duels that players offer each other. What becomes of an offer stands in its document on the server, which tells both sides.
#include "engine/object/Enum.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/FriendlyChallengeData.h"
#include "game/battles/BattleController.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Settings.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/PvpPanel.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

namespace UI {

using ::Backend::FirebaseWrapper, ::Backend::FriendlyChallengeData;
using ::Battles::BattleController;
using ::Util::Analytics;
using ::Util::ExtensionMethods::StringExtensions::NoParse;
using ::Util::CoroutineManager::CoroutineManager;

// Which news may take the place of which.
static constexpr int Waiting = 50, Declined = 75, Question = 100, Accepted = 150;

// Goes through the instance at each call and keeps no reference, so every notice and question in
// this file shares one popup, and the priorities above settle which of them stands.
static ConfirmPopup& Popup() { return *GlobalCanvas::Instance->ConfirmPopup(); }

// Something that goes on by itself, and ends with the next news.
static void ShowProgress(const Engine::LocalizedString& text, int priority = 0) {
    // With no handler and no button text there is nothing to answer. The default priority 0 lies
    // below even Waiting, which is 50.
    Popup().QueryInput(text.Get(), {}, "", "", ConfirmButtonStyle::Green, priority);
}
static void ShowNews(const Engine::LocalizedString& text, int priority) {
    Popup().QueryInput(text.Get(), {}, "", ConfirmPopup::OkLocalizedString().Get(), ConfirmButtonStyle::Green, priority);
}

// --- what he does ---

// The other side fights the character as it is now.
Engine::Task<bool> PvpPanel::ShowCharacterToServer() {
    // Until ends on failure as well as on success, so the error is looked at before the result.
    // The notice is shown here, and callers only pass the false on.
    const auto upload = Hub()->SendCurrentCharacterDataAsync();
    co_await Engine::Until([upload] { return upload.HasEnded(); });
    const bool isDone = !upload.Error() && upload.IsDone();
    if (!isDone)
        ConfirmPopup::ShowNotice(
            ::Localization::LocalizationHelper::GetLocalizedString("PvpPanel/FailedSendFriendlyChallenge"), ConfirmPopupTextStyle::Exocet);
    co_return isDone;
}

// The id is taken by value because the coroutine goes on after the caller's string may be gone.
// The offer goes out only once the upload has succeeded, and true tells of that upload, not of the
// opponent's answer.
Engine::Task<bool> PvpPanel::SendFriendlyChallengeAsync(std::string opponentId) {
    ShowProgress(_sendingFriendlyChallengeLocalizedString);
    const bool isShown = co_await ShowCharacterToServer();
    if (isShown) FirebaseWrapper::Instance->SendFriendlyChallenge(opponentId);
    co_return isShown;
}

Engine::Task<bool> PvpPanel::RespondToFriendlyChallengeAsync(std::string matchId, bool accept) {
    // Only a yes needs the character on the server. If that upload fails, no answer is sent at all
    // and the offer stays open; a no skips both the notice and the upload.
    if (accept) {
        ShowProgress(_acceptingFriendlyChallengeLocalizedString);
        if (!co_await ShowCharacterToServer()) co_return false;
    }
    FirebaseWrapper::Instance->RespondToFriendlyChallenge(matchId, accept);
    co_return true;
}

// --- what he hears ---

// Else he isn't asked, and hears nothing of it.
static bool IsWelcome(const FriendlyChallengeData& challenge) {
    // Being subscribed to active matches means that an accepted duel is already awaited, so a
    // second offer would cut into it.
    return !BattleController::IsDuelUnderWay() && !FirebaseWrapper::Instance->IsSubscribedToActiveMatches() &&
        !::Backend::BlockedPlayersManager::IsPlayerBlocked(challenge.challenger.uid) && ::Settings::FriendlyChallenges.IsOn();
}

// Called for each change of an offer's document, on both sides. The order of the tests counts: an
// offer that is both revoked and accepted is treated as revoked, and only one with none of the
// three marks is still open, to be answered by the opponent or waited on by the challenger.
void PvpPanel::OnFriendlyChallengeChanged(Engine::Shared<FriendlyChallengeData> challenge, Engine::DocumentChange::Kind change) {
    Analytics::LogToCrashlytics("Friendly Challenge Changed!\n" + challenge->ToString());
    Analytics::LogToCrashlytics("Type: " + std::string(Engine::EnumName(change)));
    if (change == Engine::DocumentChange::Kind::Removed) return;
    const std::string& me = FirebaseWrapper::Instance->UserID();
    const bool isChallenger = challenge->challenger.uid == me, isOpponent = challenge->opponent.uid == me;
    if (challenge->rejected) {
        if (isChallenger) ShowNews(_challengeDeclinedLocalizedString, Declined);
    } else if (challenge->revoked) {
        // The popup doesn't know which offer it asks about, so its text is compared with the
        // question built anew. Both must come from QuestionAbout, or an open question would no
        // longer be recognised.
        const bool isAsked = Popup().IsShown() && Popup().Text() == QuestionAbout(*challenge);
        // The challenger's own waiting notice just goes away. The opponent is told only if the
        // question is still before him or he would have been asked anyway; an offer that was
        // turned down unseen is also withdrawn unseen.
        if (!isOpponent) Popup().ResetAndHide();
        else if (isAsked || IsWelcome(*challenge)) ShowNews(_challengeRevokedLocalizedString, Question);
    } else if (challenge->accepted) AwaitAcceptedMatch(*challenge);
    else if (isOpponent) AnswerChallenge(*challenge);
    else if (isChallenger) {
        // The id is copied because the popup may answer long after this call. The bool is ignored,
        // since the only button is the one that aborts.
        const auto revoke = [id = challenge->matchID](bool) { FirebaseWrapper::Instance->AbortFriendlyChallengeRequest(id); };
        Popup().QueryInput(_challengingLocalizedString.Get(NoParse(challenge->opponent.displayName)), {this, revoke},
            _abortLocalizedString.Get(), "", ConfirmButtonStyle::Red, Waiting);
    }
}

std::string PvpPanel::QuestionAbout(const FriendlyChallengeData& challenge) const {
    const int rank = ::Util::Formulas::GetSeasonRank(challenge.challenger.rating);
    return _confirmFriendlyChallengeLocalizedString.Get(NoParse(challenge.challenger.displayName), rank);
}

void PvpPanel::AnswerChallenge(const FriendlyChallengeData& challenge) {
    const std::string id = challenge.matchID;
    // An offer that isn't welcome is declined at once and without a popup, so the challenger
    // needn't wait for someone who was never asked.
    if (!IsWelcome(challenge)) {
        RespondToFriendlyChallengeAsync(id, false);
        return;
    }
    // The popup's answer is passed on as it is: true accepts and uploads the character first,
    // false declines. The id is captured by value, as the challenge may be gone by then.
    Popup().QueryInput(QuestionAbout(challenge), {this, [this, id](bool accepts) { RespondToFriendlyChallengeAsync(id, accepts); }},
        _acceptLocalizedString.Get(), _declineLocalizedString.Get(), ConfirmButtonStyle::Green, Question);
}

void PvpPanel::AwaitAcceptedMatch(const FriendlyChallengeData& challenge) {
    const auto backend = FirebaseWrapper::Instance;
    const bool isChallenger = challenge.challenger.uid == backend->UserID();
    // Two who challenge each other hear of both offers, and wait once.
    if (BattleController::IsDuelUnderWay() || backend->IsSubscribedToActiveMatches()) return;
    ShowProgress(isChallenger ? _yourChallengeAcceptedLocalizedString : _challengeAcceptedLocalizedString, Accepted);
    // Whoever hears of it late is still awaited: the town gives both a minute for the first turn. An older duel, which broke off, isn't meant.
    constexpr std::int64_t ForFirstTurn = 60'000;
    // The offer's own time is the limit, and an equal time still counts. For an offer made at
    // 5000, a match created at 5200 is taken and one from 4800 is passed over.
    const auto onStarted = [this, since = challenge.timestamp](const Engine::Shared<::Backend::ActiveMatchMessage>& match) {
        if (match->createdAtUnix >= since) OnMatchStarted(match);
    };
    backend->SubscribeToMatchStarted(backend->UserID(), {this, onStarted}, {this, &PvpPanel::OnMatchChanged}, ForFirstTurn);
    // An earlier wait must end first, or its timer would cut off the new listeners. If one began
    // at 0 s and another at 40 s, the old one would unsubscribe at 60 s, only 20 s into the new
    // wait.
    CoroutineManager::StopRoutine(_matchWait);
    // The query's number is read after ShowProgress, so it is that of the notice just put up.
    _matchWait = CoroutineManager::StartRoutine(GiveUpOnAcceptedMatch(Popup().CurrentQuery()));
}

// The notice has no button, and while he listens he can't search.
Engine::Routine PvpPanel::GiveUpOnAcceptedMatch(int notice) {
    constexpr double Patience = 60;
    co_await Engine::RealSeconds(Patience);
    FirebaseWrapper::Instance->UnsubscribeFromActiveMatchListeners();
    // By now the popup may show something newer, which has another number and is left alone.
    if (Popup().CurrentQuery() == notice) Popup().ResetAndHide();
}

}
