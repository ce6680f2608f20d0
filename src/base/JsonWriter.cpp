#include "base/Errors.h"
#include "base/Texts.h"
#include "base/ValueData.h"

#include <fmt/format.h>

#include <cmath>
#include <ostream>

namespace Kwy {

class JsonWriter {
public:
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
        case ValueKind::DOUBLE: // JSON has neither infinity nor NaN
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
            WriteAll(value.Pairs(), '{', '}', [this](const Value::Members::Member& pair) {
                WriteText(pair.first);
                text += ':';
                Write(pair.second);
            });
            break;
        }
    }

private:
    template <typename Items, typename WriteItem>
    void WriteAll(const Items& items, char open, char close, WriteItem writeItem) {
        if (levels == MOST_JSON_LEVELS)
            throw ArgumentError(fmt::format("a value of more than {} levels", MOST_JSON_LEVELS));
        ++levels;
        text += open;
        const char* separator = "";
        for (const auto& item : items) {
            text += separator;
            separator = ",";
            writeItem(item);
        }
        --levels;
        text += close;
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

    std::size_t levels = 0;
};

std::string WriteJson(const Value& value) {
    JsonWriter writer;
    writer.Write(value);
    return std::move(writer.text);
}

void PrintTo(const Value& value, std::ostream* out) {
    *out << WriteJson(value);
}

} // namespace Kwy
