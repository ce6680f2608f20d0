#include "team/ReplacementController.h"

#include "engine/Widgets.h"
#include "team/CyclistCardView.h"
#include "team/TeamController.h"
#include "ui/widgets/CardsScroller.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ReplacementController);

void ReplacementController::setCurrentTeam(const TeamDataPtr& team) {
    currentTeamData = team;
    scroller->currentSideScroll = 0;
    updateCardPage();
}

void ReplacementController::updateCardPage() {
    RiderSelectionFilters::updateCardPage();
    if (initialized && currentTeamData)
        MarkTeam();
}

static bool Contains(const std::vector<CyclistDataPtr>& riders, const CyclistDataPtr& rider) {
    return rider && std::any_of(riders.begin(), riders.end(), [&rider](const CyclistDataPtr& one) {
               return one && one->CyclistId() == rider->CyclistId();
           });
}

// Riders of this team have a tick, but for the one whose place a guest has taken. A tap on one of
// them changes the two places, so only the one who goes takes none.
void ReplacementController::MarkTeam() {
    const std::vector<CyclistDataPtr> riding =
        teamController ? teamController->GetCurrentCyclists() : currentTeamData->Cyclists;
    for (const Ref<CyclistCardView>& card : cardList) {
        card->IsInCurrentTeam = Contains(riding, card->cyclistModel);
        card->ShowAssignState = !card->IsInCurrentTeam;
        card->removeSelectedState();
        card->updateState();
        const CyclistDataPtr outgoing =
            teamController ? teamController->currenteSelectedCyclist : nullptr;
        if (outgoing && card->cyclistModel &&
            card->cyclistModel->CyclistId() == outgoing->CyclistId())
            card->setSelectedState();
        else if (card->IsInCurrentTeam)
            card->SetAsSelected();
    }
}

bool ReplacementController::buildCard(int cardID, int dataID) {
    if (!RiderSelectionFilters::buildCard(cardID, dataID))
        return false;
    CyclistCardView& card = *cardList[cardID];
    card.tapButton->clicked =
        Bind([this, id = card.cyclistModel->CyclistId()] { selectedCardID(id); });
    return true;
}

void ReplacementController::selectedCardID(int cyclistId) {
    const auto picked = std::find_if(
        currentCyclistsData.begin(), currentCyclistsData.end(),
        [cyclistId](const CyclistDataPtr& rider) { return rider->CyclistId() == cyclistId; });
    if (picked != currentCyclistsData.end() && teamController)
        teamController->setCyclistToChange(
            *picked, currentTeamData && Contains(currentTeamData->Cyclists, *picked));
}

void ReplacementController::ShowCyclistsInBusy() {
    Refresh();
    if (currentTeamData)
        MarkTeam();
}

void ReplacementController::UpdateLocked(const std::vector<int>& cyclistIds) {
    for (const Ref<CyclistCardView>& card : cardList)
        if (card->cyclistModel && std::find(cyclistIds.begin(), cyclistIds.end(),
                                            card->cyclistModel->CyclistId()) != cyclistIds.end())
            card->notAllowedState();
}

} // namespace Kwy
