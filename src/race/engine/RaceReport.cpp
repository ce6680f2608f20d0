#include "race/engine/RaceReport.h"

#include "data/CyclistActions.h"
#include "race/engine/Race.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>
#include <vector>

namespace Kwy {

namespace {

constexpr int LINES = 10;
constexpr std::size_t NAMED_RIDERS = 3;
constexpr float CLOCK_BEHIND_WINNER = 0.2f; // its speed, compared with before he came in

std::string TimeText(float seconds) {
    const int whole = int(std::floor(std::max(0.0f, seconds)));
    return whole < 3600 ? fmt::format("{}:{:02}", whole / 60, whole % 60)
                        : fmt::format("{}:{:02}:{:02}", whole / 3600, whole / 60 % 60, whole % 60);
}

std::string NamesOf(const std::vector<const Cyclist*>& riders) {
    std::string names;
    for (std::size_t i = 0; i < std::min(riders.size(), NAMED_RIDERS); ++i)
        names += (i ? ", " : "") + riders[i]->StaticData().Name + " (" +
                 riders[i]->Team.Start.Name + ")";
    if (riders.size() > NAMED_RIDERS)
        names += fmt::format(" and {} more", riders.size() - NAMED_RIDERS);
    return names;
}

// When the first, the second, the third rider came to each tile: what a watch at the roadside sees.
class Passages {
public:
    explicit Passages(const Race& race)
        : race(race), reached(race.Cyclists.size()), times(std::size_t(race.Map.LengthInTiles)) {}

    void Note() {
        for (const Cyclist* cyclist : race.Cyclists) {
            int& tile = reached[std::size_t(cyclist->AssignedId)];
            while (tile < std::min(cyclist->GetCurrentTile(), race.Map.LengthInTiles - 1))
                times[std::size_t(++tile)].push_back(race.GetCurrentRaceTime());
        }
    }

    // Seconds between the first riders of two groups, as they will count at the finish.
    float Gap(const Group& ahead, const Group& behind) const {
        const auto& last = *behind.Cyclists.front();
        const std::vector<float>& here = times[std::size_t(reached[std::size_t(last.AssignedId)])];
        const auto first = std::ranges::find(race.Cyclists, ahead.Cyclists.front());
        const auto place = std::size_t(first - race.Cyclists.begin());
        return (race.GetCurrentRaceTime() - here[std::min(place, here.size() - 1)]) *
               CLOCK_BEHIND_WINNER;
    }

private:
    const Race& race;
    std::vector<int> reached; // the last tile of each rider
    std::vector<std::vector<float>> times;
};

// "12 ahead by 0:45: Names | peloton of 93 | 5 behind by 2:10"
std::string TellGroups(const Race& race, const Passages& passages) {
    std::string text;
    bool isAhead = true;
    for (const auto& group : race.GroupManager.Groups) {
        if (!text.empty())
            text += " | ";
        if (group.get() == race.Peloton) {
            text += fmt::format("peloton of {}", group->CyclistsCount());
            isAhead = false;
        } else if (isAhead) {
            text += fmt::format("{} ahead by {}: {}", group->CyclistsCount(),
                                TimeText(passages.Gap(*group, *race.Peloton)),
                                NamesOf({group->Cyclists.begin(), group->Cyclists.end()}));
        } else {
            text += fmt::format("{} behind by {}", group->CyclistsCount(),
                                TimeText(passages.Gap(*race.Peloton, *group)));
        }
    }
    return text;
}

// What those do who ride before the peloton's front without having left it yet.
std::string TellMoves(Race& race) {
    using enum CyclistActionType;
    const std::vector<int>& finished = race.Map.LastGateData().Ranking;
    if (!finished.empty())
        return " | wins: " + NamesOf({&race.GetCyclistById(finished.front())});
    constexpr std::pair<const char*, ActionSet> MOVES[] = {
        {"attacking",
         {OFFENSIVE_TRY_ESCAPE, OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_GIVE_ALL_YOU_HAVE}},
        {"sprinting", {SPRINTING_SPRINT_BEHIND_SOMEONE, SPRINTING_ATTACK_WITH_TRAIN}},
        {"chasing",
         {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_FOLLOW_ESCAPE,
          OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM}},
    };
    std::string text;
    for (const auto& [name, actions] : MOVES) {
        std::vector<const Cyclist*> riders;
        for (const Cyclist* cyclist : race.Peloton->Cyclists)
            if (cyclist->Position().x >= race.Peloton->GroupBegining() &&
                actions.Has(cyclist->Action()))
                riders.push_back(cyclist);
        if (!riders.empty())
            text += fmt::format(" | {}: {}", name, NamesOf(riders));
    }
    return text;
}

void TellResult(Race& race, const std::function<void(const std::string&)>& tell) {
    const EtapeGateData& finish = race.Map.LastGateData();
    const float winner = finish.CyclistsTime.front();
    tell(fmt::format("{:>5}  {:<24} {:<28} {:>9} {:>6} {:>8}", "place", "rider", "team", "time",
                     "sprint", "mountain"));
    for (std::size_t i = 0; i < finish.Ranking.size(); ++i) {
        const Cyclist& cyclist = race.GetCyclistById(finish.Ranking[i]);
        const float time = finish.CyclistsTime[i];
        tell(fmt::format(
            "{:>5}  {:<24} {:<28} {:>9} {:>6} {:>8}", i + 1, cyclist.StaticData().Name,
            cyclist.Team.Start.Name, i ? "+" + TimeText(time - winner) : TimeText(time),
            cyclist.Standings.VirtualSprintPoints, cyclist.Standings.VirtualMountainPoints));
    }
}

} // namespace

void TellRace(RaceSetup setup, const std::function<void(const std::string& line)>& tell) {
    Race race(std::move(setup));
    Passages passages(race);
    const auto isAt = [&race](int tenth) {
        return tenth == LINES ? !race.Map.LastGateData().Ranking.empty()
                              : race.Cyclists.front()->Position().x >=
                                    race.Map.FinishingLine->Position.x * float(tenth) / LINES;
    };
    int told = 0;
    while (!race.Finished) {
        race.Step();
        passages.Note();
        while (told < LINES && isAt(told + 1))
            tell(fmt::format("{:>3} %  {}  {}{}", ++told * 100 / LINES,
                             TimeText(race.GetCurrentRaceTime()), TellGroups(race, passages),
                             TellMoves(race)));
    }
    TellResult(race, tell);
    tell(fmt::format("checksum {:016x}", RaceChecksum(race)));
}

std::uint64_t RaceChecksum(const Race& race) {
    std::uint64_t sum = 0xCBF29CE484222325;
    const auto add = [&sum](std::uint32_t value) { sum = (sum ^ value) * 0x100000001B3; };
    for (const EtapeGateData& gate : race.Map.EtapeGatesData)
        for (std::size_t i = 0; i < gate.Ranking.size(); ++i) {
            add(std::uint32_t(gate.Ranking[i]));
            add(std::bit_cast<std::uint32_t>(gate.CyclistsTime[i]));
        }
    return sum;
}

} // namespace Kwy
