#include "game/character/LookDirectionExtensionMethods.h"

#include "game/character/LookDirection.h"

namespace Character {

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
