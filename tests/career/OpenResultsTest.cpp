#include "career/OpenResults.h"

#include "StartedGame.h"
#include "app/hub/KWYScreenManager.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"

namespace Kwy {
namespace {

Player::PlayerStateData& PlayerState() {
    return GameDataManager::Instance().PlayerStateData();
}

// What a race does with the career when it ends.
void FinishStage(int rank) {
    CareerStateData& career = GameDataManager::Instance().CareerStateData();
    CompetitionStateData& race = *career.GetCurrentCompetition();
    EtapeObjectivesData& stage = *race.StageObjectives.front();
    const std::int64_t id = stage.EtapeDataReference->StaticData->EtapeId;
    if (race.TourTeams.empty())
        race.InitializeWithTeam(nullptr, true);
    career.SelectedEtapeId = career.LastPlayedGameplayStage = id;
    stage.UpdateObjectives(rank, 0, 0);
    race.HandleStageEnd(id);
    PlayerProfile::Instance().SavePlayerStateData({}, false);
    race.SaveDynamicData({}, true);
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::STAGE;
}

bool IsPopupOpen() {
    const auto popup = ModalManager::Find<CareerResultsPopup>("CareerResultsPopup");
    return popup && popup->WasShown();
}

struct Belongings {
    int stars, coins, experience, stamina, bikeParts;
    bool operator==(const Belongings&) const = default;
};

std::ostream& operator<<(std::ostream& out, const Belongings& b) {
    return out << b.stars << " stars, " << b.coins << " coins, " << b.experience << " experience, "
               << b.stamina << " stamina, " << b.bikeParts << " parts";
}

Belongings Count() {
    *CareerStateData::RecalculatePlayerStars = true;
    return {GameDataManager::Instance().CareerStateData().GetStarsAmount(),
            PlayerInventory::Instance().SoftCurrencyAmount(), PlayerState().XP(),
            PlayerState().TourTickets(), BikeManager::Instance().GetTotalAmountOfBikeParts()};
}

enum class Cut { NEVER, RECORDED, PUSHED, MENU, POPUP, VIDEO, OWED, SENT, PAID, CLOSED };

// A stage with two stars, and a game that dies at one moment on the way to its reward.
Belongings RideAndTakeReward(Cut cut) {
    StartedGame game;
    const auto dies = [&](Cut moment) {
        if (cut == moment)
            game.KillAndStart();
    };
    FinishStage(8);
    dies(Cut::RECORDED);
    game.Step(1);
    dies(Cut::PUSHED);
    game.TheApp().LoadScene("MainMenu");
    game.Step(0.5);
    dies(Cut::MENU);
    game.WaitUntil(IsPopupOpen);
    dies(Cut::POPUP);
    game.WaitUntil(IsPopupOpen);
    ModalManager::Find<CareerResultsPopup>("CareerResultsPopup")->OnRewardedVideoWatched();
    dies(Cut::VIDEO);
    game.WaitUntil(IsPopupOpen);
    game.Step(2);
    ModalManager::Find<CareerResultsPopup>("CareerResultsPopup")->OnRewardedVideoWatched();
    game.Tap("button");
    dies(Cut::OWED);
    game.Frame();
    dies(Cut::SENT);
    game.Step(1);
    dies(Cut::PAID);
    game.Step(5);
    dies(Cut::CLOSED);
    game.Step(5);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_FALSE(OpenResults::Next());
    return Count();
}

TEST(OpenResults, PayOnceWheneverTheGameDies) {
    const Belongings undisturbed = RideAndTakeReward(Cut::NEVER);
    EXPECT_EQ(undisturbed.stars, 2);
    EXPECT_GT(undisturbed.experience, 0);
    for (Cut cut = Cut::RECORDED; cut <= Cut::CLOSED; cut = Cut(int(cut) + 1)) {
        SCOPED_TRACE(int(cut));
        EXPECT_EQ(RideAndTakeReward(cut), undisturbed);
    }
}

TEST(OpenResults, GiveBackTheStaminaOfARaceThatNeverBegan) {
    StartedGame game;
    const int before = PlayerState().TourTickets();
    const auto launch = [] {
        OpenResults::RaceLaunched(2);
        PlayerState().ConsumeTourTicket(2, true);
    };
    launch();
    game.KillAndStart();
    game.Step(1);
    EXPECT_EQ(PlayerState().TourTickets(), before);
    launch();
    OpenResults::RaceBegan();
    game.KillAndStart();
    game.Step(1);
    EXPECT_EQ(PlayerState().TourTickets(), before - 2);
}

} // namespace
} // namespace Kwy
