#pragma once

#include "multiplayer/HeadToHeadRivalData.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct LeagueLeaderboard;
}

namespace Kwy {

class HeadToHeadLeaguesScreenPlay;
class HeadToHeadLeaguesScreenRivals;
class LeaguesScreenGlobalsRanking;
class LeaguesScreenGroupRanking;
class LeaguesScreenLeaguesInfo;
class SliderButton;

// Duels and leagues, with a tab each for the next rival, the running duels, the player's group of
// this season, all leagues, and the best players. Results that the player has not seen open above
// it.
class HeadToHeadLeaguesScreen : public AbstractScreen {
public:
    enum class HeadToHeadScreenType {
        PLAY,
        RIVALS,
        LEAGUE_GROUP_RANKING,
        LEAGUES_INFO,
        LEAGUES_BEST_RANKING
    };

    void TransitionIn() override;
    void FocusOnScreen(HeadToHeadScreenType screen);
    HeadToHeadScreenType ShownTab() const { return shownTab; }
    void Refresh() { toRefresh = true; } // fills the tabs again once all data is loaded
    void StartGame(RivalPtr rival);

    // Opens a popup that compares the player's team with this one, rider by rider.
    static void Scout(const RivalPtr& rival);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void RefreshInternal();
    void ShowHeader();
    bool HasSeasonChanged() const;
    void FocusOnTab(std::string tab);

    std::vector<Ref<SliderButton>> tabs;
    std::vector<Ref<Object>> panels; // in the order of the tabs
    Ref<HeadToHeadLeaguesScreenPlay> play;
    Ref<HeadToHeadLeaguesScreenRivals> rivals;
    Ref<LeaguesScreenGroupRanking> group;
    Ref<LeaguesScreenLeaguesInfo> leagues;
    Ref<LeaguesScreenGlobalsRanking> best;
    Ref<Text> leagueNameLabel, fansCountLabel, rivalsNotificationCountLabel;
    Ref<Image> leagueBadgeImage;
    Ref<Object> rivalsNotification, loadingIndicator;

    std::shared_ptr<Larkvane::Orbitune::Entities::LeagueLeaderboard> currentLeagueSeasonLeaderboard;
    std::shared_ptr<TeamData> shownTeam; // the player's team, which is shown beside his rivals
    HeadToHeadScreenType shownTab = HeadToHeadScreenType::PLAY;
    bool toRefresh = true, isSeeking = false, hasOpened = false;
};

} // namespace Kwy
