#include "backend/model/ItemsCollection.h"

#include "base/Errors.h"

namespace Larkvane::Orbitune::Entities {

ItemsCollection ItemsCollection::FromDictionary(const ::Kwy::Value& dictionary) {
    ItemsCollection items;
    for (const auto& [label, quantity] : dictionary.Pairs())
        items[label] = quantity.ToUnsigned();
    return items;
}

::Kwy::Value ItemsCollection::ToDictionary() const {
    ::Kwy::Value dictionary = ::Kwy::Value::Object();
    for (const auto& [label, quantity] : *this)
        dictionary.Set(label, quantity);
    return dictionary;
}

} // namespace Larkvane::Orbitune::Entities
