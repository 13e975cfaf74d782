#pragma once
#include "engine/object/Asset.h"
#include "game/util/PooledObject.h"
#include "game/world/map/GenericMapMarker.h"

#include <cstdint>
#include <vector>

namespace Engine {
class Template;
}

namespace Map {

// A sign on the map that follows its place in the world.
class GenericMapMarkerTracker : public Util::Pooling::PooledObject {
public:
    GenericMapMarkerType MarkerType() const { return _markerType; }
    const Engine::Ref<GenericMapMarker>& MapMarker() const { return _mapMarker; }
    void Setup(Engine::Ref<GenericMapMarker> marker);
    // Does nothing for what stands still.
    void UpdatePosition();

private:
    GenericMapMarkerType _markerType = GenericMapMarkerType::None;
    Engine::Ref<GenericMapMarker> _mapMarker;
    std::uint32_t _placement = 0;

    REFLECTED
};

// The signs of shops, shrines, bells and the like.
class GenericMapMarkerManager : public Engine::Component {
public:
    void AddTracker(Engine::Ref<GenericMapMarker> marker);
    void RemoveTracker(const Engine::Ref<GenericMapMarker>& marker);

protected:
    void OnFrame() override;

private:
    Engine::Ref<GenericMapMarkerTracker> FindPrototype(GenericMapMarkerType type) const;

    std::vector<Engine::Asset<Engine::Template>> _genericMapMarkerTrackers;  // one for each type
    std::vector<Engine::Ref<GenericMapMarkerTracker>> _activeTrackers;

    REFLECTED
};

}
