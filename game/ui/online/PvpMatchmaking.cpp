// How the panel finds an opponent, and what follows when the duel is over.
#include "engine/object/Format.h"
#include "engine/ui/UiText.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/StartupData.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Achievement.h"
#include "game/progression/AchievementsManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/LoadingWindowScope.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/online/BackendTasks.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/PostMatchResultsPopup.h"
#include "game/ui/online/PvpPanel.h"

namespace UI {

using ::Backend::ActiveMatchMessage, ::Backend::FailureType, ::Backend::FirebaseWrapper, ::Backend::MatchState, ::Backend::MatchType;
using ::Battles::BattleController;
using ::Core::Signals::Signals;
using ::Util::Analytics;
using ::Util::CoroutineManager::CoroutineManager;
using Match = Engine::Shared<ActiveMatchMessage>;

static void Notice(const std::string& text) { ConfirmPopup::ShowNotice(text, ConfirmPopupTextStyle::Exocet); }

static void LogMatch(const char* what, const ActiveMatchMessage& match) {
    Analytics::LogToCrashlytics(what);
    Analytics::LogToCrashlytics(Engine::Format("playerA ID: {0}, playerB ID: {1}, matchID: {2}, currentTurn: {3}, turnIndex: {4}",
        match.playerA.uid, match.playerB.uid, match.id, match.currentTurn, match.turnIndex));
}

// --- the search ---

void PvpPanel::FindMatch() {
    const auto backend = FirebaseWrapper::Instance;
    // These conditions end the call without a word, while the next two tell the player why he
    // can't search. SendSearch needs the user for his shown name.
    if (!IsPvpUnlocked() || _isAbortingSearch || !UserData()) return;
    if (backend->IsSubscribedToActiveMatches() || BattleController::IsDuelUnderWay()) return Notice(_canNotQueuePvpLocalizedString.Get());
    if (::World::Dungeons::DungeonManager::IsInDungeon()) return Notice(_canNotQueuePvpInDungeonLocalizedString.Get());
    // Must come before WaitForMatch is started: that routine loops only while _isSearching is set,
    // and this call sets it.
    ShowSearch(true);
    ShowSearchingText(_searchingForMatchLocalizedString);
    SendSearch();
    // An opponent may wait already: his match is there before the answer.
    backend->SubscribeToMatchStarted(backend->UserID(), {this, &PvpPanel::OnMatchStarted}, {this, &PvpPanel::OnMatchChanged});
    CoroutineManager::StopRoutine(_matchWait);
    _matchWait = CoroutineManager::StartRoutine(WaitForMatch());
}

void PvpPanel::SendSearch() {
    const auto user = UserData();
    // Marks a search that could not be sent. WaitForMatch looks at the flag every five seconds and
    // calls SendSearch again, so neither this case nor the error callback below has to end the
    // search.
    _isSearchLost = !user;  // while the hub asks again who he is
    if (!user) return;
    auto character = ::Services::Instance->Player->GetOnlineCharacterDTO();
    character.Name = user->displayName;
    FirebaseWrapper::Instance->RequestPVPMatch(character.ToJson(), {[] { Analytics::LogToCrashlytics("RequestPVPMatch success!"); }},
        {this, [this](FailureType, const std::string& error) {
             _isSearchLost = true;
             Analytics::LogErrorToCrashlytics("RequestPVPMatch error: " + error);
         }});
}

Engine::Task<bool> PvpPanel::RequestPVPMatchAsync(std::string characterJson) {
    // Turns the pair of callbacks into one task. It leaves the panel's search flags alone, so none
    // of the retrying of SendSearch applies here.
    return AskBackend<bool>([&](auto done, auto failed) {
        const auto backend = FirebaseWrapper::Instance;
        backend->RequestPVPMatch(characterJson, {backend, [done] { done(true); }}, failed);
    });
}

void PvpPanel::ShowSearch(bool isSearching) {
    // The flag and the two roots change together here, because WaitForMatch, AbortSearch and
    // OnDestroyed go by the flag while OnEnabled goes by the root.
    _isSearching = isSearching;
    _searchingForAMatchRoot->SetActive(isSearching);
    _findMatchRoot->SetActive(!isSearching && IsPvpUnlocked());
    if (!isSearching) CoroutineManager::StopRoutine(_searchingLabel);
}

void PvpPanel::ShowSearchingText(const Engine::LocalizedString& text) {
    _searchingText = text;
    CoroutineManager::StopRoutine(_searchingLabel);
    _searchingLabel = {};
    // The label's routine runs on the panel itself, so it is not started while the panel is
    // hidden. The text is kept above, and OnEnabled passes it in again when the panel comes back.
    if (IsActiveAndEnabled()) _searchingLabel = StartRoutine(UpdateSearchingForAMatchLabel(text.Get()));
}

Engine::Routine PvpPanel::UpdateSearchingForAMatchLabel(std::string baseText) {
    // Runs until it is stopped from outside. With three entries in _progressDots the index goes 0,
    // 1, 2, 0. The text is taken by value, so the routine keeps its own copy across the waits.
    for (std::size_t i = 0;; i = (i + 1) % _progressDots.size()) {
        _searchingForAMatchLabel->SetText(baseText + _progressDots[i]);
        co_await Engine::Seconds(0.5);
    }
}

// Again and again if he can't be taken off the list.
Engine::Routine PvpPanel::WaitForMatch() {
    constexpr int Patience = 300, Pause = 5;
    while (_isSearching) {
        // One round is 300 / 5 = 60 steps, about five minutes, before the search is given up.
        for (int waited = 0; waited < Patience; waited += Pause) {
            co_await Engine::Seconds(Pause);
            // The time still counts while a cancellation is on its way, but nothing is sent: a new
            // request could put him back on the list he is leaving.
            if (_isAbortingSearch) continue;
            if (_isSearchLost) SendSearch();                        // nobody waits for what the server never heard
            else FirebaseWrapper::Instance->FetchUserData({}, {});  // it looks again for an opponent when it is asked for anything
        }
        Analytics::LogToCrashlytics("Match request timed out!");
        AbortSearch();
        ::UIManager::Current()->ConfirmPopup->Tell(_noPvpMatchFoundLocalizedString.Get());
        // Waits for the answer to the cancellation. If it worked, onAborted has cleared
        // _isSearching and stopped this routine; if it failed, _isSearching is still set and
        // another round begins.
        co_await Engine::Until([this] { return !_isAbortingSearch; });
    }
}

void PvpPanel::AbortSearch() {
    if (_isAbortingSearch || !_isSearching) return;
    const auto onAborted = [this] {
        _isAbortingSearch = false;
        // OnMatchStarted has then already ended the search, and the duel still needs the match
        // listeners that the next line would remove.
        if (BattleController::IsDuelUnderWay()) return;  // he was found just before
        FirebaseWrapper::Instance->UnsubscribeFromActiveMatchListeners();
        ShowSearch(false);
        CoroutineManager::StopRoutine(_matchWait);
        Analytics::LogToCrashlytics("CancelPVPMatchRequest success!");
    };
    const auto onFailed = [this](FailureType type, const std::string& error) {
        _isAbortingSearch = false;
        _isSearchLost = true;  // whatever the server has made of it
        ShowSearchingText(_searchingForMatchLocalizedString);
        Notice(_failedAbortSearchLocalizedString.Get(ReasonForPlayer(type, error)));
        Analytics::LogErrorToCrashlytics("CancelPVPMatchRequest error: " + error);
    };
    // Set before the request goes out, since both callbacks clear it. Until then FindMatch and a
    // second AbortSearch return at once.
    _isAbortingSearch = true;
    ShowSearchingText(_abortingSearchLocalizedString);
    FirebaseWrapper::Instance->CancelPVPMatchRequest({this, onAborted}, {this, onFailed});
}

// --- the match ---

void PvpPanel::OnMatchStarted(Match match) {
    const auto duel = BattleController::PVPInstance;
    // A second match is logged and dropped, so the running duel keeps its own. A duel that is
    // merely scheduled may have no message yet, hence "None".
    if (BattleController::IsDuelUnderWay()) {
        const Match active = duel->ActiveMatch();
        return Analytics::LogExceptionToCrashlytics(Engine::Format(
            "OnMatchStarted called while a PVP battle is already active or scheduled! Already active MatchID: {0}, Trying to "
            "start MatchID: {1}.",
            active ? active->id : "None", match->id));
    }
    // It ended before it could begin here. Nobody looks for an opponent for him any more, so he asks again.
    if (match->matchState == MatchState::COMPLETED) {
        // The listeners stay subscribed, so the next match arrives here the same way. While he is
        // leaving the list, no new request is made.
        if (_isSearching && !_isAbortingSearch) SendSearch();
        return;
    }
    LogMatch("Match started!", *match);
    CoroutineManager::StopRoutine(_matchWait);
    ShowSearch(false);
    // Must follow ShowSearch(false), which shows this root again when duels are unlocked.
    // OnBattleFinished brings it back by the same call.
    _findMatchRoot->SetActive(false);  // until it is over
    duel->StartPvpFight(match);
    // Added once for each duel that starts and removed when it finishes; without the removal, a
    // second duel would be counted twice.
    Signals::Get<::Core::Signals::OnBattleFinished>().AddListener(Engine::Bind<&PvpPanel::OnBattleFinished>(this));
    GlobalCanvas::Instance->ConfirmPopup()->ResetAndHide();
    if (const auto inspection = ::UIManager::Current()->InspectOnlineCharacter) inspection->CloseButtonPressed();
}

void PvpPanel::OnMatchChanged(Match match) {
    LogMatch("Match changed!", *match);
    BattleController::PVPInstance->QueueActiveMatchMessage(match);
}

// --- afterwards ---

static std::string TitleOfResults(const BattleController& battle) {
    using ::Localization::LocalizationHelper;
    // Equal flags, both set or both clear, mean that there is no single winner, so the title names
    // nobody.
    if (battle.PlayerWon == battle.OpponentWon) return LocalizationHelper::GetLocalizedString("PvpPanel/Results");
    return LocalizationHelper::GetLocalizedString(
        battle.PlayerWon ? "PvpPanel/Results/Won" : "PvpPanel/Results/Lost", battle.Opponent->ShownName());
}

void PvpPanel::OnBattleFinished(Engine::Ref<BattleController> battle, MatchType type) {
    // The signal also reports other battles. Returning here keeps the listener in place until the
    // duel itself is over.
    if (battle != BattleController::PVPInstance) return;
    FirebaseWrapper::Instance->UnsubscribeFromActiveMatchListeners();
    Signals::Get<::Core::Signals::OnBattleFinished>().RemoveListener(Engine::Bind<&PvpPanel::OnBattleFinished>(this));
    ShowSearch(false);
    // A friendly duel ends here: it is not counted, and no results are shown.
    if (type == MatchType::FRIENDLY) return;
    CountRankedMatch(*battle);
    CoroutineManager::StopRoutine(_results);
    // The title is made now and handed over as text, so the routine needs nothing from the battle
    // after its wait for the server.
    _results = CoroutineManager::StartRoutine(PostMatchResultsRoutine(TitleOfResults(*battle)));
}

void PvpPanel::CountRankedMatch(const BattleController& battle) {
    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    if (!save || !save->dailyStats) return;
    DailyStats& today = *save->dailyStats;
    // A sole victory adds a win for today, a win in the save and a participation. A defeat adds
    // the participation alone. If neither side has won, nothing is counted; if both have, it is a
    // participation without a win.
    if (battle.PlayerWon && !battle.OpponentWon) {
        today.SetPvpWins(today.PvpWins() + 1);
        ++save->pvpWins;
        ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_PVPWIN);
    }
    if (battle.PlayerWon || battle.OpponentWon) today.SetPvpParticipations(today.PvpParticipations() + 1);
}

Engine::Routine PvpPanel::PostMatchResultsRoutine(std::string title) {
    const auto before = UserData();
    if (!before) co_return;
    // Copied as a number before the fetch, so that it stays the old rating whatever happens to the
    // record meanwhile.
    const int previousRating = before->rating;
    {
        // The inner block ends the window's life before the results popup opens.
        const LoadingWindowScope window(_pleaseWaitLocalizedString.Get());
        const auto news = Hub()->FetchNewStartupData();
        co_await news;
        (void)news.Error();  // the old record stays, and is shown
    }
    UpdatePanel();
    _postMatchResultsPopup->SetTitle(title);
    // None while the hub asks again who he is.
    if (const auto now = UserData()) _postMatchResultsPopup->ShowResults(previousRating, now->rating);
}

}
