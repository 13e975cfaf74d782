#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

namespace Engine {
class RectTransform;
}

namespace Util {

// Acts on taps beside a rectangle: closes a list that is open.
class ClickOutsideOfRectTransformEvent : public Engine::Component {
protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::DesignerEvent<> _onClickOutside;

    REFLECTED
};

}
