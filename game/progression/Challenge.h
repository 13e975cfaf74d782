#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/progression/ChallengeState.h"

#include <optional>
#include <string>
#include <vector>

class SaveDataDTO;
namespace Character {
class Character;
enum class CharacterStat;
}
namespace UI {
class LoadingWindowScope;
}
namespace World {
class Reward;
}

namespace Challenges {

// A small goal that pays gold and shards, as a rule once a day. What the player did today is counted elsewhere (DailyStats); a kind of
// challenge says which of these numbers it looks at. Whoever forgets to claim his pay gets it by itself.
class Challenge : public Engine::SharedObject {
public:
    int ID() const { return _id; }
    bool IsPartOfMutuallyExclusiveGroup() const { return _isPartOfMutuallyExclusiveGroup; }
    const std::string& MutuallyExclusiveGroupName() const { return _mutuallyExclusiveGroupName; }
    ChallengeState State = ChallengeState::None;
    std::optional<Engine::DateTime> LastClaimed;  // local time
    bool IsClaimed() const;

    std::string GetTitle() const { return _localizedTitle.Get(); }
    std::string GetDescription() const;  // with {0} of {1}, and what is counted as {2}
    // Gold, then shards. They grow with the player's level.
    std::vector<World::Reward> GetRewards() const;
    // Whether this player can still do it; else another one of its group takes the day.
    virtual bool CanBeDone() const { return true; }
    bool AreRequirementsMet() const { return Progress() >= _required; }

    // Looks at the counters anew and tells everybody, also when nothing has changed.
    void UpdateState();
    // Pays if the server confirms the time. Silent: without any popup.
    void Claim(bool silent);

    void Setup();
    void Cleanup();
    void SaveData(SaveDataDTO& document) const;
    void LoadSaveData(const SaveDataDTO& document);

protected:
    virtual int Progress() const = 0;
    virtual std::string Counted() const { return {}; }
    // The signal of its counter.
    virtual void Listen(bool starts) = 0;
    // One row for each set of rewards: amount = level * Factor / Divisor + Base.
    struct Pay {
        int GoldFactor, GoldBase, ShardDivisor, ShardBase;
    };
    virtual std::vector<Pay> PaySets() const = 0;

private:
    void OnCharacterStatChanged(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat);
    void GiveRewards(Engine::DateTime asked, bool silent);
    Engine::Routine AutoClaim();

    int _id = 0, _required = 1, _rewardSet = 0;
    Engine::LocalizedString _localizedTitle, _localizedDescription;
    bool _resetsDaily = true, _isPartOfMutuallyExclusiveGroup = false;
    std::string _mutuallyExclusiveGroupName;
    Engine::RoutineHandle _autoClaimRoutine;
    bool _isTryingToClaim = false;

    REFLECTED
};

}
