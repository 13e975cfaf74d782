#pragma once
#include <string>

namespace Character {

// How much better or worse one item is than another: green with a plus, red with a minus, plain for no difference.
std::string FormatComparisonValue(int value, bool isPercentage);
std::string FormatComparisonValue(float value, bool isPercentage);

}
