/*
 * Answers a comparison that was chosen as data. Floats go through the approximate helpers of
 * FloatExtensions, integers are compared exactly. Neither switch has a default, so a relation
 * added to the enumeration needs a case in both.
 */
#include "game/util/ValueComparison.h"

#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(Util::ValueComparison, Equal, NotEqual, LessThan, GreaterThan, LessThanOrEqual, GreaterThanOrEqual)

namespace Util::ValueComparisonExtensions {

using namespace ::Util::ExtensionMethods::FloatExtensions;

bool Evaluate(ValueComparison comparison, float lhs, float rhs) {
    switch (comparison) {
        case ValueComparison::Equal: return ApproximatelyEqual(lhs, rhs);
        case ValueComparison::NotEqual: return !ApproximatelyEqual(lhs, rhs);
        case ValueComparison::LessThan: return ApproximatelyLessThan(lhs, rhs);
        case ValueComparison::GreaterThan: return ApproximatelyGreaterThan(lhs, rhs);
        case ValueComparison::LessThanOrEqual: return ApproximatelyLessThanOrEqualTo(lhs, rhs);
        case ValueComparison::GreaterThanOrEqual: return ApproximatelyGreaterThanOrEqualTo(lhs, rhs);
    }
    // Reached by a number that is none of the relations, such as one cast from bad data; it fails
    // loudly instead of passing as false.
    throw Engine::OutOfRangeError("comparison", static_cast<long long>(comparison));
}

// Both operands need the same type: a call with one int and one float fits neither overload better
// and doesn't compile.
bool Evaluate(ValueComparison comparison, int lhs, int rhs) {
    switch (comparison) {
        case ValueComparison::Equal: return lhs == rhs;
        case ValueComparison::NotEqual: return lhs != rhs;
        case ValueComparison::LessThan: return lhs < rhs;
        case ValueComparison::GreaterThan: return lhs > rhs;
        case ValueComparison::LessThanOrEqual: return lhs <= rhs;
        case ValueComparison::GreaterThanOrEqual: return lhs >= rhs;
    }
    throw Engine::OutOfRangeError("comparison", static_cast<long long>(comparison));
}

}
