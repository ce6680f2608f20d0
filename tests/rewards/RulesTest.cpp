#include "HeadlessGame.h"
#include "data/SaveHelper.h"
#include "data/Tables.h"
#include "rewards/AdsPlayerTypes.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/WheelOfFortune.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

WoFConfiguration WheelOf(std::initializer_list<float> chances) {
    std::vector<WoFRewardKwy> rewards;
    for (const float chance : chances)
        rewards.emplace_back(int(rewards.size()) + 1, "C_HARD", 5, chance, false);
    return WoFConfiguration(1, rewards, 0, 1, 1, 1);
}

TEST(Wheel, StopsOnTheSegmentThatWasDrawn) {
    HeadlessGame game;
    const struct {
        std::initializer_list<float> chances;
        float drawn;
        std::size_t won;
    } cases[] = {
        {{10, 20, 30, 40}, 10, 0},
        {{10, 20, 30, 40}, 10.5f, 1},
        {{10, 20, 30, 40}, 100, 3},
        {{40, 10, 40}, 95, 0}, // they don't add up: of the likeliest ones the first wins
    };
    for (const auto& one : cases)
        EXPECT_EQ(WheelOfFortune::SelectTheReward(WheelOf(one.chances), one.drawn), one.won)
            << one.drawn;
    const WoFConfiguration eight = WheelOf({1, 1, 1, 1, 1, 1, 1, 1});
    EXPECT_FLOAT_EQ(WheelOfFortune::CalculateTargetRotation(eight, 3, 4), 1552.5f);
}

// A wheel's owner, who fails at one of its steps.
struct WheelHost : ISpinTokenHandler, IDateProvider, IRewardKeeper, ISpinEventsHandler {
    int failsAt = 0, tokens = 3, spins = 0, started = 0, failed = 0, finished = 0;
    DateTime lastSpin, now = DateTime::From({2026, 6, 10});
    std::optional<WoFRewardKwy> reward;
    std::optional<WoFConfiguration> wheel;

    void ConsumeSpinTokens(int amount, Callback<> done, Callback<> refused) override {
        if (failsAt == 2)
            return refused();
        tokens -= amount;
        done();
    }
    void SetNumberOfSpinsPerformedToday(int number, Callback<> done) override {
        spins = number;
        done();
    }
    int GetNumberOfSpinTokens() const override { return tokens; }
    int GetNumberOfBlueSpinTokens() const override { return 0; }
    void GiveTokens(bool, int, Callback<>) override {}
    int GetNumberOfSpinsPerformedToday() const override { return spins; }
    void SetDateOfLastSpinUTC(DateTime time, Callback<> done) override {
        lastSpin = time;
        done();
    }
    DateTime GetDateOfLastSpinUTC() const override { return lastSpin; }
    DateTime GetCurrentDateUTC() const override { return now; }
    void SavePendingReward(const WoFRewardKwy& won, const WoFConfiguration& on, Callback<> done,
                           Callback<> refused) override {
        if (failsAt == 1)
            return refused();
        reward = won;
        wheel = on;
        done();
    }
    void ClearPendingReward(Callback<> done, Callback<>) override {
        reward.reset();
        wheel.reset();
        done();
    }
    std::optional<WoFRewardKwy> GetPendingReward() const override { return reward; }
    std::optional<WoFConfiguration> GetPendingConfiguration() const override { return wheel; }
    void OnSpinStarted() override { ++started; }
    void OnSpinFailure() override { ++failed; }
    void OnSpinFinished() override { ++finished; }
};

TEST(Wheel, TakesNothingForASpinThatFails) {
    HeadlessGame game;
    game.Expect("no WoFConfiguration met conditions"); // the test's player has no riders
    for (const int failsAt : {1, 2, 0}) {
        SCOPED_TRACE(failsAt);
        WheelHost host;
        host.failsAt = failsAt;
        std::vector<WoFConfiguration> wheels = {WheelOf({50, 50})};
        wheels.front().PriceInTokens = 2;
        WheelOfFortune engine;
        engine.Init(wheels, host, host, host, host);
        engine.SpinTheWheel();
        const bool works = failsAt == 0;
        EXPECT_EQ(host.tokens, works ? 1 : 3);
        EXPECT_EQ(host.spins, works);
        EXPECT_EQ(host.started, works);
        EXPECT_EQ(host.failed, !works);
        EXPECT_EQ(host.reward.has_value(), works);
        EXPECT_EQ(engine.IsRotationStarted(), works);
        engine.AnimateTheWheel(10);
        EXPECT_EQ(host.finished, works);
        EXPECT_EQ(engine.GetRotationProgress(), works);

        WheelOfFortune afterRestart;
        afterRestart.Init(wheels, host, host, host, host);
        EXPECT_EQ(afterRestart.RestorePendingReward(), works);
        EXPECT_EQ(afterRestart.GetCurrentConfiguration() == nullptr, works); // no golden wheel here
    }
}

TEST(RewardTables, LeaveOutOnlyTheRowThatCannotBeRead) {
    HeadlessGame game;
    StoreTable("kwy2017_static_enter_game_information_popup",
               "ID,date_start,date_end,message_title,message_body,count,C_SOFT,C_HARD,"
               "stamina_refill,reward_bike_count\n"
               "1,06/10/2026,06/20/2026,T,B,1,5,0,0,0\n"
               "2,soon,06/20/2026,T,B,1,5,0,0,0\n"
               "3,06/10/2026,06/20/2026,T,B,1,5,0,0,0");
    const auto messages = SaveHelper::LoadCustomMessages();
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages.back().ID, 3);
    StoreTable("kwy2017_static_wheel_of_fortune_rewards",
               "config_id,config_price,config_type,Cond_rarity,Cond_amount,order,name,quantity,"
               "probability\n"
               "1,0,1,1,1,1,C_HARD,5,50\n"
               "1,0,1,1,1,2,C_HARD,many,50\n"
               "2,0,1,1,1,x,C_HARD,5,50");
    const auto wheels = SaveHelper::LoadWheelOfFortuneConfigs();
    ASSERT_EQ(wheels.size(), 1u);
    EXPECT_EQ(wheels.front().RewardsList.size(), 1u);
}

TEST(DailyTasks, CountUntilAllIsDone) {
    HeadlessGame game;
    using enum DailyTaskType;
    PlayerDailyTasks tasks;
    tasks.TasksForDayHandled = 1;
    tasks.CurrentDailyTasks = {
        {PLAY_X_CAREER, 1, 3}, {WIN_X_ONE_ON_ONE_IN_A_ROW, 1, 4}, {FINISH_ALL_ABOVE, 1, 2}};
    const auto amounts = [&tasks] {
        std::vector<int> all;
        for (const DailyTaskData& task : tasks.CurrentDailyTasks)
            all.push_back(task.CurrentAmount);
        return all;
    };
    const struct {
        DailyTaskType type;
        int amount;
        std::vector<int> then;
    } steps[] = {
        {PLAY_X_CAREER, 5, {5, 0, 1}},
        {WIN_X_ONE_ON_ONE_IN_A_ROW, 3, {5, 3, 1}},
        {WIN_X_ONE_ON_ONE_IN_A_ROW, -1, {5, 0, 1}}, // lost: the row restarts
        {WIN_X_ONE_ON_ONE_IN_A_ROW, 4, {5, 4, 2}},
        {WIN_X_ONE_ON_ONE_IN_A_ROW, -1, {5, 4, 2}}, // an achieved task stays achieved
        {PLAY_X_CAREER, -3, {2, 4, 1}},             // a race was taken back
        {PLAY_X_CAREER, 3, {5, 4, 2}},
    };
    for (const auto& step : steps) {
        tasks.HandleTask(step.type, step.amount);
        EXPECT_EQ(amounts(), step.then);
    }
    EXPECT_EQ(tasks.AmountOfDailyTaskRewardToClaim(), 3);
}

TEST(AdsPlayerTypes, GoByDaysMoneyAndProgress) {
    const auto type = [](const char* name, int days, float least, float most) {
        AdsPlayerTypeConfiguration made;
        made.configurationName = name;
        made.condition_ActiveDaysPlayed = days;
        made.leastSpent = least;
        made.mostSpent = most;
        return made;
    };
    const AdsTypes types = {type("new", 0, 0, 0), type("some", 0, 0.01f, 20),
                            type("much", 0, 20, 100), type("steady", 3, 0, 0),
                            type("old", 7, 0, 0)};
    const struct {
        AdsPlayer player;
        const char* name;
    } cases[] = {
        {{"", 5, 0, AdsPlayer::Place{}}, "steady"},
        {{"", 5, 10, {}}, "some"},
        {{"", 5, 25, {}}, "much"},
        {{"old", 0, 0, {}}, "old"},
    };
    for (const auto& one : cases) {
        const auto* found = FindCorrectPlayerConfiguration(types, one.player);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->configurationName, one.name);
    }
    EXPECT_FALSE(FindCorrectPlayerConfiguration(types, {"nobody", 0, 0, {}}));
}

} // namespace
} // namespace Kwy
