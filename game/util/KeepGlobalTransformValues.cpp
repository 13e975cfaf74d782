/*
 * In its late step it reads the object's global position, rotation and scale, swaps in the stored
 * number for each axis that is marked, and writes the result back. A part without a marked axis is
 * left untouched.
 */
#include "game/util/KeepGlobalTransformValues.h"

#include "engine/object/Reflect.h"
#include "game/util/TransformExtensions.h"

REFLECT(Util::KeepGlobalTransformValues, Engine::Component)
    FIELD(GlobalPositionToKeep)
    FIELD(_keepPositionX)
    FIELD(_keepPositionY)
    FIELD(_keepPositionZ)
    FIELD(GlobalRotationToKeep)
    FIELD(_keepRotationX)
    FIELD(_keepRotationY)
    FIELD(_keepRotationZ)
    FIELD(GlobalScaleToKeep)
    FIELD(_keepScaleX)
    FIELD(_keepScaleY)
    FIELD(_keepScaleZ)
END

namespace Util {

static Engine::Vector3 Kept(Engine::Vector3 now, const Engine::Vector3& kept, bool x, bool y, bool z) {
    // With now (1, 2, 3), kept (9, 9, 9) and only y marked, the result is (1, 9, 3).
    return {x ? kept.X : now.X, y ? kept.Y : now.Y, z ? kept.Z : now.Z};
}

void KeepGlobalTransformValues::OnLate() {
    Engine::Object& object = Owner();
    if (KeepAnyPosition())
        object.SetPosition(Kept(object.Position(), GlobalPositionToKeep, _keepPositionX, _keepPositionY, _keepPositionZ));
    // The mixing is done in Euler angles, because the components of a quaternion don't stand for
    // single axes.
    if (KeepAnyRotation())
        object.SetRotation(Engine::Quaternion::FromEuler(
            Kept(object.Rotation().Euler(), GlobalRotationToKeep, _keepRotationX, _keepRotationY, _keepRotationZ)));
    if (KeepAnyScale())
        ExtensionMethods::TransformExtensions::SetWorldScale(
            object, Kept(object.WorldScale(), GlobalScaleToKeep, _keepScaleX, _keepScaleY, _keepScaleZ));
}

}
