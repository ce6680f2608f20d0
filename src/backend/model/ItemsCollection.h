#pragma once

#include "base/OrderedMap.h"
#include "base/Value.h"

#include <cstdint>

namespace Larkvane::Orbitune::Entities {

// Items by label with their quantities: holdings, rewards, changes.
class ItemsCollection : public ::Kwy::OrderedMap<std::uint32_t> {
public:
    using OrderedMap::OrderedMap;

    static ItemsCollection FromDictionary(const ::Kwy::Value& dictionary);
    ::Kwy::Value ToDictionary() const;
};

} // namespace Larkvane::Orbitune::Entities

namespace Kwy {
using Larkvane::Orbitune::Entities::ItemsCollection;
}
