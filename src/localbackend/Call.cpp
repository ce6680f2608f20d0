#include "localbackend/Call.h"

#include "base/Random.h"

#include <fmt/format.h>

namespace Kwy::LocalBackend {

const std::string& Call::Path(std::string_view name) const {
    for (const auto& [key, value] : path)
        if (key == name)
            return value;
    ASSERT(false, "Call::Path - the route has no {" + std::string(name) + "}");
}

const std::string& Call::Text(std::string_view key) const {
    const std::string& text = body.At(key).Text();
    if (text.empty())
        throw Refusal(MISSING_ARGUMENT, "\"" + std::string(key) + "\" is empty");
    return text;
}

std::string Call::NewId() const {
    const std::uint64_t high = random.Bits();
    return fmt::format("{:016x}{:016x}", high, random.Bits());
}

void Call::OnlyOwn(std::string_view filter) const {
    for (const std::string& wanted : query.Wanted(filter))
        if (wanted != profile)
            throw Refusal(NOT_YOURS, "Only the player may see this list");
}

} // namespace Kwy::LocalBackend
