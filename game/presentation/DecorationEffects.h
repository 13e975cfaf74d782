#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

// Hovers up and down where it stands, and tilts a little.
class FloatingEffect : public Engine::Component {
protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    float bobAmplitude = 0.05f, bobSpeed = 1;
    float tiltAmplitude = 1, tiltSpeed = 0.7f;  // degrees
    Engine::Vector3 startPos;
    Engine::Quaternion startRot;
    float timeOffset = 0;

    REFLECTED
};

// Breathes: width and height at paces that differ a little.
class PulseEffect : public Engine::Component {
protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    float pulseAmplitude = 0.15f, pulseSpeed = 1.5f, asymmetry = 0.3f;
    Engine::Vector3 startScale;
    float timeOffset = 0;

    REFLECTED
};

// Stands upright, however its parents turn.
class ConstantWorldRotation : public Engine::Component {
protected:
    void OnLate() override;

    REFLECTED
};

// Is always where its target is, and turned like it.
class FollowPositionAndRotation : public Engine::Component {
protected:
    void OnLate() override;

private:
    Engine::Ref<Engine::Object> target;

    REFLECTED
};
