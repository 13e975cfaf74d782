/*
 * Holds the small value types for positions, rotations, colours and rectangles, with their
 * arithmetic. They are plain floats without hidden state: operators return new values, and only
 * the compound assignments change their object. Comparisons are exact, with no tolerance for
 * rounding. Vector2 and Vector3 turn into each other implicitly, so flat and spatial code can be
 * mixed. The longer quaternion functions are only declared here.
 */
#pragma once
#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine {

// Angles are in degrees wherever nothing else is said.
inline constexpr float RadiansPerDegree = std::numbers::pi_v<float> / 180;

// A pair of floats for points, directions and sizes. In a mix with Vector3 the left operand
// decides: Vector2 + Vector3 loses the Z, Vector3 + Vector2 keeps it.
struct Vector2 {
    float X = 0, Y = 0;

    constexpr Vector2 operator+(Vector2 o) const { return {X + o.X, Y + o.Y}; }
    constexpr Vector2 operator-(Vector2 o) const { return {X - o.X, Y - o.Y}; }
    constexpr Vector2 operator-() const { return {-X, -Y}; }
    constexpr Vector2 operator*(float f) const { return {X * f, Y * f}; }
    // Multiplies member by member, as for scales; for the scalar product use Dot.
    constexpr Vector2 operator*(Vector2 o) const { return {X * o.X, Y * o.Y}; }
    constexpr Vector2 operator/(float f) const { return {X / f, Y / f}; }
    constexpr Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    constexpr Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    constexpr Vector2& operator*=(float f) { return *this = *this * f; }
    constexpr bool operator==(const Vector2&) const = default;

    float Length() const { return std::sqrt(X * X + Y * Y); }
    // Saves the square root where lengths are only compared; compare it with the square of the
    // limit.
    constexpr float SquaredLength() const { return X * X + Y * Y; }
    // Zero stays zero.
    Vector2 Normalized() const {
        const float length = Length();
        // Vectors of up to 1e-5 also become zero, as their direction would be mostly rounding
        // noise. (3, 4) has length 5 and gives (0.6, 0.8).
        return length > 1e-5f ? *this / length : Vector2{};
    }
    static constexpr float Dot(Vector2 a, Vector2 b) { return a.X * b.X + a.Y * b.Y; }
    static float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }
    // `t` isn't limited to 0..1: from 0 to 10, a `t` of 1.5 gives 15.
    static constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
};

// Three floats; its constructors let Z be left out, which then is 0.
struct Vector3 {
    float X = 0, Y = 0, Z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : X(x), Y(y), Z(z) {}
    // Deliberately not explicit, so a Vector2 can be passed where a Vector3 is wanted.
    constexpr Vector3(Vector2 v, float z = 0) : X(v.X), Y(v.Y), Z(z) {}
    // Drops Z without a sign of it in the calling code. Keep the Z aside when a position goes
    // through a Vector2 and back.
    constexpr operator Vector2() const { return {X, Y}; }

    constexpr Vector3 operator+(Vector3 o) const { return {X + o.X, Y + o.Y, Z + o.Z}; }
    constexpr Vector3 operator-(Vector3 o) const { return {X - o.X, Y - o.Y, Z - o.Z}; }
    constexpr Vector3 operator-() const { return {-X, -Y, -Z}; }
    constexpr Vector3 operator*(float f) const { return {X * f, Y * f, Z * f}; }
    constexpr Vector3 operator*(Vector3 o) const { return {X * o.X, Y * o.Y, Z * o.Z}; }
    constexpr Vector3 operator/(float f) const { return {X / f, Y / f, Z / f}; }
    constexpr Vector3& operator+=(Vector3 o) { return *this = *this + o; }
    constexpr Vector3& operator-=(Vector3 o) { return *this = *this - o; }
    constexpr bool operator==(const Vector3&) const = default;

    float Length() const { return std::sqrt(X * X + Y * Y + Z * Z); }
    static constexpr float Dot(Vector3 a, Vector3 b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z; }
    // Swapping the arguments flips the sign: X cross Y is Z, Y cross X is -Z.
    static constexpr Vector3 Cross(Vector3 a, Vector3 b) { return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X}; }
    static float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
    static constexpr Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
};

// A rotation. Angles are degrees; Euler angles turn about Z, then X, then Y, and read as 0..360.
struct Quaternion {
    // The defaults mean no rotation. Other values should have length 1, as FromEuler makes them.
    float X = 0, Y = 0, Z = 0, W = 1;

    // Compares the members, not the rotations: a quaternion and its negative turn alike but are
    // unequal.
    constexpr bool operator==(const Quaternion&) const = default;
    Quaternion operator*(const Quaternion& other) const;
    Vector3 operator*(Vector3 v) const;
    // Flipping the axis is enough only at length 1; otherwise the result would also have to be
    // divided by the squared length.
    Quaternion Inverse() const { return {-X, -Y, -Z, W}; }
    Vector3 Euler() const;
    static Quaternion FromEuler(Vector3 degrees);
    static Quaternion AboutZ(float degrees) { return FromEuler({0, 0, degrees}); }
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
};

// Four float channels where 1 is full strength; opaque white unless set. Nothing here keeps them
// within 0..1.
struct Color {
    float R = 1, G = 1, B = 1, A = 1;

    constexpr bool operator==(const Color&) const = default;
    // Tints one colour by another: white changes nothing, and alphas multiply too, so 0.5 with 0.5
    // gives 0.25.
    constexpr Color operator*(const Color& o) const { return {R * o.R, G * o.G, B * o.B, A * o.A}; }
    constexpr Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    static constexpr Color Lerp(const Color& a, const Color& b, float t) {
        return {a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t};
    }
    static const Color White, Black, Clear;
};
// Defined outside the struct because Color is still incomplete inside it. `inline` lets many
// source files include the definition.
inline constexpr Color Color::White{1, 1, 1, 1}, Color::Black{0, 0, 0, 1}, Color::Clear{0, 0, 0, 0};

// An axis-parallel rectangle by its lower left corner and size.
struct Rect {
    float X = 0, Y = 0, Width = 0, Height = 0;

    constexpr bool operator==(const Rect&) const = default;
    constexpr float Right() const { return X + Width; }
    constexpr float Top() const { return Y + Height; }
    constexpr Vector2 Center() const { return {X + Width / 2, Y + Height / 2}; }
    constexpr Vector2 Position() const { return {X, Y}; }
    constexpr Vector2 Size() const { return {Width, Height}; }
    // The left and lower edges belong to the rectangle, the right and upper ones don't, so a point
    // on the border of two neighbours lies in one only. With X = 0 and Width = 10, 0 is inside and
    // 10 is not.
    constexpr bool Contains(Vector2 p) const { return p.X >= X && p.X < Right() && p.Y >= Y && p.Y < Top(); }
    // Touching edges don't count: 0..10 and 10..20 don't overlap.
    constexpr bool Overlaps(const Rect& o) const { return o.X < Right() && X < o.Right() && o.Y < Top() && Y < o.Top(); }
    // The smallest rectangle around both; an empty one adds nothing.
    constexpr Rect Around(const Rect& o) const {
        // Empty means that both sizes are 0; a line with one size of 0 still counts. Without this
        // check a default rectangle would pull the result to the origin.
        if (Width == 0 && Height == 0) return o;
        if (o.Width == 0 && o.Height == 0) return *this;
        const float x = std::min(X, o.X), y = std::min(Y, o.Y);
        // The size comes from the outer edges: 0..2 and 5..6 give a start of 0 and a width of 6.
        return {x, y, std::max(Right(), o.Right()) - x, std::max(Top(), o.Top()) - y};
    }
};

}
