#include "StartedGame.h"
#include "app/hub/KWYScreenManager.h"
#include "data/GameDataManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/EventWindows.h"
#include "localbackend/Backend.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/ResultScreen.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"

namespace Kwy {
namespace {

MultiplayerStateData& State() {
    return GameDataManager::Instance().MultiplayerStateData();
}

class Contestant : public StartedGame {
public:
    Contestant() { GameDataManager::Instance().PlayerStateData().GrantXP(600); }

    void Show(const char* screen) {
        for (int look = 0; look < 8; ++look) {
            Step(0.5);
            for (AbstractModalController* popup :
                 KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
                if (popup->object->IsActive())
                    popup->onConfirm();
        }
        KWYScreenManager::Instance()->GoTo(screen);
        Step(2);
    }
    void WaitForStart() {
        WaitUntil([] { return GameplayController::Instance() != nullptr; });
        WaitUntil([this] { return Find<Button>("StartButton").interactable; });
    }
    // Only ends the race: who wins is drawn by the race itself.
    void Ride() {
        WaitForStart();
        Tap("StartButton");
        SetTimeScale(60);
        WaitUntil(
            [] {
                const ResultScreen* result = GameplayUI::Instance()->ResultScreen.Get();
                return result && result->object->ById("ContinueButton")->IsActive();
            },
            600);
        SetTimeScale(1);
        Step(1);
        Tap("ContinueButton");
        WaitUntil([] { return KWYScreenManager::Instance() != nullptr; });
    }
};

} // namespace

// His point is on its way while nobody can be reached, waits through a kill, and then counts once.
TEST(Contest, KeepsPointsThatNobodyHasHeardOf) {
    Contestant game;
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const auto record = [] { return State().CurrentDailyChallengeData<DailyChallengeData>(); };
    game.WaitUntil([&] { return record() && record()->Rank() > 0; });
    EXPECT_EQ(record()->Score(), 0);
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
    record()->SubmitScores(1);
    State().SaveToProfile();
    game.Step(1);
    game.KillAndLaunch();
    game.Backend()->ClearFaults();
    game.KillAndStart();
    game.Show(KWYScreenManager::DailyChallengeScreen);
    game.WaitUntil(
        [&] { return record() && record()->Board.score && record()->Board.score->Value; });
    game.Step(5);
    EXPECT_EQ(record()->Score(), 1);
}

TEST(Contest, PaysTheFinalPlaceAndBeginsTheNextDay) {
    Contestant game;
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const auto record = [] { return State().CurrentDailyChallengeData<DailyChallengeData>(); };
    game.WaitUntil([&] { return record() && record()->Rank() > 0; });
    const std::string today = record()->EventId();
    record()->SubmitScores(5);
    game.Step(2);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(1));
    game.KillAndStart();
    const auto coins = PlayerInventory::Instance().SoftCurrencyAmount();
    *EventsScreens::ScrollToDailyChallengeWindow = true;
    game.Show(KWYScreenManager::EventsScreen);
    game.WaitUntil([&] { return game.Find<Button>("claimButton").interactable; });
    game.Tap("claimButton");
    game.WaitUntil([&] { return PlayerInventory::Instance().SoftCurrencyAmount() > coins; });
    game.WaitUntil([&] { return record() && record()->EventId() != today; });
    EXPECT_FALSE(State().IsDailyChallengeOutdated());
    EXPECT_EQ(record()->Participations, 0);
}

TEST(Contest, RidesTheRaceOfTheWeek) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    const auto record = [] { return State().GetMultiEventData(TournamentType::STANDARD); };
    game.WaitUntil([&] { return record() && record()->WereAllRead(); });
    game.Tap("RideButton");
    game.Ride();
    EXPECT_EQ(record()->StageParticipations, 1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::WeeklyEventScreen));
}

} // namespace Kwy
