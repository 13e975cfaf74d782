#pragma once

// Comparing and rounding as the whole game does it: two numbers are equal when they differ by less than a millionth part.
namespace Util::ExtensionMethods::FloatExtensions {

bool ApproximatelyEqual(float lhs, float rhs);
bool ApproximatelyGreaterThan(float lhs, float rhs);
bool ApproximatelyLessThan(float lhs, float rhs);
bool ApproximatelyGreaterThanOrEqualTo(float lhs, float rhs);
bool ApproximatelyLessThanOrEqualTo(float lhs, float rhs);

// Of nothing there are no shares: 0.
inline float Share(float part, float whole) { return whole != 0 ? part / whole : 0; }

// To integers. What doesn't fit becomes the nearest one, not-a-number 0, an infinity the smallest.
int RoundToInt(float value);  // half to even
int FloorToInt(float value);
int CeilToInt(float value);
// Half to even, keeping so many decimals.
float Round(float value, int decimals = 0);

}

namespace Util::ExtensionMethods::DoubleExtensions {

bool Approximately(double a, double b);
bool ApproximatelyEqual(double lhs, double rhs);
bool ApproximatelyGreaterThan(double lhs, double rhs);
bool ApproximatelyLessThan(double lhs, double rhs);
bool ApproximatelyGreaterThanOrEqualTo(double lhs, double rhs);
bool ApproximatelyLessThanOrEqualTo(double lhs, double rhs);

}
