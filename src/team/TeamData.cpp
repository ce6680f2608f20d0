#include "team/TeamData.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Sorting.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr const char* DEFAULT_NATIONALITY = "FRANCE";

TeamDataPtr TeamData::Create(TeamPtr data, bool isPlayerTeam, bool isMultiplayerTeam,
                             const CyclistIds& cyclistIds, int multiForcedJerseyId) {
    const TeamDataPtr team(new TeamData);
    team->StaticData = std::move(data);
    team->IsPlayerTeam = isPlayerTeam;
    team->IsMultiplayer = isMultiplayerTeam;
    team->multiForcedJerseyId = multiForcedJerseyId;
    if (isMultiplayerTeam && multiForcedJerseyId > 0)
        team->MultiplayerOpponentTeamJersey = FindJersey(multiForcedJerseyId);
    team->Reset(cyclistIds);
    return team;
}

void TeamData::Reset(const CyclistIds& cyclistIds) {
    MultiplayerOpponentName = NO_NAME;
    MultiplayerOpponentTeamNationality = DEFAULT_NATIONALITY;
    overridenOpponentTeamValue = -1;
    overridenOpponentBikeLevels.reset();
    ResetCache();
    InitIfNeeded(cyclistIds);
}

std::vector<CyclistPtr> TeamData::PickCyclists(const CyclistIds& cyclistIds) const {
    if (StaticData)
        return StaticData->CyclistsStaticDataReferencesList;
    std::vector<CyclistPtr> picked;
    if (cyclistIds) {
        if (cyclistIds->size() != CYCLISTS)
            Log::Error("TeamData::InitIfNeeded error - wrong lenght of cyclistIds array!");
        for (const int id : *cyclistIds) {
            if (CyclistPtr rider = FindCyclistStaticData(id))
                picked.push_back(std::move(rider));
            else
                Log::Error(fmt::format("Cyclist with ID {} dosnt exist!", id));
        }
    } else if (IsPlayerTeam) {
        const std::vector<int> owned = PlayerInventory::Instance().BoughtCyclistsIds();
        if (owned.size() < CYCLISTS)
            Log::Error(fmt::format(
                "TeamData::InitIfNeeded error - wrong count of bought cyclists: {}", owned.size()));
        for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
            if (Contains(owned, rider->CyclistId))
                picked.push_back(rider);
        SortBy(picked, [](const CyclistPtr& rider) { return rider->LeagueLevel; }, true);
        // Rider 2 is the spare one of the first six, except in the lesson about buying riders.
        if (!*RunningLesson::OUTGAME_TUTORIAL_II && picked.size() > CYCLISTS)
            std::erase_if(picked, [](const CyclistPtr& rider) { return rider->CyclistId == 2; });
    }
    return picked;
}

void TeamData::InitIfNeeded(const CyclistIds& cyclistIds) {
    std::vector<CyclistPtr> picked = PickCyclists(cyclistIds);
    if (picked.size() < CYCLISTS) {
        Log::Error(
            fmt::format("TeamData::InitIfNeeded - not enough cyclists! - {}", picked.size()));
        const std::vector<CyclistPtr>& all = GameDataManager::Instance().CyclistsStaticDataList;
        for (std::size_t place = picked.size(); place < CYCLISTS && place < all.size(); ++place)
            picked.push_back(all[place]);
        if (picked.size() < CYCLISTS)
            Log::Error(fmt::format("TeamData::InitIfNeeded - wrong amount of cyclist for the team, "
                                   "IsPlayerTeam: {}, IsMultiplayer:{}",
                                   Value(IsPlayerTeam).ToText(), Value(IsMultiplayer).ToText()));
    }
    picked.resize(std::min(picked.size(), std::size_t(CYCLISTS)));
    Cyclists.clear();
    for (CyclistPtr& rider : picked)
        Cyclists.push_back(std::make_shared<CyclistData>(std::move(rider), shared_from_this()));
    if (!Cyclists.empty())
        Cyclists.front()->IsPlayerSelectedLeader = true;
}

TeamDataPtr TeamData::Clone() const {
    return Create(StaticData, IsPlayerTeam, IsMultiplayer,
                  Cyclists.empty() ? CyclistIds() : GetCyclistIdsArray());
}

std::string TeamData::Name() const {
    if (IsPlayerTeam)
        return PlayerState().PlayerDefinedTeamName();
    return StaticData ? StaticData->Name : MultiplayerOpponentName;
}

std::string TeamData::Nationality() const {
    if (IsPlayerTeam)
        return PlayerState().PlayerDefinedTeamNationality();
    if (IsMultiplayer)
        return MultiplayerOpponentTeamNationality;
    return StaticData ? StaticData->Nationality : DEFAULT_NATIONALITY;
}

JerseyPtr TeamData::Jersey() const {
    if (IsPlayerTeam)
        return PlayerState().PlayerDefinedTeamJersey();
    if (IsMultiplayer)
        return MultiplayerOpponentTeamJersey;
    return StaticData ? StaticData->JerseyStaticDataReference : nullptr;
}

float TeamData::GetValue() const {
    if (overridenOpponentTeamValue >= 0)
        return overridenOpponentTeamValue;
    if (teamValueCache < 0) {
        float sum = 0;
        for (const CyclistDataPtr& rider : Cyclists)
            sum += rider->GetOverallValue();
        teamValueCache = sum / CYCLISTS;
    }
    return teamValueCache;
}

int TeamData::GetValueAsInteger() const {
    return int(Up(GetValue()));
}

void TeamData::SetOverridenBikeUpgradeLevels(int bikeLevel) {
    overridenOpponentBikeLevels = std::vector<int>(CYCLISTS, bikeLevel / CYCLISTS);
}

void TeamData::SetOverridenBikeUpgradeLevels(std::vector<int> bikeLevels) {
    overridenOpponentBikeLevels = std::move(bikeLevels);
}

float TeamData::TotalTime() const {
    float sum = 0;
    for (const CyclistDataPtr& rider : Cyclists)
        sum += rider->TotalTime();
    return sum;
}

std::vector<int> TeamData::GetCyclistIdsArray() const {
    std::vector<int> ids(CYCLISTS, 1);
    for (std::size_t slot = 0; slot < ids.size() && slot < Cyclists.size(); ++slot)
        if (Cyclists[slot]->StaticData)
            ids[slot] = Cyclists[slot]->CyclistId();
    return ids;
}

std::string TeamData::SaveToJson(bool skipMultiNationality,
                                 bool saveTrainingAndBikeForMultiplayer) const {
    return WriteJson(SaveInternal(skipMultiNationality, saveTrainingAndBikeForMultiplayer, false));
}

Value TeamData::SaveToJsonObject(bool skipMultiNationality,
                                 bool saveTrainingAndBikeForMultiplayer) const {
    return SaveInternal(skipMultiNationality, saveTrainingAndBikeForMultiplayer, true);
}

Value TeamData::SaveInternal(bool skipMultiNationality, bool forMultiplayer, bool asObjects) const {
    Value json = Value::Object();
    if (IsPlayerTeam && !forMultiplayer)
        json.Set("IsPlayer", "True");
    if (IsMultiplayer)
        json.Set("IsMulti", "True");
    if (StaticData)
        json.Set("Data", std::to_string(StaticData->TeamId));
    for (std::size_t slot = 0; slot < CYCLISTS; ++slot) {
        Value rider;
        if (slot < Cyclists.size())
            rider = asObjects ? Cyclists[slot]->SaveToJsonObject(forMultiplayer)
                              : Value(Cyclists[slot]->SaveToJson(forMultiplayer));
        json.Set(fmt::format("C_{}", slot), std::move(rider));
    }
    if (!skipMultiNationality) {
        if (MultiplayerOpponentName != NO_NAME)
            json.Set("MultiName", MultiplayerOpponentName);
        if (const std::string nationality = Nationality(); !nationality.empty())
            json.Set("MultiNationality", nationality);
        if (MultiplayerOpponentTeamJersey)
            json.Set("MultiJersey", std::to_string(MultiplayerOpponentTeamJersey->JerseyDataId));
    }
    return json;
}

void TeamData::LoadFromJson(std::string_view json, int forcedJerseyId) {
    Value decoded;
    try {
        decoded = ParseJson(json);
    } catch (const FormatError&) {
        // `decoded` is none then: the team stays as it is, and only gets a jersey if it has none.
    }
    LoadFromJsonObject(decoded, forcedJerseyId);
}

void TeamData::LoadFromJsonObject(const Value& json, int forcedJerseyId) {
    if (json.IsNone())
        ApplyForcedJersey(forcedJerseyId);
    if (!json.IsObject())
        return;
    IsPlayerTeam = json["IsPlayer"].ToBool();
    IsMultiplayer = json["IsMulti"].ToBool();
    const int teamId = json["Data"].ToInt();
    const std::vector<TeamPtr>& teams = GameDataManager::Instance().TeamsStaticDataList;
    const bool isKnown = !IsPlayerTeam && teamId >= 1 && std::size_t(teamId) <= teams.size();
    StaticData = isKnown ? teams[std::size_t(teamId - 1)] : nullptr;

    for (std::size_t slot = 0; slot < CYCLISTS; ++slot) {
        const Value* rider = json.Find(fmt::format("C_{}", slot));
        if (!rider)
            break;
        if (slot == Cyclists.size())
            Cyclists.push_back(std::make_shared<CyclistData>(nullptr, shared_from_this()));
        if (rider->IsText())
            Cyclists[slot]->LoadFromJson(rider->Text());
        else
            Cyclists[slot]->LoadFromJsonObject(*rider);
    }
    if (!Cyclists.empty() && std::ranges::none_of(Cyclists, [](const CyclistDataPtr& rider) {
            return rider->IsPlayerSelectedLeader;
        }))
        Cyclists.front()->IsPlayerSelectedLeader = true;

    const Value* name = json.Find("MultiName");
    MultiplayerOpponentName = name ? name->ToText() : NO_NAME;
    MultiplayerOpponentTeamNationality = json["MultiNationality"].ToText();
    if (const Value* jersey = json.Find("MultiJersey"))
        MultiplayerOpponentTeamJersey = FindJersey(jersey->ToInt());
    ApplyForcedJersey(forcedJerseyId);
}

void TeamData::ApplyForcedJersey(int forcedJerseyId) {
    if (Jersey())
        return;
    const int jerseyId = forcedJerseyId < 0 ? multiForcedJerseyId : forcedJerseyId;
    MultiplayerOpponentTeamJersey = IsMultiplayer && jerseyId > 0 ? FindJersey(jerseyId) : nullptr;
}

void ResetTeamValues() {
    for (const TeamDataPtr& team : PlayerState().TeamDataList)
        team->ResetCache();
    for (const auto& season : Career().CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season)
            if (race->PlayerTeam)
                race->PlayerTeam->ResetCache();
}

} // namespace Kwy
