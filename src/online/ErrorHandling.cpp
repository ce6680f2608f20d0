#include "backend/client/Masking.h"
#include "backend/model/Errors.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "online/Neighbours.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <utility>

// The central place for what goes wrong between the game and its backend.
namespace Kwy {

using namespace Larkvane::Orbitune;

namespace {

constexpr int ERRORS_A_MAINTENANCE_CHECK = 6;

std::string WithVersion(const std::string& text) {
    return fmt::format("{} [version: {}] [asset: {}]", text, Globals::GAME_VERSION,
                       Globals::ASSET_VERSION);
}

// Notes an error in the log, the statistics and the player's own record, for those who help him
// later.
void Report(Analytics::Severity severity, const std::string& text, const std::string& serverLog) {
    Log::Error(text);
    Phone::Current().analytics->Error(severity, text);
    PlayerSide::SetStepDone("ErrorPopup");
    Neighbours::WriteServerLog(serverLog);
}

} // namespace

void OrbituneManager::HandleErrors(const ErrorPtr& exception, const ErrorCallback& errorCallback) {
    if (!exception) {
        constexpr const char* TEXT = "OrbituneManager::HandleErrors - exception is null!";
        Log::Error(TEXT);
        OnServerErrorException(std::nullopt);
        Phone::Current().analytics->Error(Analytics::Severity::ERROR, TEXT);
        errorCallback(nullptr);
        return;
    }
    if (!IsA<UndefinedObjectException>(exception) && !IsA<ServerIsBusyException>(exception) &&
        !IsA<NotQualifiedException>(exception))
        ShowWaitingPopup(false);
    // The feature itself tells the player about these two.
    if (!IsA<UndefinedObjectException>(exception) && !IsA<InvalidOperationException>(exception)) {
        Announce(exception);
        CheckMaintenanceAtTimes();
    }
    errorCallback(exception);
}

void OrbituneManager::Announce(const ErrorPtr& exception) {
    using Severity = Analytics::Severity;
    const std::string message = Masked(exception->Message());
    const auto withDetails = [&](const std::string& text) {
        return WithVersion(text) + " : " + Masked(exception->FullText()) + " - (no stack trace)";
    };
    if (IsA<IllegalAccessException>(exception)) {
        OnSessionExpiredException();
        Report(Severity::WARNING, WithVersion("Session expired!"),
               "IllegalAccessException - " + message);
    } else if (IsA<ServerUnreachableException>(exception)) {
        LoseConnection();
        Report(Severity::WARNING, WithVersion("Can't connect to server!"),
               "ServerUnreachableException");
    } else if (IsA<PreconditionFailedException>(exception)) {
        Log::Error("Request was already made!");
    } else if (IsA<EntityTooBigException>(exception) || IsA<BodyTooLargeException>(exception)) {
        OnServerErrorException("request too big");
        const bool isOwnRefusal = IsA<EntityTooBigException>(exception);
        const std::string text = withDetails(std::string("Server request too big error (from ") +
                                             (isOwnRefusal ? "SDK)" : "server)"));
        const std::string profile = PlayerSide::ProfileId();
        Report(Severity::ERROR, text, "Request Too Big");
        Phone::Current().analytics->Error(Severity::ERROR,
                                          text + " - ERROR COPY WITH ADDITIONAL DATA - [id: " +
                                              (profile.empty() ? "NULL" : profile) + "]");
    } else if (IsA<URITooLargeException>(exception)) {
        OnServerErrorException("uri too long");
        Report(Severity::ERROR, withDetails("Server request uri too long error"), "Uri Too Long");
    } else {
        OnServerErrorException(std::nullopt);
        Report(Severity::ERROR, withDetails("Server error"),
               "GenericServerError - exception msg: " + message);
    }
}

void OrbituneManager::LoseConnection() {
    // Each scene has a popup of its own.
    static const PerRun<std::string> toldIn;
    const std::string& scene = App::Current().ActiveScene();
    if (noInternetConnection && *toldIn == scene)
        return;
    // A race does not tell the player. The menu does, at its next request.
    if (!OnInternetConnectionLost)
        return Log::Warning("OnInternetConnectionLost is null");
    noInternetConnection = true;
    *toldIn = scene;
    OnInternetConnectionLost();
}

void OrbituneManager::SetNoInternetDetected(bool isInternetUnvailable) {
    if (!isInternetUnvailable && std::exchange(noInternetConnection, false))
        OnInternetConnectionRestored();
}

// Errors may be the first sign of maintenance, but not each of them needs a check.
void OrbituneManager::CheckMaintenanceAtTimes() {
    const int before = errorCount;
    errorCount = (errorCount + 1) % ERRORS_A_MAINTENANCE_CHECK;
    if (before == 0 && !RaceIsRunning())
        Neighbours::CheckMaintenanceInMenu();
}

} // namespace Kwy
