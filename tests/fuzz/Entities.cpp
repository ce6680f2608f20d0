// Answers of the backend in which much is wrong at once. The first byte picks an example, the
// others say where to go in it and what to put there.
#include "backend/EntityExamples.h"
#include "fuzz/Spoiled.h"

#include <iterator>

using namespace Kwy;
using namespace Larkvane::Orbitune::EntityExamples;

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
