/*
 * Runs the world map: it converts between world, map and player coordinates, opens and closes the
 * map, and acts on taps. MapMode, set before opening, decides both the zoom and what a tap does,
 * and falls back to Normal on closing. The small map's camera and the player's sign follow him
 * each frame, while opening swaps that camera for the large one. The fog updates while the map is
 * open or its activation count is above zero. A journey runs as a routine behind a dark screen,
 * and the player's own marker goes into the save.
 */
#include "game/world/map/MapManager.h"

#include "engine/animate/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/FogOfWar.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Pooled.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/text/TextRenderer.h"
#include "game/character/Player.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/YarnBridge.h"
#include "game/input/MapInputController.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/MinimapArrowTracker.h"
#include "game/presentation/UIManager.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ScreenChecker.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/GenericMapMarkerManager.h"
#include "game/world/map/MapNavigation.h"
#include "game/world/map/MapView.h"
#include "game/world/map/QuestMapMarkerManager.h"

#include <algorithm>
#include <cmath>

REFLECT(Map::MapManager, Engine::Component)
    FIELD(_mapNavigation)
    FIELD(_mapInputController)
    FIELD(_questMapMarkerManager)
    FIELD(_fastTravelMapManager)
    FIELD(_genericMapMarkerManager)
    FIELD(_mapRoot)
    FIELD(_piecesRoot)
    FIELD(_coordinateLowerLeft)
    FIELD(_coordinateUpperRight)
    FIELD(_overlay)
    FIELD(_minimapCamera)
    FIELD(_mapViewCamera)
    FIELD(_fogOfWarTeam)
    FIELD(_fogOfWarUnit)
    FIELD(_playerIndicator)
    FIELD(_playerCustomMarker)
    FIELD(_playerCustomMarkerLabel)
    FIELD(_playerCustomMinimapMarkerTracker)
    FIELD(_offset)
    ORDER(-100)  // the interface shows its small map, and markers come with the world
END

namespace Map {

using ::Character::Player;
using ::Core::SaveManager;
using ::Util::HelperMethods;
using ::World::MaridMonument;
using Engine::Vector2, Engine::Vector3;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using ChatSpace = ::Core::Signals::OnChatViewportSpaceChanged;
using ::Core::Signals::Signals;

// Both cameras keep this Z, whatever the depth of the place they look at.
static constexpr float CameraDepth = -10;

Engine::Ref<MapManager> MapManager::Instance;

// --- its life ---

void MapManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void MapManager::OnStarted() {
    Component::OnStarted();
    // The map starts closed, so it must not react to input yet.
    SetNavigationEnabled(false);
    if (const auto player = Player::Current(); player && _playerIndicator)
        _playerIndicator->SetPosition(WorldToMapWorldPosition(player->GetLookAtTransform()->Position()));
    if (_fogOfWarUnit && _minimapCamera) {
        // Clears as far around the player as the small map's camera size; the size is read once,
        // here.
        _fogOfWarUnit->SetRadius(_minimapCamera->OrthographicSize());
        _fogOfWarUnit->SetEnabled(true);
    }
    Signals::Get<ChatSpace>().AddListener(Engine::Bind<&MapManager::OnChatViewportSpaceChanged>(this));
    if (const auto saves = SaveManager::Instance) {
        saves->AddOnSaveListener(Engine::Bind<&MapManager::SaveData>(this));
        saves->AddOnLoadListener(Engine::Bind<&MapManager::LoadSaveData>(this));
    }
}

void MapManager::OnLate() {
    Component::OnLate();
    const auto player = Player::Current();
    if (!player || !_mapRoot) return;
    const Vector3 place = WorldToMapWorldPosition(player->GetLookAtTransform()->Position());
    // Only X and Y follow the player; taking his Z as well would move the camera out of its depth.
    if (_minimapCamera) _minimapCamera->Owner().SetPosition({place.X, place.Y, CameraDepth});
    if (_playerIndicator) _playerIndicator->SetPosition(place);
}

// --- places ---

Vector3 MapManager::WorldToMapWorldPosition(Vector3 world) const { return world + _mapRoot->Position() - Vector3(_offset, 0); }
// Undoes the function above exactly. With the root at (1000, 0) and an _offset of (10, 5), the
// world's (30, 25) is (1020, 20) on the map, and back. There is no scale factor, so distances and
// radii are the same in both.
Vector3 MapManager::MapWorldToWorldPosition(Vector3 map) const { return map - _mapRoot->Position() + Vector3(_offset, 0); }

// Not clamped: in a frame from 100 to 300, 150 gives 250 and 320 gives 1100.
Vector2 MapManager::MapWorldToMapCoordinates(Vector2 map) const {
    const Vector2 low = _coordinateLowerLeft->Position(), high = _coordinateUpperRight->Position();
    return {
        HelperMethods::InverseLerpUnclamped(low.X, high.X, map.X) * 1000, HelperMethods::InverseLerpUnclamped(low.Y, high.Y, map.Y) * 1000};
}
// The inverse: 250 in a frame from 100 to 300 gives 100 + 0.25 * 200 = 150. A frame without width
// or height has no such way back.
Vector2 MapManager::MapCoordinatesToMapWorld(Vector2 coordinates) const {
    const Vector2 low = _coordinateLowerLeft->Position(), high = _coordinateUpperRight->Position();
    return {low.X + coordinates.X / 1000 * (high.X - low.X), low.Y + coordinates.Y / 1000 * (high.Y - low.Y)};
}

// Worked out at the first call and then kept, so pieces that are moved or added later don't count.
// Each child of _piecesRoot needs a sprite renderer.
const Engine::Rect& MapManager::Bounds() const {
    if (_bounds) return *_bounds;
    for (const auto& piece : _piecesRoot->Children()) {
        const Engine::Rect bounds = piece->Get<Engine::SpriteRenderer>()->Bounds();
        _bounds = _bounds ? _bounds->Around(bounds) : bounds;
    }
    // Without any piece an empty rectangle is stored, so there is always something to refer to.
    return _bounds.emplace(_bounds.value_or(Engine::Rect()));
}
Vector2 MapManager::MinCoordinates() const { return MapWorldToMapCoordinates({Bounds().X, Bounds().Y}); }
Vector2 MapManager::MaxCoordinates() const { return MapWorldToMapCoordinates({Bounds().X + Bounds().Width, Bounds().Y + Bounds().Height}); }

// --- the open map ---

bool MapManager::IsOpen() const { return _mapViewCamera && _mapViewCamera->Owner().IsActive(); }

// A view of size 12 with a minimum of 4 gives 3.
float MapManager::OrthographicSizeScale() const { return _mapViewCamera->OrthographicSize() / _mapNavigation->MinOrthographicSize(); }

void MapManager::SetNavigationEnabled(bool isEnabled) {
    if (_mapNavigation) _mapNavigation->SetEnabled(isEnabled);
    if (_mapInputController) _mapInputController->SetEnabled(isEnabled);
}

// Expects a current player and a MapMode that is already set. Shrine signs, zoom and center all
// depend on the mode.
void MapManager::OnMapViewOpened() {
    const auto player = Player::Current();
    if (MapMode == ::Map::MapMode::FastTravel) _fastTravelMapManager->Show();
    if (ShowsWholeMap()) {
        // Remembered before it is overwritten, since OnMapViewClosed puts it back.
        _cachedZoomBeforeFastTravelZoom = _mapNavigation->GetZoomPercent();
        _mapNavigation->SetZoomPercent(1);
    }
    // A quest that can't be shown doesn't keep the map from opening.
    if (_questMapMarkerManager)
        Engine::Guard([this] { _questMapMarkerManager->SetupMapMarkers(); }, [] { return "the map's quest markers"; });
    _minimapCamera->Owner().SetActive(false);
    if (const auto cameras = CameraStuff::CameraController::Instance) cameras->SetWorldCameraEnabled(false);

    const Vector2 position = player->Owner().Position();
    // For a journey the map opens around the closest unlocked shrine; if there is none, or in
    // another mode, around the player.
    const auto shrine = MapMode == ::Map::MapMode::FastTravel ? MaridMonument::GetClosestUnlockedMaridMonument(position) : nullptr;
    const Vector3 center = WorldToMapWorldPosition(shrine ? shrine->SpawnPosition() : player->Owner().Position());
    _mapNavigation->SetPosition({center.X, center.Y, CameraDepth});
    _mapNavigation->ResetTargetZoom();
    _mapViewCamera->Owner().SetActive(true);
    SetNavigationEnabled(true);
    // In an area that isn't on the map his sign would point to a wrong place. Closing shows it
    // again.
    _playerIndicator->SetActive(!player->IsInNoMapArea);
    if (_fogOfWarTeam) _fogOfWarTeam->SetUpdating(true);
}

void MapManager::OnMapViewClosed() {
    // Must come before MapMode is reset below, or the mode that changed the zoom would be
    // forgotten and the zoom never put back.
    if (ShowsWholeMap()) _mapNavigation->SetZoomPercent(_cachedZoomBeforeFastTravelZoom);
    _mapViewCamera->Owner().SetActive(false);
    _minimapCamera->Owner().SetActive(true);
    if (const auto cameras = CameraStuff::CameraController::Instance) cameras->SetWorldCameraEnabled(true);
    SetNavigationEnabled(false);
    // Called in any mode; without shrine signs it has nothing to do.
    _fastTravelMapManager->Hide();
    if (_questMapMarkerManager) _questMapMarkerManager->ClearMapMarkers();
    MapMode = ::Map::MapMode::Normal;
    _playerIndicator->SetActive(true);
    // The count stays the same, but IsOpen is false by now, so the fog stops unless a paint is
    // still under way. Before the camera was switched off this would have left it running.
    SetFogOfWarActivationCount(_fogOfWarActivationCount);
}

void MapManager::SetFogOfWarActivationCount(int count) {
    _fogOfWarActivationCount = count;
    if (_fogOfWarTeam) _fogOfWarTeam->SetUpdating(count > 0 || IsOpen());
}

// The chat takes its part of the screen; what is left keeps its shape.
void MapManager::OnChatViewportSpaceChanged(float share) {
    const float width = 1 - share;
    if (!_mapViewCamera) return;
    // On an upright screen the map keeps the full width and gives up height: a share of 0.3 leaves
    // the lower 0.7.
    if (::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait)
        return _mapViewCamera->SetViewport({0, 0, 1, width});
    // Makes the view as high as it is wide in pixels. At 1600 by 1200 and a share of 0.3, the
    // width of 0.7 is 1120 pixels and the height of 0.933 is 1120 too, with 0.033 free above and
    // below. At 2000 by 1000 it would be 1.4, so it is cut to the full height.
    const float height =
        std::clamp(width * static_cast<float>(Engine::Screen::Width()) / static_cast<float>(Engine::Screen::Height()), 0.0f, 1.0f);
    _mapViewCamera->SetViewport({0, (1 - height) * 0.5f, width, height});
}

// --- taps ---

void MapManager::OnMapClick(float x, float y) {
    switch (MapMode) {
        // Taps mean nothing here. IgnoreSecondTap borrows this mode for that reason.
        case ::Map::MapMode::Belltower: return;
        case ::Map::MapMode::FastTravel: return TravelTo({x, y});
        case ::Map::MapMode::Normal: break;
        default: throw Engine::OutOfRangeError("MapMode", static_cast<long long>(MapMode));
    }
    const Engine::PooledList<Engine::Ref<Engine::Collider>> hits;
    Engine::PhysicsQueries::AtPoint({x, y}, {}, *hits);
    // The collider that is hit may sit on a child of the marker, so its place in the tree is
    // compared and not the object itself.
    const bool isMarker =
        std::any_of(hits->begin(), hits->end(), [this](const auto& hit) { return hit->Owner().IsBelow(*_playerCustomMarker); });
    if (isMarker) RemovePlayerCustomMarker();
    else SetPlayerCustomMarker({x, y});
    ::Audio::SoundEventReferences::PlaySound(isMarker ? "Back" : "Click");
}

// Takes a place on the map, not coordinates; those are worked out just for the label. Used by taps
// and by loading, so the sound is left to OnMapClick.
void MapManager::SetPlayerCustomMarker(Vector2 map) {
    _playerCustomMarker->SetPosition(map);
    _playerCustomMarker->SetActive(true);
    const Vector2 coordinates = MapWorldToMapCoordinates(map);
    if (_playerCustomMarkerLabel)
        _playerCustomMarkerLabel->SetText(Engine::Format("({0},{1})", RoundToInt(coordinates.X), RoundToInt(coordinates.Y)));
    if (!_playerCustomMinimapMarkerTracker) return;
    _playerCustomMinimapMarkerTracker->SetCustomTarget(_playerCustomMarker, true);
    _playerCustomMinimapMarkerTracker->Owner().SetActive(true);
}

void MapManager::RemovePlayerCustomMarker() {
    _playerCustomMarker->SetActive(false);
    if (_playerCustomMinimapMarkerTracker) _playerCustomMinimapMarkerTracker->Owner().SetActive(false);
    // Otherwise the second report of the same touch would find no marker and set a new one at
    // once. If taps are already being ignored, no further routine starts; it would remember
    // Belltower as the mode to return to.
    if (MapMode != ::Map::MapMode::Belltower) StartRoutine(IgnoreSecondTap());
}

// One touch may tell of itself twice.
Engine::Routine MapManager::IgnoreSecondTap() {
    const auto mode = std::exchange(MapMode, ::Map::MapMode::Belltower);
    co_await Engine::NextFrame();
    // If the mode has changed during the wait, as when the map was closed, the newer one stays.
    if (MapMode == ::Map::MapMode::Belltower) MapMode = mode;
}

// --- journeys ---

void MapManager::TravelTo(Vector2 tapped) {
    const Engine::PooledList<Engine::Ref<Engine::Collider>> hits;
    // Triggers are left out here, unlike in the search for the custom marker.
    Engine::PhysicsQueries::AtPoint(tapped, {.WithTriggers = false}, *hits);
    for (const auto& hit : *hits)
        if (const auto entry = hit->Get<FastTravelMapEntry>()) {
            // Off before the fade begins, so that the map doesn't move under a journey that has
            // been chosen. The first entry hit wins; a tap beside them all changes nothing.
            SetNavigationEnabled(false);
            StartRoutine(Travel(&entry->MaridMonument->Owner()));
            return;
        }
}

// The order matters: darken, stop the player, move him, close the map, and only then show the
// world again. The waits leave time for this while nothing can be seen.
Engine::Routine MapManager::Travel(Engine::Ref<Engine::Object> shrine) {
    const auto interface = ::Services::Instance->UIManager();
    const auto camera = CameraStuff::CameraController::Instance;
    co_await interface->FadeOut(0.5f);
    const auto player = Player::Current();
    player->SetAnimatorBool(::Util::AnimatorStrings::Kneel, false);
    using ::Character::StateMachine::PlayerMovementState;
    // A path still being walked would lead him away from the shrine again. The cast gives null in
    // other states, which have no path to stop.
    if (const auto walk = Engine::SharedCast<PlayerMovementState>(player->StateMachine()->CurrentState())) walk->StopMoveWithPathing();
    // Without damping the camera jumps along with the player instead of gliding across the world.
    // It gets it back after the fade, when it has long arrived.
    if (camera) camera->SetDamping(0);

    co_await Engine::Seconds(0.7f);
    // Looked up after the waits, as the shrine may be gone by then. In that case the player stays
    // where he is and the save keeps its last shrine, but the map still closes and the screen
    // lights up again.
    if (const auto monument = shrine ? shrine->Get<MaridMonument>() : nullptr) {
        player->Owner().SetPosition(Vector2(monument->SpawnPosition()));
        SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument = monument->ID();
        YarnBridge::LookAtClosestShrine();
    }
    interface->CloseView<::UI::MapView>();

    co_await Engine::Seconds(1);
    co_await interface->FadeIn(0.5f);
    if (camera) camera->ResetDamping();
}

// --- what the save keeps ---

void MapManager::SaveData(Engine::Shared<::SaveDataDTO> save) {
    // Cleared first, so that a marker the player has removed doesn't live on in the save.
    save->customMapMarker.reset();
    if (_playerCustomMarker && _playerCustomMarker->IsActive()) save->customMapMarker = Vector2(_playerCustomMarker->Position());
}

void MapManager::LoadSaveData(Engine::Shared<::SaveDataDTO> save) {
    if (!_playerCustomMarker) return;
    const auto& marker = save->customMapMarker;
    // The sum tests both numbers at once: if either is infinite or not a number, so is the sum,
    // and infinities of opposite sign add up to not a number.
    if (marker && std::isfinite(marker->X + marker->Y)) SetPlayerCustomMarker(*marker);
    else RemovePlayerCustomMarker();
}

}
