#include "ReachedStage.h"
#include "StartedGame.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/CareerTweetModal.h"
#include "career/StagesScreen.h"
#include "career/TweetsManager.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"

namespace Kwy {
namespace {

constexpr Vector2 PICTURES[] = {{2048, 1536}, {2400, 1080}};

StartedGame::Options Sized(Vector2 picture) {
    StartedGame::Options options;
    options.picture = picture;
    return options;
}

void ExpectWholeTexts(StartedGame& game) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        EXPECT_FALSE(text->Layout().IsCut()) << text->text << " in " << text->Describe();
}

TEST(CareerScreens, HaveRoomForEveryLanguage) {
    for (const Vector2 picture : PICTURES) {
        StartedGame game(Sized(picture));
        ReachStage(5, 1003, 4, 3); // with the largest amounts
        for (int language = 1; language < int(Language::COUNT); ++language) {
            LocalizationManager::Instance().ChangeLanguage(Language(language), true);
            SCOPED_TRACE(LocalizationManager::Instance().CurrentLanguageAsString() + " at " +
                         std::to_string(picture.x));
            game.TheApp().LoadScene("MainMenu");
            game.Step(0.5);
            KWYScreenManager& menu = *KWYScreenManager::Instance();
            menu.GoTo(KWYScreenManager::CareerScreen);
            game.Step(0.5);
            ExpectWholeTexts(game);
            game.Tap("rewardsButton");
            game.Step(0.5);
            ExpectWholeTexts(game);
            menu.ToStage();
            game.Step(0.5);
            ExpectWholeTexts(game);
            menu.Screen<StagesScreen>(KWYScreenManager::StageScreen)->ShowTeam();
            game.Step(0.5);
            ExpectWholeTexts(game);
        }
    }
}

// The first season is over, but its stars are too few for the second.
TEST(CareerScreens, SayInEveryLanguageWhatTheNextSeasonWaitsFor) {
    StartedGame game;
    ReachStage(1, 1004, 9, 1);
    const auto stars = std::to_string(Career().GetCompetition(2, 1001)->StarsToUnlock());
    for (int language = 1; language < int(Language::COUNT); ++language) {
        LocalizationManager::Instance().ChangeLanguage(Language(language), true);
        game.TheApp().LoadScene("MainMenu");
        game.Step(0.5);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::CareerScreen);
        game.Step(0.5);
        const Text& nextSeason = game.Find<Text>("nextSeason");
        EXPECT_TRUE(nextSeason.object->IsActive());
        EXPECT_NE(nextSeason.text.find(stars), std::string::npos) << nextSeason.text;
        EXPECT_FALSE(nextSeason.Layout().IsCut()) << nextSeason.text;
    }
}

// Fan shop and technologies may each add a tile to the stage's rewards.
TEST(CareerResults, HaveRoomForAdviceBesideAllRewards) {
    StartedGame game;
    ReachStage(1, 1001, 1);
    FinishStage(8, 1);
    CareerResultsPopup::ShowNext();
    for (const char* tile : {"softFromMerchShopReward", "softFromTechReward", "bikePartReward"})
        game.Find(tile).SetActive(true);
    game.Step(1);
    Text& help = game.Find<Text>("helpLabel");
    for (int language = 1; language < int(Language::COUNT); ++language) {
        LocalizationManager::Instance().ChangeLanguage(Language(language), true);
        for (const char* advice :
             {"ID_RESULT_HELP", "ID_RESULT_HELP_TRAINING", "ID_RESULT_HELP_STRENGTH",
              "ID_TEAM_TIME_TRIAL_HINT", "ID_TRAINING_HELPS_MOST", "ID_PACK_HELPS_MOST"}) {
            help.text = Localized(advice, {"221"});
            EXPECT_FALSE(help.Layout().IsCut()) << help.text;
        }
    }
}

TEST(CareerTweets, FitTheirMessagesInEveryLanguage) {
    StartedGame game;
    ReachStage(1, 1002, 8, 3); // the race with the longest English name
    Career().ClosestEnemyTeam = "Rosenholt";
    PlayerProfile::Instance().SetProperty("UniqueTeamName", Value("MOUNTAIN WHEELMEN AG"));
    TweetsManager::Instance().SetFlags();
    const auto popup = ModalManager::Find<CareerTweetModal>();
    for (int language = 1; language < int(Language::COUNT); ++language) {
        LocalizationManager::Instance().ChangeLanguage(Language(language), true);
        for (const CareerTweetData& tweet : GameDataManager::Instance().TweetsStaticDataList) {
            popup->Setup(&tweet, nullptr);
            game.Step(0.1);
            const Text& message = game.Find<Text>("firstMessage");
            EXPECT_FALSE(message.Layout().IsCut())
                << LocalizationManager::Instance().CurrentLanguageAsString() << ": "
                << message.text;
        }
    }
}

// Nothing covers a button that is in view, and each is large enough for a thumb.
TEST(CareerScreens, TakeATapOnEveryButton) {
    for (const Vector2 picture : PICTURES) {
        StartedGame game(Sized(picture));
        ReachStage(2, 1002, 4, 3);
        KWYScreenManager& menu = *KWYScreenManager::Instance();
        for (const char* screen : {KWYScreenManager::CareerScreen, KWYScreenManager::StageScreen}) {
            menu.GoTo(screen);
            game.Step(1);
            for (Button* button : game.TheApp().FindAll<Button>()) {
                const auto corners = button->object->Corners();
                const Vector2 middle = (corners[0] + corners[2]) / 2;
                if (middle.x < 0 || middle.x > picture.x)
                    continue; // scrolled out of view: the row goes on
                const Vector2 size = button->object->Area().Size();
                EXPECT_GE(std::min(size.x, size.y), 120) << button->Describe();
                const Object* hit = Stage(game.TheApp()).Look().At(middle);
                while (hit && hit != button->object)
                    hit = hit->Parent();
                EXPECT_TRUE(hit) << button->Describe() << " on " << screen << " at " << picture.x;
            }
        }
    }
}

} // namespace
} // namespace Kwy
