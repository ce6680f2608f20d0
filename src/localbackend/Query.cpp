#include "localbackend/Query.h"

#include "base/Find.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "base/Value.h"
#include "localbackend/Refusal.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

namespace Kwy::LocalBackend {

namespace {

struct Operator {
    std::string_view name, sql;
};
constexpr Operator OPERATORS[] = {{"e", "="},   {"equals", "="}, {"ne", "IS NOT"},
                                  {"g", ">"},   {"ge", ">="},    {"l", "<"},
                                  {"le", "<="}, {"b", "BETWEEN"}};
constexpr std::string_view CASTS[] = {"Integer", "Float", "DateTime", "Boolean", "UUID"};

const Operator* FindOperator(std::string_view name) {
    const auto found = std::find_if(std::begin(OPERATORS), std::end(OPERATORS),
                                    [&](const Operator& each) { return each.name == name; });
    return found == std::end(OPERATORS) ? nullptr : found;
}

std::int64_t ParseCount(const std::string& name, const std::string& text) {
    const auto number = TryParseLong(text);
    if (!number || *number < 0)
        throw Refusal(INVALID_ARGUMENT, name + " must be a whole number of 0 or more");
    return *number;
}

// Takes the last piece off a key such as "TeamRating.b.Integer" if it is one of the known words.
template <typename Known>
std::string TakeEnding(std::vector<std::string>& pieces, Known known) {
    if (pieces.size() < 2 || !known(pieces.back()))
        return "";
    std::string ending = std::move(pieces.back());
    pieces.pop_back();
    return ending;
}

bool IsCast(std::string_view text) {
    return Contains(CASTS, text);
}

// SQL under construction: its text and what stands for its "?".
struct Sql {
    std::string text;
    Cells cells;

    Sql& operator+=(std::string_view more) {
        text += more;
        return *this;
    }
    Sql& With(Cell cell) {
        cells.push_back(std::move(cell));
        return *this;
    }
    // "= ?", "BETWEEN ? AND ?", or "IN (?, ?)" when there is no operator.
    void Compare(const std::string& operation, std::vector<Cell> values) {
        const Operator* known = FindOperator(operation);
        if (!known) {
            text += " IN (?";
            for (std::size_t i = 1; i < values.size(); ++i)
                text += ", ?";
            text += ')';
        } else if (known->sql != "BETWEEN") {
            text += ' ';
            text += known->sql;
            text += " ?";
        } else {
            if (values.size() != 2)
                throw Refusal(INVALID_ARGUMENT, "\"Between\" needs two bounds");
            text += " BETWEEN ? AND ?";
        }
        cells.insert(cells.end(), values.begin(), values.end());
    }
};

Cell ReadNumber(const std::string& text) {
    if (const auto whole = TryParseLong(text))
        return *whole;
    if (const auto number = TryParseDouble(text))
        return *number;
    throw Refusal(INVALID_ARGUMENT, "\"" + text + "\" is no number");
}

Cell ReadDate(const std::string& text) {
    if (const auto date = TryParseDate(text))
        return *date;
    throw Refusal(INVALID_ARGUMENT, "\"" + text + "\" is no date");
}

Cell ReadAs(FieldKind kind, const std::string& text) {
    switch (kind) {
    case FieldKind::NUMBER:
        return ReadNumber(text);
    case FieldKind::DATE:
        return ReadDate(text);
    case FieldKind::FLAG:
        return EqualsIgnoringCase(text, "true") || text == "1" ? 1 : 0;
    default:
        return text;
    }
}

const Field* FindField(const Listing& listing, std::string_view key) {
    return FindBy(listing.fields, &Field::key, key);
}

// The property as JSON text; its name goes in as a value.
void AddProperty(Sql& sql, const Listing& listing, const std::string& name) {
    // Both would end the name inside SQLite's own paths.
    constexpr std::string_view ENDS("\"\0", 2);
    if (listing.property.empty() || name.find_first_of(ENDS) != std::string::npos)
        throw Refusal(INVALID_ARGUMENT, "This list has no field \"" + name + "\"");
    (sql += listing.property).With(name);
}

void AddPropertyAs(Sql& sql, const Listing& listing, const std::string& name,
                   std::string_view cast) {
    const bool number = cast == "Integer" || cast == "Float";
    sql += number ? "CAST((" : cast == "DateTime" ? "ticks((" : "((";
    AddProperty(sql, listing, name);
    sql += number ? ") ->> '$' AS REAL)" : ") ->> '$')";
}

bool IsOrdering(const std::string& operation) {
    return !operation.empty() && operation.front() != 'e' && operation != "ne";
}

// Properties have no type of their own. They are compared as the cast says; without one, numbers
// are compared in size, and equality means the same text or the same number as written.
void AddPropertyFilter(Sql& sql, const Listing& listing, const std::string& name,
                       const std::string& operation, std::string cast,
                       const std::vector<std::string>& values) {
    const bool numbers =
        std::ranges::all_of(values, [](const auto& v) { return TryParseDouble(v).has_value(); });
    if (cast.empty() && IsOrdering(operation) && numbers)
        cast = "Float";

    std::vector<Cell> cells;
    if (cast == "Integer" || cast == "Float" || cast == "DateTime" || IsOrdering(operation)) {
        AddPropertyAs(sql, listing, name, cast);
        for (const std::string& value : values)
            cells.push_back(cast.empty() || cast == "UUID" ? Cell(value)
                            : cast == "DateTime"           ? ReadDate(value)
                                                           : ReadNumber(value));
        return sql.Compare(operation, std::move(cells));
    }
    for (const std::string& value : values) {
        cells.emplace_back(WriteJson(value));
        cells.emplace_back(cast == "Boolean" ? LowerCase(value) : value);
    }
    sql += operation == "ne" ? "ifnull((" : "((";
    AddProperty(sql, listing, name);
    sql += operation == "ne" ? "), '') NOT" : "))";
    sql.Compare("", std::move(cells));
}

} // namespace

Query::Query(std::string_view text) {
    for (const std::string& part : SplitNonEmpty(text, '&')) {
        const std::size_t equals = std::min(part.find('='), part.size());
        const std::string name = PercentDecode(std::string_view(part).substr(0, equals));
        std::string value =
            PercentDecode(std::string_view(part).substr(std::min(equals + 1, part.size())));
        const std::size_t point = name.find('.');
        const std::string kind = point == std::string::npos ? "" : name.substr(0, point);
        std::vector<std::string> pieces = Split(name.substr(point + 1), '.');

        if (kind == "filter") {
            const std::string cast = TakeEnding(pieces, IsCast);
            const std::string operation = TakeEnding(pieces, FindOperator);
            filters.push_back({Kwy::Join(pieces, "."), operation, cast, std::move(value)});
        } else if (kind == "search") {
            searches.emplace_back(Kwy::Join(pieces, "."), std::move(value));
        } else if (kind == "join") {
            joins[name.substr(point + 1)] = SplitNonEmpty(value, ',');
        } else if (kind == "order") {
            const std::string cast = TakeEnding(pieces, IsCast);
            orders.push_back({Kwy::Join(pieces, "."), cast, value == "DESC"});
        } else if (name == "limit") {
            limit = ParseCount(name, value);
        } else if (name == "offset") {
            // Larger numbers were negative ones that the client has sent as unsigned.
            offset = ParseCount(name, value);
            offset = offset > std::numeric_limits<std::int32_t>::max() ? 0 : offset;
        } else {
            others.emplace_back(name, std::move(value));
        }
    }
}

Rows Query::Find(Database& db, const Listing& listing, std::string_view condition,
                 Cells cells) const {
    Sql sql{"SELECT ", std::move(cells)};
    ((((sql += listing.columns) += " FROM ") += listing.table) += " WHERE ") += condition;

    for (const Filter& filter : filters) {
        if (filter.key == "application_id")
            continue; // there is only this one
        const bool several = filter.operation.empty() || filter.operation == "b";
        const auto values = several ? Split(filter.value, ',') : std::vector{filter.value};
        sql += " AND ";
        if (const Field* field = FindField(listing, filter.key)) {
            std::vector<Cell> wanted;
            for (const std::string& value : values)
                wanted.push_back(ReadAs(field->kind, value));
            (sql += field->column).Compare(filter.operation, std::move(wanted));
        } else {
            AddPropertyFilter(sql, listing, filter.key, filter.operation, filter.cast, values);
        }
    }
    for (const auto& [key, text] : searches) {
        const Field* field = FindField(listing, key);
        sql += " AND instr(lower_case(";
        if (field)
            sql += field->column;
        else
            AddPropertyAs(sql, listing, key, "");
        (sql += "), ?)").With(LowerCase(text));
    }

    sql += " ORDER BY ";
    bool newestFirst = listing.newestFirst;
    for (const Order& order : orders) {
        if (const Field* field = FindField(listing, order.key))
            sql += field->column;
        else
            AddPropertyAs(sql, listing, order.key, order.cast);
        sql += order.descending ? " DESC, " : ", ";
        newestFirst = order.descending;
    }
    if (shuffleSeed != 0 && orders.empty())
        (sql += "rowid * ? % 2147483647, ").With(shuffleSeed);
    sql += newestFirst ? "rowid DESC" : "rowid";
    (sql += " LIMIT ? OFFSET ?").With(limit).With(offset);
    return db.Read(sql.text, sql.cells);
}

std::vector<std::string> Query::Wanted(std::string_view key) const {
    for (const Filter& filter : filters)
        if (filter.key == key && !IsOrdering(filter.operation) && filter.operation != "ne")
            return filter.operation.empty() ? SplitNonEmpty(filter.value, ',')
                                            : std::vector{filter.value};
    return {};
}

bool Query::Filters(std::string_view key) const {
    return std::ranges::any_of(filters, [&](const Filter& filter) { return filter.key == key; });
}

void Query::Replace(std::string_view key, const std::string& value) {
    for (Filter& filter : filters)
        if (filter.key == key)
            filter.value = value;
}

const std::vector<std::string>* Query::Join(std::string_view name) const {
    const auto found = joins.find(name);
    return found == joins.end() ? nullptr : &found->second;
}

} // namespace Kwy::LocalBackend
