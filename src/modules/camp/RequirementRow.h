#pragma once // open to all folders

#include <string>

namespace Kwy {

class Object;

// Shows on a piece "RequirementRow" which level of a house or technology something still asks for,
// with its picture, and leads there when it is tapped:
//
//     if (ShowRequirement(*requirementRow, labelOfHouse))
//         improveButton->object->SetActive(false);
//
// The row hides, and the answer is false, when the player has that level or the camp knows none of
// this name.
bool ShowRequirement(Object& row, const std::string& label);

} // namespace Kwy
