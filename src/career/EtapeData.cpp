#include "career/EtapeData.h"

#include "base/Errors.h"
#include "base/Numbers.h"
#include "career/CareerStateData.h"
#include "data/BikePartItemReward.h"
#include "runtime/RunningLesson.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr std::size_t MOST_SHOWN_BIKE_PARTS = 5;

static Value DecodedOrNone(std::string_view json) {
    try {
        return ParseJson(json);
    } catch (const FormatError&) {
        return {};
    }
}

EtapeData::EtapeData(EtapePtr etapeData, const std::shared_ptr<CompetitionStateData>& competition)
    : StaticData(std::move(etapeData)), CompetitionStateDataReference(competition),
      Rankings(Globals::MAX_TEAMS_IN_CAREER) {
    InitIfNeeded();
}

void EtapeData::InitIfNeeded() {
    if (EtapeGatesData.empty())
        for (const GatePtr& gate : StaticData->EtapeGatesStaticData)
            EtapeGatesData.push_back(std::make_shared<EtapeGateData>(gate));
}

void EtapeData::Reset() {
    for (const GateDataPtr& gate : EtapeGatesData)
        *gate = EtapeGateData(gate->StaticData);
    Rankings.assign(Rankings.empty() ? Globals::MAX_TEAMS_IN_CAREER : Rankings.size(),
                    TeamRankingData());
}

static std::string RankingKey(std::size_t team, char what, int rider) {
    return fmt::format("R_{}_{}{}", team, what, rider);
}

Value EtapeData::SaveToJsonObject() const {
    Value json = Value::Object();
    for (std::size_t team = 0; team < Rankings.size(); ++team)
        for (int rider = 0; rider < TeamRankingData::CYCLISTS; ++rider) {
            const TeamRankingData& row = Rankings[team];
            json.Set(RankingKey(team, 'T', rider), NumberText(row.Time[rider]));
            json.Set(RankingKey(team, 'S', rider), row.SprintPoints[rider]);
            json.Set(RankingKey(team, 'M', rider), row.MountainPoints[rider]);
        }
    return json;
}

void EtapeData::LoadFromJson(std::string_view json) {
    LoadFromJsonObject(DecodedOrNone(json));
}

void EtapeData::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    for (std::size_t team = 0; team < Rankings.size(); ++team)
        for (int rider = 0; rider < TeamRankingData::CYCLISTS; ++rider) {
            TeamRankingData& row = Rankings[team];
            row.Time[rider] = json[RankingKey(team, 'T', rider)].ToFloat();
            row.SprintPoints[rider] = json[RankingKey(team, 'S', rider)].ToInt();
            row.MountainPoints[rider] = json[RankingKey(team, 'M', rider)].ToInt();
        }
}

void EtapeObjectivesData::Reset() {
    *this = EtapeObjectivesData(EtapeDataReference);
    *CareerStateData::RecalculatePlayerStars = true;
}

void EtapeObjectivesData::ResetLastRun() {
    BeTopXRank_LastRun = SprintPointsGathered_LastRun = MountainPointsGathered_LastRun = 0;
}

void EtapeObjectivesData::UpdateObjectives(int bestStageRank, int sprintPointsGathered,
                                           int mountainPointsGathered) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    AchievedEarlier = GetAchievedStarsAllTime();
    if (BeTopXRank < 1 || bestStageRank < BeTopXRank)
        BeTopXRank = bestStageRank;
    SprintPointsGathered = std::max(SprintPointsGathered, sprintPointsGathered);
    MountainPointsGathered = std::max(MountainPointsGathered, mountainPointsGathered);
    BeTopXRank_LastRun = bestStageRank;
    SprintPointsGathered_LastRun = sprintPointsGathered;
    MountainPointsGathered_LastRun = mountainPointsGathered;
    for (const EtapeObjectiveTierStaticData& tier :
         EtapeDataReference->StaticData->ObjectivesStaticData.Objectives)
        if (tier.StarNumber >= 1 && IsMet(tier, false))
            StarsReceived_Masked |= 1 << (tier.StarNumber - 1);
    *CareerStateData::RecalculatePlayerStars = true;
}

bool EtapeObjectivesData::IsMet(const EtapeObjectiveTierStaticData& objective,
                                bool lastRunOnly) const {
    if (!lastRunOnly && IsStarAchieved(objective.StarNumber))
        return true;
    const int rank = lastRunOnly ? BeTopXRank_LastRun : BeTopXRank;
    const int sprint = lastRunOnly ? SprintPointsGathered_LastRun : SprintPointsGathered;
    const int mountain = lastRunOnly ? MountainPointsGathered_LastRun : MountainPointsGathered;
    return (rank >= 1 && rank <= objective.BeTopX) ||
           (objective.SprintPointsToGather >= 1 && sprint >= objective.SprintPointsToGather) ||
           (objective.MountainPointsToGather >= 1 && mountain >= objective.MountainPointsToGather);
}

int EtapeObjectivesData::GetAchievedStars(bool lastRunOnly) const {
    const auto& tiers = EtapeDataReference->StaticData->ObjectivesStaticData.Objectives;
    int stars = 0;
    for (std::size_t tier = 1; tier < tiers.size(); ++tier) // the first one is paid without a star
        stars += IsMet(tiers[tier], lastRunOnly);
    return stars;
}

bool EtapeObjectivesData::IsStarAchieved(int starNumber) const {
    return starNumber >= 1 && starNumber < OBJECTIVE_TIERS &&
           (StarsReceived_Masked >> (starNumber - 1) & 1);
}

bool EtapeObjectivesData::HasStar(int starNumber) const {
    const auto& tiers = EtapeDataReference->StaticData->ObjectivesStaticData.Objectives;
    return std::size_t(starNumber) < tiers.size() && IsMet(tiers[std::size_t(starNumber)], false);
}

Value EtapeObjectivesData::SaveToJsonObject() const {
    Value json = Value::Object();
    const std::pair<const char*, int> values[] = {
        {"T", BeTopXRank}, {"S", SprintPointsGathered}, {"M", MountainPointsGathered}};
    for (const auto& [key, value] : values)
        if (value > 0)
            json.Set(key, value);
    return json;
}

void EtapeObjectivesData::LoadFromJson(std::string_view json) {
    LoadFromJsonObject(DecodedOrNone(json));
}

void EtapeObjectivesData::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    // Old versions have saved the values under longer names.
    const auto read = [&json](const char* key, const char* legacyKey) {
        return json.Has(key) ? json[key].ToInt() : json[legacyKey].ToInt();
    };
    BeTopXRank = read("T", "BeTopXRank");
    SprintPointsGathered = read("S", "SprintPointsGathered");
    MountainPointsGathered = read("M", "MountainPointsGathered");
    *CareerStateData::RecalculatePlayerStars = true;
}

std::vector<BikePartItemReward>
EtapeObjectivesData::ShortenBikePartsList(const std::vector<BikePartItemReward>& rewards) {
    std::vector<BikePartItemReward> shown;
    for (const BikePartItemReward& reward : rewards) {
        const bool isNew = std::ranges::none_of(shown, [&reward](const BikePartItemReward& other) {
            return other.Item && reward.Item && other.Item->Label() == reward.Item->Label();
        });
        if (isNew && shown.size() < MOST_SHOWN_BIKE_PARTS)
            shown.push_back(reward);
    }
    return shown;
}

int RewardSoftCurrency(const EtapeObjectiveRewardTierStaticData& reward, int season) {
    const float factor = season >= 5   ? reward.RewardSoftCurrencySeasonMulSeason5
                         : season == 4 ? reward.RewardSoftCurrencySeasonMulSeason4
                         : season == 3 ? reward.RewardSoftCurrencySeasonMulSeason3
                         : season == 2 ? reward.RewardSoftCurrencySeasonMulSeason2
                                       : 1;
    return int(CeilAmount(factor, std::uint32_t(std::max(0, reward.RewardSoftCurrencyDefault))));
}

} // namespace Kwy
