#pragma once

#include "team/UpgradeRequirements.h"

#include <string>

namespace Kwy {

// The level of a building or technology that the player lacks first; "" for none.
inline std::string LabelOfMissing(const UpgradeRequirementsListData& requirements) {
    const UpgradeRequirementsData* missing = requirements.FirstMissing();
    return missing ? missing->TargetId : "";
}

} // namespace Kwy
