#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "modules/ModuleEntryPoint.h"

#include <string>

namespace Kwy::CampBuilder {

class CampMaster;
struct CampModule;

// Starts the camp in the menu, once the player's data has loaded. Lessons and other screens use it
// to open the camp's buildings.
class CampEntryPoint : public Modules::ModuleEntryPoint<CampModule> {
public:
    static Ref<CampEntryPoint> Instance(); // none outside the menu

    // Leads to a building in the street, to a technology in its tree, or to the offer of a builder.
    // `label` is that of a level or a builder, or the type of a building.
    void CampRequirementTapped(const std::string& label);
    void SendDailyAnalytics(); // once in each run
    bool IsThere() const { return initialized; }

    void Tutorial_OpenStadium() { Open("training_ground"); }
    void Tutorial_OpenHangar() { Open("hangar"); }
    void Tutorial_OpenStrategy() { Open("garage"); }
    void Tutorial_OpenClubHouse() { Open("club_lounge"); }
    void Tutorial_HideOpenedBuildings();
    void Tutorial_OpenStrategyUpgradePopup() { OpenUpgradePopup("garage"); }
    void Tutorial_OpenClubHouseUpgradePopup() { OpenUpgradePopup("club_lounge"); }
    void Tutorial_CloseUpgradePopup();
    // Upgrading and speeding up do something only below level 2.
    void Tutorial_UpgradeStrategy();
    bool Tutorial_IsStrategyUpgrading() const;
    bool Tutorial_HasUpgradedStrategy() const;
    void Tutorial_SpeedUpUpgradeStrategy();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Open(const char* type);
    void OpenUpgradePopup(const char* type);

    Ref<CampMaster> campMasterAlreadyOnScene;
};

} // namespace Kwy::CampBuilder

namespace Kwy {
using CampBuilder::CampEntryPoint;
} // namespace Kwy
