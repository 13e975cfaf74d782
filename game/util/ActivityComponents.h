#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

namespace Engine { class RectTransform; }

namespace Util {

// For events that only know how to switch something on.
class InverseSetActive : public Engine::Component {
public:
    void SetActive(bool value);

    REFLECTED
};

// Once hidden, by whomever, the object stays hidden until somebody shows it on purpose.
class SetInactiveOnDisable : public Engine::Component {
protected:
    void OnDisabled() override;

    REFLECTED
};

// Acts on taps beside a rectangle: closes a list that is open.
class ClickOutsideOfRectTransformEvent : public Engine::Component {
protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::DesignerEvent<> _onClickOutside;

    REFLECTED
};

// Remarks of designers about an object.
class EditorNotes : public Engine::Component {
private:
    std::string _notes;

    REFLECTED
};

}
