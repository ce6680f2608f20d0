#include "backend/model/Boards.h"
#include "integration/OrbituneManager.h"

// Leagues and duels as they are on a player's first day: not there yet. Each of these goes when its
// manager comes.
namespace Kwy {

void OrbituneManager::ResetLeagues() {}
void OrbituneManager::SetupLeagues() {}
void OrbituneManager::CheckLeagueSeasonEnd() {}
TimeSpan OrbituneManager::GetLeagueSeasonEndTime() {
    return {};
}
std::shared_ptr<Entities::League> OrbituneManager::GetPlayerLeague() {
    return nullptr;
}
bool OrbituneManager::IsPlayerNotAssignedToLeague() {
    return true;
}
bool OrbituneManager::AllLeaguesDataInitialized() {
    return false;
}
int OrbituneManager::GetPlayerLeagueRank() {
    return -1;
}
std::shared_ptr<Entities::LeagueLeaderboard> OrbituneManager::GetMainLeagueLeaderboard() {
    return nullptr;
}
std::vector<Entities::Score> OrbituneManager::GetPlayerLeagueGroupScores() {
    return {};
}
std::vector<Entities::Score> OrbituneManager::GetBestLeaguePlayersScores() {
    return {};
}

void OrbituneManager::SetupHeadToHead() {}
bool OrbituneManager::AllHeadToHeadDataInitialized() {
    return false;
}
OrbituneManager::RivalPtr OrbituneManager::GetCurrentHeadToHeadRival() {
    return nullptr;
}
std::vector<OrbituneManager::RivalPtr> OrbituneManager::GetCurrentRivalsData() {
    return {};
}
int OrbituneManager::GetHeadToHeadMatchesAwaiting() {
    return 0;
}
bool OrbituneManager::ShouldBlockNewHeadToHeadRivals() {
    return false;
}
void OrbituneManager::SetupHeadToHeadResultPopupIfNeeded() {}
void OrbituneManager::UpdateHeadToHead() {}

} // namespace Kwy
