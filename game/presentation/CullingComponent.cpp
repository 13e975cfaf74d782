/*
 * Holds one owner's place in the culling manager and passes visibility on to that owner. Setup
 * registers the sphere, the manager then reports changes or a new index, and CleanUp gives the
 * place back.
 */
#include "game/presentation/CullingComponent.h"

#include "game/core/CoroutineManager.h"
#include "game/presentation/CullingManager.h"

namespace Util::Culling {

CullingComponent::~CullingComponent() { CleanUp(); }

void CullingComponent::Setup(
    Engine::Vector3 position, float radius, Engine::Callback<void(bool)> onCullingStateChanged, Engine::Callback<void()> onCullingSetup) {
    // Setup may be called again: the old registration goes first, so one component never holds two
    // spheres.
    CleanUp();
    _onCullingStateChanged = std::move(onCullingStateChanged);
    const auto manager = CullingManager::Instance;
    // Without a manager the owner hears "visible" at once, onCullingSetup isn't called and the
    // index stays -1.
    if (!manager) return OnCullingStateChanged(true);
    _index = manager->AddCullingComponent(*this, position, radius);
    if (_index < 0) return;
    onCullingSetup();
    ForceUpdateVisibilityAtEndOfFrame();
}

void CullingComponent::UpdatePositionAndRadius(Engine::Vector3 position, float radius) {
    if (const auto manager = CullingManager::Instance; manager && _index >= 0) manager->MoveIndex(_index, position, radius);
}

void CullingComponent::CleanUp() {
    _forcedUpdateOnEndOfFrameRoutine.Stop();
    if (const auto manager = CullingManager::Instance; manager && _index >= 0) manager->RemoveCullingComponent(_index);
    _index = -1;
    _onCullingStateChanged = nullptr;
    _isVisible = false;
}

void CullingComponent::OnCullingStateChanged(bool isVisible) {
    _isVisible = isVisible;
    _onCullingStateChanged(isVisible);
}

void CullingComponent::OnCullingIndexChanged(int index) {
    _index = index;
    // Visibility is looked up by index, so a sphere that has moved asks again under its new one.
    ForceUpdateVisibilityAtEndOfFrame();
}

void CullingComponent::ForceUpdateVisibilityAtEndOfFrame() {
    // Several requests in one frame leave just one pending check.
    _forcedUpdateOnEndOfFrameRoutine.Stop();
    _forcedUpdateOnEndOfFrameRoutine =
        ::Util::CoroutineManager::CoroutineManager::ExecuteEndOfFrame({this, &CullingComponent::ForceUpdateVisibility});
}

void CullingComponent::ForceUpdateVisibility() {
    const auto manager = CullingManager::Instance;
    if (_index >= 0) OnCullingStateChanged(manager && manager->IsVisible(_index));
}

}
