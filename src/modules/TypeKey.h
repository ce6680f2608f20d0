#pragma once

#include <string>
#include <tuple>
#include <typeindex>
#include <vector>

namespace Kwy::Modules {

// The key of a class, not of its bases. A class may name its interfaces in one line, so that the
// log can point to them when the class itself is requested:
//
//     using Interfaces = std::tuple<IGameBridge, IInventoryService>;
using TypeKey = std::type_index;

std::string PrintedName(TypeKey key); // "Kwy.CampBuilder.IGameBridge"

template <typename T>
std::vector<TypeKey> InterfacesOf() {
    if constexpr (requires { typename T::Interfaces; })
        return []<typename... Interface>(std::type_identity<std::tuple<Interface...>>) {
            return std::vector<TypeKey>{typeid(Interface)...};
        }(std::type_identity<typename T::Interfaces>());
    else
        return {};
}

} // namespace Kwy::Modules
