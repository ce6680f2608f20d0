#pragma once

#include "engine/Object.h"
#include "engine/Widgets.h"

#include <string>

namespace Kwy {

// An amount beside its icon, in a row of their own that hides where there is none.
inline void ShowAmount(Text& label, int amount) {
    label.text = std::to_string(amount);
    label.object->Parent()->SetActive(amount > 0);
}

} // namespace Kwy
