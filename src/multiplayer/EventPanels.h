#pragma once

#include "data/EventTables.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <array>
#include <vector>

// What the screens of events have in common.
namespace Kwy {

class ParticipationBarManager;

std::string RankText(int rank);                // "7th", the ending in sun; "-" without a place
std::string GetRanksString(int high, int low); // "2nd – 10th"

// The player's place in one ranking, and what its places pay. His own tier is marked.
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

// Room that only wide phones have: without enough of it nothing is there.
class WideGap : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Object> content;
    float least = 0;
};

// Rewards for a number of races: what is due is a button, what was claimed has a tick.
class EventSteps : public Component {
public:
    void Show(const std::array<ParticipationReward, 3>& steps, int races, int claimed);
    Callback<> claimed;

protected:
    void Wire(Wiring& w) override;

private:
    void Claim();

    std::vector<Ref<Text>> needLabels, amountLabels; // for each step on its plain ground
    std::vector<Ref<Text>> dueLabels;                // on its button
    std::vector<Ref<Object>> openSteps, dueSteps, ticks;
    Ref<ParticipationBarManager> participationBar;
};

} // namespace Kwy
