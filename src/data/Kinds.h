#pragma once // open to all folders

// The kinds that cells of the design tables name by number. A number from outside may be beyond the
// last member, so look before it picks anything from a list.
namespace Kwy {

enum class CyclistType {
    UNKNOWN,
    SPRINTER,
    BAROUDEUR,
    ROULEUR,
    CLIMBER,
    PUNCHER,
    TIME_TRIALIST,
    DOMESTIQUE,
    THE_LEAD_OUT_MAN
};
constexpr int CYCLIST_TYPES = 9;

// How rare a rider, a bike or a part is.
enum class LeagueCategory { ANY, BRONZE, SILVER, GOLD, PLATINUM, DIAMOND, MASTER };
constexpr int LEAGUE_CATEGORIES = 7;

enum class SkillSetType { PACELINE, SLIPSTREAM, TRAIN_ESCAPE, SPRINT, CATCH, AWAIT_SUPPLIES };
constexpr int SKILL_SETS = 6;

// The rule sets of the three lands.
enum class CompetitionType {
    VELMARRE_RULES_COMPETITION,
    OSTRANA_RULES_COMPETITION,
    BRENZIA_RULES_COMPETITION
};

enum class WeatherType { SUN, FOG, RAIN, SNOW };

enum class EtapeType { ETAPE_TUTORIAL, ETAPE_NORMAL, ETAPE_TIME_TRIAL, ETAPE_TEAM_TIME_TRIAL };
constexpr bool IsTimeTrial(EtapeType type) {
    return type == EtapeType::ETAPE_TIME_TRIAL || type == EtapeType::ETAPE_TEAM_TIME_TRIAL;
}

enum class EtapeSubType {
    NORMAL_FLAT = 1,
    NORMAL_BUMPY,
    NORMAL_MOUNTAIN,
    TIME_TRIAL,
    TEAM_TIME_TRIAL,
    CLOBBERSTONE
};

enum class EtapeFinishType {
    ETAPE_FINISH_FLAT,
    ETAPE_FINISH_MEDIUM_MOUNTAIN,
    ETAPE_FINISH_HIGH_MOUNTAIN
};

enum class EtapeObjectiveTier { FAILURE, STARS_1, STARS_2, STARS_3 };
constexpr int OBJECTIVE_TIERS = 4;

enum class EtapeGateType {
    NONE = 0,
    GATE_TYPE_INTERMEDIATE_SPRINT = 20,
    GATE_TYPE_RESTOCK = 21,
    GATE_TYPE_MOUNTAIN_HC = 33,
    GATE_TYPE_MOUNTAIN_1 = 34,
    GATE_TYPE_MOUNTAIN_2 = 35,
    GATE_TYPE_MOUNTAIN_3 = 36,
    GATE_TYPE_MOUNTAIN_4 = 37,
    GATE_TYPE_FINISH_LINE = 38,
    GATE_TYPE_START_LINE = 39
};

enum class BikePartType { PEDAL, WHEEL, HANDLEBAR, FRAME, SHIFTER };
constexpr int BIKE_PARTS = 5;

// What a rider wears: his team's jersey, or that of a ranking which he leads.
enum class JerseyType {
    TEAM_JERSEY,
    MOUNTAIN_RANKING_JERSEY,
    TIME_RANKING_JERSEY,
    SPRINT_RANKING_JERSEY,
    ADDITIONAL_RANKING_JERSEY,
    UNKNOWN_JERSEY
};

enum class MarketType { NONE, RIDER, BIKE };

enum class BoosterType { // its number names its row, its picture and its item: "Booster_1"
    NONE,
    BOOSTER_TYPE_1_CANNONBALL,
    BOOSTER_TYPE_2_TEAM_MORALE,
    BOOSTER_TYPE_3_TEAM_TRIAL,
    BOOSTER_TYPE_4_DANCER,
    BOOSTER_TYPE_5_SHARK,
    BOOSTER_TYPE_6_TESSARO_SPIN,
    BOOSTER_TYPE_7_FLAT_TIRE,
    BOOSTER_TYPE_8_POLICEMAN,
    BOOSTER_TYPE_9_ALLIES,
    COUNT
};

// What a rider can do in a race.
enum class CyclistActionType {
    GROUP_MATCH_PACE,
    GROUP_REACH_FRONT,
    GROUP_SHARE_EFFORT,
    GROUP_SLIPSTREAM,
    GROUP_MAKE_A_PACELINE,
    GROUP_TRY_TO_GO_TO_LEADER,
    SPRINTING_CREATE_TRAIN,
    SPRINTING_CREATE_TRAIN_HELPER,
    SPRINTING_ATTACK_WITH_TRAIN,
    SPRINTING_ATTACK_WITH_TRAIN_HELPER,
    SPRINTING_SPRINT_FOR_SOMEONE,
    SPRINTING_SPRINT_BEHIND_SOMEONE,
    OFFENSIVE_GIVE_ALL_YOU_HAVE,
    OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
    OFFENSIVE_TRY_ESCAPE,
    OFFENSIVE_FOLLOW_ESCAPE,
    OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
    OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER,
    OFFENSIVE_ESCAPE_FROM_PELOTON,
    OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER,
    RECOVER_AWAIT_NEXT_GROUP,
    RECOVER_TRY_TO_FINISH_THE_STAGE,
    RECOVER_BRING_SUPPLIES
};

// The kinds of events, each with the short code that names it in the profile.
enum class GameEventsTypes {
    PACK_EVENT,
    BIKE_PARTS_EVENT,
    DAILY_CHALLENGE,
    WEEKLY_EVENT,
    CYCLIST_EVENT,
    COMPETITION_EVENT
};
constexpr const char* GetEventShortcut(GameEventsTypes type) {
    constexpr const char* CODES[] = {"P", "B", "D", "W", "C", "Com"};
    return type >= GameEventsTypes::PACK_EVENT && type <= GameEventsTypes::COMPETITION_EVENT
               ? CODES[int(type)]
               : "";
}

// The kinds of weekly events.
enum class TournamentType { STANDARD, BRONZE_ONLY, SILVER_ONLY, GOLD_ONLY, ONE_DAY_EVENT };

enum class TutorialType {
    NONE = 0,
    ONE_ON_ONE = 1,
    CLAN_EVENT_WIN = 3,
    CLAN_EVENT_FAIL = 4,
    CAREER_RECOMMENDATIONS = 5
};

} // namespace Kwy
