#pragma once
#include "engine/object/Vector.h"

#include <utility>

namespace Character {
enum class LookDirection;
}

namespace Util::ExtensionMethods {

struct Vector2Int {
    int X = 0, Y = 0;
    bool operator==(const Vector2Int&) const = default;
};
struct Vector3Int {
    int X = 0, Y = 0, Z = 0;
    bool operator==(const Vector3Int&) const = default;
};

namespace VectorExtensions {

template <class V, class T>
V WithX(V vector, T x) {
    vector.X = x;
    return vector;
}
template <class V, class T>
V WithY(V vector, T y) {
    vector.Y = y;
    return vector;
}
template <class V, class T>
V WithZ(V vector, T z) {
    vector.Z = z;
    return vector;
}

::Character::LookDirection GetLookDirection(Engine::Vector2 vector);
// As a walking character faces: one that goes nearly level shows its front.
::Character::LookDirection GetMovementLookDirection(Engine::Vector2 vector);

}

namespace TupleExtensions {
// Both numbers times the factor, rounded half to even.
std::pair<int, int> Scale(std::pair<int, int> range, float scale);
}

}
