#pragma once

#include "backend/model/Boards.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

// The tabs of the leagues screen: the player's group, all leagues, and the best players.
namespace Kwy {

class BoardList;
class RankingDetailContainer;

class LeaguesScreenGroupRanking : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowRewards();

    Ref<Text> titleLabel, rewardsMainLabel, rewardsSoftCurrencyLabel, rewardsHardCurrencyLabel,
        rewardsTimeLabel, toBeAssignedInLeagueTimerLabel;
    Ref<Object> rewardsParent, rewardsSoft, rewardsHard;
    Ref<Image> packReward;
    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> playerRow; // the player's own row, which is always in view
    float timeUpdateTimer = 0;             // seconds
};

class LeaguesScreenGlobalsRanking : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<BoardList> ranking;
};

// One league: its rewards, and how many fans the player lacks for it.
class LeagueInfoUI : public Component {
public:
    struct Standing {
        bool isCurrent = false, isNextToReach = false, isNextSeason = false;
        int fans = 0;
    };
    void Setup(const Larkvane::Orbitune::Entities::League& league, const Standing& standing);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> badge, packReward;
    Ref<Text> leagueNameLabel, softRewardLabel, hardRewardLabel, pointsNeededLabel;
    Ref<Object> progressBarParent, progressBarImage, selectionHighlight, nextSeasonHighlight,
        softReward, hardReward;
};

class LeaguesScreenLeaguesInfo : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    Ref<Text> titleLabel;
    Ref<Object> leagueInfoParent;
    Ref<ScrollView> scroll;
    Template rowTemplate;
    std::vector<Ref<LeagueInfoUI>> leagueInfos; // the highest league is on top
};

} // namespace Kwy
