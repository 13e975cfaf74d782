#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <vector>

namespace Challenges {

class Challenge;

// To be built: keeps the challenges of the day.
class ChallengeManager : public Engine::Component {
public:
    static Engine::Ref<ChallengeManager> Instance;

    const std::vector<Engine::Shared<Challenge>>& Challenges() const { return _challenges; }
    Engine::Shared<Challenge> GetChallenge(int /*id*/) const { return {}; }  // or none
    bool IsAnyChallengeUnclaimed() const { return false; }

private:
    std::vector<Engine::Shared<Challenge>> _challenges;

    REFLECTED
};

}
