#include "race/engine/Race.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Sorting.h"
#include "race/engine/RaceHandlers.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

RaceEvents nobody;

ScenarioType SelectProperScenarioType(const RaceSetup& setup, Random& random) {
    if (setup.Scenario)
        return *setup.Scenario;
    if (setup.IsTutorial())
        return ScenarioType::FLAT_ESCAPE;
    if (setup.IsPlayingShortGameplayMode())
        return ScenarioType::DEFAULT_AI;
    const bool isSpecial = random.Chance(0.5) && setup.SpecialScenariosAllowed;
    if (setup.Etape->SubType == EtapeSubType::NORMAL_MOUNTAIN)
        return isSpecial ? ScenarioType::MOUNTAIN_BIG_ESCAPE : ScenarioType::MOUNTAIN_ESCAPE;
    return isSpecial ? ScenarioType::FLAT_PELOTON_SPEED_UP : ScenarioType::FLAT_ESCAPE;
}

} // namespace

Race::Race(RaceSetup setup)
    : Setup(std::move(setup)), Random(Setup.Seed), Constants(Setup), Map(Setup),
      Road(2 * Map.LengthInTiles), ScenarioType(SelectProperScenarioType(Setup, Random)),
      GroupManager(*this), Rankings(*this), Boosters(*this), events(&nobody),
      handler(MakeRaceHandler(*this)), autoplayOn(Setup.Autoplay) {
    if (Setup.IsPlayingShortGameplayMode()) // as if hours had passed: only the end is ridden
        StartTime = -15132 - float(Random.Between(0, 99));
    GroupManager.Groups.push_back(std::make_unique<Group>(Map.LengthInTiles, GroupType::PELOTON));
    Peloton = GroupManager.Groups.front().get();
    handler->Start();
    if (Cyclists.empty())
        throw Error("Race::Race - nobody is at the start");
    RankTeamsByStrength();
    for (Cyclist* cyclist : Cyclists)
        cyclist->Setup();
    Peloton->FindFront();
}

Race::~Race() = default;

Team& Race::AddTeam(const StartingTeam& start) {
    return Teams.emplace_back(*this, start, int(Teams.size()));
}

Team& Race::PlayerTeam() {
    return PlayerCyclists.empty() ? Teams.front() : PlayerCyclists.front()->Team;
}

Cyclist& Race::AddCyclist(Team& team, const StartingRider& start, bool isInactive) {
    Cyclist& cyclist =
        cyclistsOrderedById.emplace_back(team, start, int(cyclistsOrderedById.size()), isInactive);
    if (!CameraFollowedCyclist || (cyclist.IsPlayerCyclist && cyclist.IsLeader()))
        CameraFollowedCyclist = &cyclist;
    if (cyclist.IsPlayerCyclist) {
        PlayerCyclists.push_back(&cyclist);
        if (cyclist.IsLeader())
            PlayerLeader = &cyclist;
    }
    return cyclist;
}

void Race::RankTeamsByStrength() {
    std::vector<Team*> computerTeams;
    for (Team& team : Teams)
        if (!team.IsPlayerTeam())
            computerTeams.push_back(&team);
    SortBy(computerTeams, [](const Team* team) { return team->Start.Value; }, true);
    for (std::size_t i = 0; i < computerTeams.size(); ++i)
        computerTeams[i]->StrengthIndex = int(i);
}

float Race::GetTeamDifficultyLoweringMultiplier(const Team& team) const {
    const int rivals = int(Teams.size()) - 1;
    if (Setup.IsMultiplayer())
        return 0.05f;
    if (team.StrengthIndex == 0)
        return 0;
    return team.StrengthIndex >= rivals / 2 ? 0.1f : 0.05f;
}

void Race::Step(float seconds) {
    if (Finished)
        return;
    handler->Update(seconds);
    ++stepsDone;
}

void Race::AdvanceClock(float seconds) {
    EndTime += seconds;
    if (!Cyclists.front()->Finished)
        TimeOfFirstRiderFinished += seconds;
}

// Once the first rider is in, the clock slows down: the others shall not lose hours.
float Race::GetCurrentRaceTime() const {
    const float multiplier = Map.StaticData->TimeFakingMultiplicator;
    return (TimeOfFirstRiderFinished - StartTime) * multiplier +
           (EndTime - TimeOfFirstRiderFinished) * multiplier * 0.2f;
}

bool Race::EnoughCyclistsFinished() const {
    if (Setup.IsTutorial())
        return false;
    const int riders = int(Cyclists.size());
    const int place =
        std::clamp(int(Setup.Tables.EndGameplayWhenLessRidersThan * float(riders)), 0, riders - 1);
    return Cyclists[std::size_t(place)]->Finished || Peloton->AllCyclistsFinished();
}

void Race::ToggleAutoplay() {
    if (Setup.IsPlayingShortGameplayMode())
        return;
    autoplayOn = !autoplayOn;
    events->AutoplayChanged(autoplayOn);
}

bool Race::IsInSightOfFollowed(const Cyclist& cyclist) const {
    return std::abs(cyclist.Position().x - CameraFollowedCyclist->Position().x) < HALF_VIEW;
}

// The middle of the followed rider's teammates who ride in his sight.
float Race::ViewCentre() const {
    float first = CameraFollowedCyclist->Position().x, last = first;
    for (const Cyclist* cyclist : CameraFollowedCyclist->Team.Cyclists)
        if (IsInSightOfFollowed(*cyclist)) {
            first = std::max(first, cyclist->Position().x);
            last = std::min(last, cyclist->Position().x);
        }
    return (first + last) / 2;
}

std::vector<Cyclist*> Race::FindVisibleCyclists(const Cyclist* teammate, bool includeHim) const {
    std::vector<Cyclist*> visible;
    const float centre = ViewCentre();
    for (Cyclist* cyclist : CameraFollowedCyclist->Group()->Cyclists)
        if (std::abs(cyclist->Position().x - centre) < HALF_VIEW &&
            (!teammate || &cyclist->Team == &teammate->Team) && (includeHim || cyclist != teammate))
            visible.push_back(cyclist);
    return visible;
}

std::vector<Cyclist*> Race::FindPlayerVisibleCyclists() const {
    std::vector<Cyclist*> visible;
    for (Cyclist* cyclist : PlayerCyclists)
        if (IsInSightOfFollowed(*cyclist))
            visible.push_back(cyclist);
    return visible;
}

Cyclist& Race::GetCyclistById(int id, bool tryInactives) {
    if (id >= 0 && id < int(cyclistsOrderedById.size())) {
        Cyclist& cyclist = cyclistsOrderedById[std::size_t(id)];
        if (!cyclist.IsFake || tryInactives)
            return cyclist;
    }
    Log::Error(fmt::format(
        "GameplayControllerHandlerGeneric::GetCyclistById - no cyclist with such id: {}", id));
    return *Cyclists.front();
}

} // namespace Kwy
