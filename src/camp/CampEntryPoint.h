#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "modules/ModuleEntryPoint.h"

#include <string>

namespace Kwy::CampBuilder {

class CampMaster;
struct CampModule;

// Where the menu starts the camp, and by which lessons and screens reach its houses. It waits until
// the player's data is there.
class CampEntryPoint : public Modules::ModuleEntryPoint<CampModule> {
public:
    static Ref<CampEntryPoint> Instance(); // none outside the menu

    // Takes the label of a level or the type of a house: the street shows it, or the tree does.
    void CampRequirementTapped(const std::string& label);
    void SendDailyAnalytics(); // once a run
    bool IsThere() const { return initialized; }

    void Tutorial_OpenStadium() { Open("training_ground"); }
    void Tutorial_OpenHangar() { Open("hangar"); }
    void Tutorial_OpenStrategy() { Open("garage"); }
    void Tutorial_OpenClubHouse() { Open("club_lounge"); }
    void Tutorial_HideOpenedBuildings();
    void Tutorial_OpenStrategyUpgradePopup() { OpenUpgradePopup("garage"); }
    void Tutorial_OpenClubHouseUpgradePopup() { OpenUpgradePopup("club_lounge"); }
    void Tutorial_CloseUpgradePopup();
    // Both only below level 2.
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
