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

// One way of paying: all labels in it are due together. A list of prices holds alternatives.
class Price : public ::Kwy::OrderedMap<std::uint32_t> {
public:
    using OrderedMap::OrderedMap;

    static Price FromDictionary(const ::Kwy::Value& dictionary);
    ::Kwy::Value ToDictionary() const;
};

} // namespace Larkvane::Orbitune::Entities

namespace Kwy {
using Larkvane::Orbitune::Entities::ItemsCollection;
using Larkvane::Orbitune::Entities::Price;
} // namespace Kwy
