#pragma once

#include "base/Value.h"

#include <memory>
#include <string>

namespace Kwy {

// What a level of training adds to each skill of a rider. Each level of the catalogue has one.
// Riders of other players have their own, and so do riders whom an offer shows trained.
struct TrainingBenefits {
    static constexpr const char* TRAIN_EFFECT_1 = "train_effect1";
    static constexpr const char* TRAIN_EFFECT_2 = "train_effect2";

    std::string CyclistId; // empty for a level of the catalogue
    int CardLevel = 0;
    Value Stats = Value::Object();

    int Stars() const { return CardLevel / 10; }
    float FlatBenefit() const { return Stats[TRAIN_EFFECT_1].ToFloat(); }
    float MountainBenefit() const { return Stats[TRAIN_EFFECT_2].ToFloat(); }
};
using TrainingBenefitsPtr = std::shared_ptr<const TrainingBenefits>;

} // namespace Kwy
