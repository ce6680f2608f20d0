#include "modules/camp/RequirementRow.h"

#include "engine/Object.h"

namespace Kwy {

bool ShowRequirement(Object& row, const std::string&) {
    row.SetActive(false);
    return false;
}

} // namespace Kwy
