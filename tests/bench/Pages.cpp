#include "Figure.h"

#include "base/Clock.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "pages/Pages.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <cstdio>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

namespace Kwy {
namespace {

[[noreturn]] void Play(DeedGame& hub, const Page& page, const DeedRow& happening) {
    const std::string day = DateText(ServerTime::Now()).substr(0, 10);
    std::string wrong;
    try {
        wrong = SaysWrongly(hub, page, happening);
    } catch (const std::exception& error) {
        wrong = error.what();
    }
    if (!wrong.empty())
        fmt::print("{}, {} after {}: {}\n", page.name, happening.name, day, wrong);
    std::fflush(stdout);
    _exit(!wrong.empty());
}

// Tries each page with each happening, in a process of its own, from the same hub, on all cores.
class Plays {
public:
    void Start(DeedGame& hub, const DeedRow& happening) {
        if (std::string_view(happening.name).find(FigureArgument(1)) == std::string_view::npos)
            return;
        for (const Page& page : AllPages()) {
            if (page.name.find(FigureArgument(0)) == std::string::npos)
                continue;
            if (running == int(std::thread::hardware_concurrency()))
                End();
            std::fflush(stdout);
            if (fork() == 0)
                Play(hub, page, happening);
            ++running;
        }
    }
    int CountWrong() {
        while (running > 0)
            End();
        return wrong;
    }

private:
    void End() {
        int status = 0;
        wait(&status);
        wrong += status != 0;
        --running;
    }
    int running = 0, wrong = 0;
};

} // namespace

// `./bench pages` opens each page of the menu, goes back to the hub, lets something happen, and
// compares what the page says then with what it says after a restart. `./bench pages team levels`
// takes the pages and the happenings with these words.
LONG_FIGURE("pages that show what was", "") {
    // Always begins on the same day and hour, whatever this machine's clock says.
    Run run;
    const RunScope scope(run);
    DeviceClock::SetSource([] { return ParseDate(HeadlessGame::Options{}.date); });
    DeedGame hub;
    ComeFar(hub);
    Plays plays;
    for (const DeedRow& happening : AllHappenings())
        plays.Start(hub, happening);
    for (const DateTime day : DaysBeforeEvents()) {
        BeginOn(hub, day);
        plays.Start(hub, *FindBy(AllHappenings(), &DeedRow::name, std::string_view("midnight")));
    }
    const int wrong = plays.CountWrong();
    IsInRange("wrong", wrong, 0, 0);
    return wrong;
}

} // namespace Kwy
