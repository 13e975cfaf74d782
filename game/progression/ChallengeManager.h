#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

#include <string>
#include <vector>

class SaveDataDTO;
namespace Character {
struct Damage;
}

namespace Challenges {

class Challenge;

// Keeps the challenges of the day, and counts the killing blows that some of them ask for.
class ChallengeManager : public Engine::Component {
public:
    static Engine::Ref<ChallengeManager> Instance;

    const std::vector<Engine::Shared<Challenge>>& Challenges() const { return _challenges; }
    Engine::Shared<Challenge> GetChallenge(int id) const;  // or none
    std::vector<Engine::Shared<Challenge>> GetChallengesInMutuallyExclusiveGroup(const std::string& groupName) const;
    // The same for the whole day.
    Engine::Shared<Challenge> GetTodaysChallengeFromMutuallyExclusiveGroup(const std::string& groupName) const;
    bool IsAnyChallengeUnclaimed() const;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    Engine::Routine SetupWhenWorldHasStarted();
    void OnSave(Engine::Shared<SaveDataDTO> document);
    void OnLoad(Engine::Shared<SaveDataDTO> document);
    void OnCharacterTookDamage(::Character::Damage damage);

    std::vector<Engine::Shared<Challenge>> _challenges;
    bool _isSetUp = false;

    REFLECTED
};

}
