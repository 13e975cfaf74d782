/*
 * Collects what volumes do to a camera's picture into one CameraLook. LookOf starts with a neutral
 * look and passes it through the camera's own volume, then through those in fromElsewhere in the
 * order they were enabled, so a later one has the last word. A volume that names a camera is in
 * that list between OnEnabled and OnDisabled, and both tell the camera to refresh.
 */
#include "engine/draw/Volume.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::VolumeEffect, Engine::SharedObject)
    FIELD(IsActive)
END
REFLECT(Engine::Vignette, Engine::VolumeEffect)
    FIELD(Intensity)
    FIELD(Color)
END
REFLECT(Engine::ColorAdjustments, Engine::VolumeEffect)
    FIELD(PostExposure)
END
REFLECT(Engine::ColorLookup, Engine::VolumeEffect)
    FIELD(Texture)
    FIELD(Contribution)
END
REFLECT(Engine::Volume, Engine::Component)
    FIELD(_camera)
    FIELD(_effects)
END

namespace Engine {

void Vignette::Apply(CameraLook& look) const {
    look.VignetteIntensity = Intensity;
    look.VignetteColor = Color;
}

// Adds, where the other effects overwrite: 1 from one volume and -3 from the next give -2.
void ColorAdjustments::Apply(CameraLook& look) const { look.Exposure += PostExposure; }

void ColorLookup::Apply(CameraLook& look) const {
    look.Table = Texture;
    look.TableContribution = Contribution;
}

static std::vector<Ref<Volume>> fromElsewhere;  // those that are active

void Volume::OnBuilt() {
    Component::OnBuilt();
    if (!_camera && !Get<Camera>())
        Errors::Report(ArgumentError("nobody sees the Volume of " + Owner().Path() + ": put it beside a camera, or name one"), "content");
}

void Volume::OnEnabled() {
    Component::OnEnabled();
    if (!_camera) return;
    fromElsewhere.emplace_back(this);
    _camera->RefreshVolumes();
}
void Volume::OnDisabled() {
    // Off the list before the refresh, so that a look gathered from now on lacks it.
    std::erase(fromElsewhere, Ref<Volume>(this));
    if (_camera) _camera->RefreshVolumes();
    Component::OnDisabled();
}

void Volume::Apply(CameraLook& look) const {
    for (const auto& effect : _effects)
        if (effect && effect->IsActive) effect->Apply(look);
}

CameraLook Volume::LookOf(const Camera& camera) {
    CameraLook look;
    const auto own = camera.Get<Volume>();
    if (own && own->IsEnabled()) own->Apply(look);
    for (const auto& volume : fromElsewhere)
        if (volume->_camera.Get() == &camera) volume->Apply(look);
    return look;
}

}
