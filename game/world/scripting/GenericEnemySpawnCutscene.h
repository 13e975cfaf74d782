#pragma once
#include "game/ui/framework/HiddenHud.h"
#include "game/world/scripting/Cutscene.h"

namespace Character {
class Enemy;
}

namespace World::Cutscenes {

// Shows an enemy that appears: the camera goes to his place, smoke rises, and he stands there. Meanwhile everybody holds still. Into
// another room it goes through the dark, since there is nothing between rooms.
class GenericEnemySpawnCutscene : public World::Cutscenes::Cutscene {
public:
    static Engine::Ref<GenericEnemySpawnCutscene> Instance;
    static void Init();
    // Who appears; he comes by Enemy::ForceRespawn.
    Engine::Ref<::Character::Enemy> Boss;
    // An enemy waits for its entrance.
    bool IsAboutToPerform = false;

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    void MoveCamera(Engine::Ref<Engine::Object> target, float size);
    Engine::Routine GoThroughTheDark(Engine::Ref<Engine::Object> target, float size, float delay);
    void HoldWorld();
    void HideHud();
    void ReleaseWorld();

    float _hudFadeDuration = 0.5f, _orthographicSize = 5, _panDuration = 3, _ambushVisualScale = 1.5f;
    float _delayAfterAmbushVisualToSpawn = 0.5f, _respawnDuration = 1, _delayBeforeReturn = 2;
    Engine::Ref<::Character::Enemy> _shown;  // whose puppet this scene keeps
    bool _keptPuppetBefore = false, _holdsWorld = false, _isElsewhere = false, _isDark = false;
    Engine::RoutineHandle _way;
    ::UI::HiddenHud _hud;

    REFLECTED
};

}
