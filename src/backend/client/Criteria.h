#pragma once

#include "backend/model/EnumValue.h"
#include "backend/model/Fields.h"
#include "base/Dates.h"
#include "base/OrderedMap.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Larkvane::Orbitune {

class FilterOperator : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace FilterOperators {
inline constexpr FilterOperator Equals{"e"}, NotEquals{"ne"}, Greater{"g"}, GreaterEquals{"ge"},
    Lesser{"l"}, LesserEquals{"le"}, Between{"b"};
}

// How the backend compares a value that it keeps as free data.
class PropertyCastType : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace PropertyCastTypes {
inline constexpr PropertyCastType Integer{"Integer"}, Float{"Float"}, DateTime{"DateTime"},
    Boolean{"Boolean"}, UUID{"UUID"};
}

class SortOrder : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace SortOrders {
inline constexpr SortOrder Ascending{"ASC"}, Descending{"DESC"};
}

// What a filter or a parameter can hold: nothing, a text, a number, a flag, a date, or a list.
struct QueryValue {
    using List = std::vector<QueryValue>;

    QueryValue() = default;
    QueryValue(const char* text) : held(std::string(text)) {}
    QueryValue(std::string text) : held(std::move(text)) {}
    QueryValue(const EnumValue& constant) : held(constant.ToString()) {}
    QueryValue(bool flag) : held(flag) {}
    QueryValue(int number) : held(std::int64_t(number)) {}
    QueryValue(std::uint32_t number) : held(std::int64_t(number)) {}
    QueryValue(std::int64_t number) : held(number) {}
    QueryValue(double number) : held(number) {}
    QueryValue(::Kwy::DateTime date) : held(date) {}
    QueryValue(List list) : held(std::move(list)) {}

    std::string ToString() const; // as it stands in a query

    std::variant<std::monostate, std::string, bool, std::int64_t, double, ::Kwy::DateTime, List>
        held;
};

struct Filter {
    QueryValue Value;
    // Texts may name an operator that is not in the list above.
    OptionalText Operator;
    const Orbitune::PropertyCastType* PropertyCastType = nullptr;
};

struct OrderBy {
    OrderBy(const EntityField& field, const SortOrder& order); // an ArgumentError if not orderable
    std::string Field;
    const SortOrder* Order;
    const Orbitune::PropertyCastType* PropertyCastType = nullptr;
};

class SearchCollection : public ::Kwy::OrderedMap<std::string> {
public:
    void SetPropertySearch(const std::string& key, std::string text) {
        (*this)[key] = std::move(text);
    }
};

// What a list of the backend should hold: filters, searches, joined data, an order, a page.
class Criteria {
public:
    virtual ~Criteria() = default;

    ::Kwy::OrderedMap<Filter> Filters;
    SearchCollection Searches;
    ::Kwy::OrderedMap<std::vector<std::string>> Joins;
    std::optional<std::uint32_t> Limit, Offset;
    std::optional<Orbitune::OrderBy> OrderBy;
    ::Kwy::OrderedMap<QueryValue> Parameters;

    // ArgumentErrors for fields that do not allow it. One filter a key: the later one stays.
    void SetFieldFilter(const EntityField& field, QueryValue value,
                        const FilterOperator* filterOperator = nullptr);
    void SetFieldFilterBetween(const EntityField& field, QueryValue low, QueryValue high);
    void SetFieldSearch(const EntityField& field, std::string text);
    // Properties are free: nothing is checked.
    void SetPropertyFilter(const std::string& key, QueryValue value,
                           const FilterOperator* filterOperator = nullptr,
                           const PropertyCastType* castType = nullptr);
    void SetPropertyFilterBetween(const std::string& key, QueryValue low, QueryValue high,
                                  const PropertyCastType* castType = nullptr);
};

class ResourceCriteria : public Criteria {
public:
    void SetVersion(std::optional<std::uint32_t> version);
    void SetStrict(std::optional<bool> strict);
};

class IQueryStringFactory {
public:
    virtual ~IQueryStringFactory() = default;
    virtual std::string FromCriteria(const Criteria& criteria) const = 0; // without "?"
    virtual std::string FromSimpleParameters(const std::string& name,
                                             const std::string& value) const = 0;
};

namespace Services {

class ProfileCriteria : public Criteria {
public:
    void SetIncludeInventories(bool include);
};

class ScoreCriteria : public Criteria {
public:
    void SetJoinWithProfileData(std::vector<std::string> fields) {
        Joins["profiles"] = std::move(fields);
    }
};

// The parameters of a request for scores.
struct ScoreFilteringParameters {
    OptionalText LeaderboardId;
    std::optional<std::vector<std::string>> ProfileIds;
    OptionalText RelationId;
    std::optional<std::uint32_t> Limit, Offset;
    std::optional<std::vector<std::string>> WithProfileData;
};

class QueryStringFactory : public IQueryStringFactory {
public:
    std::string FromCriteria(const Criteria& criteria) const override;
    std::string FromSimpleParameters(const std::string& name,
                                     const std::string& value) const override;
};

} // namespace Services

} // namespace Larkvane::Orbitune
