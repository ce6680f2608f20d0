#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

struct CyclistEventEtapeStaticData;

// The rewards of a rider event's stage, one tile for each kind.
class EventGoodsView : public Component {
public:
    void Show(const CyclistEventEtapeStaticData& stage);

protected:
    void Wire(Wiring& w) override;

private:
    std::vector<Ref<Object>> tiles; // one for each kind of reward
};

} // namespace Kwy
