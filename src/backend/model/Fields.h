#pragma once

#include "backend/model/EnumValue.h"
#include "base/Dates.h"
#include "base/OrderedMap.h"
#include "base/Value.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Larkvane::Orbitune {

using ::Kwy::Value;
using OptionalText = std::optional<std::string>;

// Reads the members of an entity from a dictionary, or writes them into one, so that one list of
// keys serves both ways:
//
//     void Relation::Members(Fields& f) {
//         f.Text("relation_id", RelationId);
//         f.Number("ord", Ord);
//     }
//
// An absent key leaves its member as it is; an absent member is not written. What cannot be used
// fails the whole read with a type, format, overflow or argument error.
class Fields {
public:
    static Fields Reading(const Value& dictionary); // a TypeError unless it is an object
    static Fields Writing() { return Fields(Value(), true); }
    const Value& Written() const { return dictionary; }
    bool IsReading() const { return !writing; }

    void Text(std::string_view key, OptionalText& field); // null is none, others are an error
    void LenientText(std::string_view key, OptionalText& field); // anything but a text is none
    void Date(std::string_view key, std::optional<::Kwy::DateTime>& field);
    void Date(std::string_view key, ::Kwy::DateTime& field); // read only
    void DateOrNull(std::string_view key, std::optional<::Kwy::DateTime>& field);
    void Map(std::string_view key, std::optional<Value>& field); // an object or null
    void LenientMap(std::string_view key,
                    std::optional<Value>& field);                // anything but an object is none
    void Any(std::string_view key, std::optional<Value>& field); // null is none

    // Numbers and flags convert from each other and from texts; null is 0. Optional ones are
    // written when they are set, the others always.
    void Number(std::string_view key, std::optional<std::uint32_t>& field);
    void Number(std::string_view key, std::optional<std::int32_t>& field);
    void Number(std::string_view key, std::optional<std::int64_t>& field);
    void Number(std::string_view key, std::optional<double>& field);
    void Number(std::string_view key, std::uint32_t& field);
    void Number(std::string_view key, std::int32_t& field);
    void Number(std::string_view key, std::int64_t& field);
    void Number(std::string_view key, std::uint64_t& field);
    void Number(std::string_view key, float& field);
    void Number(std::string_view key, double& field);
    void Flag(std::string_view key, std::optional<bool>& field);
    void Flag(std::string_view key, bool& field);
    void JsonFlag(std::string_view key,
                  std::optional<bool>& field); // only true and false themselves
    void JsonFlag(std::string_view key, bool& field);

    // A constant by its text; `fromString` gives it for a text or for none, or throws.
    template <typename T>
    void Constant(std::string_view key, const T*& field,
                  const T* (*fromString)(const OptionalText& text)) {
        OptionalText text = writing && field ? OptionalText(field->Value()) : std::nullopt;
        Text(key, text);
        if (!writing && dictionary.Has(key))
            field = fromString(text);
    }

    // Values with members of their own, and maps of items. With a sentence, anything but an object
    // or a list fails with an ArgumentError that says it; otherwise it is a TypeError.
    template <typename T>
    void Object(std::string_view key, std::optional<T>& field, const char* failure = nullptr) {
        if constexpr (requires { field->ToDictionary(); })
            if (writing && field)
                dictionary.Set(key, field->ToDictionary());
        ReadObject(key, field, failure);
    }
    // For what is never written.
    template <typename T>
    void ReadObject(std::string_view key, std::optional<T>& field, const char* failure = nullptr) {
        if (const Value* value = Find(key)) {
            Expect(*value, ::Kwy::ValueKind::OBJECT, failure);
            field = Read<T>(*value);
        }
    }
    template <typename T>
    void List(std::string_view key, std::optional<std::vector<T>>& field,
              const char* failure = nullptr) {
        if constexpr (requires(const T& item) { item.ToDictionary(); })
            if (writing && field) {
                Value list = Value::List();
                for (const T& item : *field)
                    list.Add(item.ToDictionary());
                dictionary.Set(key, std::move(list));
            }
        if (const Value* value = Find(key)) {
            Expect(*value, ::Kwy::ValueKind::LIST, failure);
            field = ReadList<T>(*value);
        }
    }
    template <typename T>
    static std::vector<T> ReadList(const Value& list) {
        std::vector<T> items;
        for (const Value& item : DictionariesOf(list))
            items.push_back(Read<T>(item));
        return items;
    }
    // Reads a value by its own FromDictionary, if it has one, else by its members.
    template <typename T>
    static T Read(const Value& dictionary) {
        if constexpr (requires { T::FromDictionary(dictionary); }) {
            return T::FromDictionary(dictionary);
        } else {
            T read;
            Fields fields = Reading(dictionary);
            read.Members(fields);
            return read;
        }
    }
    // Entries by label, each an object.
    template <typename T>
    void ObjectMap(std::string_view key, std::optional<::Kwy::OrderedMap<T>>& field) {
        const Value* value = Find(key);
        if (!value)
            return;
        Expect(*value, ::Kwy::ValueKind::OBJECT, nullptr);
        field.emplace();
        for (const auto& [label, entry] : value->Pairs()) {
            Expect(entry, ::Kwy::ValueKind::OBJECT, nullptr);
            field->Append(label, Read<T>(entry));
        }
    }

    // For what is only written. For what is only read: `if (f.IsReading()) ...`.
    void Write(std::string_view key, Value value) {
        if (writing)
            dictionary.Set(key, std::move(value));
    }
    void Require(std::string_view key) const { // a MissingKeyError unless it is there
        if (!writing)
            dictionary.At(key);
    }
    const Value* Find(std::string_view key) const {
        return writing ? nullptr : dictionary.Find(key);
    }

    const Value& Whole() const { return dictionary; } // what is being read

    // The elements of a list that must all be objects.
    static const std::vector<Value>& DictionariesOf(const Value& list);

private:
    Fields(Value dictionary, bool writing) : dictionary(std::move(dictionary)), writing(writing) {}
    static void Expect(const Value& value, ::Kwy::ValueKind kind, const char* failure);
    template <typename T, typename Convert>
    void Plain(std::string_view key, std::optional<T>& field, Convert convert);
    template <typename T, typename Convert>
    void Plain(std::string_view key, T& field, Convert convert);

    Value dictionary;
    bool writing;
};

// The base of value types: `struct Discount : WithMembers<Discount> { void Members(Fields& f); }`.
template <typename T>
struct WithMembers {
    Value ToDictionary() const {
        Fields fields = Fields::Writing();
        const_cast<T&>(static_cast<const T&>(*this)).Members(fields); // writing changes nothing
        return fields.Written().IsNone() ? Value::Object() : fields.Written();
    }
};

namespace Utils {

// "2019-05-01T10:00:00+00:00" for UTC; other dates carry the device's offset.
std::string ToISODateTimeFormat(const ::Kwy::DateTime& date);
// Also with "_" for ":" and "/" for "-"; a date without zone is the device's. The result is UTC.
::Kwy::DateTime FromISODateTimeFormat(const std::string& text);

} // namespace Utils

namespace Arg {

void AssertParameterIsNotNull(const std::string& name, bool isThere);
void AssertParameterIsNotNullOrEmpty(const std::string& name, const OptionalText& text);
void AssertCollectionIsNotNullOrEmpty(const std::string& name, bool hasElements);

} // namespace Arg

} // namespace Larkvane::Orbitune
