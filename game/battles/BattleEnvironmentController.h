#pragma once
#include "engine/object/Component.h"

#include <vector>

namespace CameraStuff {
class EnvironmentCameraController;
}
namespace Character {
class Character;
}
namespace Engine {
class SpriteRenderer;
}
namespace World {
class FadeableBuilding;
}

namespace Battles {

// What goes dark around a fight; several may hold.
enum class BattleEnvironmentHideFlags { None = 0, Environment = 1, CharacterPuppets = 2, All = 3 };

// The world sinks into half-light around a fight, and those who fight stay bright.
class BattleEnvironmentController : public Engine::Component {
public:
    using Fighter = Engine::Ref<::Character::Character>;

    BattleEnvironmentHideFlags HideFlags = BattleEnvironmentHideFlags::All;
    void FadeOutEnvironment(float duration, std::vector<Fighter> exclusions);
    void FadeInEnvironment(float duration);
    // While the player is elsewhere, in a duel, nothing is dark; afterwards all that was is so again.
    void Interrupt();
    void Resume();

private:
    bool Hides(BattleEnvironmentHideFlags flag) const;
    void FindThingsToHide(std::vector<Fighter> exclusions);
    void FadeByHand(float alpha, float duration) const;
    void MoveToLayer(const char* layer) const;
    void OnEnvironmentIsBright();
    void ClearStage(float duration);
    Engine::Routine ClearStageOnceItIsBack();
    void ClearBystanders(float height, float duration);
    void RestoreStage(float duration);

    Engine::Ref<::CameraStuff::EnvironmentCameraController> _environmentCameraController;
    float _targetEnvironmentAlpha = 0.5f;
    bool _isDark = false, _isInterrupted = false;
    // What stood where the fighters stand. Trees and houses know themselves how to fade.
    struct Thing {
        Engine::Ref<Engine::SpriteRenderer> Picture;
        float Alpha = 1;
    };
    std::vector<Thing> _clearedThings;
    std::vector<Engine::Ref<::World::FadeableBuilding>> _clearedBuildings;
    std::vector<Fighter> _clearedBystanders;
    std::vector<Fighter> _charactersToExcludeFromEnvironmentHiding, _charactersToFadeManually;

    REFLECTED
};

}
