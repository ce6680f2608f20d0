#pragma once

#include "data/EventTables.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <array>
#include <vector>

// Parts that the screens of events share.
namespace Kwy {

class ParticipationBarManager;

std::string RankText(int rank); // "7th", with the ending in yellow; "–" without a place
std::string GetRanksString(int high, int low); // "2nd – 10th"

// The player's place in one ranking, and the rewards of all places. His own reward is marked.
class JerseyTiers : public Component {
public:
    void Show(int rank, const std::array<PrizeReward, 3>& tiers);
    Ref<Image> jerseyImage;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> rankLabel;
    std::vector<Ref<Text>> tierLabels, rewardLabels, partsLabels;
    std::vector<Ref<Object>> marks, coins, cash, partsRows; // one for each tier
};

// A space that only wide screens have room for. On others its contents are hidden.
class WideGap : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Object> content;
    float least = 0;
};

// Rewards for numbers of races. One that can be claimed is a button, a claimed one has a tick.
class EventSteps : public Component {
public:
    void Show(const std::array<ParticipationReward, 3>& steps, int races, int claimed);
    Callback<> claimed;

protected:
    void Wire(Wiring& w) override;

private:
    void Claim();

    std::vector<Ref<Text>> needLabels, amountLabels; // one for each reward
    std::vector<Ref<Text>> dueLabels;                // on the button of each reward
    std::vector<Ref<Object>> openSteps, dueSteps, ticks;
    Ref<ParticipationBarManager> participationBar;
};

} // namespace Kwy
