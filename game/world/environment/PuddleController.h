#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Ease.h"

namespace Engine {
class ParticleSystem;
class Renderer;
}

namespace World {

// Puddles that shine while it rains, and dry afterwards.
class PuddleController : public Engine::Component {
public:
    float PuddleTime() const { return _puddleTime; }
    void SetPuddleTime(float time);

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Renderer> _puddleRenderer;
    Engine::Ref<Engine::ParticleSystem> _puddleContributor;  // the rain
    Engine::Curve _puddleCurve;                              // how much they shine after so many seconds
    float _addModifier = 1, _removeModifier = 1;
    float _puddleTime = 0;

    REFLECTED
};

}
