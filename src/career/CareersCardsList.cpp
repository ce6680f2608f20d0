#include "career/CareersCardsList.h"

#include "base/Sorting.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStepCardView.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "runtime/RunningLesson.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CareersCardsList);

constexpr float GAP = 24; // between the cards and beside them, in units
constexpr float WIDTH_FOR_A_FOURTH_CARD = 2500;

void CareersCardsList::Wire(Wiring& w) {
    WIRE(cardPrefab);
}

int CareersCardsList::CardsInView() const {
    return object->Parent()->Area().width > WIDTH_FOR_A_FOURTH_CARD ? 4 : 3;
}

float CareersCardsList::StepWidth() const {
    return (object->Parent()->Area().width - GAP) / float(CardsInView());
}

void CareersCardsList::Build() {
    if (CareerStepsCards.empty())
        for (const CompetitionPtr& race : Career().StaticData.Competitions)
            if (race->IsActive)
                CareerStepsCards.push_back(cardPrefab.Make(*object).Get<CompetitionStepCardView>());
    for (const Ref<CompetitionStepCardView>& card : CareerStepsCards)
        card->object->SetSize({StepWidth() - GAP, card->object->Size().y});
    ResetData();
}

void CareersCardsList::ResetData() {
    const CareerStateData& career = Career();
    const std::size_t season = std::size_t(career.SelectedSeason - 1);
    if (season >= career.CompetitionStateDataList.size())
        return;
    std::vector<CompetitionStatePtr> races;
    for (const CompetitionStatePtr& race : career.CompetitionStateDataList[season])
        if (race->StaticData->IsActive)
            races.push_back(race);
    SortBy(races, [](const CompetitionStatePtr& race) { return race->StaticData->Order; });
    for (std::size_t i = 0; i < std::min(races.size(), CareerStepsCards.size()); ++i)
        CareerStepsCards[i]->BuildCard(races[i], Bind([this](int id) { CareerStepTapped(id); }));
}

void CareersCardsList::Refresh() {
    for (const Ref<CompetitionStepCardView>& card : CareerStepsCards)
        card->RefreshState();
}

void CareersCardsList::CareerStepTapped(int competitionId) {
    Phone::Current().analytics->Design("Career:Competition_" + std::to_string(competitionId));
    if (*RunningLesson::OUTGAME_TUTORIAL_IV)
        return;
    CareerStateData& career = Career();
    career.SelectedCompetition = competitionId;
    career.InitInside();
    if (career.GetCurrentCompetition())
        KWYScreenManager::Instance()->ToStage();
}

} // namespace Kwy
