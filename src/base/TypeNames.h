#pragma once

#include <string>
#include <typeinfo>

namespace Kwy {

std::string ReadableName(const std::type_info& type); // as the code writes it, for logs

} // namespace Kwy
