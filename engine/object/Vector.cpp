/*
 * Does the rotation and matrix arithmetic that is too long for the headers. Rotations are
 * quaternions of length 1; the formulas rely on that and don't check it. FromEuler and Euler are
 * counterparts and must keep the same order of axes, and Matrix::Of uses the quaternion product
 * with a vector to turn its scaled axes.
 */
#include "engine/object/Matrix.h"

namespace Engine {

namespace {
// Brings an angle into 0..360, without 360 itself: -90 becomes 270. The last check is needed
// because a tiny negative angle plus 360 rounds to exactly 360.
float Wrapped(float degrees) {
    degrees = std::fmod(degrees, 360.0f);
    if (degrees < 0) degrees += 360.0f;
    return degrees >= 360.0f ? 0.0f : degrees;
}
}

// The order matters: a * b turns by b first, then by a.
Quaternion Quaternion::operator*(const Quaternion& o) const {
    return {W * o.X + X * o.W + Y * o.Z - Z * o.Y, W * o.Y + Y * o.W + Z * o.X - X * o.Z, W * o.Z + Z * o.W + X * o.Y - Y * o.X,
        W * o.W - X * o.X - Y * o.Y - Z * o.Z};
}

// Same result as q * v * inverse(q), with fewer multiplications. For 90 degrees about Z and (1, 0,
// 0), t is (0, 1.41, 0) and the sum is (0, 1, 0).
Vector3 Quaternion::operator*(Vector3 v) const {
    const Vector3 axis{X, Y, Z};
    const Vector3 t = Vector3::Cross(axis, v) * 2;
    return v + t * W + Vector3::Cross(axis, t);
}

Quaternion Quaternion::FromEuler(Vector3 degrees) {
    const Vector3 half = degrees * (RadiansPerDegree / 2);
    const Quaternion x{std::sin(half.X), 0, 0, std::cos(half.X)};
    const Quaternion y{0, std::sin(half.Y), 0, std::cos(half.Y)};
    const Quaternion z{0, 0, std::sin(half.Z), std::cos(half.Z)};
    // The rightmost factor acts first, so this is Z, then X, then Y.
    return y * x * z;
}

Vector3 Quaternion::Euler() const {
    // Rounding can push the value slightly past 1, where asin would give NaN.
    const float sinX = std::clamp(2 * (W * X - Y * Z), -1.0f, 1.0f);
    Vector3 angles;
    if (std::abs(sinX) > 0.999999f) {
        // With X at 90 or -90 the Y and Z turns share one axis and can't be told apart. The whole
        // turn goes to Y and Z reads 0: angles of 90, 50, 20 come back as about 90, 30, 0.
        angles = {std::copysign(90.0f, sinX), 2 * std::atan2(Y, W) / RadiansPerDegree, 0};
    } else {
        angles = {std::asin(sinX) / RadiansPerDegree, std::atan2(2 * (W * Y + X * Z), 1 - 2 * (X * X + Y * Y)) / RadiansPerDegree,
            std::atan2(2 * (W * Z + X * Y), 1 - 2 * (X * X + Z * Z)) / RadiansPerDegree};
    }
    return {Wrapped(angles.X), Wrapped(angles.Y), Wrapped(angles.Z)};
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float t) {
    float dot = a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;
    const float sign = dot < 0 ? -1.0f : 1.0f;  // the shorter way round
    dot *= sign;
    float fromWeight = 1 - t, toWeight = t;
    // For nearly equal rotations sin(angle) comes close to 0 and the division loses its precision,
    // so the plain linear weights stay. The normalizing below makes up for their shortened result.
    if (dot < 0.9995f) {
        const float angle = std::acos(dot);
        fromWeight = std::sin((1 - t) * angle) / std::sin(angle);
        toWeight = std::sin(t * angle) / std::sin(angle);
    }
    toWeight *= sign;
    Quaternion q{a.X * fromWeight + b.X * toWeight, a.Y * fromWeight + b.Y * toWeight, a.Z * fromWeight + b.Z * toWeight,
        a.W * fromWeight + b.W * toWeight};
    const float length = std::sqrt(q.X * q.X + q.Y * q.Y + q.Z * q.Z + q.W * q.W);
    return {q.X / length, q.Y / length, q.Z / length, q.W / length};
}

Matrix Matrix::Of(Vector3 position, const Quaternion& rotation, Vector3 scale) {
    // Without rotation the axes are just the scale; this saves three products. Otherwise scale
    // acts before rotation.
    if (rotation == Quaternion()) return {{scale.X, 0, 0}, {0, scale.Y, 0}, {0, 0, scale.Z}, position};
    return {rotation * Vector3{scale.X, 0, 0}, rotation * Vector3{0, scale.Y, 0}, rotation * Vector3{0, 0, scale.Z}, position};
}

Matrix Matrix::Inverse() const {
    const Vector3 yz = Vector3::Cross(Y, Z), zx = Vector3::Cross(Z, X), xy = Vector3::Cross(X, Y);
    const float determinant = Vector3::Dot(X, yz);
    // A flattened matrix, such as one with a scale of 0, has no inverse; it gives all zeros
    // instead of infinities.
    const float factor = determinant == 0 ? 0 : 1 / determinant;
    Matrix inverse{{yz.X * factor, zx.X * factor, xy.X * factor}, {yz.Y * factor, zx.Y * factor, xy.Y * factor},
        {yz.Z * factor, zx.Z * factor, xy.Z * factor}, {}};
    // Needs the inverted axes from the line above. With a scale of 2 and an origin at X = 6, the
    // inverse scales by 0.5 and has its origin at X = -3.
    inverse.Origin = -inverse.Direction(Origin);
    return inverse;
}

}
