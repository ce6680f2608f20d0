#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {

class IHttpRequestHandler;

enum class LogSeverity { Debug, Info, Warning, Error };

// A log whose channels can be muted one by one.
class IMultiChannelLogger {
public:
    virtual ~IMultiChannelLogger() = default;
    virtual void Log(const std::string& channel, LogSeverity severity,
                     const std::string& message) = 0;
    virtual void Log(const std::string& channel, LogSeverity severity, const std::string& message,
                     const std::vector<std::string>& formatArgs) = 0;
    virtual void MuteChannel(const std::string& channel) = 0;
    virtual bool IsMuted(const std::string& channel, LogSeverity severity) const = 0;
};

namespace Logging {

class MultiChannelLogger : public IMultiChannelLogger {
public:
    void Log(const std::string& channel, LogSeverity severity, const std::string& message) override;
    void Log(const std::string& channel, LogSeverity severity, const std::string& message,
             const std::vector<std::string>& formatArgs) override;
    void MuteChannel(const std::string& channel) override { mutedChannels.insert(channel); }
    bool IsMuted(const std::string& channel, LogSeverity severity) const override;
    LogSeverity Severity() const { return LogSeverity::Debug; } // the lowest that is written

private:
    std::set<std::string> mutedChannels;
};

} // namespace Logging

// Writes exchanges into the log, without their secrets, and into a file if that was asked for.
class RequestLogger {
public:
    RequestLogger(std::shared_ptr<IMultiChannelLogger> logger, bool writeCommunicationToFile)
        : logger(std::move(logger)), writeCommunicationToFile(writeCommunicationToFile) {}
    void LogRequest(const IHttpRequestHandler& handler, bool withBody);
    void LogResponse(const IHttpRequestHandler& handler, bool withBody);

private:
    bool IsSilent() const;
    void Write(const std::string& pattern, const std::vector<std::string>& arguments);
    void WriteToFile(const std::string& line);

    std::shared_ptr<IMultiChannelLogger> logger;
    bool writeCommunicationToFile;
    bool fileHasFailed = false;
};

} // namespace Larkvane::Orbitune
