#include "backend/client/Logging.h"

#include "backend/client/IHttpRequestHandler.h"
#include "backend/client/Masking.h"
#include "backend/model/Fields.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Texts.h"

#include <fstream>

namespace Larkvane::Orbitune {

using namespace ::Kwy;

namespace Logging {

bool MultiChannelLogger::IsMuted(const std::string& channel, LogSeverity severity) const {
    return severity < Severity() || mutedChannels.contains(channel);
}

void MultiChannelLogger::Log(const std::string& channel, LogSeverity severity,
                             const std::string& message) {
    if (IsMuted(channel, severity))
        return;
    const LogLevel level = severity == LogSeverity::Error     ? LogLevel::ERROR
                           : severity == LogSeverity::Warning ? LogLevel::WARNING
                                                              : LogLevel::INFO;
    ::Kwy::Log::Write(level, channel.empty() ? message : "[" + channel + "] " + message);
}

void MultiChannelLogger::Log(const std::string& channel, LogSeverity severity,
                             const std::string& message,
                             const std::vector<std::string>& formatArgs) {
    if (!IsMuted(channel, severity))
        Log(channel, severity, Format(message, formatArgs));
}

} // namespace Logging

namespace {

constexpr const char* CHANNEL = "http";
constexpr const char* COMMUNICATION_FILE = "communication.txt";

std::string Now() {
    return Utils::ToISODateTimeFormat(DeviceClock::UtcNow());
}

} // namespace

// Masking a body takes longer than sending it, so it is left out when nothing will be written.
bool RequestLogger::IsSilent() const {
    return !writeCommunicationToFile && logger->IsMuted(CHANNEL, LogSeverity::Debug);
}

void RequestLogger::Write(const std::string& pattern, const std::vector<std::string>& arguments) {
    logger->Log(CHANNEL, LogSeverity::Debug, pattern, arguments);
}

void RequestLogger::LogRequest(const IHttpRequestHandler& handler, bool withBody) {
    if (IsSilent())
        return;
    const MaskedExchange exchange(handler);
    const std::string method = handler.Method->Value();
    const std::string body = withBody ? exchange.requestBody : "";
    Write("{4} Sending HTTP request: {0} {1}\nHeaders:{2}\n{3}",
          {method, exchange.url, exchange.headers, body, Now()});
    WriteToFile(Now() + " REQUEST " + method + " " + exchange.url + " " + body + "\n");
}

void RequestLogger::LogResponse(const IHttpRequestHandler& handler, bool withBody) {
    if (IsSilent())
        return;
    const MaskedExchange exchange(handler);
    const std::string called = std::string(handler.Method->Value()) + " " + exchange.url;
    if (handler.ResponseStatusCode() == 0) {
        Write("{1} Response was not received due to connection error: {0}",
              {handler.ResponseConnectionErrorMessage(), Now()});
        WriteToFile(Now() + " NO_RESPONSE " + called + "\n");
        return;
    }
    const std::string body = withBody ? exchange.responseBody : "";
    Write("{2} Received HTTP response with status code {0}\n{1}",
          {std::to_string(handler.ResponseStatusCode()), body, Now()});
    WriteToFile(Now() + " RESPONSE " + called + " " + body + "\n");
}

void RequestLogger::WriteToFile(const std::string& line) {
    if (!writeCommunicationToFile)
        return;
    std::ofstream file(COMMUNICATION_FILE, std::ios::app);
    if (!(file << line) && !std::exchange(fileHasFailed, true))
        ::Kwy::Log::Warning(std::string("RequestLogger::WriteToFile - cannot write ") +
                            COMMUNICATION_FILE);
}

} // namespace Larkvane::Orbitune
