/*
 * Picks the block of cells around the main camera and tells each cell whether it is wanted; the
 * cells do the loading themselves. Those with work stand in _activeCells and get one Tick a frame
 * until they are settled. The block is chosen anew only when its key changes, and not while a
 * dungeon is open, loading or unloading. Until the first block is complete the streamer is warming
 * up, and things appear without phasing.
 */
#include "game/world/environment/DecorationGridStreamer.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/world/environment/DecorationGridCellData.h"

#include <algorithm>

REFLECT_ENUM(World::DecorationGridStreamer::BlockMode, Nearest2x2, CenteredRadius)
REFLECT(World::DecorationGridStreamer, Engine::Component)
    FIELD(_config)
    FIELD(_blockMode)
    FIELD(_cellRadius)
    FIELD(_phaseSeconds)
    FIELD(_hysteresis)
END

namespace World {

using Engine::Vector2;

// Defined here because the header only declares the cell's class, and destroying a unique_ptr
// needs all of it.
DecorationGridStreamer::DecorationGridStreamer() = default;
DecorationGridStreamer::~DecorationGridStreamer() = default;

bool DecorationGridStreamer::IsWarmingUp() { return _instance && _instance->IsActiveAndEnabled() && _instance->_warmingUp; }
bool DecorationGridStreamer::IsBusy() { return _instance && _instance->IsActiveAndEnabled() && !_instance->_activeCells.empty(); }

void DecorationGridStreamer::OnStarted() {
    Component::OnStarted();
    if (!_config) return SetEnabled(false);
    _instance = this;
    for (const Vector2 cell : _config->PopulatedCells) {
        // Held by pointer, so a cell keeps its address in _activeCells when this vector grows.
        _cells.push_back(std::make_unique<DecorationGridCellData>(Cell{static_cast<int>(cell.X), static_cast<int>(cell.Y)}, _activeCells));
        Cell open;
        for (const auto& scene : Engine::Scene::Open())
            if (DecorationGridConfig::TryParseCell(scene->Name(), open) && open == _cells.back()->Cell) _cells.back()->Adopt(*scene);
    }
    Evaluate();
}

void DecorationGridStreamer::OnFrame() {
    Component::OnFrame();
    // Backwards, because a finished cell is replaced by the last one, which has then already had
    // its tick.
    for (std::size_t i = _activeCells.size(); i-- > 0;) {
        if (_activeCells[i]->Tick(_warmingUp ? 0 : _phaseSeconds)) continue;
        _activeCells[i] = _activeCells.back();
        _activeCells.pop_back();
    }
    // Once false it stays false. Without a block key nothing was asked for yet, so an empty list
    // doesn't count as done.
    _warmingUp &= !_activeCells.empty() || !_lastBlockKey;
    UpdatePlayerLoadingState();
    Evaluate();
}

void DecorationGridStreamer::OnDisabled() {
    // The flag is static and nobody would update it now, so the player could wait without end.
    PlayerInLoadingCell = false;
    Component::OnDisabled();
}

// --- which cells ---

static Vector2 OffsetOf(DecorationGridStreamer::BlockMode mode) {
    constexpr float Half = DecorationGridConfig::CellSize / 2;
    // Half a cell back makes the key the lower left of the four cells around the nearest corner.
    // At X -40 it is 14, for columns 14 and 15; at X -20 it is 15, for 15 and 16.
    return mode == DecorationGridStreamer::BlockMode::Nearest2x2 ? Vector2(-Half, -Half) : Vector2();
}

DecorationGridStreamer::Cell DecorationGridStreamer::ComputeBlockKey(Vector2 position) const {
    return DecorationGridConfig::WorldToCell(position + OffsetOf(_blockMode));
}

DecorationGridStreamer::Cell DecorationGridStreamer::ComputeBlockKeyWithHysteresis(Vector2 position) const {
    Cell key = ComputeBlockKey(position);
    if (!_lastBlockKey || _hysteresis <= 0) return key;
    // Moves the position back towards the last block, each axis by itself; if that yields the old
    // key, it is kept. With 2x2 blocks, column 14 and a hysteresis of 2, X -24 stays at 14 and X
    // -22 goes to 15.
    const Vector2 back(_lastBlockKey->X < key.X ? -_hysteresis : _hysteresis, _lastBlockKey->Y < key.Y ? -_hysteresis : _hysteresis);
    const Cell before = ComputeBlockKey(position + back);
    if (before.X == _lastBlockKey->X) key.X = before.X;
    if (before.Y == _lastBlockKey->Y) key.Y = before.Y;
    return key;
}

bool DecorationGridStreamer::IsDesired(Cell cell) const {
    // Needs a block key, which Evaluate sets before it asks.
    const int x = cell.X - _lastBlockKey->X, y = cell.Y - _lastBlockKey->Y;
    if (_blockMode == BlockMode::Nearest2x2) return x >= 0 && x <= 1 && y >= 0 && y <= 1;
    // A radius of 1 gives 3 by 3 cells.
    return std::abs(x) <= _cellRadius && std::abs(y) <= _cellRadius;
}

void DecorationGridStreamer::Evaluate() {
    const auto camera = Engine::Camera::Main();
    if (!camera || Dungeons::DungeonManager::IsInDungeon() || Dungeons::DungeonManager::IsLoadingOrUnloadingDungeon()) return;
    const Cell key = ComputeBlockKeyWithHysteresis(camera->Owner().Position());
    if (key == _lastBlockKey) return;
    _lastBlockKey = key;
    for (const auto& cell : _cells) cell->SetWanted(IsDesired(cell->Cell));
}

void DecorationGridStreamer::UpdatePlayerLoadingState() const {
    PlayerInLoadingCell = false;
    const auto services = ::Services::Instance;
    if (!services || !services->Player) return;
    const Cell here = DecorationGridConfig::WorldToCell(services->Player->Owner().Position());
    // A failed cell doesn't hold the player, since it won't arrive while it is wanted. Where no
    // populated cell lies, the flag stays false.
    for (const auto& cell : _cells)
        if (cell->Cell == here && !cell->IsFullyLoaded()) PlayerInLoadingCell = cell->State() != DecorationGridCellData::CellState::Failed;
}

}
