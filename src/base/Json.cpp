#include "base/Errors.h"
#include "base/Texts.h"
#include "base/Value.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace Kwy {

namespace {

constexpr std::size_t MOST_LEVELS = 100; // far more than anybody needs, far less than a stack holds

} // namespace

// Hears of each piece of a text in turn and puts the values together.
class JsonReader : public nlohmann::json_sax<nlohmann::json> {
public:
    Value Result() { return std::move(values.back()); }

    bool null() override { return Take({}); }
    bool boolean(bool value) override { return Take(value); }
    bool number_integer(number_integer_t value) override { return Take(value); }
    bool number_unsigned(number_unsigned_t value) override { return Take(value); }
    bool number_float(number_float_t number, const string_t& written) override {
        Value value(number);
        if (value.ToText() != written)
            std::get<Value::Decimal>(value.data).written =
                std::make_shared<const std::string>(written);
        return Take(std::move(value));
    }
    bool string(string_t& text) override { return Take(std::move(text)); }
    bool binary(binary_t&) override { return false; } // JSON texts have none

    bool start_object(std::size_t) override { return Enter(); }
    bool key(string_t& key) override {
        keys.push_back(std::move(key));
        return true;
    }
    bool end_object() override {
        const std::size_t count = values.size() - Leave();
        std::vector<Value::Pair> pairs;
        pairs.reserve(count);
        for (std::size_t at = 0; at < count; ++at)
            pairs.emplace_back(std::move(keys[keys.size() - count + at]),
                               std::move(values[values.size() - count + at]));
        keys.resize(keys.size() - count);
        values.resize(values.size() - count);
        return Take(Value::Object(std::move(pairs)));
    }

    bool start_array(std::size_t) override { return Enter(); }
    bool end_array() override {
        const auto first = values.begin() + std::ptrdiff_t(Leave());
        std::vector<Value> items(std::make_move_iterator(first),
                                 std::make_move_iterator(values.end()));
        values.erase(first, values.end());
        return Take(Value::List(std::move(items)));
    }

    bool parse_error(std::size_t, const std::string&,
                     const nlohmann::detail::exception& error) override {
        // "[json.exception.parse_error.101] parse error at line 1, column 2: ..."
        const std::string_view reason = error.what();
        throw FormatError(FirstCharacters(reason.substr(reason.find(']') + 2), 200));
    }

private:
    bool Take(Value value) {
        values.push_back(std::move(value));
        return true;
    }
    bool Enter() {
        if (begins.size() == MOST_LEVELS)
            throw FormatError(fmt::format("JSON with more than {} levels", MOST_LEVELS));
        begins.push_back(values.size());
        return true;
    }
    std::size_t Leave() {
        const std::size_t begin = begins.back();
        begins.pop_back();
        return begin;
    }

    std::vector<Value> values;       // finished ones whose list or object is still open
    std::vector<std::string> keys;   // those of open objects
    std::vector<std::size_t> begins; // where each open list or object begins in `values`
};

class JsonWriter {
public:
    explicit JsonWriter(bool indented) : indented(indented) {}

    std::string text;

    void Write(const Value& value) {
        switch (value.Kind()) {
        case ValueKind::NONE:
            text += "null";
            break;
        case ValueKind::BOOL:
            text += std::get<bool>(value.data) ? "true" : "false";
            break;
        case ValueKind::INTEGER:
            text += value.ToText();
            break;
        case ValueKind::DOUBLE: // JSON knows neither infinity nor what is not a number
            text +=
                std::isfinite(std::get<Value::Decimal>(value.data).value) ? value.ToText() : "null";
            break;
        case ValueKind::TEXT:
            WriteText(value.Text());
            break;
        case ValueKind::LIST:
            WriteAll(value.Items(), '[', ']', [this](const Value& item) { Write(item); });
            break;
        case ValueKind::OBJECT:
            WriteAll(value.Pairs(), '{', '}', [this](const Value::Pair& pair) {
                WriteText(pair.first);
                text += indented ? ": " : ":";
                Write(pair.second);
            });
            break;
        }
    }

private:
    template <typename Items, typename WriteItem>
    void WriteAll(const Items& items, char open, char close, WriteItem writeItem) {
        if (levels == MOST_LEVELS)
            throw ArgumentError(fmt::format("a value of more than {} levels", MOST_LEVELS));
        ++levels;
        text += open;
        for (const auto& item : items) {
            if (&item != &items.front())
                text += ',';
            BreakLine();
            writeItem(item);
        }
        --levels;
        if (!items.empty())
            BreakLine();
        text += close;
    }

    void BreakLine() {
        if (indented)
            text.append("\n").append(levels * 2, ' ');
    }

    void WriteText(const std::string& written) {
        if (!IsUtf8(written))
            return WriteText(RepairUtf8(written));
        text += '"';
        for (const char character : written) {
            if (character == '"' || character == '\\')
                (text += '\\') += character;
            else if (character == '\n')
                text += "\\n";
            else if ((unsigned char)(character) < 0x20)
                text += fmt::format("\\u{:04x}", character);
            else
                text += character;
        }
        text += '"';
    }

    bool indented;
    std::size_t levels = 0;
};

Value ParseJson(std::string_view text) {
    if (!IsUtf8(text))
        return ParseJson(RepairUtf8(text));
    JsonReader reader;
    nlohmann::json::sax_parse(text.begin(), text.end(), &reader);
    return reader.Result();
}

std::string WriteJson(const Value& value) {
    JsonWriter writer(false);
    writer.Write(value);
    return std::move(writer.text);
}

std::string WriteJsonIndented(const Value& value) {
    JsonWriter writer(true);
    writer.Write(value);
    return std::move(writer.text);
}

} // namespace Kwy
