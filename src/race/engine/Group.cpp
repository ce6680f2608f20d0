#include "race/engine/Group.h"

#include "base/Find.h"
#include "base/Log.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

namespace {

// In the scenario FLAT_PELOTON_SPEED_UP the peloton speeds up here at once, and still more
// towards the finish.
constexpr float SPEED_UP_BEGINS = 0.3f; // a share of the stage

float PaceOnRoad(MapRoadType type) {
    switch (type) {
    case MapRoadType::LIGHT_ASC:
    case MapRoadType::LIGHT_ASC_BEGIN:
    case MapRoadType::LIGHT_ASC_END:
        return 51;
    case MapRoadType::LIGHT_DESC:
    case MapRoadType::LIGHT_DESC_BEGIN:
    case MapRoadType::LIGHT_DESC_END:
        return 60 * 1.05f;
    case MapRoadType::HARD_ASC:
    case MapRoadType::HARD_ASC_BEGIN:
    case MapRoadType::HARD_ASC_END:
        return 42;
    case MapRoadType::HARD_DESC:
    case MapRoadType::HARD_DESC_BEGIN:
    case MapRoadType::HARD_DESC_END:
        return 69;
    default:
        return 60;
    }
}

bool IsBuildingTrain(const Cyclist& cyclist) {
    return cyclist.Action() == CyclistActionType::SPRINTING_CREATE_TRAIN ||
           cyclist.Action() == CyclistActionType::SPRINTING_CREATE_TRAIN_HELPER;
}

bool IsChasing(const Cyclist& cyclist) {
    return cyclist.Action() == CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM ||
           cyclist.Action() == CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER;
}

template <typename Condition>
Cyclist* FirstWith(const std::vector<Cyclist*>& cyclists, Condition condition) {
    return FindWhere(cyclists, [&](const Cyclist* cyclist) { return condition(*cyclist); });
}

} // namespace

void SortFrontToBack(std::vector<Cyclist*>& cyclists) {
    for (std::size_t i = 1; i < cyclists.size(); ++i) {
        Cyclist* cyclist = cyclists[i];
        std::size_t place = i;
        for (; place > 0 && cyclists[place - 1]->Position().x < cyclist->Position().x; --place)
            cyclists[place] = cyclists[place - 1];
        cyclists[place] = cyclist;
    }
}

Group::Group(int mapLengthInTiles, GroupType type)
    : Type(type), IntermediateTimes(
                      std::size_t(mapLengthInTiles / Globals::INTERMEDIATE_TIMES_CHECK_FREQUENCY)) {
}

bool Group::AllCyclistsFinished() const {
    return std::ranges::all_of(Cyclists, [](const Cyclist* cyclist) { return cyclist->Finished; });
}

// Attackers who still belong to the peloton are not its front, nor is a train that forms at the
// head of a breakaway.
void Group::FindFront() {
    if (Cyclists.empty()) {
        front = nullptr;
    } else if (Type == GroupType::PELOTON) {
        front = FirstWith(Cyclists, [](const Cyclist& cyclist) {
            return cyclist.StateHandler.ShouldBeCountedAsPelotonBegining();
        });
        if (!front)
            front = Cyclists.back();
    } else {
        front =
            FirstWith(Cyclists, [](const Cyclist& cyclist) { return !IsBuildingTrain(cyclist); });
        if (!front)
            front = Cyclists.front();
    }
}

float Group::GroupBegining() const {
    return front ? front->Position().x : 0;
}

float Group::GroupEnding() const {
    return Cyclists.empty() ? 0 : Cyclists.back()->Position().x;
}

float Group::GroupCenter() const {
    if (Cyclists.size() == 1)
        return Cyclists.front()->Position().x;
    return GroupEnding() + (GroupBegining() - GroupEnding()) * 0.5f;
}

GroupPositioning Group::PositioningForCyclist(const Cyclist& cyclist) const {
    const float ending = GroupEnding();
    const float tenth = (GroupBegining() - ending) / 10;
    const float x = cyclist.ShownX();
    if (x < ending)
        return GroupPositioning::BEHIND;
    if (x < ending + tenth)
        return GroupPositioning::BACK;
    if (x < ending + 5 * tenth)
        return GroupPositioning::MIDDLE;
    return x < ending + 7 * tenth ? GroupPositioning::FRONT : GroupPositioning::AHEAD;
}

void Group::UpdateVelocity(const Race& race) {
    FindFront();
    const Cyclist* first =
        FirstWith(Cyclists, [](const Cyclist& cyclist) { return !IsBuildingTrain(cyclist); });
    Velocity = (first ? first : Cyclists.front())->ForwardVelocity();
    if (Type != GroupType::PELOTON) {
        DisplayVelocity = Velocity;
        return;
    }

    // The peloton aims at the pace of its road, unless a team that chases goes faster.
    const float begining = GroupBegining();
    const Cyclist* pacemaker = FirstWith(Cyclists, [](const Cyclist& cyclist) {
        return cyclist.Action() == CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM;
    });
    if (!pacemaker)
        pacemaker = FirstWith(Cyclists, [begining](const Cyclist& cyclist) {
            return !IsBuildingTrain(cyclist) && cyclist.Position().x <= begining;
        });
    if (pacemaker)
        Velocity = pacemaker->ForwardVelocity();
    DisplayVelocity = Velocity;

    float target = PaceOnRoad(pacemaker ? pacemaker->GetCurrentRoadType() : MapRoadType::FLAT);
    if (race.ScenarioType == ScenarioType::FLAT_PELOTON_SPEED_UP) {
        const float ridden = begining / race.Map.LengthInSceneValue;
        if (ridden >= SPEED_UP_BEGINS)
            target *= 1 + std::max(0.6f, (ridden - SPEED_UP_BEGINS) * 1.5f);
    }
    if (!pacemaker || !IsChasing(*pacemaker) || Velocity < target)
        Velocity = target;
    Velocity = std::min(Velocity, Globals::MAXIMUM_CYCLIST_VELOCITY);
}

void Group::UpdateIntermediateTimes(int tile, float time) {
    if (currentTile >= tile)
        return;
    const int entry = currentTile / Globals::INTERMEDIATE_TIMES_CHECK_FREQUENCY;
    if (currentTile > -Globals::INTERMEDIATE_TIMES_CHECK_FREQUENCY &&
        entry < int(IntermediateTimes.size()))
        IntermediateTimes[std::size_t(entry)] = time;
    currentTile = tile;
}

void Group::AssignIntermediateTimes(const std::vector<float>& times, int tile) {
    std::copy_n(times.begin(), std::min(times.size(), IntermediateTimes.size()),
                IntermediateTimes.begin());
    currentTile = tile;
}

float Group::GetIntermediateTime(int tile) const {
    const int last = int(IntermediateTimes.size()) - 1;
    for (int i = std::clamp(tile / Globals::INTERMEDIATE_TIMES_CHECK_FREQUENCY, 0, last); i >= 0;
         --i)
        if (IntermediateTimes[std::size_t(i)] > 0)
            return IntermediateTimes[std::size_t(i)];
    if (Cyclists.empty() || !Cyclists.back()->Finished)
        Log::Error("Group::GetIntermediateTime - wrong index!");
    return 0;
}

void Group::Reset() {
    Cyclists.clear();
    Type = GroupType::UNKNOWN;
    front = nullptr;
}

// Each rider is only compared with the one ahead of him. A gap between the two limits changes
// nothing. If a group splits in two places at once, its last part needs a group of its own, since
// others ride between it and the old group.
void GroupManager::UpdateGroups() {
    Group* group = race.Cyclists.front()->Group();
    groupsAhead.assign(1, group);
    for (std::size_t i = 1; i < race.Cyclists.size(); ++i) {
        Cyclist& cyclist = *race.Cyclists[i];
        const float gap = race.Cyclists[i - 1]->Position().x - cyclist.Position().x;
        if (cyclist.Group() != group && gap < Globals::GROUPS_MERGING_GAP)
            Move(cyclist, *group);
        else if (gap > Globals::GROUPS_SPLITTING_GAP && Contains(groupsAhead, cyclist.Group()))
            Move(cyclist, Split(cyclist));
        if (cyclist.Group() != group)
            groupsAhead.push_back(group = cyclist.Group());
    }

    for (const std::unique_ptr<Group>& each : Groups) {
        SortFrontToBack(each->Cyclists);
        each->IsGroupBeingSlowedDown =
            std::ranges::any_of(each->Cyclists, [](const Cyclist* cyclist) {
                return cyclist->State()->IsSlowingDown();
            });
        each->FindFront();
    }
    std::ranges::stable_sort(Groups, [](const auto& a, const auto& b) {
        return a->GroupBegining() > b->GroupBegining();
    });
    AssignGroupTypes();
}

void GroupManager::Move(Cyclist& cyclist, Group& target) {
    Group& source = *cyclist.Group();
    std::erase(source.Cyclists, &cyclist);
    if (source.Cyclists.empty()) {
        source.Reset();
        const auto found =
            std::ranges::find_if(Groups, [&](const auto& group) { return group.get() == &source; });
        unused.push_back(std::move(*found));
        Groups.erase(found);
    }
    cyclist.SetGroup(&target);
    target.Cyclists.push_back(&cyclist);
}

Group& GroupManager::Split(const Cyclist& cyclist) {
    if (unused.empty())
        unused.push_back(std::make_unique<Group>(race.Map.LengthInTiles, GroupType::UNKNOWN));
    Groups.push_back(std::move(unused.back()));
    unused.pop_back();
    Groups.back()->AssignIntermediateTimes(cyclist.Group()->IntermediateTimes,
                                           race.Map.GetRoadTile(cyclist.Position().x));
    return *Groups.back();
}

// The largest group is the peloton.
void GroupManager::AssignGroupTypes() {
    const auto peloton = std::ranges::max_element(Groups, [](const auto& a, const auto& b) {
        return a->CyclistsCount() < b->CyclistsCount();
    });
    for (auto group = Groups.begin(); group != Groups.end(); ++group) {
        GroupType type = GroupType::LAGGERS;
        if (group == peloton)
            type = GroupType::PELOTON;
        else if (group < peloton)
            type = group == Groups.begin() ? GroupType::ECHAPE : GroupType::FOLLOWERS;
        (*group)->Type = type;
        (*group)->FindFront(); // it depends on the type
    }
}

} // namespace Kwy
