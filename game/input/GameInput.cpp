/*
 * Turns raw device activity into what the game asks about: named actions, the device in use,
 * navigation steps, pointers, and which controller may act in this frame. OnCreated() claims the
 * single instance, finds the actions and listens for performed ones; each of those can switch the
 * device and the pad type. Device and priority list are kept at file level and work without an
 * instance, while actions and navigation timing belong to the instance. The winner among the
 * controllers is cached once a frame, and Hears() compares that cache with the live list.
 */
#include "game/input/GameInput.h"

#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/ui/TextField.h"
#include "game/core/CustomPrefs.h"
#include "game/util/InputExtensions.h"

// Before everything else in a frame: it settles who hears the player, so that no screen's place in the order does.
REFLECT(ControllerSupport::GameInput, Engine::Component)
    ORDER(-1000)
END
REFLECT_ENUM(ControllerSupport::InputDeviceType, KeyboardMouse, Gamepad)
REFLECT_ENUM(ControllerSupport::GamepadType, Unknown, Xbox, PlayStation, Switch)

namespace ControllerSupport {

static constexpr const char* BindingsPreference = "Input Bindings";

Engine::Ref<GameInput> GameInput::Instance;
GamepadType GameInput::CurrentGamepadType = GamepadType::Unknown;
Engine::Event<InputDeviceType> GameInput::OnDeviceChanged;
Engine::Event<GamepadType> GameInput::OnGamepadTypeChanged;

namespace {
InputDeviceType currentDevice = InputDeviceType::KeyboardMouse;
std::vector<GameInput::Controller> priorityControllers;  // highest first
// The winner as it stood at the first question in cacheFrame. Later changes to the list do not
// touch it until the frame number moves on.
GameInput::Controller cachedPriorityController;
int cacheFrame = -1;
// The frame in which a pad press took over from keyboard and mouse; -1 means none yet.
int padTakenUpInFrame = -1;
}

// This state is static and outlives any one scene, so it has to be put back by hand.
// CurrentGamepadType and the listeners of both events are left as they are.
void GameInput::Init() {
    currentDevice = InputDeviceType::KeyboardMouse;
    priorityControllers.clear();
    cachedPriorityController = nullptr;
    cacheFrame = padTakenUpInFrame = -1;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &GameInput::Init);

void GameInput::OnCreated() {
    Component::OnCreated();
    // A component that does not get the claim stops here, so it finds no actions and does not
    // listen a second time.
    if (!ClaimInstance(Instance)) return;
    _inputActions = Engine::InputActions::OfGame();
    InitializeActions();
    SubscribeToDeviceChanges();
    // Each scene has its own: a mouse that lies still must not look moved to it.
    if (const Engine::Mouse* const mouse = Engine::Input::CurrentMouse()) _lastMousePosition = mouse->Position();
}

void GameInput::OnDestroyed() {
    // Only the instance saves the bindings and stops listening. One that failed the claim in
    // OnCreated() has nothing to undo, and must not clear the reference to the living one.
    if (Instance == this) {
        if (_inputActions) ::Util::CustomPrefs::SetString(BindingsPreference, _inputActions->SaveBindingOverrides());
        Instance = nullptr;
        UnsubscribeFromDeviceChanges();
    }
    Component::OnDestroyed();
}

void GameInput::InitializeActions() {
    if (_isInitialized) return;
    if (!_inputActions) return Engine::Log::Error("GameInput: InputActionAsset is not assigned!");
    _gameplayMap = _inputActions->FindMap("Gameplay");
    _uiMap = _inputActions->FindMap("Generic UI");
    _battleMap = _inputActions->FindMap("Battle");
    _dialogueMap = _inputActions->FindMap("Dialogue");
    _moveAction = _inputActions->FindAction("Gameplay/Move");
    _sprintAction = _inputActions->FindAction("Gameplay/Sprint");
    _navigateAction = _inputActions->FindAction("Generic UI/Navigate");
    _scrollAction = _inputActions->FindAction("Generic UI/Scroll");
    _submitAction = _inputActions->FindAction("Generic UI/Submit");
    _uiCancelAction = _inputActions->FindAction("Generic UI/Cancel");
    _tabLeftAction = _inputActions->FindAction("Generic UI/Tab Left");
    _tabRightAction = _inputActions->FindAction("Generic UI/Tab Right");
    _secondaryTabLeftAction = _inputActions->FindAction("Generic UI/Secondary Tab Left");
    _secondaryTabRightAction = _inputActions->FindAction("Generic UI/Secondary Tab Right");
    if (::Util::CustomPrefs::HasKey(BindingsPreference)) LoadBindings();
    // After these calls only "Generic UI" listens. Gameplay, battle and dialogue wait until
    // somebody calls the Enable function for them.
    _inputActions->Enable();
    DisableAllActionMaps();
    EnableUI();
    _isInitialized = true;
}

void GameInput::LoadBindings() {
    try {
        _inputActions->LoadBindingOverrides(::Util::CustomPrefs::GetString(BindingsPreference));
    } catch (const Engine::FormatError& error) {
        // The keys as they came with the game will do.
        Engine::Log::Warning("the changed keys can't be read: {0}", error.what());
        _inputActions->LoadBindingOverrides("");
    }
}

Engine::Shared<Engine::InputAction> GameInput::FindAction(const std::string& path) {
    // Asks the game's list directly instead of Instance, and gives null when there is no list, so
    // callers test the result.
    const auto actions = Engine::InputActions::OfGame();
    return actions ? actions->FindAction(path) : nullptr;
}

Engine::Shared<Engine::InputActionMap> GameInput::FindMap(const std::string& name) {
    const auto actions = Engine::InputActions::OfGame();
    return actions ? actions->FindMap(name) : nullptr;
}

// --- what he holds ---

InputDeviceType GameInput::CurrentDevice() { return currentDevice; }

void GameInput::SetCurrentDevice(InputDeviceType device) {
    currentDevice = device;
    Engine::Screen::SetCursorVisible(device == InputDeviceType::KeyboardMouse);
}

void GameInput::SwitchTo(InputDeviceType device) {
    // The event marks a real change only. It is raised after device and cursor are set, so a
    // listener that asks CurrentDevice() gets the new answer.
    if (currentDevice == device) return;
    SetCurrentDevice(device);
    OnDeviceChanged.Invoke(device);
}

void GameInput::SubscribeToDeviceChanges() { Engine::Input::ActionPerformed.Add(Engine::Bind<&GameInput::OnActionChange>(this)); }
void GameInput::UnsubscribeFromDeviceChanges() { Engine::Input::ActionPerformed.Remove(Engine::Bind<&GameInput::OnActionChange>(this)); }

void GameInput::OnActionChange(Engine::InputAction& action) {
    const Engine::InputDevice* const device = action.Device();
    // An action without a device, or from one of another kind, says nothing about what the player
    // holds and changes nothing.
    if (!device || device->Kind() == Engine::DeviceKind::Other) return;
    const bool isGamepad = device->Kind() == Engine::DeviceKind::Gamepad;
    // Keyboard and mouse keep the last pad type, so coming back to the same pad raises no type
    // event.
    const GamepadType type = isGamepad ? DetectGamepadType(device->Name(), device->DisplayName()) : CurrentGamepadType;
    // Has to stand before SwitchTo(), which makes IsUsingGamepad() true; after it, the press that
    // takes up the pad would look like any other.
    if (isGamepad && !IsUsingGamepad()) padTakenUpInFrame = Engine::Time::FrameNumber();
    SwitchTo(isGamepad ? InputDeviceType::Gamepad : InputDeviceType::KeyboardMouse);
    // Only now does a page show what is selected, so this press chooses nothing there. It may turn a tab, or leave.
    const bool isChoice = &action == _submitAction.Get() || &action.Map() != _uiMap.Get();
    // The frame number is compared, not the device, so further choices made in the same frame are
    // used up too. With the pad just taken up, Submit or a Gameplay action is consumed, while Tab
    // Left from the UI map goes through.
    if (isChoice && padTakenUpInFrame == Engine::Time::FrameNumber()) ::Util::ExtensionMethods::InputExtensions::Consume(action);
    if (type == CurrentGamepadType) return;
    CurrentGamepadType = type;
    OnGamepadTypeChanged.Invoke(type);
}

// Compares parts of both names without regard to case, and the first match wins. The name "Pro
// Controller" without a display name gives Switch; a name that matches nothing gives Xbox, so
// Unknown never comes from here.
GamepadType GameInput::DetectGamepadType(const std::string& name, const std::optional<std::string>& displayName) {
    const auto lower = [](std::string text) {
        // The cast matters: tolower() is undefined for negative values, and a plain char can be
        // negative for bytes outside ASCII.
        for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
        return text;
    };
    const std::string device = lower(name), display = lower(displayName.value_or(""));
    const auto has = [](const std::string& text, const char* part) { return text.find(part) != text.npos; };
    if (has(device, "dualsense") || has(device, "dualshock")) return GamepadType::PlayStation;
    if (has(display, "playstation") || has(display, "sony") || has(device, "ps4") || has(device, "ps5")) return GamepadType::PlayStation;
    if (has(device, "switch") || has(device, "pro controller")) return GamepadType::Switch;
    if (has(display, "nintendo")) return GamepadType::Switch;
    return GamepadType::Xbox;
}

// The first call throws its answer away. It is made for its side effect: the winner is cached
// before components with a later order get to register or unregister.
void GameInput::OnFrame() {
    (void)IsCurrentPriorityController(nullptr);
    if (const Engine::Mouse* const mouse = Engine::Input::CurrentMouse()) {
        // The length is squared, so a move of (1, 0) gives 1 and is ignored, while (1, 1) gives 2
        // and brings the mouse back.
        const bool wasMoved = (mouse->Position() - _lastMousePosition).SquaredLength() > 1;
        if (wasMoved || GetMouseButtonDown(0) || GetMouseButtonDown(1)) SwitchTo(InputDeviceType::KeyboardMouse);
        // Stored in each frame, switch or not, so the test measures one frame's movement and a
        // slow drift does not add up.
        _lastMousePosition = mouse->Position();
    }
    const Engine::Touchscreen* const screen = Engine::Input::CurrentTouchscreen();
    if (screen && screen->Primary().IsPressed()) SwitchTo(InputDeviceType::KeyboardMouse);
}

// --- who hears him ---

void GameInput::RemoveNullPriorityControllers() {
    std::erase_if(priorityControllers, [](const Controller& controller) { return !controller; });
}

void GameInput::RegisterPriorityController(const Controller& controller) {
    // Has to come first, since the search below calls InputPriority() through every entry.
    RemoveNullPriorityControllers();
    if (!controller || std::find(priorityControllers.begin(), priorityControllers.end(), controller) != priorityControllers.end()) return;
    // Finds the first entry that is strictly lower, so a newcomer stands behind its equals: 20 put
    // into 30, 20, 10 lands just before the 10. Priorities are compared only here; one that
    // changes later takes effect when its controller registers again.
    const auto below = std::find_if(priorityControllers.begin(), priorityControllers.end(),
        [&](const Controller& other) { return other->InputPriority() < controller->InputPriority(); });
    priorityControllers.insert(below, controller);
}

void GameInput::UnregisterPriorityController(const Controller& controller) {
    // Leaves the cached winner alone. Code that must notice a page closing within the frame also
    // asks GetCurrentPriorityController().
    std::erase_if(priorityControllers, [&](const Controller& other) { return other == controller; });
}

GameInput::Controller GameInput::GetCurrentPriorityController() {
    RemoveNullPriorityControllers();
    // The live answer, which can change within a frame; null when nobody claims input.
    return priorityControllers.empty() ? Controller() : priorityControllers.front();
}

// Null is a fair question too: it is the current one when nobody claims input, which is how parts
// outside any page get their turn.
bool GameInput::IsCurrentPriorityController(const Controller& controller) {
    if (cacheFrame != Engine::Time::FrameNumber()) {
        cachedPriorityController = GetCurrentPriorityController();
        cacheFrame = Engine::Time::FrameNumber();
    }
    return controller == cachedPriorityController;
}

// Climbs from the part's own object through its parents to the nearest controller with a priority
// above 0. Those at 0 or below are passed over, so their parts belong to the page further out, or
// to none.
static GameInput::Controller PageOf(const Engine::Component& part) {
    for (const Engine::Object* object = &part.Owner(); object; object = object->Parent().Get())
        for (Engine::Component* component : object->Components())
            if (auto* const page = dynamic_cast<IGameInputPriorityController*>(component); page && page->InputPriority() > 0) return page;
    return nullptr;
}

bool GameInput::Hears(const Engine::Component& part) {
    const Controller page = PageOf(part);
    // Both tests are needed. If a page with 10 is cached and one with 20 registers during the
    // frame, the first is no longer at the front and the second is not yet cached: neither hears
    // the press that opened it.
    return Instance && IsCurrentPriorityController(page) && GetCurrentPriorityController() == page;
}

// --- actions ---

bool GameInput::IsTypingElsewhere() {
    if (IsUsingGamepad()) return false;  // a pad types nothing
    const auto field = Engine::TextField::TypedInThisFrame();
    return field && !IsCurrentPriorityController(PageOf(*field));
}

static bool WasPressed(const Engine::Shared<Engine::InputAction>& action) {
    return action && ::Util::ExtensionMethods::InputExtensions::Triggered(action) && !GameInput::IsTypingElsewhere();
}

bool GameInput::WasSubmitted() { return Instance && WasPressed(Instance->_submitAction); }
bool GameInput::WasCancelled() { return Instance && WasPressed(Instance->_uiCancelAction); }

static void Switch(const Engine::Shared<Engine::InputActionMap>& map, bool isOn) {
    // Maps are null until InitializeActions() has found them, so the mode functions below can be
    // called without a test of their own.
    if (!map) return;
    if (isOn) map->Enable();
    else map->Disable();
}

// Gameplay, battle and dialogue shut each other out, and the UI map stays on beside each. Maps
// without a field here, such as "Map", are not touched by these switches.
void GameInput::EnableGameplay() {
    Switch(_battleMap, false);
    Switch(_dialogueMap, false);
    Switch(_gameplayMap, true);
    Switch(_uiMap, true);
}

void GameInput::EnableBattle() {
    Switch(_gameplayMap, false);
    Switch(_dialogueMap, false);
    Switch(_battleMap, true);
    Switch(_uiMap, true);
}

void GameInput::EnableDialogue() {
    Switch(_gameplayMap, false);
    Switch(_battleMap, false);
    Switch(_dialogueMap, true);
    Switch(_uiMap, true);
}

void GameInput::EnableUI() { Switch(_uiMap, true); }

void GameInput::EnableAll() {
    if (_inputActions) _inputActions->Enable();
}

void GameInput::DisableAll() {
    if (_inputActions) _inputActions->Disable();
}

void GameInput::DisableAllActionMaps() {
    if (!_inputActions) return;
    for (const auto& map : _inputActions->Maps()) map->Disable();
}

void GameInput::DisableAllInputDevices() { Engine::Input::SetAllDevicesEnabled(false); }
void GameInput::EnableAllInputDevices() { Engine::Input::SetAllDevicesEnabled(true); }

// A shorter push counts as a stick at rest, which also resets the repeat; 0.5 itself already
// counts.
static constexpr float LeastNavigation = 0.5f;

// The longer axis wins and a tie goes to the vertical: (0.6, -0.6) gives (0, -1). A stick at rest
// would give (0, 1), so callers test the length first.
static Engine::Vector2 StepOf(Engine::Vector2 stick) {
    return std::abs(stick.X) > std::abs(stick.Y) ? Engine::Vector2{stick.X < 0 ? -1.0f : 1.0f, 0}
                                                 : Engine::Vector2{0, stick.Y < 0 ? -1.0f : 1.0f};
}

void GameInput::ConsumeNavigation() {
    const Engine::Vector2 stick = NavigateInput();
    if (stick.Length() < LeastNavigation) return;
    // Notes the held direction as if it had just made its step, so holding on moves nothing until
    // the delay is over. Another direction still steps at once.
    _lastNavigateInput = StepOf(stick);
    _navigateCooldown = Engine::Time::UnscaledNow() + NavigateRepeatDelay;
    // Without this, somebody who asks later in this frame would be handed the step that was
    // already given out.
    _lastTriggeredFrame = -1;
}

// A push held from second 0 gives steps at about 0, 0.3, 0.45 and 0.6: the delay once, then the
// rate. The Navigate action must exist.
bool GameInput::TryGetNavigationDirection(Engine::Vector2& direction) {
    if (_lastTriggeredFrame == Engine::Time::FrameNumber()) {
        direction = _lastNavigateInput;
        // A stored zero means that the stick was found at rest in this frame, so later askers get
        // false as well.
        return direction.SquaredLength() >= 1e-10f;
    }
    direction = {};
    const Engine::Vector2 stick = NavigateInput();
    if (stick.Length() < LeastNavigation) {
        // Forgetting the direction lets a second push the same way step at once instead of waiting
        // for the repeat.
        _navigateCooldown = 0;
        _lastNavigateInput = {};
        _lastTriggeredFrame = Engine::Time::FrameNumber();
        return false;
    }
    const Engine::Vector2 step = StepOf(stick);
    const double now = Engine::Time::UnscaledNow();
    // Comparing floats exactly works here because StepOf() yields nothing but -1, 0 and 1.
    if (step == _lastNavigateInput) {
        if (now < _navigateCooldown) return false;
        _navigateCooldown = now + NavigateRepeatRate;
    } else {
        _lastNavigateInput = step;
        _navigateCooldown = now + NavigateRepeatDelay;
    }
    direction = step;
    _lastTriggeredFrame = Engine::Time::FrameNumber();
    return true;
}

// --- pointers ---

static const Engine::Touch* PrimaryTouch() {
    const Engine::Touchscreen* const screen = Engine::Input::CurrentTouchscreen();
    return screen ? &screen->Primary() : nullptr;
}

Engine::Vector2 GameInput::MousePosition() {
    // A finger goes before the mouse, also in the frame in which it lifts, so code that reacts to
    // GetTapOrClickUp() can still read where it was.
    if (const Engine::Touch* const touch = PrimaryTouch(); touch && (touch->IsPressed() || touch->WasReleased())) return touch->Position;
    const Engine::Mouse* const mouse = Engine::Input::CurrentMouse();
    return mouse ? mouse->Position() : Engine::Vector2();
}

// Buttons are numbered as the engine does; any other number is no button.
static const Engine::Mouse* MouseWithButton(int button) { return button >= 0 && button <= 2 ? Engine::Input::CurrentMouse() : nullptr; }

bool GameInput::GetMouseButton(int button) {
    const auto* const mouse = MouseWithButton(button);
    return mouse && mouse->IsHeld(button);
}
bool GameInput::GetMouseButtonDown(int button) {
    const auto* const mouse = MouseWithButton(button);
    return mouse && mouse->WasPressed(button);
}
bool GameInput::GetMouseButtonUp(int button) {
    const auto* const mouse = MouseWithButton(button);
    return mouse && mouse->WasReleased(button);
}

bool GameInput::OnTapOrClickHeld() { return (PrimaryTouch() && PrimaryTouch()->IsPressed()) || GetMouseButton(0); }
bool GameInput::GetTapOrClickDown() { return (PrimaryTouch() && PrimaryTouch()->WasPressed()) || GetMouseButtonDown(0); }
bool GameInput::GetTapOrClickUp() { return (PrimaryTouch() && PrimaryTouch()->WasReleased()) || GetMouseButtonUp(0); }

bool GameInput::GetKeyDown(Engine::Key key) {
    const Engine::InputDevice* const keyboard = Engine::Input::CurrentKeyboard();
    return keyboard && keyboard->WasPressed(key);
}

int GameInput::TouchCount() {
    const Engine::Touchscreen* const screen = Engine::Input::CurrentTouchscreen();
    // Counts the slots without looking at whether a finger is down; that is for the caller to ask
    // of each touch.
    return screen ? static_cast<int>(screen->Slots().size()) : 0;
}

const Engine::Touch* GameInput::GetTouch(int index) {
    // The range test covers the screen as well: without one the count is 0, no index passes, and
    // the null screen is not followed.
    return index >= 0 && index < TouchCount() ? &Engine::Input::CurrentTouchscreen()->Slots()[static_cast<std::size_t>(index)] : nullptr;
}

}
