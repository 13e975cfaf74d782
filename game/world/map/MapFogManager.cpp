/*
 * Keeps one bit for each cell of a grid over the map and clears the fog where a bit is set.
 * Loading a save restores the bits, builds the cells anew and paints those already seen; after
 * that a cell reports itself through its trigger, which sets its bit and paints it. Painting needs
 * the map manager to keep the fog updating for a frame. Saving stores the bits under this grid's
 * _id.
 */
#include "game/world/map/MapFogManager.h"

#include "engine/draw/FogOfWar.h"
#include "engine/object/Pooled.h"
#include "engine/object/Reflect.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/world/areas/Area.h"
#include "game/world/map/MapManager.h"

REFLECT(Map::MapFogUnit, Engine::Component)
    FIELD(_unit)
    FIELD(_collider)
END
REFLECT(Map::MapFogManager, Engine::Component)
    FIELD(_id)
    FIELD(_fogUnitPrefab)
    FIELD(_unitRadius)
    FIELD(_columns)
    FIELD(_rows)
    FIELD(_offset)
    FIELD(_startCorner)
END

namespace Map {

using ::Core::SaveManager;

// --- a cell ---

void MapFogUnit::Init(Engine::Ref<MapFogManager> manager, int index, float radius) {
    _manager = manager;
    _index = index;
    _unit->SetRadius(radius);
    _collider->SetRadius(radius);
}

void MapFogUnit::OnTriggerEnter(Engine::Ref<Engine::Collider>) {
    // Off at once, so that a cell reports itself a single time.
    _collider->SetEnabled(false);
    _manager->SetFogSeen(_index);
}

// --- all of them ---

void MapFogManager::OnStarted() {
    Component::OnStarted();
    if (const auto saves = SaveManager::Instance) {
        // No cells are built here: the grid comes with LoadSaveData.
        saves->AddOnSaveListener(Engine::Bind<&MapFogManager::SaveData>(this));
        saves->AddOnLoadListener(Engine::Bind<&MapFogManager::LoadSaveData>(this));
    }
}

void MapFogManager::GenerateFogUnits() {
    // A second load would otherwise leave the old cells lying under the new ones.
    for (const auto& unit : _fogUnits)
        if (unit) unit->Owner().Destroy();
    _fogUnits.assign(static_cast<std::size_t>(Length()), nullptr);
    const Engine::Vector2 corner = _startCorner->Position();
    for (int index = 0; index < Length(); ++index) {
        // Row by row: with 5 columns, index 7 is column 2 of row 1. With a radius of 2 and an
        // _offset of 1.5, its center is 6 right of the corner and 3 above it.
        const Engine::Vector2 cell(static_cast<float>(index % _columns), static_cast<float>(index / _columns));
        const Engine::Vector2 center = corner + cell * (_unitRadius * _offset);
        // The slot stays null, so that indices still match the bits in the save.
        if (!CanBeSeen(center)) continue;
        const auto unit = Engine::Instantiate(_fogUnitPrefab, center, Engine::Ref<Engine::Object>(&Owner()))->Get<MapFogUnit>();
        unit->Init(this, index, _unitRadius);
        _fogUnits[static_cast<std::size_t>(index)] = unit;
    }
}

bool MapFogManager::CanBeSeen(Engine::Vector2 mapPosition) const {
    const Engine::PooledList<Engine::Ref<Engine::Collider>> hits;
    // Without a layer of that name all layers are searched; the loop below counts only areas
    // anyway.
    const int layer = Engine::Layers::Find("Area");
    Engine::PhysicsQueries::InCircle(MapManager::Instance->MapWorldToWorldPosition(mapPosition), _unitRadius,
        {.Layers = layer >= 0 ? Engine::LayerMask::Of(layer) : Engine::LayerMask::Everything()}, *hits);
    bool isInArea = false;
    for (const auto& hit : *hits) {
        const auto area = hit->Get<::World::Area>();
        // One such area is enough to keep the fog, even where another area overlaps it.
        if (area && area->DoNotClearFog()) return false;
        isInArea |= static_cast<bool>(area);
    }
    return isInArea;
}

Engine::Ref<MapFogUnit> MapFogManager::UnitAt(int index) const {
    // Null too for an index beyond the grid, as before the first load.
    return index < static_cast<int>(_fogUnits.size()) ? _fogUnits[static_cast<std::size_t>(index)] : nullptr;
}

void MapFogManager::SetFogSeen(int index) {
    // Makes room for the bit if nothing has been loaded yet.
    _data.Bits.resize(static_cast<std::size_t>(Length()));
    _data.Bits[static_cast<std::size_t>(index)] = true;
    if (const auto unit = UnitAt(index)) StartRoutine(Paint({unit}));
}

void MapFogManager::SetAllFogSee() {
    // Sets the bits of gaps as well; Paint passes over their null slots.
    _data.Bits.assign(static_cast<std::size_t>(Length()), true);
    StartRoutine(Paint(_fogUnits));
}

// The fog works for one frame; then these cells cost nothing any more. Several paints may overlap.
Engine::Routine MapFogManager::Paint(std::vector<Engine::Ref<MapFogUnit>> units) {
    const auto map = MapManager::Instance;
    // Counted rather than switched: two overlapping paints raise it to 2, and the first to end
    // leaves 1, so the fog goes on working for the other.
    map->SetFogOfWarActivationCount(map->FogOfWarActivationCount() + 1);
    for (const auto& unit : units) {
        if (!unit) continue;
        unit->Unit()->SetEnabled(true);
        unit->Collider()->SetEnabled(false);
    }
    // The cells must stay active over this wait for the fog to take them in.
    co_await Engine::NextFrame();
    // Checked again, since a load during the wait may have destroyed them. The list is the
    // routine's own copy, so rebuilding _fogUnits doesn't disturb it.
    for (const auto& unit : units)
        if (unit) unit->Owner().SetActive(false);
    if (map) map->SetFogOfWarActivationCount(map->FogOfWarActivationCount() - 1);
}

// --- what the save keeps ---

void MapFogManager::SaveData(Engine::Shared<::SaveDataDTO> save) {
    _data.Bits.resize(static_cast<std::size_t>(Length()));
    if (!save->fog) save->fog = NewSaveMap<int, ::Util::BitArray>();
    (*save->fog)[_id] = _data;
}

void MapFogManager::LoadSaveData(Engine::Shared<::SaveDataDTO> save) {
    const auto* seen = save->fog ? save->fog->Find(_id) : nullptr;
    // Bits of a grid with another size would land on the wrong cells: index 7 is in row 1 with 5
    // columns, but in row 0 with 8. Such data is dropped and all cells start unseen.
    const bool fits = seen && static_cast<int>(seen->Bits.size()) == Length();
    if (fits) _data = *seen;
    else _data.Bits.assign(static_cast<std::size_t>(Length()), false);
    // The cells must exist before UnitAt can pick out the seen ones.
    GenerateFogUnits();
    std::vector<Engine::Ref<MapFogUnit>> units;
    for (int i = 0; i < Length(); ++i)
        if (_data.Bits[static_cast<std::size_t>(i)] && UnitAt(i)) units.push_back(UnitAt(i));
    StartRoutine(Paint(std::move(units)));
}

}
