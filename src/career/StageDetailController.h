#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

class TopologyPinController;
struct EtapeGateStaticData;
struct EtapeStaticData;

// One gate in the list on the back of a stage's card.
class StageDetailController : public Component {
public:
    // How many kilometres, or miles, into the stage the gate is.
    static std::string DistanceText(const EtapeStaticData& stage, const EtapeGateStaticData& gate);

    // A summit finish has two lines: `type` says which of them this one is.
    void Build(int id, const EtapeStaticData& stage, const EtapeGateStaticData& gate,
               EtapeGateType type, CompetitionType competitionType);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> gate, distance, lenght;
    Ref<Object> bgBlack, bgGrey;
    Ref<TopologyPinController> topologyPin;
};

} // namespace Kwy
