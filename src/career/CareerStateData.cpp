#include "career/CareerStateData.h"

#include "base/Log.h"
#include "base/Sorting.h"
#include "data/GameDataManager.h"
#include "data/StageMaps.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr int STARS_OF_STAGE = 3;
constexpr int DEFAULT_REWARD_COINS = 100;

CareerStateData& GameDataManager::CareerStateData() const {
    static PerRun<std::unique_ptr<Kwy::CareerStateData>> career;
    if (!*career)
        *career = std::make_unique<Kwy::CareerStateData>(CareerStaticData);
    return **career;
}

void CareerStateData::Init(bool resetInitInside) {
    CompetitionStateDataList.assign(SEASONS_COUNT, {});
    for (int season = 1; season <= SEASONS_COUNT; ++season)
        for (const CompetitionPtr& race : StaticData.Competitions)
            CompetitionStateDataList[std::size_t(season - 1)].push_back(
                std::make_shared<CompetitionStateData>(season, race));
    LastUnlockedCompetition = nullptr;
    Reset();
    if (resetInitInside)
        initInsideDone = false;
    InitInside();
}

void CareerStateData::InitInside() {
    if (initInsideDone)
        return;
    initInsideDone = true;
    for (const CompetitionPtr& race : StaticData.Competitions)
        for (const EtapePtr& stage : race->EtapeStaticDataList)
            SaveHelper::LoadStaticEtapeGatesAndMessages(stage);
    for (const auto& season : CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season)
            race->Init();
    if (const CompetitionStatePtr last = GetLastUnlockedCompetition())
        SelectedSeason = last->SeasonNumber;
}

void CareerStateData::Reset() {
    for (std::size_t season = 0; season < CompetitionStateDataList.size(); ++season)
        for (const CompetitionStatePtr& race : CompetitionStateDataList[season])
            race->Reset(int(season) + 1);
}

CompetitionStatePtr CareerStateData::GetCompetition(int season, int competitionId) const {
    if (season < 1 || std::size_t(season) > CompetitionStateDataList.size())
        return nullptr;
    for (const CompetitionStatePtr& race : CompetitionStateDataList[std::size_t(season - 1)])
        if (race->StaticData->CompetitionId == competitionId)
            return race;
    return nullptr;
}

CompetitionStatePtr CareerStateData::GetCurrentCompetition() const {
    return GetCompetition(SelectedSeason, SelectedCompetition);
}

CompetitionPtr CareerStateData::FindCompetitionStaticData(int competitionId) const {
    for (const CompetitionPtr& race : StaticData.Competitions)
        if (race->CompetitionId == competitionId)
            return race;
    return nullptr;
}

CompetitionStatePtr CareerStateData::GetLastUnlockedCompetition(bool recalculate) {
    if (!recalculate && LastUnlockedCompetition)
        return LastUnlockedCompetition;
    const int stars = GetStarsAmount();
    CompetitionStatePtr last = GetCompetition(1, FIRST_COMPETITION_ID);
    bool previousPassed = true;
    for (const auto& season : CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season) {
            if (!race->StaticData->IsActive)
                continue;
            if (!previousPassed || stars < race->StarsToUnlock())
                return LastUnlockedCompetition = last;
            last = race;
            previousPassed =
                !race->StageObjectives.empty() && IsStagePassed(race->StageObjectives.back().get());
        }
    return LastUnlockedCompetition = last;
}

int CareerStateData::GetStarsAmount() {
    if (!*RecalculatePlayerStars)
        return StarsCache;
    StarsCache = 0;
    for (const auto& season : CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season)
            StarsCache += race->GetAmountOfGatheredStars();
    *RecalculatePlayerStars = false;
    GetLastUnlockedCompetition(true);
    return StarsCache;
}

bool CareerStateData::IsStagePassed(const EtapeObjectivesData* objectives) {
    if (!objectives)
        return false;
    // Time trials are not ridden but worked out, so having taken part is enough.
    const EtapeType type = objectives->EtapeDataReference->StaticData->Type;
    const bool isTimeTrial =
        type == EtapeType::ETAPE_TIME_TRIAL || type == EtapeType::ETAPE_TEAM_TIME_TRIAL;
    return objectives->GetAchievedStarsAllTime() > 0 || (isTimeTrial && objectives->BeTopXRank > 0);
}

std::vector<CompetitionStatePtr> CareerStateData::ActiveCompetitions(int season) const {
    std::vector<CompetitionStatePtr> active;
    for (const CompetitionStatePtr& race : CompetitionStateDataList[std::size_t(season - 1)])
        if (race->StaticData->IsActive)
            active.push_back(race);
    SortBy(active, [](const CompetitionStatePtr& race) { return race->StaticData->Order; });
    return active;
}

CompetitionStatePtr CareerStateData::FindPreviousCompetition(int season, int competitionId) const {
    return FindNeighbour(season, competitionId, -1);
}

CompetitionStatePtr CareerStateData::FindNextCompetition(int season, int competitionId) const {
    return FindNeighbour(season, competitionId, 1);
}

CompetitionStatePtr CareerStateData::FindNeighbour(int season, int competitionId, int step) const {
    const CompetitionStatePtr race = GetCompetition(season, competitionId);
    const std::vector<CompetitionStatePtr> active =
        race ? ActiveCompetitions(season) : std::vector<CompetitionStatePtr>();
    if (active.empty()) {
        const char* which = step < 0 ? "Previous" : "Next";
        Log::Error(fmt::format("CareerStateData::Find{}Competition - couldnt find {} competition "
                               "for season {} competition with id: {}",
                               which, step < 0 ? "previous" : "next", season, competitionId));
        return nullptr;
    }
    for (const CompetitionStatePtr& other : active)
        if (other->StaticData->Order == race->StaticData->Order + step)
            return other;
    const CompetitionStatePtr& edge = step < 0 ? active.back() : active.front();
    return GetCompetition(season + step, edge->StaticData->CompetitionId);
}

int CareerStateData::GetTotalStarsPossibleInSeasons(int season) const {
    std::size_t stages = 0;
    for (const CompetitionPtr& race : StaticData.Competitions)
        stages += race->EtapeStaticDataList.size();
    return int(stages) * STARS_OF_STAGE * std::clamp(season, 0, SEASONS_COUNT);
}

int CareerStateData::GetLastCompetitionRewardCoins() {
    const CompetitionStatePtr race = GetLastUnlockedCompetition();
    const EtapeDataPtr stage = race ? race->GetLastUnlockedEtapeData() : nullptr;
    if (!stage || stage->StaticData->ObjectivesStaticData.FirstTryRewardsTiers.empty())
        return DEFAULT_REWARD_COINS;
    return RewardSoftCurrency(*stage->StaticData->ObjectivesStaticData.FirstTryRewardsTiers.back());
}

} // namespace Kwy
