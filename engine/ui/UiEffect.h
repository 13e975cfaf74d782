#pragma once
#include "engine/draw/DrawList.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

// Changes how the picture on the same object is drawn.
class UiEffect : public UiComponent {
public:
    // 0 leaves the picture as it is, 1 is the whole effect.
    float Factor() const { return _factor; }
    void SetFactor(float factor) { _factor = std::clamp(factor, 0.0f, 1.0f); }

protected:
    explicit UiEffect(float factor) : _factor(factor) {}
    void ChangeLook(PictureLook& look) const override = 0;

private:
    float _factor;

    REFLECTED
};

// Takes the colour out.
class GreyscaleEffect : public UiEffect {
public:
    GreyscaleEffect() : UiEffect(1) {}

protected:
    void ChangeLook(PictureLook& look) const override { look.Greyness = Factor(); }
};

// A band of light that runs across the picture. The factor is the place of the band.
class ShineEffect : public UiEffect {
public:
    ShineEffect() : UiEffect(0) {}

    // Once, from the start.
    void Play();
    void Stop();
    bool IsPlaying() const { return _elapsed >= 0; }

protected:
    void ChangeLook(PictureLook& look) const override { look.Shine = Factor(); }
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { Stop(); }

private:
    float _duration = 0.8f;
    float _pause = 2;  // between two runs of an endless one
    bool _isEndless = false;
    float _elapsed = -1;

    REFLECTED
};

}
