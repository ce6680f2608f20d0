#include "base/Find.h"
#include "base/Random.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/EnergyRefill.h"
#include "career/StageWishView.h"
#include "career/StageWishes.h"
#include "career/TimeTrial.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/setup/CareerRace.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/CyclistDetailScreen.h"
#include "team/SellingRules.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>

namespace Kwy {
namespace {

// The riders' page for the first stage of a new player's career.
struct StageTeam : TeamGame {
    StageTeam() {
        GameDataManager& data = GameDataManager::Instance();
        race = data.CareerStateData().GetCurrentCompetition();
        team = data.PlayerStateData().TeamDataList.front();
        race->InitializeWithTeam(team, false);
        data.CareerStateData().SelectedEtapeId = race->EtapesDataList[0]->StaticData->EtapeId;
        panel = Template::Named("StageTeam")
                    .Make(Find("screensContainer"))
                    .Find<CareerTeamController>();
    }
    const EtapeStaticData& Stage() const { return *race->EtapesDataList[0]->StaticData; }
    void SellFreeBikes() {
        for (const BikeDataPtr& bike : std::vector(BikeManager::Instance().BikesDataList()))
            if (!IsBikeInAnyTeam(*bike))
                BikeManager::Instance().DeleteBikeData(bike, {}, {});
        WaitUntil([] { return !IsAnyBikeFree(); });
    }

    CompetitionStatePtr race;
    TeamDataPtr team;
    Ref<CareerTeamController> panel;
};

TEST(StageTeam, SortsTheTeamToTheStageAndTakesTheRaceAlong) {
    StageTeam game;
    // The stage wants the five riders in the opposite order.
    std::vector<CyclistType>& wishes =
        game.race->EtapesDataList[0]->StaticData->RecommendedRiderSpecialities;
    wishes.clear();
    for (auto rider = game.team->Cyclists.rbegin(); rider != game.team->Cyclists.rend(); ++rider)
        wishes.push_back((*rider)->StaticData->Type);
    game.panel->Build();
    for (std::size_t slot = 0; slot < wishes.size(); ++slot)
        EXPECT_EQ(game.team->Cyclists[slot]->StaticData->Type, wishes[slot]) << slot;
    EXPECT_EQ(game.team->GetCyclistIdsArray(), game.race->PlayerTeam->GetCyclistIdsArray());

    // If the player swaps two riders himself, they stay there, also in the race.
    const std::vector<int> before = game.team->GetCyclistIdsArray();
    game.panel->replaceCyclistOnSlot(0, game.team->Cyclists[3], true);
    std::vector<int> swapped = before;
    std::swap(swapped[0], swapped[3]);
    EXPECT_EQ(game.team->GetCyclistIdsArray(), swapped);
    EXPECT_EQ(game.race->PlayerTeam->GetCyclistIdsArray(), swapped);
}

TEST(StageTeam, KnowsWhoseCardIsMeant) {
    StageTeam game;
    game.panel->Build();
    const auto& riders = game.race->PlayerTeam->Cyclists;
    for (const auto& [x, slot] : {std::pair(0.0f, 0), {0.25f, 0}, {0.26f, 1}, {0.9f, 4}})
        EXPECT_EQ(game.panel->GetCyclistBasedOnCyclistCardPosition(x), riders[std::size_t(slot)])
            << x;
    EXPECT_FALSE(game.panel->GetCyclistBasedOnCyclistCardPosition(0.98f));
}

TEST(StageTeam, ShowsBikesThatComeLate) {
    StageTeam game;
    game.panel->Build();
    const Text& bonus = *game.panel->cardList[0]->object->ById("bonusLabel")->Get<Text>();
    const std::string before = bonus.text;
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/relations", 5});
    BikeManager::Instance().Begin();
    game.panel->FullRefresh();
    EXPECT_EQ(bonus.text, "+0");
    game.Step(10);
    EXPECT_EQ(bonus.text, before);
}

// Gives him this speciality, and skills that make him this strong with his bike.
void MakeWorth(const CyclistDataPtr& rider, CyclistType type, float value) {
    rider->StaticData->Type = type;
    const float factor =
        (value - rider->GetOverallValue_BikeOnly()) / rider->GetOverallValue_RiderOnly();
    for (CyclistSkillsSetStaticData* skill : rider->StaticData->All()) {
        skill->FlatMainEffect *= factor;
        skill->MountainMainEffect *= factor;
    }
}

// Nobody is strong enough. Training doubles a rider's strength, so his class decides: a pack may
// bring a better one, or he has such a rider already.
TEST(StageTeam, NamesWhatHelpsMostAndLeadsThere) {
    StageTeam game;
    EtapeStaticData& stage = *game.race->EtapesDataList[0]->StaticData;
    stage.RecommendedRiderValueSeason1 = 99;
    for (const CyclistDataPtr& rider : game.team->Cyclists) // as strong as after their training
        MakeWorth(rider, rider->StaticData->Type, 45);
    game.team->Reset(game.team->GetCyclistIdsArray());
    game.race->InitializeWithTeam(game.team, false);
    stage.RecommendedRiderSpecialities.assign(5, game.team->Cyclists[4]->StaticData->Type);
    const CyclistPtr newcomer = FindWhere(
        GameDataManager::Instance().CyclistsStaticDataList, [&stage](const CyclistPtr& rider) {
            return rider->LeagueLevel == LeagueCategory::SILVER &&
                   rider->Type == stage.RecommendedRiderSpecialities[4];
        });
    PlayerInventory& inventory = PlayerInventory::Instance();
    enum Way { OWN_PAGE, SHOP, PAGE_OF_NEWCOMER, NOWHERE };
    struct Case {
        std::uint32_t coins;
        const char* advice;
        Way way;
    };
    const Case cases[] = {{0, "Training helps most", OWN_PAGE},
                          {900, "Training helps most", OWN_PAGE}, // a pack may bring similar riders
                          {2000, "A new pack helps most", SHOP},
                          {2000, "Training helps most", PAGE_OF_NEWCOMER}, // a pack has brought him
                          {2000, "", NOWHERE}};                            // all are fully trained
    for (const auto& [coins, advice, way] : cases) {
        SCOPED_TRACE(way);
        if (way == PAGE_OF_NEWCOMER)
            inventory.AddItems_ImmediateOnlyLocal({{ResourcesManagement::ItemDatabase::Instance()
                                                        .GetCyclistItemByID(newcomer->CyclistId)
                                                        ->Label(),
                                                    1}});
        if (way == NOWHERE)
            for (auto& levels : TrainingManager::Instance().TrainingStaticDataList)
                levels.resize(1);
        inventory.RemoveItems_ImmediateOnlyLocal(
            {{"C_SOFT", std::uint32_t(inventory.SoftCurrencyAmount())}});
        inventory.AddItems_ImmediateOnlyLocal({{"C_SOFT", coins}});
        game.panel->Build();
        const Object& last = *game.panel->object->FindAll<StageWishView>()[4]->object;
        EXPECT_EQ(last.ById("helpButton")->IsActive(), way != NOWHERE);
        if (way == NOWHERE)
            continue;
        EXPECT_EQ(last.ById("helpLabel")->Get<Text>()->text, advice);
        last.ById("helpButton")->Get<Button>()->clicked.Raise();
        game.Step(2);
        EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(
            way == SHOP ? KWYScreenManager::ShopScreen : KWYScreenManager::CyclistDetailScreen));
        if (way != SHOP)
            EXPECT_EQ(
                game.TheApp().Find<CyclistDetailScreen>()->GetSelectedCyclistData()->CyclistId(),
                way == OWN_PAGE ? game.race->PlayerTeam->Cyclists[4]->CyclistId()
                                : newcomer->CyclistId);
    }
}

// Riders from packs have no bike, and must not look as good as the others.
TEST(StageTeam, ShowsWhoHasNoBike) {
    StageTeam game;
    const CyclistDataPtr newcomer = game.race->TourTeams[1]->Cyclists[2];
    const int id = newcomer->CyclistId();
    EtapeStaticData& stage = *game.race->EtapesDataList[0]->StaticData;
    stage.RecommendedRiderValueSeason1 = 1; // so the riders fit, and are strong enough
    stage.RecommendedRiderSpecialities[2] = newcomer->StaticData->Type;
    PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(
        {{ResourcesManagement::ItemDatabase::Instance().GetCyclistItemByID(id)->Label(), 1}});
    game.panel->Build();
    game.panel->replaceCyclistOnSlot(2, std::make_shared<CyclistData>(newcomer->StaticData), true);
    for (const CyclistCardView* card : game.panel->object->FindAll<CyclistCardView>(false)) {
        const Object& bonus = *card->object->ById("bonusGroup");
        const bool isNew = card->cyclistModel->CyclistId() == id;
        EXPECT_TRUE(bonus.IsActive());
        EXPECT_EQ(bonus.ById("bonusLabel")->Find<Text>()->text == "+0", isNew);
    }
    const Object& help =
        *game.panel->object->FindAll<StageWishView>()[2]->object->ById("helpButton");
    for (const char* way : {KWYScreenManager::CyclistDetailScreen, KWYScreenManager::ShopScreen}) {
        EXPECT_TRUE(help.IsActive());
        EXPECT_EQ(help.ById("helpLabel")->Get<Text>()->text, newcomer->Name() + " needs a bike");
        help.Get<Button>()->clicked.Raise();
        game.Step(2);
        EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(way));
        game.SellFreeBikes(); // from now on only the shop has one for him
        game.panel->FullRefresh();
    }
}

// All get the time of the rider in the middle, where the stage wants a rouleur.
TEST(StageTeam, LetsTheStrongestSetTheTimeOfATeamTimeTrial) {
    using enum CyclistType;
    StageTeam game;
    const std::pair<CyclistType, float> five[] = {
        {TIME_TRIALIST, 111}, {TIME_TRIALIST, 70}, {PUNCHER, 75}, {ROULEUR, 42}, {DOMESTIQUE, 48}};
    for (std::size_t slot = 0; slot < std::size(five); ++slot)
        MakeWorth(game.team->Cyclists[slot], five[slot].first, five[slot].second);
    game.team->Reset(game.team->GetCyclistIdsArray());
    const int strongest = game.team->Cyclists[0]->CyclistId();

    Career().SelectedSeason = 3;
    Career().SelectedCompetition = 1002;
    game.race = Career().GetCurrentCompetition();
    game.race->InitializeWithTeam(game.team, false);
    const EtapeObjectivesPtr record = game.race->StageObjectives[6];
    EtapeData& stage = *record->EtapeDataReference;
    ASSERT_EQ(stage.StaticData->Type, EtapeType::ETAPE_TEAM_TIME_TRIAL);
    Career().SelectedEtapeId = stage.StaticData->EtapeId;
    game.panel->Build();
    const std::vector<CyclistDataPtr>& riders = game.race->PlayerTeam->Cyclists;
    EXPECT_EQ(riders[2]->CyclistId(), strongest);
    stage.StaticData->RecommendedRiderValueSeason3 = 70;
    EXPECT_EQ(game.panel->GetCompatibilityValue(), 6) << "specialities win no second";

    game.panel->replaceCyclistOnSlot(4, game.team->Cyclists[2], true);
    EXPECT_NE(riders[2]->CyclistId(), strongest);
    game.panel->AutofindTapped(2);
    EXPECT_EQ(riders[2]->CyclistId(), strongest);
    stage.Reset();
    Random random(1);
    RankingsHelpers::SimulateTimeTrial(*game.race, stage, true, false, random);
    EXPECT_EQ(record->GetAchievedStarsLastRun(), 3) << record->BeTopXRank_LastRun;
}

// His training ended while the player was away, and is claimed only on this page.
TEST(StageTeam, IsSortedAgainAfterATraining) {
    constexpr CyclistType KIND = CyclistType::ROULEUR;
    for (const bool isPlacedByHand : {false, true}) {
        SCOPED_TRACE(isPlacedByHand);
        StageTeam game;
        const int id = game.team->Cyclists[4]->CyclistId();
        for (const CyclistDataPtr& rider : game.team->Cyclists)
            MakeWorth(rider, KIND, rider->CyclistId() == id ? 45 : 50);
        game.team->Reset(game.team->GetCyclistIdsArray());
        game.race->EtapesDataList[0]->StaticData->RecommendedRiderSpecialities.assign(5, KIND);
        TrainingManager& trainings = TrainingManager::Instance();
        const CyclistPtr trainee = FindCyclistStaticData(id);
        auto& levels = trainings.TrainingStaticDataList[std::size_t(trainee->LeagueLevel) - 1];
        levels[1].Benefits = levels.back().Benefits;
        ASSERT_TRUE(game.Do(
            [&](auto done, auto failed) { trainings.TrainCyclist(trainee, false, done, failed); }));
        game.Wait(3600);
        game.panel->Build();
        EXPECT_EQ(game.team->Cyclists[4]->CyclistId(), id);
        if (isPlacedByHand)
            game.panel->replaceCyclistOnSlot(0, game.team->Cyclists[1], true);
        const std::vector<int> placed = game.team->GetCyclistIdsArray();
        game.WaitUntil([&] { return !trainings.IsCyclistInTraining(id); });
        game.Step(1);
        EXPECT_EQ(game.team->Cyclists[0]->CyclistId() == id, !isPlacedByHand);
        EXPECT_EQ(game.team->GetCyclistIdsArray() == placed, isPlacedByHand);
    }
}

TEST(StageTeam, LeavesEachRiderWhatHeHasDone) {
    StageTeam game;
    std::vector<CyclistDataPtr> order = game.race->PlayerTeam->Cyclists;
    EtapeData& stage = *game.race->EtapesDataList[0];
    TeamRankingData& results = stage.Rankings[0];
    std::map<int, float> times, energies;
    std::map<int, int> sprintPoints, mountainPoints;
    for (std::size_t slot = 0; slot < order.size(); ++slot) {
        const int id = order[slot]->CyclistId();
        times[id] = results.Time[slot] = 1000 + float(slot);
        sprintPoints[id] = results.SprintPoints[slot] = 10 + int(slot);
        mountainPoints[id] = results.MountainPoints[slot] = 20 + int(slot);
        energies[id] = order[slot]->Energy = 5000 + float(slot);
    }
    order.front()->IsTimeRankingJerseyWearer = true;
    const int winner = order.front()->CyclistId();

    std::rotate(order.begin(), order.begin() + 2, order.end());
    std::vector<int> ids;
    for (const CyclistDataPtr& rider : order)
        ids.push_back(rider->CyclistId());
    EXPECT_TRUE(game.race->TakeRidersOf(*TeamData::OfPlayer(ids)));
    const auto& riders = game.race->PlayerTeam->Cyclists;
    for (std::size_t slot = 0; slot < riders.size(); ++slot) {
        EXPECT_EQ(riders[slot]->CyclistId(), ids[slot]);
        EXPECT_EQ(results.Time[slot], times[ids[slot]]);
        EXPECT_EQ(results.SprintPoints[slot], sprintPoints[ids[slot]]);
        EXPECT_EQ(results.MountainPoints[slot], mountainPoints[ids[slot]]);
        EXPECT_EQ(riders[slot]->Energy, energies[ids[slot]]);
        EXPECT_EQ(riders[slot]->IsTimeRankingJerseyWearer, ids[slot] == winner);
    }
}

// A team saved on another phone may hold a rider who has been sold since. His place goes to
// somebody who is not in the team yet.
TEST(StageTeam, LetsNobodyRideTwice) {
    StageTeam game;
    const std::vector<int> before = game.race->PlayerTeam->GetCyclistIdsArray();
    constexpr int SOLD = 100;
    const TeamDataPtr chosen =
        TeamData::OfPlayer(std::vector{before[1], SOLD, before[2], before[3], before[4]});
    EXPECT_TRUE(game.race->TakeRidersOf(*chosen));
    EXPECT_EQ(game.race->PlayerTeam->GetCyclistIdsArray(),
              (std::vector{before[1], before[0], before[2], before[3], before[4]}));
}

// A rider who joins the player during a race leaves his old team, and another takes his place
// there.
TEST(StageTeam, MeetsNoRiderWhoHasJoinedThePlayer) {
    StageTeam game;
    const TeamDataPtr rivals = game.race->TourTeams[1];
    const CyclistDataPtr star = rivals->Cyclists[2];
    star->Energy = 7000;
    star->IsTimeRankingJerseyWearer = true;
    const int id = star->CyclistId();
    PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(
        {{ResourcesManagement::ItemDatabase::Instance().GetCyclistItemByID(id)->Label(), 1}});
    EXPECT_TRUE(game.race->TakeRidersOf(*game.team));
    const CyclistDataPtr newcomer = rivals->Cyclists[2];
    EXPECT_NE(newcomer->CyclistId(), id);
    EXPECT_EQ(newcomer->Energy, 7000);
    EXPECT_TRUE(newcomer->IsTimeRankingJerseyWearer);
    EXPECT_FALSE(game.race->TakeRidersOf(*game.team));

    // Also when the player has all riders of that kind and rarity.
    const CyclistStaticData& old = *newcomer->StaticData;
    std::set<int> owned;
    for (const CyclistPtr& each : GameDataManager::Instance().CyclistsStaticDataList)
        if (each->Type == old.Type && each->LeagueLevel == old.LeagueLevel &&
            owned.insert(each->CyclistId).second)
            PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(
                {{ResourcesManagement::ItemDatabase::Instance()
                      .GetCyclistItemByID(each->CyclistId)
                      ->Label(),
                  1}});
    EXPECT_TRUE(game.race->TakeRidersOf(*game.team));
    for (const TeamDataPtr& team : game.race->TourTeams)
        for (const CyclistDataPtr& rider : team->Cyclists)
            EXPECT_TRUE(team->IsPlayerTeam || !owned.contains(rider->CyclistId()));
}

TEST(StageTeam, RidesOnWhileThePlayerLooksAtATeamForSale) {
    StageTeam game;
    game.panel->Build();
    const std::vector<int> before = game.race->PlayerTeam->GetCyclistIdsArray();
    auto& teams = PlayerState().TeamDataList;
    ASSERT_EQ(PlayerState().LastUnlockedTeamSlot(), 1);
    std::vector<int> others = before;
    std::rotate(others.begin(), others.begin() + 1, others.end());
    teams[1]->Reset(others);
    game.panel->buttonList[1]->button->clicked.Raise();
    game.Step(1);
    EXPECT_EQ(game.race->PlayerTeam->GetCyclistIdsArray(), before);
}

// The better a team fits the stage, the faster it rides, and the less it tires.
TEST(StageTeam, RidesInHarmony) {
    StageTeam game;
    EtapeStaticData& stage = *game.race->EtapesDataList[0]->StaticData;
    stage.RecommendedCompatibilitySpeedBoosts = {1, 2, 3};
    stage.RecommendedCompatibilityEnergyBoosts = {4, 5, 6};
    constexpr float ANYBODY = 0, NOBODY = 2;
    for (const auto& [first, second, speed] :
         {std::tuple(NOBODY, NOBODY, 1), {ANYBODY, NOBODY, 2}, {ANYBODY, ANYBODY, 3}}) {
        stage.RecommendedCompatibilityBoostThreshold1 = first;
        stage.RecommendedCompatibilityBoostThreshold2 = second;
        const PlayerRaceEffects effects = SelectedCareerRace().Effects;
        EXPECT_EQ(effects.PlayerTeamCompatibilitySpeedBoost, speed);
        EXPECT_EQ(effects.PlayerTeamCompatibilityEnergyBoost, speed + 3);
    }
}

TEST(StageTeam, GivesTheNightsEnergyOnceAndAllOfItBeforeTheStart) {
    StageTeam game;
    const auto& riders = game.race->PlayerTeam->Cyclists;
    riders[0]->Energy = 3000;
    game.race->EnergyToRefill = true;
    game.panel->Build();
    game.Step(0.5);
    EXPECT_EQ(riders[0]->Energy, 5000) << "one point at once, the next one after 0.4 s";
    game.panel->Build();
    EnergyRefill::End();
    EXPECT_EQ(riders[0]->Energy, 10000);
    EXPECT_FALSE(game.race->EnergyToRefill);
    riders[0]->Energy = 3000;
    game.panel->Build();
    game.Step(5);
    EXPECT_EQ(riders[0]->Energy, 3000) << "nobody has ridden since";

    for (const CyclistDataPtr& rider : riders)
        rider->Energy = 1000;
    game.race->EnergyToRefill = true;
    game.panel->Build();
    EnergyRefill::End();
    float energy = 0;
    for (const CyclistDataPtr& rider : riders)
        energy += rider->Energy;
    EXPECT_EQ(energy, 5000 + 12000);
}

// Riders who have slept are rested, whatever the player does with the team meanwhile.
TEST(StageTeam, LetsTiredRidersSleepWhileTheTeamChanges) {
    const std::function<void(StageTeam&)> deeds[] = {
        [](StageTeam& game) { game.panel->replaceCyclistOnSlot(0, game.team->Cyclists[3], true); },
        [](StageTeam& game) { // opens another race
            Career().SelectedCompetition = 1002;
            const CompetitionStatePtr other = Career().GetCurrentCompetition();
            other->InitializeWithTeam(game.team, false);
            other->EnergyToRefill = true;
            game.panel->Build();
        }};
    for (const auto& deed : deeds) {
        StageTeam game;
        const CyclistDataPtr tired = game.race->PlayerTeam->Cyclists[0];
        tired->Energy = 3000;
        game.race->EnergyToRefill = true;
        game.panel->Build();
        deed(game);
        EXPECT_EQ(tired->Energy, 10000);
        EXPECT_FALSE(game.race->EnergyToRefill);
    }
}

// Only riders whom the search chooses then. Otherwise he would give a bike to a rider who does not
// ride.
TEST(StageWishes, FindRidersWhoOnlyLackABike) {
    StageTeam game;
    StageWishes::Riders team = game.team->Cyclists;
    const int value = team[0]->GetOverallValueAsInt();
    const CyclistPtr row = FindCyclistStaticData(60);
    MakeWorth(std::make_shared<CyclistData>(row), team[0]->StaticData->Type, float(value));
    const auto idle = std::make_shared<CyclistData>(row);
    ASSERT_FALSE(idle->BikeData());
    StageWishes wanted(game.Stage(), 1);
    wanted.Specialities[0] = row->Type;
    const auto find = [&] { return StageWishes(wanted).FindRiderWithoutBike(0, team, {idle}); };
    wanted.Value = value;
    EXPECT_FALSE(find()) << "a strong one rides there";
    wanted.Value = value + 1;
    EXPECT_EQ(find(), idle) << "somebody else at home has a bike";
    game.SellFreeBikes();
    EXPECT_FALSE(find());
    team[0] = idle;
    EXPECT_EQ(find(), idle) << "he rides without one";
}

// Nobody is as strong as the stage wants, and one of the spare riders has the right speciality.
TEST(StageWishes, FindNoWeakerRider) {
    using enum CyclistType;
    StageTeam game;
    StageWishes::Riders team = game.team->Cyclists;
    MakeWorth(team[0], CLIMBER, 50);
    team[0] = std::make_shared<CyclistData>(team[0]->StaticData);
    const auto atHome = [](int id, CyclistType type, float value) {
        const CyclistPtr row = FindCyclistStaticData(id);
        MakeWorth(std::make_shared<CyclistData>(row), type, value);
        return std::make_shared<CyclistData>(row);
    };
    StageWishes wanted(game.Stage(), 1);
    wanted.Specialities.assign(5, SPRINTER);
    wanted.Value = 99;
    const auto find = [&](const StageWishes::Riders& others) {
        return StageWishes(wanted).AutofindBetterRider(0, team, others);
    };
    for (const auto& [value, isFound] : {std::pair(30.0f, false), {50.0f, true}, {60.0f, true}}) {
        const CyclistDataPtr sprinter = atHome(60, SPRINTER, value);
        EXPECT_EQ(find({sprinter}), isFound ? sprinter : nullptr) << value;
    }
    const CyclistDataPtr strong = atHome(61, CLIMBER, 70), weak = atHome(60, SPRINTER, 30);
    EXPECT_EQ(find({strong, weak}), strong);
}

// All get the time of the rider in the middle, and a little less than the wanted strength brings a
// star.
TEST(StageWishes, WarnOnlyOfATeamTimeTrialThatMayBeLost) {
    StageTeam game;
    constexpr float FIVE[] = {60, 20, 50, 20, 20};
    for (std::size_t slot = 0; slot < std::size(FIVE); ++slot)
        MakeWorth(game.team->Cyclists[slot], CyclistType::ROULEUR, FIVE[slot]);
    game.team->Reset(game.team->GetCyclistIdsArray());
    EtapeStaticData& stage = *game.race->EtapesDataList[0]->StaticData;
    stage.Type = EtapeType::ETAPE_TEAM_TIME_TRIAL;
    for (const auto& [wanted, suits] : {std::pair(52.0f, true), {53.0f, false}}) {
        stage.RecommendedRiderValueSeason1 = wanted;
        EXPECT_EQ(SuitStage(game.team->Cyclists, stage, 1), suits) << wanted;
    }
}

TEST(StageWishes, CountsEachWishAndEachValueOnce) {
    StageTeam game;
    using enum CyclistType;
    StageWishes wanted(game.Stage(), 1);
    const std::vector<CyclistDataPtr>& five = game.team->Cyclists;
    const int weakest =
        (*std::min_element(five.begin(), five.end(), [](const auto& a, const auto& b) {
            return a->GetOverallValueAsInt() < b->GetOverallValueAsInt();
        }))->GetOverallValueAsInt();
    wanted.Specialities.clear();
    for (const CyclistDataPtr& rider : five)
        wanted.Specialities.push_back(rider->StaticData->Type);
    wanted.Value = weakest;
    EXPECT_EQ(wanted.GetCompatibilityValue(five), 10) << "exactly the value is enough";
    wanted.Value = 1000;
    EXPECT_EQ(wanted.GetCompatibilityValue(five), 5);
    const auto single = std::find_if(five.begin(), five.end(), [&](const auto& rider) {
        return std::count(wanted.Specialities.begin(), wanted.Specialities.end(),
                          rider->StaticData->Type) == 1;
    });
    ASSERT_NE(single, five.end());
    EXPECT_EQ(wanted.GetCompatibilityValue({*single, *single}), 1) << "two for one wish";
    EXPECT_EQ(wanted.GetCompatibilityValue({}), 0);
}

} // namespace
} // namespace Kwy
