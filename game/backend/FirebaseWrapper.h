#pragma once
#include "engine/cloud/Cloud.h"
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/routine/Routine.h"
#include "game/backend/FailureType.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class Redeem;
class SaveDataDTO;
namespace UI {
struct LeaderboardData;
enum class LeaderboardType;
}

namespace Backend {

class ClientBootstrapData;
class OnlineCharacterDTO;
enum class ActiveMatchComplaint;
struct ActiveMatchMessage;
struct CharacterBackupSummaryDTO;
struct ChatMessage;
struct FriendlyChallengeData;
struct SeasonRewards;
struct StartupData;
struct TurnData;
struct UserData;

// The game's one way to everything beyond the network. It signs in by itself.
//
// Each request answers exactly once: with its result, or with a kind of failure and a text. Both callbacks may be left out.
// - Without network or sign-in the failure comes inside the call: set a waiting flag before it.
// - An error inside a callback is reported, and the other one is not called: clear flags and close waiting windows first thing.
class FirebaseWrapper : public Engine::Component {
public:
    static Engine::Ref<FirebaseWrapper> Instance;  // the newest
    template <class... Results>
    using OnSuccess = Engine::Callback<void(Results...)>;
    using OnFailure = Engine::Callback<void(FailureType, std::string)>;

    // --- who is signed in. Nothing tells of changes: look again ---
    // The first look at who is signed in is done. A sign-in may still run.
    bool Initialized() const { return _isInitialized; }
    // There is no backend on this device, and won't be: nobody needs to wait for it.
    bool IsUnavailable() const { return _isUnavailable; }
    bool AuthOK() const { return _isAuthenticated; }
    const std::string& UserID() const { return _userId; }  // empty when nobody is signed in
    bool IsSigningIn() const { return _isSigningIn; }
    // Initialised, and signed in with more than a guest's identity.
    bool IsSignedInWithAccount() const;
    // For whoever links accounts or looks at the user himself. None before the backend has started.
    const Engine::Shared<Engine::CloudAuthentication>& Auth() const { return _auth; }
    void SignInAnonymously(OnSuccess<> onEnd);
    // False when it failed; whoever was signed in before still is.
    void SignInWithEmailAndPassword(const std::string& email, const std::string& password, OnSuccess<bool> onEnd);
    void RefreshTokenIfNeeded(OnSuccess<> onEnd);
    void Logout();
    static std::string GetUserIdOrDeviceId();
    // No live query and no change of the sign-in reaches the client afterwards; requests still work.
    void UnsubscribeFromEverything();

    // --- any function of the server. The payload is a map or null ---
    void CallCloudFunction(
        const std::string& function, Engine::Value payload, OnSuccess<const Engine::Value&> onSuccess, OnFailure onFailure);
    // Runs the action once somebody is signed in, at once if so.
    void RunWithAuthCheck(OnSuccess<> action, OnFailure onFailure);

    // --- the account ---
    void FetchUserData(OnSuccess<Engine::Shared<UserData>> onSuccess, OnFailure onFailure);
    void GetUserDataAndPVPSeasonData(OnSuccess<StartupData> onSuccess, OnFailure onFailure);
    // The character comes as the JSON text of its OnlineCharacterDTO, here and below.
    void ClientInitChatAndPVP(const std::string& characterJson, OnSuccess<StartupData> onSuccess, OnFailure onFailure);
    void SendCurrentCharacterData(const std::string& characterJson, OnSuccess<> onSuccess, OnFailure onFailure);
    void GetLatestCharacterDataForUser(const std::string& playerId, OnSuccess<std::string> onSuccess, OnFailure onFailure);
    void GetLatestOnlineCharacterDTOForUser(const std::string& playerId, OnSuccess<OnlineCharacterDTO> onSuccess, OnFailure onFailure);
    void GetLatestCharacterAndUserDataForUserID(
        const std::string& playerId, OnSuccess<Engine::Shared<UserData>, OnlineCharacterDTO> onSuccess, OnFailure onFailure);
    void FetchPlayerOnlineName(OnSuccess<std::string> onSuccess, OnFailure onFailure);
    void ChangeDisplayName(const std::string& name, OnSuccess<> onSuccess, OnFailure onFailure);
    void AddUserTitle(const std::string& title, bool setActive, OnSuccess<> onSuccess, OnFailure onFailure);
    void SetActiveTitle(const std::string& title, OnSuccess<> onSuccess, OnFailure onFailure);
    void GetAvailableTitles(
        OnSuccess<std::vector<std::string>, std::string> onSuccess, OnFailure onFailure);  // and the active one, or empty
    void ReportPlayer(const std::string& playerId, OnSuccess<> onSuccess, OnFailure onFailure);

    // --- characters kept for the day a phone is lost ---
    // Raises an error when the document can't be written; then no answer comes. A copy that was played further than `knownPlayTime` isn't
    // replaced.
    void SaveCharacterBackup(const Engine::Shared<::SaveDataDTO>& document, OnSuccess<std::string> onSuccess, OnFailure onFailure,
        std::optional<double> knownPlayTime = {});
    void ListCharacterBackups(OnSuccess<std::vector<CharacterBackupSummaryDTO>> onSuccess, OnFailure onFailure);
    void GetCharacterBackup(const std::string& guid, OnSuccess<Engine::Shared<::SaveDataDTO>> onSuccess, OnFailure onFailure);
    void DeleteCharacterBackup(const std::string& guid, OnSuccess<> onSuccess, OnFailure onFailure);

    // --- duels ---
    void RequestPVPMatch(const std::string& characterJson, OnSuccess<> onSuccess, OnFailure onFailure);
    void CancelPVPMatchRequest(OnSuccess<> onSuccess, OnFailure onFailure);
    void TakeTurnInActiveMatch(const std::string& matchId, const TurnData& turn, OnSuccess<std::string> onSuccess, OnFailure onFailure);
    void ForfeitActiveMatch(const std::string& matchId, OnSuccess<> onSuccess, OnFailure onFailure);
    void WinActiveMatch(const std::string& matchId, OnSuccess<> onSuccess, OnFailure onFailure);
    void ComplainAboutActiveMatch(const std::string& matchId, ActiveMatchComplaint complaint, OnSuccess<> onSuccess, OnFailure onFailure);
    void OpenSeasonalChest(OnSuccess<SeasonRewards> onSuccess, OnFailure onFailure);
    // He has asked for it, and no answer came: the town may say that it is open, and still has what was in it.
    bool IsSeasonalChestOnItsWay() const;
    // These three tell the player themselves how it goes.
    void SendFriendlyChallenge(const std::string& opponentId);
    void AbortFriendlyChallengeRequest(const std::string& matchId);
    void RespondToFriendlyChallenge(const std::string& matchId, bool accept);

    // --- chat, boards, codes ---
    void SendChatMessage(const ChatMessage& message, OnSuccess<> onSuccess, OnFailure onFailure);
    void FetchRecentMessages(
        const std::string& channel, OnSuccess<std::vector<Engine::Shared<ChatMessage>>> onSuccess, OnFailure onFailure);
    void FetchLeaderboardData(::UI::LeaderboardType type, OnSuccess<std::vector<::UI::LeaderboardData>> onSuccess, OnFailure onFailure);
    // And how the player himself stands.
    void FetchLeaderboardData(
        ::UI::LeaderboardType type, OnSuccess<std::vector<::UI::LeaderboardData>, Engine::Shared<UserData>> onSuccess, OnFailure onFailure);
    void UpdateReincarnateEnemyRecord(int record, OnSuccess<> onSuccess, OnFailure onFailure);
    void UpdateDungeonRecord(const std::string& recordJson, OnSuccess<> onSuccess, OnFailure onFailure);
    void RedeemCode(const std::string& code, OnSuccess<Redeem> onSuccess, OnFailure onFailure);

    // --- before anybody has signed in ---
    // The newest answer stays; its live events run.
    void GetClientBootstrapData(OnSuccess<Engine::Shared<ClientBootstrapData>> onSuccess, OnFailure onFailure);
    const Engine::Shared<ClientBootstrapData>& CachedBootstrapData() const { return _cachedBootstrapData; }
    void GetServerTime(OnSuccess<std::int64_t> onSuccess, OnFailure onFailure);  // Unix milliseconds
    void GetServerTimeInLocalTime(OnSuccess<Engine::DateTime> onSuccess, OnFailure onFailure);
    static std::int64_t GetCurrentUnixTimestampMillis();  // by the device's clock
    static std::string GetPlatformString() { return "android"; }

    // --- what others change while the game runs. Each call opens queries of its own; a stopped one delivers nothing more ---
    Engine::QueryRegistration SubscribeToMessages(const std::string& channel, OnSuccess<Engine::Shared<ChatMessage>> onMessage);
    void UnsubscribeFromMessages();  // the last channel's
    using OnMatch = OnSuccess<Engine::Shared<ActiveMatchMessage>>;
    // A match or challenge is asked for a moment after the server may have made it: milliseconds.
    static constexpr std::int64_t JustNow = 10'000;
    void SubscribeToMatchStarted(const std::string& userId, OnMatch onStarted, OnMatch onChanged, std::int64_t longestAgo = JustNow);
    bool IsSubscribedToActiveMatches() const { return !_activeMatchesListeners.empty(); }
    void UnsubscribeFromActiveMatchListeners();
    void SubscribeToFriendlyChallenges(
        const std::string& userId, OnSuccess<Engine::Shared<FriendlyChallengeData>, Engine::DocumentChange::Kind> onChanged);
    void UnsubscribeFromFriendlyChallengeListeners();

protected:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnApplicationPaused(bool paused) override;

private:
    struct ServerCall;
    using SharedCall = std::shared_ptr<const ServerCall>;
    struct SnapshotRules;

    void Init();
    void OnAuthStateChanged();
    void EnsureAuthenticated();
    void HandleTokenRefreshResult(const Engine::CloudResult<std::string>& result, const OnSuccess<>& onEnd);
    void SetUser(const Engine::Shared<Engine::CloudUser>& user);
    bool HasIdentity() const { return _isAuthenticated && !_userId.empty(); }

    void CallCloudFunctionInternal(SharedCall call, int attempt);
    void OnReply(const SharedCall& call, int attempt, const Engine::CloudResult<Engine::Value>& result);
    Engine::Routine RetryAfterDelay(double delay, OnSuccess<> action);
    Engine::QueryRegistration Listen(
        const Engine::CloudQuery& query, SnapshotRules rules, std::function<void(const Engine::DocumentChange&)> handle);

    Engine::Shared<Engine::CloudAuthentication> _auth;
    Engine::Shared<Engine::CloudFunctions> _functions;
    Engine::Shared<Engine::DocumentStore> _firestore;
    std::string _userId;
    bool _isAuthenticated = false, _isInitialized = false, _isUnavailable = false, _isSigningIn = false;
    Engine::Shared<ClientBootstrapData> _cachedBootstrapData;
    Engine::QueryRegistration _listener;
    std::vector<Engine::QueryRegistration> _activeMatchesListeners, _friendlyChallengesListeners;
    bool skipCacheValues = false;

    REFLECTED
};

}
