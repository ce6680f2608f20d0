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
    bool RewardsClaimed = false; // the rewards for the whole race
    std::vector<EtapeDataPtr> EtapesDataList;
    std::vector<EtapeObjectivesPtr> StageObjectives; // one for each stage
    std::vector<TeamDataPtr> TourTeams; // the player's team comes first; empty until needed
    TeamDataPtr PlayerTeam;             // one of them
    const std::vector<CyclistDataPtr>& TourCyclists(); // the riders of all teams

    void Init();
    void InitIfNeeded();
    // Teams and results go back to their state before the first stage. The player's records stay.
    void Reset(int season);

    const std::vector<int>& GetParticipatingTeams() const {
        return StaticData->ParticipatingTeamsIdList;
    }
    // The player's record of this race is a property of his profile; its teams and rankings stay on
    // this phone, and another phone creates new ones.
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

    // Starts the race with a copy of that team, or with the player's rarest riders.
    void InitializeWithTeam(const TeamDataPtr& teamData, bool saveData);

    // Replaces a rider of the player's team by another of his riders, who takes over the place with
    // its results, but has his own skills.
    bool ReplaceCyclist(int currentSelectedID, const CyclistDataPtr& newCyclist, bool saveData);
    // Does the same for all places of that team. True if anything has changed.
    bool TakeRidersOf(const TeamData& team);

    // Pays the rewards for the whole race, once.
    void ClaimCompetitionRewards(Callback<> callback);
    // Called after every stage, once its run is recorded. That may have opened the next race, so
    // `reached` is the one that the player had reached before; none: the one he has reached now.
    void HandleStageEnd(std::int64_t etapeId,
                        std::shared_ptr<CompetitionStateData> reached = nullptr);

    // On a new phone the stages have stars but no rankings: this creates them, and gives the last
    // stage that it did this for. Defined in TimeTrial.cpp, which calculates results.
    EtapeDataPtr CreateMissingRankings();
    void CheckIfRankingsGenerationNeeded(); // does the same, and selects that stage

    // The first stage that is not passed; the last one if all are. None without stages.
    EtapeDataPtr GetLastUnlockedEtapeData() const;
    EtapeObjectivesPtr FindObjectives(std::int64_t etapeId) const; // none for an unknown stage
    int StarsToUnlock() const;
    int GetAmountOfGatheredStars() const;

private:
    void Finished(int seasonReached); // called when the last stage is won
    void ReportToAnalytics(const char* event, int level) const;
    void SwapCyclists(std::size_t a, std::size_t b); // of the player's team

    std::vector<CyclistDataPtr> tourCyclists; // a cache; empty until it is needed
};
using CompetitionStatePtr = std::shared_ptr<CompetitionStateData>;

} // namespace Kwy
