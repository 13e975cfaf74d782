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

// On a screen that is higher than wide a canvas keeps its width and grows in height.
class CanvasScalerPortraitAdjuster : public Engine::Component {
protected:
    void OnCreated() override;

private:
    void Adjust();
    void OnScreenChanged(::Util::ScreenChangeType /*change*/) { Adjust(); }

    Engine::Ref<Engine::CanvasScaler> _canvasScaler;
    Engine::Vector2 _originalResolution;

    REFLECTED
};

}
