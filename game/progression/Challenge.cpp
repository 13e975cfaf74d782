/*
 * Derives the state of a challenge from its progress and its last claim, and pays for it.
 * UpdateState is the centre: loading and paying both run it, it tells the listeners, and on
 * reaching Completed it starts the routine that claims silently. A claim passes from Claim through
 * the comparison of server and device time to GiveRewards, which records the moment of asking,
 * updates the state again and requests a save.
 */
#include "game/progression/Challenge.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/backend/ServerClock.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/progression/ChallengeManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/LoadingWindowScope.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/objects/Reward.h"

REFLECT(Challenges::Challenge, Engine::SharedObject)
    FIELD(_id)
    FIELD(_required)
    FIELD(_rewardSet)
    FIELD(_localizedTitle)
    FIELD(_localizedDescription)
    FIELD(_resetsDaily)
    FIELD(_isPartOfMutuallyExclusiveGroup)
    FIELD(_mutuallyExclusiveGroupName)
END

namespace Challenges {

using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;
using ::World::Dungeons::DungeonManager;
using Engine::DateTime;

void Challenge::Setup() {
    Listen(true);
    Signals::Get<::Core::Signals::OnCharacterStatChanged>().AddListener(Engine::Bind<&Challenge::OnCharacterStatChanged>(this));
}
// The routine was started on the coroutine manager and uses this object whenever it resumes, so it
// is stopped here along with the listeners.
void Challenge::Cleanup() {
    ::Util::CoroutineManager::CoroutineManager::StopRoutine(_autoClaimRoutine);
    Signals::Get<::Core::Signals::OnCharacterStatChanged>().RemoveListener(Engine::Bind<&Challenge::OnCharacterStatChanged>(this));
    Listen(false);
}

// The map has to exist by now, here and in LoadSaveData; ChallengeManager creates a missing one
// before it calls either.
void Challenge::SaveData(SaveDataDTO& document) const { (*document.challengesSaveData)[_id] = LastClaimed; }
void Challenge::LoadSaveData(const SaveDataDTO& document) {
    if (const auto* claimed = document.challengesSaveData->Find(_id)) LastClaimed = *claimed;
    UpdateState();
}

// --- its state ---

bool Challenge::IsClaimed() const { return LastClaimed && (!_resetsDaily || LastClaimed->Date() == DateTime::Today()); }

void Challenge::UpdateState() {
    const ChallengeState before = State;
    // Claimed is tested first: after the pay the counter still meets the requirement, and the
    // challenge would otherwise be Completed again at once. A daily one claimed yesterday no
    // longer counts as claimed and falls back to what its counter says.
    State = IsClaimed() ? ChallengeState::Claimed : AreRequirementsMet() ? ChallengeState::Completed : ChallengeState::Ongoing;
    // The draw of the group overrides whatever was found above. Without a manager the group is
    // ignored.
    const auto manager = ChallengeManager::Instance;
    if (_isPartOfMutuallyExclusiveGroup && manager &&
        manager->GetTodaysChallengeFromMutuallyExclusiveGroup(_mutuallyExclusiveGroupName).Get() != this)
        State = ChallengeState::Inactive;
    Signals::Get<::Core::Signals::OnChallengeStateChanged>().Dispatch(Engine::SharedFromThis(this), before, State);
    // Only the step into Completed goes on from here, so further progress neither repeats the
    // notice nor restarts the routine.
    if (State != ChallengeState::Completed || before == ChallengeState::Completed) return;
    if (const auto notices = ::Services::Instance->NotificationsManager)
        notices->AddNotification(
            LocalizationHelper::GetLocalizedString("Challenges/Completed", GetTitle(), static_cast<int>(DungeonManager::IsInDungeon())));
    using ::Util::CoroutineManager::CoroutineManager;
    // A routine from an earlier completion may still be sleeping between two attempts; stopping it
    // leaves a single one for this challenge.
    CoroutineManager::StopRoutine(_autoClaimRoutine);
    _autoClaimRoutine = CoroutineManager::StartRoutine(AutoClaim());
}

// The count is capped for display: 13 done of 10 required reads as 10 of 10.
std::string Challenge::GetDescription() const { return _localizedDescription.Get(std::min(Progress(), _required), _required, Counted()); }

// --- what it pays ---

std::vector<World::Reward> Challenge::GetRewards() const {
    const auto sets = PaySets();
    if (_rewardSet < 0 || _rewardSet >= std::ssize(sets))
        throw Engine::NotImplementedError("there is no set of rewards " + std::to_string(_rewardSet));
    const Pay& pay = sets[static_cast<std::size_t>(_rewardSet)];
    const int level = ::Services::Instance->Player->Level();
    // With GoldFactor 10, GoldBase 50, ShardDivisor 5 and ShardBase 1, level 12 pays 10 * 12 + 50
    // = 170 gold and 12 / 5 + 1 = 3 shards. The division drops the remainder, so levels 10 to 14
    // pay the same shards, and the divisor must not be 0.
    return {{World::RewardType::PrimaryCurrency, pay.GoldFactor * level + pay.GoldBase},
        {World::RewardType::PremiumCurrency, level / pay.ShardDivisor + pay.ShardBase}};
}

void Challenge::OnCharacterStatChanged(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat) {
    if (stat == ::Character::CharacterStat::Experience && character == ::Services::Instance->Player)
        Signals::Get<::Core::Signals::OnChallengeRewardsChanged>().Dispatch(Engine::SharedFromThis(this));
}

// --- claiming ---

static void Tell(const char* text, bool silent) {
    if (!silent) ::UI::ConfirmPopup::ShowNotice(LocalizationHelper::GetLocalizedString(text), ::UI::ConfirmPopupTextStyle::Exocet);
}

void Challenge::Claim(bool silent) {
    if (_isTryingToClaim || State != ChallengeState::Completed) return;
    if (DungeonManager::IsInDungeon()) return Tell("Challenges/ClaimInDungeonWarning", silent);
    _isTryingToClaim = true;
    // Whatever becomes of the question, the window goes with it.
    const auto window = std::make_shared<::UI::LoadingWindowScope>();
    if (!silent) window->Show();
    ::Backend::ServerClock::CompareWithDevice({this,
                                                  [this, silent, window, asked = DateTime::Now()](bool agrees) {
                                                      window->Hide();
                                                      if (agrees) GiveRewards(asked, silent);
                                                      else Tell("TimeCheckFailed", silent);
                                                  }},
        {this, [silent, window](::Backend::FailureType type, std::string message) {
             Analytics::LogErrorToCrashlytics(
                 Engine::Format("Failed to get server time for challenge claim: {0} - {1}", Engine::EnumName(type), message));
             window->Hide();
             Tell("TimeCheckFailed", silent);
         }});
    _isTryingToClaim = false;
}

// For a question asked at 23:59 and answered at 00:01, LastClaimed gets the old day, so a daily
// challenge can still be earned on the new one. A second answer from the same day finds that date
// and pays nothing.
void Challenge::GiveRewards(DateTime asked, bool silent) {
    // Two questions may have been on their way, and midnight may have come meanwhile: it is the pay of the day on which he asked.
    if (LastClaimed && LastClaimed->Date() >= asked.Date()) return Tell("Challenges/AlreadyClaimed", silent);
    for (const World::Reward& reward : GetRewards()) reward.GiveReward(::Services::Instance->Player);
    // This has to precede UpdateState, which would otherwise find the challenge unclaimed and
    // leave it Completed.
    LastClaimed = asked;
    UpdateState();
    if (const auto saves = ::Core::SaveManager::Instance) saves->AutoSaveSoon();
}

// Ends as soon as the state leaves Completed, also when the player claims by hand. In a dungeon
// Claim would refuse, so the routine looks again every 5 seconds. If the state is still Completed
// after an attempt, 300 seconds pass before the next.
Engine::Routine Challenge::AutoClaim() {
    while (State == ChallengeState::Completed) {
        if (DungeonManager::IsInDungeon()) {
            co_await Engine::Seconds(5);
            continue;
        }
        Claim(true);
        co_await Engine::Until([this] { return !_isTryingToClaim; });
        if (State == ChallengeState::Completed) co_await Engine::Seconds(300);
    }
}

}
