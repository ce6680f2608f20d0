#pragma once

#include "base/Value.h"
#include "data/RankingRules.h"
#include "runtime/Globals.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class CompetitionStateData;
struct BikePartItemReward;

// What the five riders of one team have won on a stage. Slot j is the team's j-th rider.
struct TeamRankingData {
    static constexpr int CYCLISTS = Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;

    std::array<float, CYCLISTS> Time{}; // seconds
    std::array<int, CYCLISTS> SprintPoints{}, MountainPoints{};
};

// A stage in the game: its gates during the race, and the results of all teams after it.
class EtapeData {
public:
    explicit EtapeData(EtapePtr etapeData,
                       const std::shared_ptr<CompetitionStateData>& competition = nullptr);
    void InitIfNeeded();
    void Reset();

    EtapePtr StaticData;
    std::weak_ptr<CompetitionStateData> CompetitionStateDataReference; // none for a single race
    std::vector<GateDataPtr> EtapeGatesData; // from the start to the finish
    std::vector<TeamRankingData> Rankings;   // in the order of the competition's teams

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    void LoadFromJson(std::string_view json); // anything but an object changes nothing
    void LoadFromJsonObject(const Value& json);
};
using EtapeDataPtr = std::shared_ptr<EtapeData>;

// The player's record on one stage: his best and his latest results, and his stars.
class EtapeObjectivesData {
public:
    explicit EtapeObjectivesData(EtapeDataPtr etapeData)
        : EtapeDataReference(std::move(etapeData)) {}

    EtapeDataPtr EtapeDataReference;
    int StarsReceived_Masked = 0; // bit n - 1: the star of tier n
    int BeTopXRank = 0;           // below 1: he has never finished
    int SprintPointsGathered = 0, MountainPointsGathered = 0;
    int AchievedEarlier = 0; // stars before the last run
    int BeTopXRank_LastRun = 0, SprintPointsGathered_LastRun = 0,
        MountainPointsGathered_LastRun = 0;

    void Reset();
    void ResetLastRun();
    // Records a run. The lessons of the first start leave no record.
    void UpdateObjectives(int bestStageRank, int sprintPointsGathered, int mountainPointsGathered);

    // A tier may have several goals, and meeting one of them is enough. A star that was won once
    // stays won.
    bool IsMet(const EtapeObjectiveTierStaticData& objective, bool lastRunOnly) const;
    int GetAchievedStars(bool lastRunOnly) const;
    int GetAchievedStarsAllTime() const { return GetAchievedStars(false); }
    int GetAchievedStarsLastRun() const { return GetAchievedStars(true); }
    bool IsStarAchieved(int starNumber) const;
    bool HasStar(int starNumber) const; // by his results, or because it was saved

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    void LoadFromJson(std::string_view json);
    void LoadFromJsonObject(const Value& json);

    // Each part only once, with its first reward, and five parts at most.
    static std::vector<BikePartItemReward>
    ShortenBikePartsList(const std::vector<BikePartItemReward>& rewards);
};
using EtapeObjectivesPtr = std::shared_ptr<EtapeObjectivesData>;

// The coins of a stage's reward in that season.
int RewardSoftCurrency(const EtapeObjectiveRewardTierStaticData& reward, int season);

} // namespace Kwy
