#pragma once

#include "multiplayer/HeadToHeadRivalData.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class TeamView;

// How one duel has ended.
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

// Duels that have run out while the player was away, with what the last race of each brings: one
// list in place of a popup for each. CONTINUE notes all of them as owed in one frame.
class DuelsOverModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "DuelsOverModal";
    void Setup(std::vector<HeadToHeadMatchResultsData> newResults);
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override; // the back key confirms: there is nothing to refuse

private:
    Ref<Object> content;
    Template rowTemplate;
    std::vector<Ref<DuelOverRow>> rows;
    std::vector<HeadToHeadMatchResultsData> results;
};

} // namespace Kwy
