#pragma once

#include "data/PromotionTables.h"

#include <string>

namespace Kwy {

// What has just happened, and may start an offer.
struct PromotionMoment {
    PromotionWhenToStart WhatHappened = PromotionWhenToStart::GAME_LAUNCH;
    std::string ExitingScreenName; // for SCREEN_EXIT
    bool PlayedCareer = false;
};

// Whether an offer starts now for this player. It may lead him back to the first tier of its type,
// also when the answer is no.
bool ShouldPromotionBeStarted(const PromotionStaticData& offer, const PromotionMoment& moment);
// The part of it that looks at the career, and at races won or lost in a row.
bool IsGameplayTriggerRequirementMet(const PromotionStaticData& offer, bool playedCareer);

} // namespace Kwy
