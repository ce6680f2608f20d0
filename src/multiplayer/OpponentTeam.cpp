#include "multiplayer/OpponentTeam.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "data/GameDataManager.h"
#include "race/engine/RaceSetup.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

namespace Kwy {

using Larkvane::Orbitune::Entities::Profile;

namespace {

constexpr float HIGHEST_SKILL = 300;
constexpr int HIGHEST_RATING = 1000;     // higher than any team's
constexpr std::size_t LONGEST_NAME = 60; // bytes; the game's own names are shorter

// Raises the riders' skills until the team has this rating.
void RaiseTo(int rating, TeamData& team) {
    const float value = team.GetValue();
    const float factor = value > 0 ? std::max(1.0f, float(rating) / value) : 1;
    for (const CyclistDataPtr& rider : team.Cyclists) {
        CyclistStaticData strengths = *rider->StaticData;
        for (CyclistSkillsSetStaticData* skill : strengths.All()) {
            skill->FlatMainEffect = std::min(HIGHEST_SKILL, skill->FlatMainEffect * factor);
            skill->MountainMainEffect = std::min(HIGHEST_SKILL, skill->MountainMainEffect * factor);
        }
        rider->OverrideParameters(strengths);
    }
    team.SetOverridenTeamValue(float(rating));
}

// Whether the team has five known riders, each only once.
bool IsWhole(const TeamData& team) {
    std::set<int> ids;
    for (const CyclistDataPtr& rider : team.Cyclists)
        if (rider->StaticData)
            ids.insert(rider->CyclistId());
    return ids.size() == TeamData::CYCLISTS && team.Cyclists.size() == TeamData::CYCLISTS;
}

} // namespace

int GetJerseyIdForMultiplayerPlayerWithName(const std::string& name) {
    constexpr int JERSEYS = 28, PLAIN = 23;
    return name.empty() ? PLAIN
                        : (int(static_cast<unsigned char>(name.front())) - 64) % JERSEYS + 1;
}

std::string KnownNationality(const std::string& name) {
    const auto& flags = GameDataManager::Instance().FlagsStaticDataList;
    return Contains(flags, name) ? name : "";
}

std::optional<WeeklyEventPlayer> ReadOpponent(const Profile& profile) {
    if (!profile.Properties)
        return {};
    const Value& properties = *profile.Properties;
    try {
        WeeklyEventPlayer player;
        player.Id = profile.Id.value_or("");
        player.Name = properties.At("UniqueTeamName").ToText();
        player.TeamRating = properties.At("TeamRating").ToInt();
        player.BikeLevel = std::clamp(properties.At("BikeLevel").ToInt(), 0, 1000);
        if (player.Name.empty() || player.Name.size() > LONGEST_NAME || player.TeamRating < 1 ||
            player.TeamRating > HIGHEST_RATING || !properties.At("MultiTeam").IsObject())
            return {};
        player.Team = TeamData::OfOpponent(std::vector<int>{1, 1, 1, 1, 1});
        player.Team->LoadFromJsonObject(properties["MultiTeam"],
                                        GetJerseyIdForMultiplayerPlayerWithName(player.Name));
        player.Team->IsPlayerTeam = false;
        player.Team->IsMultiplayer = true;
        player.Team->StaticData = nullptr;
        player.Team->MultiplayerOpponentTeamNationality =
            KnownNationality(player.Team->MultiplayerOpponentTeamNationality);
        if (!IsWhole(*player.Team))
            return {};
        RaiseTo(player.TeamRating, *player.Team);
        player.Team->MultiplayerOpponentName = player.Name;
        player.Team->SetOverridenBikeUpgradeLevels(player.BikeLevel);
        return player;
    } catch (const Error& error) {
        Log::Info("ReadOpponent - " + profile.Id.value_or("") +
                  " is left out: " + error.FullText());
        return {};
    }
}

void StrengthenForSprint(StartingTeam& rival) {
    const float factor = GameDataManager::Instance().GetSimpleDataFloat("rival_strength", 1);
    for (StartingRider& rider : rival.Riders)
        for (CyclistSkillsSetStaticData* skill : rider.Skills.All()) {
            skill->FlatMainEffect *= factor;
            skill->MountainMainEffect *= factor;
        }
}

static std::vector<int> RidersOf(const MultiplayerPlayerStaticData& invented) {
    return {invented.Cyclist1Id, invented.Cyclist2Id, invented.Cyclist3Id, invented.Cyclist4Id,
            invented.Cyclist5Id};
}

WeeklyEventPlayer InventedOpponent(const MultiplayerPlayerStaticData& invented) {
    WeeklyEventPlayer player;
    player.Name = invented.Name;
    player.TeamRating = int(GetTeamValue(invented));
    player.BikeLevel = 1;
    player.Team = TeamData::OfOpponent(RidersOf(invented),
                                       GetJerseyIdForMultiplayerPlayerWithName(invented.Name));
    RaiseTo(player.TeamRating, *player.Team);
    player.Team->MultiplayerOpponentName = player.Name;
    player.Team->SetOverridenBikeUpgradeLevels(player.BikeLevel);
    return player;
}

// Calculated as for all teams. Otherwise matchmaking would choose much stronger opponents.
float GetTeamValue(const MultiplayerPlayerStaticData& invented) {
    static const PerRun<std::map<int, float>> known;
    const auto before = known->find(invented.Id);
    if (before != known->end())
        return before->second;
    bool isWhole = true;
    std::string report;
    for (const int id : RidersOf(invented)) {
        const bool isKnown = FindCyclistStaticData(id) != nullptr;
        isWhole &= isKnown;
        report += fmt::format("{}{}{}", report.empty() ? "" : ")(", id, isKnown ? "-OK" : "-NULL");
    }
    if (!isWhole)
        Log::Error("TournamentFakePlayerStaticData::GetTeamValue - couldnt found one or more "
                   "cyclists!(" +
                   report + ")");
    return (*known)[invented.Id] =
               isWhole ? TeamData::OfOpponent(RidersOf(invented))->GetValue() : 0;
}

} // namespace Kwy
