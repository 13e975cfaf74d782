/*
 * Declares the data for states that look in a direction, the timed kind adding a span from which
 * the duration is drawn.
 */
#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Vector.h"
#include "game/character/LookDirection.h"
#include "game/character/statemachine/StateData.h"

namespace Character::StateMachine {

// A span from which a number is drawn. Equal ends draw nothing.
struct FloatRange {
    float min = 0, max = 0;
    float GetValue() const;
};

class LookDirectionStateData : public StateData {
public:
    LookDirection lookDirection = LookDirection::None;

    void SetData(const StateData& copyFrom) override;
    Engine::Shared<LookDirectionStateData> SetData(LookDirection direction);
    Engine::Shared<LookDirectionStateData> SetData(Engine::Vector2 direction);

    REFLECTED
};

class TimedLookDirectionStateData : public LookDirectionStateData {
public:
    FloatRange durationRange;

    // The SetData overloads declared in this class hide those of the base: on this type a
    // direction has to come with a duration.
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<TimedLookDirectionStateData> SetData(LookDirection direction, float duration) {
        // One duration becomes a span with equal ends: 3 is stored as 3 to 3, and GetValue then
        // gives 3.
        return SetData(direction, duration, duration);
    }
    Engine::Shared<TimedLookDirectionStateData> SetData(LookDirection direction, float minDuration, float maxDuration);
    Engine::Shared<TimedLookDirectionStateData> SetData(Engine::Vector2 direction, float duration) {
        return SetData(direction, duration, duration);
    }
    Engine::Shared<TimedLookDirectionStateData> SetData(Engine::Vector2 direction, float minDuration, float maxDuration);

    REFLECTED
};

}
