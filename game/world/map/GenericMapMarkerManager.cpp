/*
 * Gives markers in the world a sign on the map while they are enabled. A marker reports itself to
 * the manager when it is switched on or off; the manager picks the prototype for its type, takes a
 * pooled copy and keeps it in _activeTrackers. Each frame it lets those signs catch up with their
 * targets.
 */
#include "game/world/map/GenericMapMarkerManager.h"

#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/util/PoolManager.h"
#include "game/world/map/MapManager.h"

#include <algorithm>

REFLECT_ENUM(Map::GenericMapMarkerType, None, SideQuestAvailable, Blacksmith, Shop, MaridShrine, Belltower, Forge, Cauldron,
    DungeonSideQuestAvailable, ReincarnateEnemy, Noticeboard, HalloweenChest)
REFLECT(Map::GenericMapMarker, Engine::Component)
    FIELD(_markerType)
    FIELD(_overrideTargetTransform)
    FIELD(_target)
END
REFLECT(Map::GenericMapMarkerTracker, Util::Pooling::PooledObject)
    FIELD(_markerType)
END
REFLECT(Map::GenericMapMarkerManager, Engine::Component)
    FIELD(_genericMapMarkerTrackers)
END

namespace Map {

// --- a place ---

static Engine::Ref<GenericMapMarkerManager> Signs() {
    // Null while there is no map. A marker enabled then simply gets no sign.
    return MapManager::Instance ? MapManager::Instance->GenericMapMarkerManager() : nullptr;
}

void GenericMapMarker::OnEnabled() {
    Component::OnEnabled();
    if (const auto signs = Signs()) signs->AddTracker(this);
}
void GenericMapMarker::OnDisabled() {
    if (const auto signs = Signs()) signs->RemoveTracker(this);
    Component::OnDisabled();
}

// --- its sign ---

void GenericMapMarkerTracker::Setup(Engine::Ref<GenericMapMarker> marker) {
    _mapMarker = marker;
    // One less than the current version, so the update below surely sees a change: version 7 is
    // stored as 6. Without this a reused sign whose old number happened to match would stay at its
    // former place.
    _placement = marker->Target()->PlacementVersion() - 1;
    UpdatePosition();
}

void GenericMapMarkerTracker::UpdatePosition() {
    const auto target = _mapMarker->Target();
    // Stores the new version and compares the old one in a single step; the position is worked out
    // only if they differ.
    if (std::exchange(_placement, target->PlacementVersion()) != target->PlacementVersion())
        Owner().SetPosition(MapManager::Instance->WorldToMapWorldPosition(target->Position()));
}

// --- all of them ---

Engine::Ref<GenericMapMarkerTracker> GenericMapMarkerManager::FindPrototype(GenericMapMarkerType type) const {
    for (const auto& sign : _genericMapMarkerTrackers)
        if (const auto prototype = sign->Prototype().Get<GenericMapMarkerTracker>(); prototype->MarkerType() == type) return prototype;
    // A type without a prototype is an error in the setup of the map, not a marker to be skipped.
    throw Engine::InvalidOperationError("The map has no sign for " + Engine::EnumName(type));
}

void GenericMapMarkerManager::AddTracker(Engine::Ref<GenericMapMarker> marker) {
    const bool isThere =
        std::any_of(_activeTrackers.begin(), _activeTrackers.end(), [&](const auto& sign) { return sign->MapMarker() == marker; });
    // A marker has at most one sign, however often it is added.
    if (isThere) return;
    const auto sign =
        ::Util::Pooling::PoolManager::Instance->GetInstance(FindPrototype(marker->MarkerType()), MapManager::Instance->Overlay(), false);
    // Placed before it is switched on, so it doesn't show up at its last user's place.
    sign->Setup(marker);
    sign->Owner().SetActive(true);
    _activeTrackers.push_back(sign);
}

void GenericMapMarkerManager::RemoveTracker(const Engine::Ref<GenericMapMarker>& marker) {
    const auto sign =
        std::find_if(_activeTrackers.begin(), _activeTrackers.end(), [&](const auto& each) { return each && each->MapMarker() == marker; });
    // Normal for a marker that was enabled before the map existed.
    if (sign == _activeTrackers.end()) return;
    (*sign)->Owner().SetActive(false);
    // From here on OnFrame no longer asks this marker for its target.
    _activeTrackers.erase(sign);
}

void GenericMapMarkerManager::OnFrame() {
    Component::OnFrame();
    for (const auto& sign : _activeTrackers) sign->UpdatePosition();
}

}
