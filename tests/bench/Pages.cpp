#include "Figure.h"

#include "pages/Pages.h"

#include <fmt/format.h>

#include <cstdio>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

namespace Kwy {
namespace {

// Of one process that has ended: each plays one pair, from the same hub.
bool WasWrong() {
    int status = 0;
    wait(&status);
    return status != 0;
}

[[noreturn]] void Play(DeedGame& hub, const Page& page, const DeedRow& happening) {
    std::string wrong;
    try {
        wrong = SaysWrongly(hub, page, happening);
    } catch (const std::exception& error) {
        wrong = error.what();
    }
    if (!wrong.empty())
        fmt::print("{}, {}: {}\n", page.name, happening.name, wrong);
    std::fflush(stdout);
    _exit(!wrong.empty());
}

} // namespace

// `./bench pages` opens each page of the menu, goes back to the hub, has something happen, and
// holds what the page says then against what it says after a new start. `./bench pages team levels`
// takes the pages and the happenings with these words.
FIGURE("pages that show what was", "") {
    const int sideBySide = int(std::thread::hardware_concurrency());
    DeedGame hub;
    ComeFar(hub);
    int wrong = 0, running = 0;
    for (const Page& page : AllPages())
        for (const DeedRow& happening : AllHappenings()) {
            if (page.name.find(FigureArgument(0)) == std::string::npos ||
                std::string_view(happening.name).find(FigureArgument(1)) == std::string_view::npos)
                continue;
            if (running == sideBySide) {
                wrong += WasWrong();
                --running;
            }
            std::fflush(stdout);
            if (fork() == 0)
                Play(hub, page, happening);
            ++running;
        }
    for (; running > 0; --running)
        wrong += WasWrong();
    IsInRange("wrong", wrong, 0, 0);
    return wrong;
}

} // namespace Kwy
