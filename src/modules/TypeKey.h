#pragma once

#include <string>
#include <tuple>
#include <typeindex>
#include <vector>

namespace Kwy::Modules {

// What a class is filed under: itself, not what it derives from. A class that can also be asked for
// by interfaces names them in one line:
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
