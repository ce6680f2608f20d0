#include "base/TypeNames.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Kwy {

std::string ReadableName(std::type_index type) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> full(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return full ? full.get() : type.name();
}

} // namespace Kwy
