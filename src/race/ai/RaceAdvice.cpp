#include "race/ai/RaceAdvice.h"

#include "base/Find.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"

#include <algorithm>
#include <cmath>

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

constexpr float SAME_PLACE = 1; // kilometres between two taps on a card that he takes for one

constexpr int STEPS_A_FRAME = 400;

// Below 1: none of the player's riders has come in.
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
        if (race.AutoplayOn())
            race.ToggleAutoplay(); // which has no cards to play
        race.PlayerTeam().ActionChosenByPlayer(action, *rider, {});
        return true;
    }
    return false;
}

// As the race shows it to him.
float KilometresLeft(const Race& race) {
    const float left =
        race.Map.FinishingLine->Position.x - race.PlayerLeader->Group()->GroupBegining();
    return race.Map.SceneDistanceInKm(std::max(0.0f, left));
}

// Once he has played the card, he rides on by hand, and another one of its kind would only disturb.
bool Disturbs(const RaceOrder& order, CyclistActionType played) {
    return order.kind == RaceOrder::Kind::AUTOPLAY || order.action == played;
}

// Rides only as far as the card may still bring him a better place.
TaskOf<std::optional<RaceAdvice>> RideWith(Card card, const Race& ridden,
                                           const std::vector<RaceOrder>& orders, int bestPlace) {
    Race race(ridden.Setup);
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    auto next = orders.begin();
    std::optional<float> kilometres; // left when the card is played here
    std::optional<float> before;     // left when he played it himself
    while (!race.Finished && int(ranking.size()) + 1 < bestPlace) {
        for (; next != orders.end() && next->step <= race.StepsDone(); ++next) {
            if (next->action == card.action)
                before = KilometresLeft(race);
            if (!kilometres || !Disturbs(*next, card.action))
                next->CarryOut(race);
        }
        const int left = race.Map.LengthInTiles - race.PlayerLeader->GetCurrentTile();
        if (!kilometres && left <= card.tilesLeft && Play(race, card.action))
            kilometres = KilometresLeft(race);
        if (kilometres && before && std::abs(*kilometres - *before) < SAME_PLACE)
            co_return std::nullopt;
        race.Step();
        if (const int place = BestPlace(race); place > 0) {
            if (kilometres && place < bestPlace)
                co_return RaceAdvice{card.action, *kilometres, place};
            co_return std::nullopt;
        }
        if (race.StepsDone() % STEPS_A_FRAME == 0)
            co_await NextFrame();
    }
    co_return std::nullopt;
}

} // namespace

TaskOf<std::optional<RaceAdvice>> AdviseAfter(Race& ridden, std::vector<RaceOrder> orders) {
    std::optional<RaceAdvice> best;
    int bestPlace = BestPlace(ridden);
    for (const Card& card : CARDS)
        if (const auto better = co_await RideWith(card, ridden, orders, bestPlace)) {
            best = better;
            bestPlace = better->place;
        }
    co_return best;
}

} // namespace Kwy
