#include "career/CareerStateData.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Sorting.h"
#include "base/Texts.h"
#include "career/CareerProgressTransition2019.h"
#include "career/OpenResults.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/StageMaps.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr int DEFAULT_REWARD_COINS = 100;
constexpr int TRIES_WORTH_TELLING = 3;

static const PerRun<std::unique_ptr<CareerStateData>> career;

CareerStateData& GameDataManager::CareerStateData() const {
    if (!*career)
        *career = std::make_unique<Kwy::CareerStateData>(CareerStaticData);
    return **career;
}

void CareerStateData::Init(bool resetInitInside) {
    CompetitionStateDataList.assign(Globals::SEASONS_COUNT, {});
    for (int season = 1; season <= Globals::SEASONS_COUNT; ++season)
        for (const CompetitionPtr& race : StaticData.Competitions)
            CompetitionStateDataList[std::size_t(season - 1)].push_back(
                std::make_shared<CompetitionStateData>(season, race));
    LastUnlockedCompetition = nullptr;
    *RecalculatePlayerStars = true;
    Reset();
    if (resetInitInside)
        initInsideDone = false;
    InitInside();
}

// If a map can't be read, only its stage loses its gates.
static void LoadMap(const EtapePtr& stage) {
    try {
        SaveHelper::LoadStaticEtapeGatesAndMessages(stage);
    } catch (const Error& error) {
        Log::Warning("CareerStateData::InitInside - stage " + std::to_string(stage->EtapeId) +
                     " has no gates: " + error.Message());
    }
}

void CareerStateData::InitInside() {
    // Events ask for the career while they load, before its races are loaded.
    if (initInsideDone || CompetitionStateDataList.empty())
        return;
    initInsideDone = true;
    for (const CompetitionPtr& race : StaticData.Competitions)
        for (const EtapePtr& stage : race->EtapeStaticDataList)
            LoadMap(stage);
    for (const auto& season : CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season) {
            race->Init();
            race->LoadDynamicData({}, false);
        }
    // Only the first race and the last open one are loaded with their teams. The teams of the
    // others are read when they are needed.
    if (!CompetitionStateDataList.empty() && !CompetitionStateDataList.front().empty())
        CompetitionStateDataList.front().front()->LoadDynamicData();
    if (const CompetitionStatePtr last = GetLastUnlockedCompetition()) {
        last->LoadDynamicData();
        SelectedSeason = last->SeasonNumber;
    }
    CareerProgressTransition2019::CheckCareerProgressTransition();
    OpenResults::Restore();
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

EtapeDataPtr CareerStateData::GetSelectedStage() const {
    if (const CompetitionStatePtr race = GetCurrentCompetition())
        for (const EtapeDataPtr& stage : race->EtapesDataList)
            if (stage->StaticData->EtapeId == SelectedEtapeId)
                return stage;
    return nullptr;
}

CompetitionPtr CareerStateData::FindCompetitionStaticData(int competitionId) const {
    return FindBy(StaticData.Competitions, &CompetitionStaticData::CompetitionId, competitionId);
}

CompetitionStatePtr CareerStateData::GetLastUnlockedCompetition(bool recalculate) {
    const int stars = GetStarsAmount(); // first, since new stars may have opened the next race
    if (!recalculate && LastUnlockedCompetition)
        return LastUnlockedCompetition;
    CompetitionStatePtr last = GetCompetition(1, Globals::FIRST_COMPETITION_ID);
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
    // A time trial is calculated, not ridden, so taking part is enough.
    return objectives->GetAchievedStarsAllTime() > 0 ||
           (IsTimeTrial(objectives->EtapeDataReference->StaticData->Type) &&
            objectives->BeTopXRank > 0);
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
    constexpr int STARS_OF_STAGE = OBJECTIVE_TIERS - 1;
    std::size_t stages = 0;
    for (const CompetitionPtr& race : StaticData.Competitions)
        stages += race->EtapeStaticDataList.size();
    return int(stages) * STARS_OF_STAGE * std::clamp(season, 0, Globals::SEASONS_COUNT);
}

int CareerStateData::GetLastCompetitionRewardCoins() {
    const CompetitionStatePtr race = GetLastUnlockedCompetition();
    const EtapeDataPtr stage = race ? race->GetLastUnlockedEtapeData() : nullptr;
    if (!stage || stage->StaticData->ObjectivesStaticData.FirstTryRewardsTiers.empty())
        return DEFAULT_REWARD_COINS;
    // The race's own season counts: the selected one may belong to an old stage whose result the
    // player has not seen yet.
    return RewardSoftCurrency(*stage->StaticData->ObjectivesStaticData.FirstTryRewardsTiers.back(),
                              race->SeasonNumber);
}

void CareerStateData::SendWinRatioAnalytics(bool onLaunch) {
    if (const CompetitionStatePtr race = GetLastUnlockedCompetition())
        SendWinRatioAnalytics(*race, onLaunch);
}

void CareerStateData::SendWinRatioAnalytics(const CompetitionStateData& race, bool onLaunch) {
    const EtapeDataPtr stage = race.GetLastUnlockedEtapeData();
    const int tries = PlayerProfile::Instance().GetCareerStageTriesCount();
    if (!stage || (onLaunch && tries < TRIES_WORTH_TELLING))
        return;
    const float ratio = onLaunch ? 1 : tries < 1 ? 0 : float(tries - 1) / float(tries);
    const std::string where = fmt::format(
        "{}:Stage_{}", ReplaceAll(race.StaticData->NameLocalizationId, "ID_COMPETITION_NAME_", ""),
        stage->StaticData->EtapeId);
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("CareerWinRatio:" + where, ratio);
    if (!onLaunch)
        analytics.Design("CareerPlayTries:" + where, tries);
}

void CareerStateData::HandleWinRatioAnalytics(bool reset) {
    PlayerProfile::Instance().SetCareerStageTriesCount(reset);
}

// Other records ask for the career while they load, so the old one is dropped before them. The new
// one is filled later.
DYNAMIC_DATA(CAREER_RECORD) {
    *career = nullptr;
}

DYNAMIC_DATA(CAREER) {
    Career().Init(true);
}

CareerStateData& Career() {
    return GameDataManager::Instance().CareerStateData();
}

} // namespace Kwy
