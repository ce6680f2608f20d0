#include "rewards/RewardsService.h"

#include "base/Ids.h"
#include "base/Log.h"
#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/GainReports.h"
#include "player/ItemSums.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"
#include "team/BikeNumber.h"
#include "team/BikePartRewards.h"
#include "team/CyclistData.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace Kwy {

namespace {

constexpr const char* MIXED_REWARD = "MixedReward"; // the source of all orders of this service
constexpr double SECONDS_BETWEEN_TRIES = 5;

// The callbacks that wait until all of a reward has arrived, by its name.
struct Waiting {
    Callback<> callback;
    ErrorCallback errorCallback;
};
const PerRun<std::map<std::string, Waiting>> waiting;

Waiting TakeWaiting(const std::string& name) {
    const auto found = waiting->extract(name);
    return found.empty() ? Waiting() : found.mapped();
}

const char* NameOf(BikePartType type) {
    constexpr const char* NAMES[] = {"PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER"};
    return NAMES[std::clamp(int(type), 0, BIKE_PARTS - 1)];
}

enum class PartFlow { SINK, SOURCE, PREMIUM_SOURCE };

void SendBikePartAnalytics(PartFlow flow, BikePartType type, int quality,
                           const std::string& category, int amount) {
    constexpr const char* FLOWS[] = {"Sink", "Source", "PremiumSource"};
    Phone::Current().analytics->Design(
        fmt::format("BikeParts:{}:{}_{:02}:{}", FLOWS[int(flow)], NameOf(type), quality, category),
        amount);
}

PartFlow Gained(bool isPremiumSource) {
    return isPremiumSource ? PartFlow::PREMIUM_SOURCE : PartFlow::SOURCE;
}

class RewardsService : public IRewardsService, public Tracked {
public:
    std::vector<BikePartItemReward> GrantRewards(MixedReward reward, int bikeParts,
                                                 int randomBoosters, Callback<> callback,
                                                 ErrorCallback errorCallback,
                                                 std::string name) override {
        std::vector<BikePartItemReward> drawn;
        if (bikeParts >= 1)
            drawn = BikeManager::RandomizeBikePartRewards({bikeParts, bikeParts});
        reward.bikeParts.insert(reward.bikeParts.end(), drawn.begin(), drawn.end());
        if (randomBoosters >= 1)
            reward.boosters = BoostersManager::GiveBoosters_AddToCollection(
                BoostersManager::SelectNeededBoosters(randomBoosters), std::move(reward.boosters));
        GrantSpecificRewards(std::move(reward), callback, errorCallback, std::move(name));
        return drawn;
    }

    void GrantSpecificRewards(MixedReward reward, Callback<> callback, ErrorCallback errorCallback,
                              std::string name) override;

    void SendSourceBikePartsAnalytics(const std::vector<BikePartItemReward>& parts,
                                      const std::string& category, bool isPremiumSource) override {
        for (const BikePartItemReward& part : parts)
            SendBikePartAnalytics(Gained(isPremiumSource), part.Item->Type, part.Item->Quality,
                                  category, part.Quantity);
    }
    void SendSinkBikePartsAnalytics(const std::vector<BikePartItemReward>& parts,
                                    const std::string& category, bool) override {
        for (const BikePartItemReward& part : parts)
            SendBikePartAnalytics(PartFlow::SINK, part.Item->Type, part.Item->Quality, category,
                                  part.Quantity);
    }
    void SendSimpleSourceBikePartAnalytics(BikePartType type, int level,
                                           const std::string& category, bool isPremiumSource,
                                           int amount) override {
        SendBikePartAnalytics(Gained(isPremiumSource), type, level, category, amount);
    }
    void SendSimpleSinkBikePartAnalytics(BikePartType type, int level, const std::string& category,
                                         bool, int amount) override {
        SendBikePartAnalytics(PartFlow::SINK, type, level, category, amount);
    }
    void SendSimpleSourceBikePartAnalytics(const std::string& partName, const std::string& category,
                                           bool isPremiumSource, int amount) override {
        if (const auto part = ItemDatabase::Instance().FindBikePartItemFromLabel(partName))
            SendBikePartAnalytics(Gained(isPremiumSource), part->Type, part->Quality, category,
                                  amount);
    }
    void SendSimpleSinkBikePartAnalytics(const std::string& partName, const std::string& category,
                                         bool, int amount) override {
        if (const auto part = ItemDatabase::Instance().FindBikePartItemFromLabel(partName))
            SendBikePartAnalytics(PartFlow::SINK, part->Type, part->Quality, category, amount);
    }
};

ItemsCollection ItemsOf(const MixedReward& reward) {
    ItemsCollection items;
    const auto add = [&items](const std::string& label, std::int64_t amount) {
        if (amount > 0)
            items[label] += std::uint32_t(amount);
    };
    add(Globals::SOFT_KEY, reward.softCurrency);
    add(Globals::HARD_KEY, reward.hardCurrency);
    add(Globals::SPIN_TOKEN, reward.premiumSpinTokens);
    items = BikeManager::ParseBikeRewardsToItemsCollection(reward.bikeParts, std::move(items));
    for (const auto& [label, amount] : reward.boosters)
        add(label, amount);
    return items;
}

void RewardsService::GrantSpecificRewards(MixedReward reward, Callback<> callback,
                                          ErrorCallback errorCallback, std::string name) {
    ItemsCollection items = ItemsOf(reward);
    const bool isNew = name.empty() || !PlayerState().Owed.Knows(name);
    if (isNew) {
        ReportGained(items, reward.analyticEventType);
        const bool isBought = reward.analyticEventType == "Promotion" || reward.isPremiumWheelSpin;
        SendSourceBikePartsAnalytics(reward.bikeParts,
                                     reward.bikePartsEventType.empty() ? reward.analyticEventType
                                                                       : reward.bikePartsEventType,
                                     isBought);
    }
    Value note = Value::Object();
    if (reward.packName.size() > 1) {
        if (const auto pack = ItemDatabase::Instance().FindShopPack(reward.packName)) {
            items[pack->Label()] += 1;
            note.Set("pack", reward.analyticEventType);
            if (reward.isPremiumWheelSpin)
                note.Set("premium", true);
        } else {
            Log::Error("RewardsService::GrantPack - there is no pack " + reward.packName);
        }
    }
    if (reward.showsBikeParts)
        note.Set("parts", true);
    if (reward.cyclistId > 0 && reward.cyclistTrainingLevel >= 0) {
        note.Set("cyclist", reward.cyclistId);
        note.Set("level", reward.cyclistTrainingLevel);
    }
    if (reward.bikeId > 0)
        note.Set("bike", reward.bikeId);
    if (reward.stamina > 0)
        note.Set("stamina", reward.stamina);

    if (name.empty())
        name = NewId();
    (*waiting)[name] = {callback, errorCallback};
    Player::Owe({name, std::move(items), {}, MIXED_REWARD, std::move(note)},
                Bind([name](Player::Payment payment) {
                    const bool isPaid = payment == Player::Payment::ARRIVED ||
                                        payment == Player::Payment::CAME_BEFORE;
                    if (!isPaid)
                        TakeWaiting(name).errorCallback(nullptr);
                    else if (!PlayerState().Owed.Find(name))
                        TakeWaiting(name).callback(); // everything has arrived long ago
                }));
}

// Tries again until it has worked: the reward stays owed, and the backend may not answer for a
// while.
Task GiveRider(int cyclistId, int trainingLevel) {
    const std::string player = PlayerSide::ProfileId();
    const auto isMissing = [&] {
        return PlayerSide::ProfileId() == player &&
               !PlayerInventory::Instance().GetOwnedCyclist(cyclistId);
    };
    if (!ItemDatabase::Instance().GetCyclistItemByID(cyclistId)) {
        Log::Error("RewardsService::GrantSpecificCyclist - there is no rider " +
                   std::to_string(cyclistId));
        co_return;
    }
    while (isMissing()) {
        Answer<> given;
        OrbituneManager::Instance().GiveCyclist(cyclistId, trainingLevel, -1, given, given);
        try {
            co_await given;
        } catch (const FailedAnswer&) {
        }
        if (isMissing())
            co_await RealSeconds(SECONDS_BETWEEN_TRIES);
    }
    // The game may have ended when he had the rider's card, but not his training.
    TrainingManager& trainings = TrainingManager::Instance();
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    const TrainingBenefitsPtr reached = trainings.GetCurrentBenefitsForCyclist(cyclistId);
    if (PlayerSide::ProfileId() == player && rider && reached &&
        reached->CardLevel < trainingLevel) {
        const auto& levels =
            trainings.TrainingStaticDataList.at(std::size_t(int(rider->LeagueLevel) - 1));
        Answer<> trained;
        trainings.SetHigherTrainingLevelAsDefaultForCyclist(
            cyclistId, trainingLevel, *levels.at(std::size_t(trainingLevel) - 1).Item, trained,
            trained);
        co_await trained;
    }
}

Task GiveBike(int rowId, int generatedId, int cyclistId) {
    const BikePtr row = FindBikeStaticData(rowId);
    if (!row)
        co_return;
    Answer<> saved;
    BikeManager::Instance().CreateNewBikeData(row->Rarity, row->Speciality, saved, saved, 1,
                                              cyclistId > 0 ? cyclistId : -1, true, generatedId);
    co_await saved;
}

} // namespace

// Stamina comes last, since it is added: in the same frame the order is removed, so it can't be
// added twice.
WHEN_PAID(MIXED_REWARD) {
    const int cyclistId = reward.note["cyclist"].IntOr(0);
    if (cyclistId > 0)
        co_await GiveRider(cyclistId, reward.note["level"].IntOr(1));
    if (const int bike = reward.note["bike"].IntOr(0); bike > 0)
        co_await GiveBike(bike, BikeNumberOf(reward.name), cyclistId);
    if (const int stamina = reward.note["stamina"].IntOr(0); stamina > 0)
        PlayerState().RefillTourTickets(stamina, false);
    TakeWaiting(reward.name).callback();
    // If it came before, another phone may have drawn other parts.
    if (reward.note.Has("parts") && payment == Player::Payment::ARRIVED)
        ShowNewParts(GetBikePartsFromItemCollection(reward.items));
    if (reward.note.Has("pack"))
        PacksController::OpenWaitingPacks(reward.note["pack"].Text(), reward.note.Has("premium"));
}

std::shared_ptr<IRewardsService> MakeRewardsService() {
    return std::make_shared<RewardsService>();
}

} // namespace Kwy
