#include "camp/CampDataHandler.h"

#include "base/Find.h"
#include "base/Log.h"
#include "camp/CampWork.h"
#include "engine/App.h"
#include "player/OwedRewards.h"
#include "runtime/Answer.h"
#include "runtime/ServiceLocator.h"

#include <fmt/ranges.h>

#include <algorithm>

namespace Kwy::CampBuilder {

std::shared_ptr<CampDataHandler> TheCamp() {
    return std::static_pointer_cast<CampDataHandler>(ServiceLocator::Instance().Camp);
}

static UpgradableEntityConfigPtr Labelled(const std::vector<UpgradableEntityConfigPtr>& list,
                                          const std::string& label) {
    return FindBy(list, &UpgradableEntityConfig::IdLabel, label);
}

static CampDataHandler::HandlerPtr OfType(const CampDataHandler::Handlers& list,
                                          const std::string& type) {
    return FindBy(list, &UpgradableEntityHandler::GetType, type);
}

// --- Loading

void CampDataHandler::InitializeCampData() {
    buildingLevels = ReadConfigs(Bridge().GetDatabaseItemsWithPrefix(CAMP_BUILDINGS_ITEMS_PREFIX));
    technologyLevels =
        ReadConfigs(Bridge().GetDatabaseItemsWithPrefix(CAMP_TECHNOLOGIES_ITEMS_PREFIX));
    workers.clear();
    for (const InventoryItemPtr& item :
         Bridge().GetDatabaseItemsWithPrefix(CAMP_WORKERS_ITEMS_PREFIX))
        workers.push_back(std::make_shared<WorkerConfig>(WorkerConfig{item}));
    buildings = MakeHandlers(buildingLevels);
    technologies = MakeHandlers(technologyLevels);
    UpdateCampState({});
    ReloadCamp({});
}

// One handler for each type, in the order of the catalogue.
CampDataHandler::Handlers CampDataHandler::MakeHandlers(const Configs& configs) {
    std::vector<Configs> lines;
    for (const UpgradableEntityConfigPtr& config : configs) {
        auto* line =
            FindWhere(lines, [&](const Configs& one) { return one.front()->Type == config->Type; });
        if (!line)
            lines.push_back({config});
        else
            line->push_back(config);
    }
    Handlers handlers;
    for (Configs& line : lines)
        handlers.push_back(std::make_shared<UpgradableEntityHandler>(*this, std::move(line)));
    return handlers;
}

void CampDataHandler::UpdateCampState(const std::vector<ItemUpgrade>& running) {
    for (const Handlers& all : {buildings, technologies})
        for (const HandlerPtr& handler : all) {
            int owned = 0;
            std::optional<ItemUpgrade> work;
            for (const UpgradableEntityConfigPtr& level : handler->levels) {
                if (Bridge().GetAmountOfPlayerItemsByLabel(level->IdLabel) > 0)
                    owned = std::max(owned, level->Level);
                for (const ItemUpgrade& upgrade : running)
                    if (upgrade.ItemLabel == level->IdLabel)
                        work = upgrade;
            }
            handler->Setup(owned, std::move(work));
        }
}

// Running upgrades are read first. If one ends in between, it is then found among the player's
// items instead of being lost.
Task CampDataHandler::ReadAll() {
    std::vector<ItemUpgrade> upgrades;
    int before;
    do { // once more if an order has ended meanwhile
        before = ordersEnded;
        Answer<std::vector<ItemUpgrade>> running;
        Gr::Get<IUpgradeService>()->GetOngoingUpgrades(running, running);
        upgrades = co_await running;
        Answer<> inventory;
        Bridge().GetPlayerInventory(inventory, inventory);
        co_await inventory;
    } while (ordersEnded != before);
    UpdateCampState(upgrades);
    isInDoubt = false;
    tryAgain.HasWorked();
    SettleWork();
    AddMissingHouses();
    Bridge().RescheduleNotifications();
}

Task CampDataHandler::BeSure() {
    if (isInDoubt)
        co_await ReadAll();
}

Task CampDataHandler::LookAgain() {
    try {
        co_await ReadAll();
    } catch (const FailedAnswer& failure) {
        isInDoubt = true; // the next order reads everything again
        tryAgain.Later(Bind([this] { ReloadCamp({}); }));
        Log::Warning("CampDataHandler::LookAgain - the camp stays as it was: " +
                     (failure.error ? failure.error->FullText() : ""));
    }
}

void CampDataHandler::ReloadCamp(Callback<> callback) {
    App::Current().Runner().Start(Reload(shared_from_this(), std::move(callback)));
}

Task CampDataHandler::Reload(std::shared_ptr<CampDataHandler>, Callback<> callback) {
    co_await LookAgain();
    StateChanged.Raise();
    callback();
}

void CampDataHandler::SettleWork() {
    const auto handlerOf = [this](const UpgradableEntityConfig& config) {
        return OfType(config.IsTechnology() ? technologies : buildings, config.Type);
    };
    CampWork::Settle([this](const std::string& label) { return GetConfigFromLabel(label); },
                     [&](const UpgradableEntityConfig& config) {
                         return handlerOf(config)->GetLevel() >= config.Level;
                     },
                     [&](const UpgradableEntityConfig& config) {
                         return handlerOf(config)->IsCurrentlyUpgrading();
                     });
    OweMissingBenefits();
}

// The note of an ended upgrade may be lost, or only on another phone. Since the benefits of a
// technology last for ever, the missing ones are owed again.
void CampDataHandler::OweMissingBenefits() {
    Configs reached;
    ItemsCollection due;
    for (const HandlerPtr& technology : technologies)
        for (const UpgradableEntityConfigPtr& level : technology->levels)
            if (level->Level <= technology->GetLevel()) {
                reached.push_back(level);
                for (const auto& [item, amount] : level->AllRewards())
                    due[item] += amount;
            }
    for (const UpgradableEntityConfigPtr& level : reached)
        if (std::ranges::any_of(level->AllRewards(), [&](const auto& reward) {
                const std::string& item = reward.first;
                return item.starts_with("benefit_s_") &&
                       Bridge().GetAmountOfPlayerItemsByLabel(item) < int(due[item]);
            }))
            CampWork::OweRewards(*level);
}

// Players of versions without the camp get its buildings, at the levels that their teams already
// need.
void CampDataHandler::AddMissingHouses() {
    std::vector<std::string> types;
    ItemsCollection houses;
    int highest = 1;
    const auto add = [&](const HandlerPtr& house, int wished) {
        const auto& levels = house->levels;
        const int level = std::clamp(wished, levels.front()->Level, levels.back()->Level);
        for (const UpgradableEntityConfigPtr& one : levels)
            if (one->Level == level)
                houses[one->IdLabel] = 1;
        types.push_back(house->GetType());
        return level;
    };
    HandlerPtr academy;
    for (const HandlerPtr& house : buildings)
        if (house->GetLevel() < 1 && house->GetType() == CAMP_ACADEMY_TYPE)
            academy = house;
        else if (house->GetLevel() < 1)
            highest = std::max(highest, add(house, Bridge().GetLevelInUse(house->GetType())));
    if (academy)
        add(academy, highest - 1);
    if (types.empty())
        return;
    if (askedForHouses)
        return Log::Warning("CampDataHandler - some houses are still missing");
    askedForHouses = true;
    // Production begins on the day on which the player gets the building.
    for (const std::string& type : types)
        if (const auto* made = GetBuilding(type)->GetConfig()->item->GetProducerConfig())
            Bridge().SetProductionCollectionTime(
                type, Bridge().GetCurrentTime() + TimeSpan::FromSeconds(made->IntervalSeconds));
    Player::Owe({fmt::format("CampHouses_{}", fmt::join(types, "_")), houses},
                Bind([this](Player::Payment) { ReloadCamp({}); }));
}

// --- Queries

CampDataHandler::Handlers CampDataHandler::GetTechnologies(bool playersOnly) const {
    Handlers all = technologies;
    if (playersOnly)
        std::erase_if(all, [](const HandlerPtr& one) { return one->GetLevel() < 1; });
    return all;
}

UpgradableEntityConfigPtr CampDataHandler::Neighbour(const UpgradableEntityConfig& config,
                                                     int offset) const {
    return FindWhere(config.IsTechnology() ? technologyLevels : buildingLevels,
                     [&](const auto& one) {
                         return one->Type == config.Type && one->Level == config.Level + offset;
                     });
}

CampDataHandler::HandlerPtr CampDataHandler::GetBuilding(const std::string& type) const {
    return OfType(buildings, type);
}
CampDataHandler::HandlerPtr CampDataHandler::GetTechnology(const std::string& type) const {
    return OfType(technologies, type);
}
CampDataHandler::HandlerPtr CampDataHandler::GetOngoingBuildingUpgrade() const {
    return FindWhere(buildings, [](const auto& house) { return house->IsCurrentlyUpgrading(); });
}

UpgradableEntityConfigPtr CampDataHandler::GetBuildingConfig(const std::string& label) const {
    return Labelled(buildingLevels, label);
}
UpgradableEntityConfigPtr CampDataHandler::GetConfigFromLabel(const std::string& label) const {
    const UpgradableEntityConfigPtr building = GetBuildingConfig(label);
    return building ? building : Labelled(technologyLevels, label);
}
bool CampDataHandler::IsBuilding(const std::string& label) const {
    return GetBuildingConfig(label) != nullptr;
}
bool CampDataHandler::IsTech(const std::string& label) const {
    return Labelled(technologyLevels, label) != nullptr;
}
InventoryItemPtr CampDataHandler::GetBuildingAsRequirement(const std::string& label) const {
    return Bridge().GetDatabaseItemByName(label);
}

bool CampDataHandler::HasBuildingLevelOrHigher(const std::string& label) const {
    const UpgradableEntityConfigPtr config = GetBuildingConfig(label);
    return config && PlayerOwnEntityAtLevelOrHigher(config->Type, config->Level);
}
bool CampDataHandler::HasTechnologyLevelOrHigher(const std::string& label) const {
    const UpgradableEntityConfigPtr config = Labelled(technologyLevels, label);
    return config && PlayerOwnEntityAtLevelOrHigher(config->Type, config->Level);
}

// A technology does not count while it is being upgraded: those that need it wait.
bool CampDataHandler::PlayerOwnEntityAtLevelOrHigher(const std::string& type, int level) const {
    const HandlerPtr building = GetBuilding(type), technology = GetTechnology(type);
    return (building && building->GetLevel() >= level) ||
           (technology && !technology->IsCurrentlyUpgrading() && technology->GetLevel() >= level);
}

int CampDataHandler::GetAmountOfTechnologiesToClaim() const {
    return int(std::ranges::count_if(
        technologies, [](const HandlerPtr& one) { return one->IsWaitingForClaim(); }));
}

std::string CampDataHandler::GetNameLocId(const std::string& label) const {
    const UpgradableEntityConfigPtr config = GetConfigFromLabel(label);
    return config ? config->NameLocId : "";
}
int CampDataHandler::GetLevel(const std::string& label) const {
    const UpgradableEntityConfigPtr config = GetConfigFromLabel(label);
    return config ? config->Level : 0;
}

void CampDataHandler::LoadImage(Ref<Image> image, const std::string& label, bool setNativeSize) {
    UpgradableEntityConfigPtr config = GetBuildingConfig(label);
    if (!config)
        config = FindWhere(buildingLevels, [&](const auto& one) { return one->Type == label; });
    if (!config)
        config = Labelled(technologyLevels, label);
    if (config)
        Bridge().LoadSprite(image, config->Visual, setNativeSize);
}

std::string CampDataHandler::UnlocksTechTierId(const std::string& label) const {
    if (label.find(CAMP_ACADEMY_TYPE) == std::string::npos)
        return "";
    const UpgradableEntityConfigPtr first = FindWhere(
        technologyLevels, [&label](const auto& one) { return one->Requirements.Has(label); });
    return first ? first->TierId : "";
}

// --- Builders

WorkerConfigPtr CampDataHandler::GetWorker(const std::string& label) const {
    return FindWhere(workers, [&label](const WorkerConfigPtr& worker) {
        return worker->InventoryItem->GetIdLabel() == label;
    });
}

WorkerConfigPtr CampDataHandler::FindWorker(const Configs& configs) const {
    const UpgradableEntityConfigPtr named =
        FindWhere(configs, [](const auto& config) { return !config->GetUpgradedBy().empty(); });
    return named ? GetWorker(named->GetUpgradedBy()) : nullptr;
}

int CampDataHandler::AmountOfWorkersUsed(const Handlers& handlers) {
    return int(std::ranges::count_if(handlers, [](const HandlerPtr& one) {
        return one->IsCurrentlyUpgrading() && !one->GetNextConfig()->GetUpgradedBy().empty();
    }));
}

bool CampDataHandler::IsWorkerAvailable(const InventoryItemPtr& worker) const {
    return worker && Bridge().GetAmountOfPlayerItemsByLabel(worker->GetIdLabel()) >
                         std::ranges::count_if(buildings, [&worker](const auto& house) {
                             return house->IsCurrentlyUpgradedBy(*worker);
                         });
}

// --- Running upgrades

static CampDataHandler::Handlers UnderWay(CampDataHandler::Handlers all) {
    std::erase_if(all, [](const auto& one) { return !one->IsCurrentlyUpgrading(); });
    return all;
}
CampDataHandler::Handlers CampDataHandler::GetOngoingBuildingsUpgrades() const {
    return UnderWay(buildings);
}
CampDataHandler::Handlers CampDataHandler::GetOngoingTechUpgrades() const {
    return UnderWay(technologies);
}

float CampDataHandler::GetCustomInfluenceOfCurrentBuildingLevel(const std::string& type,
                                                                float otherwise) const {
    const HandlerPtr house = IsBuildingUnlocked(type) ? GetBuilding(type) : nullptr;
    return house && house->GetLevel() > 0 ? house->GetConfig()->CustomInfluenceParam : otherwise;
}

float CampDataHandler::GetCustomInfluenceOfMaxBuildingLevel(const std::string& type) const {
    const HandlerPtr house = GetBuilding(type);
    return house ? house->levels.back()->CustomInfluenceParam : 0;
}

std::string
CampDataHandler::GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(const std::string& type,
                                                                 float value) const {
    UpgradableEntityConfigPtr lowest;
    for (const UpgradableEntityConfigPtr& one : buildingLevels)
        if (one->Type == type && one->CustomInfluenceParam >= value &&
            (!lowest || one->CustomInfluenceParam < lowest->CustomInfluenceParam))
            lowest = one;
    return lowest ? lowest->IdLabel : "";
}

bool CampDataHandler::IsBuildingUnlocked(const std::string& type) const {
    return Bridge().IsBuildingUnlocked(type);
}
int CampDataHandler::PlayerOwnedBuildingLevel(const std::string& type) const {
    const HandlerPtr house = GetBuilding(type);
    return house ? house->GetLevel() : 0;
}
int CampDataHandler::GetBuildingRequiredXPLevel(const std::string& type) const {
    const UpgradableEntityConfigPtr first = FindWhere(buildingLevels, [&type](const auto& one) {
        return one->Type == type && one->RequiredXPLevel > 0;
    });
    return first ? first->RequiredXPLevel : 1;
}
void CampDataHandler::UnlockBuilding(const std::string& type, Callback<> callback,
                                     ErrorCallback errorCallback) {
    Bridge().UnlockBuilding(type, std::move(callback), std::move(errorCallback));
}

} // namespace Kwy::CampBuilder
