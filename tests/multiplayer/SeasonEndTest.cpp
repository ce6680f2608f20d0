#include "StartedGame.h"
#include "backend/model/Boards.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/LeagueRewardsModal.h"
#include "multiplayer/LeagueTabs.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/PlayerDailyTasks.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

// A player with a league, who is on the hub when the season ends.
class LeaguePlayer : public StartedGame {
public:
    LeaguePlayer() {
        *Hub::IS_QUIET = true;
        PlayerState().GrantXP(600);
    }
    static OrbituneLeaguesManager& Leagues() { return OrbituneLeaguesManager::Current(); }
    std::string League() { return PlayerProfile::Instance().GetLeagueInternalName().value_or(""); }

    // Waits for the next popup about leagues, and confirms all others.
    std::string NextTitle() {
        LeagueRewardsModal* shown = nullptr;
        WaitUntil([&] {
            for (AbstractModalController* popup :
                 KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
                if (popup->object->IsActive()) {
                    if (auto* league = dynamic_cast<LeagueRewardsModal*>(popup))
                        shown = league;
                    else if (popup->HoldsBack())
                        popup->onConfirm();
                }
            return shown != nullptr;
        });
        return shown->object->ById("titleLabel")->Get<Text>()->text;
    }
    void Confirm() {
        ModalManager::Find<LeagueRewardsModal>()->onConfirm();
        Step(3);
    }
    void EndSeasonWith(int fans) {
        PlayerProfile::Instance().SetLeagueScore(fans, true);
        Step(3);
        Leagues().Setup(); // reads his group with the new fans
        Step(3);
        SetDate(ServerTime::UtcNow() + Leagues().GetLeagueSeasonEndTime() -
                TimeSpan::FromSeconds(2));
        Step(10);
    }
    static int Coins() { return int(PlayerInventory::Instance().SoftCurrencyAmount()); }
};

} // namespace

// The menu tries to load the leagues in each frame until they are there.
TEST(Leagues, GiveABeginnerHisFansOnce) {
    LeaguePlayer game;
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetLeagueScore(0, false);
    int times = 0; // how often his clan is told
    profile.OnLeagueScoreSet.Add(App::Current().Runner().Bind([&times] { ++times; }));
    for (int frame = 0; frame < 3; ++frame)
        game.Leagues().Setup();
    EXPECT_EQ(profile.GetLeagueScore(), OrbituneLeaguesManager::LEAST_FANS);
    EXPECT_EQ(times, 1);
}

TEST(SeasonEnd, BringsAnotherLeagueAndItsRewardsOnce) {
    LeaguePlayer game;
    EXPECT_EQ(game.NextTitle(), Localized("ID_LEAGUE_REWARDS_NEW_LEAGUE_POPUP_TITLE"));
    game.Confirm();
    EXPECT_EQ(game.League(), "Bronze-I");

    // He is first in his group, and has enough fans for two leagues more.
    int before = game.Coins();
    game.EndSeasonWith(750);
    EXPECT_EQ(game.NextTitle(), Localized("ID_LEAGUE_REWARDS_NEW_LEAGUE_POPUP_TITLE"));
    game.Confirm();
    EXPECT_EQ(game.League(), "Silver-I");
    for (const auto& league : GameDataManager::Instance().LeagueStaticDataList)
        if (league.LeagueInternalName == "Bronze-II" || league.LeagueInternalName == "Silver-I")
            before += league.SoftCurrencyLeaguePromotionReward;
    EXPECT_EQ(game.Coins(), before);
    EXPECT_EQ(game.NextTitle(), Localized("ID_LEAGUE_REWARDS_POPUP_TITLE"));
    std::vector<DailyTaskData>& goals = PlayerDailyTasks::Current().CurrentDailyTasks;
    goals = {{DailyTaskType::COLLECT_X_SOFT, 1, 1000}};
    game.Confirm();
    EXPECT_GT(game.Coins(), before);
    EXPECT_EQ(goals.front().CurrentAmount, game.Coins() - before);

    // He goes down and up again: a league that he had before pays nothing.
    game.EndSeasonWith(450);
    EXPECT_EQ(game.NextTitle(), Localized("ID_LEAGUE_DEMOTED_POPUP_TITLE"));
    game.Confirm();
    EXPECT_EQ(game.League(), "Bronze-II");
    game.KillAndStart();
    *Hub::IS_QUIET = true;
    before = game.Coins();
    game.EndSeasonWith(750);
    EXPECT_EQ(game.NextTitle(), Localized("ID_LEAGUE_PROMOTED_BACK_NEW_LEAGUE_POPUP_TITLE"));
    game.Confirm();
    EXPECT_EQ(game.League(), "Silver-I");
}

TEST(SeasonEnd, PaysWhatTheListOfLeaguesSays) {
    LeaguePlayer game;
    game.NextTitle();
    game.Confirm();
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    game.Step(2);
    game.TheApp().Find<HeadToHeadLeaguesScreen>()->FocusOnScreen(
        HeadToHeadLeaguesScreen::HeadToHeadScreenType::LEAGUES_INFO);
    game.Step(1);
    const auto rows = game.TheApp().FindAll<LeagueInfoUI>(); // the highest league is on top
    const auto& leagues = game.Leagues().LeagueInfoList;
    ASSERT_EQ(rows.size(), leagues.size());
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const auto& league = leagues[leagues.size() - 1 - i];
        SCOPED_TRACE(*league.Name);
        for (const auto& [label, currency] : {std::pair("softRewardLabel", Globals::SOFT_KEY),
                                              {"hardRewardLabel", Globals::HARD_KEY}})
            EXPECT_EQ(rows[i]->object->ById(label)->Get<Text>()->text,
                      GroupedText(OrbituneLeaguesManager::GetCurrencyReward(league.Rewards->front(),
                                                                            currency)));
    }
}

} // namespace Kwy
