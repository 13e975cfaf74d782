#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Ease.h"

#include <memory>

namespace Engine {
class Material;
class ParticleSystem;
class Renderer;
}

namespace World {

// Puddles that fill while it rains, and dry afterwards: all below it that are made of the same material.
class PuddleController : public Engine::Component {
public:
    float PuddleTime() const { return _puddleTime; }
    void SetPuddleTime(float time);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::Renderer> _puddleRenderer;           // one of them
    Engine::Ref<Engine::ParticleSystem> _puddleContributor;  // the rain
    Engine::Curve _puddleCurve;                              // how much they shine after so many seconds
    float _addModifier = 1, _removeModifier = 1;
    float _puddleTime = 0;
    std::shared_ptr<Engine::Material> _water;  // theirs alone

    REFLECTED
};

}
