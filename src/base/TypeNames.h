#pragma once

#include <string>
#include <typeindex>

namespace Kwy {

std::string ReadableName(std::type_index type); // as the code writes it, for logs

} // namespace Kwy
