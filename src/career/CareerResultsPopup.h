#pragma once

#include "base/PerRun.h"
#include "career/EtapeData.h"
#include "ui/AbstractModalController.h"

#include <cstdint>

namespace Kwy {

// What a stage of the career has brought: the stars of the last run, and what it pays.
class CareerResultsPopup : public AbstractModalController {
public:
    // Whether the race that just ended was the first one that reached the finish of its stage.
    static inline const PerRun<bool> PlayingFirstTimeAnalytics;
    static void SendCareerStageAnalytics(std::int64_t etapeId, bool start, bool firstTry, int stars,
                                         bool quit);

    void Setup(const EtapeDataPtr& etapeData, bool isAutowin);
    EtapeDataPtr EtapeData() const { return etapeData; }

private:
    EtapeDataPtr etapeData;
};

} // namespace Kwy
