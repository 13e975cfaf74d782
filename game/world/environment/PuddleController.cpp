/*
 * Counts a puddle time up while the rain emits and down otherwise, and turns it through a curve
 * into the shine of one water material. OnFrame and callers from outside both go through
 * SetPuddleTime, which keeps the time within the curve.
 */
#include "game/world/environment/PuddleController.h"

#include "engine/draw/Material.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Renderer.h"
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

void PuddleController::OnCreated() {
    Component::OnCreated();
    if (!_puddleRenderer) return;
    const auto material = _puddleRenderer->SharedMaterial();
    // Changing a copy leaves other users of the original material as they are, and one value then
    // reaches all the puddles.
    _water = Engine::Material::Copy(material);
    for (const auto& puddle : Owner().FindAllBelow<Engine::Renderer>(true))
        if (puddle->SharedMaterial() == material) puddle->SetSharedMaterial(_water);
}

void PuddleController::OnFrame() {
    Component::OnFrame();
    if (!_puddleRenderer || !_puddleContributor) return;
    const bool isRaining = _puddleContributor->Owner().IsActiveInHierarchy() && _puddleContributor->IsEmitting();
    SetPuddleTime(_puddleTime + (isRaining ? _addModifier : -_removeModifier) * Engine::Time::Delta());
}

void PuddleController::SetPuddleTime(float time) {
    const float before = std::exchange(_puddleTime, std::clamp(time, 0.0f, _puddleCurve.Length()));
    // At either end of the curve the time rests, and the material isn't written.
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(before, _puddleTime) || !_water) return;
    _water->SetFloat("_SpecularIntensity", _puddleCurve.Evaluate(_puddleTime));
}

}
