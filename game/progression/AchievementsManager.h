#pragma once
#include "engine/object/Component.h"
#include "engine/object/OrderedMap.h"
#include "engine/routine/Routine.h"
#include "game/progression/Achievement.h"

#include <vector>

class PersistentItem;
namespace Battles {
class BattleController;
}
namespace Character {
class Character;
}
namespace QuestSystem {
class Quest;
}

namespace Achievements {

class AchievementsBackend;

// Tells the platform what the player has achieved. It looks at the game itself: whoever changes a fact only asks it to look again.
// Without a backend nothing unlocks.
class AchievementsManager : public Engine::Component {
public:
    static Engine::Ref<AchievementsManager> Instance;

    void SetBackend(Engine::Shared<AchievementsBackend> backend);
    // These do nothing without a manager.
    static void EvaluateAchievement(Achievement achievement);
    static void EvaluateAllAchievements();  // as soon as the backend is ready

    void UnlockAchievement(Achievement achievement);
    void ResetAchievement(Achievement achievement);
    void ResetAchievements();
    bool IsAchievementUnlocked(Achievement achievement) const;
    Engine::OrderedMap<Achievement, bool> GetAllAchievementsBackendStatus() const;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    bool IsReady() const;
    static bool IsAchieved(Achievement achievement);
    void UploadAtEndOfFrame();
    Engine::Routine EvaluateWhenReady();

    void Listen(bool starts);
    void OnOpponentsDefeated(Engine::Ref<::Battles::BattleController> battle, std::vector<Engine::Ref<::Character::Character>> defeated);
    void OnPlayerAreaChanged();
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);
    void OnPlayerItemEquipped(Engine::Shared<::PersistentItem> item);
    void OnPlayerIsVampire(bool value);
    void OnMilenaTurned(bool value);
    void OnMilenaLeft(bool value);

    Engine::Shared<AchievementsBackend> _achievementsBackend;
    Engine::RoutineHandle _uploadAtEndOfFrameRoutine, _waitForReadyRoutine;

    REFLECTED
};

}
