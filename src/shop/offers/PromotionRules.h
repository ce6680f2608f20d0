#pragma once

#include "data/PromotionTables.h"

#include <string>

namespace Kwy {

// An event in the game that may start an offer.
struct PromotionMoment {
    PromotionWhenToStart WhatHappened = PromotionWhenToStart::GAME_LAUNCH;
    std::string ExitingScreenName; // for SCREEN_EXIT
    bool PlayedCareer = false;
};

// Whether an offer starts now for this player. This may reset its type to the first tier, even if
// the answer is no.
bool ShouldPromotionBeStarted(const PromotionStaticData& offer, const PromotionMoment& moment);
// The part of the check that looks at the career, and at races won or lost in a row.
bool IsGameplayTriggerRequirementMet(const PromotionStaticData& offer, bool playedCareer);

} // namespace Kwy
