#pragma once
#include "engine/object/Component.h"

namespace Engine {
class Camera;
}

namespace CameraStuff {

// One camera sees as much as another, on the same part of the screen: for what lies over its picture.
class InheritOrthographicSize : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Copy();

    Engine::Ref<Engine::Camera> _parent, _camera;

    REFLECTED
};

}
