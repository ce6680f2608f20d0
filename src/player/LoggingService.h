#pragma once

#include <string>

namespace Kwy {

enum class LoggingCategory { NONE, OTHER, SERVER, GAMEPLAY, IAP };
enum class LoggingPiority { NONE, INFO, WARNING, ERROR };

// A short history of what went wrong for this player, on his own profile, where those who help him
// can read it. Errors are sent at once, the rest with the next changes.
class ILoggingService {
public:
    virtual ~ILoggingService() = default;
    virtual void Log(LoggingCategory category, LoggingPiority priority, const std::string& message,
                     const std::string& exception = "") = 0;
};

class LoggingService : public ILoggingService {
public:
    void Log(LoggingCategory category, LoggingPiority priority, const std::string& message,
             const std::string& exception = "") override;
    static std::string GetTypeKey(LoggingCategory category);

private:
    void SaveInPlayerProfile(const std::string& type, LoggingPiority priority,
                             const std::string& message);
};

} // namespace Kwy
