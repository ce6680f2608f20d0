#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The badge of a kind of stage.
class CompetitionThumbView : public Component {
public:
    // With the number of such stages, where the badge has room for it.
    void SetNumberOfEtapes(EtapeSubType type, int value);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> icon;
    Ref<Text> typeLabel, totalLabel;
};

} // namespace Kwy
