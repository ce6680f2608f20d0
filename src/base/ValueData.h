#pragma once

#include "base/Value.h"

#include <string_view>
#include <vector>

namespace Kwy {

// Far more than any real file has, far less than the stack allows.
constexpr std::size_t MOST_JSON_LEVELS = 100;

// The keys of an object in order. Objects with the same keys share them as long as nobody adds or
// removes one: so a table of thousands of rows holds its column names once.
class ValueKeys {
public:
    static const std::shared_ptr<ValueKeys>& None(); // those of all empty objects

    const std::vector<std::string>& Names() const { return names; }
    std::size_t Find(std::string_view name) const; // the number of names when missing
    void Add(std::string name);                    // one that is missing
    void Remove(std::size_t place);

private:
    static constexpr std::size_t MOST_WITHOUT_TABLE = 8;
    static constexpr std::uint32_t FREE = UINT32_MAX;

    void MakeTable();
    void Enter(std::size_t place);

    std::vector<std::string> names;
    // Once there are many: their places by hash, a power of two in size and at most half full.
    std::vector<std::uint32_t> table;
};

struct Value::ObjectData {
    std::shared_ptr<ValueKeys> keys = ValueKeys::None();
    std::vector<Value> values; // one for each key

    const Value* Find(std::string_view key) const;
    Value& Member(std::string_view key); // made when missing
    bool Remove(std::string_view key);

private:
    ValueKeys& OwnKeys();
};

} // namespace Kwy
