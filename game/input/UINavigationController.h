/*
 * Keeps a list of selectables, the one among them that is current, and an indicator object for it.
 * The list comes in whole through SetSelectables or piece by piece through AddSelectable and
 * RemoveSelectable, and the selection changes by name through Select or by direction through
 * Navigate. Submit and cancel arrive as input actions, a change of device as an enumeration value.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {
class InputAction;
class RectTransform;
class Selectable;
}

namespace ControllerSupport {

// Declared without its enumerators: an enum class has a known size, int by default, so
// OnDeviceChanged can take it by value here.
enum class InputDeviceType;

// Moves a selection over any screen by direction, for gamepads: draws a frame around it and passes Submit and Cancel on. Screens with an
// order of their own switch it off.
class UINavigationController : public Engine::Component {
public:
    static Engine::Ref<UINavigationController> Instance;

    Engine::Event<Engine::Ref<Engine::Selectable>> OnSelectionChanged;

    bool IsActive() const;
    Engine::Ref<Engine::Selectable> CurrentSelection() const { return _currentSelection; }
    void ActivateNavigation();
    void DeactivateNavigation();

    void RefreshSelectables();
    void SetSelectables(std::vector<Engine::Ref<Engine::Selectable>> selectables);
    void AddSelectable(Engine::Ref<Engine::Selectable> selectable);
    void RemoveSelectable(Engine::Ref<Engine::Selectable> selectable);

    void Select(Engine::Ref<Engine::Selectable> selectable);
    void Navigate(Engine::Vector2 direction);
    void SelectFirstAvailable();
    // Const, so asking for the neighbour in a direction leaves the current selection where it is.
    Engine::Ref<Engine::Selectable> FindNextSelectable(Engine::Vector2 direction) const;
    void ShowIndicator(bool show);
    void UpdateIndicatorPosition();
    void OnUIOpened();
    void OnUIClosed();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // Static, so the verdict rests on the selectable alone and not on the state of this
    // controller.
    static bool IsSelectableValid(const Engine::Ref<Engine::Selectable>& selectable);
    bool CanSendToSelection() const;
    void OnSubmit(Engine::InputAction& action);
    void OnCancel(Engine::InputAction& action);
    void OnDeviceChanged(InputDeviceType device);

    bool _autoFindSelectables = true;
    Engine::Ref<Engine::Object> _selectionIndicator;
    float _indicatorPadding = 10;
    std::vector<Engine::Ref<Engine::Selectable>> _currentSelectables;
    Engine::Ref<Engine::Selectable> _currentSelection;
    Engine::Ref<Engine::RectTransform> _indicatorRect;
    // A new controller starts switched off.
    bool _isActive = false;

    REFLECTED
};

}
