#include "camp/CampEntryPoint.h"

#include "base/PerRun.h"
#include "camp/BuildingMaster.h"
#include "camp/CampMaster.h"
#include "camp/PurchasePopup.h"
#include "camp/TechnologyTree.h"
#include "camp/UpgradePopup.h"
#include "engine/App.h"
#include "engine/Wiring.h"
#include "menu/Neighbours.h"

namespace Kwy {

void Neighbours::GoToCamp(const std::string& label) {
    if (const Ref<CampEntryPoint> camp = CampEntryPoint::Instance())
        camp->CampRequirementTapped(label);
}

} // namespace Kwy

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(CampEntryPoint);

constexpr int LESSON_LEVEL = 2;

Ref<CampEntryPoint> CampEntryPoint::Instance() {
    return App::Current().Find<CampEntryPoint>();
}

void CampEntryPoint::Wire(Wiring& w) {
    WIRE(campMasterAlreadyOnScene);
}

void CampEntryPoint::OnUpdate() {
    ModuleEntryPoint::OnUpdate();
    if (initialized || !TheCamp())
        return;
    initialized = true;
    campMasterAlreadyOnScene->InitializeCamp();
    SendDailyAnalytics();
}

void CampEntryPoint::CampRequirementTapped(const std::string& label) {
    if (!initialized)
        return;
    if (TheCamp()->GetWorker(label))
        return BuyUpgradeWorker(label);
    const UpgradableEntityConfigPtr config = TheCamp()->GetConfigFromLabel(label);
    if (config && config->IsTechnology()) {
        Bridge().GoToGameUpgradesScreen_Technology();
        ShowTechnology(TheCamp()->GetTechnology(config->Type));
        return;
    }
    Bridge().GoToGameMainScreen();
    if (const Ref<BuildingMaster> house =
            campMasterAlreadyOnScene->Find(config ? config->Type : label))
        house->Upgrade();
}

void CampEntryPoint::SendDailyAnalytics() {
    static const PerRun<bool> isSent;
    if (std::exchange(*isSent, true))
        return;
    const auto send = [](const std::string& family, const ICampHandlerService::Handlers& all) {
        for (const auto& one : all) {
            const int level = one->GetLevel();
            if (level < 1)
                continue;
            const std::string text = "Level" + std::to_string(level);
            IGameBridge& bridge = Bridge();
            bridge.SendAnalytics(family + ":CurrentLevelSpecific:Generic:" + text);
            bridge.SendAnalytics(family + ":CurrentLevelSpecific:" + one->GetType() + ":" + text);
            bridge.SendAnalytics(family + ":CurrentLevelAsParam:Generic", level);
            bridge.SendAnalytics(family + ":CurrentLevelAsParam:" + one->GetType(), level);
        }
    };
    send("Buildings", TheCamp()->GetBuildings());
    send("Technologies", TheCamp()->GetTechnologies());
}

// --- For lessons

void CampEntryPoint::Open(const char* type) {
    if (const Ref<BuildingMaster> house = campMasterAlreadyOnScene->Find(type))
        house->Tutorial_ShowSelectedState();
}

void CampEntryPoint::Tutorial_HideOpenedBuildings() {
    campMasterAlreadyOnScene->HideInfo();
}

void CampEntryPoint::OpenUpgradePopup(const char* type) {
    if (const Ref<BuildingMaster> house = campMasterAlreadyOnScene->Find(type))
        house->Tutorial_Upgrade();
}

void CampEntryPoint::Tutorial_CloseUpgradePopup() {
    CloseUpgradePopup();
}

void CampEntryPoint::Tutorial_UpgradeStrategy() {
    const auto room = initialized ? TheCamp()->GetBuilding(CAMP_STRATEGY_TYPE) : nullptr;
    if (room && room->GetLevel() < LESSON_LEVEL)
        room->StartUpgrade();
}

bool CampEntryPoint::Tutorial_IsStrategyUpgrading() const {
    const auto room = initialized ? TheCamp()->GetBuilding(CAMP_STRATEGY_TYPE) : nullptr;
    return room && room->IsCurrentlyUpgrading();
}

bool CampEntryPoint::Tutorial_HasUpgradedStrategy() const {
    const auto room = initialized ? TheCamp()->GetBuilding(CAMP_STRATEGY_TYPE) : nullptr;
    return room && room->GetLevel() >= LESSON_LEVEL;
}

void CampEntryPoint::Tutorial_SpeedUpUpgradeStrategy() {
    const auto room = initialized ? TheCamp()->GetBuilding(CAMP_STRATEGY_TYPE) : nullptr;
    if (room && room->GetLevel() < LESSON_LEVEL)
        room->SpeedupUpgrade();
}

} // namespace Kwy::CampBuilder
