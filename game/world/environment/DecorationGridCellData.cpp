/*
 * Moves one cell through its states, a step for each Tick, towards what SetWanted last asked for.
 * A wanted cell loads or adopts its scene and switches its roots on bit by bit; an unwanted one
 * switches them off, destroys them and closes the scene. A change of mind never breaks off a load
 * or an unload: that ends first, and the next ticks turn back. A cell puts itself into the shared
 * list when there is work, and whoever ticks it takes it out when Tick answers false.
 */
#include "game/world/environment/DecorationGridCellData.h"

#include "engine/object/Time.h"
#include "game/core/Analytics.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/util/NavMeshHelper.h"

#include <algorithm>

namespace World {

using ::Util::Analytics;
using ::Util::MainThreadWatchdog;

// The list receives this object's address, so the cell must not move in memory and the list must
// outlive its use.
DecorationGridCellData::DecorationGridCellData(DecorationGridConfig::Cell cell, std::vector<DecorationGridCellData*>& ticking)
    : Cell(cell), _ticking(ticking), _sceneName(DecorationGridConfig::CellSceneName(cell.X, cell.Y)) {}

bool DecorationGridCellData::IsSettled() const {
    // A failed cell rests while it is wanted, so it isn't tried again in every frame. Once
    // unwanted it ticks back to Unloaded, and the next wish loads it anew.
    if (_state == CellState::Failed) return _wanted;
    return _wanted ? IsFullyLoaded() : _state == CellState::Unloaded;
}

void DecorationGridCellData::SetWanted(bool isWanted) {
    _wanted = isWanted;
    EnsureTicking();
}

void DecorationGridCellData::EnsureTicking() {
    // The flag keeps a cell from standing in the list twice, also when Adopt is called from within
    // a Tick.
    if (_isTicking || IsSettled()) return;
    _isTicking = true;
    _ticking.push_back(this);
}

bool DecorationGridCellData::Tick(float phaseSeconds) {
    Step(phaseSeconds);
    return _isTicking = !IsSettled();
}

void DecorationGridCellData::Step(float phaseSeconds) {
    switch (_state) {
        case CellState::Failed:
            if (!_wanted) _state = CellState::Unloaded;
            break;
        case CellState::Loaded:
            StepPhase(phaseSeconds);
            if (!_wanted && _activeCount == 0) StartUnload();
            break;
        case CellState::Unloaded:
            if (_wanted) StartLoad();
            break;
        case CellState::Loading: CheckLoad(); break;
        case CellState::Unloading:
            if (!_roots.empty()) Clear();
            else if (_closing.IsDone()) {
                _state = CellState::Unloaded;
                // Cleared only if it is still this cell's own; another may have written since.
                if (MainThreadWatchdog::Breadcrumb() == "Unloading " + _sceneName) MainThreadWatchdog::SetBreadcrumb("");
            }
            break;
    }
}

void DecorationGridCellData::StepPhase(float phaseSeconds) {
    const std::size_t target = _wanted ? _roots.size() : 0;
    if (_activeCount == target) {
        _budget = 0;
        return;
    }
    // After a long frame there isn't more to do: it would make the next one long, too.
    constexpr float LongestFrame = 0.05f;
    // With 250 roots, a phase of 1 second and a frame of 0.01 seconds this adds 2.5: two roots
    // change, and 0.5 is carried over.
    if (phaseSeconds > 0) _budget += std::min(Engine::Time::Delta(), LongestFrame) * static_cast<float>(_roots.size()) / phaseSeconds;
    const std::string before = MainThreadWatchdog::Breadcrumb();
    MainThreadWatchdog::SetBreadcrumb("Phasing " + _sceneName);
    while (_activeCount != target && (phaseSeconds <= 0 || _budget >= 1)) {
        // On from the front, off from the back, so the first _activeCount roots are always those
        // that were switched on, even when the wish turns halfway. Roots that are gone are counted
        // but cost no budget.
        const auto& root = _roots[_wanted ? _activeCount++ : --_activeCount];
        if (!root) continue;
        root->SetActive(_wanted);
        --_budget;
    }
    MainThreadWatchdog::SetBreadcrumb(before);
    // Who walks now must know what stands in his way.
    if (_activeCount == target && ::Util::NavMeshHelper::Instance) ::Util::NavMeshHelper::Instance->IsDirty = true;
}

void DecorationGridCellData::StartLoad() {
    if (Engine::Scene* open = Engine::Scene::Find(_sceneName)) return Adopt(*open);
    _state = CellState::Loading;
    Analytics::LogToCrashlytics("Loading scene: " + _sceneName);
    _handle = Engine::SceneLoader::Load(_sceneName, Engine::SceneMode::Additional, 100);
}

void DecorationGridCellData::CheckLoad() {
    if (!_handle.IsDone()) return;
    const auto scene = _handle.HasSucceeded() ? _handle.GetScene() : nullptr;
    if (scene) Adopt(*scene);
    else _state = CellState::Failed;
}

void DecorationGridCellData::Adopt(Engine::Scene& scene) {
    _roots = scene.Roots();
    // The roots are taken to be switched off at first; StepPhase switches them on from here.
    _activeCount = 0;
    _state = CellState::Loaded;
    EnsureTicking();
}

void DecorationGridCellData::StartUnload() {
    _state = CellState::Unloading;
    Analytics::LogToCrashlytics("Unloading scene: " + _sceneName);
    MainThreadWatchdog::SetBreadcrumb("Unloading " + _sceneName);
    Clear();
}

// All of a large cell at once would be felt.
void DecorationGridCellData::Clear() {
    constexpr std::size_t MostInAFrame = 100;
    for (std::size_t i = 0; i < MostInAFrame && !_roots.empty(); ++i) {
        if (_roots.back()) _roots.back()->Destroy();
        _roots.pop_back();
    }
    // Reached with no roots left just once for each unload, since Step calls Clear only while some
    // remain. 250 roots take three calls, and the third closes the scene.
    if (_roots.empty()) _closing = Engine::SceneLoader::Unload(_sceneName);
}

}
