#include "race/engine/RaceReport.h"

#include "race/engine/Race.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <vector>

namespace Kwy {

namespace {

constexpr int LINES = 10;
constexpr std::size_t NAMED_RIDERS = 3;
constexpr float CLOCK_BEHIND_WINNER = 0.2f; // slower than before him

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

// "12 ahead by 0:45: Names | peloton of 93 | 5 behind by 2:10"
std::string TellGroups(const Race& race) {
    const float multiplier = race.Map.StaticData->TimeFakingMultiplicator;
    std::string text;
    bool isAhead = true;
    for (const auto& group : race.GroupManager.Groups) {
        if (!text.empty())
            text += " | ";
        if (group.get() == race.Peloton) {
            text += fmt::format("peloton of {}", group->CyclistsCount());
            isAhead = false;
            continue;
        }
        const float gap = std::abs(group->GroupBegining() - race.Peloton->GroupBegining()) /
                          (Cyclist::UNITS_PER_VELOCITY * race.Peloton->Velocity) * multiplier *
                          CLOCK_BEHIND_WINNER; // what it will be worth at the finish
        text += fmt::format("{} {} by {}", group->CyclistsCount(), isAhead ? "ahead" : "behind",
                            TimeText(gap));
        if (isAhead)
            text += ": " + NamesOf({group->Cyclists.begin(), group->Cyclists.end()});
    }
    return text;
}

std::string TellAttacks(const Race& race) {
    std::vector<const Cyclist*> attackers;
    for (const Cyclist* cyclist : race.Peloton->Cyclists)
        if (!cyclist->Finished && cyclist->StateHandler.IsOffensive())
            attackers.push_back(cyclist);
    return attackers.empty() ? "" : " | attacking: " + NamesOf(attackers);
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
    const float finish = race.Map.FinishingLine->Position.x;
    int told = 0;
    while (!race.Finished) {
        race.Step();
        while (told < LINES &&
               race.Cyclists.front()->Position().x >= finish * float(told + 1) / LINES)
            tell(fmt::format("{:>3} %  {}  {}{}", ++told * 100 / LINES,
                             TimeText(race.GetCurrentRaceTime()), TellGroups(race),
                             TellAttacks(race)));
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
