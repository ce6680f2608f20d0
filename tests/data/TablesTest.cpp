#include "data/Tables.h"
#include "HeadlessGame.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/SaveHelper.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

class TablesTest : public testing::Test {
protected:
    HeadlessGame game;
};

const std::string SKILLS = "a1f,a1m,a2f,a2m,a3f,a3m,a4f,a4m,a5f,a5m,a6f,a6m";
const std::string VALUES = "12,0,0,0,0,0,0,0,0,0,0,12";

TEST_F(TablesTest, LinkTeamsWithRidersInTheOrderOfTheRiderTable) {
    std::string riders =
        "cyclist_id,name,age,weight,height,nationality,portrait,shop_visible,value,"
        "speciality,league," +
        SKILLS + "\n";
    for (int id = 1; id <= 10; ++id)
        riders += std::to_string(id) + ",Rider,25,70.5,180,FRANCE,p,1," + (id == 1 ? "" : "600") +
                  ",4,1," + VALUES + "\n";
    StoreTable("kwy2016_static_cyclists", riders);
    StoreTable("kwy2016_static_jerseys",
               "id,color1,color2,color3,pattern_id,cost,name\n3,#FF8000,ff,0,1,0,J");
    StoreTable("kwy2016_static_teams",
               "id,name,nationality,rider1,rider2,rider3,rider4,rider5,jersey_id\n"
               "1,Solvane junior,FRANCE,7,3,5,9,99,3\n2,Ardoise,FRANCE,7,1,2,4,6,8");
    const auto cyclists = SaveHelper::LoadStaticCyclistsData();
    const auto jerseys = SaveHelper::LoadStaticJerseysData();
    const auto teams = SaveHelper::LoadStaticTeamsData(cyclists, jerseys);
    std::vector<int> ids;
    for (const CyclistPtr& rider : teams[0]->CyclistsStaticDataReferencesList)
        ids.push_back(rider->CyclistId);
    EXPECT_EQ(ids, (std::vector{3, 5, 7, 9}));
    EXPECT_EQ(teams[0]->Name, "Solvane");
    EXPECT_EQ(teams[0]->JerseyStaticDataReference, jerseys[0]);
    EXPECT_EQ(teams[1]->JerseyStaticDataReference, nullptr);
    EXPECT_EQ(cyclists[6]->TeamStaticDataReference.lock(),
              teams[1]); // the last team that names him
    EXPECT_EQ(cyclists[0]->EstimatedValueInSoftCurrency, 1000000);
    EXPECT_EQ(cyclists[0]->GetCyclistBaseOverallValue(), 2);
    EXPECT_EQ(jerseys[0]->JerseyColors[1], (Color{0, 0, 1, 1})); // short ones are padded
}

TEST_F(TablesTest, NameTableRowAndColumnOfWhatIsWrong) {
    struct Case {
        const char *csv, *error;
    };
    const Case cases[] = {
        {"id,color1,color2,color3,pattern_id,cost,name\n1,0,0,0,1,5,J\n2,0,0,0,x,5,J",
         "kwy2016_static_jerseys, row 2, column pattern_id: \"x\" is no whole number"},
        {"id,color1,color2,color3,pattern_id,cost,name\n1,0,0,0,1,,J",
         "kwy2016_static_jerseys, row 1: there is no column cost"},
        {"id,color1,color2,color3,pattern_id,cost,name\n1,red,0,0,1,5,J",
         "kwy2016_static_jerseys, row 1, column color1: \"red\" is no colour"},
        {"id,color1,color2,color3,pattern_id,cost,name\n9999999999,0,0,0,1,5,J",
         "kwy2016_static_jerseys, row 1, column id: 9999999999 is too large"},
    };
    for (const Case& c : cases) {
        StoreTable("kwy2016_static_jerseys", c.csv);
        try {
            SaveHelper::LoadStaticJerseysData();
            ADD_FAILURE() << c.error;
        } catch (const Error& error) {
            EXPECT_EQ(error.Message(), c.error);
        }
    }
    EXPECT_THROW(SaveHelper::LoadStaticJerseysData(), MissingKeyError); // each table is read once
    EXPECT_TRUE(SaveHelper::LoadBoostersStaticData().empty());
    game.Expect("refused the name");
    DownloadedSpreadsheetData::SaveSpreadsheet("../x", Value::List());
}

TEST_F(TablesTest, BeginPartsAtLevelOneWithoutARow) {
    StoreTable("kwy2020_static_bike_upgrades_definition",
               "type,rarity,level,time,p_part,p_part_amount,p_soft," + SKILLS +
                   "\nFRAME,3,2,60,I_FRAME,1,34," + VALUES + "\nFRAME,3,3,60,I_FRAME,2,102," +
                   VALUES);
    const auto upgrades = SaveHelper::LoadStaticBikeUpgradesData();
    ASSERT_EQ(upgrades.size(), 3u);
    EXPECT_EQ(upgrades[1].Level, 1);
    EXPECT_EQ(upgrades[1].Price_SoftCurrency, 0);
    EXPECT_EQ(upgrades[1].Mean(), 0);
    EXPECT_EQ(upgrades[1].Type, BikePartType::FRAME);
    EXPECT_EQ(upgrades[0].SpeedUpPrice_HardCurrency, 1);
}

TEST_F(TablesTest, GroupActionsAndSortBoosters) {
    const std::string rest = ",100,1,60,1,1,1,1,1,A,A,A,A,A,1,1,1,1,1\n";
    StoreTable("kwy2018_static_actions_leveling",
               "id,level,price_soft,speed_up_price_hard,time,param1,param2,param3,param4,param5,"
               "loc_param1,"
               "loc_param2,loc_param3,loc_param4,loc_param5,param1_m,param2_m,param3_m,param4_m,"
               "param5_m\n1,1" +
                   rest + "1,2" + rest + "2,1" + rest + "1,3" + rest);
    const auto actions = SaveHelper::LoadActionLevelingStaticData();
    ASSERT_EQ(actions.size(), 3u);
    EXPECT_EQ(actions[0].LevelsList.size(), 2u);
    EXPECT_EQ(actions[1].ActionType, CyclistActionType::SPRINTING_ATTACK_WITH_TRAIN);

    std::string boosters =
        "id,active,title,desc,pack_1,pack_1_price,pack_1_free,pack_2,pack_2_price,"
        "pack_2_free,pack_3,pack_3_price,pack_3_free,game_mod,game_time\n";
    for (const char* start : {"1,0", "2,", "3,0", "4,1"})
        boosters += std::string(start) + ",T,D,1,1,1,1,1,1,1,1,1,1.1,20\n";
    StoreTable("kwy2018_static_boosters_data", boosters);
    std::string order;
    for (const BoosterStaticData& booster : SaveHelper::LoadBoostersStaticData())
        order += std::to_string(int(booster.Type));
    EXPECT_EQ(order, "2413");
}

TEST_F(TablesTest, TellLevelsAndTheirRewards) {
    std::string csv = "level,points_req,team_slot_reward,soft_reward,refill,refill_amount,ooo\n";
    for (int level = 1; level <= 30; ++level) {
        const bool slot = level == 3 || level == 7 || level == 12 || level == 20 || level == 25;
        csv += std::to_string(level) + "," + std::to_string(level * 10) + (slot ? ",1" : ",") +
               ",0" +
               (level == 4   ? ",1,,"
                : level == 5 ? ",1,3,1"
                             : ",,,") +
               "\n";
    }
    StoreTable("kwy2016_static_leveldata", csv);
    const LevelStaticData levels = SaveHelper::LoadLevelStaticData();
    EXPECT_EQ(levels.LevelsRequiredForTeamSlots, (std::array{0, 3, 7, 12, 20}));
    EXPECT_EQ(levels.RewardsForLevels[2], (ItemsCollection{{"TeamSlot_2", 1}}));
    EXPECT_EQ(levels.GetTeamSlotRewardForLevel(25), 0);
    EXPECT_TRUE(levels.ShouldFullStaminaRefillHappen[3]);
    EXPECT_FALSE(levels.ShouldFullStaminaRefillHappen[4]);
    EXPECT_EQ(levels.HowManyStaminaToGive[4], 3);
    EXPECT_EQ(levels.LevelRequiredForOneOnOne, 5);
    EXPECT_EQ(levels.LevelRequiredForEvents, 5);
    EXPECT_EQ(levels.GetSoftCurrencyRewardForLevel(1), 0);
}

// The smallest row that loads, with these columns and cells added.
std::string Stage(const std::string& columns, const std::string& cells) {
    std::string names =
        "c_id,id,num,name,dist,mode,cbr1,cbr2,csb1,csb2,csb3,ceb1,ceb2,ceb3,map,env,finish";
    std::string values = "1,5000000000,3,ID_STAGE,12.5,1,80,90,1,1.05,1.1,1,1,1,m,nowhere,0";
    for (const char* prefix : {"l", "f1", "f2", "f3", "r1", "r2", "r3"})
        for (const char* kind : {"_r_s", "_r_x", "_r_b"}) {
            names += std::string(",") + prefix + kind;
            values += prefix[0] == 'l' ? ",5" : ",100";
        }
    return names + "," + columns + "\n" + values + "," + cells;
}

TEST_F(TablesTest, BuildTheCareer) {
    const std::string seasons =
        "r_s1_s,r_s1_h,r_s1_x,r_s1_b,r_s1_p,r_s2_s,r_s2_h,r_s2_x,r_s2_b,r_s2_p,r_s3_s,"
        "r_s3_h,r_s3_x,r_s3_b,r_s3_p,r_s4_s,r_s4_h,r_s4_x,r_s4_b,r_s4_p,r_s5_s,r_s5_h,"
        "r_s5_x,r_s5_b,r_s5_p";
    StoreTable(
        "kwy2016_static_competitions",
        "id,order,active,name,box_img,logo,lo_bu,type,t1,t2,t3,t4,t5,image,i_bundle," + seasons +
            "\n1,1,1,ID_C,b,l,u,2,4,5,6,,7,i,b,1,1,1,1,0,1,1,1,1,0,1,1,1,1,0,1,1,1,1,0,1,1,1,1,0");
    StoreTable("kwy2016_static_etapes",
               Stage("sub_t,rs3,rps2,f3_r_s,f3_r_s_s3,weather,s2_o_p", "3,4,12.2,100,250,9,10"));
    const auto sun = std::make_shared<WeatherConfigStaticData>();
    sun->WeatherId = 1;
    const CareerStaticData career = SaveHelper::LoadStaticCareerData({sun});
    const CompetitionStaticData& competition = *career.Competitions.at(0);
    EXPECT_EQ(competition.ParticipatingTeamsIdList, (std::vector{4, 5, 6})); // up to the first gap
    EXPECT_EQ(competition.TypeRawValue, 2);
    EXPECT_EQ(competition.Type, CompetitionType::VELMARRE_RULES_COMPETITION);
    const EtapePtr etape = career.FindEtapeStaticData(5000000000);
    ASSERT_TRUE(etape);
    EXPECT_EQ(etape->RecommendedRiderSpecialities[2], CyclistType::CLIMBER);
    EXPECT_EQ(etape->RecommendedRiderSpecialities[0], CyclistType::SPRINTER);
    EXPECT_EQ(etape->GetRecommendedGearscore(2), 13);
    EXPECT_FLOAT_EQ(etape->RecommendedCompatibilityBoostThreshold1, 0.8f);
    EXPECT_EQ(etape->WeatherConfigReference, sun); // the first one for an unknown id
    const auto& objectives = etape->ObjectivesStaticData;
    EXPECT_EQ(objectives.Objectives[2].BeTopX, 10);
    EXPECT_EQ(objectives.Objectives[1].BeTopX, 1000);
    EXPECT_EQ(objectives.RepeatTryRewardsTiers[0]->RewardSoftCurrencyDefault, 5);
    EXPECT_FLOAT_EQ(objectives.FirstTryRewardsTiers[3]->RewardSoftCurrencySeasonMulSeason3, 2.5f);
    EXPECT_EQ(etape->GetHighestPossibleSoftCurrencyReward(1), 100);
    EXPECT_EQ(etape->GetHighestPossibleSoftCurrencyReward(3), 250);
    EXPECT_EQ(etape->GetBikePartsRarity(0), LeagueCategory::BRONZE);
    EXPECT_EQ(etape->EnvironmentTypeName(), "CountrysideFrance");

    const EtapeObjectivesStaticData made(0, 140, 0, 500, 5, 1);
    EXPECT_EQ(made.Objectives[3].SprintPointsToGather, 46);
    EXPECT_EQ(made.FirstTryRewardsTiers[1]->RewardSoftCurrencyDefault, 500);
    EXPECT_EQ(made.FirstTryRewardsTiers[2]->RewardSoftCurrencyDefault, 0);
}

TEST_F(TablesTest, AnswerForSimpleData) {
    StoreTable("kwy2018_static_simple_data_config", "id,string,float,int\na,,1;5,\na,,7,\nb,,,4");
    const auto list = SaveHelper::LoadSimpleDataList();
    ASSERT_EQ(list.size(), 3u);
    EXPECT_EQ(list[0].ValueFloat, 15); // a comma groups thousands
    EXPECT_EQ(list[2].ValueInt, 4);
    const GameDataManager& data = GameDataManager::Instance();
    game.Expect(
        "GameDataManager::GetSimpleDataInt - not found data for key: club_event_max_attempts");
    EXPECT_EQ(data.GetSimpleDataInt("club_event_max_attempts", 5), 5);
}

TEST(LocalizationManager, SpeaksTheDevicesLanguage) {
    const struct {
        const char *device, *text;
    } cases[] = {{"French", "Bonjour"}, {"Japanese", "Hello\nthere"}, {"English", "Hello\nthere"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.device);
        HeadlessGame::Options options;
        options.language = c.device;
        HeadlessGame game(options);
        StoreTable("kwy2016_localization", "id,ENGLISH,FRENCH\nID_HELLO,Hello\\nthere,Bonjour");
        LocalizationManager& texts = LocalizationManager::Instance();
        texts.LoadLanguages(); // nothing before the download is complete
        game.Expect("[LocalizationManager] Translations dont contains key: ID_HELLO, translations "
                    "count: 0");
        EXPECT_EQ(Localized("ID_HELLO"), "ID_HELLO");
        DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
        texts.LoadLanguages();
        EXPECT_EQ(Localized("ID_HELLO"), c.text);
        EXPECT_EQ(game.TheApp().TextOf("ID_HELLO"), c.text);
        EXPECT_TRUE(DownloadedSpreadsheetData::LoadSpreadsheet("kwy2016_localization").IsNone());
    }
}

TEST(LocalizationManager, ReloadsFromTheCacheAndTellsItsLabels) {
    HeadlessGame game;
    game.Phone().cache->Write("kwy2016_localization",
                              R"([{"id":"ID_GO","ENGLISH":"Go on","GERMAN":"Weiter so"}])");
    DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
    LocalizationManager& texts = LocalizationManager::Instance();
    texts.LoadLocalLanguages();
    game.Build(R"(<Panel><Text id="a" component="LocalizedText" stringKey="ID_GO"/>
        <Text id="b" component="LocalizedTextMeshWordSplit" stringKey="ID_GO"/>
        <Text id="c" component="LocalizedTextMeshCombiner" stringsToCombine="ID_GO, !"/></Panel>)");
    game.Frame();
    EXPECT_EQ(game.Find<Text>("a").text, "Go on");
    EXPECT_EQ(game.Find<Text>("b").text, "Go\non");
    EXPECT_EQ(game.Find<Text>("c").text, "Go on!");
    texts.ChangeLanguage(Language::GERMAN, false);
    EXPECT_EQ(game.Find<Text>("a").text, "Weiter so");
    game.Phone().facts->language = "English";
    texts.UpdateLanguage();
    EXPECT_EQ(game.Find<Text>("a").text, "Go on");
}

TEST(Singleton, IsMadeOnceAndNotAgainAfterItsEnd) {
    struct Keeper : Singleton<Keeper> {};
    HeadlessGame game;
    Ref<Keeper> keeper = &Keeper::Instance();
    EXPECT_EQ(keeper, &Keeper::Instance());
    EXPECT_EQ(keeper->object->name, "(singleton) Keeper");
    keeper->object->DestroyNow();
    game.Expect("[Singleton] Instance 'Keeper' already destroyed");
    EXPECT_EQ(Keeper::InstanceOrNone(), nullptr);
}

} // namespace
} // namespace Kwy
