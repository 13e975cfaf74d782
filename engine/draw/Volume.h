#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {

class Camera;
class Texture;

// What is done to a camera's whole picture.
struct CameraLook {
    float Exposure = 0;
    float VignetteIntensity = 0;
    Color VignetteColor = Color::Black;
    Asset<Texture> Table;
    float TableContribution = 0;

    bool operator==(const CameraLook&) const = default;
};

// One thing that a volume changes.
class VolumeEffect : public SharedObject {
public:
    bool IsActive = true;
    virtual void Apply(CameraLook& look) const = 0;
};

// Darkens the edges, or gives them a colour.
class Vignette : public VolumeEffect {
public:
    float Intensity = 0;  // 0..1
    Engine::Color Color = Engine::Color::Black;
    void Apply(CameraLook& look) const override;
};

class ColorAdjustments : public VolumeEffect {
public:
    float PostExposure = 0;  // each step doubles the light
    void Apply(CameraLook& look) const override;
};

// Replaces colours by those of a table: N squares of N x N texels side by side, one for each step of blue.
class ColorLookup : public VolumeEffect {
public:
    static constexpr int Size = 32;  // N, of tables made while the game runs
    Asset<Engine::Texture> Texture;
    float Contribution = 1;  // 0..1
    void Apply(CameraLook& look) const override;
};

// Post-processing of the camera on the same object. One that stands elsewhere names its camera and comes on top of that, for as long as it
// is active: a night, say. Changes show after Camera::RefreshVolumes.
class Volume : public Component {
public:
    // What all of a camera's volumes do to its picture.
    static CameraLook LookOf(const Camera& camera);

    // None without one.
    template <class T>
    Shared<T> Find() const {
        for (const auto& effect : _effects)
            if (auto found = SharedCast<T>(effect)) return found;
        return {};
    }
    template <class T>
    Shared<T> Add() {
        const auto effect = std::make_shared<T>();
        _effects.push_back(effect);
        return effect;
    }

protected:
    void OnBuilt() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Apply(CameraLook& look) const;

    Ref<Camera> _camera;  // left out: the one beside it
    std::vector<Shared<VolumeEffect>> _effects;

    REFLECTED
};

}
