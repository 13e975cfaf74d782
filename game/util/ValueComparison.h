#pragma once

namespace Util {

// A relation that designers choose in conditions.
enum class ValueComparison { Equal = 0, NotEqual, LessThan, GreaterThan, LessThanOrEqual, GreaterThanOrEqual };

namespace ValueComparisonExtensions {
// Whether lhs stands in this relation to rhs; floats with the game's tolerance.
bool Evaluate(ValueComparison comparison, float lhs, float rhs);
bool Evaluate(ValueComparison comparison, int lhs, int rhs);
}

}
