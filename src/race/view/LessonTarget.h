#pragma once

#include "engine/Geometry.h"

namespace Kwy {

class Object;

// What a lesson points at.
struct LessonTarget {
    static LessonTarget At(const Object& object);

    Vector2 middle;      // in pixels
    float halfWidth = 0; // a share of the picture's width
};

} // namespace Kwy
