#pragma once
#include "engine/object/Component.h"

namespace Engine {
class Camera;
}

namespace CameraStuff {

// One camera sees as much as another.
class InheritOrthographicSize : public Engine::Component {
protected:
    void OnLate() override;

private:
    Engine::Ref<Engine::Camera> _parent, _camera;

    REFLECTED
};

}
