#include "StartedGame.h"
#include "app/hub/KWYScreenManager.h"
#include "data/GameDataManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/ResultPopup.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <algorithm>

namespace Kwy {
namespace {

// A player who has come as far as duels, on the leagues screen.
class Duellist : public StartedGame {
public:
    Duellist() {
        PlayerState().GrantXP(600);
        ToLeagues();
    }

    static Player::PlayerStateData& PlayerState() {
        return GameDataManager::Instance().PlayerStateData();
    }
    static OrbituneHeadToHeadManager& Duels() { return OrbituneHeadToHeadManager::Current(); }

    template <typename Popup>
    bool IsOpen(const char* name) {
        const Ref<Popup> popup = ModalManager::Find<Popup>(name);
        return popup && popup->object->IsActive();
    }
    void Await(const char* what, const std::function<bool()>& condition) {
        try {
            WaitUntil(condition);
        } catch (const std::exception&) {
            throw std::runtime_error(std::string("never comes: ") + what);
        }
    }
    // All popups but the result of a duel.
    void Confirm() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && !dynamic_cast<ResultPopup*>(popup))
                popup->onConfirm();
    }
    void ToLeagues() {
        Await("leagues and duels", [this] {
            Confirm();
            return OrbituneLeaguesManager::Current().AllInitialized && Duels().AllInitialized;
        });
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
        Step(1);
    }
    void StartDuel() {
        Await("a rival", [this] {
            Confirm();
            return Find<Button>("playButton").interactable;
        });
        Step(1);
        Tap("playButton");
        Await("the race", [] { return GameplayController::Instance() != nullptr; });
    }
    void RideDuel() {
        StartDuel();
        Await("the start button", [this] { return Find<Button>("StartButton").interactable; });
        Tap("StartButton");
        SetTimeScale(60);
        Await("the menu", [] { return KWYScreenManager::Instance() != nullptr; });
        SetTimeScale(1);
    }
    void WaitForResult() {
        Await("the result", [this] {
            Confirm();
            return IsOpen<ResultPopup>("ResultPopupModal");
        });
    }
    void CloseResult() {
        Await("the pay", [this] {
            if (IsOpen<ResultPopup>("ResultPopupModal"))
                ModalManager::Find<ResultPopup>("ResultPopupModal")->onConfirm();
            return !IsOpen<ResultPopup>("ResultPopupModal");
        });
    }
};

} // namespace

TEST(Duel, GoesOnAfterEachKillAndPaysOnce) {
    Duellist game;
    const int stamina = game.PlayerState().TourTickets();
    game.RideDuel();
    EXPECT_EQ(game.PlayerState().TourTickets(), stamina - 2);

    // Killed before he has seen the result, and again right after.
    game.KillAndStart();
    game.ToLeagues();
    game.WaitForResult();
    ASSERT_EQ(game.Duels().HeadToHeadRivals.size(), 1);
    const HeadToHeadMatchData first = game.Duels().HeadToHeadRivals[0]->MatchData;
    EXPECT_EQ(first.PlayedBy(true), 1);
    EXPECT_FALSE(first.IsPlayerTurn());
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const int pay = game.Duels().ResultsOf(game.Duels().HeadToHeadRivals[0]).RewardSoftCurrency;
    EXPECT_EQ(pay > 0, first.DidPlayerWonLastGame());
    game.CloseResult();
    game.Step(3); // the backend hears that he has seen it
    const int paid = PlayerInventory::Instance().SoftCurrencyAmount();
    EXPECT_GE(paid, coins + pay); // a new league may pay as well
    game.KillAndStart();
    game.ToLeagues();
    game.Step(5);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), paid);

    // The rival strikes back within some minutes.
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    game.Duels().Setup();
    game.WaitForResult();
    const HeadToHeadMatchData& second = game.Duels().HeadToHeadRivals[0]->MatchData;
    EXPECT_EQ(second.PlayedBy(false), 1);
    EXPECT_TRUE(second.IsPlayerTurn());
    EXPECT_EQ(second.Key(), first.Key());
    game.CloseResult();
    game.Step(1);
    EXPECT_EQ(game.Duels().GetHeadToHeadMatchesAwaiting(), 1);

    // The next day somebody else has begun a duel with him.
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(21));
    game.Duels().Setup();
    game.Await("a challenge", [&] {
        game.Confirm();
        const auto& rivals = game.Duels().HeadToHeadRivals;
        return std::any_of(rivals.begin(), rivals.end(), [](const RivalPtr& rival) {
            return !rival->MatchData.IsPlayerStarter() && rival->MatchData.IsPlayerTurn();
        });
    });
}

TEST(Duel, CostsNothingWhenItsRaceNeverBegan) {
    Duellist game;
    const int stamina = game.PlayerState().TourTickets();
    game.StartDuel();
    EXPECT_EQ(game.PlayerState().TourTickets(), stamina - 2);
    game.KillAndStart();
    game.ToLeagues();
    game.Step(5);
    EXPECT_EQ(game.PlayerState().TourTickets(), stamina);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    EXPECT_EQ(game.Duels().GetHeadToHeadMatchesAwaiting(),
              int(game.Duels().HeadToHeadRivals.size()));
}

} // namespace Kwy
