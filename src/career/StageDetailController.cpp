#include "career/StageDetailController.h"

#include "base/Numbers.h"
#include "career/MiniMap.h"
#include "data/CareerTables.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(StageDetailController);

void StageDetailController::Wire(Wiring& w) {
    WIRE(gate, distance, lenght, bgBlack, bgGrey, topologyPin);
}

std::string StageDetailController::DistanceText(const EtapeStaticData& stage,
                                                const EtapeGateStaticData& gate) {
    const float share =
        float(gate.TilePosition) / float(std::max(1, stage.LastGateStaticData->TilePosition));
    return Kwy::DistanceText(stage.DistanceKM * share, 0);
}

static std::string KindText(const EtapeGateStaticData& gate, EtapeGateType type) {
    switch (type) {
    case EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT:
        return Localized("ID_INTERMEDIATE_SPRINT");
    case EtapeGateType::GATE_TYPE_FINISH_LINE:
        return Localized("ID_FINISH_LINE");
    case EtapeGateType::GATE_TYPE_START_LINE:
        return Localized("ID_START");
    default:
        break;
    }
    const std::string length =
        gate.SummitLength == 0 ? "-" : Helpers::GetDistanceText(gate.SummitLength);
    const std::string steepness =
        gate.SummitPercentage == 0 ? "-" : DecimalText(NumberText(gate.SummitPercentage)) + "%";
    return Helpers::WithValue(Localized("ID_LENGTH_OF_MOUNTAIN"), length + " (" + steepness + ")");
}

void StageDetailController::Build(int id, const EtapeStaticData& stage,
                                  const EtapeGateStaticData& line, EtapeGateType type,
                                  CompetitionType competitionType) {
    bgGrey->SetActive(id % 2 == 0);
    bgBlack->SetActive(id % 2 != 0);
    gate->text = line.Name;
    distance->text = DistanceText(stage, line);
    lenght->text = KindText(line, type);
    topologyPin->setIcon(type, competitionType);
}

} // namespace Kwy
