#pragma once

#include <string>
#include <tuple>
#include <typeindex>
#include <vector>

namespace Kwy::Modules {

// The key under which an object is registered: its own class, not the bases of that. A class that
// can also be requested by interfaces names them in one line:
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
