#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

// The riders of the training page, each with the time that his training still takes.
class TrainingController : public RiderSelectionFilters {
public:
    void Refresh() override;

protected:
    void OnCreate() override;
    void OnStart() override;
};

} // namespace Kwy
