#include "game/world/environment/PuddleController.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

REFLECT(World::PuddleController, Engine::Component)
    FIELD(_puddleRenderer)
    FIELD(_puddleContributor)
    FIELD(_puddleCurve)
    FIELD(_addModifier)
    FIELD(_removeModifier)
END

namespace World {

void PuddleController::OnFrame() {
    Component::OnFrame();
    if (!_puddleRenderer || !_puddleContributor) return;
    const bool isRaining = _puddleContributor->Owner().IsActiveInHierarchy() && _puddleContributor->IsEmitting();
    SetPuddleTime(_puddleTime + (isRaining ? _addModifier : -_removeModifier) * Engine::Time::Delta());
}

void PuddleController::SetPuddleTime(float time) {
    const float before = std::exchange(_puddleTime, std::clamp(time, 0.0f, _puddleCurve.Length()));
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(before, _puddleTime) || !_puddleRenderer) return;
    _puddleRenderer->OwnMaterial().SetFloat("_SpecularIntensity", _puddleCurve.Evaluate(_puddleTime));
}

}
