#pragma once

#include <algorithm>
#include <functional>
#include <iterator>

namespace Kwy {

template <typename List, typename T>
bool Contains(const List& list, const T& value) {
    return std::ranges::find(list, value) != std::ranges::end(list);
}

// The first row that meets a condition: a pointer to it, or, where the rows are pointers
// themselves, that pointer. None reads as false.
template <typename Rows, typename Condition>
auto FindWhere(Rows&& rows, Condition condition) {
    const auto found = std::ranges::find_if(rows, condition);
    const bool isThere = found != std::ranges::end(rows);
    using Row = std::ranges::range_value_t<Rows>;
    if constexpr (requires(const Row& row) { *row; })
        return isThere ? *found : Row();
    else
        return isThere ? &*found : nullptr;
}

// The first row with this value: `FindBy(riders, &CyclistStaticData::CyclistId, id)`.
template <typename Rows, typename Member, typename T>
auto FindBy(Rows&& rows, Member member, const T& value) {
    return FindWhere(rows, [&](const auto& row) { return std::invoke(member, row) == value; });
}

} // namespace Kwy
