#pragma once

#include "career/CompetitionStateData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class StageButtonController;
class StageContainerController;

// The stages of a race as a row of cards after the race's picture, and a row of buttons above, one
// for each card.
class StagesList : public Component {
public:
    void Build(const CompetitionStatePtr& competition);
    void Refresh();
    void InvalidateData() { competitionStateData = nullptr; } // the next Build refills all cards

    void TappedEtapeData(const EtapeDataPtr& stage); // selects it
    EtapeDataPtr GetSelectedStage() const { return selectedEtapeData; }
    void GoToCurrentStage();
    void ScrollToStage(int number, bool glides = false); // from 1

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void MakeCard();
    void ShowRace();
    std::vector<EtapeObjectivesPtr> Records(); // the records of the stages that are shown

    Template stagePrefab, buttonPrefab;
    Ref<Object> parentTransform, buttonsParent;
    Ref<Image> raceImage, raceLogo, raceHead;
    Ref<Text> raceLabel;
    CompetitionStatePtr competitionStateData;
    EtapeDataPtr selectedEtapeData;
    EtapeObjectivesPtr lesson;                         // the race of the lesson that runs, or none
    std::vector<Ref<StageContainerController>> stages; // one for each stage, and spare ones
    std::vector<Ref<StageButtonController>> buttons;
};

} // namespace Kwy
