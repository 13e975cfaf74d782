/*
 * Pauses and hides particle systems when culled, and lowers their numbers when fewer particles are
 * wanted. Setup records each system below the object with its renderers and designed values; Cull
 * and OnLessParticlesChanged then work from these records. Culling and thinning are independent of
 * each other, and both can be repeated without adding up. LessParticlesComponent does only the
 * thinning, for one system.
 */
#include "game/util/ParticleCulling.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/object/Reflect.h"
#include "game/core/CustomPrefs.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/CameraController.h"
#include "game/util/FloatExtensions.h"

REFLECT(Util::ParticleCulling, Util::Culling::CullingBehaviour)
END
REFLECT(Util::LessParticlesComponent, Engine::Component)
    FIELD(_particleSystem)
END

namespace Util {

using ::Core::Signals::Signals;
using LessParticlesSignal = ::Core::Signals::OnLessParticlesChanged;

// Particles on this layer are mere decoration: a phone that has to save does without them.
static constexpr int DecorationLayer = 1;

void ParticleCulling::OnCreated() {
    CullingBehaviour::OnCreated();
    // Leaves before listening to the signal, since the component is about to go.
    if (!CustomPrefs::GetBool("Particle Culling Enabled", true)) return Destroy();
    Setup();
    Signals::Get<LessParticlesSignal>().AddListener(Engine::Bind<&ParticleCulling::OnLessParticlesChanged>(this));
}

void ParticleCulling::OnStarted() {
    CullingBehaviour::OnStarted();
    // The signal only tells of changes, so the present setting is applied once here.
    OnLessParticlesChanged();
}

void ParticleCulling::Setup() {
    // Can be called again at any time: a filled list is kept, so the designed values aren't
    // replaced by thinned ones.
    if (!particleCullingData.empty() || IsMarked()) return;
    const auto systems = Owner().FindAllBelow<Engine::ParticleSystem>(true);
    // With an outer component above, this one would handle the same systems twice, so it removes
    // itself.
    if (systems.empty() || IsNestedParticleCullingComponent()) return Destroy();
    for (const auto& system : systems)
        particleCullingData.push_back({system, system->Owner().GetAll<Engine::Renderer>(), system->IsPlaying(), false,
            system->MaxParticles(), system->EmissionRate()});
}

bool ParticleCulling::IsNestedParticleCullingComponent() const {
    // Begins at the parent, or the component would find itself.
    for (auto object = Owner().Parent(); object; object = object->Parent())
        if (object->Get<ParticleCulling>()) return true;
    return false;
}

void ParticleCulling::Cull(bool visible) {
    Setup();
    for (ParticleCullingData& data : particleCullingData) {
        // Skips what is already in the wanted state. Otherwise a second hiding would find the
        // system paused and overwrite wasPlaying with false, and it would never resume.
        if (!data.particleSystem || data.isCulled != visible) continue;
        data.isCulled = !visible;
        if (!visible) {
            data.wasPlaying = data.particleSystem->IsPlaying();
            data.particleSystem->Pause(false);
        } else if (data.wasPlaying && !data.particleSystem->IsStopped()) data.particleSystem->Play(false);
    }
    SetRenderers(visible);
}

void ParticleCulling::SetRenderers(bool enable) {
    for (const ParticleCullingData& data : particleCullingData)
        for (const auto& renderer : data.renderers)
            if (renderer) renderer->SetEnabled(enable);
}

// A disabled effect never stays invisible.
void ParticleCulling::OnDisabled() {
    SetRenderers(true);
    CullingBehaviour::OnDisabled();
}

void ParticleCulling::OnLessParticlesChanged() {
    Setup();
    const bool isLess = ::CameraStuff::CameraController::HasLessParticles();
    for (const ParticleCullingData& data : particleCullingData) {
        if (!data.particleSystem) continue;
        const bool isDecoration = data.particleSystem->Owner().Layer() == DecorationLayer;
        // Of a designed maximum of 50, an ordinary system keeps 25 and decoration 0.
        const int less =
            isDecoration ? 0 : ExtensionMethods::FloatExtensions::RoundToInt(static_cast<float>(data.defaultMaxParticles) * 0.5f);
        // Reckoned from the designed values and not the present ones, so repeated signals don't
        // halve again and switching back restores them in full.
        data.particleSystem->SetMaxParticles(isLess ? less : data.defaultMaxParticles);
        data.particleSystem->SetEmissionRate(data.defaultRateOverTime * (isLess ? 0.5f : 1.0f));
    }
}

// The design is read at once: the signal may come before the start.
void LessParticlesComponent::OnCreated() {
    Component::OnCreated();
    // A system assigned in the data comes first; otherwise the one on the same object is used.
    if (!_particleSystem) _particleSystem = Get<Engine::ParticleSystem>();
    _defaultMaxParticles = _particleSystem->MaxParticles();
    _defaultRateOverTime = _particleSystem->EmissionRate();
    Signals::Get<LessParticlesSignal>().AddListener(Engine::Bind<&LessParticlesComponent::OnLessParticlesChanged>(this));
}

void LessParticlesComponent::OnStarted() {
    Component::OnStarted();
    OnLessParticlesChanged();
}

void LessParticlesComponent::OnLessParticlesChanged() {
    if (!_particleSystem) return;
    // Here the maximum stays as designed and only the rate is halved: 10 becomes 5.
    _particleSystem->SetMaxParticles(_defaultMaxParticles);
    _particleSystem->SetEmissionRate(_defaultRateOverTime * (::CameraStuff::CameraController::HasLessParticles() ? 0.5f : 1.0f));
}

}
