#pragma once

#include "data/Kinds.h"
#include "engine/Ref.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Kwy {
class Image;
class Object;
struct CompetitionEventStaticData;
} // namespace Kwy

// What the hub's button, the window and the screen of a cup have in common.
namespace Kwy::CupLook {

// The kind of road of a stage, and the speciality that suits it.
struct Kind {
    EtapeSubType type = EtapeSubType::NORMAL_FLAT;
    CyclistType speciality = CyclistType::SPRINTER;
    std::optional<CyclistType> second;
};
Kind KindOf(std::int64_t etapeId);

std::string StageName(const CompetitionEventStaticData& stage); // "Stage 2"
std::string RewardsTitle();                                     // "REWARDS IN"

// Some cups show the logo of the rules that they follow.
void ShowLogo(const Ref<Image>& logo, const CompetitionEventStaticData& event,
              const Ref<Object>& iconInsteadOfLogo = nullptr);
std::string NameOfMainReward(const CompetitionEventStaticData& event); // "Coins"

void OpenScreen(bool secondSlot);

} // namespace Kwy::CupLook
