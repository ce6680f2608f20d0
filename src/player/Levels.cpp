#include "base/Log.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "online/FacebookManager.h"
#include "player/ItemSums.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"

#include <algorithm>
#include <limits>

// Experience, the levels that follow from it, and what each level pays.
namespace Kwy::Player {

namespace {

const LevelStaticData& LevelTable() {
    return GameDataManager::Instance().LevelStaticData;
}

int ThresholdAt(int row) {
    const std::vector<int>& thresholds = LevelTable().ExpRequiredForNextLevel;
    return thresholds.empty() ? 0 : thresholds[std::clamp<int>(row, 0, thresholds.size() - 1)];
}

} // namespace

int PlayerStateData::XP() const {
    return std::max(experience, PlayerProfile::Instance().GetXP());
}

void PlayerStateData::SetXP(int xp) {
    Mark(experience, std::max(xp, PlayerProfile::Instance().GetXP()));
    PlayerProfile::Instance().SetXP(experience, true);
}

int PlayerStateData::Level() const {
    const std::vector<int>& thresholds = LevelTable().ExpRequiredForNextLevel;
    const int xp = XP();
    const auto next =
        std::ranges::find_if(thresholds, [xp](int threshold) { return xp < threshold; });
    return int(next - thresholds.begin()) + 1;
}

float PlayerStateData::LevelProgress() const {
    const int level = Level();
    if (level > int(LevelTable().ExpRequiredForNextLevel.size()))
        return 1;
    const int before = level > 1 ? ThresholdAt(level - 2) : 0;
    return float(XP() - before) / float(ThresholdAt(level - 1) - before);
}

int PlayerStateData::XPNeededForPreviousLevel() const {
    return ThresholdAt(Level() - 2);
}

int PlayerStateData::XPNeededForNextLevel() const {
    return ThresholdAt(Level() - 1);
}

void PlayerStateData::GrantXP(int xp, Callback<> callback, bool save) {
    if (xp < 0) {
        Log::Error("PlayerStateData::GrantXP - refused " + std::to_string(xp));
        callback();
        return;
    }
    PlayerProfile& profile = PlayerProfile::Instance();
    const int before = Level();
    experience =
        int(std::min<std::int64_t>(std::int64_t(XP()) + xp, std::numeric_limits<int>::max()));
    profile.SetXP(experience, save);

    const int level = Level();
    const int due = std::min<int>(level - 1, LevelTable().RewardsForLevels.size());
    if (due > highestLevelRewardClaimed) {
        levelsToClaim += due - highestLevelRewardClaimed;
        highestLevelRewardClaimed = due;
    }
    const bool isShown = level > before && profile.ShowLevelUp(level, callback);
    profile.SavePlayerStateData(isShown ? Callback<>() : callback, save);
    if (level > before) {
        Log::Info("New level unlocked!");
        FacebookManager::Instance().LogFacebookEvent("LevelXP_" + std::to_string(level));
        Phone::Current().analytics->Progression(Analytics::Step::COMPLETE, "LevelXP", "", "",
                                                level);
    }
    UpdateProfileLevelCallback();
}

// The stamina is worked out at each call: a full refill depends on how much the player has by then.
PlayerStateData::LevelRewards PlayerStateData::GetLevelRewardsToClaim() const {
    LevelRewards rewards;
    for (int row = highestLevelRewardClaimed - levelsToClaim; row < highestLevelRewardClaimed;
         ++row) {
        if (row < 0 || row >= int(LevelTable().RewardsForLevels.size()))
            continue; // the table has lost rows since
        AddItemsToItemCollection(rewards.items, LevelTable().RewardsForLevels[row]);
        const auto& refills = LevelTable().ShouldFullStaminaRefillHappen;
        const auto& tickets = LevelTable().HowManyStaminaToGive;
        if (row < int(refills.size()) && refills[row])
            rewards.stamina = std::max(
                0, GameDataManager::Instance().TourTicketStaticData.MaxTickets - tourTickets);
        else if (row < int(tickets.size()))
            rewards.stamina += tickets[row];
    }
    return rewards;
}

// From here on the items are owed to the player, and he has the stamina.
std::vector<std::string> PlayerStateData::ClaimLevelRewards() {
    std::vector<std::string> names;
    const int stamina = GetLevelRewardsToClaim().stamina;
    for (int row = highestLevelRewardClaimed - levelsToClaim; row < highestLevelRewardClaimed;
         ++row)
        if (row >= 0 && row < int(LevelTable().RewardsForLevels.size()))
            Owe({names.emplace_back("LevelReward_" + std::to_string(row + 1)),
                 LevelTable().RewardsForLevels[row]});
    levelsToClaim = 0;
    if (stamina > 0)
        tourTickets += stamina;
    ShouldBeSaved = true;
    return names;
}

} // namespace Kwy::Player
