#pragma once

#include "data/Kinds.h"
#include "runtime/Singleton.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Kwy {

// What a player can achieve; features report it when it happens.
enum class ChallengeType {
    UNKNOWN,
    SILVER_RIDER_RECEIVED,
    GOLD_RIDER_RECEIVED,
    PLATINUM_RIDER_RECEIVED,
    DIAMOND_RIDER_RECEIVED,
    MASTER_RIDER_RECEIVED,
    KWY_COMPETITION_REACHED,
    KWY_COMPETITION_FINISHED,
    TRAINED_TO_LEVEL_3,
    TRAINED_TO_LEVEL_5,
    TRAINED_TO_LEVEL_10,
    BIKE_UPGRADED_TO_LEVEL_3,
    BIKE_UPGRADED_TO_LEVEL_5,
    BIKE_UPGRADED_TO_LEVEL_10,
    BOOSTER_USED_1_TIME,
    BOOSTER_USED_5_TIMES,
    BOOSTER_USED_10_TIMES,
    ACTION_UPGRADED_TO_LEVEL_2,
    ACTION_UPGRADED_TO_LEVEL_3,
    ACTION_UPGRADED_TO_LEVEL_5
};

// The phone's own boards, by ranking and stage. Their ids come from the settings.
namespace SocialLeaderboardsAndAchievementsIDs {
std::optional<std::string> GetLeaderboardId(JerseyType type, int stageId);
}

// The phone's own boards and achievements. The game signs nobody in there, so scores stay here, and
// no button opens the phone's two screens.
class SocialManager : public Singleton<SocialManager> {
public:
    static constexpr int COMPETITION_OF_ACHIEVEMENTS = 1002;

    void Auth(bool silent = false) {}
    void ProcessAuthentication(bool success);
    static bool IsLoggedIn() { return Instance().hasUser; }

    void ShowLeaderboard(JerseyType type = JerseyType::UNKNOWN_JERSEY, int stageId = -1);
    void ReportLeaderboardScore(std::int64_t score, JerseyType type = JerseyType::UNKNOWN_JERSEY,
                                int stageId = -1);
    void ShowAchievements();
    void ReportAchievement(ChallengeType challenge) {}
    void OnGameCenterButtonClick(JerseyType type = JerseyType::UNKNOWN_JERSEY, int stageId = -1);

private:
    bool hasUser = false;
};

} // namespace Kwy
