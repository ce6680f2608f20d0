// Reads JSON. The game's tables and texts are more than a megabyte of it, parsed at every start, so
// this reader builds no texts on the way and lets the rows of a table share their column names.
#include "base/Errors.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "base/Value.h"
#include "base/ValueData.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <deque>
#include <span>
#include <unordered_map>

namespace Kwy {

class JsonReader {
public:
    explicit JsonReader(std::string_view text)
        : begin(text.data()), at(begin), end(begin + text.size()) {}

    Value Read() {
        Value value;
        ReadItem(value);
        if (at != end)
            Fail("more text behind the end");
        return value;
    }

private:
    [[noreturn]] void Fail(const char* reason) const {
        const std::string_view before(begin, std::size_t(at - begin));
        const auto line = std::ranges::count(before, '\n') + 1;
        const std::size_t column = before.size() - (before.rfind('\n') + 1) + 1;
        throw FormatError(fmt::format("JSON line {}, column {}: {}", line, column, reason));
    }

    void SkipBlanks() {
        while (at != end && (*at == ' ' || *at == '\n' || *at == '\r' || *at == '\t'))
            ++at;
    }

    bool Take(char wanted) {
        if (at == end || *at != wanted)
            return false;
        ++at;
        return true;
    }

    // Reads a value, and skips the blanks around it.
    void ReadItem(Value& value) {
        SkipBlanks();
        if (at == end)
            Fail("a value is missing");
        switch (*at) {
        case '{':
            ReadObject(value);
            break;
        case '[':
            ReadList(value);
            break;
        case '"':
            value.data.emplace<std::string>(ReadText());
            break;
        case 't':
            ReadWord("true");
            value.data = true;
            break;
        case 'f':
            ReadWord("false");
            value.data = false;
            break;
        case 'n':
            ReadWord("null");
            break;
        default:
            ReadNumber(value);
        }
        SkipBlanks();
    }

    void ReadWord(std::string_view word) {
        if (!std::string_view(at, std::size_t(end - at)).starts_with(word))
            Fail("an unknown word");
        at += word.size();
    }

    void SkipDigits() {
        if (at == end || *at < '0' || *at > '9')
            Fail("no number");
        while (at != end && *at >= '0' && *at <= '9')
            ++at;
    }

    void ReadNumber(Value& value) {
        const char* const first = at;
        Take('-');
        if (!Take('0'))
            SkipDigits();
        const char* const wholeEnd = at;
        if (Take('.'))
            SkipDigits();
        if (Take('e') || Take('E')) {
            if (!Take('+'))
                Take('-');
            SkipDigits();
        }
        std::int64_t whole = 0;
        if (at == wholeEnd && std::from_chars(first, at, whole).ec == std::errc())
            value.data = whole;
        else
            ReadDecimal(value, {first, std::size_t(at - first)});
    }

    void ReadDecimal(Value& value, std::string_view written) {
        const std::optional<double> number = TryParseDouble(written);
        if (!number)
            Fail("a number too large");
        value = *number;
        if (value.ToText() != written)
            std::get<Value::Decimal>(value.data).written =
                std::make_shared<const std::string>(written);
    }

    // A text as it is in the JSON, or in `unescaped` where it holds escapes.
    std::string_view ReadText() {
        const char* const first = ++at;
        while (at != end && *at != '"' && *at != '\\' && (unsigned char)(*at) >= 0x20)
            ++at;
        if (at != end && *at == '\\')
            return ReadEscapedText(first);
        const std::string_view text(first, std::size_t(at - first));
        if (!Take('"'))
            Fail("a text without its end");
        return text;
    }

    std::string_view ReadEscapedText(const char* first) {
        unescaped.assign(first, at);
        while (!Take('"')) {
            if (at == end || (unsigned char)(*at) < 0x20)
                Fail("a text without its end");
            if (Take('\\'))
                ReadEscape();
            else
                unescaped += *at++;
        }
        return unescaped;
    }

    void ReadEscape() {
        constexpr std::string_view LETTERS = "\"\\/bfnrt", MEANINGS = "\"\\/\b\f\n\r\t";
        if (Take('u')) {
            char32_t character = ReadFourDigits();
            if (character >= 0xDC00 && character < 0xE000)
                Fail("half a character");
            if (character >= 0xD800 && character < 0xDC00) {
                const bool paired = Take('\\') && Take('u');
                const char32_t low = paired ? ReadFourDigits() : 0;
                if (low < 0xDC00 || low >= 0xE000)
                    Fail("half a character");
                character = 0x10000 + ((character - 0xD800) << 10) + (low - 0xDC00);
            }
            unescaped += FromCharacter(character);
            return;
        }
        const std::size_t letter = at == end ? std::string_view::npos : LETTERS.find(*at);
        if (letter == std::string_view::npos)
            Fail("an unknown escape");
        unescaped += MEANINGS[letter];
        ++at;
    }

    char32_t ReadFourDigits() {
        std::uint32_t digits = 0;
        const char* const last = at + std::min<std::ptrdiff_t>(4, end - at);
        if (std::from_chars(at, last, digits, 16).ptr != at + 4)
            Fail("a \\u without its four digits");
        at += 4;
        return digits;
    }

    void Enter() {
        if (++level > MOST_JSON_LEVELS)
            Fail("too many levels");
        ++at;
        SkipBlanks();
    }

    void ReadList(Value& value) {
        Enter();
        std::vector<Value> items;
        if (!Take(']')) {
            do
                ReadItem(items.emplace_back());
            while (Take(','));
            if (!Take(']'))
                Fail("a list goes on without \",\"");
        }
        --level;
        items.shrink_to_fit();
        value = Value::List(std::move(items));
    }

    // Most objects are rows of a table, so the last one's size is a good guess.
    void ReadObject(Value& value) {
        constexpr std::size_t MOST_EXPECTED = 64;
        Enter();
        const std::size_t firstKey = keys.size();
        std::vector<Value> values;
        values.reserve(std::min(lastSize, MOST_EXPECTED));
        if (!Take('}')) {
            do {
                SkipBlanks();
                keys.push_back(ReadKey());
                SkipBlanks();
                if (!Take(':'))
                    Fail("a key without \":\"");
                ReadItem(values.emplace_back());
            } while (Take(','));
            if (!Take('}'))
                Fail("an object goes on without \",\"");
        }
        --level;
        lastSize = values.size();
        values.shrink_to_fit();
        value.data =
            MakeObject({keys.begin() + std::ptrdiff_t(firstKey), keys.end()}, std::move(values));
        keys.resize(firstKey);
    }

    std::string_view ReadKey() {
        if (at == end || *at != '"')
            Fail("a key is missing");
        const std::string_view key = ReadText();
        const bool liesInJson = key.data() >= begin && key.data() <= end;
        return liesInJson ? key : escapedKeys.emplace_back(key);
    }

    Value::ObjectPtr MakeObject(std::span<const std::string_view> names,
                                std::vector<Value> values) {
        std::size_t hash = 0; // of all keys together
        for (const std::string_view name : names)
            hash = hash * 31 + std::hash<std::string_view>()(name);
        auto object = std::make_shared<Value::ObjectData>();
        std::shared_ptr<ValueKeys>& known = knownKeys[hash];
        if (known && std::ranges::equal(known->Names(), names)) {
            object->keys = known;
            object->values = std::move(values);
            return object;
        }
        object->values.reserve(values.size());
        for (std::size_t place = 0; place < names.size(); ++place)
            object->Member(names[place]) = std::move(values[place]);
        if (object->values.size() == names.size()) // else a key came twice
            known = object->keys;
        return object;
    }

    const char* begin;
    const char* at; // what is read next
    const char* end;
    std::size_t level = 0;
    std::size_t lastSize = 0;           // of the last object
    std::vector<std::string_view> keys; // those of open objects
    std::deque<std::string> escapedKeys;
    std::string unescaped; // the last text with escapes
    std::unordered_map<std::size_t, std::shared_ptr<ValueKeys>> knownKeys; // by their hash
};

Value ParseJson(std::string_view text) {
    if (!IsUtf8(text))
        return ParseJson(RepairUtf8(text));
    if (text.starts_with("\uFEFF"))
        text.remove_prefix(3);
    return JsonReader(text).Read();
}

} // namespace Kwy
