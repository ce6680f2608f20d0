#include "Figure.h"
#include "HubWindow.h"
#include "base/Clock.h"
#include "data/GameDataManager.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/TeamData.h"

namespace Kwy {
namespace {

// A player of many years: with all riders, all teams, and all that features remember.
struct OldPlayer : HubWindow {
    OldPlayer() {
        GiveAllRiders();
        Give({{"TeamSlot_5", 1}});
        const std::vector<int> riders = PlayerInventory::Instance().BoughtCyclistsIds();
        auto& teams = PlayerState().TeamDataList;
        for (std::size_t i = 0; i < teams.size(); ++i)
            teams[i]->Reset(std::vector(riders.begin() + std::ptrdiff_t(i * 5),
                                        riders.begin() + std::ptrdiff_t(i * 5 + 5)));
        for (int i = 0; i < 200; ++i)
            PlayerProfile::Instance().SetProperty("Remembered_" + std::to_string(i), i * 1000);
        SaveRecords();
        LongestFrameAfter([] {}); // comes to rest
    }

    static void SaveRecords() {
        PlayerProfile& profile = PlayerProfile::Instance();
        for (const char* tag :
             {PlayerProfile::PLAYER_STATE_SAVE_TAG, PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG,
              PlayerProfile::TUTORIAL_STATE_SAVE_TAG})
            if (profile.Record(tag))
                profile.SaveRecord(tag, PlayerProfile::Push::NOW);
    }

    static double MilliSecondsOf(void (*work)()) {
        const double begin = MeasuredSeconds();
        work();
        return (MeasuredSeconds() - begin) * 1000;
    }
};

FIGURE("save of the player's record", "ms") {
    OldPlayer player;
    std::vector<double> times;
    for (int i = 0; i < 60; ++i) {
        times.push_back(player.MilliSecondsOf([] {
            Player::PlayerStateData& state = PlayerState();
            state.SetTotalTrainingsDone(state.TotalTrainingsDone() + 1);
            PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                                 PlayerProfile::Push::NONE);
        }));
        player.Frame();
    }
    return Median(times);
}

// What the end of a stage saves, with the results of sixty riders.
FIGURE("longest frame while saving", "ms") {
    OldPlayer player;
    return player.LongestFrameAfter([] {
        int left = 60;
        for (const int rider : PlayerInventory::Instance().BoughtCyclistsIds())
            if (left-- > 0)
                OrbituneManager::Instance().GetCyclistStatisticsData(rider)->StageFinishedUpdate(
                    left, false);
        OldPlayer::SaveRecords();
    });
}

// The career has a figure of its own.
FIGURE("player loaded", "ms") {
    OldPlayer player;
    GameDataManager::Instance().CareerStaticData.Competitions.clear();
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        GameDataManager::Instance().isDynamicDataLoaded = false;
        times.push_back(
            player.MilliSecondsOf([] { GameDataManager::Instance().LoadDynamicData(); }));
    }
    return Median(times);
}

FIGURE("player details opened", "ms") {
    OldPlayer player;
    return player.LongestFrameTo("PlayerDetailsScreen");
}

} // namespace
} // namespace Kwy
