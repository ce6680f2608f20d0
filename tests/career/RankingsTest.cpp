#include "StartedGame.h"
#include "base/Random.h"
#include "career/CareerStateData.h"
#include "career/RankingController.h"
#include "career/RankingDetailContainer.h"
#include "career/StageResults.h"
#include "career/Standings.h"
#include "career/TimeTrial.h"
#include "career/TourRankings.h"
#include "data/GameDataManager.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <set>

namespace Kwy {
namespace {

// A career race with its teams, and one of its stages of this type.
struct ChosenStage {
    CompetitionStatePtr race;
    EtapeDataPtr stage;
    EtapeObjectivesPtr record;

    explicit ChosenStage(EtapeType type) {
        for (const CompetitionStatePtr& each : Career().CompetitionStateDataList[0])
            for (const EtapeObjectivesPtr& objectives : each->StageObjectives)
                if (!race && objectives->EtapeDataReference->StaticData->Type == type) {
                    race = each;
                    record = objectives;
                    stage = objectives->EtapeDataReference;
                }
        if (!race)
            throw MissingKeyError("a stage of this kind");
        race->InitializeWithTeam(nullptr, false);
        Career().SelectedCompetition = race->StaticData->CompetitionId;
        Career().SelectedEtapeId = stage->StaticData->EtapeId;
    }
};

TEST(TimeTrial, IsWorkedOutFromTheValuesOfTheRiders) {
    StartedGame game;
    const ChosenStage chosen(EtapeType::ETAPE_TIME_TRIAL);
    const auto& riders = chosen.race->TourCyclists();
    for (const CyclistDataPtr& rider : riders)
        rider->Energy = 5500;
    Random random(1);
    RankingsHelpers::SimulateTimeTrial(*chosen.race, *chosen.stage, false, false, random);

    const auto value = [](const CyclistDataPtr& a, const CyclistDataPtr& b) {
        return a->GetOverallValue() < b->GetOverallValue();
    };
    const auto [weakest, strongest] = std::minmax_element(riders.begin(), riders.end(), value);
    const EtapeStaticData& data = *chosen.stage->StaticData;
    EXPECT_NEAR(GetStageTime(*chosen.stage, **strongest), data.BestTimeTrialTime, 30);
    EXPECT_NEAR(GetStageTime(*chosen.stage, **weakest), data.WorstTimeTrialTime, 30);

    const EtapeGateData& finish = *chosen.stage->EtapeGatesData.back();
    EXPECT_EQ(std::set<int>(finish.Ranking.begin(), finish.Ranking.end()).size(), riders.size());
    const auto ownPlace =
        std::find_if(finish.Ranking.begin(), finish.Ranking.end(), [&](int rider) {
            return riders[std::size_t(rider)]->TeamData.lock()->IsPlayerTeam;
        });
    EXPECT_EQ(chosen.record->BeTopXRank_LastRun, int(ownPlace - finish.Ranking.begin()) + 1);
    EXPECT_EQ(Career().LastPlayedGameplayStage, data.EtapeId);
    for (const CyclistDataPtr& rider : riders)
        EXPECT_EQ(rider->Energy, rider->TeamData.lock()->IsPlayerTeam ? 5000 : 5500);
}

TEST(TimeTrial, KeepsTeamsTogether) {
    StartedGame game;
    const ChosenStage chosen(EtapeType::ETAPE_TIME_TRIAL);
    Random random(2);
    RankingsHelpers::SimulateTimeTrial(*chosen.race, *chosen.stage, true, true, random);
    EXPECT_EQ(chosen.record->BeTopXRank, 0) << "only rankings were asked for";
    std::set<float> times;
    for (const TeamRankingData& team : chosen.stage->Rankings) {
        EXPECT_EQ(std::set<float>(team.Time.begin(), team.Time.end()).size(), 1u);
        times.insert(team.Time[0]);
    }
    EXPECT_EQ(times.size(), chosen.race->TourTeams.size());
}

// After each stage another rider leads.
TEST(Rankings, CountSoManyStages) {
    StartedGame game;
    const ChosenStage chosen(EtapeType::ETAPE_NORMAL);
    const std::vector<CyclistDataPtr> riders = chosen.race->TourCyclists();
    for (int stage = 0; stage < 3; ++stage)
        for (int rider = 0; rider < int(riders.size()); ++rider)
            AddRankingValues(*chosen.race->EtapesDataList[std::size_t(stage)],
                             *riders[std::size_t(rider)],
                             rider == stage ? 3500 - 100 * float(stage) : 3600, 0, 0);
    for (int stages = 1; stages <= 3; ++stages)
        EXPECT_EQ(TourRankings(*chosen.race, stages).Winner(), riders[std::size_t(stages - 1)]);
    EXPECT_EQ(TourRankings(*chosen.race).Winner(), riders[2]);
    Career().SelectedEtapeId = chosen.race->EtapesDataList[2]->StaticData->EtapeId;
    EXPECT_EQ(riders[1]->TotalTime(), 7000) << "before the selected stage";
}

// The rankings stay on the phone on which he has ridden. A new phone only knows his own places.
TEST(Rankings, LeaveAWonTourWonOnANewPhone) {
    StartedGame game;
    const ChosenStage chosen(EtapeType::ETAPE_NORMAL);
    for (const EtapeObjectivesPtr& stage : chosen.race->StageObjectives) {
        stage->BeTopXRank = 1;
        stage->StarsReceived_Masked = 7;
    }
    chosen.race->CheckIfRankingsGenerationNeeded();
    EXPECT_EQ(TourRankings(*chosen.race).PlaceOfPlayer(), 1);
    EXPECT_EQ(Career().GetSelectedStage(), chosen.race->EtapesDataList.back());
}

TEST(Rankings, WriteTimesAndGapsAsRidersReadThem) {
    struct Case {
        float value;
        bool isTime;
        const char *text, *gap;
    };
    const Case cases[] = {
        {0, true, "0h00m00s", "-"},
        {75, true, "0h01m15s", "+01'15''"},
        {3725, true, "1h02m05s", "+1h02m"},
        {93600, true, "26h00m00s", "+26h00m"}, // more than a day
        {-12, false, "-12", "-12"},
        {0, false, "0", "-"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(RankingDetailContainer::ValueText(c.value, c.isTime), c.text);
        EXPECT_EQ(RankingDetailContainer::GapText(c.value, c.isTime), c.gap);
    }
}

struct Numbered : Standings {
    using Standings::Number;
};

TEST(Rankings, TellGapsBetweenTheSecondsThatTheyShow) {
    std::vector<RankingRow> rows(3);
    rows[0].value = 960.9f;
    rows[1].value = 995.2f;
    rows[2].value = 995.8f;
    Numbered::Number(rows);
    EXPECT_EQ(rows[0].gap, 0);
    EXPECT_EQ(rows[1].gap, 35) << "0h16m35s behind 0h16m00s";
    EXPECT_EQ(rows[2].gap, 35);
}

TEST(Rankings, ListAllRidersOrTheOwnOnes) {
    StartedGame::Options options;
    options.scene = "TeamRoom";
    StartedGame game(options);
    const ChosenStage chosen(EtapeType::ETAPE_NORMAL);
    chosen.record->UpdateObjectives(1, 0, 0);
    chosen.race->CheckIfRankingsGenerationNeeded(); // as on a new phone
    // As on the pages that show it, with one of its buttons above it.
    Object& page = game.Build(R"(<Panel at="stretch" margins="0 0 0 400"/>)");
    Object& panel = Template::Named("Rankings").Make(page);
    RankingController& rankings = *panel.Find<RankingController>();
    Career().SelectedEtapeId = 0;
    rankings.Build(); // shows nothing yet
    Career().SelectedEtapeId = chosen.race->EtapesDataList[1]->StaticData->EtapeId;
    rankings.Build();

    const auto rows = [&] {
        game.Step(1);
        std::vector<Object*> shown;
        for (const auto& row : game.Find("DetailList").Children())
            if (row->IsSwitchedOn())
                shown.push_back(row.get());
        return shown;
    };
    const auto text = [](const Object& row, const char* id) {
        return row.ById(id)->Get<Text>()->text;
    };
    const auto all = rows();
    ASSERT_EQ(all.size(), chosen.race->TourCyclists().size());
    EXPECT_EQ(text(*all[0], "labelGap"), "-");

    std::vector<std::string> ownPlaces;
    for (const Object* row : all)
        if (row->ById("blue")->IsSwitchedOn())
            ownPlaces.push_back(text(*row, "labelRanking"));
    EXPECT_EQ(ownPlaces.size(), 5u);
    game.Tap("TeamButton");
    const auto own = rows();
    ASSERT_EQ(own.size(), 5u);
    for (std::size_t i = 0; i < own.size(); ++i)
        EXPECT_EQ(text(*own[i], "labelRanking"), ownPlaces[i]);
}

} // namespace
} // namespace Kwy
