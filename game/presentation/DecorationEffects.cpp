/*
 * Small motions and attachments for decorations. The floating and pulsing effects remember their
 * starting pose and work out each frame from it and the clock, so errors don't add up. The other
 * two overwrite the world pose in OnLate.
 */
#include "game/presentation/DecorationEffects.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

#include <numbers>

REFLECT(FloatingEffect, Engine::Component)
    FIELD(bobAmplitude)
    FIELD(bobSpeed)
    FIELD(tiltAmplitude)
    FIELD(tiltSpeed)
END
REFLECT(PulseEffect, Engine::Component)
    FIELD(pulseAmplitude)
    FIELD(pulseSpeed)
    FIELD(asymmetry)
END
REFLECT(ConstantWorldRotation, Engine::Component)
END
REFLECT(FollowPositionAndRotation, Engine::Component)
    FIELD(target)
END

// So that neighbours don't move alike. For the eye alone: the game's own random numbers must not notice it.
static float AnyMoment() {
    // One generator with a fixed seed serves both effects, so the offsets come in the same
    // sequence in each run and are handed out in the order the effects start.
    static Engine::RandomGenerator generator(23);
    return generator.Range(0.0f, 2 * std::numbers::pi_v<float>);
}
static float Now() { return static_cast<float>(Engine::Time::Now()); }

void FloatingEffect::OnStarted() {
    Component::OnStarted();
    startPos = Owner().LocalPosition();
    startRot = Owner().LocalRotation();
    timeOffset = AnyMoment();
}
void FloatingEffect::OnFrame() {
    const float t = Now() + timeOffset;
    // Replaces the local position, so a move made by other code is lost on the next frame.
    Owner().SetLocalPosition(startPos + Engine::Vector3{0, bobAmplitude * std::sin(t * bobSpeed)});
    Owner().SetLocalRotation(startRot * Engine::Quaternion::AboutZ(tiltAmplitude * std::sin(t * tiltSpeed)));
}

void PulseEffect::OnStarted() {
    Component::OnStarted();
    startScale = Owner().LocalScale();
    timeOffset = AnyMoment();
}
void PulseEffect::OnFrame() {
    const float t = (Now() + timeOffset) * pulseSpeed;
    // Runs from 0 to the amplitude, never below: with the defaults, a width of 1 swings between 1
    // and 1.15, while the height does so at 1.3 times the pace.
    const auto breath = [&](float pace) { return pulseAmplitude * (0.5f * std::sin(t * pace) + 0.5f); };
    Owner().SetLocalScale({startScale.X + breath(1), startScale.Y + breath(1 + asymmetry), startScale.Z});
}

void ConstantWorldRotation::OnLate() { Owner().SetRotation({}); }

void FollowPositionAndRotation::OnLate() {
    // Without a target the object stays where it is.
    if (target) Owner().SetPositionAndRotation(target->Position(), target->Rotation());
}
