#include "base/ValueData.h"

#include <algorithm>
#include <bit>
#include <functional>

namespace Kwy {

const std::shared_ptr<ValueKeys>& ValueKeys::None() {
    static const auto none = std::make_shared<ValueKeys>();
    return none;
}

std::size_t ValueKeys::Find(std::string_view name) const {
    if (table.empty())
        return std::size_t(std::ranges::find(names, name) - names.begin());
    for (std::size_t at = std::hash<std::string_view>()(name);; ++at) {
        const std::uint32_t place = table[at & (table.size() - 1)];
        if (place == FREE)
            return names.size();
        if (names[place] == name)
            return place;
    }
}

void ValueKeys::Add(std::string name) {
    names.push_back(std::move(name));
    if (names.size() * 2 <= table.size())
        Enter(names.size() - 1);
    else
        MakeTable();
}

void ValueKeys::Remove(std::size_t place) {
    names.erase(names.begin() + std::ptrdiff_t(place));
    MakeTable(); // all keys behind it have new places
}

void ValueKeys::MakeTable() {
    table.clear();
    if (names.size() <= MOST_WITHOUT_TABLE)
        return;
    table.assign(std::bit_ceil(names.size() * 3), FREE);
    for (std::size_t place = 0; place < names.size(); ++place)
        Enter(place);
}

void ValueKeys::Enter(std::size_t place) {
    std::size_t at = std::hash<std::string_view>()(names[place]);
    while (table[at & (table.size() - 1)] != FREE)
        ++at;
    table[at & (table.size() - 1)] = std::uint32_t(place);
}

const Value* Value::ObjectData::Find(std::string_view key) const {
    const std::size_t place = keys->Find(key);
    return place < values.size() ? &values[place] : nullptr;
}

Value& Value::ObjectData::Member(std::string_view key) {
    const std::size_t place = keys->Find(key);
    if (place == values.size()) {
        values.emplace_back();
        OwnKeys().Add(std::string(key));
    }
    return values[place];
}

bool Value::ObjectData::Remove(std::string_view key) {
    const std::size_t place = keys->Find(key);
    if (place == values.size())
        return false;
    OwnKeys().Remove(place);
    values.erase(values.begin() + std::ptrdiff_t(place));
    return true;
}

ValueKeys& Value::ObjectData::OwnKeys() {
    if (keys.use_count() > 1)
        keys = std::make_shared<ValueKeys>(*keys);
    return *keys;
}

} // namespace Kwy
