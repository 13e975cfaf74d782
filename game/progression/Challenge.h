#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"
#include "game/progression/ChallengeState.h"

#include <optional>
#include <string>
#include <vector>

namespace World {
class Reward;
}

namespace Challenges {

// To be built: a small goal that pays gold and shards, as a rule once a day.
class Challenge : public Engine::SharedObject {
public:
    int ID() const { return _id; }
    ChallengeState State{};
    std::optional<Engine::DateTime> LastClaimed;  // local time

    virtual std::string GetTitle() const { return _localizedTitle.Get(); }
    virtual std::string GetDescription() const { return _localizedDescription.Get(); }
    virtual std::vector<World::Reward> GetRewards() const = 0;
    bool IsClaimed() const { return false; }
    // Silent: without any popup.
    void Claim(bool /*silent*/) {}

private:
    int _id = 0;
    Engine::LocalizedString _localizedTitle, _localizedDescription;

    REFLECTED
};

}
