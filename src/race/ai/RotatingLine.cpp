#include "race/ai/RotatingLine.h"

#include "base/Find.h"

#include <algorithm>
#include <cstdlib>

namespace Kwy {

using enum CyclistActionType;

constexpr int PULLING_LANE = 7, FORWARD_LANE = 8, RETURNING_LANE = 6;
constexpr float ORDER_SECONDS = 1; // from one look at who is in the line to the next

RotatingLine::RotatingLine(Cyclist& cyclist, CyclistActionType action, Turns turns)
    : ActionState(cyclist, action), turns(turns) {
    wantedVelocityNotDependantOnSlopes = true;
    SetForceFactor(turns.pull);
    ResetTimers();
    Gather(false);
}

RotatingLine& RotatingLine::Of(const Cyclist& member) const {
    return static_cast<RotatingLine&>(*member.State());
}

float RotatingLine::GetExchangeTime() const {
    const float share = turns.secondsToShare;
    return turns.exchangeSeconds + (LineLength() ? share / float(LineLength()) : 0);
}

void RotatingLine::ResetTimers() {
    exchangeTimer = GetExchangeTime();
    updateTimer = ORDER_SECONDS;
}

// Finds the line that he belongs to; a new rider rides last.
void RotatingLine::Gather(bool exchange) {
    std::vector<Cyclist*> riders;
    for (Cyclist* other : cyclist->Group()->Cyclists)
        if (other->Action() == action)
            riders.push_back(other);
    std::ranges::stable_sort(
        riders, [this](const Cyclist* a, const Cyclist* b) { return Of(*a).place < Of(*b).place; });
    if (exchange && !riders.empty())
        std::rotate(riders.begin(), riders.end() - 1, riders.end());
    leadingCyclist = riders.empty() ? nullptr : riders.front();
    const bool isNew = !Contains(riders, cyclist);
    if (isNew) {
        place = int(riders.size());
        riders.push_back(cyclist);
    }
    line = std::make_shared<const std::vector<Cyclist*>>(std::move(riders));
    if (isNew)
        ResetTimers();
    // Until the next look all keep their places behind the one who has just pulled, so that he
    // drops back beside them.
    if (place < 1)
        leadingCyclist = cyclist;
}

void RotatingLine::Renumber(bool exchange) {
    Gather(exchange);
    int number = 0;
    for (Cyclist* member : *line) {
        RotatingLine& state = Of(*member);
        state.place = number++;
        state.line = line;
        state.leadingCyclist = leadingCyclist;
    }
}

void RotatingLine::BeginTurns() {
    Renumber();
    for (Cyclist* member : *line)
        Of(*member).ResetTimers();
}

void RotatingLine::OnEnterState() {
    BeginTurns();
    cyclist->SetTargetLane(FORWARD_LANE);
}

void RotatingLine::OnExitState() {
    cyclist->SetTargetLane(-1);
    ActionState::OnExitState();
}

void RotatingLine::UpdateState(float seconds) {
    if (place == 0) {
        SetForceFactor(Pull());
        cyclist->SetTargetLane(PULLING_LANE);
    } else if (leadingCyclist) {
        KeepPlaceInLine(seconds);
    }
    if (!IsLed()) {
        place = 0;
        leadingCyclist = cyclist;
        BeginTurns();
        ResetTimers();
    }
    if (place == 0 || leadingCyclist == cyclist) {
        exchangeTimer -= seconds;
        updateTimer -= seconds;
        if (exchangeTimer <= 0 || updateTimer <= 0) {
            const bool exchange = exchangeTimer <= 0;
            if (exchange)
                exchangeTimer = GetExchangeTime();
            updateTimer = ORDER_SECONDS;
            Renumber(exchange);
        }
    }
    ActionState::UpdateState(seconds);
}

// The first half follows the one who pulls, the others come back beside it.
void RotatingLine::KeepPlaceInLine(float seconds) {
    const int riders = int(LineLength());
    const int half = riders / 2;
    const bool forward = place <= half;
    const int behind = forward ? place : std::abs(place % ((riders + 1) / 2) - half);
    cyclist->SetTargetLane(forward ? FORWARD_LANE : RETURNING_LANE);
    SetForceFactor(0);
    KeepPlace(leadingCyclist->Position().x - SPACING * TileWidth() * float(behind),
              leadingCyclist->ForwardVelocity(), seconds, turns.eagerness);
}

bool RotatingLine::IsLast(const Cyclist* ignoreCyclist) const {
    return std::none_of(line->begin(), line->end(), [&](const Cyclist* other) {
        return other != cyclist && other != ignoreCyclist && other->Action() == action &&
               Of(*other).place > place;
    });
}

CyclistStateGroupShareEffort::CyclistStateGroupShareEffort(Cyclist& cyclist, bool forScenario)
    : RotatingLine(cyclist, GROUP_SHARE_EFFORT,
                   {.pull = forScenario ? 0.51f : 0.45f,
                    .exchangeSeconds = 3,
                    .secondsToShare = 5,
                    .eagerness = {.gain = 5, .slowest = 0.8f, .fastest = 1.1f}}),
      forScenario(forScenario) {}

// Well ahead of the peloton a breakaway saves its strength.
float CyclistStateGroupShareEffort::Pull() const {
    const bool isSafe = X() > Peloton().GroupBegining() + 12 * TileWidth();
    return isSafe && !forScenario ? 0.35f : turns.pull;
}

static Eagerness PacelineEagerness(const Cyclist& cyclist) {
    const float formed =
        cyclist.IsPlayerCyclist ? cyclist.Race.Setup.Effects.PacelineFormationSpeed : 1;
    return {.gain = formed + 5, .slowest = 0.8f / formed, .fastest = 1.1f * formed};
}

CyclistStateGroupMakeAPaceline::CyclistStateGroupMakeAPaceline(Cyclist& cyclist)
    : RotatingLine(cyclist, GROUP_MAKE_A_PACELINE,
                   {.pull = 0.6f,
                    .exchangeSeconds = 5,
                    .secondsToShare = 0,
                    .eagerness = PacelineEagerness(cyclist)}) {}

bool CyclistStateGroupMakeAPaceline::IsPossible() {
    const auto& team = cyclist->Team.Cyclists;
    return EnoughEnergy() && std::ranges::any_of(team, [this](const Cyclist* other) {
               return other != cyclist && other->Group() == cyclist->Group();
           });
}

} // namespace Kwy
