#include "app/hub/NextStageCard.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "ui/widgets/ProfileLine.h"

namespace Kwy {

REGISTER_COMPONENT(NextStageCard);

constexpr std::size_t TILES_BETWEEN_POINTS = 5; // closer ones would only make the line rough

void NextStageCard::Wire(Wiring& w) {
    w("careerStepLabel", careerStepLabel);
    w("stageLabel", stageLabel);
    w("stageKind", stageKind);
    w("stageWeather", stageWeather);
    w("stageProfile", stageProfile);
}

void NextStageCard::OnUpdate() {
    if (isFresh || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    isFresh = true;
    Refresh();
}

void NextStageCard::Refresh() {
    CareerStateData& career = GameDataManager::Instance().CareerStateData();
    career.InitInside();
    const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
    const EtapeDataPtr next = race ? race->GetLastUnlockedEtapeData() : nullptr;
    if (!next)
        return;
    const EtapeStaticData& stage = *next->StaticData;
    careerStepLabel->text = Localized(race->StaticData->NameLocalizationId) + "\n" +
                            Format(Localized("ID_SEASON"), {std::to_string(race->SeasonNumber)});
    stageLabel->text =
        Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.EtapeNumber);
    stageKind->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
    if (stage.WeatherConfigReference)
        stageWeather->sprite =
            Picture::Named(CareerLook::WeatherIcon(stage.WeatherConfigReference->WeatherType));
    stageProfile->heights.clear();
    for (std::size_t tile = 0; tile < stage.RawData.size(); tile += TILES_BETWEEN_POINTS)
        stageProfile->heights.push_back(float(stage.RawData[tile]));
}

} // namespace Kwy
