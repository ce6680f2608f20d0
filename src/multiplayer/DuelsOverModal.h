#pragma once

#include "multiplayer/HeadToHeadRivalData.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class TeamView;

// How one duel has ended, as a row.
class DuelOverRow : public Component {
public:
    void Show(const HeadToHeadMatchResultsData& results);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<TeamView> rivalTeam;
    Ref<Text> resultLabel, coinsLabel, fansLabel;
    Ref<Object> coins;
};

// Duels that ended while the player was away, with the rewards for the last race of each: one list
// instead of a popup for each duel. CONTINUE notes all rewards as owed in one frame.
class DuelsOverModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "DuelsOverModal";
    void Setup(std::vector<HeadToHeadMatchResultsData> newResults);
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override; // the back key confirms, since nothing can be refused

private:
    Ref<Object> content;
    Template rowTemplate;
    std::vector<Ref<DuelOverRow>> rows;
    std::vector<HeadToHeadMatchResultsData> results;
};

} // namespace Kwy
