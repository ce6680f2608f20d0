#include "modules/ModuleLog.h"

namespace Kwy::Modules {

bool SeverityHelper::ShouldBeDisplayed(Severity message, Severity channel) {
    switch (channel) {
    case Severity::NOT_SPECIFIED:
    case Severity::INFO:
        return true;
    case Severity::MUTE:
        return false;
    case Severity::WARNINGS:
        return message == Severity::WARNINGS || message == Severity::ERRORS;
    case Severity::ERRORS:
        return message == Severity::ERRORS;
    }
    Kwy::Log::Error("Unknown channel severity level: " + std::to_string(int(channel)));
    return true;
}

void EngineConsoleLog::Write(Severity severity, const std::string& message) {
    if (severity == Severity::ERRORS)
        Kwy::Log::Error(message);
    else if (severity == Severity::WARNINGS)
        Kwy::Log::Warning(message);
    else
        Kwy::Log::Info("<color=yellow>" + message + "</color>");
}

void LogRegistryEntry::Assert(bool condition, const std::string& message) {
    if (log && SeverityHelper::ShouldBeDisplayed(Severity::ERRORS, severity))
        log->Assert(condition, message.empty() ? "" : channelPrefix + message);
}

void LogRegistryEntry::Write(Severity messageSeverity, const std::string& message) {
    if (log && SeverityHelper::ShouldBeDisplayed(messageSeverity, severity))
        log->Write(messageSeverity, channelPrefix + message);
}

std::shared_ptr<ILog> LogRegistry::Get(const std::string& channel) {
    if (!loggers.contains(channel))
        Set(channel, defaultLog);
    return loggers.at(channel);
}

void LogRegistry::Set(const std::string& channel, std::shared_ptr<ILog> log) {
    const auto entry = std::make_shared<LogRegistryEntry>("[" + channel + "] ", std::move(log));
    loggers[channel] = entry;
    if (const auto known = severities.find(channel); known != severities.end())
        entry->SetSeverity(known->second);
}

void LogRegistry::SetSeverity(const std::string& channel, Severity severity) {
    severities[channel] = severity;
    if (const auto entry = loggers.find(channel); entry != loggers.end())
        entry->second->SetSeverity(severity);
}

void EngineLogToLogRegistryAdapter::operator()(LogLevel level, const std::string& text) const {
    log->Write(level == LogLevel::ERROR     ? Severity::ERRORS
               : level == LogLevel::WARNING ? Severity::WARNINGS
                                            : Severity::INFO,
               text);
}

} // namespace Kwy::Modules
