#include "base/ValueData.h"

#include <algorithm>
#include <bit>
#include <functional>

namespace Kwy {

Value::ObjectData::ObjectData(std::vector<Pair> given) {
    if (given.size() > MOST_WITHOUT_TABLE) {
        pairs.reserve(given.size());
        for (Pair& pair : given)
            Member(pair.first) = std::move(pair.second);
        return;
    }
    pairs = std::move(given);
    for (std::size_t later = 1; later < pairs.size(); ++later) {
        const auto end = pairs.begin() + std::ptrdiff_t(later);
        const auto first = std::find_if(
            pairs.begin(), end, [&](const Pair& pair) { return pair.first == pairs[later].first; });
        if (first == end)
            continue;
        first->second = std::move(pairs[later].second);
        pairs.erase(end);
        --later;
    }
}

const Value* Value::ObjectData::Find(std::string_view key) const {
    const std::size_t place = Place(key);
    return place < pairs.size() ? &pairs[place].second : nullptr;
}

Value& Value::ObjectData::Member(std::string_view key) {
    const std::size_t place = Place(key);
    if (place == pairs.size())
        Append(std::string(key), {});
    return pairs[place].second;
}

bool Value::ObjectData::Remove(std::string_view key) {
    const std::size_t place = Place(key);
    if (place == pairs.size())
        return false;
    pairs.erase(pairs.begin() + std::ptrdiff_t(place));
    MakeTable(); // all places behind have moved
    return true;
}

std::size_t Value::ObjectData::Place(std::string_view key) const {
    if (table.empty()) {
        std::size_t place = 0;
        while (place < pairs.size() && pairs[place].first != key)
            ++place;
        return place;
    }
    for (std::size_t at = std::hash<std::string_view>()(key);; ++at) {
        const std::uint32_t place = table[at & (table.size() - 1)];
        if (place == FREE)
            return pairs.size();
        if (pairs[place].first == key)
            return place;
    }
}

void Value::ObjectData::Append(std::string key, Value value) {
    pairs.emplace_back(std::move(key), std::move(value));
    if (pairs.size() * 2 <= table.size())
        Enter(pairs.size() - 1);
    else
        MakeTable();
}

void Value::ObjectData::MakeTable() {
    table.clear();
    if (pairs.size() <= MOST_WITHOUT_TABLE)
        return;
    table.assign(std::bit_ceil(pairs.size() * 3), FREE);
    for (std::size_t place = 0; place < pairs.size(); ++place)
        Enter(place);
}

void Value::ObjectData::Enter(std::size_t place) {
    std::size_t at = std::hash<std::string_view>()(pairs[place].first);
    while (table[at & (table.size() - 1)] != FREE)
        ++at;
    table[at & (table.size() - 1)] = std::uint32_t(place);
}

} // namespace Kwy
