#include "base/Value.h"

#include "base/Errors.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "base/ValueData.h"

#include <fmt/format.h>

#include <cmath>
#include <limits>

namespace Kwy {

namespace {

const char* Name(ValueKind kind) {
    const char* const names[] = {"none",   "a flag", "a whole number", "a decimal number",
                                 "a text", "a list", "an object"};
    return names[int(kind)];
}

[[noreturn]] void RefuseKind(const Value& value, const char* wanted) {
    throw TypeError(fmt::format("{} stands where {} should", Name(value.Kind()), wanted));
}

// The shortest text that reads back as the same double, and not as an integer.
std::string DecimalText(double value) {
    if (!std::isfinite(value))
        return NumberText(value);
    std::string text = fmt::format("{}", value);
    if (text.find_first_of(".e") == std::string::npos)
        text += ".0";
    return text;
}

template <typename T>
T CheckedWhole(std::int64_t value, const char* wanted) {
    if (value < std::int64_t(std::numeric_limits<T>::min()) ||
        value > std::int64_t(std::numeric_limits<T>::max()))
        throw OverflowError(fmt::format("{} does not fit into {}", value, wanted));
    return T(value);
}

// The tolerant reads: none counts as absent.
template <typename Read, typename T>
T ReadOr(const Value& value, Read read, T fallback) {
    if (value.IsNone() || value.IsList() || value.IsObject())
        return fallback;
    try {
        return read();
    } catch (const Error&) {
        return fallback;
    }
}

} // namespace

Value::Value(unsigned long value) : Value((unsigned long long)(value)) {}

Value::Value(unsigned long long value) {
    if (value <= (unsigned long long)(std::numeric_limits<std::int64_t>::max()))
        data = std::int64_t(value);
    else
        data = Decimal{double(value), std::make_shared<const std::string>(fmt::to_string(value))};
}

Value::Value(double value) : data(Decimal{value, nullptr}) {}

Value::Value(float value)
    : Value(std::isfinite(value) ? ParseDouble(fmt::format("{}", value)) : double(value)) {}

Value::Value(std::string text) : data(std::move(text)) {}

Value Value::List(std::vector<Value> items) {
    Value list;
    list.data = std::make_shared<std::vector<Value>>(std::move(items));
    return list;
}

Value Value::Object(std::vector<Pair> pairs) {
    const auto members = std::make_shared<ObjectData>();
    for (Pair& pair : pairs)
        members->Member(pair.first) = std::move(pair.second);
    Value object;
    object.data = members;
    return object;
}

ValueKind Value::Kind() const {
    return ValueKind(data.index());
}

bool Value::ToBool() const {
    switch (Kind()) {
    case ValueKind::NONE:
        return false;
    case ValueKind::BOOL:
        return std::get<bool>(data);
    case ValueKind::INTEGER:
        return std::get<std::int64_t>(data) != 0;
    case ValueKind::DOUBLE:
        return std::get<Decimal>(data).value != 0;
    case ValueKind::TEXT: {
        const std::string text = Trim(std::get<std::string>(data));
        if (EqualsIgnoringCase(text, "true"))
            return true;
        if (EqualsIgnoringCase(text, "false"))
            return false;
        throw FormatError(fmt::format("\"{}\" is neither true nor false", text.substr(0, 100)));
    }
    default:
        RefuseKind(*this, "a flag");
    }
}

int Value::ToInt() const {
    return CheckedWhole<int>(ToLong(), "a whole number of 32 bits");
}

std::uint32_t Value::ToUnsigned() const {
    return CheckedWhole<std::uint32_t>(ToLong(), "an unsigned whole number of 32 bits");
}

std::int64_t Value::ToLong() const {
    switch (Kind()) {
    case ValueKind::NONE:
        return 0;
    case ValueKind::BOOL:
        return std::get<bool>(data);
    case ValueKind::INTEGER:
        return std::get<std::int64_t>(data);
    case ValueKind::DOUBLE: {
        const double value = std::get<Decimal>(data).value;
        if (!(std::abs(value) < 9223372036854775808.0))
            throw OverflowError(ToText() + " does not fit into a whole number of 64 bits");
        return Nearest(value);
    }
    case ValueKind::TEXT:
        return ParseLong(std::get<std::string>(data));
    default:
        RefuseKind(*this, "a whole number");
    }
}

float Value::ToFloat() const {
    if (IsText())
        return ParseFloat(std::get<std::string>(data)); // rounded once, not by way of a double
    const double value = ToDouble();
    if (std::isfinite(value) && !std::isfinite(float(value)))
        throw OverflowError(ToText() + " does not fit into a decimal number of 32 bits");
    return float(value);
}

double Value::ToDouble() const {
    switch (Kind()) {
    case ValueKind::NONE:
        return 0;
    case ValueKind::BOOL:
        return std::get<bool>(data);
    case ValueKind::INTEGER:
        return double(std::get<std::int64_t>(data));
    case ValueKind::DOUBLE:
        return std::get<Decimal>(data).value;
    case ValueKind::TEXT:
        return ParseDouble(std::get<std::string>(data));
    default:
        RefuseKind(*this, "a decimal number");
    }
}

std::string Value::ToText() const {
    switch (Kind()) {
    case ValueKind::NONE:
        return "";
    case ValueKind::BOOL:
        return std::get<bool>(data) ? "True" : "False";
    case ValueKind::INTEGER:
        return fmt::to_string(std::get<std::int64_t>(data));
    case ValueKind::DOUBLE: {
        const Decimal& decimal = std::get<Decimal>(data);
        return decimal.written ? *decimal.written : DecimalText(decimal.value);
    }
    case ValueKind::TEXT:
        return std::get<std::string>(data);
    default:
        RefuseKind(*this, "a text");
    }
}

bool Value::BoolOr(bool fallback) const {
    return ReadOr(*this, [this] { return ToBool(); }, fallback);
}

int Value::IntOr(int fallback) const {
    return ReadOr(*this, [this] { return ToInt(); }, fallback);
}

std::int64_t Value::LongOr(std::int64_t fallback) const {
    return ReadOr(*this, [this] { return ToLong(); }, fallback);
}

float Value::FloatOr(float fallback) const {
    return ReadOr(*this, [this] { return ToFloat(); }, fallback);
}

double Value::DoubleOr(double fallback) const {
    return ReadOr(*this, [this] { return ToDouble(); }, fallback);
}

std::string Value::TextOr(std::string fallback) const {
    return IsText() ? std::get<std::string>(data) : fallback;
}

const std::string& Value::Text() const {
    if (!IsText())
        RefuseKind(*this, "a text");
    return std::get<std::string>(data);
}

const std::vector<Value>& Value::Items() const {
    if (!IsList())
        RefuseKind(*this, "a list");
    return *std::get<ListPtr>(data);
}

std::vector<Value>& Value::OwnItems() {
    if (IsNone())
        *this = List();
    if (!IsList())
        RefuseKind(*this, "a list");
    ListPtr& list = std::get<ListPtr>(data);
    if (list.use_count() > 1)
        list = std::make_shared<std::vector<Value>>(*list);
    return *list;
}

Value::ObjectData& Value::OwnObject() {
    if (IsNone())
        *this = Object();
    if (!IsObject())
        RefuseKind(*this, "an object");
    ObjectPtr& object = std::get<ObjectPtr>(data);
    if (object.use_count() > 1)
        object = std::make_shared<ObjectData>(*object);
    return *object;
}

void Value::Add(Value item) {
    OwnItems().push_back(std::move(item));
}

Value::Members Value::Pairs() const {
    if (!IsObject())
        RefuseKind(*this, "an object");
    const ObjectData& object = *std::get<ObjectPtr>(data);
    return {object.keys->Names().data(), object.values};
}

const Value* Value::Find(std::string_view key) const {
    return IsObject() ? std::get<ObjectPtr>(data)->Find(key) : nullptr;
}

const Value& Value::At(std::string_view key) const {
    if (!IsObject())
        RefuseKind(*this, "an object");
    if (const Value* found = Find(key))
        return *found;
    throw MissingKeyError(fmt::format("the key \"{}\" is missing", key));
}

const Value& Value::operator[](std::string_view key) const {
    static const Value none;
    const Value* found = Find(key);
    return found ? *found : none;
}

const Value& Value::operator[](std::size_t index) const {
    const std::vector<Value>& items = Items();
    if (index >= items.size())
        throw ArgumentError(fmt::format("a list of {} has no item {}", items.size(), index));
    return items[index];
}

void Value::Set(std::string_view key, Value value) {
    OwnObject().Member(key) = std::move(value);
}

bool Value::Remove(std::string_view key) {
    return Has(key) && OwnObject().Remove(key);
}

Value& Value::Change(std::string_view key) {
    return OwnObject().Member(key);
}

Value& Value::ChangeItem(std::size_t index) {
    (*this)[index]; // checks the index
    return OwnItems()[index];
}

std::size_t Value::Size() const {
    if (IsList())
        return std::get<ListPtr>(data)->size();
    return IsObject() ? std::get<ObjectPtr>(data)->values.size() : 0;
}

bool Value::operator==(const Value& other) const {
    if (Kind() != other.Kind())
        return false;
    switch (Kind()) {
    case ValueKind::NONE:
        return true;
    case ValueKind::BOOL:
        return std::get<bool>(data) == std::get<bool>(other.data);
    case ValueKind::INTEGER:
        return std::get<std::int64_t>(data) == std::get<std::int64_t>(other.data);
    case ValueKind::DOUBLE:
        return std::get<Decimal>(data).value == std::get<Decimal>(other.data).value;
    case ValueKind::TEXT:
        return std::get<std::string>(data) == std::get<std::string>(other.data);
    case ValueKind::LIST:
        return Items() == other.Items();
    case ValueKind::OBJECT:
        break;
    }
    if (Size() != other.Size())
        return false;
    for (const auto& [key, value] : Pairs()) {
        const Value* found = other.Find(key);
        if (!found || !(*found == value))
            return false;
    }
    return true;
}

} // namespace Kwy
