#pragma once

#include "base/Dates.h"
#include "base/Value.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

// Item labels with how many of each: prices, goods, rewards. Wider than what players may own, so
// that a price times a quantity never wraps around.
using Amounts = std::vector<std::pair<std::string, std::int64_t>>;

Amounts ReadAmounts(const Value& object); // none is nothing; an Error for negative amounts
Amounts Times(Amounts amounts, std::int64_t factor);
Value AmountsValue(const Amounts& amounts);
// Whether two prices name the same labels and amounts, in any order.
bool Same(Amounts a, Amounts b);

void AddItems(Call& call, const std::string& profile, const Amounts& items);
// From `since` on, a new item produces or refills.
void AddItems(Call& call, const std::string& profile, const Amounts& items, DateTime since);
// When a new level of a building begins to produce. It takes over what the level before has made
// since it was last emptied, if the catalogue says so; else it begins then.
DateTime ProducingSince(Call& call, const std::string& item, DateTime then);
// A Refusal when there are too few of one: nothing goes below 0.
void RemoveItems(Call& call, const std::string& profile, const Amounts& items);

} // namespace Kwy::LocalBackend
