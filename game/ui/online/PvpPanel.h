#pragma once
#include "engine/cloud/Cloud.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Task.h"

#include <string>

namespace Backend {
struct ActiveMatchMessage;
struct FriendlyChallengeData;
enum class MatchType;
}
namespace Battles {
class BattleController;
}

namespace UI {

// To be built: the hub's second tab. It shows how the player stands in the season, finds him opponents, and hands their duels to the
// battle; friends challenge each other here.
class PvpPanel : public Engine::Component {
public:
    static bool IsPvpUnlocked();

    // --- ranked duels ---
    void FindMatch();
    // Nothing without a search. Whoever enters a dungeon ends it.
    void AbortSearch();
    void OnMatchStarted(Engine::Shared<::Backend::ActiveMatchMessage> match);
    void OnMatchChanged(Engine::Shared<::Backend::ActiveMatchMessage> match);
    void OnBattleFinished(Engine::Ref<::Battles::BattleController> battle, ::Backend::MatchType type);

    // --- the season ---
    void UpdatePanel();
    void TryOpenSeasonChest();
    void OpenSeasonStats();
    void OpenEffectsOfMaridsConnection();
    void OpenLeaderboard();

    // --- friends ---
    Engine::Task<bool> SendFriendlyChallengeAsync(std::string opponentId);
    Engine::Task<bool> RespondToFriendlyChallengeAsync(std::string matchId, bool accept);
    void OnFriendlyChallengeChanged(Engine::Shared<::Backend::FriendlyChallengeData> challenge, Engine::DocumentChange::Kind change);

    REFLECTED
};

}
