#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class CanvasScaler;
}
namespace Util {
enum class ScreenChangeType;
}

namespace UI::Util {

// On a screen that is higher than wide a canvas keeps its width and grows in height. Where fingers are busy it may get a width of its own,
// smaller than that, so that everything on it is larger.
class CanvasScalerPortraitAdjuster : public Engine::Component {
protected:
    void OnCreated() override;

private:
    void Adjust();
    void OnScreenChanged(::Util::ScreenChangeType /*change*/) { Adjust(); }

    Engine::Ref<Engine::CanvasScaler> _canvasScaler;
    float _widthUpright = 0;
    Engine::Vector2 _originalResolution;

    REFLECTED
};

}
