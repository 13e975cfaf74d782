#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class SpriteRenderer;
}

namespace Character {

// The dark spot below somebody. It lies on the ground, follows him sideways, and grows pale when he rises.
class CharacterShadow : public Engine::Component {
public:
    // Does nothing while he hasn't moved sideways, unless forced.
    void UpdatePosition(bool forceUpdate);
    float CharacterAlpha() const { return _characterAlpha; }
    void SetCharacterAlpha(float alpha);
    // For whoever draws the rig: the scale that it has now.
    void SetMinScale();
    void SetMaxScale();

protected:
    void OnStarted() override;
    void OnLate() override;

private:
    Engine::Ref<Engine::SpriteRenderer> Shadow();

    Engine::Ref<Engine::Object> _followTarget;
    float _maxRange = 3;  // how high he is when it has its far look
    Engine::Color _minDistanceColor{0, 0, 0, 0.43137255f}, _maxDistanceColor{0.23921569f, 0.23921569f, 0.23921569f, 0};
    Engine::Vector3 _minDistanceScale{1, 1, 1}, _maxDistanceScale{1, 1, 1};
    Engine::Ref<Engine::SpriteRenderer> _shadow;
    float _characterAlpha = 1;

    REFLECTED
};

}
