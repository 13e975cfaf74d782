#pragma once
#include <algorithm>
#include <limits>

namespace Util::ExtensionMethods::IntExtensions {

// Stays at the largest or smallest number that there is.
constexpr int AddWithinLimits(int number, int change) {
    const long long sum = static_cast<long long>(number) + change;
    return static_cast<int>(std::clamp<long long>(sum, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

}
