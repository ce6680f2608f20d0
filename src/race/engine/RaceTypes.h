#pragma once

// The enumerations that all code around a race needs.
namespace Kwy {

enum class GroupType {
    UNKNOWN,
    LAGGERS,
    PELOTON,
    FOLLOWERS,
    ECHAPE // the breakaway
};

// Where a rider rides in his group.
enum class GroupPositioning { UNKNOWN, BEHIND, BACK, MIDDLE, FRONT, AHEAD };

// What the strongest computer teams are up to.
enum class ScenarioType {
    NONE,
    DEFAULT_AI,
    FLAT_ESCAPE,
    FLAT_PELOTON_SPEED_UP,
    MOUNTAIN_ESCAPE,
    MOUNTAIN_BIG_ESCAPE
};

// How an action came to its end.
enum class CallbackType { ACTION_FINISHED, ACTION_FAILED };

// What the player's autoplay goes for.
enum class FoughtObjective { FINISH, SPRINT_POINTS, MOUNTAIN_POINTS };

enum class RaceMode { CAREER, HEAD_TO_HEAD, DAILY_CHALLENGE, MULTIPLAYER };

} // namespace Kwy
