#include "race/ai/TeamTrain.h"

#include "race/ai/OffensiveStates.h"

#include <algorithm>

namespace Kwy {

using enum CyclistActionType;

constexpr float UPDATE_TIME = 1; // seconds from one look at who still helps to the next

TeamTrain::TeamTrain(Cyclist& cyclist, Cyclist* teamLeader, const Kind& kind)
    : ActionState(cyclist, teamLeader ? kind.helps : kind.leads), kind(kind),
      teamLeader(teamLeader), updateTimer(UPDATE_TIME) {
    if (teamLeader)
        teamLeaderState = std::static_pointer_cast<const TeamTrain>(teamLeader->State());
}

TeamTrain& TeamTrain::Of(const Cyclist& member) const {
    return static_cast<TeamTrain&>(*member.State());
}

const std::vector<Cyclist*>& TeamTrain::HelpingCyclists() const {
    return teamLeaderState ? teamLeaderState->helpingCyclists : helpingCyclists;
}

void TeamTrain::FindPossibleHelpingCyclists() {
    for (Cyclist* other : cyclist->Team.Cyclists)
        if (other != cyclist && other->Group() == cyclist->Group() &&
            !other->StateHandler.IsOffensive() && other->EnoughEnergyForAction(kind.helps))
            helpingCyclists.push_back(other);
}

void TeamTrain::OnEnterState() {
    if (!IsLeader())
        return;
    for (Cyclist* helper : std::vector(helpingCyclists)) {
        ShowActionNotification(*helper, kind.helps, kind.tellsOfHelpers);
        helper->SetState(MakeHelper(*helper));
    }
    UpdateHelpingCyclists();
    const int lane = ChooseTargetRoadLane(kind.laneShift);
    cyclist->SetTargetLane(lane);
    for (Cyclist* helper : helpingCyclists)
        helper->SetTargetLane(lane);
}

// New helpers line up by their places on the road.
void TeamTrain::UpdateHelpingCyclists() {
    helpingCyclists.clear();
    for (Cyclist* other : cyclist->Team.Cyclists)
        if (other != cyclist && other->Group() == cyclist->Group() && other->Action() == kind.helps)
            helpingCyclists.push_back(other);
    std::ranges::stable_sort(helpingCyclists, [this](const Cyclist* a, const Cyclist* b) {
        const int before = Of(*a).positionInTrain, after = Of(*b).positionInTrain;
        return before != after ? before < after : a->Position().x > b->Position().x;
    });
    positionInTrain = 0;
    for (Cyclist* helper : helpingCyclists)
        Of(*helper).positionInTrain = positionInTrain++;
}

void TeamTrain::UpdateState(float seconds) {
    if (IsLeader()) {
        updateTimer -= seconds;
        if (updateTimer <= 0) {
            updateTimer = UPDATE_TIME;
            UpdateHelpingCyclists();
        }
    }
    if (!HelpingCyclists().empty()) {
        const Cyclist& front = *HelpingCyclists().front();
        if (&front == cyclist) {
            RideInFront(seconds);
        } else {
            SetForceFactor(0);
            KeepPlace(front.Position().x - TileWidth() * float(positionInTrain) * SPACING,
                      front.ForwardVelocity(), seconds, kind.eagerness);
            cyclist->SetTargetLane(FollowersLane(front));
        }
    }
    ActionState::UpdateState(seconds);
}

bool TeamTrain::HasLostLeader() const {
    return X() - TrainLength() - teamLeader->Position().x > SPACING * TileWidth();
}

std::shared_ptr<CyclistState> TeamTrain::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool TeamTrain::IsPossible() {
    if (!EnoughEnergy())
        return false;
    return IsLeader() ? !helpingCyclists.empty() && HasReason() : teamLeader != nullptr;
}

bool TeamTrain::IsFailed() {
    return !IsPossible() || (teamLeader && (teamLeader->Action() != kind.leads ||
                                            teamLeader->Group() != cyclist->Group()));
}

void TeamTrain::OnExitState() {
    if (IsLeader()) {
        UpdateHelpingCyclists();
        for (Cyclist* helper : helpingCyclists) {
            TeamTrain& state = Of(*helper);
            if (state.teamLeader == cyclist) {
                state.teamLeader = nullptr;
                state.teamLeaderState = nullptr;
            }
            helper->SetTargetLane(-1);
        }
    }
    cyclist->SetTargetLane(-1);
}

CyclistStateSprintingCreateTrain::CyclistStateSprintingCreateTrain(Cyclist& cyclist,
                                                                   Cyclist* teamLeader)
    : TeamTrain(cyclist, teamLeader,
                {.leads = SPRINTING_CREATE_TRAIN, .helps = SPRINTING_CREATE_TRAIN_HELPER}) {
    if (IsLeader())
        FindPossibleHelpingCyclists();
}

std::shared_ptr<CyclistState> CyclistStateSprintingCreateTrain::MakeHelper(Cyclist& helper) {
    return std::make_shared<CyclistStateSprintingCreateTrain>(helper, cyclist);
}

void CyclistStateSprintingCreateTrain::RideInFront(float seconds) {
    const Group& group = *cyclist->Group();
    updatePositionInGroupIndexTimer -= seconds;
    if (updatePositionInGroupIndexTimer <= 0) {
        updatePositionInGroupIndexTimer += 0.5f;
        positionInGroup = CountHelpersAhead();
    }
    if (IsInPeloton() || group.Cyclists.front() != cyclist) {
        SetForceFactor(0);
        const float places = float(HelpingCyclists().size()) - 1 - 0.25f * float(positionInGroup);
        KeepPlace(group.GroupBegining() + TileWidth() * places * SPACING, group.Velocity, seconds,
                  {.gain = 5, .slowest = 0.8f, .fastest = 1.2f});
    } else if (HasLostLeader()) {
        SetForceFactor(0.3f);
    } else {
        const bool isSafe = X() > Peloton().GroupBegining() + 12 * TileWidth();
        SetForceFactor(isSafe ? 0.25f : 0.5f);
    }
    cyclist->SetTargetLane(FollowersLane(*cyclist));
}

int CyclistStateSprintingCreateTrain::CountHelpersAhead() const {
    if (!IsInPeloton())
        return 0;
    const auto& riders = cyclist->Group()->Cyclists;
    return int(std::ranges::count_if(riders, [this](const Cyclist* other) {
        return other->Action() == action && other->Position().x > X();
    }));
}

int CyclistStateSprintingCreateTrain::FollowersLane(const Cyclist& front) const {
    return IsInPeloton() ? -1 : front.RoadLane();
}

static Eagerness AttackEagerness(const Cyclist& cyclist) {
    const float formed =
        cyclist.IsPlayerCyclist ? cyclist.Race.Setup.Effects.TrainFormationSpeed : 1;
    return {.gain = 5 + formed, .slowest = 0.3f / formed, .fastest = 1.2f * formed};
}

CyclistStateSprintingAttackWithTrain::CyclistStateSprintingAttackWithTrain(Cyclist& cyclist,
                                                                           Cyclist* teamLeader)
    : TeamTrain(cyclist, teamLeader,
                {.leads = SPRINTING_ATTACK_WITH_TRAIN,
                 .helps = SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                 .tellsOfHelpers = true,
                 .laneShift = 6,
                 .eagerness = AttackEagerness(cyclist)}) {
    if (IsLeader())
        FindPossibleHelpingCyclists();
}

std::shared_ptr<CyclistState> CyclistStateSprintingAttackWithTrain::MakeHelper(Cyclist& helper) {
    return std::make_shared<CyclistStateSprintingAttackWithTrain>(helper, cyclist);
}

void CyclistStateSprintingAttackWithTrain::RideInFront(float seconds) {
    SetForceFactor(HasLostLeader() ? 0.3f : 0.55f);
}

constexpr float CHASING_FORCE = 0.78f;

CyclistStateOffensiveFollowEscapeWithTeam::CyclistStateOffensiveFollowEscapeWithTeam(
    Cyclist& cyclist, Cyclist* teamLeader, Cyclist* targetCyclist)
    : TeamTrain(cyclist, teamLeader,
                {.leads = OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
                 .helps = OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER}),
      targetCyclist(targetCyclist), actionStartedInPeloton(IsInPeloton()) {
    wantedVelocityNotDependantOnSlopes = true;
    SetForceFactor(CHASING_FORCE);
}

CyclistStateOffensiveFollowEscapeWithTeam::CyclistStateOffensiveFollowEscapeWithTeam(
    Cyclist& cyclist)
    : CyclistStateOffensiveFollowEscapeWithTeam(cyclist, nullptr,
                                                FindFollowEscapeTargetCyclist(cyclist)) {
    if (targetCyclist)
        FindPossibleHelpingCyclists();
}

std::shared_ptr<CyclistState>
CyclistStateOffensiveFollowEscapeWithTeam::MakeHelper(Cyclist& helper) {
    return std::shared_ptr<CyclistState>(
        new CyclistStateOffensiveFollowEscapeWithTeam(helper, cyclist, targetCyclist));
}

void CyclistStateOffensiveFollowEscapeWithTeam::RideInFront(float seconds) {
    SetForceFactor(CHASING_FORCE);
    if (!IsInPeloton())
        return;
    for (const Cyclist* other : cyclist->Group()->Cyclists) {
        if (other->Action() != GROUP_MATCH_PACE)
            continue;
        if (X() > other->Position().x + TrainLength())
            SetForceFactor(0.01f);
        return;
    }
}

bool CyclistStateOffensiveFollowEscapeWithTeam::HasReason() {
    return targetCyclist &&
           (!actionStartedInPeloton || KeepsUpWithPeloton(HelpingCyclists().front()->Position().x));
}

bool CyclistStateOffensiveFollowEscapeWithTeam::IsCompleted() {
    return IsLeader() && targetCyclist && targetCyclist->Position().x <= X();
}

CyclistStateOffensiveEscapeFromPeloton::CyclistStateOffensiveEscapeFromPeloton(Cyclist& cyclist,
                                                                               bool forScenario,
                                                                               Cyclist* teamLeader)
    : TeamTrain(cyclist, teamLeader,
                {.leads = OFFENSIVE_ESCAPE_FROM_PELOTON,
                 .helps = OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER,
                 .tellsOfHelpers = true}),
      forScenario(forScenario), hasGotAway(forScenario) {
    if (IsLeader())
        FindPossibleHelpingCyclists();
}

std::shared_ptr<CyclistState> CyclistStateOffensiveEscapeFromPeloton::MakeHelper(Cyclist& helper) {
    return std::make_shared<CyclistStateOffensiveEscapeFromPeloton>(helper, forScenario, cyclist);
}

// All out until the peloton is left behind. After that the computer's teams still ride faster than
// it, while the player's team only keeps its lead, unless his upgrades add speed. He may order it
// from anywhere in the peloton, so his team also gets away a little slower: otherwise it would win
// too many races.
void CyclistStateOffensiveEscapeFromPeloton::RideInFront(float seconds) {
    SetForceFactor(forScenario ? 1 : 0.8f);
    if (IsClearOfPeloton()) {
        const bool isMountain =
            cyclist->Race.Map.StaticData->SubType == EtapeSubType::NORMAL_MOUNTAIN;
        float faster = !forScenario ? 1 : isMountain ? 1.35f : 1.15f;
        if (cyclist->IsPlayerCyclist)
            faster += cyclist->Race.Setup.Effects.EscapeSpeedFromPeloton;
        SetForceFactor(0);
        wantedVelocity = Peloton().Velocity * faster;
    }
    if (HasLostLeader()) {
        SetForceFactor(0);
        wantedVelocity = Peloton().Velocity;
    }
}

bool CyclistStateOffensiveEscapeFromPeloton::IsClearOfPeloton() const {
    const RaceSetup& setup = cyclist->Race.Setup;
    const Group& group = *cyclist->Group();
    if ((group.Type != GroupType::FOLLOWERS && group.Type != GroupType::ECHAPE) ||
        setup.OutgameTutorial == 5) // the one that leads into a race, which must not take long
        return false;
    const float tiles =
        9 * (forScenario && cyclist->IsPlayerCyclist ? setup.Effects.EscapeDistanceFromPeloton : 1);
    return group.GroupEnding() > Peloton().GroupBegining() + tiles * TileWidth();
}

// It fails when he falls back into the peloton. The player may order it from anywhere in there, as
// his card is up all the time: then he has to get away first.
bool CyclistStateOffensiveEscapeFromPeloton::IsFailed() {
    const bool isAhead = X() > Peloton().GroupCenter();
    hasGotAway = hasGotAway || (isAhead && !IsInPeloton());
    return TeamTrain::IsFailed() || (IsLeader() && !isAhead && (hasGotAway || !IsInPeloton()));
}

} // namespace Kwy
