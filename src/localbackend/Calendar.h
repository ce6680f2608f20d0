#pragma once

#include "base/Dates.h"
#include "base/Value.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

// Events, challenges and offers around today, whatever the year. A table's rule gives the rows of
// one period after the other; tools/steps/dated.py describes its form. Ids and dates follow from
// the number of the period alone, so saved progress still fits after years without playing.
class Calendar {
public:
    explicit Calendar(const std::string& folder); // a file for each table; no folder: no tables

    // The tables of that day, by label, as lists of rows.
    std::vector<std::pair<std::string, Value>> Tables(DateTime day,
                                                      const std::string& address) const;

    struct Period {
        DateTime begin, end;
    };
    // The first row of the event that runs now; an empty object when there is none.
    Value RunningRow(std::string_view table, DateTime now) const;
    // When that event runs.
    std::optional<Period> Running(std::string_view table, DateTime now) const;
    // From the first to the last day of the rows that name this text, such as the stages of a cup.
    std::optional<Period> Naming(const std::string& text, DateTime now) const;

private:
    const Value* RuleOf(std::string_view table) const;

    std::vector<Value> rules;
};

} // namespace Kwy::LocalBackend
