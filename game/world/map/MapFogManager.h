#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/util/BitArray.h"

#include <vector>

class SaveDataDTO;
namespace Engine {
class CircleCollider;
class FogUnit;
class Template;
}

namespace Map {

class MapFogManager;

// A cell of the map that the player clears by walking through it.
class MapFogUnit : public Engine::Component {
public:
    void Init(Engine::Ref<MapFogManager> manager, int index, float radius);
    const Engine::Ref<Engine::FogUnit>& Unit() const { return _unit; }
    const Engine::Ref<Engine::CircleCollider>& Collider() const { return _collider; }

protected:
    void OnTriggerEnter(Engine::Ref<Engine::Collider> other) override;

private:
    Engine::Ref<Engine::FogUnit> _unit;
    Engine::Ref<Engine::CircleCollider> _collider;
    Engine::Ref<MapFogManager> _manager;
    int _index = 0;

    REFLECTED
};

// Remembers where the player has been, cell by cell, and clears the map's fog there. Where there is no area, or one that keeps its fog,
// nothing can be cleared.
class MapFogManager : public Engine::Component {
public:
    int Length() const { return _columns * _rows; }
    void SetFogSeen(int index);
    void SetAllFogSee();

protected:
    void OnStarted() override;

private:
    void SaveData(Engine::Shared<::SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);
    void GenerateFogUnits();
    bool CanBeSeen(Engine::Vector2 mapPosition) const;
    Engine::Routine Paint(std::vector<Engine::Ref<MapFogUnit>> units);
    Engine::Ref<MapFogUnit> UnitAt(int index) const;

    int _id = 0;  // in the save
    Engine::Asset<Engine::Template> _fogUnitPrefab;
    float _unitRadius = 0;
    int _columns = 0, _rows = 0;
    float _offset = 1;  // between two cells, in radii
    Engine::Ref<Engine::Object> _startCorner;
    std::vector<Engine::Ref<MapFogUnit>> _fogUnits;  // by index; none where nothing can be cleared
    ::Util::BitArray _data;

    REFLECTED
};

}
