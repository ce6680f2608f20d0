#pragma once

#include <functional>
#include <string>

namespace Kwy {

enum class LogLevel { INFO, WARNING, ERROR };

// Info marks the milestones of a run, Warning says that the game goes on with a substitute, Error
// that the player loses something. A line names class and operation, then what happened and with
// which values: "PlayerInventory::GetInventory - asked for before it was loaded". Any thread.
class Log {
public:
    static void Info(const std::string& text) { Write(LogLevel::INFO, text); }
    static void Warning(const std::string& text) { Write(LogLevel::WARNING, text); }
    static void Error(const std::string& text) { Write(LogLevel::ERROR, text); }
    static void Write(LogLevel level, const std::string& text);

    using Place = std::function<void(LogLevel, const std::string&)>;
    // Where lines go from now on, in this process; gives the place before. None is the terminal.
    static Place SetPlace(Place place);
};

} // namespace Kwy
