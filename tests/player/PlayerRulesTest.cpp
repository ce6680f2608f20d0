#include "HeadlessGame.h"
#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Kwy;
using testing::ElementsAre;

namespace {

// The record alone: without a profile nothing is saved.
struct PlayerRules : testing::Test {
    HeadlessGame game;
    GameDataManager& data = GameDataManager::Instance();
    Player::PlayerStateData& state = data.PlayerStateData();

    // Properties without a backend.
    struct Properties : Player::ProfileProperties {
        const Value& GetProperty(std::string_view name) const override { return all[name]; }
        void SetProperty(std::string_view name, Value value) override { all.Set(name, value); }
        void UpdateProfile(Push push, Callback<>, ErrorCallback) override {
            pushes.push_back(push);
        }
        std::optional<DateTime> CreationDate() const override { return {}; }
        Value all = Value::Object();
        std::vector<Push> pushes;
    } profile;
};

} // namespace

TEST_F(PlayerRules, LevelsFollowFromExperience) {
    data.LevelStaticData.ExpRequiredForNextLevel = {100, 300, 600};
    data.LevelStaticData.RewardsForLevels.resize(3);
    struct Case {
        int xp, level, before, next;
        float progress;
    };
    const Case cases[] = {
        {0, 1, 100, 100, 0},      {40, 1, 100, 100, 0.4f},          {100, 2, 100, 300, 0},
        {200, 2, 100, 300, 0.5f}, {599, 3, 300, 600, 299 / 300.0f}, {600, 4, 600, 600, 1},
        {10000, 4, 600, 600, 1}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.xp);
        state.Reset();
        state.SetXP(c.xp);
        EXPECT_EQ(state.Level(), c.level);
        EXPECT_EQ(state.XPNeededForPreviousLevel(), c.before);
        EXPECT_EQ(state.XPNeededForNextLevel(), c.next);
        EXPECT_FLOAT_EQ(state.LevelProgress(), c.progress);
    }
}

TEST_F(PlayerRules, AFullRefillReplacesTheTicketsOfEarlierLevels) {
    LevelStaticData& table = data.LevelStaticData;
    table.ExpRequiredForNextLevel = {100, 300};
    table.RewardsForLevels = {{{"C_SOFT", 5}}, {{"C_SOFT", 7}, {"TeamSlot_2", 1}}};
    struct Case {
        int first, second, held, given; // tickets of a row; 0 stands for a full refill
    };
    const Case cases[] = {{2, 0, 1, 4}, {0, 2, 1, 6}, {2, 0, 25, 0}};
    for (const Case& c : cases) {
        table.ShouldFullStaminaRefillHappen = {c.first == 0, c.second == 0};
        table.HowManyStaminaToGive = {c.first, c.second};
        state.Reset();
        state.SetTourTickets(c.held);
        state.GrantXP(350);
        const auto rewards = state.GetLevelRewardsToClaim();
        EXPECT_EQ(rewards.stamina, c.given);
        EXPECT_EQ(rewards.items, (ItemsCollection{{"C_SOFT", 12}, {"TeamSlot_2", 1}}));
    }
}

TEST_F(PlayerRules, StaminaComesBackInWholePeriods) {
    data.TourTicketStaticData.MaxTickets = data.TourTicketStaticData.MinutesToRefill = 5;
    ServerTime::SetTime(ParseDate("2026-06-15 12:00:00Z"));
    struct Case {
        const char* what;
        int tickets;
        double minutesAgo;
        int spent, left;
        const char* next;
    };
    const Case cases[] = {
        {"the rest of a period stays on the clock", 2, 12, 0, 4, "0:03:00"},
        {"never more than the maximum", 3, 1000, 0, 5, "0:00:00"},
        {"a period begins with the first one spent", 5, 180, 1, 4, "0:05:00"},
        {"bought ones wait for no period", 8, 3, 1, 7, "0:02:00"},
        {"never below none", 1, 0, 3, 0, "0:05:00"},
        {"a clock that was set back begins anew", 2, -10, 0, 2, "0:05:00"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        state.SetTourTickets(c.tickets);
        state.SetTourTokenLastRefillTime(ServerTime::Now() - TimeSpan::FromMinutes(c.minutesAgo));
        if (c.spent > 0)
            state.ConsumeTourTicket(c.spent, false);
        EXPECT_EQ(state.GetTimeLeftForNextTourTicket(), c.next);
        EXPECT_EQ(state.TourTickets(), c.left);
    }
    const auto granted = [this](int held, bool clampToMax) {
        state.SetTourTickets(held);
        state.RefillTourTickets(3, clampToMax);
        return state.TourTickets();
    };
    EXPECT_EQ(granted(4, true), 5);
    EXPECT_EQ(granted(4, false), 7);
    EXPECT_EQ(granted(8, true), 8); // a gift above the maximum leaves what he has
    // Right after a pause a race costs the same, and the time away refills nothing twice.
    ServerTime::SetIsUpdated(false);
    state.SetTourTickets(5);
    state.SetTourTokenLastRefillTime(ServerTime::Now() - TimeSpan::FromMinutes(1000));
    state.ConsumeTourTicket(2, false);
    EXPECT_EQ(state.TourTickets(), 3);
    ServerTime::SetIsUpdated(true);
    EXPECT_EQ(state.GetTimeLeftForNextTourTicket(), "0:05:00");
    EXPECT_EQ(state.TourTickets(), 3);
}

TEST_F(PlayerRules, ARecordSurvivesValuesThatCannotBeRead) {
    state.SetTotalTrainingsDone(7);
    state.SetLastIAPDate(ParseDate("07/15/2021 18:04:09"));
    state.SumOfPurchasesLast14Days = {20, 15};
    state.Owed.entries.push_back({"Prize", {{"C_SOFT", 3}}});
    Value saved = state.SaveToJSONObject();
    EXPECT_EQ(ParseJson(state.SaveToJSON())["TotalTrainingsDone"], Value(7));
    saved.Set("TourTickets", "many");
    saved.Set("PTG", "anything");
    saved.Set("Ses", "12");
    game.Expect("TourTickets cannot be read");
    Player::PlayerStateData read;
    const int tickets = read.TourTickets();
    read.LoadFromJSONObject(saved);
    EXPECT_EQ(read.TourTickets(), tickets);
    EXPECT_EQ(read.TotalTrainingsDone(), 7);
    EXPECT_EQ(read.SessionNumber, 12);
    EXPECT_EQ(read.LastIAPDate(), state.LastIAPDate());
    EXPECT_EQ(read.TourTokenLastRefillTime(), DateTime());
    EXPECT_EQ(read.TestGroupType, Player::TestGroupType::TEST_GROUP_B);
    EXPECT_TRUE(read.DoesPlayerMatchType(PayerType::MEDIUM));
    EXPECT_FALSE(read.DoesPlayerMatchType(PayerType::BIG));
    EXPECT_TRUE(read.Owed.Knows("Prize"));
}

TEST_F(PlayerRules, PropertiesKeepTheirForm) {
    profile.SetMarketProposedIds(MarketType::RIDER, {12, 40, -1}, false);
    EXPECT_EQ(profile.all["Market-riderIDs"], Value("12,40,-1,"));
    EXPECT_THAT(profile.GetMarketProposedIds(MarketType::RIDER), ElementsAre(12, 40, -1));

    std::map<int, int> messages;
    for (int id = 1; id <= 60; ++id)
        messages[id] = 1;
    profile.SetCustomMessagesSeen(messages);
    EXPECT_EQ(profile.GetSeenCustomMessages().size(), 50u);
    EXPECT_EQ(profile.GetSeenCustomMessages().begin()->first, 11);

    profile.SetLastShownInfoIdAboutNewPackEvent(false, 7);
    profile.SetLastShownInfoIdAboutNewPackEvent(false, 7);
    EXPECT_EQ(profile.GetLastShownInfoIdAboutNewPackEventCounter(), 2);
    profile.SetLastShownInfoIdAboutNewPackEvent(false, 8);
    EXPECT_EQ(profile.GetLastShownInfoIdAboutNewPackEventCounter(), 1);

    profile.pushes.clear();
    profile.SetTutorialStep(profile.GetTutorialStep(), true);
    profile.SetClubMarketMaxBikePartLevel(BikePartType::FRAME, 3); // the highest level stays
    EXPECT_TRUE(profile.pushes.empty());
    // The compiler takes the first `{}` for the push, not for a callback.
    static_cast<Player::ProfileProperties&>(profile).UpdateProfile({}, {});
    EXPECT_THAT(profile.pushes, ElementsAre(Player::ProfileProperties::Push::BATCHED));

    EXPECT_TRUE(profile.ShouldSendOnceADayAnalytics());
    EXPECT_FALSE(profile.ShouldSendOnceADayAnalytics());
    profile.SignSponsor("f_sponsor_01", ServerTime::Now() + TimeSpan::FromHours(1), {});
    EXPECT_EQ(profile.GetSignedSponsor(), "f_sponsor_01");
    profile.SetSignedSponsorshipEndDate(ServerTime::Now() - TimeSpan::FromHours(1));
    EXPECT_EQ(profile.GetSignedSponsor(), "");

    game.Expect("the property LeagueLevel cannot be read");
    profile.SetProperty("LeagueLevel", "high");
    EXPECT_EQ(profile.GetLeagueScore(), 0);
}

// Two phones: the later record wins, but what the other one has won must still be paid.
TEST_F(PlayerRules, ResultsOfTheLosingRecordAreTakenOver) {
    const auto results = [](std::vector<std::string> names) {
        Value list = Value::List({Value::Object({{"Cost", 2}})}); // a paid race that never began
        for (const std::string& name : names)
            list.Add(Value::Object({{"Name", name}}));
        return list;
    };
    Player::PlayerStateData other;
    other.CareerResults = results({"SeenHere", "Both", "OnlyThere"});
    other.Owed.entries = {{"SeenThere", {{"C_SOFT", 3}}}};
    state.CareerResults = results({"Both", "SeenThere", "OnlyHere"});
    state.Owed.entries = {{"SeenHere", {{"C_SOFT", 3}}}};
    state.TakeOver(other.SaveToJSONObject());
    EXPECT_EQ(state.CareerResults, results({"Both", "OnlyHere", "OnlyThere"}));
    EXPECT_TRUE(state.Owed.Knows("SeenThere"));
    EXPECT_TRUE(state.Owed.Knows("SeenHere"));
}
