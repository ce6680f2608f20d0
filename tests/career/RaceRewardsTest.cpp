#include "ReachedStage.h"
#include "StartedGame.h"
#include "career/CareerStateData.h"
#include "career/SeasonOverModal.h"
#include "data/ItemDatabase.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

using LocalBackend::FaultKind;

// He claims the reward of a race on its card, and the network loses the answer.
TEST(RaceRewards, AreTakenOnceWithTheirPack) {
    StartedGame game;
    game.afterFrame = StartedGame::DrawNoCoins;
    ReachStage(1, 1003, 1, 3);
    CompetitionStateData& race = *Career().GetCompetition(1, 1002);
    race.RewardsClaimed = false;
    const PlayerInventory& inventory = PlayerInventory::Instance();
    const auto pack = ItemDatabase::Instance().FindShopPack(race.StaticData->PackReward.front());
    ASSERT_TRUE(pack);
    const std::size_t riders = inventory.BoughtCyclistsIds().size();
    const int coins = inventory.SoftCurrencyAmount();

    game.Step(1);
    game.Tap("careerButton");
    game.Step(2);
    game.Tap("rewardsButton");
    game.Step(1);
    game.Backend()->AddFault({FaultKind::ANSWER_LOST, 1, "/inventory/modify"});
    game.Tap("claimButton");
    game.Step(30);
    EXPECT_EQ(inventory.SoftCurrencyAmount(), coins + race.StaticData->SoftCurrencyReward.front());
    game.KillAndStart();
    game.Step(10); // packs open by themselves on the hub
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(pack->Label()), 0);
    EXPECT_EQ(PlayerInventory::Instance().BoughtCyclistsIds().size(), riders + 1);
    EXPECT_TRUE(Career().GetCompetition(1, 1002)->RewardsClaimed);
}

// After a start the race's rankings are not loaded yet.
TEST(RaceRewards, NameThePlaceAfterARestart) {
    StartedGame game;
    ReachStage(1, 1003, 1, 3);
    CompetitionStateData& race = *Career().GetCompetition(1, 1002);
    race.InitializeWithTeam(nullptr, false);
    race.RewardsClaimed = false;
    race.SaveDynamicData();
    game.Step(1);
    game.KillAndStart();
    game.Step(1);
    game.Tap("careerButton");
    game.Step(2);
    const std::string text = game.Find<Text>("readyToClaim").text;
    EXPECT_TRUE(text.starts_with("Your final place")) << text;
}

CompetitionStatePtr WinTheVeryLastRace() {
    const CompetitionStatePtr last = Career().CompetitionStateDataList.back().back();
    ReachStage(last->SeasonNumber, last->StaticData->CompetitionId,
               int(last->StageObjectives.size()));
    FinishStage(8);
    return last;
}

void ReadResultsUntilTheCareerEnds(StartedGame& game) {
    game.TheApp().LoadScene("MainMenu");
    const auto end = [] { return ModalManager::Find<SeasonOverModal>(); };
    for (int i = 0; i < 60 && !(end() && end()->WasShown()); ++i) {
        game.Step(1);
        for (const char* id : {"hideRankings", "button"}) // BACK, then CONTINUE
            if (const Object* button = game.TheApp().ById(id); button && button->IsActive())
                game.Tap(id);
    }
    ASSERT_TRUE(end() && end()->WasShown());
}

// No race follows the last one: it pays as soon as it is won, and tells the player that the career
// ends.
TEST(RaceRewards, ArePaidForTheVeryLastRace) {
    StartedGame game;
    const CompetitionStatePtr last = WinTheVeryLastRace();
    ReadResultsUntilTheCareerEnds(game);
    game.Step(1);
    game.Tap("confirmButton");
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::CareerScreen));
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount(),
              cash = PlayerInventory::Instance().HardCurrencyAmount();
    game.Tap("rewardsButton");
    game.Step(1);
    game.Tap("claimButton");
    game.Step(10);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(),
              coins + last->StaticData->SoftCurrencyReward.back());
    EXPECT_GE(PlayerInventory::Instance().HardCurrencyAmount(),
              cash + last->StaticData->HardCurrencyReward.back()); // the pack may hold more cash
    EXPECT_TRUE(last->RewardsClaimed);
}

// The popup for the end of the career waits, since he has ridden an old stage again before he could
// see it.
TEST(RaceRewards, TellOfTheEndOfTheCareerBehindAnotherResult) {
    StartedGame game;
    WinTheVeryLastRace();
    Career().SelectedSeason = 1;
    FinishStage(1, 1);
    ReadResultsUntilTheCareerEnds(game);
}

} // namespace
} // namespace Kwy
