#include "career/CompetitionStateData.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"

#include <algorithm>

namespace Kwy {

static TeamDataPtr FindPlayerTeam(const std::vector<TeamDataPtr>& teams) {
    const auto found = std::find_if(teams.begin(), teams.end(),
                                    [](const TeamDataPtr& team) { return team->IsPlayerTeam; });
    return found == teams.end() ? nullptr : *found;
}

const std::vector<CyclistDataPtr>& CompetitionStateData::TourCyclists() {
    if (tourCyclists.empty())
        for (const TeamDataPtr& team : TourTeams)
            tourCyclists.insert(tourCyclists.end(), team->Cyclists.begin(), team->Cyclists.end());
    return tourCyclists;
}

void CompetitionStateData::Init() {
    InitIfNeeded();
    Reset(SeasonNumber);
}

void CompetitionStateData::InitIfNeeded() {
    if (EtapesDataList.empty())
        for (const EtapePtr& stage : StaticData->EtapeStaticDataList)
            EtapesDataList.push_back(std::make_shared<EtapeData>(stage, shared_from_this()));
    if (StageObjectives.empty())
        for (const EtapeDataPtr& stage : EtapesDataList)
            StageObjectives.push_back(std::make_shared<EtapeObjectivesData>(stage));
}

void CompetitionStateData::Reset(int season) {
    SeasonNumber = season;
    EnergyToRefill = false;
    for (const EtapeDataPtr& stage : EtapesDataList)
        stage->Reset();
    for (const TeamDataPtr& team : TourTeams)
        team->Reset();
    tourCyclists.clear();
    if (!PlayerTeam)
        PlayerTeam = FindPlayerTeam(TourTeams);
}

void CompetitionStateData::InitializeWithTeam(const TeamDataPtr& teamData, bool saveData) {
    Reset(SeasonNumber);
    PlayerTeam = teamData ? teamData->Clone() : TeamData::Create(nullptr, true, false);
    TourTeams = {PlayerTeam};
    const std::vector<TeamPtr>& teams = GameDataManager::Instance().TeamsStaticDataList;
    for (const int id : GetParticipatingTeams()) {
        const auto rival = std::find_if(teams.begin(), teams.end(),
                                        [id](const TeamPtr& team) { return team->TeamId == id; });
        if (rival != teams.end())
            TourTeams.push_back(TeamData::Create(*rival, false, false));
    }
}

EtapeDataPtr CompetitionStateData::GetLastUnlockedEtapeData() const {
    for (const EtapeObjectivesPtr& stage : StageObjectives)
        if (!CareerStateData::IsStagePassed(stage.get()))
            return stage->EtapeDataReference;
    return EtapesDataList.empty() ? nullptr : EtapesDataList.back();
}

int CompetitionStateData::StarsToUnlock() const {
    return StaticData->RequiredStarsToUnlock +
           StaticData->RequiredStarsToUnlockSeasonIncrement * (SeasonNumber - 1);
}

int CompetitionStateData::GetAmountOfGatheredStars() const {
    int stars = 0;
    for (const EtapeObjectivesPtr& stage : StageObjectives)
        stars += stage->GetAchievedStarsAllTime();
    return stars;
}

} // namespace Kwy
