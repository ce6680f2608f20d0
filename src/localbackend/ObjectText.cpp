#include "localbackend/ObjectText.h"

#include "base/Errors.h"

#include <fmt/format.h>

namespace Kwy::LocalBackend {

std::string WireDate(DateTime date) {
    const DateFields f = date.Fields();
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}+00:00", f.year, f.month, f.day,
                       f.hour, f.minute, f.second, date.ticks % TimeSpan::TICKS_PER_SECOND);
}

bool IsJson(const std::string& text) {
    try {
        ParseJson(text);
        return true;
    } catch (const FormatError&) {
        return false;
    }
}

ObjectText& ObjectText::AddJson(std::string_view key, std::string_view json) {
    text += text.size() > 1 ? "," : "";
    text += WriteJson(key);
    text += ':';
    text += json;
    return *this;
}

} // namespace Kwy::LocalBackend
