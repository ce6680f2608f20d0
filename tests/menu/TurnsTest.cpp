#include "engine/Object.h"
#include "events/MainHubSpecialEventsInfo.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "menu/TellInTurn.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "shop/ShopGame.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <set>

namespace Kwy {
namespace {

using Turn = KWYScreenManager::Turn;

// Popups that open by themselves never cover anything, and after a race one offer is enough.
TEST(Turns, OpenOneThingAtATime) {
    StartedGame game;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    std::vector<std::string> opened;
    const auto add = [&](const char* name, Turn turn) {
        menu.InTurn(menu.Bind([&, name] {
            opened.emplace_back(name);
            menu.InfoModal()->Setup(name, "", "OK", {});
        }),
                    turn);
    };
    const auto expect = [&](std::vector<std::string> names) {
        game.Step(8);
        EXPECT_EQ(opened, names);
        if (menu.InfoModal()->IsActive())
            game.Tap("confirmButton");
    };
    add("last", Turn::LAST);
    add("stamina", Turn::STAMINA_OFFER);
    add("rating", Turn::RATING);
    add("survey", Turn::SURVEY);
    add("level", Turn::LEVEL_UP);
    expect({"level"});
    expect({"level", "rating"});
    expect({"level", "rating", "last"}); // the survey comes only if nothing else has opened
    expect({"level", "rating", "last"});
}

// He may leave the prize unclaimed for weeks.
TEST(Turns, WaitForNoGoldenPrize) {
    ShopGame game;
    Player::Owe({{}, {{Globals::SPIN_TOKEN, 1}}});
    game.WaitUntil([] { return PlayerState().Owed.entries.empty(); });
    for (const bool isFree : {true, false}) {
        Wheel::Spin({});
        game.WaitUntil([] { return Wheel::PendingPrize().has_value(); });
        if (isFree)
            Wheel::Claim(*Wheel::PendingPrize(), {});
        game.Step(5);
        if (game.HasOpenPack())
            game.ClaimPacks();
    }
    game.TheApp().LoadScene("MainMenu");
    game.Step(1);
    ASSERT_TRUE(Wheel::PendingPrize());
    bool isOpened = false;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.InTurn(menu.Bind([&] { isOpened = true; }), Turn::DAILY_REWARD);
    game.Step(2);
    EXPECT_TRUE(isOpened);
}

// What he was owed has arrived during a race. Before he reads of it he rides again.
TEST(Turns, TellAfterARaceWhatHasArrivedMeanwhile) {
    StartedGame game;
    const Player::OwedReward owed[] = {
        {"cash", {{"C_HARD", 5}}, {}, "Sponsor", Value::Object({{"action", 1}})},
        {"rider", {{"I_Cyclist_77", 1}}, {}, "CompetitionEvent"},
        {"parts", {{"I_PEDAL_1_1", 4}}, {}, "BikePartsEvent"},
    };
    for (const bool isFirst : {true, false}) {
        GameplayController::Enter(SampleRace(100102, 1, 1));
        game.WaitUntil([] { return RaceIsRunning(); });
        for (const Player::OwedReward& reward : owed)
            if (isFirst)
                Player::Owe(reward);
        game.Step(5);
        GameplayController::Instance()->Quit();
        game.WaitForScene("MainMenu");
        if (isFirst)
            KWYScreenManager::Instance()->InfoModal()->Setup("He reads, and rides on", "", "OK",
                                                             {});
        game.Step(1);
    }
    std::set<std::string> untold = {"SponsorRewardPopupModal", "SpecialEventCyclistRewardInfoModal",
                                    "BikePartsEventClaimModal"};
    game.WaitUntil([&untold] {
        std::erase_if(untold, [](const std::string& name) {
            const auto popup = ModalManager::Find<AbstractModalController>(name);
            const bool isTold = popup->IsStillOpen();
            if (isTold)
                popup->Close();
            return isTold;
        });
        return untold.empty();
    });
}

TEST(Turns, CoverNoLessonWithWhatArrives) {
    StartedGame game;
    bool isTold = false;
    *RunningLesson::OUTGAME_TUTORIAL_IV = true;
    TellInTurn([&] { isTold = true; }, Turn::NEW_PARTS);
    game.Step(5);
    EXPECT_FALSE(isTold);
    *RunningLesson::OUTGAME_TUTORIAL_IV = false;
    game.Step(5);
    EXPECT_TRUE(isTold);
}

// That popup is in a scene of its own.
TEST(Turns, WaitForThePopupOfAHouse) {
    StartedGame game;
    game.Step(1);
    Neighbours::GoToCamp("hangar");
    game.Step(1);
    bool isOpened = false;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.InTurn(menu.Bind([&] { isOpened = true; }));
    game.Step(8);
    EXPECT_FALSE(isOpened);
    game.Tap("buttonClose");
    game.Step(2);
    EXPECT_TRUE(isOpened);
}

TEST(Turns, TheBackKeyAnswersPopupsWithoutACloseButton) {
    StartedGame game;
    for (const char* name :
         {"LeagueRewardsModal", "SponsorRewardPopupModal", "SeasonOverModal", "RateAppModal",
          "SurveyPopupModal", "FacebookConsentPopupModal", "ServerErrorModal"}) {
        SCOPED_TRACE(name);
        const auto popup = ModalManager::Find<AbstractModalController>(name);
        popup->Open();
        game.Step(1);
        ASSERT_TRUE(popup->IsActive());
        game.Back();
        game.Step(4);
        EXPECT_FALSE(popup->IsActive());
        EXPECT_FALSE(ModalManager::WasAnyShown());
    }
}

// The news is no popup, but covers half the hub. A tap there folds it, even if it was meant for the
// building behind it.
TEST(Turns, TheNewsOfACupComeLast) {
    StartedGame game;
    Player::PlayerStateData& player = PlayerState();
    while (player.Level() < 5)
        player.SetXP(player.XPNeededForNextLevel());
    KWYScreenManager::Instance()->InfoModal()->Setup("first", "", "OK", {});
    game.Step(8);
    EXPECT_FALSE(game.Find("news").IsActive());
    game.Tap("confirmButton");
    game.Step(8);
    EXPECT_TRUE(game.Find("news").IsActive());
    game.Tap("news");
    game.Step(2);
    EXPECT_FALSE(game.Find("news").IsActive());
    // It is also folded if he leaves the hub meanwhile.
    game.Find("infoParent")
        .Get<MainHubSpecialEventsInfo>()
        ->ForceShow(!MultiplayerState().CompetitionEventIsOngoing(false));
    game.Tap("news");
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::CareerScreen);
    game.Step(2);
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(2);
    EXPECT_FALSE(game.Find("news").IsActive());
}

} // namespace
} // namespace Kwy
