#include "backend/client/Criteria.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Numbers.h"
#include "base/Texts.h"

#include <fmt/format.h>

namespace Larkvane::Orbitune {

using namespace ::Kwy;

namespace {

// Encodes spaces, signs that would change or end the value, and all that is not ASCII.
std::string Encode(std::string_view text) {
    std::string encoded;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte <= ' ' || byte >= 0x7F || std::string_view("%&#+").find(c) != std::string::npos)
            encoded += fmt::format("%{:02X}", byte);
        else
            encoded += c;
    }
    return encoded;
}

// With seven digits of a second, and the zone that the date knows of.
std::string QueryDate(DateTime date) {
    const DateFields f = date.Fields();
    std::string text =
        fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}", f.year, f.month, f.day, f.hour,
                    f.minute, f.second, date.ticks % TimeSpan::TICKS_PER_SECOND);
    if (date.kind == DateKind::UTC)
        return text + "Z";
    if (date.kind == DateKind::NONE)
        return text;
    const int minutes = int(DeviceClock::ZoneOffset(DeviceClock::ToUtc(date)).TotalMinutes());
    return text + fmt::format("{}{:02}:{:02}", minutes < 0 ? '-' : '+', std::abs(minutes) / 60,
                              std::abs(minutes) % 60);
}

} // namespace

std::string QueryValue::ToString() const {
    struct Writer {
        std::string operator()(std::monostate) const { return ""; }
        std::string operator()(const std::string& text) const { return Encode(text); }
        std::string operator()(bool flag) const { return flag ? "true" : "false"; }
        std::string operator()(std::int64_t number) const { return std::to_string(number); }
        std::string operator()(double number) const { return NumberText(number); }
        std::string operator()(DateTime date) const { return QueryDate(date); }
        std::string operator()(const List& list) const {
            std::vector<std::string> texts;
            for (const QueryValue& item : list)
                texts.push_back(item.ToString());
            return Join(texts, ",");
        }
    };
    return std::visit(Writer(), held);
}

OrderBy::OrderBy(const EntityField& field, const SortOrder& order)
    : Field(field.Value()), Order(&order) {
    if (!field.IsOrderable())
        throw ArgumentError("Non orderable field provided: " + Field);
}

namespace {
void CheckFilterable(const EntityField& field) {
    if (!field.IsFilterable())
        throw ArgumentError("Cannot filter through field: " + field.ToString());
}
} // namespace

void Criteria::SetFieldFilter(const EntityField& field, QueryValue value,
                              const FilterOperator* filterOperator) {
    CheckFilterable(field);
    SetPropertyFilter(field.Value(), std::move(value), filterOperator);
}

void Criteria::SetFieldFilterBetween(const EntityField& field, QueryValue low, QueryValue high) {
    CheckFilterable(field);
    SetPropertyFilterBetween(field.Value(), std::move(low), std::move(high));
}

void Criteria::SetFieldSearch(const EntityField& field, std::string text) {
    if (!field.IsSearchable())
        throw ArgumentError("Non seachable field provided: " + field.ToString());
    Searches.SetPropertySearch(field.Value(), std::move(text));
}

void Criteria::SetPropertyFilter(const std::string& key, QueryValue value,
                                 const FilterOperator* filterOperator,
                                 const PropertyCastType* castType) {
    Filters[key] = {std::move(value),
                    filterOperator ? OptionalText(filterOperator->Value()) : std::nullopt,
                    castType};
}

void Criteria::SetPropertyFilterBetween(const std::string& key, QueryValue low, QueryValue high,
                                        const PropertyCastType* castType) {
    SetPropertyFilter(key, QueryValue::List{std::move(low), std::move(high)},
                      &FilterOperators::Between, castType);
}

void ResourceCriteria::SetVersion(std::optional<std::uint32_t> version) {
    Parameters["version"] = version ? QueryValue(*version) : QueryValue();
}

void ResourceCriteria::SetStrict(std::optional<bool> strict) {
    Parameters["strict"] = strict ? QueryValue(*strict) : QueryValue();
}

namespace Services {

void ProfileCriteria::SetIncludeInventories(bool include) {
    if (include)
        Joins["inventory"] = {"inventory_id"};
    else
        Joins.Remove("inventory");
}

std::string QueryStringFactory::FromCriteria(const Criteria& criteria) const {
    std::vector<std::string> pieces;
    for (const auto& [key, filter] : criteria.Filters) {
        std::string piece = "filter." + Encode(key);
        if (filter.Operator)
            piece += "." + *filter.Operator;
        if (filter.PropertyCastType)
            piece += "." + filter.PropertyCastType->ToString();
        pieces.push_back(piece + "=" + filter.Value.ToString());
    }
    for (const auto& [key, text] : criteria.Searches)
        if (!text.empty())
            pieces.push_back("search." + key + "=" + Encode(text));
    for (const auto& [name, fields] : criteria.Joins)
        pieces.push_back("join." + name + (fields.empty() ? "" : "=" + Join(fields, ",")));
    if (criteria.Limit)
        pieces.push_back("limit=" + std::to_string(*criteria.Limit));
    if (criteria.Offset)
        pieces.push_back("offset=" + std::to_string(*criteria.Offset));
    if (const auto& order = criteria.OrderBy)
        pieces.push_back(
            "order." + order->Field +
            (order->PropertyCastType ? "." + order->PropertyCastType->ToString() : "") + "=" +
            order->Order->ToString());
    for (const auto& [name, value] : criteria.Parameters)
        pieces.push_back(name + "=" + value.ToString());
    return Join(pieces, "&");
}

std::string QueryStringFactory::FromSimpleParameters(const std::string& name,
                                                     const std::string& value) const {
    return Encode(name) + "=" + Encode(value);
}

} // namespace Services

} // namespace Larkvane::Orbitune
