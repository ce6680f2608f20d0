#pragma once

#include "base/Dates.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// The first step of a start: the player's consent, then whether the backend is available and
// accepts this version of the game. Only after that the rest of the scene loads.
class OrbituneControllerAttacher : public Component {
public:
    static constexpr const char* MAINTENANCE_WARNING_KEY = "GameMaintenanceDateWarning";

    void GDPRAnswered();
    void DownloadInfoAnswered();
    static bool IsMaintenanceShort(DateTime start, DateTime end); // minutes are shown, not hours
    static bool IsGameMaintenanceShort();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    Task CheckPlatform();
    void OnPlatformAnswer(bool isInMaintenance);
    void OnGameAnswer(bool gameMaintenanceOngoing, bool forceUpdateNeeded);
    void ShowMaintenance(DateTime end, bool isShort);
    void ShowUpdateRequired();
    void AnnounceMaintenance();
    void OfferPageAndQuit(const std::string& popup, const std::string& address,
                          const std::string& caption);

    Template orbituneSDK;
    Ref<Object> objectToEnable;
};

} // namespace Kwy
