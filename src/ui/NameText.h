#pragma once

#include <string>

namespace Kwy {

class Text;

// Shows a name. One that is too long for its place is shortened to initial and surname.
void ShowName(Text& label, const std::string& name);

// For places that hold one word: the surname, of a double one the first part.
std::string ShortSurname(const std::string& name);

} // namespace Kwy
