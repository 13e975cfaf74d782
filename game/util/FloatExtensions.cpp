/*
 * Compares floating numbers with a tolerance and rounds them to integers or decimals. The ordered
 * comparisons all rest on the equality of their own type, so nearly equal numbers are neither
 * greater nor less. The integer roundings meet in ToInt, which handles whatever an int can't hold.
 */
#include "game/util/FloatExtensions.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Util::ExtensionMethods {

// The smallest step that a float can make, not the one around 1.
static constexpr float Epsilon = std::numeric_limits<float>::denorm_min();

// Casting a double that doesn't fit is undefined in C++, so the limits are tested first:
// 3000000000 becomes 2147483647.
static int ToInt(double value) {
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    if (std::isnan(value)) return 0;
    // Positive infinity gives the lowest int as well, unlike a large finite number.
    if (std::isinf(value) || value <= lowest) return lowest;
    return value >= highest ? highest : static_cast<int>(value);
}

namespace FloatExtensions {

bool ApproximatelyEqual(float lhs, float rhs) {
    // The tolerance grows with the larger number: at 1000 it is about 0.001. The small lower bound
    // makes 0 equal to 0, since the comparison below is strict, yet 0.0001 still differs from 0.
    const float tolerance = std::max(std::max(std::abs(lhs), std::abs(rhs)) * 0.000001f, Epsilon * 8);
    return std::abs(rhs - lhs) < tolerance;
}
bool ApproximatelyGreaterThan(float lhs, float rhs) { return lhs > rhs && !ApproximatelyEqual(lhs, rhs); }
bool ApproximatelyLessThan(float lhs, float rhs) { return lhs < rhs && !ApproximatelyEqual(lhs, rhs); }
bool ApproximatelyGreaterThanOrEqualTo(float lhs, float rhs) { return lhs > rhs || ApproximatelyEqual(lhs, rhs); }
bool ApproximatelyLessThanOrEqualTo(float lhs, float rhs) { return lhs < rhs || ApproximatelyEqual(lhs, rhs); }

// The machine's own rounding mode is half to even.
int RoundToInt(float value) { return ToInt(std::nearbyint(static_cast<double>(value))); }
int FloorToInt(float value) { return ToInt(static_cast<double>(std::floor(value))); }
int CeilToInt(float value) { return ToInt(static_cast<double>(std::ceil(value))); }

// Works in double to lose less on the way. Keeping two decimals, 0.125 becomes 12.5, then the even
// 12, and returns as 0.12.
float Round(float value, int decimals) {
    const double factor = std::pow(10.0, decimals);
    return static_cast<float>(std::nearbyint(static_cast<double>(value) * factor) / factor);
}

}

namespace DoubleExtensions {

bool Approximately(double a, double b) {
    // The same relative share as for floats, with the float's smallest step as the lower bound.
    const double tolerance = std::max(std::max(std::abs(a), std::abs(b)) * 0.000001, static_cast<double>(Epsilon * 8));
    return std::abs(b - a) < tolerance;
}
bool ApproximatelyEqual(double lhs, double rhs) { return Approximately(lhs, rhs); }
bool ApproximatelyGreaterThan(double lhs, double rhs) { return lhs > rhs && !Approximately(lhs, rhs); }
bool ApproximatelyLessThan(double lhs, double rhs) { return lhs < rhs && !Approximately(lhs, rhs); }
bool ApproximatelyGreaterThanOrEqualTo(double lhs, double rhs) { return lhs > rhs || Approximately(lhs, rhs); }
bool ApproximatelyLessThanOrEqualTo(double lhs, double rhs) { return lhs < rhs || Approximately(lhs, rhs); }

}

}
