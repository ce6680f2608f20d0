#include "race/engine/RaceOrders.h"

#include "data/CyclistActions.h"
#include "race/engine/Race.h"

#include <fmt/format.h>

namespace Kwy {

void RaceOrder::CarryOut(Race& race) const {
    switch (kind) {
    case Kind::ACTION:
    case Kind::ACTION_ALONE:
        race.PlayerTeam().ActionChosenByPlayer(
            action, race.GetCyclistById(cyclist),
            {.showNotifications = true, .isForSingleCyclistOnly = kind == Kind::ACTION_ALONE});
        break;
    case Kind::AUTOPLAY:
        race.ToggleAutoplay();
        break;
    case Kind::BOOSTER:
        race.Boosters.Start(booster);
        break;
    case Kind::FOLLOW:
        race.CameraFollowedCyclist = &race.GetCyclistById(cyclist);
        break;
    }
}

std::string RaceOrder::Text() const {
    const auto what = [this]() -> std::string {
        switch (kind) {
        case Kind::ACTION:
            return fmt::format("{} by {}", CyclistActionHelpers::GetShortDebugName(action),
                               cyclist);
        case Kind::ACTION_ALONE:
            return fmt::format("{} by {} alone", CyclistActionHelpers::GetShortDebugName(action),
                               cyclist);
        case Kind::AUTOPLAY:
            return "automatic riding on or off";
        case Kind::BOOSTER:
            return fmt::format("booster {}", int(booster));
        case Kind::FOLLOW:
            break;
        }
        return fmt::format("follow {}", cyclist);
    };
    return fmt::format("step {}: {}", step, what());
}

void RideAgain(Race& race, const std::vector<RaceOrder>& orders) {
    auto next = orders.begin();
    while (!race.Finished) {
        for (; next != orders.end() && next->step <= race.StepsDone(); ++next)
            next->CarryOut(race);
        race.Step();
    }
}

} // namespace Kwy
