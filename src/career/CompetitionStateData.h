#pragma once

#include "career/EtapeData.h"
#include "data/BikePartItemReward.h"
#include "engine/Ref.h"
#include "team/TeamData.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// One race of the career in one season: its teams, its stages, and the player's record on each.
class CompetitionStateData : public std::enable_shared_from_this<CompetitionStateData> {
public:
    CompetitionStateData(int season, CompetitionPtr data)
        : StaticData(std::move(data)), SeasonNumber(season) {}

    CompetitionPtr StaticData;
    int SeasonNumber; // 1 to 5
    bool EnergyToRefill = false;
    bool RewardsClaimed = false; // those for the whole race
    std::vector<EtapeDataPtr> EtapesDataList;
    std::vector<EtapeObjectivesPtr> StageObjectives;   // one for each stage
    std::vector<TeamDataPtr> TourTeams;                // the player's first; empty until it starts
    TeamDataPtr PlayerTeam;                            // one of them
    const std::vector<CyclistDataPtr>& TourCyclists(); // of all teams

    void Init();
    void InitIfNeeded();
    // Teams and results as before the first stage; the player's records stay.
    void Reset(int season);

    const std::vector<int>& GetParticipatingTeams() const {
        return StaticData->ParticipatingTeamsIdList;
    }
    // The player's record of this race is a property of his profile; its teams and rankings stay on
    // this phone, and are made again on another one.
    std::string GetSaveTag() const { return GetSaveTag(SeasonNumber, StaticData->CompetitionId); }
    static std::string GetSaveTag(int season, int competitionId);
    // With a callback or `save` the profile is pushed at once. The lessons of the first start save
    // nothing.
    void SaveDynamicData(Callback<> callback = {}, bool save = true);
    void LoadDynamicData(Callback<> callback = {}, bool loadAll = true);
    void SaveLocalPart() const;
    void LoadLocalPart();
    Value SaveToJsonObject() const;
    void LoadFromJsonObject(const Value& json);
    Value SaveTeamsAndRankingsToJsonObject() const;
    void LoadTeamsAndRankingsFromJsonObject(const Value& json);

    // Starts the race with a copy of that team, or with the player's best riders.
    void InitializeWithTeam(const TeamDataPtr& teamData, bool saveData);

    // Puts another rider of the player into his team; he takes over the place, not the skills.
    bool ReplaceCyclist(int currentSelectedID, const CyclistDataPtr& newCyclist, bool saveData);
    // The same for all riders of that team, place by place. True: somebody was replaced.
    bool TakeRidersOf(const TeamData& team);

    // For the whole race, once. The callback gets the bike parts that were drawn.
    void ClaimCompetitionRewards(Callback<void(std::vector<BikePartItemReward>)> callback);
    // After every stage, once its run is recorded.
    void HandleStageEnd(std::int64_t etapeId);

    // Stages with stars but without rankings, as on a new phone, get new ones. Defined beside the
    // time trials, which work them out.
    void CheckIfRankingsGenerationNeeded();

    // The first stage that is not passed, else the last one; none without stages.
    EtapeDataPtr GetLastUnlockedEtapeData() const;
    EtapeObjectivesPtr FindObjectives(std::int64_t etapeId) const; // none if unknown
    int StarsToUnlock() const;
    int GetAmountOfGatheredStars() const;

private:
    void Finished(); // the last stage is won
    void ReportToAnalytics(const char* event, int level) const;
    void SwapCyclists(std::size_t a, std::size_t b); // of the player's team

    std::vector<CyclistDataPtr> tourCyclists; // empty: to be collected
};
using CompetitionStatePtr = std::shared_ptr<CompetitionStateData>;

} // namespace Kwy
