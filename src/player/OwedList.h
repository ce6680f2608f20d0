#pragma once

#include "base/Value.h"
#include "player/OwedRewards.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy::Player {

// What a player is owed, as his record keeps it, with the names of the last ones that went.
class OwedList {
public:
    std::vector<OwedReward> entries;

    const OwedReward* Find(std::string_view name) const;
    bool Knows(std::string_view name) const; // owed, or gone
    void Remove(std::string_view name);

    // Another copy of the record was newer: what only this one knew is still owed.
    void TakeOver(const OwedList& other);

    Value Save() const; // none when there is nothing to keep
    static OwedList Load(const Value& saved);

private:
    std::deque<std::string> gone;
};

} // namespace Kwy::Player
