#pragma once // open to all folders

#include "data/RiderTables.h"
#include "runtime/Globals.h"
#include "team/TrainingBenefits.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy {

class BikeData;
class CyclistData;
class TeamData;

using BikeDataPtr = std::shared_ptr<BikeData>;
using CyclistDataPtr = std::shared_ptr<CyclistData>;
using TeamDataPtr = std::shared_ptr<TeamData>;

// One of the six skills of a rider or a bike, with what training, bike and camp add to it.
class CyclistSkillsSetData {
public:
    CyclistSkillsSetData() = default;
    // The rider or bike owns the skill, so the reference stays valid.
    CyclistSkillsSetData(const CyclistSkillsSetStaticData& skill, const CyclistData& rider)
        : StaticData(skill), cyclistDataReference(&rider) {}
    CyclistSkillsSetData(const CyclistSkillsSetStaticData& skill, const BikeData& bike)
        : StaticData(skill), bikeDataReference(&bike) {}

    CyclistSkillsSetStaticData StaticData;

    float GetParamValue(bool flat, bool withBike) const;
    float FlatMainEffectWithTraining() const { return GetParamValue(true, false); }
    float MountainMainEffectWithTraining() const { return GetParamValue(false, false); }
    float FlatMainEffectWithTrainingAndBike() const { return GetParamValue(true, true); }
    float MountainMainEffectWithTrainingAndBike() const { return GetParamValue(false, true); }
    float GetOverallValueWithTraining() const; // the mean of flat and mountain
    float GetOverallValueWithTrainingAndBike() const;

    static float GetBikeEffect(const BikeDataPtr& bike, SkillSetType skillType, bool flat);

private:
    const CyclistData* cyclistDataReference = nullptr;
    const BikeData* bikeDataReference = nullptr;
};

// A rider in the game: his row of the design table, his training and bike, and his state in the
// race. A rider without a team, such as one on a card, counts as the player's.
class CyclistData {
public:
    static constexpr float MAX_ENERGY = Globals::CYCLIST_MAX_ENERGY;

    explicit CyclistData(CyclistPtr data, const TeamDataPtr& teamData = nullptr);
    CyclistData(const CyclistData&) = delete; // his skills hold his address
    CyclistData& operator=(const CyclistData&) = delete;

    void InitializeParameters(CyclistPtr data, const TeamDataPtr& teamData);
    // Takes over another rider's strengths, for one race.
    void OverrideParameters(const CyclistStaticData& data);

    CyclistPtr StaticData; // none for an id that the table does not know: his value is then 0
    std::weak_ptr<Kwy::TeamData> TeamData;
    bool IsPlayerSelectedLeader = false;

    // Race state
    float Energy = MAX_ENERGY;
    Kwy::JerseyType JerseyType = Kwy::JerseyType::TEAM_JERSEY;
    bool IsTimeRankingJerseyWearer = false, IsMountainRankingJerseyWearer = false,
         IsSprintRankingJerseyWearer = false, IsAdditionalRankingJerseyWearer = false;
    int CombinedRankingPoints = 0; // written by the combined ranking, never saved
    int EtapesWon = 0;
    void Reset();

    CyclistSkillsSetData SkillWithTraining_Paceline, SkillWithTraining_Slipstream,
        SkillWithTraining_Train_Escape, SkillWithTraining_Sprint, SkillWithTraining_Catch,
        SkillWithTraining_Await_Supplies;
    std::array<const CyclistSkillsSetData*, SKILL_SETS> Skills() const {
        return {&SkillWithTraining_Paceline,     &SkillWithTraining_Slipstream,
                &SkillWithTraining_Train_Escape, &SkillWithTraining_Sprint,
                &SkillWithTraining_Catch,        &SkillWithTraining_Await_Supplies};
    }

    const std::string& Name() const;
    int CyclistId() const { return StaticData ? StaticData->CyclistId : 0; }
    TrainingBenefitsPtr TrainingData() const; // none without training
    void SetPredefinedTrainingData(TrainingBenefitsPtr benefits);
    BikeDataPtr BikeData() const; // none without a bike, and for riders of others

    // Seconds or points in the career's current race before the selected stage. While the player
    // reads a stage's result: in that race, that stage included. Defined in
    // career/RankingValue.cpp.
    float GetRankingValue(Kwy::JerseyType jerseyType) const;
    float TotalTime() const { return GetRankingValue(Kwy::JerseyType::TIME_RANKING_JERSEY); }
    int MountainPoints() const {
        return int(GetRankingValue(Kwy::JerseyType::MOUNTAIN_RANKING_JERSEY));
    }
    int SprintPoints() const {
        return int(GetRankingValue(Kwy::JerseyType::SPRINT_RANKING_JERSEY));
    }

    float GetOverallValue_RiderOnly() const;
    float GetOverallValue_BikeOnly() const;
    float GetOverallValue() const;
    int GetOverallValue_RiderOnlyAsInt() const;
    int GetOverallValueAsInt() const; // the sum of two rounded values, as on the cards
    float GetAverageFlatValue() const;
    float GetAverageMountainValue() const;

    // In a player's team without a leader, this makes him the leader.
    bool IsLeader();

    // What other players see also includes the rider's training and bike, which only his owner's
    // phone knows.
    Value SaveToJsonObject(bool saveTrainingAndBikeForMultiplayer) const;
    std::string SaveToJson(bool saveTrainingAndBikeForMultiplayer) const;
    // Anything but an object changes nothing; a value that does not read as a number is a
    // FormatError.
    void LoadFromJson(std::string_view json);
    void LoadFromJsonObject(const Value& json);

private:
    void SetSkills(const CyclistStaticData& data);

    TrainingBenefitsPtr trainingDataMultiplayer; // for riders of other players
    TrainingBenefitsPtr predefinedTrainingData;  // for riders whom an offer shows trained
};

// The rider's row of the design table; none for an unknown id.
CyclistPtr FindCyclistStaticData(int cyclistId);

// The ranking's jersey that he wears on a stage of that kind; UNKNOWN_JERSEY without one.
JerseyType GetWearingJersey(const CyclistData& cyclistData, EtapeSubType etapeSubType);

} // namespace Kwy
