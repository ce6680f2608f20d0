// Answers of the backend in which much is wrong at once. The first byte picks an example, the
// others say where to go in it and what to put there.
#include "backend/EntityExamples.h"

#include <iterator>

using namespace Kwy;
using namespace Larkvane::Orbitune::EntityExamples;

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

static Value Spoiled(const Value& value, Directions& to) {
    const std::size_t step = to.Next();
    if (step >= value.Size()) {
        const std::size_t odd = step - value.Size();
        return odd < OddValues().size() ? OddValues()[odd] : Value(to.Text());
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

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Directions to = {{reinterpret_cast<const char*>(data), size}};
    const auto& example = ALL[to.Next() % std::size(ALL)];
    Value answer = ParseJson(example.answer);
    while (!to.bytes.empty())
        answer = Spoiled(answer, to);
    const std::string fault = FaultOf(example, answer);
    ASSERT(fault.empty(), fault + "\nfrom " + WriteJson(answer));
    return 0;
}
