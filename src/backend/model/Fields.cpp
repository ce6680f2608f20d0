#include "backend/model/Fields.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Numbers.h"
#include "base/Texts.h"

#include <charconv>

namespace Larkvane::Orbitune {

using namespace ::Kwy;

namespace {

const char* NameOf(ValueKind kind) {
    constexpr const char* NAMES[] = {"null",   "a flag", "a number", "a number",
                                     "a text", "a list", "an object"};
    return NAMES[int(kind)];
}

[[noreturn]] void FailKind(std::string_view key, const Value& value, const char* wanted) {
    throw TypeError(std::string(key) + " is " + NameOf(value.Kind()) + " where " + wanted +
                    " belongs");
}

} // namespace

Fields Fields::Reading(const Value& dictionary) {
    if (!dictionary.IsObject())
        throw TypeError(std::string("an entity is ") + NameOf(dictionary.Kind()) +
                        " instead of an object");
    return Fields(dictionary, false);
}

void Fields::Expect(const Value& value, ValueKind kind, const char* failure) {
    if (value.Kind() == kind)
        return;
    if (failure)
        throw ArgumentError(failure);
    throw TypeError(std::string("there is ") + NameOf(value.Kind()) + " where " + NameOf(kind) +
                    " belongs");
}

const std::vector<Value>& Fields::DictionariesOf(const Value& list) {
    const std::vector<Value>& items = list.Items();
    for (std::size_t i = 0; i < items.size(); ++i)
        if (!items[i].IsObject())
            throw ArgumentError("Can't convert to Dictionary List - element " + std::to_string(i) +
                                " can't be conveterd");
    return items;
}

// --- Texts, dates, maps

void Fields::Text(std::string_view key, OptionalText& field) {
    if (writing) {
        if (field)
            dictionary.Set(key, *field);
    } else if (const Value* value = dictionary.Find(key)) {
        if (!value->IsText() && !value->IsNone())
            FailKind(key, *value, "a text");
        field = value->IsText() ? OptionalText(value->Text()) : std::nullopt;
    }
}

void Fields::LenientText(std::string_view key, OptionalText& field) {
    const Value* value = writing ? nullptr : dictionary.Find(key);
    if (writing)
        Text(key, field);
    else if (value)
        field = value->IsText() ? OptionalText(value->Text()) : std::nullopt;
}

void Fields::Date(std::string_view key, std::optional<DateTime>& field) {
    if (writing) {
        if (field)
            dictionary.Set(key, Utils::ToISODateTimeFormat(*field));
    } else if (const Value* value = dictionary.Find(key)) {
        if (!value->IsText())
            FailKind(key, *value, "a date");
        field = Utils::FromISODateTimeFormat(value->Text());
    }
}

void Fields::Date(std::string_view key, DateTime& field) {
    if (writing)
        return;
    std::optional<DateTime> date;
    Date(key, date);
    field = date.value_or(field);
}

void Fields::DateOrNull(std::string_view key, std::optional<DateTime>& field) {
    const Value* value = writing ? nullptr : dictionary.Find(key);
    if (!value || !value->IsNone())
        Date(key, field);
}

void Fields::Map(std::string_view key, std::optional<Value>& field) {
    if (writing) {
        if (field)
            dictionary.Set(key, *field);
    } else if (const Value* value = dictionary.Find(key)) {
        if (!value->IsObject() && !value->IsNone())
            FailKind(key, *value, "an object");
        field = value->IsObject() ? std::optional(*value) : std::nullopt;
    }
}

void Fields::LenientMap(std::string_view key, std::optional<Value>& field) {
    const Value* value = writing ? nullptr : dictionary.Find(key);
    if (writing)
        Map(key, field);
    else if (value)
        field = value->IsObject() ? std::optional(*value) : std::nullopt;
}

void Fields::Any(std::string_view key, std::optional<Value>& field) {
    if (writing) {
        if (field)
            dictionary.Set(key, *field);
    } else if (const Value* value = dictionary.Find(key)) {
        field = value->IsNone() ? std::nullopt : std::optional(*value);
    }
}

// --- Numbers and flags

template <typename T, typename Convert>
void Fields::Plain(std::string_view key, std::optional<T>& field, Convert convert) {
    if (writing) {
        if (field)
            dictionary.Set(key, *field);
    } else if (const Value* value = dictionary.Find(key)) {
        field = convert(*value);
    }
}

template <typename T, typename Convert>
void Fields::Plain(std::string_view key, T& field, Convert convert) {
    if (writing)
        dictionary.Set(key, field);
    else if (const Value* value = dictionary.Find(key))
        field = convert(*value);
}

#define NUMBER_FIELD(Type, Convert)                                                                \
    void Fields::Number(std::string_view key, std::optional<Type>& field) {                        \
        Plain(key, field, [](const Value& value) { return value.Convert(); });                     \
    }                                                                                              \
    void Fields::Number(std::string_view key, Type& field) {                                       \
        Plain(key, field, [](const Value& value) { return value.Convert(); });                     \
    }
NUMBER_FIELD(std::uint32_t, ToUnsigned)
NUMBER_FIELD(std::int32_t, ToInt)
NUMBER_FIELD(std::int64_t, ToLong)
NUMBER_FIELD(double, ToDouble)
#undef NUMBER_FIELD
void Fields::Number(std::string_view key, float& field) {
    Plain(key, field, [](const Value& value) { return value.ToFloat(); });
}
void Fields::Number(std::string_view key, std::uint64_t& field) {
    Plain(key, field, [](const Value& value) {
        // What only an unsigned number holds is read from its digits.
        const std::string digits = value.IsText() || value.IsNumber() ? value.ToText() : "";
        std::uint64_t large = 0;
        const auto [end, failure] =
            std::from_chars(digits.data(), digits.data() + digits.size(), large);
        if (failure == std::errc() && end == digits.data() + digits.size())
            return large;
        const std::int64_t number = value.ToLong();
        if (number < 0)
            throw OverflowError(std::to_string(number) + " is below 0");
        return std::uint64_t(number);
    });
}

void Fields::Flag(std::string_view key, std::optional<bool>& field) {
    Plain(key, field, [](const Value& value) { return value.ToBool(); });
}
void Fields::Flag(std::string_view key, bool& field) {
    Plain(key, field, [](const Value& value) { return value.ToBool(); });
}

namespace {
bool OnlyBool(const Value& value) {
    if (value.Kind() != ValueKind::BOOL)
        throw TypeError(std::string("there is ") + NameOf(value.Kind()) +
                        " where true or false belongs");
    return value.ToBool();
}
} // namespace

void Fields::JsonFlag(std::string_view key, std::optional<bool>& field) {
    Plain(key, field, OnlyBool);
}
void Fields::JsonFlag(std::string_view key, bool& field) {
    Plain(key, field, OnlyBool);
}

// --- Dates on the wire

namespace Utils {

std::string ToISODateTimeFormat(const DateTime& date) {
    const DateFields f = date.Fields();
    const auto two = [](int number) { return PaddedText(number, 2); };
    std::string text = PaddedText(f.year, 4) + "-" + two(f.month) + "-" + two(f.day) + "T" +
                       two(f.hour) + ":" + two(f.minute) + ":" + two(f.second);
    if (date.kind == DateKind::UTC)
        return text + "+00:00";
    const TimeSpan offset = DeviceClock::ZoneOffset(DeviceClock::ToUtc(date));
    const int minutes = int(std::abs(offset.TotalMinutes()));
    return text + (offset.ticks < 0 ? "-" : "+") + two(minutes / 60) + ":" + two(minutes % 60);
}

DateTime FromISODateTimeFormat(const std::string& text) {
    // "-" and "_" stand for "/" and ":", so a negative offset is no date.
    std::string mended = ReplaceAll(ReplaceAll(text, "_", ":"), "-", "/");
    const std::size_t time = mended.find_first_of("T ");
    if (mended.find('/', time == std::string::npos ? mended.size() : time) != std::string::npos)
        throw FormatError("\"" + text + "\" is no date");
    const DateTime date = ParseDate(ReplaceAll(std::move(mended), "/", "-"));
    return date.kind == DateKind::UTC ? date : DeviceClock::ToUtc(date);
}

} // namespace Utils

namespace Arg {

void AssertParameterIsNotNull(const std::string& name, bool isThere) {
    if (!isThere)
        throw ArgumentError(name + " cannot be null or empty.");
}
void AssertParameterIsNotNullOrEmpty(const std::string& name, const OptionalText& text) {
    AssertParameterIsNotNull(name, text && !text->empty());
}
void AssertCollectionIsNotNullOrEmpty(const std::string& name, bool hasElements) {
    if (!hasElements)
        throw ArgumentError(name + " cannot be null or empty");
}

} // namespace Arg

} // namespace Larkvane::Orbitune
