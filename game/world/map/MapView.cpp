/*
 * Opens and closes the map's screen: it swaps the joystick for the map, tells the map manager,
 * writes the player's coordinates and keeps the input hints up to date. While it is open it
 * listens for a change of input device, and closing takes that listener away again.
 */
#include "game/world/map/MapView.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/util/FloatExtensions.h"
#include "game/world/map/MapManager.h"

REFLECT(UI::MapView, UI::Views::View)
    FIELD(_coordinatesLabel)
    FIELD(_closeButton)
    FIELD(_controllerCenterIndicator)
    FIELD(_fastTravelHint)
    FIELD(_markerHint)
END

namespace UI {

using ControllerSupport::GameInput;
using ::Map::MapManager, ::Map::MapMode;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// The map itself takes the fingers.
static void SetJoystickActive(bool isActive) {
    const auto interface = ::UIManager::Current();
    if (interface && interface->Joystick) interface->Joystick->Owner().SetActive(isActive);
}

// The map manager and a current player must exist by now. The coordinates are worked out once here
// and do not follow the player.
void MapView::Open() {
    View::Open();
    SetJoystickActive(false);
    const auto map = MapManager::Instance;
    map->OnMapViewOpened();
    const auto place = map->WorldToMapWorldPosition(::Character::Player::Current()->Owner().Position());
    const Engine::Vector2 coordinates = map->MapWorldToMapCoordinates(place);
    // Rounded to whole numbers, so 12.6 and -3.2 read (13,-3).
    _coordinatesLabel->SetText(Engine::Format("({0},{1})", RoundToInt(coordinates.X), RoundToInt(coordinates.Y)));
    _closeButton->SetActive(map->MapMode != MapMode::Belltower);
    // Called by hand once, since the event only tells of later changes. Removing before adding
    // keeps a second opening from subscribing twice.
    UpdateHints(GameInput::CurrentDevice());
    GameInput::OnDeviceChanged.AddAfterRemoving(Engine::Bind<&MapView::UpdateHints>(this));
    ::Core::SaveManager::Instance->SaveDataDTO->hasOpenedMapView = true;
    ::Core::Signals::Signals::Get<::Core::Signals::OnMapViewOpened>().Dispatch();
}

void MapView::Close() {
    // Goes first, so that a device change during or after closing no longer touches the hints.
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&MapView::UpdateHints>(this));
    MapManager::Instance->OnMapViewClosed();
    SetJoystickActive(true);
    View::Close();
}

void MapView::UpdateHints(ControllerSupport::InputDeviceType device) {
    const bool hasPad = device == ControllerSupport::InputDeviceType::Gamepad;
    if (_controllerCenterIndicator) _controllerCenterIndicator->SetActive(hasPad);
    if (_fastTravelHint) _fastTravelHint->SetActive(hasPad && MapManager::Instance->MapMode == MapMode::FastTravel);
    // This hint depends on the mode alone. With a gamepad in fast travel, the centre indicator and
    // the fast travel hint show and this one does not.
    if (_markerHint) _markerHint->SetActive(MapManager::Instance->MapMode == MapMode::Normal);
}

}
