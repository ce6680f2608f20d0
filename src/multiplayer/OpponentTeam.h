#pragma once

#include "backend/model/Profile.h"

#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class TeamData;
struct MultiplayerPlayerStaticData;
struct StartingTeam;

// Another player as an opponent in a race.
struct WeeklyEventPlayer {
    std::string Id; // the id of his profile; empty for an invented player who is no rival
    std::string Name;
    int TeamRating = 0, BikeLevel = 0;
    std::shared_ptr<TeamData> Team;
    bool HeadToHeadRival = false;
};

// Reads another player's team, which all other code must do through this function. The team's
// strength is the rating that he has published: his riders come without training, bikes and camp,
// so their skills are raised to it. None for a profile that the game can't have written.
std::optional<WeeklyEventPlayer> ReadOpponent(const Larkvane::Orbitune::Entities::Profile& profile);
WeeklyEventPlayer InventedOpponent(const MultiplayerPlayerStaticData& invented);

// A short race is decided by one sprint. The player times it by hand, while his rivals follow
// rules. So this makes them stronger for the race.
void StrengthenForSprint(StartingTeam& rival);

// The jersey of a team without one of its own; it depends on the name. Below 1: none.
int GetJerseyIdForMultiplayerPlayerWithName(const std::string& name);
std::string KnownNationality(const std::string& name); // empty for an unknown one

// The mean value of an invented team's riders, calculated once.
float GetTeamValue(const MultiplayerPlayerStaticData& invented);

} // namespace Kwy
