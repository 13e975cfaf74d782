/*
 * Fills the area with clouds at the start, then adds new ones at its right edge for as long as the
 * component is enabled. Each frame moves them all by the wind and destroys those that reach the
 * left edge. Both corner objects must be set, as their positions are read afresh each time.
 */
#include "game/world/environment/CloudManager.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"

REFLECT(World::CloudManager, Engine::Component)
    FIELD(_cloud)
    FIELD(_areaLowerLeft)
    FIELD(_areaUpperRight)
    FIELD(_cloudsPerMinute)
    FIELD(_cloudsOnStart)
    FIELD(_windDirection)
END

namespace World {

void CloudManager::OnStarted() {
    Component::OnStarted();
    for (int i = 0; i < _cloudsOnStart; ++i) SpawnCloud(Engine::Random::Range(_areaLowerLeft->Position().X, _areaUpperRight->Position().X));
}

void CloudManager::OnEnabled() {
    Component::OnEnabled();
    // At 0 the wait would have no length, so no routine is started.
    if (_cloudsPerMinute > 0) _spawnRoutine = StartRoutine(SpawnClouds());
}

void CloudManager::OnDisabled() {
    StopRoutine(_spawnRoutine);
    Component::OnDisabled();
}

Engine::Routine CloudManager::SpawnClouds() {
    while (true) {
        // The cast keeps the fraction: 90 waits 1.5 seconds, not 1.
        co_await Engine::Seconds(static_cast<float>(_cloudsPerMinute) / 60);
        SpawnCloud(_areaUpperRight->Position().X);
    }
}

void CloudManager::SpawnCloud(float x) {
    const float y = Engine::Random::Range(_areaLowerLeft->Position().Y, _areaUpperRight->Position().Y);
    _clouds.push_back(Engine::Instantiate(_cloud, Engine::Vector3(x, y, 0), Engine::Ref<Engine::Object>(&Owner())));
}

void CloudManager::OnFrame() {
    Component::OnFrame();
    const Engine::Vector3 step = _windDirection * Engine::Time::Delta();
    const float end = _areaLowerLeft->Position().X;
    std::erase_if(_clouds, [&](const auto& cloud) {
        // Somebody else may have destroyed it, the parent for one; then only the entry goes.
        if (!cloud) return true;
        const Engine::Vector3 next = cloud->Position() + step;
        if (next.X > end) cloud->SetPosition(next);
        else cloud->Destroy();
        return next.X <= end;
    });
}

}
