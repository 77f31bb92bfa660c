// Points and directions of the 2D world: x to the right, y up; angles in degrees, counter-clockwise.
#pragma once

#include <algorithm>
#include <cmath>

constexpr float kDegrees = 57.295779513f; // in one radian

struct Vec2
{
    float x = 0, y = 0;

    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
    // Part by part; for the scalar product use Dot.
    constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
    constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    constexpr Vec2& operator*=(float f) { return *this = *this * f; }
    constexpr bool operator==(const Vec2&) const = default;

    constexpr float LengthSquared() const { return x * x + y * y; }
    float Length() const { return std::sqrt(LengthSquared()); }
    Vec2 Normalized() const
    {
        const float length = Length();
        // Very short vectors give zero instead of a division by almost nothing, so callers get
        // length 1 or 0.
        return length > 1e-5f ? *this / length : Vec2{};
    }
    // From -180 to 180: (0, 1) gives 90 and (0, -1) gives -90.
    float Angle() const { return std::atan2(y, x) * kDegrees; }
    static Vec2 FromAngle(float degrees) { return {std::cos(degrees / kDegrees), std::sin(degrees / kDegrees)}; }
};

constexpr Vec2 operator*(float f, Vec2 v)
{
    return v * f;
}
constexpr float Dot(Vec2 a, Vec2 b)
{
    return a.x * b.x + a.y * b.y;
}
// Positive when b lies counter-clockwise of a, zero when they are parallel: (1, 0) and (0, 1) give
// 1. Its size is the area the two span.
constexpr float Cross(Vec2 a, Vec2 b)
{
    return a.x * b.y - a.y * b.x;
}
constexpr Vec2 Min(Vec2 a, Vec2 b) // of each part
{
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}
constexpr Vec2 Max(Vec2 a, Vec2 b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
inline float Distance(Vec2 a, Vec2 b)
{
    return (a - b).Length();
}
// `t` isn't clamped: from 2 to 6, 1.5 gives 8.
template <class T>
constexpr T Lerp(T a, T b, float t)
{
    return a + (b - a) * t;
}
inline Vec2 Rotate(Vec2 v, float degrees)
{
    const Vec2 turn = Vec2::FromAngle(degrees);
    return {v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x};
}

// Whole number nearest to the value, halves to the even one.
inline int Round(float value)
{
    // Depends on the default rounding mode: 2.5 gives 2, 3.5 gives 4.
    return static_cast<int>(std::nearbyint(value));
}

inline bool AboutEqual(float a, float b)
{
    // The tolerance is a millionth of the larger value. The tiny floor is needed because the
    // comparison is strict: without it, 0 and 0 would not count as equal.
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * 1.401298464e-45f);
}
