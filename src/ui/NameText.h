#pragma once

#include <string>

namespace Kwy {

class Text;

// Names never lose their end: one that is too long for its place is told by initial and surname.
void ShowName(Text& label, const std::string& name);

} // namespace Kwy
