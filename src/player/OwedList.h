#pragma once

#include "base/Value.h"
#include "player/OwedRewards.h"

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
    bool Knows(std::string_view name) const;      // it is owed or was paid
    bool WasRefused(std::string_view name) const; // and is neither owed nor paid since
    // It was refused, but an older copy of the record still owed it: the phone with that copy may
    // have paid it after the refusal.
    bool IsInDoubt(std::string_view name) const;

    void Add(OwedReward reward);
    void MarkPaid(std::string_view name);
    void MarkRefused(std::string_view name);

    // Adds what only `other` knows, an older copy of the record: that is still owed, or in doubt.
    void TakeOver(const OwedList& other);

    Value Save() const; // none when there is nothing to keep
    static OwedList Load(const Value& saved);

private:
    bool Remove(std::string_view name);

    std::vector<std::string> paid, refused; // the last ones, by their names
};

} // namespace Kwy::Player
