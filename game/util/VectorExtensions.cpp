/*
 * Turns vectors into the eight look directions, or None, and scales pairs of whole numbers. Only
 * the signs of X and Y count for a direction, not the angle between them.
 */
#include "game/util/VectorExtensions.h"

#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/util/FloatExtensions.h"

namespace Util::ExtensionMethods {

using ::Character::LookDirection;

LookDirection VectorExtensions::GetLookDirection(Engine::Vector2 vector) {
    const auto sign = [](float v) {
        // The result is an index into the table below: 0 for negative, 1 for about zero, 2 for
        // positive.
        return FloatExtensions::ApproximatelyGreaterThan(v, 0) ? 2 : FloatExtensions::ApproximatelyLessThan(v, 0) ? 0 : 1;
    };
    static constexpr LookDirection Directions[3][3] = {{LookDirection::SouthWest, LookDirection::South, LookDirection::SouthEast},
        {LookDirection::West, LookDirection::None, LookDirection::East},
        {LookDirection::NorthWest, LookDirection::North, LookDirection::NorthEast}};
    // Rows go by Y, columns by X: (0.5, -0.5) reads row 0, column 2, which is SouthEast.
    return Directions[sign(vector.Y)][sign(vector.X)];
}

LookDirection VectorExtensions::GetMovementLookDirection(Engine::Vector2 vector) {
    const LookDirection direction = GetLookDirection(vector);
    return std::abs(vector.Y) < 0.2f ? ::Character::LookDirectionExtensionMethods::ForceSouth(direction) : direction;
}

std::pair<int, int> TupleExtensions::Scale(std::pair<int, int> range, float scale) {
    using FloatExtensions::RoundToInt;
    return {RoundToInt(static_cast<float>(range.first) * scale), RoundToInt(static_cast<float>(range.second) * scale)};
}

}
