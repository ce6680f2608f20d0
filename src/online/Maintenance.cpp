#include "backend/client/Maintenance.h"

#include "backend/client/Masking.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "backend/model/Resources.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"

// Maintenance of the backend as a whole, and of this game. The latter also tells the oldest version
// that may still play.
namespace Kwy {

using namespace Larkvane::Orbitune;
using Services::Registry;

// An unreadable file never keeps a player out.
Task OrbituneManager::GetOrbituneMaintenanceInfo(Callback<void(bool)> callback) {
    const auto maintenance = Registry::ServerMaintenance.Shared();
    co_await maintenance->GetInfo();
    const ErrorPtr error = maintenance->Error();
    if (!error)
        callback(IsOrbituneInMaintenanceState());
    else {
        if (IsA<ArgumentError>(error))
            Log::Error(
                "ArgumentException - maintenance info has invalid content - contact Orbitune "
                "Team!");
        else if (IsA<ProtocolBrokenException>(error))
            Log::Error(
                "Protocol Broken Exception - server responded in a way that was not expected "
                "by SDK, you should report this to Orbitune Team!");
        else if (IsA<IllegalAccessException>(error))
            Log::Error("Illegal Access Exception - when using invalid identifier");
        else
            HandleErrors(error, {});
        callback(false);
    }
}

bool OrbituneManager::IsOrbituneInMaintenanceState() {
    const auto maintenance = Registry::ServerMaintenance.Shared();
    return maintenance && maintenance->Info() &&
           maintenance->Info()->IsMaintenanceInProgress(ServerTime::UtcNow());
}

namespace {

constexpr const char* ACKNOWLEDGED_END_KEY = "GAME_MAINTENANCE_INFO";

// Compares as many parts as both have, as numbers: 1.6.8 is older than 1.6.10 and as new as 1.6.
bool IsOlder(const std::string& version, const std::string& required) {
    const std::vector<std::string> own = Split(version, '.'), other = Split(required, '.');
    for (std::size_t i = 0; i < own.size() && i < other.size(); ++i)
        if (const int a = ParseInt(own[i]), b = ParseInt(other[i]); a != b)
            return a < b;
    return false;
}

} // namespace

void OrbituneManager::GetGameMaintenanceInfo(Callback<void(bool, bool, bool)> callback,
                                             bool rightAfterLaunch) {
    Start(AskForGameMaintenance(std::move(callback), rightAfterLaunch));
}

Task OrbituneManager::AskForGameMaintenance(Callback<void(bool, bool, bool)> callback,
                                            bool rightAfterLaunch) {
    const auto request = Registry::CustomResourceRequestFactory().PrepareGetResourceByLabelRequest(
        GAME_MAINTENANCE_SETTINGS_NAME, Globals::ASSET_VERSION);
    co_await request->Send();
    GameMaintenance found;
    if (request->IsSuccessful())
        try {
            found =
                ReadGameMaintenance(request->Result().Content.value_or(Value()), rightAfterLaunch);
        } catch (const Error& error) {
            Log::Error("Game maintenance setting error: " + error.FullText());
        }
    callback(found.isOngoing, found.needsUpdate, found.needsReload);
}

OrbituneManager::GameMaintenance OrbituneManager::ReadGameMaintenance(const Value& content,
                                                                      bool rightAfterLaunch) {
    const Value& data = content.At("data");
    const std::string end = data.At("maintenance_end").ToText();
    const std::string required = data.At("android").ToText();
    GameMaintenanceStartDate = Helpers::StringToDateTime(data.At("maintenance_start").ToText());
    GameMaintenanceEndDate = Helpers::StringToDateTime(end);
    GameMaintenance found;
    found.needsUpdate = IsOlder(Globals::GAME_VERSION, required);
    if (found.needsUpdate)
        return found;
    const DateTime now = ServerTime::UtcNow();
    found.isOngoing = GameMaintenanceStartDate < now && now < GameMaintenanceEndDate;
    if (found.isOngoing)
        return found;
    // Maintenance has ended since the last check, so the game's data may be out of date.
    Preferences& preferences = *Phone::Current().preferences;
    const bool isNew =
        GameMaintenanceEndDate < now && preferences.Text(ACKNOWLEDGED_END_KEY) != end;
    if (rightAfterLaunch || isNew) {
        preferences.SetText(ACKNOWLEDGED_END_KEY, end);
        preferences.Save();
    }
    found.needsReload = isNew && !rightAfterLaunch;
    return found;
}

} // namespace Kwy
