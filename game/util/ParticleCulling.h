#pragma once
#include "game/presentation/CullingBehaviour.h"

#include <vector>

namespace Engine {
class ParticleSystem;
class Renderer;
}

namespace Util {

// What is remembered of one particle system.
struct ParticleCullingData {
    Engine::Ref<Engine::ParticleSystem> particleSystem;
    std::vector<Engine::Ref<Engine::Renderer>> renderers;
    bool wasPlaying = false;
    bool isCulled = false;
    int defaultMaxParticles = 0;
    float defaultRateOverTime = 0;
};

// Stops and hides the particles at and below its object while the player can't see them, and thins them out when he asks for
// fewer. The outermost one of several takes care of all.
class ParticleCulling : public Culling::CullingBehaviour {
public:
    void Setup();
    void Cull(bool visible) override;
    void OnLessParticlesChanged();
    void SetRenderers(bool enable);
    bool IsNestedParticleCullingComponent() const;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    std::vector<ParticleCullingData> particleCullingData;

    REFLECTED
};

// The same thrift for a single system that is never culled.
class LessParticlesComponent : public Engine::Component {
public:
    void OnLessParticlesChanged();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Ref<Engine::ParticleSystem> _particleSystem;
    int _defaultMaxParticles = 0;
    float _defaultRateOverTime = 0;

    REFLECTED
};

}
