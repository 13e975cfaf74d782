#include "game/ui/online/PvpPanel.h"

#include "engine/object/Reflect.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FriendlyChallengeData.h"
#include "game/battles/BattleController.h"

REFLECT(UI::PvpPanel, Engine::Component)
    OPERATION(FindMatch)
    OPERATION(AbortSearch)
    OPERATION(TryOpenSeasonChest)
    OPERATION(OpenSeasonStats)
    OPERATION(OpenEffectsOfMaridsConnection)
    OPERATION(OpenLeaderboard)
END

namespace UI {

bool PvpPanel::IsPvpUnlocked() { return false; }
void PvpPanel::FindMatch() {}
void PvpPanel::AbortSearch() {}
void PvpPanel::OnMatchStarted(Engine::Shared<::Backend::ActiveMatchMessage>) {}
void PvpPanel::OnMatchChanged(Engine::Shared<::Backend::ActiveMatchMessage>) {}
void PvpPanel::OnBattleFinished(Engine::Ref<::Battles::BattleController>, ::Backend::MatchType) {}
void PvpPanel::UpdatePanel() {}
void PvpPanel::TryOpenSeasonChest() {}
void PvpPanel::OpenSeasonStats() {}
void PvpPanel::OpenEffectsOfMaridsConnection() {}
void PvpPanel::OpenLeaderboard() {}
Engine::Task<bool> PvpPanel::SendFriendlyChallengeAsync(std::string) { co_return false; }
Engine::Task<bool> PvpPanel::RespondToFriendlyChallengeAsync(std::string, bool) { co_return false; }
void PvpPanel::OnFriendlyChallengeChanged(Engine::Shared<::Backend::FriendlyChallengeData>, Engine::DocumentChange::Kind) {}

}
