#pragma once

#include "backend/model/Profile.h"

#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class TeamData;
struct MultiplayerPlayerStaticData;
struct StartingTeam;

// Another player as a race meets him.
struct WeeklyEventPlayer {
    std::string Id; // of his profile; empty for an invented one
    std::string Name;
    int TeamRating = 0, BikeLevel = 0;
    std::shared_ptr<TeamData> Team;
    bool HeadToHeadRival = false;
};

// Reads another player's team; nothing else may. Its strength is the rating that he has published:
// his riders come without training, bikes and camp, so their skills are raised to that. None for
// what no game of ours would write.
std::optional<WeeklyEventPlayer> ReadOpponent(const Larkvane::Orbitune::Entities::Profile& profile);
WeeklyEventPlayer InventedOpponent(const MultiplayerPlayerStaticData& invented);

// A short race is decided by one sprint, which a player times by hand while his rivals ride by
// rule. This makes them stronger, in the race alone.
void StrengthenForSprint(StartingTeam& rival);

// Each team without a jersey of its own wears one by its name; below 1: none.
int GetJerseyIdForMultiplayerPlayerWithName(const std::string& name);
std::string KnownNationality(const std::string& name); // or empty

// The mean value of an invented team's riders, worked out once.
float GetTeamValue(const MultiplayerPlayerStaticData& invented);

} // namespace Kwy
