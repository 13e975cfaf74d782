#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <vector>

namespace Engine {
class ColorLookup;
class Material;
class RenderTexture;
class Shader;
class Texture;
class Volume;
}

// Gives the picture the colours of the hour: it mixes the colour tables before and after it, and shows what comes of them.
class LutBlender : public Engine::Component {
public:
    struct LutKey {
        float time = 0;  // the hour, 0 to 24
        Engine::Asset<Engine::Texture> lut;
    };

    // Hours; what lies outside a day is taken into it.
    float TimeOfDay() const { return timeOfDay; }
    void SetTimeOfDay(float hours);

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    static float WrapDay(float hours);
    void Refresh();

    Engine::Ref<Engine::Volume> volume;  // left out: the one beside it
    Engine::Asset<Engine::Shader> blendShader;
    Engine::Asset<Engine::Texture> defaultLut;  // when it is switched off
    std::vector<LutKey> keys;                   // the earliest first
    float contribution = 1;
    float updateInterval = 0.25f;
    bool updateTimeOfDay = true;  // by the device's clock
    float irlSecondsPerDay = 10;

    Engine::Shared<Engine::Material> material;
    Engine::Shared<Engine::RenderTexture> lut;
    Engine::Shared<Engine::ColorLookup> colorLookup;
    float timeOfDay = 0, appliedTime = -1;
    double lastRefresh = 0;

    REFLECTED
};
