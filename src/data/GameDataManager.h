#pragma once

#include "data/CareerTables.h"
#include "data/RaceTables.h"
#include "data/RiderTables.h"
#include "runtime/Singleton.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Kwy {

class CareerStateData;
class MultiplayerStateData;
namespace Player {
class PlayerStateData;
}
namespace SaveHelper {
struct SimpleDataStaticData;
}

// Rows of the other tables. A source that reads them includes their header too, so a new field
// compiles only such sources.
struct BikePartMarketData;
struct BikePartsEventStaticData;
struct BikeStaticData;
struct BikeUpgradeStaticData;
struct ClanEventStaticData;
struct ClanRewardStaticData;
struct CompetitionEventStaticData;
struct CustomMessageData;
struct CyclistAIObjectiveStaticData;
struct CyclistEventStaticData;
struct DailyChallengeStaticData;
struct DailyRewardData;
struct DailyTasksStaticData;
struct MultiEventStaticData;
struct PackEventStaticData;
struct PromotionStaticData;
struct PromotionTriggerStaticData;
struct RateAppConditionStaticData;
struct RewardsConfigStaticData;
struct WoFConfiguration;

// Settings for duels and for what clan members ask each other for.
struct HeadToHeadStaticData {
    int GameplayPlaypassCost = 2, RemachesCount = 6, ExpirationTime = 48; // hours
};
struct MarketTimeLimitations {
    int minutesAfterRequestsVanishes = 4320, minutesAfterRequestIsNotActive = 2880,
        minutesAfterNextRequestCanBeMadeAfterPrev = 2880, minutesAfterDonationsVanishes = 30240;
};

// All design data, parsed once a download, and what a start builds for the player who has logged
// in. Features read its lists.
class GameDataManager : public Singleton<GameDataManager> {
public:
    GameDataManager();
    ~GameDataManager() override;

    std::vector<std::string> AvailableEnvironments;
    std::vector<WeatherPtr> WeatherConfigStaticDataList;
    std::vector<JerseyPtr> JerseysStaticDataList;
    std::vector<CyclistPtr> CyclistsStaticDataList, BasicCyclistsTemplates;
    std::vector<std::shared_ptr<BikeStaticData>> BikesStaticDataList;
    std::vector<BikeUpgradeStaticData> BikeUpgradesStaticDataList;
    std::vector<TeamPtr> TeamsStaticDataList;
    std::vector<SellingRewardStaticData> SellingCyclistsRewards, SellingBikesRewards;
    std::vector<PairingBonus> SpecialityPairingBonus; // entry t - 1 for riders of CyclistType t
    std::map<int, EtapeGateTypeStaticData> EtapeGateTypeStaticDataDictionary;
    Kwy::CareerStaticData CareerStaticData;
    std::vector<MultiplayerPlayerStaticData> TournamentsFakePlayerList;
    Kwy::LevelStaticData LevelStaticData;
    TicketsStaticData TourTicketStaticData;
    std::vector<MultiEventStaticData> WeeklyEventStaticDataList, OneDayEventsStaticDataList;
    std::vector<CompetitionEventStaticData> CompetitionEventStaticDataList,
        CompetitionEventStaticDataListSecondSlot;
    std::vector<PackEventStaticData> PackEventsStaticDataList;
    std::vector<BikePartsEventStaticData> BikePartsEventsStaticDataList;
    std::vector<DailyChallengeStaticData> DailyChallengesStaticDataList;
    std::vector<OrbituneLeagueStaticData> LeagueStaticDataList;
    std::vector<std::string> FlagsStaticDataList;
    std::vector<TutorialStaticData> TutorialsStaticDataList;
    std::vector<CareerTweetData> TweetsStaticDataList;
    std::vector<ClanRewardStaticData> ClanRewardStaticDataList;
    std::vector<ClanEventStaticData> ClanEventsStaticDataList;
    std::vector<CyclistEventStaticData> CyclistEventsStaticDataList;
    std::vector<BikePartMarketData> BikePartsMarketDataList;
    std::vector<CustomMessageData> CustomMessagesData;
    std::vector<DailyRewardData> DailyRewardsList;
    std::vector<WoFConfiguration> WheelOfFortuneConfigs;
    std::vector<std::shared_ptr<PromotionTriggerStaticData>> PromotionsTriggersStaticDataList;
    std::vector<PromotionStaticData> PromotionsStaticDataList;
    std::vector<ActionLevelingStaticData> ActionsLevelingDataList;
    std::vector<BoosterStaticData> BoostersDataList;
    std::vector<std::string> LoadingHintsList;
    std::vector<MatchmakingSystemStaticData> MatchmakingSystemDataList;
    std::vector<RewardsConfigStaticData> RewardConfigStaticDataList;
    std::vector<DailyTasksStaticData> DailyTasksStaticDataList;
    std::vector<RateAppConditionStaticData> RateAppConditions;
    std::vector<MarketStaticData> RiderMarketProbabilities, BikeMarketProbabilities;
    std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> AIObjectiveStaticDataList;

    Kwy::HeadToHeadStaticData HeadToHeadStaticData;
    MarketTimeLimitations ClanMarketTimeLimitations;

    // Parses everything once, after the tables have been downloaded. Errors pass to the caller.
    void Load();
    bool isStaticDataLoaded = false;
    bool StaticDataLoadedCorrectly = true;
    // The amounts of event rewards are factors until the player's career is known.
    static bool& RecalculationOfEventsRewardsNeeded();

    // The player's career, defined in career/CareerStateData.cpp.
    Kwy::CareerStateData& CareerStateData() const;

    // Balance values by key; of two equal keys the first counts. Calls with a fallback log a
    // missing one each time.
    const SaveHelper::SimpleDataStaticData* GetSimpleData(std::string_view key) const;
    float GetSimpleDataFloat(std::string_view key, float fallback) const;
    int GetSimpleDataInt(std::string_view key, int fallback) const;
    std::string GetSimpleDataString(std::string_view key, std::string fallback) const;
    // The share of its value that a bike of this speciality has for this rider; 1 for an unknown
    // one.
    float GetSpecialityPairingBonus(CyclistType bikeSpeciality, int pairedCyclistId) const;

    // The player's records, kept by his profile.
    Player::PlayerStateData& PlayerStateData();
    Kwy::MultiplayerStateData& MultiplayerStateData();
    // Builds them, and what else DynamicData.h lists, once a login. Records are saved from SAVES
    // on. Errors pass to the caller, and after one no change to the player is saved.
    void LoadDynamicData();
    bool isDynamicDataLoaded = false;
    bool DynamicDataLoadedCorrectly = true;
    bool IsBuildingPlayer() const { return playerIs == Built::PARTLY; }
    bool IsPlayerBroken() const { return playerIs == Built::BROKEN; } // by the last load
    bool ClubsEnabled = true;

    // Seconds that the game has been running in the foreground.
    float GetGameLaunchTime() const { return gameLaunchedTime; }

protected:
    void OnUpdate() override;
    void OnPause(bool paused) override;

private:
    void LoadStaticData();
    void SetSimpleDataList(std::vector<SaveHelper::SimpleDataStaticData> list);
    void CopyBalance();

    std::vector<SaveHelper::SimpleDataStaticData> SimpleDataList;
    std::unordered_map<std::string_view, const SaveHelper::SimpleDataStaticData*> simpleDataByKey;

    enum class Built { NOT_YET, PARTLY, WHOLE, BROKEN };
    Built playerIs = Built::NOT_YET;

    float gameLaunchedTime = 0;
    bool toIgnoreNextDeltaTime = false; // it includes the time in the background
    bool gameBackgrounded = false;
    float notificationRescheduleTimer = 5; // seconds
};

JerseyPtr FindJersey(int id); // none for an unknown one

// Constants of the balance: the defaults until the first load, then what the tables say.
struct SimpleBalanceData : RaceBalance {
    float LEADER_CANT_BE_STRONGER_THAN_TEAMMATES_MORE_THAN = 1.3f;
    float CAMERA_ZOOM_PERCENT = 0.5f, CAMERA_ZOOM_IN_TIME = 0.8f, CAMERA_ZOOM_OUT_TIME = 0.9f,
          CAMERA_ZOOM_DELAY = 0.5f;
    float SPECIALITY_PAIRING_BONUS_VALUE_1 = 1, SPECIALITY_PAIRING_BONUS_VALUE_2 = 0.75f,
          SPECIALITY_PAIRING_BONUS_VALUE_3 = 0.5f, SPECIALITY_PAIRING_BONUS_VALUE_4 = 0.25f;

    static SimpleBalanceData& Current();
};

} // namespace Kwy
