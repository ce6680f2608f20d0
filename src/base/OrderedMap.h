#pragma once

#include "base/Find.h"

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {

// A small map that keeps the order in which its keys came: prices, rewards, holdings.
template <typename T>
class OrderedMap {
public:
    using Pair = std::pair<std::string, T>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Pair> pairs) : pairs(pairs) {}

    T& operator[](std::string_view key) {
        if (T* found = Find(key))
            return *found;
        return pairs.emplace_back(std::string(key), T{}).second;
    }
    // For a key that is known to be new.
    void Append(std::string key, T value) { pairs.emplace_back(std::move(key), std::move(value)); }
    T* Find(std::string_view key) {
        auto* found = FindBy(pairs, &Pair::first, key);
        return found ? &found->second : nullptr;
    }
    const T* Find(std::string_view key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    T ValueOr(std::string_view key, T fallback) const {
        const T* found = Find(key);
        return found ? *found : fallback;
    }
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    bool Remove(std::string_view key) {
        return std::erase_if(pairs, [key](const Pair& pair) { return pair.first == key; }) > 0;
    }
    void Clear() { pairs.clear(); }

    bool Empty() const { return pairs.empty(); }
    std::size_t Size() const { return pairs.size(); }
    auto begin() const { return pairs.begin(); }
    auto end() const { return pairs.end(); }
    auto begin() { return pairs.begin(); }
    auto end() { return pairs.end(); }

    // Equal if they hold the same pairs, in any order.
    bool operator==(const OrderedMap& other) const {
        return pairs.size() == other.pairs.size() &&
               std::ranges::all_of(pairs, [&other](const Pair& pair) {
                   const T* same = other.Find(pair.first);
                   return same && *same == pair.second;
               });
    }

private:
    std::vector<Pair> pairs;
};

} // namespace Kwy
