#include "base/Formats.h"
#include "clans/ClanGoalHistory.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "team/TeamGame.h"

#include <gtest/gtest.h>

// Each member puts the clan's common data together from the profiles of all. Points add up, and the
// goal is that of the copy saved last; nonsense in a profile harms nobody else.
namespace Kwy {
namespace {

using Larkvane::Orbitune::Entities::Profile;

constexpr int OWN = 30, OWN_GOAL = 500;

struct Copy {
    double savedHoursLater; // after the player's own copy
    Value points;
    int goal = OWN_GOAL;
    const char* instead = nullptr; // replaces the record
};

struct Case {
    const char* what;
    std::vector<Copy> others;
    int together, goal = OWN_GOAL;
};

const std::vector<Case>& Cases() {
    static const std::vector<Case> cases = {
        {"alone", {}, OWN},
        {"with others", {{-1, 20}, {-2, 10}}, OWN + 30},
        {"with numbers as texts", {{-1, "20"}}, OWN + 20},
        {"who saved later says what there is", {{1, 20, 300}, {2, 5, 400}}, OWN + 25, 400},
        {"a wrong clock rules nobody", {{48, 20, 1}}, OWN},
        {"nobody takes points away", {{-1, -1000}, {-1, 20}}, OWN + 20},
        {"too many points are held at the top", {{-1, 2147483647}, {-1, 2147483647}}, 2147483647},
        {"nonsense", {{1, 20, 0, "{\"ClanGD_0\": 7, \"Ev_0\": []"}, {-1, 20}}, OWN + 20},
        {"no record at all", {{1, 20, 0, "[]"}, {-1, 20}}, OWN + 20},
    };
    return cases;
}

Profile Member(const char* id, const char* property, Value record) {
    Profile member;
    member.Id = id;
    member.Properties =
        Value::Object({{property, std::move(record)}, {"LeagueInternalName", "Crown"}});
    return member;
}

} // namespace

TEST(MemberCopies, MakeGoalsTogether) {
    TeamGame game;
    const DateTime now = ServerTime::Now(), end = now.Date() + TimeSpan::FromDays(1);
    const std::string reward =
        GameDataManager::Instance().ClanRewardStaticDataList.front().PackRewardName;
    for (const Case& c : Cases()) {
        SCOPED_TRACE(c.what);
        ClanGoalHistory& own = ClanGoalHistory::Current();
        own.History = {{end, OWN_GOAL, 0, 100, OWN, reward}};
        own.Store(false);
        std::vector<Profile> members = {*PlayerProfile::Instance().GetProfile()};
        for (const Copy& copy : c.others) {
            const Value goal = Value::Object({{"date", DateText(end)},
                                              {"goalG", copy.goal},
                                              {"rewardName", reward},
                                              {"reachedP", copy.points}});
            const DateTime saved = now + TimeSpan::FromHours(copy.savedHoursLater);
            members.push_back(Member(
                "another", "ClanData",
                copy.instead
                    ? Value(copy.instead)
                    : Value::Object({{"ClanGD_UpdateTime", DateText(saved)}, {"ClanGD_0", goal}})));
        }
        ClanGoalHistory::LoadWith(members);
        const ClanGoalData* goal = ClanGoalHistory::Current().RunningGoal();
        ASSERT_TRUE(goal);
        EXPECT_EQ(goal->CurrentFansThisSprintPersonal, OWN);
        EXPECT_EQ(goal->CurrentFansThisSprintWholeClan, c.together);
        EXPECT_EQ(goal->GoalFansToReachWholeClan, c.goal);
    }
}

// Such a goal would keep all others from beginning.
TEST(MemberCopies, SetNoGoalThatNobodyCanReach) {
    struct Case {
        double days;
        int goal, taken; // 0: the goal is not taken over
    };
    const Case cases[] = {
        {3e6, 300, 0},           // it would never end
        {13, 300, 0},            // longer than a sprint can be
        {1, 2'000'000'000, 300}, // as much as the game would set for these two
        {1, 200, 200},
    };
    TeamGame game;
    const DateTime now = ServerTime::Now();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.days);
        ClanGoalHistory::Current().Reset();
        const Value goal = Value::Object({{"date", DateText(now + TimeSpan::FromDays(c.days))},
                                          {"goalG", c.goal},
                                          {"rewardName", ""}});
        ClanGoalHistory::LoadWith(
            {*PlayerProfile::Instance().GetProfile(),
             Member("another", "ClanData",
                    Value::Object({{"ClanGD_UpdateTime", DateText(now)}, {"ClanGD_0", goal}}))});
        const ClanGoalData* running = ClanGoalHistory::Current().RunningGoal();
        EXPECT_EQ(running ? running->GoalFansToReachWholeClan : 0, c.taken);
        ClanGoalHistory::Current().AddFansToCurrentClanGoal(5);
        EXPECT_EQ(running ? running->CurrentFansThisSprintPersonal : 0, 0) << "he came too late";
    }
}

TEST(MemberCopies, SetTheBestGoalThatTheirFansAllow) {
    TeamGame game;
    for (const ClanRewardStaticData& best : GameDataManager::Instance().ClanRewardStaticDataList) {
        const std::vector<Profile> members = {
            Member("another", "LeagueLevel", best.RequiredClanFans)};
        ClanGoalHistory::Current().Reset();
        ClanGoalHistory::LoadWith(members);
        EXPECT_EQ(ClanGoalHistory::Current().GetCurrentClanGoal(members)->PackRewardName,
                  best.PackRewardName);
    }
}

TEST(MemberCopies, MakePointsOfEventsTogether) {
    TeamGame game;
    const DateTime now = ServerTime::Now();
    std::string id;
    for (const ClanEventStaticData& event : GameDataManager::Instance().ClanEventsStaticDataList)
        if (event.StartTime < now && event.EndTime >= now)
            id = event.EventID;
    for (const Case& c : Cases()) {
        SCOPED_TRACE(c.what);
        ClanEventHistoryData& own = ClanEventHistoryData::Current();
        own.History = {{id, OWN, 0}};
        own.SaveAll(false);
        std::vector<Profile> members = {*PlayerProfile::Instance().GetProfile()};
        for (const Copy& copy : c.others) {
            const DateTime saved = now + TimeSpan::FromHours(copy.savedHoursLater);
            members.push_back(Member(
                "another", "ClanEventData",
                copy.instead
                    ? Value(copy.instead)
                    : Value::Object({{"T", DateText(saved)},
                                     {"Ev_0", Value::Object({{"ID", id}, {"p", copy.points}})}})));
        }
        ClanEventHistoryData::LoadWith(members);
        const ClanEventData* event = ClanEventHistoryData::Current().RunningEvent();
        ASSERT_TRUE(event);
        EXPECT_EQ(event->PointsAcquiredThisEvent, OWN);
        EXPECT_EQ(event->CurrentPointsThisEventWholeClan, c.together);
    }
}

} // namespace Kwy
