#pragma once
#include "engine/ui/PointerEvent.h"
#include "engine/ui/StateColors.h"
#include "engine/ui/UiComponent.h"

#include <vector>

namespace Engine {

// The base of controls: it can be used or not, can be selected, and shows its state by tinting a picture.
class Selectable : public UiComponent,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public SelectHandler {
public:
    // The control's own flag.
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);
    // Its flag and those of all groups above.
    bool IsInteractable() const { return _interactable && Context().IsInteractable; }

    SelectableState State() const;
    const StateColors& Colors() const { return _colors; }
    void SetColors(const StateColors& colors);
    // The picture that shows the state: the one on the same object unless another is set.
    Ref<Graphic> TargetGraphic() const;

    void Select();
    // Those on active objects, in the order of the scenes.
    static std::vector<Ref<Selectable>> AllActive();

    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnSelected() override;
    void OnDeselected() override;

protected:
    void OnBuilt() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnContextChanged() override;
    // What a press, a key or a program may do to it now.
    bool CanBeUsed() const { return IsActiveAndEnabled() && IsInteractable(); }

private:
    void ShowState(bool atOnce);

    bool _interactable = true;
    StateColors _colors;
    Ref<Graphic> _target;
    bool _isPointerInside = false, _isPressed = false, _isSelected = false;

    REFLECTED
};

}
