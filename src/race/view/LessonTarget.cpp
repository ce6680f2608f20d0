#include "race/view/LessonTarget.h"

#include "engine/App.h"
#include "engine/Object.h"

#include <algorithm>

namespace Kwy {

LessonTarget LessonTarget::At(const Object& object) {
    const auto corners = object.Corners();
    const auto [left, right] =
        std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    return {(corners[0] + corners[2]) / 2, (right - left) / 2 / App::Current().PictureSize().x};
}

} // namespace Kwy
