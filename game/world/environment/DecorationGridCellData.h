#pragma once
#include "engine/object/Ref.h"
#include "engine/scene/SceneLoader.h"
#include "game/world/environment/DecorationGridConfig.h"

#include <string>
#include <vector>

namespace World {

// A cell of the world's scenery: it comes and goes with its scene. Its things are switched on and off a few at a time, so that nobody
// notices.
class DecorationGridCellData {
public:
    enum class CellState { Unloaded = 0, Loading, Loaded, Unloading, Failed };

    // While there is work for it, it stands in the list of those that tick.
    DecorationGridCellData(DecorationGridConfig::Cell cell, std::vector<DecorationGridCellData*>& ticking);

    const DecorationGridConfig::Cell Cell;
    CellState State() const { return _state; }
    bool IsFullyLoaded() const { return _state == CellState::Loaded && _activeCount == _roots.size(); }
    // Nothing is left to do. One that couldn't be loaded waits until nobody wants it any more.
    bool IsSettled() const;
    void SetWanted(bool isWanted);
    // One frame of work; all things change within this time, without one at once. Answers whether there is more.
    bool Tick(float phaseSeconds);
    // Takes over a scene that is open already.
    void Adopt(Engine::Scene& scene);

private:
    void EnsureTicking();
    void Step(float phaseSeconds);
    void StepPhase(float phaseSeconds);
    void StartLoad();
    void CheckLoad();
    void StartUnload();
    void Clear();

    std::vector<DecorationGridCellData*>& _ticking;
    bool _isTicking = false, _wanted = false;
    CellState _state = CellState::Unloaded;
    std::string _sceneName;
    Engine::SceneHandle _handle;
    Engine::SceneClosing _closing;
    std::vector<Engine::Ref<Engine::Object>> _roots;
    std::size_t _activeCount = 0;  // of them, from the first on
    float _budget = 0;             // how many may still change in this frame
};

}
