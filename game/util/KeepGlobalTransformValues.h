#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Util {

// Holds single numbers of an object's place in the world, whatever its parent does. Angles are degrees.
class KeepGlobalTransformValues : public Engine::Component {
public:
    Engine::Vector3 GlobalPositionToKeep, GlobalRotationToKeep, GlobalScaleToKeep{1, 1, 1};

    bool KeepAnyPosition() const { return _keepPositionX || _keepPositionY || _keepPositionZ; }
    bool KeepAnyRotation() const { return _keepRotationX || _keepRotationY || _keepRotationZ; }
    bool KeepAnyScale() const { return _keepScaleX || _keepScaleY || _keepScaleZ; }

protected:
    void OnLate() override;

private:
    bool _keepPositionX = false, _keepPositionY = false, _keepPositionZ = false;
    bool _keepRotationX = false, _keepRotationY = false, _keepRotationZ = false;
    bool _keepScaleX = false, _keepScaleY = false, _keepScaleZ = false;

    REFLECTED
};

}
