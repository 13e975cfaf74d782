/*
 * Joins three jobs in one component, the season display, the search for ranked duels and the
 * challenges between friends, each written in a source of its own, so that the private members are
 * state shared between those sources. The public methods begin something or take in news, such as
 * OnMatchStarted and OnFriendlyChallengeChanged. The private Show methods bring what is known to
 * labels and roots, and the routines do whatever has to wait. Waits can outlast the calls that
 * began them, so their handles and the search flags live in the object.
 */
#pragma once
#include "engine/cloud/Cloud.h"
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Task.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/ScreenRecords.h"

#include <string>
#include <vector>

namespace Backend {
class PVPSeasonData;
struct ActiveMatchMessage;
struct FriendlyChallengeData;
struct SeasonRewards;
struct UserData;
// Without a stated type an enum class is an int, so OnBattleFinished can take it by value although
// its values aren't known here.
enum class MatchType;
}
namespace Battles {
class BattleController;
}
namespace Engine {
class SoundEvent;
}
namespace QuestSystem {
class Quest;
}

namespace UI {

class LabelValueTextCollectionPopup;
class PostMatchResultsPopup;
namespace Chat {
class ChatView;
}

// The hub's second tab. It shows how the player stands in the season, finds him opponents, and hands their duels to the battle; friends
// challenge each other here. Who he is and which season it is stays with the hub: it is read there each time.
class PvpPanel : public Engine::Component {
public:
    // Static like the readers below, so callers can ask without having a panel at hand.
    static bool IsPvpUnlocked();
    // None until the server has told.
    static Engine::Shared<::Backend::UserData> UserData();
    static Engine::Shared<::Backend::PVPSeasonData> PvpSeasonData();

    // The tint fills the first three channels and the alpha the fourth. With 0.5 for both, an
    // unfilled tooth gets half the tint at half the opacity.
    static constexpr float UnfilledTeethAlpha = 0.5f, UnfilledTeethTint = 0.5f;
    static constexpr Engine::Color UnfilledTeethColor{UnfilledTeethTint, UnfilledTeethTint, UnfilledTeethTint, UnfilledTeethAlpha};

    // Works on the tooth it is given and touches no member, so a tooth outside this panel can get
    // the same look.
    static void ShowTooth(const ImageAndEffect& tooth, bool isFilled);

    // --- the season (PvpPanel.cpp) ---
    void UpdatePanel();
    void TryOpenSeasonChest();
    void OpenSeasonStats();
    void OpenEffectsOfMaridsConnection();
    void OpenLeaderboard();

    // --- ranked duels (PvpMatchmaking.cpp) ---
    void FindMatch();
    // Nothing without a search. Whoever enters a dungeon ends it.
    void AbortSearch();
    void OnMatchStarted(Engine::Shared<::Backend::ActiveMatchMessage> match);
    void OnMatchChanged(Engine::Shared<::Backend::ActiveMatchMessage> match);
    void OnBattleFinished(Engine::Ref<::Battles::BattleController> battle, ::Backend::MatchType type);
    static Engine::Task<bool> RequestPVPMatchAsync(std::string characterJson);

    // --- friends (FriendlyChallenges.cpp) ---
    // Each shows the server the character first, and tells the player how it goes.
    Engine::Task<bool> SendFriendlyChallengeAsync(std::string opponentId);
    // Text comes by value here and in the other tasks and routines. A coroutine keeps its
    // parameters in its frame, whereas a reference to the caller's string could dangle after the
    // first wait.
    Engine::Task<bool> RespondToFriendlyChallengeAsync(std::string matchId, bool accept);
    void OnFriendlyChallengeChanged(Engine::Shared<::Backend::FriendlyChallengeData> challenge, Engine::DocumentChange::Kind change);

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // Needs no panel, so the static members can go through it as well.
    static Engine::Ref<Chat::ChatView> Hub();

    Engine::Routine WaitForUserData();
    void ShowSeason();
    Engine::Routine SeasonRoutine();
    Engine::Routine UpdateTimers();
    void ShowLoading(const Engine::LocalizedString& text);
    void ShowContent(bool isShown);
    void ShowTimers();
    void ShowChest();
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);
    void OnLocaleChanged();
    // Passing by value is fine with the mere declaration above, but whoever defines or calls this
    // needs the full SeasonRewards.
    void OnChestOpened(::Backend::SeasonRewards rewards);

    void SendSearch();
    void ShowSearch(bool isSearching);
    void ShowSearchingText(const Engine::LocalizedString& text);
    // Keeps its own copy of the finished text, so another wording or language needs a new start of
    // the routine.
    Engine::Routine UpdateSearchingForAMatchLabel(std::string baseText);
    Engine::Routine WaitForMatch();
    void CountRankedMatch(const ::Battles::BattleController& battle);
    Engine::Routine PostMatchResultsRoutine(std::string title);

    static Engine::Task<bool> ShowCharacterToServer();
    // Only puts the words together; being const it leaves the panel as it was.
    std::string QuestionAbout(const ::Backend::FriendlyChallengeData& challenge) const;
    // The challenge is lent for the length of the call. Whatever is to happen later, such as an
    // answer to a popup, must copy what it needs from it.
    void AnswerChallenge(const ::Backend::FriendlyChallengeData& challenge);
    void AwaitAcceptedMatch(const ::Backend::FriendlyChallengeData& challenge);
    Engine::Routine GiveUpOnAcceptedMatch(int notice);

    void NavigateWithGamepad();

    Engine::Ref<Engine::UiText> _loadingLabel, _rankLabel, _winsAndLossesLabel, _chestLabel, _seasonEndsInLabel, _searchingForAMatchLabel,
        _serverTimeLabel;
    Engine::Ref<Engine::Object> _contentRoot, _chestLockedImage, _chestUnlockedImage, _chestOpenButtonRoot, _findMatchRoot,
        _searchingForAMatchRoot;
    std::vector<ImageAndEffect> _teeth;  // five
    Engine::Ref<LabelValueTextCollectionPopup> _statsPopup;
    Engine::Ref<PostMatchResultsPopup> _postMatchResultsPopup;
    Engine::Asset<Engine::SoundEvent> _openSeasonChestSound;
    Engine::Ref<Engine::Button> _findMatchButton, _abortSearchButton, _leaderboardButton, _maridEffectsButton, _openChestButton,
        _seasonStatsButton;
    // Every entry has three dots, and those after the colour tag are drawn with zero opacity. One,
    // two and then three dots are seen, yet the invisible ones still take up room, so the text
    // before them doesn't shift.
    std::vector<std::string> _progressDots{".<#00000000>..", "..<#00000000>.", "..."};  // of one width

    Engine::LocalizedString _initializingChatAndPvpLocalizedString, _nobodyAnswersLocalizedString, _pvpDisabledLocalizedString,
        _seasonEndingLocalizedString, _pleaseWaitLocalizedString, _rankLocalizedString, _winsAndLossesLocalizedString,
        _seasonEndsInDaysHoursLocalizedString, _seasonEndsInHoursMinutesLocalizedString, _seasonEndsInMinutesSecondsLocalizedString,
        _serverTimeLocalizedString, _searchingForMatchLocalizedString, _abortingSearchLocalizedString, _failedAbortSearchLocalizedString,
        _noPvpMatchFoundLocalizedString, _canNotQueuePvpLocalizedString, _canNotQueuePvpInDungeonLocalizedString,
        _canNotOpenChestLocalizedString, _seasonRewardsPopupLocalizedString;
    Engine::LocalizedString _seasonStatsLocalizedString, _winsLocalizedString, _lossesLocalizedString, _winRateLocalizedString,
        _winStreakLocalizedString, _lifetimeWinsLocalizedString;
    Engine::LocalizedString _maridEffectsLocalizedString, _maridUsualLocalizedString, _maridHealthLocalizedString,
        _maridDamageLocalizedString, _maridCritDamageLocalizedString, _maridCritChanceLocalizedString, _maridStunBuildupLocalizedString,
        _maridBlockChanceLocalizedString, _maridDodgeChanceLocalizedString, _maridPotionEfficiencyLocalizedString,
        _maridAfterlifeHealEfficiencyLocalizedString, _maridBiteHealEfficiencyLocalizedString;
    Engine::LocalizedString _sendingFriendlyChallengeLocalizedString, _acceptingFriendlyChallengeLocalizedString,
        _confirmFriendlyChallengeLocalizedString, _acceptLocalizedString, _declineLocalizedString, _challengingLocalizedString,
        _abortLocalizedString, _challengeDeclinedLocalizedString, _challengeRevokedLocalizedString, _yourChallengeAcceptedLocalizedString,
        _challengeAcceptedLocalizedString;

    // All false at first: a new panel counts as one without a search. They are separate flags, so
    // code that ends a search has to think of each of them.
    bool _isSearching = false, _isAbortingSearch = false, _isSearchLost = false;
    // Kept as localized strings, not as finished text, so the same message can be shown again
    // after the language has changed.
    Engine::LocalizedString _searchingText, _loadingText;
    // A handle for each wait that may have to be stopped before it ends by itself, independently
    // of the others.
    Engine::RoutineHandle _userDataWait, _searchingLabel, _matchWait, _seasonEnd, _results;
    // Moves through the panel's buttons as one column.
    PadCursor _cursor{PadCursor::Column};

    REFLECTED
};

}
