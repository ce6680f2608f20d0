#include "StartedGame.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/ResultPopup.h"
#include "player/PlayerStateData.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

void ExpectWholeTexts(StartedGame& game, const char* where) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        if (text->IsActive())
            EXPECT_FALSE(text->Layout().IsCut())
                << where << ": " << text->text << " in " << text->Describe();
}

} // namespace

TEST(RacesAgainstOthers, HaveRoomForEveryLanguage) {
    StartedGame game;
    *Hub::IS_QUIET = true;
    PlayerState().GrantXP(600);
    const auto closePopups = [&] {
        for (int look = 0; look < 4; ++look) {
            game.Step(0.5);
            for (AbstractModalController* popup :
                 KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
                if (popup->object->IsActive() && popup->HoldsBack())
                    popup->onConfirm();
        }
    };
    for (int language = 1; language < int(Language::COUNT); ++language) {
        LocalizationManager::Instance().ChangeLanguage(Language(language), true);
        SCOPED_TRACE(LocalizationManager::Instance().CurrentLanguageAsString());
        game.TheApp().LoadScene("MainMenu");
        game.Step(1);
        closePopups();
        auto& duels = OrbituneHeadToHeadManager::Current();
        game.WaitUntil([&] {
            closePopups();
            return OrbituneLeaguesManager::Current().AllInitialized && duels.AllInitialized;
        });
        duels.HeadToHeadRivals.clear();
        for (int i = 0; i < 8; ++i) {
            const RivalPtr rival = HeadToHeadRivalData::FromInvented(i);
            rival->Name = "TAILWIND BREAKAWAY"; // as long as a name can get
            rival->MatchData.SeenAndClaimedByPlayer = true;
            rival->MatchData.MatchesPlayedByPlayerThatStarted = i % 2;
            rival->MatchData.FansWonOrLostByPlayerThatStarted = i * 100;
            duels.HeadToHeadRivals.push_back(rival);
        }
        KWYScreenManager& menu = *KWYScreenManager::Instance();
        menu.GoTo(KWYScreenManager::LeaguesScreen);
        game.Step(0.5);
        for (int tab = 0; tab < 5; ++tab) {
            game.TheApp().Find<HeadToHeadLeaguesScreen>()->FocusOnScreen(
                HeadToHeadLeaguesScreen::HeadToHeadScreenType(tab));
            game.Step(0.5);
            ExpectWholeTexts(game, "leagues");
        }
        HeadToHeadMatchData& ended = duels.HeadToHeadRivals[2]->MatchData;
        ended.MatchesPlayedByPlayerThatStarted = ended.MatchesPlayedByPlayerThatWasChallenged = 3;
        ended.MatchesWonByPlayerThatWasChallenged = 6;
        for (const std::size_t rival : {1, 2}) {
            ModalManager::Find<ResultPopup>()->Setup(
                duels.ResultsOf(duels.HeadToHeadRivals[rival]));
            game.Step(0.5);
            ExpectWholeTexts(game, "result");
        }
        for (const char* screen :
             {KWYScreenManager::DailyChallengeScreen, KWYScreenManager::WeeklyEventScreen}) {
            game.TheApp().LoadScene("MainMenu");
            game.Step(0.5);
            KWYScreenManager::Instance()->GoTo(screen);
            game.Step(1);
            ExpectWholeTexts(game, screen);
        }
        game.Tap("nextButton");
        game.Step(0.5);
        ExpectWholeTexts(game, "rankings");
    }
}

} // namespace Kwy
