#pragma once

#include "data/BikeTables.h"
#include "data/CareerTables.h"
#include "data/ClanTables.h"
#include "data/EventTables.h"
#include "data/PromotionTables.h"
#include "data/RaceTables.h"
#include "data/RewardTables.h"
#include "data/RiderTables.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {
struct CyclistAIObjectiveStaticData;
}

// The loaders of the design tables. Each takes its table out of the store and gives new records.
// What is wrong with a table stops its load with an error that names row and column. The tables of
// messages and of the wheel of fortune only lose their wrong rows.
namespace Kwy::SaveHelper {

struct SimpleDataStaticData {
    std::string Key, ValueString;
    float ValueFloat = 0;
    int ValueInt = 0;
};
std::vector<SimpleDataStaticData> LoadSimpleDataList();

// Riders, teams and bikes
std::vector<JerseyPtr> LoadStaticJerseysData();
std::vector<CyclistPtr> LoadStaticCyclistsData();
std::vector<CyclistPtr> LoadStaticBasicCyclistsData();
std::vector<BikePtr> LoadStaticBikesData();
std::vector<BikeUpgradeStaticData> LoadStaticBikeUpgradesData();
// Links each team with its riders and its jersey.
std::vector<TeamPtr> LoadStaticTeamsData(const std::vector<CyclistPtr>& cyclistsStaticDataList,
                                         const std::vector<JerseyPtr>& jerseyStaticDataList);
std::vector<SellingRewardStaticData> LoadSellingConfig(bool forBike);
std::vector<PairingBonus> LoadSpecialityPairingBonus();
std::vector<MarketStaticData> LoadMarketData(MarketType marketType);
std::vector<BikePartMarketData> LoadAmountOfMarketBikepartsPerRequest();
std::vector<ActionLevelingStaticData> LoadActionLevelingStaticData();
std::vector<BoosterStaticData> LoadBoostersStaticData(); // active ones first

// Races and the player's progress
std::vector<std::string> LoadStaticAvailableEnvironmentsNames();
std::vector<WeatherPtr> LoadWeatherConfigStaticData();
std::map<int, EtapeGateTypeStaticData> LoadStaticEtapeGateTypesData(); // by rule set
std::vector<MultiplayerPlayerStaticData> LoadStaticTournamentsFakePlayersData();
LevelStaticData LoadLevelStaticData();
TicketsStaticData LoadTicketsStaticData();
std::vector<OrbituneLeagueStaticData> LoadLeagueStaticDataList();
std::vector<std::string> LoadFlagsStaticDataList();
std::vector<TutorialStaticData> LoadTutorialsStaticDataList();
std::vector<CareerTweetData> LoadTweetsStaticData();
std::vector<std::string> LoadLoadingHints();
std::vector<MatchmakingSystemStaticData> LoadMatchmakingSystemsDataList();

// The objectives that computer teams can have, each with its network.
std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> LoadCyclistAIObjectiveStaticDataList();

// The one with this id, else the first one, else none.
WeatherPtr FindWeather(const std::vector<WeatherPtr>& weathers, int weatherId);

// The career. The weathers must be loaded before.
CareerStaticData LoadStaticCareerData(const std::vector<WeatherPtr>& weathers);

// Events. Where weathers are asked for, they must be loaded before.
std::vector<MultiEventStaticData> LoadEventsStaticData(std::string_view spreadsheetName,
                                                       const std::vector<WeatherPtr>& weathers);
std::vector<CompetitionEventStaticData>
LoadCompetitionEventsStaticData(bool secondSlot, const std::vector<WeatherPtr>& weathers);
std::vector<PackEventStaticData> LoadPackEventsStaticData(const std::vector<WeatherPtr>& weathers);
std::vector<BikePartsEventStaticData>
LoadBikePartsEventsStaticData(const std::vector<WeatherPtr>& weathers);
std::vector<DailyChallengeStaticData> LoadDailyChallengesStaticData();
std::vector<ClanRewardStaticData> LoadClanRewardData();
std::vector<ClanEventStaticData> LoadClanEventsData(const std::vector<WeatherPtr>& weathers);
std::vector<CyclistEventStaticData> LoadCyclistEventsData();

// Rewards
std::vector<CustomMessageData> LoadCustomMessages();
std::vector<DailyRewardData> LoadDailyRewardList();
std::vector<WoFConfiguration> LoadWheelOfFortuneConfigs();
std::vector<RewardsConfigStaticData> LoadRewardsConfigDataList();
std::vector<DailyTasksStaticData> LoadDailyTasksDataList();
std::vector<RateAppConditionStaticData> LoadRateAppConditions();

// Offers
std::vector<TriggerPtr> LoadPromotionsTriggersData();
PromotionStaticData ReadPromotionEntry(const TableRow& row,
                                       const std::vector<TriggerPtr>& triggers);
std::vector<PromotionStaticData> LoadPromotionsData(const std::vector<TriggerPtr>& triggers);

} // namespace Kwy::SaveHelper
