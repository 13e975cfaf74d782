/*
 * Runs the duel panel: it waits for the player's and the season's records, shows rank, teeth,
 * chest and timers, and opens the chest and the lists of figures. Its records come from the chat
 * hub through static getters that may return null at any time, so methods ask for them afresh
 * instead of storing them. Routines that must go on while the panel is hidden run at
 * CoroutineManager and are stopped in OnDestroyed; those started on the panel itself are started
 * again in OnEnabled. WaitForUserData leads to ShowSeason, whose routine then switches between
 * content and loading text.
 */
#include "game/ui/online/PvpPanel.h"

#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/PVPSeasonData.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/backend/SeasonRewards.h"
#include "game/backend/StartupData.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/input/GameInput.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/menus/LabelValueTextCollectionPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/ui/online/PostMatchResultsPopup.h"
#include "game/util/Formulas.h"

#include <algorithm>

REFLECT(UI::PvpPanel, Engine::Component)
    FIELD(_loadingLabel)
    FIELD(_contentRoot)
    FIELD(_rankLabel)
    FIELD(_winsAndLossesLabel)
    FIELD(_teeth)
    FIELD(_chestLabel)
    FIELD(_chestLockedImage)
    FIELD(_chestUnlockedImage)
    FIELD(_chestOpenButtonRoot)
    FIELD(_seasonEndsInLabel)
    FIELD(_findMatchRoot)
    FIELD(_searchingForAMatchRoot)
    FIELD(_searchingForAMatchLabel)
    FIELD(_serverTimeLabel)
    FIELD(_statsPopup)
    FIELD(_postMatchResultsPopup)
    FIELD(_openSeasonChestSound)
    FIELD(_findMatchButton)
    FIELD(_abortSearchButton)
    FIELD(_leaderboardButton)
    FIELD(_maridEffectsButton)
    FIELD(_seasonStatsButton)
    FIELD(_openChestButton)
    FIELD(_progressDots)
    FIELD(_initializingChatAndPvpLocalizedString)
    FIELD(_nobodyAnswersLocalizedString)
    FIELD(_pvpDisabledLocalizedString)
    FIELD(_seasonEndingLocalizedString)
    FIELD(_pleaseWaitLocalizedString)
    FIELD(_rankLocalizedString)
    FIELD(_winsAndLossesLocalizedString)
    FIELD(_seasonEndsInDaysHoursLocalizedString)
    FIELD(_seasonEndsInHoursMinutesLocalizedString)
    FIELD(_seasonEndsInMinutesSecondsLocalizedString)
    FIELD(_serverTimeLocalizedString)
    FIELD(_searchingForMatchLocalizedString)
    FIELD(_abortingSearchLocalizedString)
    FIELD(_failedAbortSearchLocalizedString)
    FIELD(_noPvpMatchFoundLocalizedString)
    FIELD(_canNotQueuePvpLocalizedString)
    FIELD(_canNotQueuePvpInDungeonLocalizedString)
    FIELD(_canNotOpenChestLocalizedString)
    FIELD(_seasonRewardsPopupLocalizedString)
    FIELD(_seasonStatsLocalizedString)
    FIELD(_winsLocalizedString)
    FIELD(_lossesLocalizedString)
    FIELD(_winRateLocalizedString)
    FIELD(_winStreakLocalizedString)
    FIELD(_lifetimeWinsLocalizedString)
    FIELD(_maridEffectsLocalizedString)
    FIELD(_maridUsualLocalizedString)
    FIELD(_maridHealthLocalizedString)
    FIELD(_maridDamageLocalizedString)
    FIELD(_maridCritDamageLocalizedString)
    FIELD(_maridCritChanceLocalizedString)
    FIELD(_maridStunBuildupLocalizedString)
    FIELD(_maridBlockChanceLocalizedString)
    FIELD(_maridDodgeChanceLocalizedString)
    FIELD(_maridPotionEfficiencyLocalizedString)
    FIELD(_maridAfterlifeHealEfficiencyLocalizedString)
    FIELD(_maridBiteHealEfficiencyLocalizedString)
    FIELD(_sendingFriendlyChallengeLocalizedString)
    FIELD(_acceptingFriendlyChallengeLocalizedString)
    FIELD(_confirmFriendlyChallengeLocalizedString)
    FIELD(_acceptLocalizedString)
    FIELD(_declineLocalizedString)
    FIELD(_challengingLocalizedString)
    FIELD(_abortLocalizedString)
    FIELD(_challengeDeclinedLocalizedString)
    FIELD(_challengeRevokedLocalizedString)
    FIELD(_yourChallengeAcceptedLocalizedString)
    FIELD(_challengeAcceptedLocalizedString)
    OPERATION(FindMatch)
    OPERATION(AbortSearch)
    OPERATION(TryOpenSeasonChest)
    OPERATION(OpenSeasonStats)
    OPERATION(OpenEffectsOfMaridsConnection)
    OPERATION(OpenLeaderboard)
END

namespace UI {

using ::Backend::FirebaseWrapper;
using ::Core::SaveManager;
using ::Core::Signals::QuestProgressed;
using ::Core::Signals::Signals;
using ::Util::Formulas;
using ::Util::CoroutineManager::CoroutineManager;
using Engine::DateTime, Engine::TimeSpan;

static void Notice(const std::string& text, ConfirmPopup::OnAnswer callback = {}) {
    ConfirmPopup::ShowNotice(text, ConfirmPopupTextStyle::Exocet, std::move(callback));
}

// --- who asks, and what he may ask for ---

Engine::Ref<Chat::ChatView> PvpPanel::Hub() {
    // Null as long as there is no interface. UserData and PvpSeasonData pass that on as null, so
    // callers have one check to make for a missing hub and a missing record.
    const auto interface = ::UIManager::Current();
    return interface ? interface->ChatView : Engine::Ref<Chat::ChatView>();
}

Engine::Shared<::Backend::UserData> PvpPanel::UserData() {
    const auto hub = Hub();
    return hub ? hub->UserData() : nullptr;
}

Engine::Shared<::Backend::PVPSeasonData> PvpPanel::PvpSeasonData() {
    const auto hub = Hub();
    return hub ? hub->PvpSeasonData() : nullptr;
}

bool PvpPanel::IsPvpUnlocked() {
    const auto settings = ::Backend::RemoteConfigManager::Instance;
    // Without the remote settings duels count as locked. The answer can change during play, so it
    // is asked again at each use.
    return settings && settings->IsPvpEnabled();
}

// --- its life ---

void PvpPanel::OnEnabled() {
    _cursor.Leave();
    StartRoutine(UpdateTimers());
    // ShowSearchingText starts no dots while the panel is hidden, so a search that went on
    // meanwhile gets its moving label back here.
    if (_searchingForAMatchRoot->IsActive()) ShowSearchingText(_searchingText);
}

// The hub switches the panel on for a frame as soon as it opens: challenges reach the player from then on, whatever tab he looks at.
void PvpPanel::OnStarted() {
    // Started at CoroutineManager, not on the panel, because the panel may be hidden again after a
    // single frame and the wait has to go on.
    _userDataWait = CoroutineManager::StartRoutine(WaitForUserData());
    if (!IsPvpUnlocked()) {
        // While duels are locked, each quest progress is taken as an occasion to ask again;
        // OnQuestProgressed removes itself once they are unlocked.
        _findMatchRoot->SetActive(false);
        Signals::Get<QuestProgressed>().AddListener(Engine::Bind<&PvpPanel::OnQuestProgressed>(this));
    }
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&PvpPanel::OnLocaleChanged>(this));
}

void PvpPanel::OnDestroyed() {
    // CoroutineManager does not belong to this panel, so its routines would go on using the
    // panel's members after it is gone.
    for (const auto& routine : {_userDataWait, _searchingLabel, _matchWait, _seasonEnd, _results}) CoroutineManager::StopRoutine(routine);
    // The backend outlives the world.
    const auto backend = FirebaseWrapper::Instance;
    if (!backend) return;
    // Both subscriptions call back into this panel, so they must end with it.
    backend->UnsubscribeFromActiveMatchListeners();
    backend->UnsubscribeFromFriendlyChallengeListeners();
    // Whoever leaves must not be found any more: he would lose a duel that he never sees.
    if (_isSearching) backend->CancelPVPMatchRequest({}, {});
}

void PvpPanel::OnFrame() { NavigateWithGamepad(); }

Engine::Routine PvpPanel::WaitForUserData() {
    while (!UserData() || !PvpSeasonData()) {
        const auto hub = Hub();
        const auto& text = hub && hub->HasNoAnswer() ? _nobodyAnswersLocalizedString : _initializingChatAndPvpLocalizedString;
        // The loop comes by every frame; the label is touched only when the reason for waiting has
        // changed, for instance when the hub stops getting answers.
        if (text != _loadingText) ShowLoading(text);
        co_await Engine::NextFrame();
    }
    // WaitForUserData shows the season once, at the start. If duels are unlocked later,
    // OnQuestProgressed does it instead.
    if (IsPvpUnlocked()) ShowSeason();
    else ShowLoading(_pvpDisabledLocalizedString);
    // Whoever was signed out comes back as somebody else.
    while (const auto backend = FirebaseWrapper::Instance) {
        const std::string me = backend->UserID();
        backend->SubscribeToFriendlyChallenges(me, {this, &PvpPanel::OnFriendlyChallengeChanged});
        // An empty ID does not end the wait: if the ID goes from A to empty to B, the subscription
        // for A stays until B appears and is then replaced. The wait also ends when the backend is
        // gone, which the next line checks before using it.
        co_await Engine::Until([backend, me] { return !backend || (!backend->UserID().empty() && backend->UserID() != me); });
        if (backend) backend->UnsubscribeFromFriendlyChallengeListeners();
    }
}

// Duels may be switched on while he plays.
void PvpPanel::OnQuestProgressed(Engine::Shared<::QuestSystem::Quest>) {
    if (!IsPvpUnlocked()) return;
    ShowSeason();
    Signals::Get<QuestProgressed>().RemoveListener(Engine::Bind<&PvpPanel::OnQuestProgressed>(this));
}

void PvpPanel::ShowSeason() {
    // A search may already be running when the season is shown, and then the button must stay
    // hidden.
    _findMatchRoot->SetActive(!_isSearching);
    // Two season routines at once would both switch the content and both ask the server, so the
    // old one goes first.
    CoroutineManager::StopRoutine(_seasonEnd);
    _seasonEnd = CoroutineManager::StartRoutine(SeasonRoutine());
}

void PvpPanel::OnLocaleChanged() {
    // The texts are kept as localized strings, not as finished words, so that they can be looked
    // up again in the new language.
    _loadingLabel->SetText(_loadingText.Get());
    if (_isSearching) ShowSearchingText(_searchingText);
    if (UserData() && PvpSeasonData()) UpdatePanel();
}

void PvpPanel::ShowLoading(const Engine::LocalizedString& text) {
    // Remembered for OnLocaleChanged and for the comparison in WaitForUserData.
    _loadingText = text;
    _loadingLabel->SetText(text.Get());
    ShowContent(false);
}

void PvpPanel::ShowContent(bool isShown) {
    // Exactly one of the two is switched on, so the loading text never lies over the content.
    _contentRoot->SetActive(isShown);
    _loadingLabel->Owner().SetActive(!isShown);
}

// --- how he stands ---

void PvpPanel::ShowTooth(const ImageAndEffect& tooth, bool isFilled) {
    // The popup's ChangeTooth moves colour and factor towards these same values; if one place
    // changes, the other must follow, or a tooth looks different after its animation.
    tooth.Image->SetColor(isFilled ? Engine::Color::White : UnfilledTeethColor);
    tooth.Effect->SetFactor(isFilled ? 0 : 1);
}

void PvpPanel::UpdatePanel() {
    const auto user = UserData();
    // Without a user the labels keep what they showed last.
    if (!user) return;
    _rankLabel->SetText(_rankLocalizedString.Get(Formulas::GetSeasonRank(user->rating)));
    _winsAndLossesLabel->SetText(_winsAndLossesLocalizedString.Get(user->wins, user->losses));
    // Teeth count from zero: a result of 3 fills teeth 0, 1 and 2 and leaves the rest empty.
    for (std::size_t i = 0; i < _teeth.size(); ++i) ShowTooth(_teeth[i], static_cast<int>(i) < Formulas::GetSeasonTeeth(user->rating));
    ShowChest();
    ShowTimers();
}

void PvpPanel::ShowTimers() {
    const auto season = PvpSeasonData();
    if (!season) return;
    // Never below zero, so that a season that has just ended shows no negative time until
    // SeasonRoutine hides the content.
    const TimeSpan left = std::max(season->SeasonEndsAt() - DateTime::UtcNow(), TimeSpan());
    const int number = season->currentSeason;
    // The two largest fitting units are shown: 2 days and 5 hours as days and hours, 90 minutes as
    // 1 hour 30 minutes, 90 seconds as 1 minute 30 seconds.
    _seasonEndsInLabel->SetText(left > TimeSpan::FromDays(1) ? _seasonEndsInDaysHoursLocalizedString.Get(number, left.Days(), left.Hours())
            : left > TimeSpan::FromHours(1) ? _seasonEndsInHoursMinutesLocalizedString.Get(number, left.Hours(), left.Minutes())
                                            : _seasonEndsInMinutesSecondsLocalizedString.Get(number, left.Minutes(), left.Seconds()));
    const Engine::Culture& culture = Engine::Localization::SelectedLocale().GetCulture();
    // The time is UTC, written the way the chosen language writes a short time.
    _serverTimeLabel->SetText(_serverTimeLocalizedString.Get(culture.ShortTime(DateTime::UtcNow())));
}

Engine::Routine PvpPanel::UpdateTimers() {
    // Needed once, before the first display; should the season's record vanish later, ShowTimers
    // returns early and the loop goes on.
    co_await Engine::Until([] { return static_cast<bool>(PvpSeasonData()); });
    while (true) {
        ShowTimers();
        co_await Engine::Seconds(1);
    }
}

// For a moment there is none: the server closes the old season and counts its chests.
Engine::Routine PvpPanel::SeasonRoutine() {
    constexpr double MinutesOfClosing = 10, SecondsBetweenQuestions = 60;
    // Reads the season's record without a check, so each use below tests PvpSeasonData first.
    const auto isOver = [] { return DateTime::UtcNow() > PvpSeasonData()->SeasonEndsAt(); };
    while (true) {
        co_await Engine::Until([] { return UserData() && PvpSeasonData(); });
        UpdatePanel();
        ShowContent(true);
        // The end is read anew at each test, so a record that arrives with a later end simply
        // prolongs the wait.
        co_await Engine::Until([isOver] { return PvpSeasonData() && isOver(); });
        // Fixed here as a value, because the record may change or vanish during the wait. A season
        // that ends at 12:00 is asked about from 12:10 on.
        const DateTime closed = PvpSeasonData()->SeasonEndsAt() + TimeSpan::FromMinutes(MinutesOfClosing);
        ShowLoading(_seasonEndingLocalizedString);
        co_await Engine::Until([closed] { return DateTime::UtcNow() > closed; });
        while (true) {
            const auto news = Hub()->FetchNewStartupData();
            co_await news;
            // An answer without an error is not enough: the server may still send the old season.
            // Only a season that has not ended leads back to the outer loop, which shows the
            // content; otherwise the next question follows a minute later.
            if (!news.Error() && PvpSeasonData() && !isOver()) break;
            co_await Engine::RealSeconds(SecondsBetweenQuestions);
        }
    }
}

// --- the season's chest ---

static bool HasChestToOpen(const ::Backend::UserData& user) {
    // Either sign is enough: the flag in the user's record, or the backend's word that a chest is
    // on its way.
    return user.hasSeasonalChestToOpen || FirebaseWrapper::Instance->IsSeasonalChestOnItsWay();
}

void PvpPanel::ShowChest() {
    const auto user = UserData();
    if (!user) return;
    const bool canOpen = HasChestToOpen(*user);
    _chestLockedImage->SetActive(true);
    _chestUnlockedImage->SetActive(false);
    _chestOpenButtonRoot->SetActive(canOpen);
    // A chest that can be opened belongs to the last season, so its label shows the rank reached
    // then; otherwise it shows the present rank.
    _chestLabel->SetText(std::to_string(Formulas::GetSeasonRank(canOpen ? user->lastSeasonRating : user->rating)));
}

void PvpPanel::TryOpenSeasonChest() {
    const auto user = UserData();
    // The button's visibility serves as the lock: it is hidden below before the request goes out,
    // so a second call returns here until ShowChest brings it back.
    if (!user || !HasChestToOpen(*user) || !_chestOpenButtonRoot->IsActive()) return;  // once at a time
    // What is in it must be in the save at once.
    if (!SaveManager::Instance->CanSave() || ::World::Dungeons::DungeonManager::IsInDungeon())
        return Notice(_canNotOpenChestLocalizedString.Get());
    _chestOpenButtonRoot->SetActive(false);
    GlobalCanvas::Instance->ShowLoadingWindow(_pleaseWaitLocalizedString.Get());
    FirebaseWrapper::Instance->OpenSeasonalChest(
        {this, &PvpPanel::OnChestOpened}, {this, [this](::Backend::FailureType, const std::string&) {
                                               GlobalCanvas::Instance->HideLoadingWindow();
                                               // After a failure this shows the button again if
                                               // there is still a chest, so that he can try once
                                               // more.
                                               ShowChest();
                                           }});
}

void PvpPanel::OnChestOpened(::Backend::SeasonRewards rewards) {
    static const std::string Source = "PvP Season Reward";
    GlobalCanvas::Instance->HideLoadingWindow();
    // The hub may just be asking again who he is: what he has won is his all the same.
    if (const auto user = UserData()) user->hasSeasonalChestToOpen = false;
    // Must come before the images are switched: ShowChest always sets the chest to locked and
    // would undo the open look.
    ShowChest();
    // It stands open until he has seen what was in it.
    _chestLockedImage->SetActive(false);
    _chestUnlockedImage->SetActive(true);
    const auto player = ::Services::Instance->Player;
    player->AddResource(ResourceType::Gold, rewards.gold, Source);
    player->AddResource(ResourceType::Shards, rewards.shards, Source);
    // Saved after both resources are added, so that one save holds the whole reward.
    if (SaveManager::AutoSaveEnabled()) SaveManager::Instance->SaveData(false, false);
    // When the notice is answered, ShowChest closes the chest again. The callback is tied to this
    // panel.
    Notice(_seasonRewardsPopupLocalizedString.Get(rewards.gold, rewards.shards), {this, [this](bool) { ShowChest(); }});
    Engine::Sound::Play(_openSeasonChestSound);
}

// --- what he can look up ---

void PvpPanel::OpenSeasonStats() {
    const auto user = UserData();
    if (!user) return;
    const auto add = [this](const Engine::LocalizedString& name, const std::string& value) { _statsPopup->AddEntry(name.Get(), value); };
    const int fights = user->wins + user->losses;
    // Without a fight the rate is 0 instead of a division by zero. The casts keep the fraction: 3
    // wins and 1 loss give 75, where whole numbers would give 0.
    const float winRate = fights == 0 ? 0 : static_cast<float>(user->wins) / static_cast<float>(fights) * 100;
    // The popup is shared with OpenEffectsOfMaridsConnection, so the entries of the last opening
    // must go first.
    _statsPopup->ClearEntries();
    _statsPopup->SetHeader(_seasonStatsLocalizedString.Get());
    add(_winsLocalizedString, std::to_string(user->wins));
    add(_lossesLocalizedString, std::to_string(user->losses));
    add(_winRateLocalizedString, Engine::FormatNumber(winRate, "F2", Engine::Localization::SelectedLocale().GetCulture()) + "%");
    add(_winStreakLocalizedString, std::to_string(user->winStreak));
    add(_lifetimeWinsLocalizedString, std::to_string(user->totalWins));
    _statsPopup->Owner().SetActive(true);
}

void PvpPanel::OpenEffectsOfMaridsConnection() {
    const auto season = PvpSeasonData();
    if (!season) return;
    // The values are fractions of one and are multiplied by 100 for display: 0.125 becomes 12.5%.
    // The names are held as references to the panel's own strings, which outlast this table.
    const std::pair<const Engine::LocalizedString&, float> effects[] = {{_maridDamageLocalizedString, season->MaridDamage},
        {_maridCritDamageLocalizedString, season->MaridCritDamage}, {_maridCritChanceLocalizedString, season->MaridCritChance},
        {_maridStunBuildupLocalizedString, season->MaridStunChance}, {_maridBlockChanceLocalizedString, season->MaridBlock},
        {_maridDodgeChanceLocalizedString, season->MaridDodge}, {_maridPotionEfficiencyLocalizedString, season->MaridPotionEfficiency},
        {_maridAfterlifeHealEfficiencyLocalizedString, season->MaridAfterlifeHealEfficiency},
        {_maridBiteHealEfficiencyLocalizedString, season->MaridBiteHealEfficiency}};
    _statsPopup->ClearEntries();
    _statsPopup->SetHeader(_maridEffectsLocalizedString.Get(), _maridUsualLocalizedString.Get());
    // The range for health is fixed text; unlike the effects below, it does not follow the
    // season's record.
    _statsPopup->AddEntry(_maridHealthLocalizedString.Get(), "60-310%");
    for (const auto& [name, value] : effects)
        _statsPopup->AddEntry(
            name.Get(), Engine::FormatNumber(value * 100, "0.##", Engine::Localization::SelectedLocale().GetCulture()) + "%");
    _statsPopup->Owner().SetActive(true);
}

void PvpPanel::OpenLeaderboard() { ::UIManager::Current()->Leaderboard->OpenTab(LeaderboardType::SoloPvpSeasonal); }

// --- with a gamepad ---

void PvpPanel::NavigateWithGamepad() {
    if (!::ControllerSupport::GameInput::Hears(*this)) return;
    // The order of this list is the order in which the cursor gets the buttons, so a new button
    // needs its place here as well as in the reflected fields.
    const std::vector buttons{
        _findMatchButton, _abortSearchButton, _leaderboardButton, _maridEffectsButton, _openChestButton, _seasonStatsButton};
    // Navigate yields nothing in a frame without a choice; a chosen button is clicked here.
    if (const auto button = _cursor.Navigate(buttons)) button->Click();
}

}
