#include "backend/model/ItemsCollection.h"

#include "base/Errors.h"

namespace Larkvane::Orbitune::Entities {

using namespace ::Kwy;

namespace {

template <typename T>
T ReadAmounts(const Value& dictionary, const char* failure) {
    T amounts;
    for (const auto& [label, amount] : dictionary.Pairs()) {
        if (amount.IsList() || amount.IsObject())
            throw ArgumentError(failure, std::make_shared<TypeError>(
                                             label + " is no amount but a list or an object"));
        amounts.Append(label, amount.ToUnsigned());
    }
    return amounts;
}

template <typename T>
Value WriteAmounts(const T& amounts) {
    Value dictionary = Value::Object();
    for (const auto& [label, amount] : amounts)
        dictionary.Set(label, amount);
    return dictionary;
}

} // namespace

ItemsCollection ItemsCollection::FromDictionary(const Value& dictionary) {
    return ReadAmounts<ItemsCollection>(dictionary, "Can't convert to specified type");
}
Value ItemsCollection::ToDictionary() const {
    return WriteAmounts(*this);
}

Price Price::FromDictionary(const Value& dictionary) {
    return ReadAmounts<Price>(dictionary, "Can't convert to Price");
}
Value Price::ToDictionary() const {
    return WriteAmounts(*this);
}

} // namespace Larkvane::Orbitune::Entities
