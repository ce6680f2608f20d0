#include "career/CareerProgressTransition2019.h"

#include "backend/model/Relation.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "online/OrbituneRelationRequests.h"
#include "online/PlayerSide.h"
#include "player/PlayerProfile.h"
#include "team/TeamGame.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

// A player of the first edition: in the third race of his second season.
struct OldCareer : TeamGame {
    using Relation = OrbituneRelationRequests::Relation;

    // The results of that race, each in a record of its own. The latest comes last.
    explicit OldCareer(std::vector<Value> results) {
        const std::string profile = PlayerSide::ProfileId();
        std::string relation;
        for (std::size_t i = 0; i < results.size(); ++i) {
            const Value properties =
                Value::Object({{"owner_profile_id", profile},
                               {"tag", "LVL3_1003"},
                               {"timestamp", "05/0" + std::to_string(i + 3) + "/2019 08:00:00"},
                               {"jsonAD", results[i]}});
            Do([&](const Callback<>& done, const ErrorCallback& failed) {
                const auto made = TheApp().Runner().Bind([&relation, done](Relation element) {
                    relation = *element.RelationId;
                    done();
                });
                if (relation.empty())
                    OrbituneRelationRequests::CreateRelation(profile, "r0", "career", made, failed,
                                                             properties);
                else
                    OrbituneRelationRequests::AddRelationElement(relation, profile, "r1", "career",
                                                                 made, failed, properties);
            });
        }
        PlayerProfile& player = PlayerProfile::Instance();
        player.SetProperty("SeasonNumber", 2);
        player.SetProperty("SeasonCurreCompId", 1003);
        player.SetProperty("career_progress", R"({"CRelId":")" + relation + R"("})");
        Do([&](auto done, auto failed) {
            player.UpdateProfile(PlayerProfile::Push::NOW, done, failed);
        });
    }
    void ComeBack() {
        KillAndStart();
        Step(2);
    }
};

int Stars(int season, int race) {
    return Career().GetCompetition(season, race)->GetAmountOfGatheredStars();
}

TEST(OldCareer, GoesOnWhereThePlayerStood) {
    const Value older = Value::Object({{"S0", R"({"r":4})"}});
    const Value latest = R"({"S0":"{\"r\":4}","S1":{"r":1},"S2":"{\"r\":9}","S3":"","S4":"{}"})";
    OldCareer game({older, latest});
    EXPECT_EQ(Career().GetStarsAmount(), 0);
    game.ComeBack();
    for (const int race : {1001, 1002, 1003, 1004}) {
        const CompetitionStatePtr first = Career().GetCompetition(1, race);
        EXPECT_EQ(Stars(1, race), 3 * int(first->StageObjectives.size())) << race;
        EXPECT_TRUE(first->RewardsClaimed) << race;
    }
    EXPECT_EQ(Stars(2, 1003), 9);
    EXPECT_EQ(Stars(2, 1004), 0);
    const CompetitionStatePtr open = Career().GetLastUnlockedCompetition();
    EXPECT_EQ(open, Career().GetCompetition(2, 1003));
    EXPECT_EQ(open->GetLastUnlockedEtapeData(), open->EtapesDataList[3]);
    EXPECT_EQ(Career().SelectedSeason, 2);
    // The new career is saved, so another start keeps it.
    const int stars = Career().GetStarsAmount();
    game.ComeBack();
    EXPECT_EQ(Career().GetStarsAmount(), stars);
    EXPECT_EQ(PlayerProfile::Instance().GetPropertyAsInt("CareerTransitionDone"), 1);
}

TEST(OldCareer, LosesOnlyWhatCannotBeRead) {
    OldCareer game({"no results"});
    game.ComeBack();
    EXPECT_GT(Stars(2, 1002), 0);
    EXPECT_EQ(Stars(2, 1003), 0);
    EXPECT_EQ(Career().GetLastUnlockedCompetition(), Career().GetCompetition(2, 1003));
}

TEST(OldCareer, ReadsWhichStagesWereRidden) {
    using Old = CareerProgressTransition2019;
    EXPECT_EQ(Old::StagesRidden(R"({"S0":""})"), -1);
    EXPECT_EQ(Old::StagesRidden(R"({"S0":"{}","S1":"half {","S2":"[1]","S4":"{}"})"), 3);
    EXPECT_EQ(Old::StagesRidden(Value::Object({{"S0", Value::Object()}})), -1);
    EXPECT_EQ(Old::StagesRidden(Value()), -1);
}

} // namespace
} // namespace Kwy
