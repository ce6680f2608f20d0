#pragma once

#include "backend/EntityExamples.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

namespace Kwy {

// Bytes that say where to go in an example and what to put there.
struct Directions {
    std::string_view bytes;

    std::size_t Next() {
        if (bytes.empty())
            return 0;
        const auto next = std::uint8_t(bytes[0]);
        bytes.remove_prefix(1);
        return next;
    }
    std::string Text() {
        const std::string text(bytes.substr(0, Next()));
        bytes.remove_prefix(std::min(text.size(), bytes.size()));
        return text;
    }
};

inline Value Spoiled(const Value& value, Directions& to) {
    const std::size_t step = to.Next();
    if (step >= value.Size()) {
        const std::size_t odd = step - value.Size();
        return odd < Larkvane::Orbitune::EntityExamples::OddValues().size()
                   ? Larkvane::Orbitune::EntityExamples::OddValues()[odd]
                   : Value(to.Text());
    }
    Value changed = value;
    if (value.IsList()) {
        changed.ChangeItem(step) = Spoiled(value[step], to);
    } else {
        const auto [key, member] = value.Pairs()[step];
        changed.Set(key, Spoiled(member, to));
    }
    return changed;
}

} // namespace Kwy
