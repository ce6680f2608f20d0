#include "race/ai/RaceAdvice.h"

#include "base/Find.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"

#include <algorithm>

namespace Kwy {

using enum CyclistActionType;

namespace {

struct Card {
    CyclistActionType action;
    int tilesLeft; // he plays it from there on, as soon as it is up
};
constexpr Card CARDS[] = {{SPRINTING_SPRINT_BEHIND_SOMEONE, 90},
                          {SPRINTING_SPRINT_BEHIND_SOMEONE, 60},
                          {OFFENSIVE_ESCAPE_FROM_PELOTON, 150},
                          {OFFENSIVE_ESCAPE_FROM_PELOTON, 100},
                          {RECOVER_BRING_SUPPLIES, 1000}};

// Below 1: nobody has come in.
int BestPlace(Race& race) {
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    const auto best = std::ranges::find_if(
        ranking, [&race](int id) { return race.GetCyclistById(id).IsPlayerCyclist; });
    return best == ranking.end() ? 0 : int(best - ranking.begin()) + 1;
}

bool Play(Race& race, CyclistActionType action) {
    for (Cyclist* rider : race.PlayerCyclists) {
        const bool isHisCard = (action == RECOVER_BRING_SUPPLIES) != (rider == race.PlayerLeader);
        const auto offered = GetPossibleActions(*rider);
        if (!isHisCard || !Contains(offered, action))
            continue;
        race.PlayerTeam().ActionChosenByPlayer(action, *rider, {});
        return true;
    }
    return false;
}

RaceAdvice RideWith(const Card& card, const Race& ridden, const std::vector<RaceOrder>& orders) {
    Race race(ridden.Setup);
    RaceAdvice result{card.action, 0, 0};
    auto next = orders.begin();
    bool isPlayed = false;
    for (; result.place < 1 && !race.Finished; result.place = BestPlace(race)) {
        for (; next != orders.end() && next->step <= race.StepsDone(); ++next)
            if (!isPlayed || next->action != card.action) // which would only disturb it
                next->CarryOut(race);
        const int left = race.Map.LengthInTiles - race.PlayerLeader->GetCurrentTile();
        if (!isPlayed && left <= card.tilesLeft && Play(race, card.action)) {
            isPlayed = true;
            result.kilometres = race.Map.SceneDistanceInKm(race.Map.GetTileDistance(left));
        }
        race.Step();
    }
    return result;
}

} // namespace

std::optional<RaceAdvice> AdviseAfter(Race& ridden, const std::vector<RaceOrder>& orders) {
    std::optional<RaceAdvice> best;
    int place = BestPlace(ridden);
    for (const Card& card : CARDS) {
        const RaceAdvice advice = RideWith(card, ridden, orders);
        if (advice.place < 1 || advice.place >= place)
            continue;
        place = advice.place;
        best = advice;
    }
    return best;
}

} // namespace Kwy
