#include "career/EnergyRefill.h"

#include "base/PerRun.h"
#include "base/Sorting.h"
#include "career/CompetitionStateData.h"
#include "career/StageResults.h"
#include "engine/App.h"
#include "engine/Task.h"

namespace Kwy {

namespace {

constexpr float SECONDS_BETWEEN_RIDERS = 0.2f, SECONDS_BETWEEN_POINTS = 0.4f;

struct Point {
    float at; // seconds from the start of the refill
    std::size_t rider;
};

struct Night {
    CompetitionStatePtr race;
    Callback<void(std::size_t)> refilled;
    std::vector<Point> points;
    std::size_t next = 0;

    bool IsOver() const { return next >= points.size(); }
    void GiveNext();
};

const PerRun<std::shared_ptr<Night>> lastNight;

std::vector<Point> PointsFor(const TeamData& team) {
    std::vector<Point> points;
    const std::vector<int> counts = GetListOfEnergyPointsForEachCyclist(team);
    for (std::size_t rider = 0; rider < counts.size(); ++rider)
        for (int i = 0; i < counts[rider]; ++i)
            points.push_back(
                {SECONDS_BETWEEN_RIDERS * float(rider) + SECONDS_BETWEEN_POINTS * float(i), rider});
    SortBy(points, [](const Point& point) { return point.at; });
    return points;
}

void Night::GiveNext() {
    const std::size_t rider = points[next++].rider;
    const TeamDataPtr& team = race->PlayerTeam; // none if the teams could not be read again
    if (team && rider < team->Cyclists.size() && AddEnergyForCyclist(*team->Cyclists[rider]))
        refilled(rider);
    if (!IsOver())
        return;
    race->EnergyToRefill = false;
    race->SaveDynamicData();
}

Task Pass(std::shared_ptr<Night> night) {
    float now = 0;
    while (!night->IsOver()) {
        const float at = night->points[night->next].at;
        co_await Seconds(at - now);
        now = at;
        if (!night->IsOver())
            night->GiveNext();
    }
}

} // namespace

void EnergyRefill::Begin(const CompetitionStatePtr& race, Callback<void(std::size_t)> refilled) {
    if (*lastNight && (*lastNight)->race != race)
        End(); // completes the refill of the other race
    if (!race || !race->PlayerTeam || !race->EnergyToRefill ||
        (*lastNight && !(*lastNight)->IsOver()))
        return;
    *lastNight =
        std::make_shared<Night>(Night{race, std::move(refilled), PointsFor(*race->PlayerTeam)});
    App::Current().Runner().Start(Pass(*lastNight));
}

void EnergyRefill::End() {
    while (*lastNight && !(*lastNight)->IsOver())
        (*lastNight)->GiveNext();
}

} // namespace Kwy
