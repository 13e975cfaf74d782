#pragma once
#include "engine/input/Controls.h"
#include "engine/input/InputActions.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Vector.h"
#include "game/input/IGameInputPriorityController.h"
#include "game/input/InputDeviceType.h"

#include <optional>

namespace Engine {
struct Touch;
}

namespace ControllerSupport {

// The front door to everything the player presses: actions by name, whether he holds a gamepad or not, and who may hear him in
// this frame.
class GameInput : public Engine::Component {
public:
    static Engine::Ref<GameInput> Instance;  // none in scenes that take no input

    // --- what he holds ---
    static InputDeviceType CurrentDevice();
    static void SetCurrentDevice(InputDeviceType device);  // also shows or hides the mouse's cursor; raises no event
    static bool IsUsingGamepad() { return CurrentDevice() == InputDeviceType::Gamepad; }
    static GamepadType CurrentGamepadType;
    static Engine::Event<InputDeviceType> OnDeviceChanged;
    static Engine::Event<GamepadType> OnGamepadTypeChanged;
    static GamepadType DetectGamepadType(const std::string& name, const std::optional<std::string>& displayName);

    // --- who hears him ---
    using Controller = Engine::Ref<IGameInputPriorityController>;
    static void RegisterPriorityController(const Controller& controller);
    static void UnregisterPriorityController(const Controller& controller);
    static Controller GetCurrentPriorityController();
    // Decided once a frame: whoever registers later in it is heard from the next one on.
    static bool IsCurrentPriorityController(const Controller& controller);
    static void RemoveNullPriorityControllers();
    // For a part of a page, such as a list or a tab, at the start of its frame. Its page is whatever claims input above it; what opens over
    // that takes his keys and pad away at once.
    static bool Hears(const Engine::Component& part);

    // --- actions ---
    // All of them; none when the game has no list. An action of a panel: InputActions()->FindAction("Shop/Compare").
    const Engine::Shared<Engine::InputActions>& InputActions() const { return _inputActions; }
    // The same, also where no instance lives.
    static Engine::Shared<Engine::InputAction> FindAction(const std::string& path);
    static Engine::Shared<Engine::InputActionMap> FindMap(const std::string& name);

    const Engine::Shared<Engine::InputActionMap>& GameplayMap() const { return _gameplayMap; }
    const Engine::Shared<Engine::InputAction>& MoveAction() const { return _moveAction; }
    const Engine::Shared<Engine::InputAction>& SprintAction() const { return _sprintAction; }
    const Engine::Shared<Engine::InputAction>& NavigateAction() const { return _navigateAction; }
    const Engine::Shared<Engine::InputAction>& ScrollAction() const { return _scrollAction; }
    const Engine::Shared<Engine::InputAction>& SubmitAction() const { return _submitAction; }
    const Engine::Shared<Engine::InputAction>& UICancelAction() const { return _uiCancelAction; }
    const Engine::Shared<Engine::InputAction>& TabLeftAction() const { return _tabLeftAction; }
    const Engine::Shared<Engine::InputAction>& TabRightAction() const { return _tabRightAction; }
    const Engine::Shared<Engine::InputAction>& SecondaryTabLeftAction() const { return _secondaryTabLeftAction; }
    const Engine::Shared<Engine::InputAction>& SecondaryTabRightAction() const { return _secondaryTabRightAction; }
    Engine::Vector2 MoveInput() const { return _moveAction->Direction(); }
    Engine::Vector2 NavigateInput() const { return _navigateAction->Direction(); }
    Engine::Vector2 ScrollInput() const { return _scrollAction->Direction(); }
    bool IsSprinting() const { return _sprintAction->IsHeld(); }

    // What menus ask each frame. False in scenes that take no input, once somebody consumed the press, and while he types somewhere
    // else: only the page that the field belongs to hears him then.
    static bool WasSubmitted();
    static bool WasCancelled();
    static bool IsTypingElsewhere();

    void EnableGameplay();
    void EnableBattle();
    void EnableDialogue();
    void EnableUI();
    void EnableAll();
    void DisableAll();
    void DisableAllActionMaps();
    void DisableAllInputDevices();
    void EnableAllInputDevices();

    // The navigation stick as single steps: at once, again after a moment, then in a steady beat. Up is (0, 1). Everyone who
    // asks in one frame gets the same step.
    bool TryGetNavigationDirection(Engine::Vector2& direction);
    // Whatever is pushed now has done its work, such as opening a page, and moves nothing there.
    void ConsumeNavigation();

    // --- pointers, for code that reads the mouse or the screen itself; places are screen pixels ---
    static Engine::Vector2 MousePosition();
    static bool GetMouseButton(int button);
    static bool GetMouseButtonDown(int button);
    static bool GetMouseButtonUp(int button);
    static bool OnTapOrClickHeld();
    static bool GetTapOrClickDown();
    static bool GetTapOrClickUp();
    static bool GetKeyDown(Engine::Key key);
    static int TouchCount();
    static const Engine::Touch* GetTouch(int index);

    static void Init();

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr float NavigateRepeatDelay = 0.3f, NavigateRepeatRate = 0.15f;

    void InitializeActions();
    void LoadBindings();
    void SubscribeToDeviceChanges();
    void UnsubscribeFromDeviceChanges();
    void OnActionChange(Engine::InputAction& action);
    static void SwitchTo(InputDeviceType device);

    Engine::Shared<Engine::InputActions> _inputActions;
    Engine::Shared<Engine::InputActionMap> _gameplayMap, _uiMap, _battleMap, _dialogueMap;
    Engine::Shared<Engine::InputAction> _moveAction, _sprintAction, _navigateAction, _scrollAction, _submitAction, _uiCancelAction,
        _tabLeftAction, _tabRightAction, _secondaryTabLeftAction, _secondaryTabRightAction;
    bool _isInitialized = false;
    Engine::Vector2 _lastMousePosition, _lastNavigateInput;
    double _navigateCooldown = 0;
    int _lastTriggeredFrame = -1;

    REFLECTED
};

}
