#include "engine/draw/Volume.h"

#include "engine/draw/Texture.h"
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
    FIELD(_effects)
END

namespace Engine {

void Vignette::Apply(CameraLook& look) const {
    look.VignetteIntensity = Intensity;
    look.VignetteColor = Color;
}

void ColorAdjustments::Apply(CameraLook& look) const { look.Exposure = PostExposure; }

void ColorLookup::Apply(CameraLook& look) const {
    look.Table = Texture;
    look.TableContribution = Contribution;
}

CameraLook Volume::Look() const {
    CameraLook look;
    for (const auto& effect : _effects)
        if (effect && effect->IsActive) effect->Apply(look);
    return look;
}

}
