#include "race/view/CyclistAnimationHandler.h"

#include "base/Random.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/World.h"
#include "race/engine/Race.h"
#include "race/view/PointsLabel.h"
#include "runtime/Globals.h"
#include "team/RiderLook.h"
#include "team/TeamData.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

// The nearest and the farthest of the nine lanes, as the picture of the road has them.
struct DrawnLane {
    float ground, scale;
};
constexpr DrawnLane NEAR{4.90f, 0.84f}, FAR{6.60f, 0.74f};
constexpr float ACROSS = 8 * Globals::ROAD_BREADTH_IN_SCENE_VALUES / Globals::ROAD_LANES_NUMBER;

constexpr int FINISH_POSE_TILES = 9;
constexpr float TIRED = 100; // energy

bool IsAscending(MapRoadType type) {
    return type == MapRoadType::LIGHT_ASC || type == MapRoadType::HARD_ASC;
}
bool IsDescending(MapRoadType type) {
    return type == MapRoadType::LIGHT_DESC || type == MapRoadType::HARD_DESC;
}

JerseyPtr JerseyOf(const Team& team) {
    const JerseyPtr jersey = team.Start.Data->Jersey();
    return jersey ? jersey : FindJersey(Globals::PLAYER_DEFAULT_JERSEY_ID);
}

// A rival team that wears the player's jersey gets another one for this race, always the same.
JerseyPtr ShownJersey(const Cyclist& cyclist) {
    const JerseyPtr own = JerseyOf(cyclist.Team);
    const JerseyPtr player = JerseyOf(cyclist.Race.PlayerTeam());
    if (cyclist.IsPlayerCyclist || !own || !player || own->JerseyDataId != player->JerseyDataId)
        return own;
    const std::vector<JerseyPtr>& all = GameDataManager::Instance().JerseysStaticDataList;
    Random random(cyclist.Race.Setup.Seed + std::uint64_t(cyclist.Team.Index));
    for (std::size_t tries = 0; tries < all.size(); ++tries)
        if (const JerseyPtr& other = random.Choice(all); other->JerseyDataId != own->JerseyDataId)
            return other;
    return own;
}

} // namespace

// In a duel two teams count. The others only fill the road.
static bool IsNotImportantHeadToHeadRival(const Cyclist& cyclist) {
    return cyclist.Race.Setup.Mode == RaceMode::HEAD_TO_HEAD && !cyclist.IsPlayerCyclist &&
           !cyclist.Team.Start.IsHeadToHeadRival;
}

RiderColors ColorsOf(const Cyclist& cyclist) {
    if (IsNotImportantHeadToHeadRival(cyclist)) {
        constexpr unsigned PALE = 0xE3E8F3, SHADE = 0xBCC5DA;
        const Color pale = Color::Hex(PALE), shade = Color::Hex(SHADE);
        return {pale, pale, pale, shade, shade, JerseyPattern::NONE};
    }
    const JerseyPtr jersey = ShownJersey(cyclist);
    RiderColors colors = DressedIn(jersey);
    colors.skin = cyclist.StaticData().Skin;
    colors.bike =
        jersey && jersey->JerseyColors.size() >= 3 ? jersey->JerseyColors[2] : Color::Hex(0xF8F9FD);
    if (cyclist.Race.Setup.IsTutorial())
        return colors;

    const auto wear = [&colors](unsigned color, unsigned second, JerseyPattern pattern) {
        colors.jersey = colors.helmet = Color::Hex(color);
        colors.second = Color::Hex(second);
        colors.pattern = pattern;
    };
    constexpr unsigned WHITE = 0xF8F9FD;
    const StartingRider& start = cyclist.Start;
    const CompetitionType rules = cyclist.Race.Setup.CompetitionType;
    const bool ostrana = rules == CompetitionType::OSTRANA_RULES_COMPETITION;
    const bool brenzia = rules == CompetitionType::BRENZIA_RULES_COMPETITION;
    if (start.IsTimeRankingJerseyWearer)
        wear(ostrana ? 0xD42A2A : brenzia ? 0xF075A0 : 0xFFD93C, WHITE, JerseyPattern::NONE);
    else if (start.IsMountainRankingJerseyWearer && start.MountainPoints > 0)
        wear(brenzia ? 0x1F3A8C : WHITE,
             ostrana   ? 0x2458B4
             : brenzia ? WHITE
                       : 0xE0302A,
             brenzia ? JerseyPattern::RIDGE : JerseyPattern::DOTS);
    else if (start.IsAdditionalRankingJerseyWearer)
        wear(0xDEDEDE, WHITE, JerseyPattern::NONE);
    else if (start.IsSprintRankingJerseyWearer && start.SprintPoints > 0)
        wear(brenzia ? 0xC70054 : 0x3DD14C, WHITE, JerseyPattern::NONE);
    return colors;
}

CyclistAnimationHandler::CyclistAnimationHandler(const Cyclist& cyclist, Object& field,
                                                 Random& random)
    : cyclist(cyclist) {
    Object& object = field.AddChild(cyclist.StaticData().Name);
    rider = &object.Add<Rider>();
    rider->layer = WorldLayer::RIDERS;
    rider->colors = ColorsOf(cyclist);
    rider->marked = cyclist.IsPlayerCyclist;
    rider->plain = cyclist.Race.Setup.FewerRiders && !cyclist.IsPlayerCyclist &&
                   !cyclist.Team.Start.IsHeadToHeadRival;
    rider->SetFrame(random.Between(0.0f, 12.0f));
    Place();
    xBefore = cyclist.Position().x;
}

// In a dense finish many riders hold the very same place. Each has one of his own within his lane
// and half a tile, so that none is drawn inside another.
static Vector2 OwnPlace(const Cyclist& cyclist) {
    const float share = std::fmod(float(cyclist.AssignedId) * 0.618034f, 1.0f);
    const float tile = cyclist.Race.Map.RoadElementWidthInSceneValues;
    return {(std::fmod(share * 7, 1.0f) - 0.5f) * tile / 2, share};
}

// A rider further away is drawn higher, smaller and behind the others.
void CyclistAnimationHandler::Place() {
    if (!rider)
        return;
    const Vector2 own = OwnPlace(cyclist);
    const Vector2 at = cyclist.Position() + Vector2{own.x, 0};
    const float far = (at.y / ACROSS * (Globals::ROAD_LANES_NUMBER - 1) + own.y) /
                      float(Globals::ROAD_LANES_NUMBER);
    Object& object = *rider->object;
    object.SetPosition(
        {at.x, Mix(NEAR.ground, FAR.ground, far) + cyclist.Race.Map.GetRoadHeight(at.x)});
    object.SetScale(Mix(NEAR.scale, FAR.scale, far));
    object.SetAngle(cyclist.RoadTilt());
    rider->order = -int(far * 1000) * 1000 + cyclist.AssignedId;
}

void CyclistAnimationHandler::KeepPlace() {
    Place();
    xBefore = cyclist.Position().x;
    if (rider)
        rider->KeepPlace();
}

float CyclistAnimationHandler::ShownX(float stepShare) const {
    return Mix(xBefore, cyclist.Position().x, stepShare);
}

void CyclistAnimationHandler::Show(float stepShare) {
    if (rider)
        rider->wheelTurn = ShownX(stepShare);
}

void CyclistAnimationHandler::ShowPoints(EtapeGateType gate, int points) {
    if (!rider)
        return;
    PointsLabel* label = rider->object->Get<PointsLabel>();
    if (!label)
        label = &rider->object->Add<PointsLabel>();
    label->Show(gate, points, cyclist.Race.Setup.CompetitionType);
}

void CyclistAnimationHandler::UpdateAnimation(float fastForwarding) {
    if (!rider)
        return;
    if (const int tile = cyclist.GetCurrentTile(); tile != previousTile) {
        rider->GoTo(ChooseClip(tile));
        previousTile = tile;
    }
    rider->SetFrameRate(std::floor(cyclist.ForwardVelocity() * 0.2f * fastForwarding));
}

// Arms go up once nobody can come past any more.
bool CyclistAnimationHandler::IsFinishPose(int tile) const {
    const auto& riders = cyclist.Race.Cyclists;
    const int length = cyclist.Race.Map.LengthInTiles;
    if (riders.front() != &cyclist || tile <= length - FINISH_POSE_TILES)
        return false;
    return tile >= length || riders.size() < 2 ||
           riders[1]->GetCurrentTile() < tile - (length - tile) / 3;
}

std::string CyclistAnimationHandler::ChooseClip(int tile) {
    using enum CyclistActionType;
    const Race& race = cyclist.Race;
    const Map& map = race.Map;
    // A single odd tile, or a slope that soon changes again, does not change how a rider sits.
    const MapRoadType here = map.GetRoadType(tile);
    const MapRoadType next[] = {map.GetRoadType(tile + 1), map.GetRoadType(tile + 2),
                                map.GetRoadType(tile + 3)};
    MapRoadType type = here;
    const auto noneAhead = [&](auto is) {
        return !is(here) && std::none_of(std::begin(next), std::end(next), is);
    };
    if (std::any_of(std::begin(next), std::end(next), [&](MapRoadType t) { return t != here; })) {
        const std::string& clip = rider->Clip();
        if (here != map.GetRoadType(tile - 1) && here != next[0])
            type = cyclist.GetCurrentAverageRoadType();
        else if (!(clip == "acceleration_biker_02" && noneAhead(IsAscending)) &&
                 !(clip == "downhill_biker" && noneAhead(IsDescending)))
            type = MapRoadType(currentTileType);
    }
    currentTileType = int(type);

    if (cyclist.IsPlayerCyclist &&
        (race.Boosters.IsOngoing(BoosterType::BOOSTER_TYPE_2_TEAM_MORALE) ||
         race.Boosters.IsOngoing(BoosterType::BOOSTER_TYPE_3_TEAM_TRIAL)))
        return "acceleration_biker_01";
    if (IsFinishPose(tile))
        return "finish_pose_biker";
    if (cyclist.VirtualEnergy() < TIRED)
        return "uphill_biker";
    if (type == MapRoadType::HARD_DESC && cyclist.ForwardVelocity() < race.Peloton->Velocity)
        return "downhill_biker";
    const bool climbs = IsAscending(type);
    switch (cyclist.Action()) {
    case GROUP_SHARE_EFFORT:
    case GROUP_SLIPSTREAM:
    case GROUP_MAKE_A_PACELINE:
        return climbs ? "acceleration_biker_02" : "faster_biker";
    case SPRINTING_SPRINT_FOR_SOMEONE:
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
    case OFFENSIVE_GIVE_ALL_YOU_HAVE:
    case OFFENSIVE_TRY_ESCAPE:
        return climbs ? "acceleration_biker_02" : "acceleration_biker_01";
    case GROUP_MATCH_PACE:
    case GROUP_REACH_FRONT:
    case GROUP_TRY_TO_GO_TO_LEADER:
    case RECOVER_AWAIT_NEXT_GROUP:
    case RECOVER_TRY_TO_FINISH_THE_STAGE:
    case RECOVER_BRING_SUPPLIES:
        return "common_biker";
    default:
        return climbs ? "acceleration_biker_02" : "fastest_biker";
    }
}

} // namespace Kwy
