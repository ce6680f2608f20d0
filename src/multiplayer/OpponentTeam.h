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

// The only door for another player's team. What he has published decides how strong it is: his
// cards alone know nothing of training, bikes and camp, so their skills are raised to his rating.
// None for what no game of ours would write.
std::optional<WeeklyEventPlayer> ReadOpponent(const Larkvane::Orbitune::Entities::Profile& profile);
WeeklyEventPlayer InventedOpponent(const MultiplayerPlayerStaticData& invented);

// In a short race everything hangs on one sprint, which a player times by hand while his rivals
// ride by rule. This makes up for it, on the road alone.
void StrengthenForSprint(StartingTeam& rival);

// Each team without a jersey of its own wears one by its name; below 1: none.
int GetJerseyIdForMultiplayerPlayerWithName(const std::string& name);
std::string KnownNationality(const std::string& name); // or empty

// The mean value of an invented team's riders, worked out once.
float GetTeamValue(const MultiplayerPlayerStaticData& invented);

} // namespace Kwy
