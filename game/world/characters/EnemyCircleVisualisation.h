#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

class SaveDataDTO;
namespace Engine {
class CircleCollider;
}
namespace Skills {
enum class SkillID;
}

namespace Character {

// The ring on the ground around an enemy: who enters it is attacked. For stealthy players it is smaller. Its collider is that of the
// enemy's chase trigger.
class EnemyCircleVisualisation : public Engine::Component {
public:
    static constexpr float MaxDistance = 8;  // from farther away he doesn't look at the player

    struct Result {
        bool IsShowing = false;
        float Distance = 0;  // from the ring, 0 inside it
        float Alpha = 0;     // of his sign: 0 far away, 0.5 at the ring
    };
    Result UpdateVisuals(Engine::Vector2 playerPosition, bool shouldHide);

    float Radius() const;  // in the world
    // For a player who isn't stealthy.
    void SetOriginalRadius(float radius);
    void UpdateRadius(int stealthyLevel);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);
    void OnPlayerSkillLevelChanged(::Skills::SkillID skill);

    Engine::Ref<Engine::CircleCollider> _circleCollider;  // that beside it
    float _originalRadius = 0;
    Engine::Vector2 _originalOffset;

    REFLECTED
};

}
