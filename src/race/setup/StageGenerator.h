#pragma once

#include "data/CareerTables.h"

#include <optional>
#include <string>

namespace Kwy {

class Random;

// Stages that no table knows: those of short races against others, and those of the lessons, whose
// slopes and gates are where the lesson speaks of them.
struct GeneratedStage {
    EtapePtr Etape;
    std::string MapText;
};

enum class RaceLesson { NONE, RIDING, CLIMBING, SPRINTING, LAST };

struct StageWish {
    RaceLesson lesson = RaceLesson::NONE;
    std::optional<int> length; // tiles; none: drawn, or what the lesson needs
    bool isMountain = false;   // climbs from the start to the finish
    std::string environment;   // none: drawn, or that of the lesson
};

GeneratedStage GenerateRandomEtapeStaticData(const StageWish& wish, Random& random);

} // namespace Kwy
