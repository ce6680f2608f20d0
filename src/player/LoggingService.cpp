#include "player/LoggingService.h"

#include "base/PerRun.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "online/Neighbours.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

namespace {

constexpr const char* SEPARATOR = "}{";
constexpr std::size_t TRIMMED_LENGTH = 4000, LONGEST = 6000; // characters

// A push that fails is logged here as well. That entry must not start another push.
const PerRun<bool> isPushing{false};

} // namespace

void LoggingService::Log(LoggingCategory category, LoggingPiority priority,
                         const std::string& message, const std::string& exception) {
    SaveInPlayerProfile(GetTypeKey(category), priority,
                        Helpers::DateTimeToString(ServerTime::Now(), false) + " - " + message +
                            (exception.empty() ? "" : " - Exception: - " + exception));
}

std::string LoggingService::GetTypeKey(LoggingCategory category) {
    constexpr const char* NAMES[] = {"None", "Other", "Server", "Gameplay", "IAP"};
    return std::string("Z_Log_") +
           (category <= LoggingCategory::IAP ? NAMES[int(category)] : "NotDefined");
}

void LoggingService::SaveInPlayerProfile(const std::string& type, LoggingPiority priority,
                                         const std::string& message) {
    PlayerProfile& profile = PlayerProfile::Instance();
    if (!profile.IsLoaded())
        return;
    std::string value = '"' + message + '"';
    const std::string before = profile.GetProperty(type).TextOr("");
    for (std::size_t at = 0; at < before.size() && Length(value) <= TRIMMED_LENGTH;) {
        const std::size_t end = std::min(before.find(SEPARATOR, at), before.size());
        if (end > at)
            value += SEPARATOR + before.substr(at, end - at);
        at = end + 2;
    }
    if (Length(value) > LONGEST) {
        Phone::Current().analytics->Error(
            Analytics::Severity::INFO,
            "LoggingService::SaveInPlayerProfile - new value over 6000 for type: " + type +
                " - new message: " + message);
        return;
    }
    profile.SetProperty(type, value);
    if (priority != LoggingPiority::ERROR || *isPushing) {
        profile.UpdateProfile();
        return;
    }
    *isPushing = true;
    const auto done = App::Current().Runner().Bind([] { *isPushing = false; });
    profile.UpdateProfile(done, done);
}

void Neighbours::WriteServerLog(const std::string& text) {
    if (const auto log = ServiceLocator::Instance().Logging)
        log->Log(LoggingCategory::SERVER, LoggingPiority::ERROR, text);
}

} // namespace Kwy
