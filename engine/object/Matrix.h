#pragma once
#include "engine/object/Vector.h"

namespace Engine {

// An affine map of space: where the three axes and the origin go.
struct Matrix {
    Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1}, Origin;

    constexpr Vector3 Direction(Vector3 v) const { return X * v.X + Y * v.Y + Z * v.Z; }
    constexpr Vector3 Point(Vector3 p) const { return Direction(p) + Origin; }
    constexpr Matrix operator*(const Matrix& inner) const {
        return {Direction(inner.X), Direction(inner.Y), Direction(inner.Z), Point(inner.Origin)};
    }
    // A flattened map has no inverse; its missing axes then stay zero.
    Matrix Inverse() const;
    static Matrix Of(Vector3 position, const Quaternion& rotation, Vector3 scale);
};

}
