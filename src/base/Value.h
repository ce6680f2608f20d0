#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Kwy {

enum class ValueKind { NONE, BOOL, INTEGER, DOUBLE, TEXT, LIST, OBJECT };

// A JSON value: the form of tables, saved records and the backend's answers. Values are copied
// freely; lists and objects are shared inside until one copy changes. Objects keep the order in
// which keys came; a repeated key keeps its first place and takes the later value. 3 is an integer,
// 3.0 a double, and a number that was read remembers its digits as written ("1.10").
class Value {
public:
    using Pair = std::pair<std::string, Value>;
    class Members;

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : data(value) {}
    Value(int value) : data(std::int64_t(value)) {}
    Value(unsigned value) : data(std::int64_t(value)) {}
    Value(long value) : data(std::int64_t(value)) {}
    Value(long long value) : data(std::int64_t(value)) {}
    Value(unsigned long value);      // a double beyond 64 signed bits
    Value(unsigned long long value); // the same
    Value(double value);
    Value(float value); // through its shortest decimal text: 0.1f is 0.1
    Value(const char* text) : Value(std::string(text)) {}
    Value(std::string_view text) : Value(std::string(text)) {}
    Value(std::string text);
    template <typename T>
    Value(const T*) = delete; // or any pointer would pass as a bool

    static Value List(std::vector<Value> items = {});
    static Value Object(std::vector<Pair> pairs = {});

    ValueKind Kind() const;
    bool IsNone() const { return Kind() == ValueKind::NONE; }
    bool IsText() const { return Kind() == ValueKind::TEXT; }
    bool IsNumber() const { return Kind() == ValueKind::INTEGER || Kind() == ValueKind::DOUBLE; }
    bool IsList() const { return Kind() == ValueKind::LIST; }
    bool IsObject() const { return Kind() == ValueKind::OBJECT; }

    // Strict reads. They convert numbers and flags into each other, and texts that say what is
    // wanted: "12", "true". None is 0 or false, a fraction goes to the nearest whole number, halves
    // to even. Anything else throws a TypeError, FormatError or OverflowError that says what was
    // found and what was wanted.
    bool ToBool() const;
    int ToInt() const;
    std::uint32_t ToUnsigned() const;
    std::int64_t ToLong() const;
    float ToFloat() const;
    double ToDouble() const;
    // The text itself; a number as it was written; "True" and "False"; none gives "". Lists and
    // objects throw a TypeError.
    std::string ToText() const;

    // Tolerant reads: the fallback for none, and where the strict ones would throw.
    bool BoolOr(bool fallback) const;
    int IntOr(int fallback) const;
    std::int64_t LongOr(std::int64_t fallback) const;
    float FloatOr(float fallback) const;
    double DoubleOr(double fallback) const;
    std::string TextOr(std::string fallback) const; // only texts count

    // The text without a copy; a TypeError for anything else.
    const std::string& Text() const;

    // Lists. Items() of anything else is a TypeError.
    const std::vector<Value>& Items() const;
    void Add(Value item); // none becomes a list first

    // Objects: `for (const auto& [key, value] : object.Pairs())`. Pairs() of anything else is a
    // TypeError.
    Members Pairs() const;
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const Value* Find(std::string_view key) const; // none when absent, or when this is no object
    const Value& At(std::string_view key) const;   // a MissingKeyError names the key
    const Value& operator[](std::string_view key) const; // the none value when absent
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value& operator[](std::size_t index) const; // an ArgumentError past the end
    const Value& operator[](int index) const { return (*this)[std::size_t(index)]; }
    void Set(std::string_view key, Value value); // none becomes an object first
    bool Remove(std::string_view key);
    // The item or member to change in place; a missing member is made. Lent until the next change
    // or copy.
    Value& Change(std::string_view key);
    Value& ChangeItem(std::size_t index);

    std::size_t Size() const; // of a list or an object, else 0
    bool Empty() const { return Size() == 0; }

    // Equal kinds and contents; objects also in another order; 3 and 3.0 differ.
    bool operator==(const Value& other) const;

private:
    struct Decimal {
        double value;
        std::shared_ptr<const std::string> written; // none: the shortest text of the value
    };
    struct ObjectData;
    using ListPtr = std::shared_ptr<std::vector<Value>>;
    using ObjectPtr = std::shared_ptr<ObjectData>;
    std::variant<std::monostate, bool, std::int64_t, Decimal, std::string, ListPtr, ObjectPtr> data;

    // Lists and objects as this copy's own, to be changed.
    std::vector<Value>& OwnItems();
    ObjectData& OwnObject();

    friend class JsonReader;
    friend class JsonWriter;
};

// What an object holds, in order; lent by it until its next change. Keys and values are kept apart,
// since the rows of a table share their keys.
class Value::Members {
public:
    using Member = std::pair<const std::string&, const Value&>;

    class Iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using difference_type = std::ptrdiff_t;
        using value_type = Member;
        using reference = Member;
        struct pointer {
            Member member;
            const Member* operator->() const { return &member; }
        };

        Iterator(const std::string* key, const Value* value) : key(key), value(value) {}
        Member operator*() const { return {*key, *value}; }
        pointer operator->() const { return {**this}; }
        Iterator& operator++() {
            ++key;
            ++value;
            return *this;
        }
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const { return value == other.value; }

    private:
        const std::string* key;
        const Value* value;
    };

    Members(const std::string* keys, const std::vector<Value>& values)
        : keys(keys), values(values.data()), count(values.size()) {}

    Iterator begin() const { return {keys, values}; }
    Iterator end() const { return {keys + count, values + count}; }
    std::size_t size() const { return count; }
    bool empty() const { return count == 0; }
    Member operator[](std::size_t place) const { return {keys[place], values[place]}; }

private:
    const std::string* keys;
    const Value* values;
    std::size_t count;
};

// Throws a FormatError with the place for anything that is no JSON, and for more than 100 levels.
// Broken UTF-8 inside texts is replaced, a byte-order mark is skipped.
Value ParseJson(std::string_view text);
std::string WriteJson(const Value& value);
void PrintTo(const Value& value, std::ostream* out); // how a failed test shows it

} // namespace Kwy
