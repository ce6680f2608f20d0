#pragma once

#include "base/Database.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy::LocalBackend {

enum class FieldKind { TEXT, NUMBER, DATE, FLAG };

// What a list calls one of its columns.
struct Field {
    std::string_view key;
    std::string_view column;
    FieldKind kind = FieldKind::TEXT;
};

// A list that clients may narrow, search, order and page through.
struct Listing {
    std::string_view table;
    std::string_view columns; // what its rows hold
    std::vector<Field> fields;
    // SQL for the JSON text of the property whose name is "?"; empty where there are no properties.
    std::string_view property;
    bool newestFirst = false; // unless the query names an order
};

// The part of an address after "?":
//     filter.KEY[.OPERATOR][.CAST]=VALUE  search.KEY=TEXT  join.NAME=FIELD,...
//     order.KEY[.CAST]=ASC|DESC  limit=NUMBER  offset=NUMBER
// A key is a field of the list or else a property. Names from the query never become SQL.
class Query {
public:
    Query() = default;
    explicit Query(std::string_view text);

    // The rows that fit the condition and whatever the query asks for.
    Rows Find(Database& db, const Listing& listing, std::string_view condition = "1",
              Cells cells = {}) const;

    // The values that a filter without an operator, or with "equals", lets through; empty: no such
    // filter.
    std::vector<std::string> Wanted(std::string_view key) const;
    bool Filters(std::string_view key) const;
    void Replace(std::string_view key, const std::string& value); // in the filter on that key
    // Unless the query names an order, rows come in one that follows from the seed.
    void Shuffle(std::int64_t seed) { shuffleSeed = seed; }

    // Null when the join was not asked for.
    const std::vector<std::string>* Join(std::string_view name) const;
    // Parameters of other names, such as "element_id".
    const std::vector<std::pair<std::string, std::string>>& Others() const { return others; }

    std::int64_t Limit() const { return limit; }
    std::int64_t Offset() const { return offset; }

private:
    struct Filter {
        std::string key, operation, cast, value;
    };
    struct Order {
        std::string key, cast;
        bool descending = false;
    };

    std::vector<Filter> filters;
    std::vector<std::pair<std::string, std::string>> searches, others;
    std::map<std::string, std::vector<std::string>, std::less<>> joins;
    std::vector<Order> orders;
    std::int64_t limit = 100;
    std::int64_t offset = 0;
    std::int64_t shuffleSeed = 0;
};

} // namespace Kwy::LocalBackend
