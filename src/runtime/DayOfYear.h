#pragma once

#include "base/Dates.h"

namespace Kwy {

// 1 on the first of January. Records are compared by it to notice a new day.
inline int DayOfYear(DateTime date) {
    return (date - DateTime::From({date.Fields().year, 1, 1})).Days() + 1;
}

} // namespace Kwy
