#include "base/Log.h"

#include <fmt/format.h>

#include <cstdio>
#include <mutex>
#include <utility>

namespace Kwy {

namespace {

void WriteToTerminal(LogLevel level, const std::string& text) {
    const char* const names[] = {"Info", "Warning", "Error"};
    // This never throws: a full disk must not end the game.
    std::fputs(fmt::format("{}: {}\n", names[int(level)], text).c_str(), stderr);
}

// Held while a line is written, so that no two threads call a place at once, and none calls an old
// one. Recursive, since a place may log itself.
struct LogState {
    std::recursive_mutex mutex;
    Log::Place place;
};

LogState& TheLog() {
    static LogState* const state = new LogState; // never destroyed: the last destructors log, too
    return *state;
}

} // namespace

void Log::Write(LogLevel level, const std::string& text) {
    LogState& log = TheLog();
    const std::lock_guard lock(log.mutex);
    if (log.place)
        log.place(level, text);
    else
        WriteToTerminal(level, text);
}

Log::Place Log::SetPlace(Place place) {
    LogState& log = TheLog();
    const std::lock_guard lock(log.mutex);
    return std::exchange(log.place, std::move(place));
}

} // namespace Kwy
