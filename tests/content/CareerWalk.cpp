#include "content/CareerWalk.h"

#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/RewardTables.h"
#include "data/SkillRules.h"
#include "rewards/PlayerDailyTasks.h"
#include "shop/packs/PackRules.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

namespace Kwy {

namespace {

constexpr int RIDERS = 5, RARITIES = LEAGUE_CATEGORIES - 1;
constexpr double OPENING_COINS = 1960; // what the first lessons leave him
constexpr double FOR_THE_TEAM = 0.8;
constexpr double RACES_A_DAY = 3;
constexpr double VALUE_PER_SKILL = 1 / 0.65; // of riders
constexpr double PARTS_OF_EVENTS = 100;      // in a season
constexpr int PICK_OF_COINS = 1;             // among the extra rewards
constexpr double SADDLE = 65;                // a bike's skill is divided by its weight plus this

// A level of training or of a bike's part: all that it adds, and the cost of the step to it.
struct Level {
    double skill = 0, coins = 0;
    int quality = 1; // of the spare parts
    double spares = 0;
    double days = 0; // of training
};

// What riders and bikes of one rarity are worth and cost on average.
struct Rarity {
    double riderSkill = 0, riderPrice = 0, bikeSkill = 0, bikePrice = 0, bikeWeight = 0,
           computerSkill = 0;
    std::vector<Level> training, part; // from level 1 on
};

template <typename Records, typename Fits, typename Read>
double Mean(const Records& records, Fits fits, Read read) {
    double sum = 0, count = 0;
    for (const auto& record : records)
        if (fits(*record)) {
            sum += read(*record);
            ++count;
        }
    return sum / count;
}

std::vector<Level> ReadTraining(LeagueCategory league) {
    std::vector<Level> levels;
    const ItemDatabase& items = ItemDatabase::Instance();
    const auto label = [&] {
        return fmt::format("C_TrainConfig_{}_{}", levels.size() + 1, int(league));
    };
    while (items.IsItemExists(label())) {
        const auto item = items.GetItem(label())->orbituneItem;
        const auto& price = item->Content->UpgradePrices->front().Price;
        levels.push_back({item->Properties->At("train_effect1").ToDouble(),
                          double(price->ValueOr("C_SOFT", 0)), 1, 0,
                          item->Content->UpgradePrices->front().DurationSeconds / 86400.0});
    }
    return levels;
}

// The five parts cost and add the same.
std::vector<Level> ReadPart(LeagueCategory rarity) {
    std::vector<Level> levels;
    for (const BikeUpgradeStaticData& upgrade :
         GameDataManager::Instance().BikeUpgradesStaticDataList)
        if (upgrade.Rarity == rarity && upgrade.Type == BikePartType::FRAME) {
            levels.resize(std::max(levels.size(), std::size_t(upgrade.Level)));
            levels[std::size_t(upgrade.Level) - 1] = {
                upgrade.Mean(), double(upgrade.Price_SoftCurrency),
                upgrade.Price_BikePart.back() - '0', double(upgrade.Price_BikePartAmount)};
        }
    return levels;
}

Rarity ReadRarity(LeagueCategory category) {
    const GameDataManager& data = GameDataManager::Instance();
    const auto ofLeague = [category](const auto& rider) { return rider.LeagueLevel == category; };
    const auto ofRarity = [category](const auto& bike) { return bike.Rarity == category; };
    const auto skill = [](const auto& record) { return record.Mean(); };
    Rarity rarity;
    rarity.riderSkill = Mean(data.CyclistsStaticDataList, ofLeague, skill);
    rarity.riderPrice = Mean(data.CyclistsStaticDataList, ofLeague,
                             [](const auto& rider) { return rider.EstimatedValueInSoftCurrency; });
    rarity.bikeSkill = Mean(data.BikesStaticDataList, ofRarity, skill);
    rarity.bikePrice = Mean(data.BikesStaticDataList, ofRarity,
                            [](const auto& bike) { return bike.Cost_SoftCurrency; });
    rarity.bikeWeight =
        Mean(data.BikesStaticDataList, ofRarity, [](const auto& bike) { return bike.Weight; });
    rarity.computerSkill = Mean(data.BasicCyclistsTemplates, ofLeague, skill);
    rarity.training = ReadTraining(category);
    rarity.part = ReadPart(category);
    return rarity;
}

// A rider on his bike. Rarities and levels count from 0 here, as in the lists above.
struct Slot {
    int rider = 0, training = 0; // rarity and level
    int bike = 0, parts = 0;     // rarity and steps taken, one part after the other
};

struct Purchase {
    std::size_t slot = 0;
    Slot after;
    double coins = 0;
    int quality = 0; // of the spare parts that it takes
    double spares = 0;
    double gain = 0; // of the team's value
    double days = 0; // that its trainings last, one after the other
};

class Team {
public:
    Team() {
        for (int rarity = 1; rarity <= RARITIES; ++rarity)
            rarities.push_back(ReadRarity(LeagueCategory(rarity)));
    }

    const Rarity& Of(int rarity) const { return rarities[std::size_t(rarity)]; }
    double Skill(const Slot& slot) const { return RiderSkill(slot) + BikeSkill(slot); }
    double Value(const Slot& slot) const {
        return RiderSkill(slot) * VALUE_PER_SKILL +
               BikeSkill(slot) * 100 / (Of(slot.bike).bikeWeight + SADDLE);
    }
    double Value() const {
        return Mean([this](const Slot& slot) { return Value(slot); });
    }
    double Skill() const {
        return Mean([this](const Slot& slot) { return Skill(slot); });
    }

    // The rider's own value, on which the hall's limit of his training depends.
    double ValueBeforeLastTraining(Slot slot) const {
        --slot.training;
        return RiderSkill(slot) * VALUE_PER_SKILL;
    }

    // Buys what gives most for its coins.
    Purchase BuyBest() {
        Purchase best;
        for (std::size_t i = 0; i < slots.size(); ++i)
            ForEachPurchase(i, [&](Purchase one) {
                one.gain = (Value(one.after) - Value(slots[i])) / RIDERS;
                if (one.gain * best.coins > best.gain * one.coins || (!best.gain && one.gain > 0))
                    best = one;
            });
        if (!best.gain)
            throw std::runtime_error("no team is good enough for the last stages");
        if (int& guests = riders[std::size_t(best.after.rider)];
            guests > 0 && best.after.rider != slots[best.slot].rider)
            --guests;
        slots[best.slot] = best.after;
        if (best.spares > 0)
            Spares(best.after.bike, best.quality) -= best.spares;
        return best;
    }
    double& Spares(int rarity, int quality) {
        return spares[std::size_t(rarity)][std::size_t(quality) - 1];
    }
    void Welcome(int rarity) { ++riders[std::size_t(rarity)]; }

private:
    template <typename Read>
    double Mean(Read read) const {
        double sum = 0;
        for (const Slot& slot : slots)
            sum += read(slot);
        return sum / RIDERS;
    }
    double RiderSkill(const Slot& slot) const {
        const Rarity& rarity = Of(slot.rider);
        return rarity.riderSkill + rarity.training[std::size_t(slot.training)].skill;
    }
    double BikeSkill(const Slot& slot) const {
        const Rarity& rarity = Of(slot.bike);
        double skill = rarity.bikeSkill;
        for (int part = 0; part < BIKE_PARTS; ++part)
            skill += rarity.part[std::size_t((slot.parts + part) / BIKE_PARTS)].skill;
        return skill;
    }

    template <typename Use>
    void ForEachPurchase(std::size_t index, Use use) const {
        const Slot& now = slots[index];
        for (int rider = now.rider; rider < RARITIES; ++rider) {
            const Rarity& rarity = Of(rider);
            const bool isNew = rider != now.rider;
            const bool isPaid = isNew && riders[std::size_t(rider)] == 0;
            double coins = isPaid ? rarity.riderPrice : 0, days = 0;
            for (int level = isNew ? 0 : now.training + 1; level < int(rarity.training.size());
                 ++level) {
                coins += level > 0 ? rarity.training[std::size_t(level)].coins : 0;
                days += level > 0 ? rarity.training[std::size_t(level)].days : 0;
                use({index, {rider, level, now.bike, now.parts}, coins, 0, 0, 0, days});
            }
        }
        for (int bike = now.bike + 1; bike < RARITIES; ++bike)
            use({index, {now.rider, now.training, bike, 0}, Of(bike).bikePrice});
        const std::vector<Level>& part = Of(now.bike).part;
        const std::size_t next = std::size_t(now.parts / BIKE_PARTS) + 1;
        if (next >= part.size())
            return;
        const Level& level = part[next];
        if (spares[std::size_t(now.bike)][std::size_t(level.quality) - 1] >= level.spares)
            use({index,
                 {now.rider, now.training, now.bike, now.parts + 1},
                 level.coins,
                 level.quality,
                 level.spares});
    }

    std::vector<Rarity> rarities;
    std::array<Slot, RIDERS> slots;
    std::array<std::array<double, 3>, RARITIES> spares{};
    std::array<int, RARITIES> riders{}; // who wait for a place in the team
};

// The houses that the team's trainings and parts require; these in turn require the academy.
class Camp {
public:
    double coins = 0, days = 0; // for all that was built, one house after the other

    void LetGrowTo(const std::string& type, double worth) {
        int level = 1;
        while (ItemDatabase::Instance().IsItemExists(Label(type, level + 1)) &&
               Of(type, level).Properties->At("influence").ToDouble() < worth)
            ++level;
        Build(type, level);
    }

private:
    static std::string Label(const std::string& type, int level) {
        return fmt::format("camp_b_{}_lvl{}", type, level);
    }
    static const Larkvane::Orbitune::Entities::Item& Of(const std::string& type, int level) {
        return *ItemDatabase::Instance().GetItem(Label(type, level))->orbituneItem;
    }
    void Build(const std::string& type, int wished) {
        int& level = levels.try_emplace(type, 1).first->second; // everybody has the first one
        while (level < wished) {
            const auto& item = Of(type, ++level);
            const auto& work = item.Content->UpgradePrices->front();
            coins += double(work.Price->ValueOr("C_SOFT", 0));
            days += work.DurationSeconds / 86400.0;
            if ((*item.Properties)["requirements"].IsObject())
                Build("barracks", level - 1);
        }
    }
    std::map<std::string, int> levels;
};

// As the race computes it, for a skill on all roads alike.
double Speed(double skill, double difficulty = 1) {
    return SkillSpeedFactor(float(skill), SimpleBalanceData::Current().MAX_CYCLIST_SKILL_RATING,
                            float(difficulty));
}

// The commonest rarity in the third pack of a hunt.
int RarityOfHunts() {
    const auto& hunts = GameDataManager::Instance().PackEventsStaticDataList;
    const auto pack =
        ItemDatabase::Instance().FindShopPack(hunts.front().RewardLevel3.RewardPackName);
    int likeliest = 0;
    for (int rarity = 0; rarity < RARITIES; ++rarity)
        if (ChanceOf(*pack, LeagueCategory(rarity + 1)) >
            ChanceOf(*pack, LeagueCategory(likeliest + 1)))
            likeliest = rarity;
    return likeliest;
}

class SteadyPlayer {
public:
    explicit SteadyPlayer(bool ridesEvents) : ridesEvents(ridesEvents) {}

    std::vector<CareerStep> Walk() {
        for (int season = 1; season <= EtapeStaticData::SEASONS; ++season) {
            if (ridesEvents)
                WinEvents(season);
            for (const CompetitionPtr& race : data.CareerStaticData.Competitions) {
                const int starsNeeded = race->RequiredStarsToUnlock +
                                        (season - 1) * race->RequiredStarsToUnlockSeasonIncrement;
                const int starsBefore = stars;
                for (const EtapePtr& stage : race->EtapeStaticDataList) {
                    steps.push_back({season, race->Order, stage->EtapeNumber});
                    steps.back().stars = starsBefore;
                    steps.back().starsNeeded = starsNeeded;
                    Prepare(*stage);
                    Ride(*stage);
                }
                Earn(race->SoftCurrencyReward[std::size_t(season) - 1],
                     race->XpReward[std::size_t(season) - 1]);
            }
        }
        return std::move(steps);
    }

private:
    void WinEvents(int season) {
        team.Welcome(RarityOfHunts());
        const EtapePtr& stage =
            data.CareerStaticData.Competitions.front()->EtapeStaticDataList.front();
        AddParts(*stage, season, PARTS_OF_EVENTS);
    }

    void AddParts(const EtapeStaticData& stage, int season, double parts) {
        for (int quality = 1; quality <= 3; ++quality)
            team.Spares(int(stage.GetBikePartsRarity(season)) - 1, quality) +=
                parts * data.GetSimpleDataFloat(
                            "bike_parts_distribution_max3_" + std::to_string(quality), 0);
    }

    void Prepare(const EtapeStaticData& stage) {
        CareerStep& step = steps.back();
        const double value = stage.GetRecommendedGearscore(step.season);
        while (team.Value() < value) {
            last = team.BuyBest();
            spent += last.coins;
            training += last.days;
            if (last.days > 0)
                camp.LetGrowTo("training_ground", team.ValueBeforeLastTraining(last.after));
            if (last.quality > 0)
                camp.LetGrowTo("hangar", (last.after.parts - 1) / BIKE_PARTS + 2);
        }
        step.earned = earned;
        step.dailies = dailies;
        step.trainingDays = training;
        step.campShare = camp.coins / (earned / FOR_THE_TEAM * (1 - FOR_THE_TEAM));
        step.buildingDays = camp.days;
        // The last purchase may be more than the stage needs, such as a rider's whole training:
        // only the needed share counts.
        step.needed = last.gain > 0 ? spent - last.coins * (team.Value() - value) / last.gain : 0;
        const int rarity = int(stage.GetBikePartsRarity(step.season)) - 1;
        const double computer = team.Of(rarity).computerSkill;
        const double share = data.GetSimpleDataFloat("recommended_gearscore_for_opponents", 0.5f);
        // A team that is what the stage wants rides in harmony.
        step.speedRatio = Speed(computer, value * share / computer) /
                          Speed(team.Skill() * value / team.Value(),
                                stage.RecommendedCompatibilitySpeedBoosts.back());
    }

    void Ride(const EtapeStaticData& stage) {
        const auto& [objectives, first, again] = stage.ObjectivesStaticData;
        Collect(stage, {first[1], first[2]});
        stars += 2;
        if (stage.EtapeNumber % 2 == 0) {
            Collect(stage, {again[1], again[2], first[3]});
            ++stars;
        }
        const double races = stage.EtapeNumber % 2 == 0 ? 2 : 1;
        dailies += races / RACES_A_DAY * CoinsOfDay(stage) * FOR_THE_TEAM;
    }

    // What a day brings on average: a present and a pick, a free spin, and all tasks.
    double CoinsOfDay(const EtapeStaticData& stage) const {
        double stages = 0; // worth of coins
        for (const DailyRewardData& day : data.DailyRewardsList) {
            const auto& picks = day.Slot1Probabilities;
            const double coins = double(std::count(picks.begin(), picks.end(), PICK_OF_COINS)) /
                                 double(picks.size());
            stages += (day.softCurrencyRewardMultiplierOfCareer +
                       coins * day.extraSoftCurrencyToSelectMultiplierOfCareer) /
                      double(data.DailyRewardsList.size());
        }
        for (const WoFRewardKwy& prize : data.WheelOfFortuneConfigs.front().RewardsList)
            stages += prize.IsSoftCurrency ? prize.quantity * prize.Probability / 100 : 0;
        double tasks = 0;
        for (const DailyTasksStaticData& day : data.DailyTasksStaticDataList)
            if (day.ForPlayerAtXPLevel == level && !day.ForPayer &&
                day.StartTime == data.DailyTasksStaticDataList.front().StartTime)
                for (int type = 1; type <= LAST_DAILY_TASK_TYPE; ++type)
                    for (const RewardsConfigStaticData& reward : data.RewardConfigStaticDataList)
                        if (GetGoal(day, DailyTaskType(type)) > 0 &&
                            reward.Id == GetRewardId(day, DailyTaskType(type)))
                            tasks += reward.SoftAmount;
        return stages * stage.GetHighestPossibleSoftCurrencyReward(steps.back().season) + tasks;
    }

    void Collect(const EtapeStaticData& stage, const std::vector<RewardTierPtr>& tiers) {
        const int season = steps.back().season;
        for (const RewardTierPtr& tier : tiers) {
            const double factors[] = {1, tier->RewardSoftCurrencySeasonMulSeason2,
                                      tier->RewardSoftCurrencySeasonMulSeason3,
                                      tier->RewardSoftCurrencySeasonMulSeason4,
                                      tier->RewardSoftCurrencySeasonMulSeason5};
            Earn(tier->RewardSoftCurrencyDefault * factors[season - 1],
                 tier->RewardPlayerExperienceDefault);
            AddParts(stage, season, tier->RewardBikeCount);
        }
    }

    void Earn(double coins, int experience) {
        earned += coins * FOR_THE_TEAM;
        xp += experience;
        const auto& levels = data.LevelStaticData.ExpRequiredForNextLevel;
        for (; level <= int(levels.size()) && xp >= levels[std::size_t(level) - 1]; ++level)
            earned += data.LevelStaticData.GetSoftCurrencyRewardForLevel(level) * FOR_THE_TEAM;
    }

    const GameDataManager& data = GameDataManager::Instance();
    const bool ridesEvents;
    Team team;
    double earned = OPENING_COINS, dailies = 0, spent = 0, training = 0;
    Purchase last;
    Camp camp;
    int xp = 0, level = 1, stars = 0;
    std::vector<CareerStep> steps;
};

} // namespace

std::vector<CareerStep> WalkCareer() {
    std::vector<CareerStep> steps = SteadyPlayer(false).Walk();
    const std::vector<CareerStep> withEvents = SteadyPlayer(true).Walk();
    for (std::size_t i = 0; i < steps.size(); ++i)
        steps[i].neededWithEvents = withEvents[i].needed;
    return steps;
}

std::string CareerTable(const std::vector<CareerStep>& steps) {
    std::string table =
        "season  race  stage  earned  dailies  needed  share  events  speed of rivals  "
        "days of training  camp  "
        "builders\n";
    for (const CareerStep& step : steps)
        table += fmt::format("{:6} {:5} {:6} {:7.0f} {:8.0f} {:7.0f} {:5.0f}% {:6.0f}% {:16.2f} "
                             "{:17.1f} {:4.0f}% {:9.1f}\n",
                             step.season, step.competition, step.stage, step.earned, step.dailies,
                             step.needed, step.Share() * 100, step.ShareWithEvents() * 100,
                             step.speedRatio, step.trainingDays, step.campShare * 100,
                             step.buildingDays);
    return table;
}

} // namespace Kwy
