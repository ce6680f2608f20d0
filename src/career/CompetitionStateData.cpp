#include "career/CompetitionStateData.h"

#include "base/Find.h"
#include "career/CareerStateData.h"
#include "career/EnergyRefill.h"
#include "career/OpenResults.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "online/FacebookManager.h"
#include "online/PlayerSide.h"
#include "online/SocialManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

namespace Kwy {

constexpr int MOST_DIFFERENT_PARTS = 5; // among the rewards of a race

static TeamDataPtr FindPlayerTeam(const std::vector<TeamDataPtr>& teams) {
    return FindWhere(teams, [](const TeamDataPtr& team) { return team->IsPlayerTeam; });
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

// Replaces a rider by a newcomer, who takes over the place with its energy, points and jerseys.
static CyclistDataPtr TakeOver(const CyclistData& old, const CyclistPtr& newcomer,
                               const TeamDataPtr& team) {
    const auto rider = std::make_shared<CyclistData>(newcomer, team);
    rider->Energy = old.Energy;
    rider->CombinedRankingPoints = old.CombinedRankingPoints;
    rider->JerseyType = old.JerseyType;
    rider->IsTimeRankingJerseyWearer = old.IsTimeRankingJerseyWearer;
    rider->IsSprintRankingJerseyWearer = old.IsSprintRankingJerseyWearer;
    rider->IsMountainRankingJerseyWearer = old.IsMountainRankingJerseyWearer;
    rider->IsAdditionalRankingJerseyWearer = old.IsAdditionalRankingJerseyWearer;
    rider->IsPlayerSelectedLeader = old.IsPlayerSelectedLeader;
    return rider;
}

// No rider rides against himself. If the player owns a rider of a rival team, that team gets
// another rider of the same speciality who is in no other team, of the same rarity if there is one
// left. True if a rider was replaced.
static bool LeaveOutPlayersRiders(const std::vector<TeamDataPtr>& teams) {
    bool changed = false;
    const std::vector<int> owned = PlayerInventory::Instance().BoughtCyclistsIds();
    std::set<int> taken(owned.begin(), owned.end());
    for (const TeamDataPtr& team : teams)
        for (const CyclistDataPtr& rider : team->Cyclists)
            taken.insert(rider->CyclistId());
    const auto& all = GameDataManager::Instance().CyclistsStaticDataList;
    for (const TeamDataPtr& team : teams) {
        if (team->IsPlayerTeam)
            continue;
        for (CyclistDataPtr& rider : team->Cyclists) {
            if (!Contains(owned, rider->CyclistId()))
                continue;
            const CyclistStaticData& old = *rider->StaticData;
            const auto find = [&](bool isAsRare) {
                return std::ranges::find_if(all, [&](const CyclistPtr& each) {
                    return each->Type == old.Type && !taken.contains(each->CyclistId) &&
                           (!isAsRare || each->LeagueLevel == old.LeagueLevel);
                });
            };
            auto other = find(true);
            if (other == all.end())
                other = find(false);
            if (other == all.end())
                continue;
            taken.insert((*other)->CyclistId);
            rider = TakeOver(*rider, *other, team);
            team->ResetCache();
            changed = true;
        }
    }
    return changed;
}

void CompetitionStateData::InitializeWithTeam(const TeamDataPtr& teamData, bool saveData) {
    Reset(SeasonNumber);
    PlayerTeam = teamData ? teamData->Clone() : TeamData::OfPlayer();
    TourTeams = {PlayerTeam};
    const std::vector<TeamPtr>& teams = GameDataManager::Instance().TeamsStaticDataList;
    for (const int id : GetParticipatingTeams())
        if (const TeamPtr rival = FindBy(teams, &TeamStaticData::TeamId, id))
            TourTeams.push_back(TeamData::OfComputer(rival));
    LeaveOutPlayersRiders(TourTeams);
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NONE);
    if (saveData)
        SaveDynamicData();
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        ReportToAnalytics("CareerStart", SeasonNumber);
}

void CompetitionStateData::ReportToAnalytics(const char* event, int level) const {
    FacebookManager::Instance().LogFacebookEvent(std::string(event) + "_" + StaticData->Name, {},
                                                 level);
    Phone::Current().analytics->Design(std::string(event) + ":" + StaticData->Name);
}

bool CompetitionStateData::ReplaceCyclist(int currentSelectedID, const CyclistDataPtr& newCyclist,
                                          bool saveData) {
    if (!PlayerTeam)
        return false;
    std::vector<CyclistDataPtr>& riders = PlayerTeam->Cyclists;
    if (currentSelectedID < 0 || std::size_t(currentSelectedID) >= riders.size()) {
        Log::Error(fmt::format("CompetitionStateData::ReplaceCyclist - wrong selected ID: {}, "
                               "cyclists count in the team: {}",
                               currentSelectedID, riders.size()));
        return false;
    }
    if (!newCyclist || !PlayerInventory::Instance().GetOwnedCyclist(newCyclist->CyclistId()))
        return false;
    EnergyRefill::End(); // it keeps riders by their positions
    CyclistDataPtr& place = riders[std::size_t(currentSelectedID)];
    place = TakeOver(*place, newCyclist->StaticData, PlayerTeam);
    if (saveData)
        SaveDynamicData();
    tourCyclists.clear();
    PlayerTeam->ResetCache();
    return true;
}

bool CompetitionStateData::TakeRidersOf(const TeamData& team) {
    if (!PlayerTeam)
        return false;
    const std::vector<CyclistDataPtr>& riders = PlayerTeam->Cyclists;
    const auto placeOf = [&riders](int cyclistId) {
        return std::ranges::find_if(riders, [cyclistId](const CyclistDataPtr& rider) {
            return rider->CyclistId() == cyclistId;
        });
    };
    bool changed = LeaveOutPlayersRiders(TourTeams); // he may have got one of their riders since
    if (changed)
        tourCyclists.clear();
    for (std::size_t i = 0; i < std::min(team.Cyclists.size(), riders.size()); ++i) {
        const CyclistDataPtr& next = team.Cyclists[i];
        if (riders[i]->CyclistId() == next->CyclistId())
            continue;
        if (const auto other = placeOf(next->CyclistId()); other != riders.end())
            SwapCyclists(i, std::size_t(other - riders.begin()));
        else if (!ReplaceCyclist(int(i), next, false))
            continue;
        changed = true;
    }
    return changed;
}

// Riders who change places keep what they have won and spent. The leader's place stays.
void CompetitionStateData::SwapCyclists(std::size_t a, std::size_t b) {
    EnergyRefill::End(); // it keeps riders by their positions
    std::vector<CyclistDataPtr>& riders = PlayerTeam->Cyclists;
    std::swap(riders[a], riders[b]);
    std::swap(riders[a]->IsPlayerSelectedLeader, riders[b]->IsPlayerSelectedLeader);
    const auto row = std::size_t(std::ranges::find(TourTeams, PlayerTeam) - TourTeams.begin());
    for (const EtapeDataPtr& stage : EtapesDataList)
        if (row < stage->Rankings.size()) {
            TeamRankingData& results = stage->Rankings[row];
            std::swap(results.Time[a], results.Time[b]);
            std::swap(results.SprintPoints[a], results.SprintPoints[b]);
            std::swap(results.MountainPoints[a], results.MountainPoints[b]);
        }
    tourCyclists.clear();
    PlayerTeam->ResetCache();
}

// --- Saving

std::string CompetitionStateData::GetSaveTag(int season, int competitionId) {
    return fmt::format("CC2_S{:02}_{}", season, competitionId);
}

static std::string LocalKey(const CompetitionStateData& race) {
    return race.GetSaveTag() + "_LOC_" + PlayerSide::ProfileId();
}

void CompetitionStateData::SaveDynamicData(Callback<> callback, bool save) {
    if (RunningLesson::IsMandatoryTutorialInProgress()) {
        callback();
        return;
    }
    if (!TourTeams.empty()) // else they are on the phone and were never read
        SaveLocalPart();
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetProperty(GetSaveTag(), SaveToJsonObject());
    // With any callback the profile is pushed at once.
    profile.UpdateProfile(save && !callback ? Callback<>(profile.Bind([] {})) : callback);
}

void CompetitionStateData::LoadDynamicData(Callback<> callback, bool loadAll) {
    if (loadAll)
        LoadLocalPart();
    const Value record = PlayerProfile::Instance().GetProperty(GetSaveTag());
    if (!loadAll && !record.IsNone() && !record.IsObject()) // logged once, when the career loads
        Log::Warning("CompetitionStateData::LoadDynamicData - " + GetSaveTag() +
                     " is unreadable and counts as empty");
    LoadFromJsonObject(record);
    callback();
}

void CompetitionStateData::LoadLocalPart() {
    const auto text = Phone::Current().saves->Read(LocalKey(*this));
    if (!text)
        return;
    try {
        LoadTeamsAndRankingsFromJsonObject(ParseJson(*text));
    } catch (const Error& error) {
        Log::Warning("CompetitionStateData::LoadLocalPart - the teams of " + GetSaveTag() +
                     " are made anew: " + error.Message());
        TourTeams.clear();
        PlayerTeam = nullptr;
    }
}

void CompetitionStateData::SaveLocalPart() const {
    Phone::Current().saves->Write(LocalKey(*this), WriteJson(SaveTeamsAndRankingsToJsonObject()));
}

// The key of a value that belongs to the stage, or the team, with this number.
static std::string StageKey(char what, std::size_t number) {
    return fmt::format("{}{:02}", what, number);
}

Value CompetitionStateData::SaveToJsonObject() const {
    Value json = Value::Object({{"S", SeasonNumber}});
    if (EnergyToRefill)
        json.Set("E", 1);
    if (RewardsClaimed)
        json.Set("RC", 1);
    for (std::size_t i = 0; i < StageObjectives.size(); ++i) {
        const EtapeObjectivesData& stage = *StageObjectives[i];
        const std::pair<char, int> values[] = {{'Q', stage.StarsReceived_Masked},
                                               {'P', stage.BeTopXRank},
                                               {'S', stage.SprintPointsGathered},
                                               {'M', stage.MountainPointsGathered}};
        for (const auto& [what, value] : values)
            if (value > 0)
                json.Set(StageKey(what, i + 1), value);
    }
    return json;
}

void CompetitionStateData::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    SeasonNumber = json["S"].IntOr(1);
    EnergyToRefill = json["E"].IntOr(0) == 1;
    RewardsClaimed = json["RC"].IntOr(0) == 1;
    for (std::size_t i = 0; i < StageObjectives.size(); ++i) {
        EtapeObjectivesData& stage = *StageObjectives[i];
        const auto read = [&](char what) { return json[StageKey(what, i + 1)].IntOr(0); };
        stage.StarsReceived_Masked = read('Q');
        stage.BeTopXRank = read('P');
        stage.SprintPointsGathered = read('S');
        stage.MountainPointsGathered = read('M');
    }
    *CareerStateData::RecalculatePlayerStars = true;
}

Value CompetitionStateData::SaveTeamsAndRankingsToJsonObject() const {
    Value json = Value::Object();
    for (std::size_t i = 0; i < TourTeams.size(); ++i)
        json.Set(StageKey('T', i), TourTeams[i]->SaveToJson(true, false));
    for (std::size_t i = 0; i < EtapesDataList.size(); ++i)
        json.Set(StageKey('E', i), EtapesDataList[i]->SaveToJson());
    return json;
}

void CompetitionStateData::LoadTeamsAndRankingsFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    TourTeams.clear();
    for (std::size_t i = 0; i < Globals::MAX_TEAMS_IN_CAREER && json.Has(StageKey('T', i)); ++i) {
        TourTeams.push_back(TeamData::OfPlayer()); // until its record says whose it is
        TourTeams.back()->LoadFromJson(json[StageKey('T', i)].ToText());
    }
    for (std::size_t i = 0; i < EtapesDataList.size() && json.Has(StageKey('E', i)); ++i)
        EtapesDataList[i]->LoadFromJson(json[StageKey('E', i)].ToText());
    PlayerTeam = FindPlayerTeam(TourTeams);
    tourCyclists.clear();
}

// --- The end of a stage, and of the race

void CompetitionStateData::ClaimCompetitionRewards(Callback<> callback) {
    if (RewardsClaimed)
        return;
    // All in one frame, so that it is saved together. The rewards are owed and arrive by
    // themselves.
    RewardsClaimed = true;
    SaveDynamicData();
    PlayerState().GrantXP(OfSeason(StaticData->XpReward, SeasonNumber), {}, false);
    MixedReward reward;
    reward.softCurrency = OfSeason(StaticData->SoftCurrencyReward, SeasonNumber);
    reward.hardCurrency = OfSeason(StaticData->HardCurrencyReward, SeasonNumber);
    reward.bikeParts = BikeManager::RandomizeBikePartRewards(
        {OfSeason(StaticData->BikePartsReward, SeasonNumber), MOST_DIFFERENT_PARTS});
    reward.showsBikeParts = true;
    reward.packName = OfSeason(StaticData->PackReward, SeasonNumber);
    reward.analyticEventType = "CompetitionReward";
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(
        reward, callback, App::Current().Runner().Bind([callback](ErrorPtr) { callback(); }),
        GetSaveTag());
}

void CompetitionStateData::HandleStageEnd(std::int64_t etapeId, CompetitionStatePtr reached) {
    if (!reached)
        reached = Career().GetLastUnlockedCompetition();
    const EtapeDataPtr frontier = GetLastUnlockedEtapeData();
    if (reached.get() == this && (!frontier || frontier->StaticData->EtapeId == etapeId)) {
        CareerStateData::SendWinRatioAnalytics(*this, false);
        Career().HandleWinRatioAnalytics(true);
    }
    if (!StageObjectives.empty() && etapeId == EtapesDataList.back()->StaticData->EtapeId &&
        StageObjectives.back()->GetAchievedStarsAllTime() > 0)
        Finished(reached ? reached->SeasonNumber : 0);
    OpenResults::StageEnded(*this, etapeId);
}

void CompetitionStateData::Finished(int seasonReached) {
    ReportToAnalytics("CareerFinish", seasonReached);
    if (StaticData->CompetitionId == SocialManager::COMPETITION_OF_ACHIEVEMENTS)
        SocialManager::Instance().ReportAchievement(ChallengeType::KWY_COMPETITION_FINISHED);
}

EtapeObjectivesPtr CompetitionStateData::FindObjectives(std::int64_t etapeId) const {
    for (const EtapeObjectivesPtr& stage : StageObjectives)
        if (stage->EtapeDataReference->StaticData->EtapeId == etapeId)
            return stage;
    return nullptr;
}

EtapeDataPtr CompetitionStateData::GetLastUnlockedEtapeData() const {
    for (const EtapeObjectivesPtr& stage : StageObjectives)
        if (!CareerStateData::IsStagePassed(stage.get()))
            return stage->EtapeDataReference;
    return EtapesDataList.empty() ? nullptr : EtapesDataList.back();
}

int CompetitionStateData::StarsToUnlock() const {
    // A race that was open stays open, even if a newer table asks for more stars: the player has
    // begun it, or was paid for the race before it.
    const CompetitionStatePtr before =
        Career().FindPreviousCompetition(SeasonNumber, StaticData->CompetitionId);
    if ((!StageObjectives.empty() && StageObjectives.front()->BeTopXRank > 0) ||
        (before && before->RewardsClaimed))
        return 0;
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
