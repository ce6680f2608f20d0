#pragma once

#include <algorithm>
#include <cstddef>
#include <numeric>
#include <type_traits>
#include <utility>
#include <vector>

namespace Kwy {

// Whether a key comes before another. NaN comes first, so that a rider without a time does not
// spoil the order of the others.
template <typename Key>
bool KeyLess(const Key& a, const Key& b) {
    if constexpr (std::is_floating_point_v<Key>)
        if (a != a || b != b)
            return a != a && b == b;
    return a < b;
}

// Sorts by a key that is computed once for each item: `SortBy(riders, [](const Rider& rider) {
// return rider.time; })`. Items with equal keys keep their order, also when the largest come first.
template <typename T, typename KeyOf>
void SortBy(std::vector<T>& items, KeyOf keyOf, bool largestFirst = false) {
    std::vector<std::decay_t<std::invoke_result_t<KeyOf, const T&>>> keys;
    keys.reserve(items.size());
    for (const T& item : items)
        keys.push_back(keyOf(item));
    std::vector<std::size_t> order(items.size());
    std::iota(order.begin(), order.end(), std::size_t(0));
    std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
        return largestFirst ? KeyLess(keys[b], keys[a]) : KeyLess(keys[a], keys[b]);
    });
    std::vector<T> sorted;
    sorted.reserve(items.size());
    for (const std::size_t place : order)
        sorted.push_back(std::move(items[place]));
    items = std::move(sorted);
}

} // namespace Kwy
