#include "game/presentation/InheritOrthographicSize.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"

REFLECT(CameraStuff::InheritOrthographicSize, Engine::Component)
    FIELD(_parent)
    FIELD(_camera)
END

namespace CameraStuff {

void InheritOrthographicSize::OnLate() { _camera->SetOrthographicSize(_parent->OrthographicSize()); }

}
