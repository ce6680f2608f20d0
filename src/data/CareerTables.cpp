#include "data/CareerTables.h"

#include "base/Find.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"

#include <algorithm>
#include <unordered_map>

namespace Kwy {

namespace {

// Seasons beyond the last one read like the last, those before the first like the first.
template <typename T>
const T& OfSeason(int season, const T& first, const T& second, const T& third, const T& fourth,
                  const T& fifth) {
    const T* const all[] = {&first, &second, &third, &fourth, &fifth};
    return *all[std::clamp(season, 1, EtapeStaticData::SEASONS) - 1];
}

} // namespace

EtapeObjectivesStaticData::EtapeObjectivesStaticData(int overrideTopX, int overrideSprintPoints,
                                                     int overrideMountainPoints,
                                                     int overrideSoftCurrency, int overrideXp,
                                                     int overrideBikeParts) {
    for (int tier = 0; tier < OBJECTIVE_TIERS; ++tier) {
        const int divisor = std::max(tier, 1);
        Objectives.push_back({tier, overrideTopX / divisor, overrideSprintPoints / divisor,
                              overrideMountainPoints / divisor});
        auto reward = std::make_shared<EtapeObjectiveRewardTierStaticData>();
        if (EtapeObjectiveTier(tier) == EtapeObjectiveTier::STARS_1) {
            reward->RewardSoftCurrencyDefault = overrideSoftCurrency;
            reward->RewardPlayerExperienceDefault = overrideXp;
            reward->RewardBikeCount = overrideBikeParts;
        }
        FirstTryRewardsTiers.push_back(reward);
        RepeatTryRewardsTiers.push_back(reward);
    }
}

std::string EtapeStaticData::EnvironmentTypeName() const {
    const std::vector<std::string>& available = GameDataManager::Instance().AvailableEnvironments;
    if (Contains(available, environment))
        return environment;
    return available.empty() ? "CountrysideFrance" : available.front();
}

void EtapeStaticData::InitializeDependencies(const CompetitionStaticData& competition) {
    Name = Localized(NameLocalizationId, {competition.Name, Localized("ID_ETAPE_DETAILS_STAGE"),
                                          std::to_string(EtapeNumber)});
}

LeagueCategory EtapeStaticData::GetBikePartsRarity(int season) const {
    return OfSeason(season, BikePartsReward_RaritySeason1, BikePartsReward_RaritySeason2,
                    BikePartsReward_RaritySeason3, BikePartsReward_RaritySeason4,
                    BikePartsReward_RaritySeason5);
}

float EtapeStaticData::GetRecommendedGearscore(int season) const {
    return float(OfSeason(season, RecommendedRiderValueSeason1, RecommendedRiderValueSeason2,
                          RecommendedRiderValueSeason3, RecommendedRiderValueSeason4,
                          RecommendedRiderValueSeason5));
}

int EtapeStaticData::GetHighestPossibleSoftCurrencyReward(int season) const {
    const auto& tiers = ObjectivesStaticData.FirstTryRewardsTiers;
    const int first = tiers.size() > 3 ? tiers[3]->RewardSoftCurrencyDefault : 1;
    return OfSeason(season, first, SoftCurrencyReward_FirstTry_3Star_Season2,
                    SoftCurrencyReward_FirstTry_3Star_Season3,
                    SoftCurrencyReward_FirstTry_3Star_Season4,
                    SoftCurrencyReward_FirstTry_3Star_Season5);
}

void CompetitionStaticData::InitializeDependencies() {
    Name = Localized(NameLocalizationId);
    const auto count = [this](EtapeSubType type) {
        return int(std::ranges::count_if(
            EtapeStaticDataList, [type](const EtapePtr& etape) { return etape->SubType == type; }));
    };
    NumberOfEtapes = int(EtapeStaticDataList.size());
    NumberOfSoloTimeTrials = count(EtapeSubType::TIME_TRIAL);
    NumberOfTeamTimeTrials = count(EtapeSubType::TEAM_TIME_TRIAL);
    NumberOfFlatStages = count(EtapeSubType::NORMAL_FLAT);
    NumberOfClobberstoneStages = count(EtapeSubType::CLOBBERSTONE);
    NumberOfAccidentalStages = count(EtapeSubType::NORMAL_BUMPY);
    NumberOfMountainStages = count(EtapeSubType::NORMAL_MOUNTAIN);
    for (const EtapePtr& etape : EtapeStaticDataList)
        etape->InitializeDependencies(*this);
}

EtapePtr CareerStaticData::FindEtapeStaticData(std::int64_t etapeId) const {
    for (const CompetitionPtr& competition : Competitions)
        for (const EtapePtr& etape : competition->EtapeStaticDataList)
            if (etape->EtapeId == etapeId)
                return etape;
    return nullptr;
}

} // namespace Kwy

namespace Kwy::SaveHelper {

namespace {

constexpr int MOST_TEAMS = 49;

CompetitionPtr ReadCompetition(const TableRow& row) {
    auto competition = std::make_shared<CompetitionStaticData>();
    row("id", competition->CompetitionId);
    row("order", competition->Order);
    row("active", competition->IsActive);
    row("name", competition->NameLocalizationId);
    row("req_stars", competition->RequiredStarsToUnlock, 0);
    row("req_stars_inc", competition->RequiredStarsToUnlockSeasonIncrement, 0);
    row("box_img", competition->BoxImageName);
    row("logo", competition->LogoImageName);
    row("lo_bu", competition->LogoImageAssetBundle);
    row("type", competition->TypeRawValue);
    competition->Type = competition->TypeRawValue == 1
                            ? CompetitionType::OSTRANA_RULES_COMPETITION
                            : CompetitionType::VELMARRE_RULES_COMPETITION;
    for (int i = 1; i <= MOST_TEAMS && row.Has("t" + std::to_string(i)); ++i)
        row("t" + std::to_string(i), competition->ParticipatingTeamsIdList.emplace_back());
    row("image", competition->ImageName);
    row("i_bundle", competition->ImageBundleName);
    for (int season = 1; season <= EtapeStaticData::SEASONS; ++season) {
        const std::string prefix = "r_s" + std::to_string(season);
        row(prefix + "_s", competition->SoftCurrencyReward.emplace_back());
        row(prefix + "_h", competition->HardCurrencyReward.emplace_back());
        row(prefix + "_x", competition->XpReward.emplace_back());
        row(prefix + "_b", competition->BikePartsReward.emplace_back());
        row(prefix + "_p", competition->PackReward.emplace_back());
    }
    return competition;
}

EtapeSubType ReadSubType(const TableRow& row, EtapeType type) {
    if (type == EtapeType::ETAPE_TIME_TRIAL)
        return EtapeSubType::TIME_TRIAL;
    if (type == EtapeType::ETAPE_TEAM_TIME_TRIAL)
        return EtapeSubType::TEAM_TIME_TRIAL;
    return row.Get<EtapeSubType>("sub_t");
}

void ReadRecommendations(const TableRow& row, EtapeStaticData& etape) {
    for (const char* column : {"rs1", "rs2", "rs3", "rs4", "rs5"})
        row(column, etape.RecommendedRiderSpecialities.emplace_back(), CyclistType::SPRINTER);
    const auto value = [&row](const char* column) { return int(Up(row.GetOr<float>(column, 0))); };
    etape.RecommendedRiderValueSeason1 = value("rps1");
    etape.RecommendedRiderValueSeason2 = value("rps2");
    etape.RecommendedRiderValueSeason3 = value("rps3");
    etape.RecommendedRiderValueSeason4 = value("rps4");
    etape.RecommendedRiderValueSeason5 = value("rps5");
    etape.RecommendedCompatibilityBoostThreshold1 = row.Get<float>("cbr1") / 100;
    etape.RecommendedCompatibilityBoostThreshold2 = row.Get<float>("cbr2") / 100;
    for (const char* column : {"csb1", "csb2", "csb3"})
        row(column, etape.RecommendedCompatibilitySpeedBoosts.emplace_back());
    for (const char* column : {"ceb1", "ceb2", "ceb3"})
        row(column, etape.RecommendedCompatibilityEnergyBoosts.emplace_back());
}

// What later seasons pay as a share of the first; without a first amount they pay the same.
void ReadSeasonRewards(const TableRow& row, EtapeStaticData& etape,
                       EtapeObjectiveRewardTierStaticData& season) {
    const auto read = [&row](const char* column, int& reward, float& factor) {
        row(column, reward, 0);
        const int first = row.GetOr("f3_r_s", 0);
        factor = first > 0 ? float(reward) / float(first) : 1;
    };
    read("f3_r_s_s2", etape.SoftCurrencyReward_FirstTry_3Star_Season2,
         season.RewardSoftCurrencySeasonMulSeason2);
    read("f3_r_s_s3", etape.SoftCurrencyReward_FirstTry_3Star_Season3,
         season.RewardSoftCurrencySeasonMulSeason3);
    read("f3_r_s_s4", etape.SoftCurrencyReward_FirstTry_3Star_Season4,
         season.RewardSoftCurrencySeasonMulSeason4);
    read("f3_r_s_s5", etape.SoftCurrencyReward_FirstTry_3Star_Season5,
         season.RewardSoftCurrencySeasonMulSeason5);
}

void ReadObjectives(const TableRow& row, const EtapeObjectiveRewardTierStaticData& seasons,
                    EtapeObjectivesStaticData& objectives) {
    for (int tier = 0; tier < OBJECTIVE_TIERS; ++tier) {
        const std::string number = std::to_string(tier);
        EtapeObjectiveTierStaticData& objective = objectives.Objectives.emplace_back();
        objective.StarNumber = tier;
        row("s" + number + "_o_p", objective.BeTopX, 1000);
        row("s" + number + "_o_s", objective.SprintPointsToGather, 0);
        row("s" + number + "_o_m", objective.MountainPointsToGather, 0);
        const auto reward = [&](const std::string& prefix) {
            auto read = std::make_shared<EtapeObjectiveRewardTierStaticData>(seasons);
            row(prefix + "_r_s", read->RewardSoftCurrencyDefault);
            row(prefix + "_r_x", read->RewardPlayerExperienceDefault);
            row(prefix + "_r_b", read->RewardBikeCount);
            return read;
        };
        // A run without a star pays the same at every try.
        objectives.FirstTryRewardsTiers.push_back(reward(tier == 0 ? "l" : "f" + number));
        objectives.RepeatTryRewardsTiers.push_back(reward(tier == 0 ? "l" : "r" + number));
    }
}

EtapePtr ReadEtape(const TableRow& row, const std::vector<WeatherPtr>& weathers) {
    auto etape = std::make_shared<EtapeStaticData>();
    row("c_id", etape->CompetitionId);
    row("id", etape->EtapeId);
    row("num", etape->EtapeNumber);
    row("name", etape->NameLocalizationId);
    row("s_city", etape->StartCity, "");
    row("e_city", etape->EndCity, "");
    row("playpass_cost", etape->StaminaCost, 1);
    row("dist", etape->DistanceKM);
    row("mode", etape->Type);
    etape->SubType = ReadSubType(row, etape->Type);
    ReadRecommendations(row, *etape);
    row("b_tt", etape->BestTimeTrialTime, 1000);
    row("w_tt", etape->WorstTimeTrialTime, 1200);
    row("map", etape->MapFileName);
    etape->SetEnvironmentTypeName(row.Get<std::string>("env"));
    row("finish", etape->FinishType);
    row("weather", etape->WeatherId, 1);
    etape->WeatherConfigReference = FindWeather(weathers, etape->WeatherId);
    row("cntr", etape->Country, "");
    row("bprs1", etape->BikePartsReward_RaritySeason1, LeagueCategory::BRONZE);
    row("bprs2", etape->BikePartsReward_RaritySeason2, LeagueCategory::BRONZE);
    row("bprs3", etape->BikePartsReward_RaritySeason3, LeagueCategory::BRONZE);
    row("bprs4", etape->BikePartsReward_RaritySeason4, LeagueCategory::BRONZE);
    row("bprs5", etape->BikePartsReward_RaritySeason5, LeagueCategory::BRONZE);
    row("bpq", etape->BikePartsReward_MaxQuality, 3);
    EtapeObjectiveRewardTierStaticData seasons;
    ReadSeasonRewards(row, *etape, seasons);
    ReadObjectives(row, seasons, etape->ObjectivesStaticData);
    return etape;
}

} // namespace

CareerStaticData LoadStaticCareerData(const std::vector<WeatherPtr>& weathers) {
    CareerStaticData career;
    career.Competitions = ReadTable("kwy2016_static_competitions", ReadCompetition);
    std::unordered_map<int, CompetitionPtr> byId; // of two equal ids the first counts
    for (const CompetitionPtr& competition : career.Competitions)
        byId.emplace(competition->CompetitionId, competition);
    for (EtapePtr& etape : ReadTable("kwy2016_static_etapes",
                                     [&](const TableRow& row) { return ReadEtape(row, weathers); }))
        if (const auto competition = byId.find(etape->CompetitionId); competition != byId.end())
            competition->second->EtapeStaticDataList.push_back(std::move(etape));
    return career;
}

} // namespace Kwy::SaveHelper
