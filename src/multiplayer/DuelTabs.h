#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "multiplayer/HeadToHeadRivalData.h"

#include <optional>
#include <vector>

namespace Kwy {

class RiderPicture;
class TeamView;

// The next duel: both leaders, above them their teams, and below them what a victory brings.
class HeadToHeadLeaguesScreenPlay : public Component {
public:
    void RefreshPlayer();
    void OpponentChosen(RivalPtr rival);
    bool HasRival() const;        // whose duel has not expired
    void AllowPlay(bool allowed); // false while a change of the player's duels is being sent

    Callback<void(RivalPtr)> startGameCallback;
    Callback<> rivalsCallback;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void ShowRewards();
    void ShowSearch();
    void SetOpponent();
    void CompareStrengths();
    void ScoutTapped();
    void PlayTapped();
    void RivalsTapped() { rivalsCallback(); }

    Ref<Object> mainContainer, tooManyRivalsInfo, loaderIcon;
    Ref<TeamView> playerTeam, rivalTeam;
    Ref<Image> playerArrow;
    Ref<RiderPicture> playerRider, rivalRider;
    Ref<Text> softReward, xpReward, fansReward, staminaCostLabel;
    Ref<Button> scoutButton, playButton;
    float opponentLoadingMinTime = 4; // the search is shown for at least so many seconds

    RivalPtr selectedRival;
    bool isShown = false;                 // the rival, after the search
    float searchedFor = 0, nameTimer = 0; // seconds
};

// One running duel.
class HeadToHeadLeaguesRivalRow : public Component {
public:
    void Build(const RivalPtr& rival, bool isFirst, Callback<void(RivalPtr)> startGameCallback);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowTimeLeft();
    void PlayTapped() { startGame(rivalReference); }

    Ref<TeamView> playerTeam, rivalTeam;
    Ref<Button> playButton, playLaterButton; // the first is orange, for the first duel only
    Ref<Text> matchesCountLabel, winsCountLabel, lastTurnLabel, expirationLabel,
        fansEarnedOrLostLabel;
    Callback<void(RivalPtr)> startGame;
    RivalPtr rivalReference;
    float expirationLabelUpdateTimer = 0;
};

// All running duels. Those in which it is the player's turn come first, and those that end soonest
// are on top.
class HeadToHeadLeaguesScreenRivals : public Component {
public:
    void Refresh(Callback<void(RivalPtr)> startGame, Callback<> toDuel);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    Task Fill(std::vector<RivalPtr> shown);
    void Arrange(std::size_t mine);
    void ToDuel() { duelCallback(); }

    Ref<Object> content, noRivalInfo, yourTurnHeader, rivalsTurnHeader;
    Template rowTemplate;
    std::vector<Ref<HeadToHeadLeaguesRivalRow>> rows;
    Callback<void(RivalPtr)> startGameCallback;
    Callback<> duelCallback;
    std::optional<std::vector<RivalPtr>> waiting; // shown when the page is next visible
    TaskHandle filling;
};

} // namespace Kwy
