#include "online/SocialManager.h"

#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Phone.h"

#include <vector>

namespace Kwy {

namespace {

constexpr int RANKINGS = 4, STAGES = 21; // boards for the whole race, then one a stage

GameServices& Services() {
    return *Phone::Current().gameServices;
}

} // namespace

std::optional<std::string> SocialLeaderboardsAndAchievementsIDs::GetLeaderboardId(JerseyType type,
                                                                                  int stageId) {
    if (stageId > STAGES || (stageId < 1 && int(type) >= RANKINGS))
        return {};
    const auto place = std::size_t(stageId < 1 ? int(type) : RANKINGS + stageId - 1);
    const std::vector<std::string> ids = Split(Setting("PlatformBoards"), ' ');
    return place < ids.size() ? std::optional(ids[place]) : std::nullopt;
}

using SocialLeaderboardsAndAchievementsIDs::GetLeaderboardId;

void SocialManager::ProcessAuthentication(bool success) {
    hasUser = success;
    if (!success) {
        Log::Warning("SocialManager - Failed to authenticate social platform.");
        return;
    }
    Log::Info("User logged in - id: " + Services().UserId());
    Log::Info("User logged in - userName: " + Services().UserName());
}

void SocialManager::ShowLeaderboard(JerseyType, int) {
    Services().ShowLeaderboards(); // the phone's list holds them all
}

void SocialManager::ReportLeaderboardScore(std::int64_t score, JerseyType type, int stageId) {
    if (!hasUser)
        return;
    if (const auto id = GetLeaderboardId(type, stageId))
        Services().ReportScore(*id, score, {});
    else
        Log::Error("SocialManager::ReportLeaderboardScore - Couldnt report leaderboard score "
                   "because leaderboardId is NULL - JerseyType: " +
                   std::to_string(int(type)) + ", stageId: " + std::to_string(stageId));
}

void SocialManager::ShowAchievements() {
    Services().ShowAchievements();
}

void SocialManager::OnGameCenterButtonClick(JerseyType type, int stageId) {
    if (!hasUser)
        return;
    if (type == JerseyType::UNKNOWN_JERSEY && stageId == -1)
        ShowAchievements();
    else
        ShowLeaderboard(type, stageId);
}

} // namespace Kwy
