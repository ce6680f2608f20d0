#include "team/BikeManager.h"

#include "base/Find.h"
#include "base/Random.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeReports.h"
#include "team/SellingRules.h"
#include "team/Spending.h"
#include "team/TeamData.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr std::size_t BIKES_IN_ONE_UPDATE = 20;
constexpr int FIRST_NEW_BIKE_ID = 1'000'000, LAST_NEW_BIKE_ID = 2'000'000'000;
constexpr const char *PART = "BikePart", *PART_AT_ONCE = "BikePartAtOnce"; // the sources of orders

// A key among the stored bikes that is no bike.
constexpr const char* DEFAULT_BIKES_GIVEN = "DefaultBikesGiven";

// The keys of the parts' levels in a stored bike, by BikePartType.
constexpr const char* LEVEL_KEYS[BIKE_PARTS] = {"P", "W", "H", "F", "S"};

BikePtr FindBikeStaticData(int id) {
    const std::vector<BikePtr>& rows = GameDataManager::Instance().BikesStaticDataList;
    return FindBy(rows, &BikeStaticData::Id, id);
}

static std::string BikeKey(int generatedId) {
    return fmt::format("Bike_{}", generatedId);
}

static Value ToEntry(const BikeData& bike) {
    const BikeUpgradeData& parts = bike.UpgradeData;
    Value entry = Value::Object({{"GenId", bike.GeneratedBikeId},
                                 {"SId", bike.GetBikeId()},
                                 {"Pair", bike.PairedCyclistId}});
    for (std::size_t part = 0; part < BIKE_PARTS; ++part)
        entry.Set(LEVEL_KEYS[part], parts.Levels[part]);
    entry.Set("Date", DateText(parts.DateOfGrantingUpgrade));
    entry.Set("ToGrant", int(parts.PartToBeGranted));
    entry.Set("IsUpgrading", int(parts.IsCurrentlyBeingUpgraded));
    return entry;
}

// None for an entry that is no bike of the design table. It stays stored.
static BikeDataPtr FromEntry(const Value& entry) {
    const int generatedId = entry["GenId"].IntOr(-1), staticId = entry["SId"].IntOr(-1);
    if (generatedId <= 0 || staticId <= 0)
        return nullptr;
    const BikePtr row = FindBikeStaticData(staticId);
    if (!row) {
        Log::Error(fmt::format("BikeManager::LoadData - bike {} is of the unknown kind {}",
                               generatedId, staticId));
        return nullptr;
    }
    BikeUpgradeData parts;
    for (std::size_t part = 0; part < BIKE_PARTS; ++part)
        parts.Levels[part] = std::max(1, entry[LEVEL_KEYS[part]].IntOr(1));
    parts.DateOfGrantingUpgrade =
        TryParseDate(entry["Date"].TextOr("")).value_or(ServerTime::Now());
    const int toGrant = entry["ToGrant"].IntOr(0);
    parts.PartToBeGranted =
        toGrant >= 0 && toGrant < BIKE_PARTS ? BikePartType(toGrant) : BikePartType::PEDAL;
    parts.IsCurrentlyBeingUpgraded = entry["IsUpgrading"].IntOr(0) == 1;
    return std::make_shared<BikeData>(generatedId, row, entry["Pair"].IntOr(-1), parts);
}

static std::vector<int> IdsOf(const std::vector<BikeDataPtr>& bikes) {
    std::vector<int> ids;
    for (const BikeDataPtr& bike : bikes)
        if (bike)
            ids.push_back(bike->GeneratedBikeId);
    return ids;
}

// --- Loading

void BikeManager::Begin() {
    entries.Forget();
    ReadEntries();
    AskForBikes();
}

DYNAMIC_DATA(BIKES) {
    BikeManager::Instance().Begin();
}

// Tries again until it works: without their bikes all riders are weaker.
void BikeManager::AskForBikes() {
    LoadData(Bind([this] { tryAgain.HasWorked(); }),
             Bind([this](const ErrorPtr&) { tryAgain.Later(Bind([this] { AskForBikes(); })); }));
}

void BikeManager::LoadData(Callback<> callback, ErrorCallback errorCallback) {
    ReportBikesOncePerDay();
    Start(LoadAndTell(std::move(callback), std::move(errorCallback)));
}

Task BikeManager::LoadAndTell(Callback<> callback, ErrorCallback errorCallback) {
    try {
        co_await Reload();
    } catch (const FailedAnswer& failure) {
        Log::Error("BikeManager::LoadData - relation load exception: " +
                   (failure.error ? failure.error->FullText() : "none"));
        errorCallback(failure.error);
        co_return;
    }
    callback();
}

Task BikeManager::Reload() {
    const bool isFirst = !entries.IsLoaded();
    co_await entries.Load();
    ReadEntries();
    NotificationScheduler::RescheduleLocalNotification();
    const bool isAnyRidden = std::ranges::any_of(
        bikesData, [](const BikeDataPtr& bike) { return bike->PairedCyclistId > 0; });
    if (!isAnyRidden && entries.Find(DEFAULT_BIKES_GIVEN).IsNone())
        co_await GiveDefaultBikes();
    ResetTeamValues();
    if (isFirst)
        Arrived.Raise();
}

Task BikeManager::BeLoaded() {
    if (!entries.IsLoaded())
        co_await Reload();
}

void BikeManager::ReloadBikeData() {
    ReadEntries();
    ResetTeamValues();
}

void BikeManager::ReadEntries() {
    bikesData.clear();
    for (const auto& [key, entry] : entries.All())
        if (BikeDataPtr bike = FromEntry(entry))
            bikesData.push_back(std::move(bike));
}

// Every rider of a new player comes with a bike, once: taking them all off brings no others.
Task BikeManager::GiveDefaultBikes() {
    const GameDataManager& data = GameDataManager::Instance();
    std::vector<int> riders = PlayerInventory::Instance().BoughtCyclistsIds();
    std::ranges::sort(riders);
    for (std::size_t i = 0; i < riders.size(); ++i) {
        const std::string key = fmt::format("default_rider_{}_bike", i + 1);
        const std::string label = data.GetSimpleDataString(key, "I_Bike_101");
        const auto row = FindBy(data.BikesStaticDataList, &BikeStaticData::Label, label);
        if (!row) {
            Log::Error("Wrong default bike assigned to rider, dataKey: " + key +
                       ", bikeLabelToAssign: " + label);
            continue;
        }
        // A first bike has its rider's id as its own number, unless a spare bike has that already.
        AddBike({row, GetBikeData(riders[i]) ? NewGeneratedId() : riders[i]}, 1, riders[i]);
    }
    co_await Write(bikesData);
    co_await entries.Write(Value::Object({{DEFAULT_BIKES_GIVEN, "yes"}}));
}

Task BikeManager::Write(std::vector<BikeDataPtr> bikes) {
    Value update = Value::Object();
    for (const BikeDataPtr& bike : bikes) {
        if (bike)
            update.Set(BikeKey(bike->GeneratedBikeId), ToEntry(*bike));
        if (update.Size() == BIKES_IN_ONE_UPDATE) {
            co_await entries.Write(update);
            update = Value::Object();
        }
    }
    co_await entries.Write(update);
    // The list may have been read again meanwhile, from an answer that did not know of this yet.
    for (const BikeDataPtr& bike : bikes) {
        if (!bike || entries.Find(BikeKey(bike->GeneratedBikeId)).IsNone())
            continue;
        const auto listed =
            std::ranges::find(bikesData, bike->GeneratedBikeId, &BikeData::GeneratedBikeId);
        if (listed == bikesData.end())
            bikesData.push_back(bike);
        else
            *listed = bike;
    }
}

// --- Bikes come and go

BikeDataPtr BikeManager::GetBikeData(int generatedId) const {
    return FindBy(bikesData, &BikeData::GeneratedBikeId, generatedId);
}

BikeDataPtr BikeManager::GetCurrentBikeForCyclistAllowNull(int cyclistId) const {
    if (cyclistId < 1)
        return nullptr; // bikes without a rider have such an id
    return FindBy(bikesData, &BikeData::PairedCyclistId, cyclistId);
}

// A random number: if phones counted upwards, two of them could give the same number to different
// bikes.
int BikeManager::NewGeneratedId() {
    return Random().Between(FIRST_NEW_BIKE_ID, LAST_NEW_BIKE_ID);
}

BikeDataPtr BikeManager::AddBike(const NewBike& bike, int level, int cyclistId) {
    if (const BikeDataPtr same = GetBikeData(bike.generatedId))
        return same;
    BikeUpgradeData parts;
    parts.Levels.fill(level);
    parts.DateOfGrantingUpgrade = ServerTime::Now();
    bikesData.push_back(std::make_shared<BikeData>(bike.generatedId, bike.row, cyclistId, parts));
    return bikesData.back();
}

BikeDataPtr BikeManager::CreateNewBikeData(LeagueCategory rarity, CyclistType speciality,
                                           Callback<> callback, ErrorCallback errorCallback,
                                           int bikeLevelAtStart, int assignToCyclist, bool save,
                                           int generatedId) {
    const std::vector<BikePtr>& rows = GameDataManager::Instance().BikesStaticDataList;
    const auto row = FindWhere(rows, [&](const BikePtr& bike) {
        return bike->Rarity == rarity && bike->Speciality == speciality;
    });
    if (!row) {
        const std::string text =
            fmt::format("BikeManager::CreateNewBikeData - no bike of rarity {} and speciality {}",
                        int(rarity), int(speciality));
        Log::Error(text);
        errorCallback(std::make_shared<Error>(text));
        return nullptr;
    }
    BikeDataPtr bike = AddBike({row, generatedId}, bikeLevelAtStart, assignToCyclist);
    if (save)
        Start(Change({bike->GeneratedBikeId}, Store({bike}), std::move(callback),
                     std::move(errorCallback)));
    return bike;
}

std::vector<BikeDataPtr> BikeManager::CreateNewBikesData(const std::vector<NewBike>& newBikes,
                                                         Callback<> callback,
                                                         ErrorCallback errorCallback) {
    std::vector<BikeDataPtr> bikes;
    for (const NewBike& bike : newBikes)
        if (bike.row)
            bikes.push_back(AddBike(bike, 1, -1));
    Start(Change(IdsOf(bikes), Store(bikes), std::move(callback), std::move(errorCallback)));
    return bikes;
}

// The list may have been read again before new bikes are written. Then the new ones are missing in
// it, or come from the backend with changes that were made since.
Task BikeManager::Store(std::vector<BikeDataPtr> bikes) {
    co_await BeLoaded();
    std::erase_if(bikes, [this](const BikeDataPtr& bike) {
        return entries.Find(BikeKey(bike->GeneratedBikeId)).IsObject();
    });
    co_await Write(std::move(bikes));
}

Task BikeManager::Change(std::vector<int> generatedIds, Task change, Callback<> callback,
                         ErrorCallback errorCallback) {
    const auto isBusy = [this](int id) { return busyBikes.contains(id); };
    if (std::ranges::any_of(generatedIds, isBusy)) {
        callback();
        co_return;
    }
    busyBikes.insert(generatedIds.begin(), generatedIds.end());
    const std::optional<FailedAnswer> failed =
        co_await TeamFreshness::Instance().Make(std::move(change));
    for (const int id : generatedIds)
        busyBikes.erase(id);
    ResetTeamValues();
    NotificationScheduler::RescheduleLocalNotification();
    if (failed) {
        ReadEntries(); // drops the change that was not stored
        co_await TeamFreshness::Instance().LookAgain();
        errorCallback(failed->error);
    } else {
        callback();
    }
}

Task BikeManager::ChangeInTurn(std::vector<int> generatedIds, Task change, Callback<> callback,
                               ErrorCallback errorCallback) {
    co_await Until([this] { return busyBikes.empty(); });
    co_await Change(std::move(generatedIds), std::move(change), std::move(callback),
                    std::move(errorCallback));
}

void BikeManager::UpdateBikeData(const BikeDataPtr& bike, Callback<> callback,
                                 ErrorCallback errorCallback) {
    Start(Change({bike->GeneratedBikeId}, Write({bike}), std::move(callback),
                 std::move(errorCallback)));
}

void BikeManager::DeleteBikeData(const BikeDataPtr& bike, Callback<> callback,
                                 ErrorCallback errorCallback) {
    Start(ChangeInTurn({bike->GeneratedBikeId}, Delete(bike->GeneratedBikeId), std::move(callback),
                       std::move(errorCallback)));
}

Task BikeManager::Delete(int generatedId) {
    co_await entries.Remove({BikeKey(generatedId)});
    co_await Reload();
}

BikeCardState BikeManager::GetProperCardStateFor(const BikeDataPtr& bike,
                                                 const CyclistData* cyclist) const {
    if (!bike)
        return BikeCardState::NONE;
    const bool isInTeam = IsBikeInAnyTeam(*bike);
    if (cyclist && cyclist->StaticData && bike->PairedCyclistId == cyclist->CyclistId())
        return isInTeam ? BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_BLOCKED
                        : BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_POSSIBLE_TO_REMOVE;
    if (bike->PairedCyclistId < 1)
        return BikeCardState::NOT_ASSIGNED;
    // A rider who has a bike himself can give it in exchange.
    return !isInTeam || (cyclist && cyclist->BikeData())
               ? BikeCardState::ASSIGNED_AVAILABLE_TO_CHANGE
               : BikeCardState::ASSIGNED_BLOCKED;
}

void BikeManager::ChangeBike(int cyclistId, int generatedBikeId, Callback<> callback,
                             ErrorCallback errorCallback) {
    const BikeDataPtr current = GetCurrentBikeForCyclistAllowNull(cyclistId);
    const BikeDataPtr picked = GetBikeData(generatedBikeId);
    // Whether to take the bike off or to swap it is decided now. After a lost answer the bike may
    // be the rider's already, and must then stay his.
    Start(Change(IdsOf({current, picked}),
                 picked == current ? TakeOff(cyclistId) : Swap(cyclistId, generatedBikeId),
                 std::move(callback), std::move(errorCallback)));
}

void BikeManager::TakeBike(int cyclistId, Callback<> callback, ErrorCallback errorCallback) {
    Start(ChangeInTurn(IdsOf({GetCurrentBikeForCyclistAllowNull(cyclistId)}), TakeOff(cyclistId),
                       std::move(callback), std::move(errorCallback)));
}

Task BikeManager::TakeOff(int cyclistId) {
    if (const BikeDataPtr bike = GetCurrentBikeForCyclistAllowNull(cyclistId)) {
        bike->PairedCyclistId = -1;
        co_await Write({bike});
    }
}

Task BikeManager::Swap(int cyclistId, int generatedBikeId) {
    const BikeDataPtr picked = GetBikeData(generatedBikeId);
    const BikeDataPtr current = GetCurrentBikeForCyclistAllowNull(cyclistId);
    if (!picked || picked == current || Player::IsOwed(NameOfSale(*picked)))
        co_return; // the bike was sold, or is the rider's already
    if (current)
        current->PairedCyclistId = picked->PairedCyclistId;
    picked->PairedCyclistId = cyclistId;
    co_await Write({picked, current});
}

// --- Parts

void BikeManager::RaiseParts(int generatedBikeId, int level, Callback<> callback,
                             ErrorCallback errorCallback) {
    Start(ChangeInTurn({generatedBikeId}, Raise(generatedBikeId, level), std::move(callback),
                       std::move(errorCallback)));
}

Task BikeManager::Raise(int generatedId, int level) {
    const BikeDataPtr bike = GetBikeData(generatedId);
    if (!bike)
        co_return; // sold on another phone
    auto& levels = bike->UpgradeData.Levels;
    const auto before = levels;
    for (int part = 0; part < BIKE_PARTS; ++part)
        levels[std::size_t(part)] = std::max(
            levels[std::size_t(part)],
            std::min(level, GetMaxUpgradeForPart(BikePartType(part), bike->StaticData->Rarity)));
    if (levels != before)
        co_await Write({bike});
}

void BikeManager::UpgradeBike(const BikeDataPtr& bike, BikePartType part, Callback<> callback,
                              ErrorCallback errorCallback, bool forceForTutorial) {
    if (RunningLesson::IsMandatoryTutorialInProgress() && !forceForTutorial)
        callback();
    else
        Start(Change({bike->GeneratedBikeId}, Upgrade(bike->GeneratedBikeId, part),
                     std::move(callback), std::move(errorCallback)));
}

// Each level of a bike's part is paid once, and so is the early end of its upgrade.
static std::string NameOfOrder(const char* source, const BikeData& bike, BikePartType part) {
    return fmt::format("{}_{}_{}_{}", source, bike.GeneratedBikeId, int(part),
                       bike.GetCurrentUpgradeLevelOfPart(part) + 1);
}

static Player::OwedReward PartOrder(const char* source, const BikeData& bike, BikePartType part,
                                    ItemsCollection price) {
    return {NameOfOrder(source, bike, part),
            {},
            std::move(price),
            source,
            Value::Object({{"Bike", bike.GeneratedBikeId},
                           {"Part", int(part)},
                           {"Level", bike.GetCurrentUpgradeLevelOfPart(part) + 1}})};
}

WHEN_PAID(PART) {
    co_await BikeManager::Instance().MakePaidPart(reward.note, false);
}
WHEN_PAID(PART_AT_ONCE) {
    co_await BikeManager::Instance().MakePaidPart(reward.note, true);
}

bool BikeManager::IsPartOwed(const BikeData& bike) {
    const auto& owed = PlayerState().Owed.entries;
    return std::ranges::any_of(owed, [&bike](const Player::OwedReward& order) {
        return (order.source == PART || order.source == PART_AT_ONCE) &&
               order.note.At("Bike").ToInt() == bike.GeneratedBikeId;
    });
}

// Another phone may have upgraded this part further.
Task BikeManager::MakePaidPart(Value paid, bool isDone) {
    co_await BeLoaded();
    co_await TeamFreshness::Instance().BeSure();
    const BikeDataPtr bike = GetBikeData(paid.At("Bike").ToInt());
    const BikePartType part = BikePartType(paid.At("Part").ToInt());
    if (!bike || bike->GetCurrentUpgradeLevelOfPart(part) >= paid.At("Level").ToInt())
        co_return;
    const BikeUpgradeData& parts = bike->UpgradeData;
    if (!isDone && parts.IsCurrentlyBeingUpgraded) {
        if (parts.PartToBeGranted != part)
            throw FailedAnswer{}; // the bike's running upgrade has to end first
        co_return;
    }
    co_await SetPart(bike, part, isDone);
}

Task BikeManager::SetPart(BikeDataPtr bike, BikePartType part, bool isDone) {
    BikeUpgradeData& parts = bike->UpgradeData;
    const BikeUpgradeData before = parts;
    const int seconds = isDone ? 0 : GetNextUpgrade(bike, part)->TimeInSeconds;
    parts.PartToBeGranted = part;
    parts.DateOfGrantingUpgrade = ServerTime::Now() + TimeSpan::FromSeconds(seconds);
    parts.IsCurrentlyBeingUpgraded = !isDone;
    parts.Levels[std::size_t(part)] += isDone;
    try {
        co_await Write({bike});
    } catch (const FailedAnswer&) { // drops the change that was not stored
        parts = before;
        throw;
    }
    ResetTeamValues();
    NotificationScheduler::RescheduleLocalNotification();
    PlayerProfile::Instance().SetStepDone(isDone ? "BikeUpgradeFinish" : "BikeUpgradeStart");
}

Task BikeManager::Upgrade(int generatedId, BikePartType part) {
    const BikeDataPtr bike = GetBikeData(generatedId);
    if (!bike || bike->UpgradeData.IsCurrentlyBeingUpgraded || !IsUpgradePurchasable(bike, part) ||
        Player::IsOwed(NameOfSale(*bike)))
        co_return;
    const BikeUpgradeStaticData& next = *GetNextUpgrade(bike, part);
    const ItemsCollection price = GetUpgradePriceItemsCollection(next);
    const std::string partLabel = next.Price_BikePart;
    const int partAmount = next.Price_BikePartAmount;
    co_await Player::Settle(PartOrder(PART, *bike, part, price));
    ReportSpending(Globals::SOFT_KEY, price.ValueOr(Globals::SOFT_KEY, 0), "BikeUpgrade",
                   "BikeUpgrade", "BikeUpgrade");
    Phone::Current().analytics->Design("BikeParts:Quantity:" + partLabel,
                                       PlayerInventory::Instance().GetAmountOfItems(partLabel));
    ServiceLocator::Instance().Rewards->SendSimpleSinkBikePartAnalytics(partLabel, "BikeUpgrade",
                                                                        false, partAmount);
}

void BikeManager::SpeedUpBikeUpgrade(const BikeDataPtr& bike, Callback<> callback,
                                     ErrorCallback errorCallback, bool fromSpeedUp,
                                     bool forceForTutorial) {
    if (!bike || (RunningLesson::IsMandatoryTutorialInProgress() && !forceForTutorial))
        callback();
    else
        Start(Change(
            {bike->GeneratedBikeId},
            EndUpgrade(bike->GeneratedBikeId, fromSpeedUp, forceForTutorial, bike->SpeedUpPrice()),
            std::move(callback), std::move(errorCallback)));
}

Task BikeManager::EndUpgrade(int generatedId, bool fromSpeedUp, bool isFree, int shownPrice) {
    const BikeDataPtr bike = GetBikeData(generatedId);
    if (!bike || !bike->UpgradeData.IsCurrentlyBeingUpgraded)
        co_return;
    const BikePartType part = bike->UpgradeData.PartToBeGranted;
    const int price = isFree ? 0 : bike->SpeedUpPrice();
    if (price > shownPrice) // another phone has claimed that part and started the next one
        co_return;
    if (price > PlayerInventory::Instance().HardCurrencyAmount() &&
        !Player::IsOwed(NameOfOrder(PART_AT_ONCE, *bike, part)))
        throw FailedAnswer{std::make_shared<Error>("Not enough cash to end the upgrade")};
    if (price > 0) {
        co_await Player::Settle(
            PartOrder(PART_AT_ONCE, *bike, part, {{Globals::HARD_KEY, std::uint32_t(price)}}));
        ReportSpending(Globals::HARD_KEY, price, "BikeUpgrade", "SpeedUpBikeUpgrade",
                       "SpeedUpBikeUpgrade");
    } else {
        co_await SetPart(bike, part, true);
    }
    ReportBikeUpgrade(part, fromSpeedUp);
}

const BikeUpgradeStaticData* BikeManager::GetNextUpgrade(const BikeDataPtr& bike,
                                                         BikePartType part) const {
    return bike ? GetUpgradeDataOfSpecificLevel(part, bike->GetCurrentUpgradeLevelOfPart(part) + 1,
                                                bike->StaticData->Rarity)
                : nullptr;
}

std::shared_ptr<const BikePartItem>
BikeManager::GetBikePartItemForUpgrade(const BikeUpgradeStaticData* upgrade) {
    if (const auto* parts =
            upgrade ? ItemDatabase::Instance().GetBikePartList(upgrade->Type) : nullptr)
        for (const auto& part : *parts)
            if (part->Label() == upgrade->Price_BikePart)
                return part;
    return nullptr;
}

bool BikeManager::HaveEnoughPartsForUpgrade(const BikeUpgradeStaticData* upgrade) const {
    return upgrade && PlayerInventory::Instance().GetAmountOfItems(upgrade->Price_BikePart) >=
                          upgrade->Price_BikePartAmount;
}

bool BikeManager::IsUpgradePurchasable(const BikeDataPtr& bike, BikePartType part) const {
    const BikeUpgradeStaticData* next = GetNextUpgrade(bike, part);
    return next && (Player::IsOwed(NameOfOrder(PART, *bike, part)) ||
                    (PlayerInventory::Instance().SoftCurrencyAmount() >= next->Price_SoftCurrency &&
                     HaveEnoughPartsForUpgrade(next)));
}

std::optional<std::string>
BikeManager::CantAffordAnyNextUpgradeBecauseOfBikeParts(const BikeDataPtr& bike) const {
    const BikeUpgradeStaticData* lowest = nullptr;
    for (int part = 0; part < BIKE_PARTS; ++part) {
        const BikeUpgradeStaticData* next = GetNextUpgrade(bike, BikePartType(part));
        if (HaveEnoughPartsForUpgrade(next))
            return {};
        if (next && (!lowest || next->Level < lowest->Level))
            lowest = next;
    }
    return lowest ? std::optional(lowest->Price_BikePart) : std::nullopt;
}

std::vector<BikeDataPtr> BikeManager::GetOngoingUpgrades() const {
    std::vector<BikeDataPtr> ongoing;
    for (const BikeDataPtr& bike : bikesData)
        if (bike->UpgradeData.IsCurrentlyBeingUpgraded)
            ongoing.push_back(bike);
    return ongoing;
}

int BikeManager::HowManyPlayerRidersBikesUpgradesFinishedAwaitingClaim() const {
    const std::vector<BikeDataPtr> ongoing = GetOngoingUpgrades();
    return int(std::ranges::count_if(ongoing, [](const BikeDataPtr& bike) {
        return bike->UpgradeData.DateOfGrantingUpgrade < ServerTime::Now();
    }));
}

bool BikeManager::AnyUpgradeDone() const {
    return std::ranges::any_of(bikesData, [](const BikeDataPtr& bike) {
        const auto& levels = bike->UpgradeData.Levels;
        return *std::ranges::max_element(levels) > 1;
    });
}

int BikeManager::GetTotalAmountOfBikeParts() const {
    const PlayerInventory& inventory = PlayerInventory::Instance();
    int total = 0;
    for (int type = 0; type < BIKE_PARTS; ++type)
        for (const auto& part : *inventory.GetBikePartsList(BikePartType(type)))
            total += inventory.GetAmountOfItems(part->Label());
    return total;
}

std::string BikeManager::GetPartNameLocalized(BikePartType part) {
    const char* id = part == BikePartType::PEDAL       ? "ID_BIKE_PEDALS"
                     : part == BikePartType::HANDLEBAR ? "ID_BIKE_HANDLEBARS"
                     : part == BikePartType::FRAME     ? "ID_BIKE_FRAMES"
                     : part == BikePartType::SHIFTER   ? "ID_BIKE_SHIFTERS"
                                                       : "ID_BIKE_WHEELS";
    return LocalizationManager::Instance().GetLocalizedString(id);
}

// --- The lessons of the first start

BikeDataPtr BikeManager::LessonBike() {
    const BikeDataPtr bike = GetCurrentBikeForCyclistAllowNull(RunningLesson::RIDER);
    return bike ? bike
                : CreateNewBikeData(LeagueCategory::BRONZE, CyclistType::SPRINTER, {}, {}, 1,
                                    RunningLesson::RIDER);
}

void BikeManager::AddFakeUpgrade() {
    BikeUpgradeData& parts = LessonBike()->UpgradeData;
    parts.PartToBeGranted = BikePartType::PEDAL;
    parts.DateOfGrantingUpgrade =
        ServerTime::Now() + TimeSpan::FromSeconds(RunningLesson::WAIT_SECONDS);
    parts.IsCurrentlyBeingUpgraded = true;
}

void BikeManager::DoTutorialUpgrade() {
    AddFakeUpgrade();
    UpdateBikeData(LessonBike(), Bind([this] { SpeedUpAllExistingUpgrades(); }), {});
}

void BikeManager::SpeedUpAllExistingUpgrades() {
    for (const BikeDataPtr& bike : GetOngoingUpgrades())
        SpeedUpBikeUpgrade(bike, {}, {}, true, true);
}

} // namespace Kwy
