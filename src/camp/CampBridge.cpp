#include "base/Find.h"
#include "base/Numbers.h"
#include "camp/CampDataHandler.h"
#include "camp/CampWork.h"
#include "camp/PurchasePopup.h"
#include "camp/UpgradePopup.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "modules/ModuleEntryPoint.h"
#include "online/SpriteLoader.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "shop/market/MarketDataHandler.h"
#include "shop/purchases/ShopManager.h"
#include "sponsors/SponsorsData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/CyclistData.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "team/UpgradeSlots.h"

#include <algorithm>

namespace Kwy {

using namespace CampBuilder;
using Menu = KWYScreenManager;

namespace {

// Free slots are counted only while one of these could still be improved in them.
template <typename All, typename CanGetBetter>
int FreeSlots(UpgradeSlotType kind, const All& all, CanGetBetter canGetBetter) {
    return std::ranges::any_of(all, canGetBetter)
               ? UpgradeSlotsService::GetAmountOfUnlockedSlots(kind) -
                     UpgradeSlotsService::GetAmountOfOngoingUpgrades(kind)
               : 0;
}

// The level of a building that an action's level requires; 0 if it requires none.
int HouseLevelFor(const ActionLevelStaticData& row) {
    const std::string& label = row.RequirementBuildingOrTech;
    const std::size_t end = label.rfind("lvl");
    return end == std::string::npos ? 0 : TryParseInt(label.substr(end + 3)).value_or(0);
}

// Connects the camp with the rest of the game.
class CampBridge : public IGameBridge {
public:
    int GetPlayerXPLevel() const override { return PlayerState().Level(); }
    bool IsMandatoryTutorialOngoing() const override {
        return RunningLesson::IsMandatoryTutorialInProgress();
    }

    void GoToGameMainScreen() override { GoTo(Menu::MainScreen); }
    void GoToGameSponsorsScreen() override { GoTo(Menu::SponsorsScreen); }
    void GoToGameUpgradesScreen_Training() override { GoToTeam(TeamPage::TRAINING); }
    void GoToGameUpgradesScreen_Bikes() override { GoToTeam(TeamPage::BIKE); }
    void GoToGameUpgradesScreen_Actions() override { GoToTeam(TeamPage::ACTIONS); }
    void GoToGameUpgradesScreen_Technology() override { GoToTeam(TeamPage::TECH); }
    void GoToGameClubsScreen() override {
        if (const auto menu = Menu::Instance(); menu && menu->topUI)
            menu->topUI->ClubButtonTapped();
    }
    void GoToGameShop_RiderMarket() override { GoTo(Menu::RiderMarket); }
    void GoToGameShop_BikeMarket() override { GoTo(Menu::BikeMarket); }
    bool HasScreenBehind(const std::string& buildingType) const override {
        const auto menu = Menu::Instance();
        const char* screen = buildingType == CAMP_CLUB_HOUSE_TYPE    ? Menu::ClanScreen
                             : buildingType == CAMP_SCOUT_TYPE       ? Menu::RiderMarket
                             : buildingType == CAMP_BIKE_MARKET_TYPE ? Menu::BikeMarket
                             : buildingType == CAMP_MERCH_SHOP_TYPE  ? Menu::SponsorsScreen
                                                                     : Menu::TeamManagment;
        return menu && menu->HasScreen(screen);
    }
    void RefreshUpgradesScreen() override {
        if (const auto screen = TeamManagmentScreen::Made())
            screen->Refresh();
    }

    int GetAmountOfTechnologiesToClaim() const override {
        return TheCamp()->GetAmountOfTechnologiesToClaim();
    }
    int GetAmountOfTrainingsToClaim() const override {
        const auto& running = TrainingManager::Instance().GetCurrentTrainings();
        return int(std::ranges::count_if(
            running, [](const TrainingState& one) { return one.RemainingTimeInSeconds() < 1; }));
    }
    int GetAmountOfBikeUpgradesToClaim() const override {
        return BikeManager::Instance().HowManyPlayerRidersBikesUpgradesFinishedAwaitingClaim();
    }
    int GetAmountOfActionUpgradesToClaim() const override {
        return ActionsLevelingManager::Instance().HowManyUpgradesToClaim();
    }
    int GetAmountOfTrainingsSlotsNotUsed() const override {
        return FreeSlots(UpgradeSlotType::TRAINING, PlayerInventory::Instance().GetOwnedCyclists(),
                         [](const auto& card) {
                             const TrainingManager& trainings = TrainingManager::Instance();
                             const CyclistPtr rider = FindCyclistStaticData(card->CyclistId);
                             return rider && !trainings.IsCyclistInTraining(rider->CyclistId) &&
                                    trainings.NextTraining(rider->CyclistId, rider->LeagueLevel,
                                                           false);
                         });
    }
    int GetAmountOfBikeUpgradesSlotsNotUsed() const override {
        return FreeSlots(UpgradeSlotType::BIKE, BikeManager::Instance().BikesDataList(),
                         [](const BikeDataPtr& bike) {
                             return !bike->UpgradeData.IsCurrentlyBeingUpgraded &&
                                    !bike->AreAllUpgradesDone();
                         });
    }
    int GetAmountOfActionUpgradesSlotsNotUsed() const override {
        const ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
        return FreeSlots(UpgradeSlotType::ACTION, actions.ActionLevelingDataList,
                         [&actions](const ActionLevelingData& action) {
                             return !action.IsUpgrading() && !actions.DoesActionAtMaxLevel(action);
                         });
    }
    int GetAmountOfTechnologiesSlotsNotUsed() const override {
        return FreeSlots(
            UpgradeSlotType::TECH, TheCamp()->GetTechnologies(), [](const auto& technology) {
                return !technology->IsCurrentlyUpgrading() && technology->GetNextConfig();
            });
    }
    int GetAmountOfSponsorsToSign() const override {
        const auto& sponsors = ServiceLocator::Instance().Sponsors;
        return sponsors ? sponsors->GetAmountOfSponsorContractsThatCanBeSigned() : 0;
    }
    bool CheckIfNotEnoughUpgradeSlotsToShow() override {
        if (UpgradeSlotsService::HasFreeSlot(UpgradeSlotType::TECH))
            return false;
        ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::TECH);
        return true;
    }

    int GetActionMaximumLevelForStrategyBuildingAt(int buildingLevel) const override {
        for (const ActionLevelingStaticData& action :
             GameDataManager::Instance().ActionsLevelingDataList) {
            int highest = 0;
            for (const ActionLevelStaticData& row : action.LevelsList)
                if (HouseLevelFor(row) == buildingLevel)
                    highest = std::max(highest, row.Level);
            if (highest > 0)
                return highest;
        }
        return 0;
    }
    int GetSponsorsMaximumSlotsForMerchShopBuildingAt(int buildingLevel) const override {
        const auto& sponsors = ServiceLocator::Instance().Sponsors;
        const auto configs =
            sponsors ? sponsors->GetSponsorsConfigs() : std::vector<Sponsors::SponsorConfigPtr>();
        return int(std::ranges::count_if(configs, [&](const auto& sponsor) {
            const auto house = TheCamp()->GetBuildingConfig(sponsor->BuildingRequirement);
            return house && house->Level <= buildingLevel;
        }));
    }
    std::string GetRiderMarketBestRarity(int level) const override {
        return Markets().GetBestRarityToGet(MarketType::RIDER, level);
    }
    std::string GetBikeMarketBestRarity(int level) const override {
        return Markets().GetBestRarityToGet(MarketType::BIKE, level);
    }
    float GetRiderMarketBestRarityChance(int level) const override {
        return Markets().GetBestRarityProbability(MarketType::RIDER, level);
    }
    float GetBikeMarketBestRarityChance(int level) const override {
        return Markets().GetBestRarityProbability(MarketType::BIKE, level);
    }
    float GetRiderMarketLackingSpecialityChance(int level) const override {
        return Markets().GetSpecialityLackingMostProbability(MarketType::RIDER, level);
    }
    float GetBikeMarketLackingSpecialityChance(int level) const override {
        return Markets().GetSpecialityLackingMostProbability(MarketType::BIKE, level);
    }
    int GetLevelInUse(const std::string& buildingType) const override;
    int GetMaxProductionLevelIfAny(const std::string&, int, const std::string&) const override {
        return -1;
    }
    std::string GetMaxLevelChanceIfAny(const std::string&, int,
                                       const std::string& itemLabel) const override {
        return itemLabel == "BIKE_PARTS" ? Localized("ID_CHANCE_SMALL") : "";
    }

    void ShowErrorPopup() override {
        if (const auto menu = Menu::Instance(); menu && !menu->ErrorPopupVisible())
            menu->ShowServerErrorPopup();
    }
    void ShowNotEnoughFundsPopup(const std::string& missingLabel) override {
        Helpers::ShowNotEnoughFundsPopup(missingLabel);
    }
    void ShowWaitingForServer(bool show) override { Helpers::ShowWaitingPopup(show); }
    void RescheduleNotifications() override {
        NotificationScheduler::RescheduleLocalNotification();
    }

    bool IsBuildingUnlocked(const std::string& type) const override {
        return PlayerProfile::Instance().IsEntityUnlocked(type);
    }
    void UnlockBuilding(const std::string& type, Callback<> callback,
                        ErrorCallback errorCallback) override {
        PlayerProfile::Instance().SetEntityAsUnlocked(type, callback, errorCallback);
        Neighbours::RefreshTopBar(); // opening a building costs coins
    }
    DateTime GetProductionCollectionTime(const std::string& type,
                                         TimeSpan interval) const override {
        return PlayerProfile::Instance().GetProductionCollectionTime(type, interval);
    }
    void SetProductionCollectionTime(const std::string& type, DateTime time) override {
        PlayerProfile::Instance().SetProductionCollected(type, time, TimeSpan());
    }

    int GetAmountOfPlayerItemsByLabel(const std::string& label) const override {
        return PlayerInventory::Instance().GetAmountOfItems(label);
    }
    void GetPlayerInventory(Callback<> callback, ErrorCallback errorCallback) override {
        PlayerInventory& inventory = PlayerInventory::Instance();
        inventory.LoadPlayerInventory(inventory.Bind([callback] {
            Neighbours::RefreshTopBar();
            callback();
        }),
                                      errorCallback);
    }
    void RemoveLocally(const Price& price) override {
        PlayerInventory::Instance().RemoveItems_ImmediateOnlyLocal(
            ItemsCollection::FromDictionary(price.ToDictionary()));
        Neighbours::RefreshTopBar();
    }
    void PurchaseItemByIAP(const std::string& iapLabel, Callback<> callback,
                           ErrorCallback errorCallback) override {
        if (iapLabel.empty())
            return errorCallback(std::make_shared<Error>("IAP purchase definition error"));
        const auto* packages = ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::Feature);
        const auto package = FindWhere(*packages, [&iapLabel](const auto& one) {
            return one->Label.value_or("") == iapLabel;
        });
        if (!package)
            return errorCallback(std::make_shared<Error>("IAP package not found for: " + iapLabel));
        ShopManager::Instance().BuyIAPPackage(package, std::move(callback),
                                              std::move(errorCallback));
    }

    std::string GetLocalizedString(const std::string& id) const override {
        return id.empty() ? "" : Localized(id);
    }
    void LoadPicture(const Modules::BundledDataConfig& visual,
                     Callback<void(PicturePtr)> callback) override {
        SpriteLoader::LoadSprite(callback, visual.BundleName, visual.ResourceName);
    }

private:
    static const IMarketDataHandler& Markets() { return *ServiceLocator::Instance().MarketData; }
    static void GoTo(const char* screen) {
        if (const auto menu = Menu::Instance())
            menu->GoTo(screen);
    }
    static void GoToTeam(TeamPage page) {
        if (const auto menu = Menu::Instance())
            menu->ToTeam(int(page));
    }
};

// His best rider, bike part and action show which level of the training hall, the workshop and the
// strategy room he must have had.
int CampBridge::GetLevelInUse(const std::string& buildingType) const {
    float used = 0;
    if (buildingType == CAMP_VELODROME_TYPE)
        for (const auto& rider : PlayerInventory::Instance().GetOwnedCyclists())
            if (const CyclistPtr row = FindCyclistStaticData(rider->CyclistId);
                row && TrainingManager::Instance()
                               .GetCurrentBenefitsForCyclist(row->CyclistId)
                               ->CardLevel > 1)
                used = std::max(used, CyclistData(row).GetOverallValue_RiderOnly());
    if (buildingType == CAMP_HANGAR_TYPE)
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            for (const int level : bike->UpgradeData.Levels)
                used = std::max(used, float(level));
    int level = 1;
    if (buildingType == CAMP_STRATEGY_TYPE)
        for (const ActionLevelingData& action :
             ActionsLevelingManager::Instance().ActionLevelingDataList)
            if (const ActionLevelStaticData* row = action.GetCurrentLevelStaticDataAllowNull())
                level = std::max(level, HouseLevelFor(*row));
    if (used <= 0)
        return level;
    const auto camp = TheCamp();
    const std::string label =
        camp->GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(buildingType, used);
    return label.empty() ? int(INT32_MAX) : camp->GetLevel(label); // if none is enough, the highest
}

} // namespace

static const bool remindsOfBuilders = NotificationScheduler::Announce([] {
    const auto house = TheCamp() ? TheCamp()->GetOngoingBuildingUpgrade() : nullptr;
    return house ? Announcement{int(house->GetTimeLeft().TotalSeconds()),
                                Localized("ID_BUILDING_UPGRADE_LOCAL_NOTIFICATION",
                                          {Localized(house->GetConfig()->NameLocId)})}
                 : Announcement();
});

// Only once in each run. After another login the same bridge serves the new camp.
void CampBuilder::AddServices() {
    if (Gr::Instance().Exists(typeid(IGameBridge)))
        return;
    Gr::Add<IGameBridge>(std::make_shared<CampBridge>());
    AddBackendServices();
    const auto queue = Modules::AddMessaging<CampModule, IGameBridge>();
    queue->Subscribe<UpgradePopupRequestMessage>();
    queue->Subscribe<PurchasePopupRequestMessage>();
}

DYNAMIC_DATA(CAMP) {
    CampBuilder::AddServices();
    PlayerProfile::Instance().LoadRecord(CampWork::SAVE_TAG);
    const auto camp = std::make_shared<CampDataHandler>();
    ServiceLocator::Instance().AssignCampHandlerService(camp);
    camp->InitializeCampData();
}

float Neighbours::CampInfluence(std::string_view name, float otherwise) {
    const auto& camp = ServiceLocator::Instance().Camp;
    return camp ? camp->GetCustomInfluenceOfCurrentBuildingLevel(std::string(name), otherwise)
                : otherwise;
}

} // namespace Kwy
