// Requests to the local backend, each line of the input one: "POST /clans {...}". Every request
// must get an answer that is not a server error. The tests write the first inputs:
//
//     KWY_RECORD=FOLDER kwy_tests --gtest_filter=Local*
//     fuzz_LocalBackend FOLDER
#include "localbackend/TestBackend.h"

#include "base/Errors.h"
#include "base/Texts.h"

using namespace Kwy;
using namespace Kwy::LocalBackend;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // One backend for all inputs would only become slow.
    constexpr int INPUTS_OF_ONE_BACKEND = 500;
    static std::unique_ptr<TestBackend> backend;
    static Player player;
    static int inputs = 0;
    if (inputs++ % INPUTS_OF_ONE_BACKEND == 0) {
        backend = std::make_unique<TestBackend>("", true);
        player = backend->NewPlayer();
    }
    const std::string input(reinterpret_cast<const char*>(data), size);
    std::string id = player.profile;
    for (std::string line : Split(input, '\n')) {
        line = ReplaceAll(ReplaceAll(ReplaceAll(line, "{a}", APPLICATION), "{p}", player.profile),
                          "{i}", id);
        const std::size_t first = std::min(line.find(' '), line.size());
        const std::size_t second = std::min(line.find(' ', first + 1), line.size());
        const Response answer =
            (**backend).Handle({line.substr(0, first),
                                line.substr(std::min(first + 1, line.size()), second - first - 1),
                                {{"Authorization", player.session}},
                                line.substr(std::min(second + 1, line.size()))});
        ASSERT(answer.status != 500, "The backend made a mistake");
        // Files may hold anything, and the time is plain text.
        if (answer.Header("Content-Type") != "application/json" || answer.body.empty() ||
            answer.body[0] == '2')
            continue;
        ParseJson(answer.body);
        id = IdIn(answer);
    }
    return 0;
}
