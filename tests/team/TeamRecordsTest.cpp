#include "backend/model/Relation.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "player/PlayerStateData.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {
namespace {

TEST(TeamRecords, ReadRidersOfAllAges) {
    TeamGame game;
    struct Case {
        const char* json;
        float energy;
        JerseyType jersey;
        bool leads;
    };
    constexpr JerseyType OWN = JerseyType::TEAM_JERSEY;
    const Case cases[] = {
        {R"({"D":1})", 10000, OWN, false},
        {R"({"D":1,"E":-5,"IsL":2})", 0, OWN, false},
        {R"({"D":1,"ENRG":"8000","Jersey":3,"IsL":1})", 8000, JerseyType::SPRINT_RANKING_JERSEY,
         true},
        {R"({"D":1,"E":7,"ENRG":8000,"J":99})", 7, OWN, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.json);
        CyclistData rider(FindCyclistStaticData(2));
        rider.LoadFromJson(c.json);
        EXPECT_EQ(rider.CyclistId(), 1);
        EXPECT_EQ(rider.Energy, c.energy);
        EXPECT_EQ(rider.JerseyType, c.jersey);
        EXPECT_EQ(rider.IsPlayerSelectedLeader, c.leads);
    }
    CyclistData rider(FindCyclistStaticData(1));
    EXPECT_EQ(rider.SaveToJson(false), R"({"D":1})");
    rider.Energy = 9999.7f;
    rider.IsTimeRankingJerseyWearer = true;
    EXPECT_EQ(rider.SaveToJson(false), R"({"E":9999,"TTop":1,"D":1})");
    rider.LoadFromJson("no record");
    EXPECT_EQ(rider.Energy, 9999.7f);
}

// Other players see the level that the owner has trained a rider to. For his skills they use the
// table, as for computer teams, even if they have trained the same rider.
TEST(TeamRecords, KeepTrainingToItsOwner) {
    TeamGame game;
    const CyclistPtr row = FindCyclistStaticData(1);
    const float untrained = CyclistData(row).GetOverallValue_RiderOnly();
    TrainingManager& trainings = TrainingManager::Instance();
    game.Do([&](auto done, auto failed) { trainings.TrainCyclist(row, false, done, failed); });
    game.Wait(3600);
    game.Do([&](auto done, auto failed) { trainings.FinishTraining(1, done, failed); });
    ASSERT_GT(CyclistData(row).GetOverallValue_RiderOnly(), untrained);

    const TeamDataPtr own = TeamData::OfPlayer(std::vector{1, 2, 3, 4, 5});
    const auto published = own->SaveToJson(false, true);
    const TeamDataPtr rival = TeamData::OfOpponent(std::vector{6, 5, 4, 3, 2});
    rival->LoadFromJson(published);
    EXPECT_EQ(rival->GetCyclistIdsArray(), own->GetCyclistIdsArray());
    EXPECT_EQ(rival->Cyclists[0]->TrainingData()->CardLevel, 2);
    EXPECT_FLOAT_EQ(rival->Cyclists[0]->GetOverallValue_RiderOnly(), untrained);

    for (const TeamPtr& team : GameDataManager::Instance().TeamsStaticDataList) {
        const TeamDataPtr computer = TeamData::OfComputer(team);
        for (const CyclistDataPtr& rider : computer->Cyclists)
            EXPECT_FLOAT_EQ(rider->GetOverallValue() * 0.65f,
                            rider->StaticData->GetCyclistBaseOverallValue())
                << team->Name << ", " << rider->Name();
    }
}

// What other players publish comes from outside: whatever it says, their team can be shown and
// raced against, or is refused as no record.
TEST(TeamRecords, TakeWhateverARivalPublishes) {
    TeamGame game;
    const std::string published =
        TeamData::OfPlayer(std::vector{1, 2, 3, 4, 5})->SaveToJson(false, true);
    for (std::size_t at = 0; at < published.size(); ++at)
        for (const char* damage : {"", "9", "-", "\"", "null", "[]"}) {
            const std::string text = published.substr(0, at) + damage + published.substr(at + 1);
            SCOPED_TRACE(text);
            const TeamDataPtr rival = TeamData::OfOpponent(std::vector{6, 5, 4, 3, 2});
            try {
                rival->LoadFromJson(text);
            } catch (const Error&) {
                continue;
            }
            EXPECT_GE(rival->GetValue(), 0);
            EXPECT_EQ(rival->Cyclists.size(), 5u);
            EXPECT_FALSE(rival->Clone()->SaveToJson(false, true).empty());
        }
}

TEST(TeamRecords, FillANewTeamWithTheRidersThatAreLeft) {
    TeamGame game;
    const auto& teams = PlayerState().TeamDataList;
    const std::vector<int> first = teams[0]->GetCyclistIdsArray();
    const auto place = std::find(first.begin(), first.end(), 3) - first.begin();
    PlayerState().ReplaceCyclist(0, int(place),
                                 std::make_shared<CyclistData>(FindCyclistStaticData(2)));
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        OrbituneManager::Instance().SellCyclist(3, done, failed, true);
    }));
    std::vector<int> ids = TeamData::OfPlayer()->GetCyclistIdsArray();
    std::sort(ids.begin(), ids.end());
    EXPECT_EQ(ids, (std::vector{1, 2, 4, 5, 6}));
}

// Bikes and trainings are in a list that is created when first asked for. On a slow network several
// ask at once, and what one has written must not be lost with the answer to the other.
TEST(TeamRecords, AreInOneListEvenIfSeveralCreateIt) {
    TeamGame game;
    std::vector<std::string> lists;
    EXPECT_TRUE(game.Do([&](auto done, auto failed) {
        for (int asked = 0; asked < 2; ++asked)
            OrbituneManager::Instance().GetSingleElementRelation(
                "Postcards", App::Current().Runner().Bind([&lists, done](const auto& list) {
                    lists.push_back(list->RelationId.value_or(""));
                    if (lists.size() == 2)
                        done();
                }),
                failed);
    }));
    ASSERT_EQ(lists.size(), 2u);
    EXPECT_EQ(lists[0], lists[1]);
}

TEST(TeamRecords, KeepValuesThatTheSavedTeamLacks) {
    TeamGame game;
    const TeamDataPtr team = TeamData::OfPlayer(std::vector{1, 2, 3, 4, 5});
    const float sum = team->GetValue() * 5;
    EXPECT_NEAR(sum,
                team->Cyclists[0]->GetOverallValue() + team->Cyclists[1]->GetOverallValue() +
                    team->Cyclists[2]->GetOverallValue() + team->Cyclists[3]->GetOverallValue() +
                    team->Cyclists[4]->GetOverallValue(),
                0.01f);
    const std::string saved = team->SaveToJson();
    const TeamDataPtr again = TeamData::OfPlayer(std::vector{6, 5, 4, 3, 2});
    again->LoadFromJson(saved);
    EXPECT_EQ(again->GetCyclistIdsArray(), (std::vector{1, 2, 3, 4, 5}));
    EXPECT_TRUE(again->Cyclists[0]->IsLeader()); // no leader was marked
    Value shorter = ParseJson(saved);
    shorter.Set("C_3", Value());
    again->LoadFromJsonObject(shorter);
    EXPECT_EQ(again->GetCyclistIdsArray(), (std::vector{1, 2, 3, 4, 5}));
    again->LoadFromJson("[]");
    EXPECT_EQ(again->GetCyclistIdsArray(), (std::vector{1, 2, 3, 4, 5}));
    again->SetOverridenBikeUpgradeLevels(23);
    EXPECT_EQ(again->GetMultiplayerBikeUpgradeLevels(), (std::vector{4, 4, 4, 4, 4}));
}

} // namespace
} // namespace Kwy
