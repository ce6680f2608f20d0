#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

struct CyclistEventEtapeStaticData;

// What a stage of a rider event pays, a tile for each thing.
class EventGoodsView : public Component {
public:
    void Show(const CyclistEventEtapeStaticData& stage);

protected:
    void Wire(Wiring& w) override;

private:
    std::vector<Ref<Object>> tiles; // as many as there can be kinds
};

} // namespace Kwy
