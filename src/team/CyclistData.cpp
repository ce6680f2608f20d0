#include "team/CyclistData.h"

#include "base/Errors.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "player/CampBenefits.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr float VALUE_DIVISOR = 0.65f;

// Only the player's own riders get training, bikes and the camp's benefits.
static bool CountsAsPlayers(const CyclistData& rider) {
    const TeamDataPtr team = rider.TeamData.lock();
    return !team || team->IsPlayerTeam;
}

float CyclistSkillsSetData::GetOverallValueWithTraining() const {
    return (FlatMainEffectWithTraining() + MountainMainEffectWithTraining()) * 0.5f;
}

float CyclistSkillsSetData::GetOverallValueWithTrainingAndBike() const {
    return (FlatMainEffectWithTrainingAndBike() + MountainMainEffectWithTrainingAndBike()) * 0.5f;
}

float CyclistSkillsSetData::GetParamValue(bool flat, bool withBike) const {
    if (bikeDataReference)
        return bikeDataReference->GetSkillTypeBenefit(StaticData.SkillType, flat);
    if (!cyclistDataReference || !cyclistDataReference->StaticData)
        return 0;
    const float base = flat ? StaticData.FlatMainEffect : StaticData.MountainMainEffect;
    if (!CountsAsPlayers(*cyclistDataReference))
        return base;
    const TrainingBenefitsPtr training = cyclistDataReference->TrainingData();
    const float trained = !training ? 0
                          : flat    ? training->FlatBenefit()
                                    : training->MountainBenefit();
    const float ridden =
        withBike ? GetBikeEffect(cyclistDataReference->BikeData(), StaticData.SkillType, flat) : 0;
    const float technology = GetRiderSpecialityTechnologyEffect(
        cyclistDataReference->StaticData->Type, StaticData.SkillType, flat);
    return base + trained + ridden + technology;
}

float CyclistSkillsSetData::GetBikeEffect(const BikeDataPtr& bike, SkillSetType skillType,
                                          bool flat) {
    return bike ? bike->GetSkillTypeBenefit(skillType, flat) : 0;
}

CyclistData::CyclistData(CyclistPtr data, const TeamDataPtr& teamData) {
    InitializeParameters(std::move(data), teamData);
}

void CyclistData::InitializeParameters(CyclistPtr data, const TeamDataPtr& teamData) {
    StaticData = std::move(data);
    TeamData = teamData;
    SetSkills(StaticData ? *StaticData : CyclistStaticData());
}

void CyclistData::OverrideParameters(const CyclistStaticData& data) {
    if (StaticData)
        SetSkills(data);
}

void CyclistData::SetSkills(const CyclistStaticData& data) {
    SkillWithTraining_Paceline = {data.Skill_Paceline, *this};
    SkillWithTraining_Slipstream = {data.Skill_Slipstream, *this};
    SkillWithTraining_Train_Escape = {data.Skill_Train_Escape, *this};
    SkillWithTraining_Sprint = {data.Skill_Sprint, *this};
    SkillWithTraining_Catch = {data.Skill_Catch, *this};
    SkillWithTraining_Await_Supplies = {data.Skill_Await_Supplies, *this};
}

void CyclistData::Reset() {
    EtapesWon = 0;
    Energy = MAX_ENERGY;
    JerseyType = Kwy::JerseyType::TEAM_JERSEY;
    IsTimeRankingJerseyWearer = IsMountainRankingJerseyWearer = IsSprintRankingJerseyWearer =
        IsAdditionalRankingJerseyWearer = false;
}

const std::string& CyclistData::Name() const {
    static const std::string nobody;
    return StaticData ? StaticData->Name : nobody;
}

TrainingBenefitsPtr CyclistData::TrainingData() const {
    const TeamDataPtr team = TeamData.lock();
    if (trainingDataMultiplayer && team && team->IsMultiplayer && !team->IsPlayerTeam)
        return trainingDataMultiplayer;
    return predefinedTrainingData
               ? predefinedTrainingData
               : TrainingManager::Instance().GetCurrentBenefitsForCyclist(CyclistId());
}

void CyclistData::SetPredefinedTrainingData(TrainingBenefitsPtr benefits) {
    predefinedTrainingData = std::move(benefits);
}

BikeDataPtr CyclistData::BikeData() const {
    return CountsAsPlayers(*this)
               ? BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(CyclistId())
               : nullptr;
}

float CyclistData::GetOverallValue_RiderOnly() const {
    float sum = 0;
    for (const CyclistSkillsSetData* skill : Skills()) {
        sum += skill->FlatMainEffectWithTraining();
        sum += skill->MountainMainEffectWithTraining();
    }
    return sum / (2 * SKILL_SETS) / VALUE_DIVISOR;
}

float CyclistData::GetOverallValue_BikeOnly() const {
    const BikeDataPtr bike = BikeData();
    return bike ? bike->GetOverallValue(false) : 0;
}

float CyclistData::GetOverallValue() const {
    return GetOverallValue_RiderOnly() + GetOverallValue_BikeOnly();
}

int CyclistData::GetOverallValue_RiderOnlyAsInt() const {
    return int(Nearest(GetOverallValue_RiderOnly()));
}

int CyclistData::GetOverallValueAsInt() const {
    return GetOverallValue_RiderOnlyAsInt() + int(Nearest(GetOverallValue_BikeOnly()));
}

float CyclistData::GetAverageFlatValue() const {
    float sum = 0;
    for (const CyclistSkillsSetData* skill : Skills())
        sum += skill->FlatMainEffectWithTrainingAndBike();
    return sum / SKILL_SETS;
}

float CyclistData::GetAverageMountainValue() const {
    float sum = 0;
    for (const CyclistSkillsSetData* skill : Skills())
        sum += skill->MountainMainEffectWithTrainingAndBike();
    return sum / SKILL_SETS;
}

bool CyclistData::IsLeader() {
    const TeamDataPtr team = TeamData.lock();
    if (!team)
        return false;
    if (team->StaticData)
        return !team->Cyclists.empty() && team->Cyclists.front().get() == this;
    if (std::ranges::none_of(team->Cyclists, [](const CyclistDataPtr& rider) {
            return rider->IsPlayerSelectedLeader;
        }))
        IsPlayerSelectedLeader = true;
    return IsPlayerSelectedLeader;
}

Value CyclistData::SaveToJsonObject(bool saveTrainingAndBikeForMultiplayer) const {
    Value json = Value::Object();
    if (Energy != MAX_ENERGY)
        json.Set("E", Cut(Energy));
    if (JerseyType != Kwy::JerseyType::TEAM_JERSEY)
        json.Set("J", int(JerseyType));
    const std::pair<const char*, bool> wearers[] = {{"TTop", IsTimeRankingJerseyWearer},
                                                    {"MTop", IsMountainRankingJerseyWearer},
                                                    {"STop", IsSprintRankingJerseyWearer},
                                                    {"ATop", IsAdditionalRankingJerseyWearer}};
    for (const auto& [key, wears] : wearers)
        if (wears)
            json.Set(key, 1);
    if (EtapesWon > 0)
        json.Set("Won", EtapesWon);
    json.Set("D", CyclistId());
    if (IsPlayerSelectedLeader)
        json.Set("IsL", 1);
    if (!saveTrainingAndBikeForMultiplayer)
        return json;
    if (const TrainingBenefitsPtr training = TrainingData())
        json.Set("Tr", training->CardLevel);
    if (const BikeDataPtr bike = BikeData())
        for (int part = 0; part < BIKE_PARTS; ++part)
            json.Set(fmt::format("B{}", part),
                     std::to_string(bike->GetCurrentUpgradeLevelOfPart(BikePartType(part))));
    return json;
}

std::string CyclistData::SaveToJson(bool saveTrainingAndBikeForMultiplayer) const {
    return WriteJson(SaveToJsonObject(saveTrainingAndBikeForMultiplayer));
}

void CyclistData::LoadFromJson(std::string_view json) {
    Value decoded;
    try {
        decoded = ParseJson(json);
    } catch (const FormatError&) {
        return;
    }
    LoadFromJsonObject(decoded);
}

void CyclistData::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    // Old versions have saved two of the keys with longer names.
    const auto find = [&json](const char* key, const char* legacyKey) {
        const Value* value = json.Find(key);
        return value ? value : json.Find(legacyKey);
    };
    const Value* energy = find("E", "ENRG");
    Energy = energy ? std::max(0.0f, energy->ToFloat()) : MAX_ENERGY;
    const Value* jersey = find("J", "Jersey");
    const int jerseyNumber = jersey ? jersey->ToInt() : 0;
    JerseyType = jerseyNumber >= 0 && jerseyNumber <= int(Kwy::JerseyType::UNKNOWN_JERSEY)
                     ? Kwy::JerseyType(jerseyNumber)
                     : Kwy::JerseyType::TEAM_JERSEY;
    IsTimeRankingJerseyWearer = json.Has("TTop");
    IsMountainRankingJerseyWearer = json.Has("MTop");
    IsSprintRankingJerseyWearer = json.Has("STop");
    IsAdditionalRankingJerseyWearer = json.Has("ATop");
    EtapesWon = json["Won"].ToInt();
    IsPlayerSelectedLeader = json["IsL"].ToInt() == 1;
    InitializeParameters(FindCyclistStaticData(json["D"].ToInt()), TeamData.lock());
    trainingDataMultiplayer = nullptr;
    const int level = json["Tr"].ToInt();
    if (level < 1 || !StaticData)
        return;
    if (const TrainingBenefitsPtr reached =
            TrainingManager::Instance().GetBenefitsForCyclistCard(StaticData->LeagueLevel, level))
        trainingDataMultiplayer =
            std::make_shared<TrainingBenefits>(TrainingBenefits{"", level, reached->Stats});
}

CyclistPtr FindCyclistStaticData(int cyclistId) {
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->CyclistId == cyclistId)
            return rider;
    return nullptr;
}

JerseyType GetWearingJersey(const CyclistData& cyclistData, EtapeSubType etapeSubType) {
    if (cyclistData.IsTimeRankingJerseyWearer)
        return JerseyType::TIME_RANKING_JERSEY;
    const bool climbsInBoth =
        cyclistData.IsMountainRankingJerseyWearer && etapeSubType == EtapeSubType::NORMAL_MOUNTAIN;
    if (cyclistData.IsSprintRankingJerseyWearer && !climbsInBoth)
        return JerseyType::SPRINT_RANKING_JERSEY;
    if (cyclistData.IsMountainRankingJerseyWearer)
        return JerseyType::MOUNTAIN_RANKING_JERSEY;
    return cyclistData.IsAdditionalRankingJerseyWearer ? JerseyType::ADDITIONAL_RANKING_JERSEY
                                                       : JerseyType::UNKNOWN_JERSEY;
}

} // namespace Kwy
