/*
 * Fills and copies the data of states that look somewhere, with or without a span of time. The
 * overloads that take a vector turn it into a LookDirection and pass it on. They return the object
 * itself as a shared pointer, so it can be filled and handed over in one expression.
 */
#include "game/character/statemachine/LookDirectionStateData.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"
#include "game/util/VectorExtensions.h"

REFLECT(Character::StateMachine::FloatRange)
    FIELD(min)
    FIELD(max)
END
REFLECT(Character::StateMachine::LookDirectionStateData, Character::StateMachine::StateData)
    FIELD(lookDirection)
END
REFLECT(Character::StateMachine::TimedLookDirectionStateData, Character::StateMachine::LookDirectionStateData)
    FIELD(durationRange)
END

namespace Character::StateMachine {

using ::Util::ExtensionMethods::VectorExtensions::GetLookDirection;

float FloatRange::GetValue() const {
    // Ends that are nearly equal give min without a draw, so a fixed duration such as 2 to 2 gives
    // 2.
    return ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(min, max) ? min : Engine::Random::Range(min, max);
}

void LookDirectionStateData::SetData(const StateData& copyFrom) {
    // Data of another kind fails the cast and leaves the direction as it was.
    if (const auto* other = dynamic_cast<const LookDirectionStateData*>(&copyFrom)) lookDirection = other->lookDirection;
}

Engine::Shared<LookDirectionStateData> LookDirectionStateData::SetData(LookDirection direction) {
    lookDirection = direction;
    return Engine::SharedFromThis(this);
}

Engine::Shared<LookDirectionStateData> LookDirectionStateData::SetData(Engine::Vector2 direction) {
    return SetData(GetLookDirection(direction));
}

void TimedLookDirectionStateData::SetData(const StateData& copyFrom) {
    // The base copies the direction, the cast below the span. Copying from plain
    // LookDirectionStateData therefore changes the direction but keeps the old durationRange.
    LookDirectionStateData::SetData(copyFrom);
    if (const auto* other = dynamic_cast<const TimedLookDirectionStateData*>(&copyFrom)) durationRange = other->durationRange;
}

Engine::Shared<TimedLookDirectionStateData> TimedLookDirectionStateData::SetData(
    LookDirection direction, float minDuration, float maxDuration) {
    lookDirection = direction;
    durationRange = {minDuration, maxDuration};
    return Engine::SharedFromThis(this);
}

Engine::Shared<TimedLookDirectionStateData> TimedLookDirectionStateData::SetData(
    Engine::Vector2 direction, float minDuration, float maxDuration) {
    return SetData(GetLookDirection(direction), minDuration, maxDuration);
}

}
