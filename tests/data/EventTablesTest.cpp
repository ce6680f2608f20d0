#include "HeadlessGame.h"
#include "data/SaveHelper.h"
#include "data/Tables.h"

namespace Kwy {
namespace {

class EventTablesTest : public testing::Test {
protected:
    HeadlessGame game; // on 15 June 2026, a Monday
    std::vector<WeatherPtr> weathers;
};

TEST_F(EventTablesTest, RepeatBikePartsEventsEveryWeek) {
    StoreTable("kwy2018_static_bike_parts_events_packs", "id,image,bundle\np1,i,b");
    StoreTable("kwy2018_static_bike_parts_events_stages",
               "conf_id,stage_id\n07,1\n7,100203\n7,100204");
    const std::string columns =
        "event_name,d_start,d_duration,event_id,win_points,lose_points,match_id,"
        "stages_conf,0_p_rewards,1_p_rewards,2_p_rewards,3_p_rewards,4_p_rewards,1_req\n";
    StoreTable("kwy2018_static_bike_parts_events", columns +
                                                       "ID_A,6,2,3,10,3,6,7,p1,p1,p1,p1,p1,50\n"
                                                       "ID_B,0,3,x,10,3,6,8,p1,p1,p1,p1,none,50");
    game.Expect("stages config not found for bike part event with ID: x");
    game.Expect("RewardPack in null!");
    const auto events = SaveHelper::LoadBikePartsEventsStaticData(weathers);
    ASSERT_GE(events.size(), 50u); // 25 or 26 weeks of both
    ASSERT_LE(events.size(), 52u);
    const auto& sunday = events[0];
    const auto& monday = events[1];
    EXPECT_EQ(sunday.StartTime.DayOfWeek(), 0);
    EXPECT_EQ(monday.StartTime - sunday.StartTime, TimeSpan::FromDays(1));
    EXPECT_EQ(sunday.EndTime - sunday.StartTime, TimeSpan::FromDays(2));
    const int week = int((sunday.StartTime - ParseDate("2018-08-12")).TotalDays()) / 7;
    EXPECT_EQ(sunday.EventID, std::to_string(300000 + week));
    EXPECT_EQ(monday.EventID, std::to_string(week)); // its own id is no number
    EXPECT_EQ(sunday.StagesEtapeId[0]->StageId, 100203);
    EXPECT_EQ(monday.StagesEtapeId[1]->StageId, 100101);
    EXPECT_EQ(sunday.RewardLevel2.PointsNeededToGetReward, 50);
    EXPECT_EQ(sunday.RewardLevel3.PointsNeededToGetReward, 3);
}

TEST_F(EventTablesTest, PayCupsWhatTheirRowsSay) {
    std::string names =
        "event_id,date_begin,date_end,opp_match_id,comp_lb_name_yellow,comp_lb_name_green,"
        "comp_lb_name_polka,event_name,stage_etapeId,kwy";
    std::string cells = "e,06/10/2026,06/20/2026,4,Y,G,P,ID_CUP,100201,true";
    for (const char* goal : {"w1", "w2", "w3"}) {
        for (const char* column : {"_req", "_reward_type", "_reward"})
            names += std::string(",") + goal + column;
        cells += ",1,C_SOFT,5";
    }
    for (const char* jersey : {"green", "yellow", "polka"})
        for (int tier = 1; tier <= 4; ++tier) {
            const std::string prefix = std::string(",") + jersey + "_tier" + std::to_string(tier);
            for (const char* column :
                 {"_start_pos", "_end_pos", "_reward_amount", "_reward_cyclist_id"})
                names += prefix + column;
            cells += ",1,3,0," + std::string(tier == 1 ? "57" : "0");
        }
    StoreTable("kwy2018_static_competition_events", names + "\n" + cells);
    const auto cups = SaveHelper::LoadCompetitionEventsStaticData(false, weathers);
    ASSERT_EQ(cups.size(), 1u);
    EXPECT_FALSE(cups[0].ShowLogo);
    EXPECT_EQ(cups[0].GreenJerseyCompRewards[0].reward, (ItemsCollection{{"I_Cyclist_57", 1}}));
    EXPECT_TRUE(cups[0].GreenJerseyCompRewards[1].reward.Empty());
    EXPECT_EQ(cups[0].GreenJerseyCompRewards[0].HighThreshold, 1);
    EXPECT_EQ(cups[0].GreenJerseyCompRewards[0].LowThreshold, 3);
}

TEST_F(EventTablesTest, DropRiderEventsWithoutStages) {
    StoreTable("kwy2019_static_cyclist_events_stages",
               "id,num,s_id,cyclist,training,bike,r_cyclist,r_training,r_bike,req_rarity,req_"
               "rarity_count,rs1,rs2,"
               "rs3,rs4,rs5,cbr1,cbr2,csb1,csb2,csb3,ceb1,ceb2,ceb3\n"
               "1,1,100201,5,1,1,5,1,1,0,0,1,1,1,1,1,35,70,1.2,1,1,1,1,1");
    StoreTable("kwy2019_static_cyclist_events",
               "id,d_b,d_e,name,image,image_b,logo,logo_b,opp_match_id,stages_conf\n"
               "8,2026-06-01,2026-06-20,N,i,b,l,b,8,1\n"
               "9,2026-06-01,2026-06-20,N,i,b,l,b,8,2");
    game.Expect("stages config not found for event with ID: 9");
    const auto events = SaveHelper::LoadCyclistEventsData();
    ASSERT_EQ(events.size(), 1u);
    const CyclistEventEtapeStaticData& stage = *events[0].EtapesList->at(0);
    EXPECT_FLOAT_EQ(stage.RecommendedCompatibilityBoostThreshold1, 0.35f);
    EXPECT_FLOAT_EQ(stage.RecommendedCompatibilitySpeedBoosts[0], 1.2f);
    EXPECT_EQ(stage.Objective.BeTopX, 1000);
}

TEST_F(EventTablesTest, GroupTheWheelsAndAskForRatings) {
    const std::string columns =
        "config_id,config_price,config_type,Cond_rarity,Cond_amount,order,name,quantity,"
        "probability\n";
    StoreTable("kwy2017_static_wheel_of_fortune_rewards",
               columns +
                   "7,1,2,1,1,2,ID_PACK,1,40\n3,0,1,1,1,1,C_SOFT,2,100\n7,5,2,1,1,1,C_HARD,3,60");
    const auto wheels = SaveHelper::LoadWheelOfFortuneConfigs();
    ASSERT_EQ(wheels.size(), 2u);
    EXPECT_EQ(wheels[0].Id, 7);
    EXPECT_EQ(wheels[0].PriceInTokens, 1);
    EXPECT_TRUE(wheels[0].RewardsList[0].IsHardCurrency); // sorted by their order
    EXPECT_TRUE(wheels[0].RewardsList[1].IsPack);

    StoreTable("kwy2018_static_rate_app_popup_config", "win\n5");
    const auto rules = SaveHelper::LoadRateAppConditions();
    ASSERT_EQ(rules.size(), 5u);
    EXPECT_EQ(rules[0].ConditionValue, 5);
    EXPECT_EQ(rules[4].ConditionType, RateAppConditionType::GAMEPLAY_WIN_IN_ROW);
    EXPECT_EQ(rules[4].ConditionValue, 10);
    EXPECT_EQ(rules[4].TimeInMinutesToNotShowAgain, 10080);
}

TEST_F(EventTablesTest, ReadOffersAndTheirTriggers) {
    StoreTable("kwy2018_static_promotions_triggers",
               "id,payer_quality,not_played,when,screen,wall,time_trig\n3,20;2,0,9,Shop,1001;1002;"
               "1003;4,3\n5,5,0,1,S,,1");
    const auto triggers = SaveHelper::LoadPromotionsTriggersData();
    EXPECT_EQ(triggers[0]->AmountOfIAPMadeRequired, 2);
    EXPECT_EQ(triggers[0]->PaywallReached_AfterWhichStageToTrigger, 4);
    EXPECT_EQ(triggers[0]->PaywallReached_TriggerAfterLose, -1);
    EXPECT_EQ(triggers[0]->WhenToShowTypeValue(), PromotionWhenToStart::GAME_LAUNCH);
    EXPECT_EQ(triggers[0]->RequirementOfTimeNotTriggeredBeforeInMin, 180);

    // A ";" in these cells means a comma.
    struct Case {
        const char *renew, *trigger;
        int first, second, third;
        std::vector<int> triggers;
    };
    const Case cases[] = {{"48", "", 2880, 2880, 2880, {3}},
                          {"48;72", "5", 2880, 4320, 4320, {5}},
                          {"48;72;96", "", 2880, 4320, 5760, {3}},
                          {"x", "", 1440, 1440, 1440, {3}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.renew);
        StoreTable(
            "kwy2017_static_promotions",
            std::string(
                "id,active,time,renew_time,loc_title,loc_popup,priority,trigger_id\n1,1,2,") +
                c.renew + ",T,A;B,10," + c.trigger + "\n2,1,2,1,T,A,20,");
        const auto promotions = SaveHelper::LoadPromotionsData(triggers);
        ASSERT_EQ(promotions.size(), 2u);
        EXPECT_EQ(promotions[0].Id, 2); // the higher priority
        const PromotionStaticData& offer = promotions[1];
        EXPECT_EQ(offer.RenewTimeInMinutes, c.first);
        EXPECT_EQ(offer.RenewTimeInMinutesWhenNotBought, c.second);
        EXPECT_EQ(offer.RenewTimeInMinutesWhenNotBoughtTwoTimesInARow, c.third);
        std::vector<int> ids;
        for (const TriggerPtr& trigger : offer.PromotionTriggerStaticDataReferenceList)
            ids.push_back(trigger->TriggerId);
        EXPECT_EQ(ids, c.triggers);
        EXPECT_EQ(offer.PopupTextLocalizationIdsList->size(), 2u);
        EXPECT_TRUE(offer.IsPossibleToBuyOnlyOnce);
        EXPECT_EQ(offer.TimeInMinutes, 120);
    }
}

} // namespace
} // namespace Kwy
