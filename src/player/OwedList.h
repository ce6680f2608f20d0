#pragma once

#include "base/Value.h"
#include "player/OwedRewards.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy::Player {

// The rewards that a player is owed, as his record keeps them, with the names of the last ones that
// were paid or refused.
class OwedList {
public:
    std::vector<OwedReward> entries;

    const OwedReward* Find(std::string_view name) const;
    bool Knows(std::string_view name) const; // it is owed, or was paid or refused
    void Remove(std::string_view name);

    // Adds what only `other` knows, an older copy of the record: that is still owed.
    void TakeOver(const OwedList& other);

    Value Save() const; // none when there is nothing to keep
    static OwedList Load(const Value& saved);

private:
    std::deque<std::string> gone;
};

} // namespace Kwy::Player
