#include "StartedGame.h"
#include "data/ItemDatabase.h"
#include "events/BikePartsEventClaimPopup.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "player/ItemSums.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

namespace Kwy {
namespace {

using LocalBackend::FaultKind;

EventOutcome Won(int sprintPoints = 0) {
    return {.won = true, .bestPlace = 1, .sprintPoints = sprintPoints, .teams = {{"Velo", 1}}};
}

int PartsOwned() {
    int sum = 0;
    for (const BikePartItemReward& part :
         GetBikePartsFromItemCollection(*PlayerInventory::Instance().GetInventory()))
        sum += part.Quantity;
    return sum;
}

// A hunt from its first race to its pack. The game dies after the finish and after the claim, whose
// answer is lost, too.
TEST(EventRewards, AHuntPaysItsPackOnce) {
    StartedGame game;
    MultiplayerState().UpdatePlayerPackEventData();
    ASSERT_TRUE(MultiplayerState().CurrentPackEventData<PackEventData>());
    for (int race = 0; race < 3; ++race)
        FinishEventRace(MultiplayerStateData::PACK_EVENT, Won(20));
    const int score = MultiplayerState().CurrentPackEventData<PackEventData>()->CurrentScore;
    EXPECT_EQ(score, 3 * (20 + 2));
    game.Step(1);
    game.KillAndStart();
    auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    ASSERT_TRUE(hunt);
    EXPECT_EQ(hunt->CurrentScore, score);
    EXPECT_EQ(hunt->NumberOfTries, 3);
    const auto pack = hunt->GetWonPack();
    ASSERT_TRUE(pack);

    const int riders = int(PlayerInventory::Instance().GetOwnedCyclists().size());
    game.Backend()->AddFault({FaultKind::ANSWER_LOST, 1, "/inventory/modify"});
    hunt->ClaimPackEventsRewardsAndFinish({});
    EXPECT_FALSE(MultiplayerState().CurrentPackEventData<PackEventData>())
        << "it cannot be claimed again";
    game.Step(0.3);
    game.KillAndStart();
    game.Step(20);
    const int now = int(PlayerInventory::Instance().GetOwnedCyclists().size()) +
                    PlayerInventory::Instance().GetAmountOfItems(pack->Label());
    EXPECT_EQ(now, riders + 1) << "its rider, or the pack that still waits to be opened";
}

TEST(EventRewards, AWorkshopPaysPartsOnce) {
    StartedGame game;
    MultiplayerState().UpdatePlayerBikePartsEventData();
    auto workshop = MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
    ASSERT_TRUE(workshop);
    for (int race = 0; race < 2; ++race)
        FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, Won());
    FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, {.bestPlace = 4});
    EXPECT_EQ(workshop->CurrentScore, 25);
    EXPECT_EQ(workshop->NumberOfWins, 2) << "the lost stage is ridden again";
    const int wanted = workshop->GetWonRewards()->RewardPack->BikePartsAmount;
    const int before = PartsOwned(), coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const int pays = workshop->GetWonRewards()->SoftReward;
    workshop->ClaimEventRewardsAndFinish({});
    workshop->ClaimEventRewardsAndFinish({}); // he taps twice
    game.Step(0.05);
    game.KillAndStart();
    game.Step(20);
    EXPECT_EQ(PartsOwned(), before + wanted);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + pays);
}

// He claims a workshop in a tunnel, so the payment is repeated by itself. If another phone was
// first, that one's parts have come, and here nothing is shown.
TEST(EventRewards, AWorkshopShowsThePartsThatCame) {
    for (const bool wasClaimedBefore : {false, true}) {
        SCOPED_TRACE(wasClaimedBefore);
        TeamGame phone;
        MultiplayerState().UpdatePlayerBikePartsEventData();
        for (int race = 0; race < 3; ++race)
            FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, Won());
        MultiplayerState().SaveToProfile();
        phone.Step(10);
        const auto claim = [] {
            const auto workshop =
                MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
            ASSERT_TRUE(workshop);
            workshop->ClaimEventRewardsAndFinish({});
        };
        if (wasClaimedBefore) {
            TeamGame tablet(phone);
            const RunScope scope = tablet.Scope();
            claim();
            tablet.Step(15);
        }
        const RunScope scope = phone.Scope();
        phone.BreakNetwork(0, FaultKind::ANSWER_LOST);
        claim();
        const auto isShown = [&phone](int seconds) {
            bool isThere = false;
            for (int frame = 0; frame < 4 * seconds; ++frame) {
                phone.Frame(0.25);
                const auto* popup = phone.TheApp().Find<BikePartsEventClaimPopup>();
                isThere |= popup && popup->IsActive();
            }
            return isThere;
        };
        EXPECT_FALSE(isShown(100));
        phone.MendNetwork();
        EXPECT_EQ(isShown(100), !wasClaimedBefore);
    }
}

std::shared_ptr<CompetitionEventData> OpenCup() { // opens the running one
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().UpdateCompetitionEventData(second);
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    if (cup)
        cup->IsStarted = true;
    return cup;
}

// One phone claims the first reward, the other one the first two.
TEST(EventRewards, ACupPaysEachStepOnceOnTwoPhones) {
    TeamGame phone, tablet(phone);
    int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    for (TeamGame* game : {&phone, &tablet}) {
        const RunScope scope = game->Scope();
        const auto cup = OpenCup();
        ASSERT_TRUE(cup);
        for (int race = 0; race < (game == &phone ? 1 : 3); ++race)
            FinishEventRace(std::string(cup->Section()), Won());
        cup->ClaimParticipationReward({});
        for (int frame = 0; frame < 20; ++frame)
            game->Frame(0.25);
        const int step = game == &phone ? 0 : 1;
        coins += cup->StaticData()->DailyGoalRewards[std::size_t(step)].SoftCurrencyReward();
        EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
    }
}

// Each reward of a stage's goal is paid once, also if he claims several at a time. Those for places
// wait until the cup is over.
TEST(EventRewards, ACupPaysItsGoalOnce) {
    StartedGame game;
    auto cup = OpenCup();
    ASSERT_TRUE(cup);
    const std::string section(cup->Section());
    for (int race = 0; race < 4; ++race)
        FinishEventRace(section, Won());
    EXPECT_EQ(cup->GetDailyGoalRewardsToClaimIndex(), 1) << "1, 3 and 5 victories";
    EXPECT_FALSE(cup->AreThereWholeCompetitionRewardsToClaim());
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount(), parts = PartsOwned();
    const auto& goals = cup->StaticData()->DailyGoalRewards;
    const int pays = goals[0].SoftCurrencyReward() + goals[1].SoftCurrencyReward();
    const int givesParts = goals[0].BikePartsToGive + goals[1].BikePartsToGive;
    cup->ClaimParticipationReward({});
    game.Step(0.05);
    game.KillAndStart();
    game.Step(20);
    cup =
        MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(cup->IsForSecondSlot);
    ASSERT_TRUE(cup);
    EXPECT_EQ(cup->StageVictoriesRewardsClaimed, 2);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + pays);
    EXPECT_EQ(PartsOwned(), parts + givesParts);
}

// He is in a cup's rankings as soon as he opens it, and climbs with each victory.
TEST(EventRewards, ACupRanksThePlayerFromTheStart) {
    StartedGame game;
    auto cup = OpenCup();
    ASSERT_TRUE(cup);
    const auto read = [&game, &cup] {
        cup->FetchCurrentLeaderboardsAndRanks({});
        game.Step(5);
    };
    read();
    EXPECT_TRUE(cup->Yellow.leaderboard);
    EXPECT_TRUE(cup->WereAllRead());
    EXPECT_FALSE(cup->Yellow.score);
    cup->SubmitZeroScores();
    game.Step(5);
    read();
    const int first = cup->Yellow.Rank();
    EXPECT_GT(first, 1);
    for (int race = 0; race < 5; ++race)
        FinishEventRace(std::string(cup->Section()), Won());
    game.Step(5); // the menu does not open in between, as if he were away until the cup is over
    read();
    EXPECT_EQ(cup->Yellow.Value(), 5);
    EXPECT_LT(cup->Yellow.Rank(), first);
}

// A stage of a rider event has its own objective, pays once, and brings a rider into the team.
TEST(EventRewards, ARiderEventBringsItsStar) {
    StartedGame game;
    MultiplayerState().UpdateCyclistEventData();
    auto event = MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
    ASSERT_TRUE(event);
    const CyclistEventEtapeStaticData first = *event->GetNextStageToPlay();
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, {.bestPlace = first.Objective.BeTopX + 1});
    EXPECT_EQ(event->GetNextStageToPlay()->Number, 1) << "the career's own stars are no matter";
    EXPECT_FALSE(event->IsThereAnythingToClaim());
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, Won());
    EXPECT_EQ(event->GetNextStageToPlay()->Number, 2);
    EXPECT_TRUE(event->IsThereAnythingToClaim());

    const int coins = PlayerInventory::Instance().SoftCurrencyAmount(), parts = PartsOwned();
    const int experience = PlayerState().XP();
    event->Claim({});
    EXPECT_FALSE(event->HasUnpaidGoods());
    game.Step(0.05);
    game.KillAndStart();
    game.Step(30);
    EXPECT_TRUE(PlayerInventory::Instance().GetOwnedCyclist(first.RewardCyclistId));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + first.SoftCurrencyReward);
    EXPECT_EQ(PartsOwned(), parts + first.BikePartsReward);
    EXPECT_EQ(PlayerState().XP(), experience + first.XpReward);
    event = MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
    ASSERT_TRUE(event);
    EXPECT_FALSE(event->IsThereAnythingToClaim());
}

struct Promised {
    int rider, level;
};

Promised ComeAsPresent() {
    MixedReward present;
    present.cyclistId = 57;
    present.cyclistTrainingLevel = 5;
    present.bikeId = 104;
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(present, {}, {}, "Present");
    return {present.cyclistId, present.cyclistTrainingLevel};
}

Promised ComeAsStar() {
    MultiplayerState().UpdateCyclistEventData();
    const auto event = MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, Won());
    const CyclistEventEtapeStaticData stage = *event->GetLastPassedStage();
    event->Claim({});
    return {stage.RewardCyclistId, stage.RewardTrainingLevel};
}

// Whatever happens in between, a promised rider joins once, with training and one bike.
TEST(EventRewards, ARiderComesOnceWithAllThatIsHis) {
    for (const auto& come : {ComeAsPresent, ComeAsStar})
        for (const bool dies : {false, true}) {
            SCOPED_TRACE(std::string(come == ComeAsStar ? "star" : "present") +
                         (dies ? ", the game dies when his card is there" : ", without answers"));
            TeamGame game;
            const std::size_t bikes = BikeManager::Instance().BikesDataList().size();
            const auto wait = [&game](double seconds) {
                for (double waited = 0; waited < seconds; waited += 0.25)
                    game.Frame(0.25);
            };
            if (!dies)
                game.BreakNetwork(0, FaultKind::ANSWER_LOST);
            const auto [rider, level] = come();
            if (dies) {
                game.WaitUntil([id = rider] {
                    return PlayerInventory::Instance().GetOwnedCyclist(id) != nullptr;
                });
                game.KillAndStart();
            } else {
                wait(300);
                game.MendNetwork();
            }
            wait(60);
            EXPECT_EQ(
                PlayerInventory::Instance().GetAmountOfItems("I_Cyclist_" + std::to_string(rider)),
                1);
            EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(rider)->CardLevel,
                      level);
            EXPECT_TRUE(BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(rider));
            EXPECT_EQ(BikeManager::Instance().BikesDataList().size(), bikes + 1);
        }
}

} // namespace
} // namespace Kwy
