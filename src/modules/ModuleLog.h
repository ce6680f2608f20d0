#pragma once

#include "base/Log.h"
#include "base/PerRun.h"
#include "modules/TypeKey.h"

#include <fmt/format.h>

#include <map>
#include <memory>
#include <string>

namespace Kwy::Modules {

// The least severity that a channel writes, and the severity of a line.
enum class Severity { NOT_SPECIFIED, MUTE, INFO, WARNINGS, ERRORS };

struct SeverityHelper {
    static bool ShouldBeDisplayed(Severity message, Severity channel);
};

// The log of a module. A format has places such as "{0}" for the arguments after it.
class ILog {
public:
    virtual ~ILog() = default;

    void Log(const std::string& message) { Write(Severity::INFO, message); }
    void LogWarning(const std::string& message) { Write(Severity::WARNINGS, message); }
    void LogError(const std::string& message) { Write(Severity::ERRORS, message); }
    template <typename... Arguments>
    void LogFormat(const std::string& format, const Arguments&... arguments) {
        Log(fmt::format(fmt::runtime(format), arguments...));
    }
    template <typename... Arguments>
    void LogWarningFormat(const std::string& format, const Arguments&... arguments) {
        LogWarning(fmt::format(fmt::runtime(format), arguments...));
    }
    template <typename... Arguments>
    void LogErrorFormat(const std::string& format, const Arguments&... arguments) {
        LogError(fmt::format(fmt::runtime(format), arguments...));
    }
    // Called for every condition. The log itself decides what to do if one does not hold.
    virtual void Assert(bool condition, const std::string& message = "") = 0;
    template <typename... Arguments>
    void AssertFormat(bool condition, const std::string& format, const Arguments&... arguments) {
        Assert(condition, fmt::format(fmt::runtime(format), arguments...));
    }

    virtual void Write(Severity severity, const std::string& message) = 0;
};

// The game's own log, where a module's milestones stand out in yellow. It ignores conditions.
class EngineConsoleLog : public ILog {
public:
    void Assert(bool, const std::string&) override {}
    void Write(Severity severity, const std::string& message) override;
};

// A channel of the log. It puts its name before each line, and leaves out lines below its severity.
// Without a log to write to, it does nothing.
class LogRegistryEntry : public ILog {
public:
    LogRegistryEntry(std::string channelPrefix, std::shared_ptr<ILog> log)
        : channelPrefix(std::move(channelPrefix)), log(std::move(log)) {}

    void SetSeverity(Severity newSeverity) { severity = newSeverity; }
    void Assert(bool condition, const std::string& message) override;
    void Write(Severity messageSeverity, const std::string& message) override;

private:
    const std::string channelPrefix; // "[Kwy.CampBuilder.CampMaster] "
    const std::shared_ptr<ILog> log;
    Severity severity = Severity::NOT_SPECIFIED;
};

class ILogRegistry {
public:
    virtual ~ILogRegistry() = default;
    virtual std::shared_ptr<ILog> Get(const std::string& channel) = 0; // creates an unknown channel
    virtual void SetDefault(std::shared_ptr<ILog> log) = 0; // for channels that are created later
    virtual void Set(const std::string& channel, std::shared_ptr<ILog> log) = 0;
    virtual void SetSeverity(const std::string& channel, Severity severity) = 0; // also in advance
};

class LogRegistry : public ILogRegistry {
public:
    std::shared_ptr<ILog> Get(const std::string& channel) override;
    void SetDefault(std::shared_ptr<ILog> log) override { defaultLog = std::move(log); }
    void Set(const std::string& channel, std::shared_ptr<ILog> log) override;
    void SetSeverity(const std::string& channel, Severity severity) override;

private:
    std::shared_ptr<ILog> defaultLog;
    std::map<std::string, std::shared_ptr<LogRegistryEntry>> loggers;
    std::map<std::string, Severity> severities;
};

// The channels of a module, one for each class that logs.
template <typename Module>
class Lr {
public:
    template <typename T>
    static std::shared_ptr<ILog> Get() {
        return Instance().Get(PrintedName(typeid(T)));
    }
    template <typename T>
    static void Set(std::shared_ptr<ILog> log) {
        Instance().Set(PrintedName(typeid(T)), std::move(log));
    }
    template <typename T>
    static void SetSeverity(Severity severity) {
        Instance().SetSeverity(PrintedName(typeid(T)), severity);
    }
    static void SetDefault(std::shared_ptr<ILog> log) { Instance().SetDefault(std::move(log)); }
    static LogRegistry& Instance() { return *registry; }

private:
    static inline const PerRun<LogRegistry> registry;
};

// Writes the game's own log into a channel of a module:
//
//     Log::SetPlace(EngineLogToLogRegistryAdapter(Lr<CampModule>::Get<CampMaster>()));
//
// That channel must not write to the game's log again.
class EngineLogToLogRegistryAdapter {
public:
    explicit EngineLogToLogRegistryAdapter(std::shared_ptr<ILog> log) : log(std::move(log)) {}
    void operator()(LogLevel level, const std::string& text) const;

private:
    std::shared_ptr<ILog> log;
};

} // namespace Kwy::Modules
