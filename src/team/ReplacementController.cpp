#include "team/ReplacementController.h"

#include "base/Find.h"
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

static bool HasRider(const std::vector<CyclistDataPtr>& riders, const CyclistDataPtr& rider) {
    return rider && std::ranges::any_of(riders, [&rider](const CyclistDataPtr& one) {
               return one && one->CyclistId() == rider->CyclistId();
           });
}

// Marks the riders of this team, but not one whose place the star of a rider event has taken. A tap
// on a marked rider swaps the two places; only the one who is being replaced takes no taps.
void ReplacementController::MarkTeam() {
    const std::vector<CyclistDataPtr> riding =
        teamController ? teamController->GetCurrentCyclists() : currentTeamData->Cyclists;
    for (const Ref<CyclistCardView>& card : cardList) {
        card->IsInCurrentTeam = HasRider(riding, card->cyclistModel);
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
    const auto picked = FindBy(currentCyclistsData, &CyclistData::CyclistId, cyclistId);
    if (picked && teamController)
        teamController->setCyclistToChange(picked, currentTeamData &&
                                                       HasRider(currentTeamData->Cyclists, picked));
}

void ReplacementController::ShowCyclistsInBusy() {
    Refresh();
    if (currentTeamData)
        MarkTeam();
}

void ReplacementController::UpdateLocked(const std::vector<int>& cyclistIds) {
    for (const Ref<CyclistCardView>& card : cardList)
        if (card->cyclistModel && Contains(cyclistIds, card->cyclistModel->CyclistId()))
            card->notAllowedState();
}

} // namespace Kwy
