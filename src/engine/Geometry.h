#pragma once

#include "base/Find.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

// x goes to the right, y up, angles are in degrees and grow anticlockwise.
struct Vector2 {
    float x = 0, y = 0;

    bool operator==(const Vector2&) const = default;
    Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
    Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
    Vector2 operator-() const { return {-x, -y}; }
    Vector2 operator*(Vector2 other) const { return {x * other.x, y * other.y}; }
    Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
    Vector2 operator/(Vector2 other) const { return {x / other.x, y / other.y}; }
    Vector2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    Vector2& operator-=(Vector2 other) { return *this = *this - other; }
    float Length() const { return std::sqrt(x * x + y * y); }
    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y); }
};

// From the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    bool operator==(const Rect&) const = default;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vector2 Middle() const { return {x + width / 2, y + height / 2}; }
    Vector2 Size() const { return {width, height}; }
    bool Contains(Vector2 point) const {
        return point.x >= x && point.x < Right() && point.y >= y && point.y < Top();
    }
    bool Touches(const Rect& other) const {
        return x < other.Right() && other.x < Right() && y < other.Top() && other.y < Top();
    }
    Rect Shared(const Rect& other) const { // empty where they do not touch
        const float left = std::max(x, other.x), bottom = std::max(y, other.y);
        return {left, bottom, std::max(0.0f, std::min(Right(), other.Right()) - left),
                std::max(0.0f, std::min(Top(), other.Top()) - bottom)};
    }
};

// Parts from 0 to 1. Values above 1 are kept and cut only when drawn.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Color&) const = default;
    Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Color WithOpacity(float opacity) const { return {r, g, b, opacity}; }
    bool IsFinite() const {
        return std::isfinite(r) && std::isfinite(g) && std::isfinite(b) && std::isfinite(a);
    }
    static Color Hex(unsigned rgb, float opacity = 1) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255,
                opacity};
    }
};

inline float Mix(float from, float to, float share) {
    return from + (to - from) * share;
}
inline Vector2 Mix(Vector2 from, Vector2 to, float share) {
    return from + (to - from) * share;
}
inline Color Mix(const Color& from, const Color& to, float share) {
    return {Mix(from.r, to.r, share), Mix(from.g, to.g, share), Mix(from.b, to.b, share),
            Mix(from.a, to.a, share)};
}

// Turns, scales and moves points: from an object's own space into the one above it, up to pixels.
struct Transform {
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0; // point -> (a px + c py + x, b px + d py + y)

    static Transform Of(Vector2 position, float angle, Vector2 scale) {
        const float radians = angle * 0.017453292519943295f;
        const float cosine = angle == 0 ? 1 : std::cos(radians);
        const float sine = angle == 0 ? 0 : std::sin(radians);
        return {cosine * scale.x, sine * scale.x, -sine * scale.y,
                cosine * scale.y, position.x,     position.y};
    }
    Vector2 operator*(Vector2 point) const {
        return {a * point.x + c * point.y + x, b * point.x + d * point.y + y};
    }
    Transform operator*(const Transform& inner) const {
        const Vector2 origin = *this * Vector2{inner.x, inner.y};
        return {a * inner.a + c * inner.b,
                b * inner.a + d * inner.b,
                a * inner.c + c * inner.d,
                b * inner.c + d * inner.d,
                origin.x,
                origin.y};
    }
    float Determinant() const { return a * d - b * c; }
    bool IsUpright() const { return b == 0 && c == 0; }
    // Only where Determinant() is not 0.
    Transform Inverse() const {
        const float k = 1 / Determinant();
        return {d * k, -b * k, -c * k, a * k, (c * y - d * x) * k, (b * x - a * y) * k};
    }
};

} // namespace Kwy
