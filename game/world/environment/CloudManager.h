#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Engine {
class Template;
}

namespace World {

// The shadows of clouds that drift over a part of the world, from its right edge to its left one.
class CloudManager : public Engine::Component {
protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Engine::Routine SpawnClouds();
    void SpawnCloud(float x);

    Engine::Asset<Engine::Template> _cloud;
    Engine::Ref<Engine::Object> _areaLowerLeft, _areaUpperRight;
    int _cloudsPerMinute = 60;  // in truth the seconds between two clouds, times 60; 0: none
    int _cloudsOnStart = 50;
    Engine::Vector2 _windDirection;  // units a second
    std::vector<Engine::Ref<Engine::Object>> _clouds;
    Engine::RoutineHandle _spawnRoutine;

    REFLECTED
};

}
