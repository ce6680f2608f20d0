#include "ReachedStage.h"
#include "StartedGame.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "career/RankingDetailContainer.h"
#include "career/StagesScreen.h"
#include "career/TourRankings.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

void TapWhenThere(StartedGame& game, const std::string& id) {
    game.Step(1);
    game.Tap(id);
}

TEST(CareerScreens, LeadFromTheHubToTheStartInFourTaps) {
    StartedGame game;
    Player::PlayerStateData& player = PlayerState();
    const int stamina = player.TourTickets();
    for (const char* button : {"careerButton", "mainParent", "startButton"})
        TapWhenThere(game, button);
    const auto screen =
        dynamic_cast<StagesScreen*>(KWYScreenManager::Instance()->currentScreen.Get());
    ASSERT_TRUE(screen && screen->CareerTeamController);
    EXPECT_EQ(player.TourTickets(), stamina);
    TapWhenThere(game, "startButton");
    game.WaitForScene("Gameplay");
    EXPECT_LT(player.TourTickets(), stamina);
}

// He has looked at an old season, and wants to go on riding.
TEST(CareerScreens, OpenTheSeasonThatHeHasReached) {
    StartedGame game;
    ReachStage(2, 1002, 1, 3);
    Career().SelectedSeason = 1;
    KWYScreenManager::Instance()->topUI->BurgerMenuItemTapped(1);
    EXPECT_EQ(Career().SelectedSeason, 2);
}

// The last star needed for the second season may come from the very first stage.
TEST(CareerScreens, OpenTheNextSeasonWithAStarOfAnEarlierStage) {
    StartedGame game;
    CareerStateData& career = Career();
    ReachStage(2, 1001, 1, 3);
    const CompetitionStatePtr next = career.GetCompetition(2, 1001);
    career.GetCompetition(1, 1004)->RewardsClaimed = false; // otherwise the next race would be open
    int toLose = career.GetStarsAmount() - next->StarsToUnlock() + 1;
    ASSERT_GT(toLose, 0);
    for (const CompetitionStatePtr& race : career.CompetitionStateDataList[0])
        for (const EtapeObjectivesPtr& stage : race->StageObjectives) {
            stage->BeTopXRank = 1000; // only the saved stars count
            for (int stars = 3; stars > 1 && toLose > 0; --stars, --toLose)
                stage->StarsReceived_Masked >>= 1;
        }
    ASSERT_EQ(toLose, 0);
    *CareerStateData::RecalculatePlayerStars = true;
    ASSERT_NE(career.GetLastUnlockedCompetition(), next);
    career.SelectedSeason = 1;
    career.SelectedCompetition = 1001;
    FinishStage(1, 1);
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::MAIN;
    game.TheApp().LoadScene("MainMenu");
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("careerStepLabel").text,
              Localized(next->StaticData->NameLocalizationId) + "\nSEASON 2");
    TapWhenThere(game, "careerButton");
    game.Step(1);
    EXPECT_TRUE(game.Find("seasonButtonsParent").IsActive());
    EXPECT_EQ(career.SelectedSeason, 2);
}

// He has ridden all stages, with more stars than the next race asks for.
TEST(CareerScreens, SayWhatIsMissingAtALastStageWithoutAStar) {
    StartedGame game;
    ReachStage(1, 1001, 5, 3);
    FinishStage(90);
    ASSERT_GE(Career().GetStarsAmount(), Career().GetCompetition(1, 1002)->StarsToUnlock());
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::CareerScreen);
    game.Step(1);
    int locks = 0;
    for (const Text* text : game.TheApp().FindAll<Text>())
        if (text->object->IsActive() && text->object->id == "lockedBecauseOfPreviousCompetition") {
            ++locks;
            EXPECT_NE(text->text.find("a star on the last stage"), std::string::npos) << text->text;
        }
    EXPECT_GT(locks, 0);
}

// Stars and records come with the player. The teams of the race that he rides are made again.
TEST(CareerScreens, GoOnOnASecondPhone) {
    StartedGame game;
    ReachStage(1, 1002, 4)->SaveDynamicData();
    const int stars = Career().GetStarsAmount();
    game.Step(5);
    SaveStore& saves = *game.Phone().saves;
    for (const std::string& key : saves.Keys(""))
        saves.Remove(key);
    game.Step(0.1);
    game.KillAndStart();
    CareerStateData& career = Career();
    EXPECT_EQ(career.GetStarsAmount(), stars);
    const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
    EXPECT_EQ(race, career.GetCompetition(1, 1002));
    EXPECT_TRUE(race->TourTeams.empty());
    for (const char* button : {"careerButton", "letsGoParent", "startButton"})
        TapWhenThere(game, button);
    EXPECT_GT(race->TourTeams.size(), 1u);
}

TEST(CareerScreens, OpenWithoutWhatIsUnreadable) {
    StartedGame game;
    CareerStateData& career = Career();
    PlayerProfile::Instance().SetProperty("CC2_S01_1001", Value("no record"));
    career.StaticData.Competitions.front()->EtapeStaticDataList.front()->MapFileName = "no map";
    const std::size_t warnings = game.Warnings().size();
    career.Init(true);
    EXPECT_EQ(game.Warnings().size(), warnings + 2);
    for (const char* button : {"careerButton", "mainParent", "startButton"})
        TapWhenThere(game, button);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::StageScreen));
}

// Opened from the stages of a finished race, the rankings show how it ended.
TEST(CareerScreens, CountTheLastStageOfAFinishedRace) {
    StartedGame game;
    CareerStateData& career = Career();
    CompetitionStateData& race = *career.GetCompetition(1, 1001);
    for (const EtapeObjectivesPtr& stage : race.StageObjectives)
        stage->UpdateObjectives(3, 10, 10);
    KWYScreenManager::Instance()->ToStage();
    game.Step(1);
    const auto screen =
        dynamic_cast<StagesScreen*>(KWYScreenManager::Instance()->currentScreen.Get());
    ASSERT_TRUE(screen);
    screen->ShowRankingsFromTeamScreen();
    game.Step(1);
    const float whole = TourRankings(race).Rank(JerseyType::TIME_RANKING_JERSEY).front().won.Time;
    EXPECT_GT(whole, 0);
    EXPECT_EQ(game.Find("DetailList").Children().front()->ById("labelTime")->Get<Text>()->text,
              RankingDetailContainer::ValueText(whole, true));
}

} // namespace
} // namespace Kwy
