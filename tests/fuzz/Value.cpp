// For any text, our JSON reader and a widely used one must give the same result.
#include "base/Value.h"
#include "base/Errors.h"
#include "base/Texts.h"

#include <nlohmann/json.hpp>

using namespace Kwy;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    if (text.find('\0') != std::string::npos)
        return 0; // the other reader stops at a zero byte
    const auto other = nlohmann::ordered_json::parse(RepairUtf8(text), nullptr, false);
    Value value;
    try {
        value = ParseJson(text);
    } catch (const FormatError& error) {
        ASSERT(other.is_discarded() || error.Message().find("levels") != std::string::npos,
               "refused by us alone: " + error.Message());
        return 0;
    }
    ASSERT(!other.is_discarded(), "read by us alone");
    const std::string written = WriteJson(value);
    ASSERT(nlohmann::ordered_json::parse(written) == other, "read differently");
    ASSERT(WriteJson(ParseJson(written)) == written, "written differently");
    Value copy = value;
    if (value.IsObject() && !value.Empty()) {
        copy.Remove(value.Pairs()[value.Size() / 2].first);
        ASSERT(copy.Size() + 1 == value.Size() && WriteJson(value) == written, "not a copy");
    }
    for (const Value* at = &value; at;
         at = at->IsList() && !at->Empty() ? &at->Items().back() : nullptr) {
        at->IntOr(0);
        at->FloatOr(0);
        at->BoolOr(false);
    }
    return 0;
}
