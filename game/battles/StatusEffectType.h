#pragma once

namespace Battles::StatusEffects {

// Whether an effect helps or harms its bearer.
enum class StatusEffectType {
    None = 0,
    Negative,
    Positive,
};

}
