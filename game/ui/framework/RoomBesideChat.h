#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {
class CanvasScaler;
class Object;
class RectTransform;
}

namespace UI::Util {

// Fits its rectangle into the room that the chat leaves, below it or beside it. A canvas that is named shrinks along, so that as much is
// seen as on a whole screen.
class RoomBesideChat : public Engine::Component {
protected:
    void OnStarted() override;

private:
    void OnChatViewportSpaceChanged(float share);

    Engine::Ref<Engine::CanvasScaler> _canvasScaler;
    std::vector<Engine::Ref<Engine::Object>> _bars;  // shown where the room is higher than wide, above and below it
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::Vector2 _originalResolution;

    REFLECTED
};

}
