#include "hub/NextStageCard.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/MiniMap.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "ui/widgets/ProfileLine.h"

namespace Kwy {

REGISTER_COMPONENT(NextStageCard);

void NextStageCard::Wire(Wiring& w) {
    WIRE(careerStepLabel, stageLabel, stageKind, stageWeather, stageProfile);
}

void NextStageCard::OnUpdate() {
    if (isFresh || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    isFresh = true;
    Refresh();
}

void NextStageCard::Refresh() {
    CareerStateData& career = Career();
    career.InitInside();
    const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
    const EtapeDataPtr next = race ? race->GetLastUnlockedEtapeData() : nullptr;
    if (!next)
        return;
    const EtapeStaticData& stage = *next->StaticData;
    // After the last stage of the career there is no next one. The card then says that the career
    // is complete, and only shows the stage's profile.
    const bool isOver =
        CareerStateData::IsStagePassed(race->FindObjectives(stage.EtapeId).get()) &&
        !career.FindNextCompetition(race->SeasonNumber, race->StaticData->CompetitionId);
    careerStepLabel->text =
        isOver ? Localized("ID_CAREER_END_TITLE")
               : Localized(race->StaticData->NameLocalizationId) + "\n" +
                     Format(Localized("ID_SEASON"), {std::to_string(race->SeasonNumber)});
    stageLabel->text =
        isOver ? "" : Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.EtapeNumber);
    stageKind->object->SetActive(!isOver);
    stageWeather->object->SetActive(!isOver);
    stageKind->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
    CareerLook::ShowWeather(*stageWeather, stage.WeatherConfigReference);
    MiniMap::Draw(stage.RawData, *stageProfile);
}

} // namespace Kwy
