#pragma once

#include "base/Value.h"

namespace Kwy {

// The members of an object, in order. A few are found by looking at each; beyond that a hash table
// of their places leads to them.
class Value::ObjectData {
public:
    ObjectData() = default;
    explicit ObjectData(std::vector<Pair> given); // a repeated key keeps its first place

    const std::vector<Pair>& Pairs() const { return pairs; }
    const Value* Find(std::string_view key) const;
    Value& Member(std::string_view key); // made when missing
    bool Remove(std::string_view key);

private:
    static constexpr std::size_t MOST_WITHOUT_TABLE = 40; // more than a row of a table has
    static constexpr std::uint32_t FREE = UINT32_MAX;

    std::size_t Place(std::string_view key) const; // the number of members when missing
    void Append(std::string key, Value value);
    void MakeTable();
    void Enter(std::size_t place);

    std::vector<Pair> pairs;
    std::vector<std::uint32_t> table; // places in `pairs`, a power of two and at most half full
};

} // namespace Kwy
