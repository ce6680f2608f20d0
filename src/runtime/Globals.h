#pragma once

#include "base/PerRun.h"

#include <string>

namespace Kwy {

// What the whole game agrees on: versions, names that the backend knows, limits and the constants
// of the race.
namespace Globals {

// Versions and switches
inline constexpr const char* GAME_VERSION = "1.6.8";
inline constexpr int ASSET_VERSION = 168;
inline constexpr bool SHOW_DOWNLOAD_INFO_POPUP_ON_FIST_LAUNCH = false;
// These say how the game is made, and switch nothing: it has its videos, its purchases and its
// lessons in any case.
inline constexpr bool ADS_ENABLED = true;
inline constexpr bool IAPS_ENABLED = true;
inline constexpr bool TUTORIAL_ENABLED = true;
inline constexpr bool IS_APP_PAID = false;
inline constexpr bool ENVIRONMENTS_BUNDLES_IN_BUILD = true;
inline constexpr const char* PREDEFINED_PLAYER_TYPE = "";

// The backend and outside services. Addresses and keys come from the settings that the game is
// shipped with. Pages and mails without an address are not offered; without the address of a
// backend, the game runs its own.
std::string ORBITUNE_ADDRESS_PRODUCTION();
std::string ORBITUNE_APP_ID_PRODUCTION();
std::string FACEBOOK_APPLICATION_ID();
std::string ADS_ANDROID_APP_KEY();
std::string LARKVANE_CONTACT_MAIL();
std::string ANDROID_GOOGLE_RATE_APP_LINK();
std::string RATE_APP_LINK();
std::string FACEBOOK_LIKE_LINK();
inline constexpr const char* ORBITUNE_SERVER_MAINTENANCE_KEY = "kwy2019";
inline constexpr const char* RATE_APP_MAIL_TITLE = "My improvement feedbacks";
inline constexpr int MAX_ENTITIES_IN_ONE_REQUEST = 100;

// Scenes and their bundles
inline constexpr const char* START_SCENE_NAME = "StartScene";
inline constexpr const char* LOADING_SCENE_NAME = "Load";
inline constexpr const char* GAMEPLAY_SCENE_NAME = "Gameplay";
inline constexpr const char* GAMEPLAY_SCENE_BUNDLE_NAME = "gameplay-scene";
inline constexpr const char* OUTGAME_SCENE_NAME = "MainMenu";
inline constexpr const char* OUTGAME_SCENE_BUNDLE_NAME = "menu-scene";
inline constexpr const char* LOGIN_SCENE_NAME = "Login";
inline constexpr const char* LOGIN_SCENE_BUNDLE_NAME = "login-scene";

// Preferences
inline constexpr const char* NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY =
    "NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY";
inline constexpr const char* NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY =
    "NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY";
inline constexpr const char* NEW_SERVER_ACCOUNT_CREATED_FLAG = "NEW_SERVER_ACCOUNT_CREATED_FLAG";

// What the player's inventory holds, and how items are labelled
inline constexpr const char* HARD_KEY = "C_HARD";
inline constexpr const char* SOFT_KEY = "C_SOFT";
inline constexpr const char* SPIN_TOKEN = "SPIN_TOKEN";
inline constexpr const char* SPIN_TOKEN_BLUE = "SPIN_TOKEN_BLUE";
inline constexpr const char* BIKE_PARTS = "BIKE_PARTS";
inline constexpr const char* XP_KEY = "XP";
inline constexpr const char* CHANCE_OSTRANA_TIME_RANKING = "CHANCE_OS_T";
inline constexpr const char* CHANCE_OSTRANA_SPRINT_RANKING = "CHANCE_OS_S";
inline constexpr const char* CHANCE_OSTRANA_MOUNTAIN_RANKING = "CHANCE_OS_M";
inline constexpr const char* UPGRADE_SLOT_STATIC_DATA = "Slot_";
inline constexpr const char* BOOSTER_STATIC_DATA_PREFIX = "Booster_";
inline constexpr const char* SHOPPACK_STATIC_DATA_PREFIX = "I_ShopPack";
inline constexpr const char* CYCLIST_TRAINING_DATA_PREFIX = "C_TrainConfig";
inline constexpr const char* CYCLIST_MULTI_TRAINING_DATA_PREFIX = "C_TrainMultiConfig";
inline constexpr const char* CYCLIST_MULTI_TRAINING_PREFIXPART = "Multi";

// Relations of the backend
inline constexpr const char* CYCLIST_TRAINING_ORBITUNE_RELATION_TYPE_NAME = "CyclistsTraining";
inline constexpr const char* CYCLIST_BIKES_ORBITUNE_RELATION_TYPE_NAME = "Bikes";
inline constexpr const char* CYCLIST_STATISTICS_ORBITUNE_RELATION_TYPE_NAME = "CyclistsStatistics";

// Properties of the profile
inline constexpr const char* TEAM_NAME_PROFILE_PROPERTY_NAME = "UniqueTeamName";
inline constexpr const char* FACEBOOK_ID_PROFILE_PROPERTY_NAME = "FacebookId";
inline constexpr const char* BIKE_LEVEL_PROFILE_PROPERTY_NAME = "BikeLevel";
inline constexpr const char* TEAM_RATING_PROFILE_PROPERTY_NAME = "TeamRating";
inline constexpr const char* NATIONALITY_PROFILE_PROPERTY_NAME = "Nationality";
inline constexpr const char* JERSEY_PROFILE_PROPERTY_NAME = "Jersey";
inline constexpr const char* TOURNAMENTS_TEAM_PROFILE_PROPERTY_NAME = "MultiTeam";
inline constexpr const char* LEAGUE_INTERNAL_NAME_PROFILE_PROPERTY_NAME = "LeagueInternalName";
inline constexpr const char* LEAGUE_SCORE_PROFILE_PROPERTY_NAME = "LeagueLevel";
inline constexpr const char* HEAD_TO_HEAD_CURRENT_MATCHES_PROFILE_PROPERTY_NAME = "Matches";
inline constexpr const char* BOUGHT_PAID_APP_PROPERTY_NAME = "BoughtPaidApp";
inline constexpr const char* PREDEFINED_TYPE_PROPERTY_NAME = "PredefinedType";
inline constexpr const char* PROFILE_CREATED_ON_APP_VERSION_PROPERT_NAME = "PrflCretedOnAppVer";
inline constexpr const char* TUTORIAL_FINISH_TICKS = "TutorialFinishTicks";
inline constexpr const char* DELAYED_PACK_START_TIME_PROPERTY_NAME = "delayedPackStartTime";
inline constexpr const char* IS_DELAYED_PACK_TAKEN = "IsDelayedPackTaken";
inline constexpr const char* CLANS_MARKET_BIKE_PART_REQUEST = "BikePartRequest";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION_OLD = "BikePartDonation";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION1 = "BikePartDonation1";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION2 = "BikePartDonation2";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION3 = "BikePartDonation3";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION4 = "BikePartDonation4";
inline constexpr const char* CLANS_MARKET_BIKE_PART_DONATION5 = "BikePartDonation5";

// Leagues and leaderboards
inline constexpr const char* LEAGUES_MAIN_SCHEDULED_LEADERBOARD_NAME = "LEAGUES";
inline constexpr const char* LEAGUES_BEST_PLAYERS_GLOBAL_LEADERBOARD_NAME = "BestPlayersLeagues";
inline constexpr const char* DEFAULT_LEAGUE_INTERNAL_NAME = "Trainee";
inline constexpr int SCORES_TO_SHOW = 50;
inline constexpr int SCORES_TO_SHOW_CLOSE_TO_PLAYER = 10;
inline constexpr int MAX_HEAD_TO_HEAD_RIVALS = 50;
inline constexpr int MULTIPLAYER_WEEKLY_EVENT_OPPONENTS_COUNT = 20;
inline constexpr int MIN_FANS = 200;
inline constexpr int MAX_FAKE_PLAYER_PROFILE_ID_LENGTH = 15;
inline constexpr int MULTI_REWARDS_GIVING_WAIT_TIME_IN_MINUTES = 15;

// Career, team and shop
inline constexpr int SEASONS_COUNT = 5;
inline constexpr int FIRST_COMPETITION_ID = 1001;
inline constexpr int VELMARRE_COMPEITITION_ID = 1002;
inline constexpr int OSTRANA_COMPEITITION_ID = 1003;
inline constexpr int TUTORIAL_COMPETITION_ID = 1001;
inline constexpr int TUTORIAL_ETAPE_ID = 100101;
inline constexpr int COMPETITION_ID_1_SPECIAL_SCENARIOS_LOCKED = 1001;
inline constexpr int COMPETITION_ID_2_SPECIAL_SCENARIOS_LOCKED = 1011;
inline constexpr int MAX_TEAMS_IN_CAREER = 30;
inline constexpr int MAX_CAREER_RECOMMENDED_COMPATIBILITY = 10;
inline constexpr int NUMBER_OF_COMPETITION_OBJECTIVES_PERFORMANCE_LEVELS = 5;
inline constexpr int CYCLIST_ID_ASSIGNED_IN_TUTORIAL = 2;
inline constexpr int NUMBER_OF_CYCLISTS_IN_A_TEAM = 5;
inline constexpr int NUMBER_OF_CYCLISTS_IN_A_TEAM_FOR_OPTIMIZED_PERFORMANCE = 3;
inline constexpr int PLAYER_TEAMS_SLOTS_MAX = 5;
inline constexpr int PLAYER_DEFAULT_JERSEY_ID = 23;
inline constexpr int RANKING_KWY_WHITE_JERSEY_MAX_AGE = 25;
inline constexpr int OVERNIGHT_RECOVERY_ENERGY_POINTS_FOR_WHOLE_TEAM = 12;
inline constexpr float CYCLIST_SUPPLIES_ENERGY_REFILL = 3500;
inline constexpr float CYCLIST_ENERGY_FOR_ONE_ENERGY_POINT = 1000;
inline constexpr int BIKE_PART_LEVELS_AMOUNT = 10;
inline constexpr int MAX_UPGRADES_SLOTS_COUNT = 5;
inline constexpr int MAX_DAILY_TASKS_LIMIT = 50;
inline constexpr int MAX_RECORD_IN_IAP_HISTORY = 10;
inline constexpr int STARTER_PROMOTION_ID = 205;
inline constexpr int STARTER_PACK_PROMO_ID = 205;
inline constexpr int CYCLIST_MULTI_TRAINING_COUNT = 5;

// The race: bodies and the road
inline constexpr float GRAVITY = 9.81f;
inline constexpr float AIR_RESISTANCE_BUBBLE = 50;
inline constexpr float AIR_RESISTANCE_BUBBLE_MAX = 100;
inline constexpr int ROAD_LANES_NUMBER = 9;
inline constexpr float ROAD_BREADTH_IN_SCENE_VALUES = 2.3f;
inline constexpr float SINGLE_ROAD_LANE_BREADTH_IN_SCENE_VALUES = 3.913043f;
inline constexpr float NUMBER_OF_LANES_PER_ONE_SCENE_VALUE_UNIT = 0.2555555f;
inline constexpr float DEFAULT_VELOCITY = 60;
inline constexpr float MINIMUM_CYCLIST_VELOCITY = 24;
inline constexpr float MAXIMUM_CYCLIST_VELOCITY = 180;
inline constexpr float MAXIMUM_CYCLIST_VELOCITY_BACKUP = 1000;
inline constexpr float ROAD_LANE_CHANGE_DEFAULT_ACCELERATION = 0.25f;
inline constexpr float BRAKES_STRENGTH = 16;
inline constexpr float MIN_BIKE_WEIGHT = 6.75f;
inline constexpr float MAX_BIKE_WEIGHT = 10.5f;
inline constexpr float CYCLIST_MAX_ENERGY = 10000;
inline constexpr float CYCLIST_MIN_ENERGY_TO_MAKE_ACTIONS_NORMALIZED = 0.01f;
inline constexpr float CYCLIST_MAX_FORCE = 800;
inline constexpr float GROUPS_SPLITTING_GAP = 9.0f;
inline constexpr float GROUPS_MERGING_GAP = 6.0f;

// The race: its course and its maps
inline constexpr float VIRTUAL_RANKING_UPDATE_TIME = 5;
inline constexpr int INTERMEDIATE_TIMES_CHECK_FREQUENCY = 5;
inline constexpr int MAXIMUM_DISTANCE_TO_GATE_OR_FINISH_LINE_IN_TILES = 200;
inline constexpr int LOGICAL_TILES_TO_REAL_TILES_MULTIPLIER = 2;
inline constexpr int TILE_EDITOR_POSITION_DIVISOR = 32;
inline constexpr int GAMEPLAY_SCALING = 1;
inline constexpr int GAMEPLAY_SCALING_FOR_TIME_TRIALS = 1;
inline constexpr int MAP_GENERATION_SMOOTHING_FACTOR = 7;
inline constexpr int MAP_GENERATION_TOOL_SMALL_SLOPE_DIFF = 1;
inline constexpr int MAP_GENERATION_TOOL_BIG_SLOPE_DIFF = 2;
inline constexpr float MAX_TOPOLOGY_HEIGHT = 200.0f;

// The race: what the computer's riders look at
inline constexpr float AI_MIN_GAP_TO_MAIN_TIME_RANKING_JERSEY_OWNER = 60;
inline constexpr float AI_MIN_GAP_TO_ADDITIONAL_RANKING_JERSEY_OWNER = 60;
inline constexpr float AI_CYCLIST_REACTIVENESS_TIME = 2;
inline constexpr float AI_GAP_TO_FIRST = 60;
inline constexpr int AI_NN_OUTPUT_COUNT = 13;

// The picture, in canvas and in world units
inline constexpr float VIRTUAL_HEIGHT = 1536;
inline constexpr float SCENE_ORTHOGRAPHIC_SIZE = 7.68f;
inline constexpr float SCREEN_HEIGHT = 15.36f;
inline constexpr float SCREEN_TOP_POS = 7.68f;

// Whether this start asks for newer tables and files, and the version that the backend has named.
inline const PerRun<bool> NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA{true};
inline const PerRun<std::string> NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_DOWNLOADED_VALUE;

} // namespace Globals

// Whether a race is running, which popups and maintenance checks must not disturb. The race sets
// it.
bool RaceIsRunning();
void SetRaceIsRunning(bool isRunning);

} // namespace Kwy
