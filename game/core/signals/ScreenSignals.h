#pragma once
#include "engine/device/ProductCatalogue.h"
#include "game/core/signals/Signals.h"

#include <optional>

class PersistentItem;
namespace Engine {
enum class JoystickMode;
}
namespace IAP {
class IapShopEntryData;
}
namespace Util {
enum class ScreenChangeType;
}

namespace Core::Signals {

// The crafting panel opened.
class OnCraftingPanelOpened : public ASignal<> {};
// The options of a crafting slot opened.
class OnCraftingOptionsOpened : public ASignal<> {};
// Crafting started in a slot.
class OnCraftingStarted : public ASignal<> {};
// A crafting slot finished.
class OnCraftingFinished : public ASignal<> {};
// A crafting slot became free.
class OnCraftingSlotAvailable : public ASignal<> {};
// The player began to drag an item of the inventory.
class OnDragItemStarted : public ASignal<Engine::Shared<::PersistentItem>> {};
// The drag ended.
class OnDragItemEnded : public ASignal<> {};
// The map opened.
class OnMapViewOpened : public ASignal<> {};
// The chat opened.
class OnChatViewOpened : public ASignal<> {};
// The chat switched its tab.
class OnChatViewTabChanged : public ASignal<> {};
// The chat takes this share of the screen now.
class OnChatViewportSpaceChanged : public ASignal<float> {};
// The safe area, orientation or resolution changed.
class OnScreenChanged : public ASignal<::Util::ScreenChangeType> {};
// All canvases must lay themselves out again.
class OnForceAdjustCanvases : public ASignal<> {};
// The setting of the on-screen joystick changed.
class OnJoystickTypeChanged : public ASignal<Engine::JoystickMode> {};
// A tutorial was shown or hidden.
class OnShowingTutorialsChanged : public ASignal<> {};
// The setting of the interface scale changed.
class OnUiScaleSettingChanged : public ASignal<> {};
// The setting for fewer particles, or the verdict on the memory, changed.
class OnLessParticlesChanged : public ASignal<> {};
// The player saves and returns to the title screen.
class OnReturningToMainMenu : public ASignal<> {};
// A store purchase failed, with a message for the player.
class OnPurchaseFailed : public ASignal<std::string> {};
// What a pack of the store holds is the player's; a free one has no product.
class OnPurchaseSucceeded : public ASignal<std::optional<Engine::StoreProduct>, Engine::Shared<const ::IAP::IapShopEntryData>> {};
// A save was written.
class OnGameSaved : public ASignal<> {};
// The saves were synchronised with the cloud from beginning to end.
class OnSynchronizedWithCloud : public ASignal<> {};
// An in-memory flag was set, by key.
class OnTempBoolChanged : public ASignal<std::string> {};
// A preference was written, by key, as the next three say for their types.
class OnCustomPrefsIntChanged : public ASignal<std::string> {};
// A float preference.
class OnCustomPrefsFloatChanged : public ASignal<std::string> {};
// A text preference.
class OnCustomPrefsStringChanged : public ASignal<std::string> {};
// A bool preference.
class OnCustomPrefsBoolChanged : public ASignal<std::string> {};

}
