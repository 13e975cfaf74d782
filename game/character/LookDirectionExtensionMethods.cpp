/*
 * Converts facings into simpler ones or into a vector, without any state. ForceSouth and
 * ForceNorth keep the side, east or west, and replace the rest; GetNorthSouthComponent drops the
 * side and keeps the rest. In the vector, east is positive x and north is positive y.
 */
#include "game/character/LookDirectionExtensionMethods.h"

#include "game/character/LookDirection.h"

namespace Character {

// NorthEast and East both become SouthEast, so the character does not flip sides. North, South and
// None have no side and give plain South, so the result is never None.
LookDirection LookDirectionExtensionMethods::ForceSouth(LookDirection direction) {
    switch (direction) {
        case LookDirection::NorthEast:
        case LookDirection::SouthEast:
        case LookDirection::East: return LookDirection::SouthEast;
        case LookDirection::NorthWest:
        case LookDirection::SouthWest:
        case LookDirection::West: return LookDirection::SouthWest;
        default: return LookDirection::South;
    }
}

// The mirror of ForceSouth: SouthWest and West become NorthWest, while North, South and None give
// North.
LookDirection LookDirectionExtensionMethods::ForceNorth(LookDirection direction) {
    switch (direction) {
        case LookDirection::NorthEast:
        case LookDirection::SouthEast:
        case LookDirection::East: return LookDirection::NorthEast;
        case LookDirection::NorthWest:
        case LookDirection::SouthWest:
        case LookDirection::West: return LookDirection::NorthWest;
        default: return LookDirection::North;
    }
}

// Each axis is one test minus its opposite, so it comes out as 1, 0 or -1. NorthEast gives (1, 1),
// which normalizing shortens to about (0.71, 0.71); West gives (-1, 0) and keeps its length. None
// matches no test and starts out as (0, 0).
Engine::Vector2 LookDirectionExtensionMethods::GetDirectionVector(LookDirection direction) {
    using enum LookDirection;
    const auto isOneOf = [&](LookDirection a, LookDirection b, LookDirection c) {
        return direction == a || direction == b || direction == c ? 1.0f : 0.0f;
    };
    return Engine::Vector2{isOneOf(NorthEast, East, SouthEast) - isOneOf(NorthWest, West, SouthWest),
        isOneOf(NorthEast, North, NorthWest) - isOneOf(SouthEast, South, SouthWest)}
        .Normalized();
}

// East and West have neither part, so they give None just as None itself does.
LookDirection LookDirectionExtensionMethods::GetNorthSouthComponent(LookDirection direction) {
    switch (direction) {
        case LookDirection::NorthEast:
        case LookDirection::NorthWest:
        case LookDirection::North: return LookDirection::North;
        case LookDirection::SouthEast:
        case LookDirection::SouthWest:
        case LookDirection::South: return LookDirection::South;
        default: return LookDirection::None;
    }
}

}
