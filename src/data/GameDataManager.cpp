#include "data/GameDataManager.h"

#include "base/Find.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/LocalizationManager.h"
#include "data/SaveHelper.h"
#include "engine/Phone.h"
#include "online/Neighbours.h"
#include "runtime/Globals.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <type_traits>

namespace Kwy {

SimpleBalanceData& SimpleBalanceData::Current() {
    static PerRun<SimpleBalanceData> current;
    return *current;
}

// Defined here, so that not every source that needs a table compiles the destructors of all.
GameDataManager::GameDataManager() = default;
GameDataManager::~GameDataManager() = default;

bool& GameDataManager::RecalculationOfEventsRewardsNeeded() {
    static PerRun<bool> needed(true);
    return *needed;
}

void GameDataManager::Load() {
    if (isStaticDataLoaded || !DownloadedSpreadsheetData::SpreadsheetsLoaded())
        return;
    StaticDataLoadedCorrectly = false;
    LocalizationManager::Instance().LoadLanguages();
    LoadStaticData();
    isStaticDataLoaded = true;
}

// The order matters: teams need riders and jerseys, stages and events look up their weather.
void GameDataManager::LoadStaticData() {
    using namespace SaveHelper;
    AvailableEnvironments = LoadStaticAvailableEnvironmentsNames();
    WeatherConfigStaticDataList = LoadWeatherConfigStaticData();
    JerseysStaticDataList = LoadStaticJerseysData();
    CyclistsStaticDataList = LoadStaticCyclistsData();
    BasicCyclistsTemplates = LoadStaticBasicCyclistsData();
    BikesStaticDataList = LoadStaticBikesData();
    BikeUpgradesStaticDataList = LoadStaticBikeUpgradesData();
    TeamsStaticDataList = LoadStaticTeamsData(CyclistsStaticDataList, JerseysStaticDataList);
    SellingCyclistsRewards = LoadSellingConfig(false);
    SellingBikesRewards = LoadSellingConfig(true);
    SpecialityPairingBonus = LoadSpecialityPairingBonus();
    AIObjectiveStaticDataList = LoadCyclistAIObjectiveStaticDataList();
    EtapeGateTypeStaticDataDictionary = LoadStaticEtapeGateTypesData();
    CareerStaticData = LoadStaticCareerData(WeatherConfigStaticDataList);
    TournamentsFakePlayerList = LoadStaticTournamentsFakePlayersData();
    LevelStaticData = LoadLevelStaticData();
    TourTicketStaticData = LoadTicketsStaticData();
    const auto& weathers = WeatherConfigStaticDataList;
    WeeklyEventStaticDataList = LoadEventsStaticData("kwy2016_static_weekly_events", weathers);
    CompetitionEventStaticDataList = LoadCompetitionEventsStaticData(false, weathers);
    CompetitionEventStaticDataListSecondSlot = LoadCompetitionEventsStaticData(true, weathers);
    OneDayEventsStaticDataList.clear();
    PackEventsStaticDataList = LoadPackEventsStaticData(weathers);
    BikePartsEventsStaticDataList = LoadBikePartsEventsStaticData(weathers);
    DailyChallengesStaticDataList = LoadDailyChallengesStaticData();
    RecalculationOfEventsRewardsNeeded() = true;
    LeagueStaticDataList = LoadLeagueStaticDataList();
    FlagsStaticDataList = LoadFlagsStaticDataList();
    TutorialsStaticDataList = LoadTutorialsStaticDataList();
    TweetsStaticDataList = LoadTweetsStaticData();
    ClanRewardStaticDataList = LoadClanRewardData();
    ClanEventsStaticDataList = LoadClanEventsData(weathers);
    CyclistEventsStaticDataList = LoadCyclistEventsData();
    BikePartsMarketDataList = LoadAmountOfMarketBikepartsPerRequest();
    CustomMessagesData = LoadCustomMessages();
    DailyRewardsList = LoadDailyRewardList();
    WheelOfFortuneConfigs = LoadWheelOfFortuneConfigs();
    PromotionsTriggersStaticDataList = LoadPromotionsTriggersData();
    PromotionsStaticDataList = LoadPromotionsData(PromotionsTriggersStaticDataList);
    ActionsLevelingDataList = LoadActionLevelingStaticData();
    BoostersDataList = LoadBoostersStaticData();
    LoadingHintsList = LoadLoadingHints();
    MatchmakingSystemDataList = LoadMatchmakingSystemsDataList();
    RewardConfigStaticDataList = LoadRewardsConfigDataList();
    DailyTasksStaticDataList = LoadDailyTasksDataList();
    RateAppConditions = LoadRateAppConditions();
    RiderMarketProbabilities = LoadMarketData(MarketType::RIDER);
    BikeMarketProbabilities = LoadMarketData(MarketType::BIKE);
    SetSimpleDataList(LoadSimpleDataList());
    CopyBalance();
    for (const CompetitionPtr& competition : CareerStaticData.Competitions)
        competition->InitializeDependencies();
    StaticDataLoadedCorrectly = true;
}

void GameDataManager::SetSimpleDataList(std::vector<SaveHelper::SimpleDataStaticData> list) {
    SimpleDataList = std::move(list);
    simpleDataByKey.clear();
    for (const auto& data : SimpleDataList)
        simpleDataByKey.emplace(data.Key, &data);
}

void GameDataManager::CopyBalance() {
    const auto copy = [this](const char* key, auto& value) { // which holds its default
        if constexpr (std::is_same_v<decltype(value), float&>)
            value = GetSimpleDataFloat(key, value);
        else
            value = GetSimpleDataInt(key, value);
    };
    SimpleBalanceData& balance = SimpleBalanceData::Current() = {};
    copy("max_cyclist_strength", balance.MAX_CYCLIST_SKILL_RATING);
    copy("energy_modifier", balance.ENERGY_CONSUMATION_MODIFIER);
    copy("energy_regaining_peloton_flat", balance.ENERGY_REGENERATION_MODIFIER_FLAT);
    copy("energy_regaining_peloton_light_asc", balance.ENERGY_REGENERATION_MODIFIER_LIGHT_ASC);
    copy("energy_regaining_peloton_hard_asc", balance.ENERGY_REGENERATION_MODIFIER_HARD_ASC);
    copy("energy_regaining_peloton_light_desc", balance.ENERGY_REGENERATION_MODIFIER_LIGHT_DESC);
    copy("energy_regaining_peloton_hard_desc", balance.ENERGY_REGENERATION_MODIFIER_HARD_DESC);
    copy("leader_not_stronger_than", balance.LEADER_CANT_BE_STRONGER_THAN_TEAMMATES_MORE_THAN);
    copy("camera_zoom_percent", balance.CAMERA_ZOOM_PERCENT);
    copy("camera_zoom_in_time", balance.CAMERA_ZOOM_IN_TIME);
    copy("camera_zoom_out_time", balance.CAMERA_ZOOM_OUT_TIME);
    copy("camera_zoom_delay", balance.CAMERA_ZOOM_DELAY);
    copy("bike_pairing_bonus_1", balance.SPECIALITY_PAIRING_BONUS_VALUE_1);
    copy("bike_pairing_bonus_2", balance.SPECIALITY_PAIRING_BONUS_VALUE_2);
    copy("bike_pairing_bonus_3", balance.SPECIALITY_PAIRING_BONUS_VALUE_3);
    copy("bike_pairing_bonus_4", balance.SPECIALITY_PAIRING_BONUS_VALUE_4);

    HeadToHeadStaticData = {};
    copy("one_on_one_stamina_cost", HeadToHeadStaticData.GameplayPlaypassCost);
    copy("one_on_one_rematches_count", HeadToHeadStaticData.RemachesCount);
    copy("one_on_one_expiration_time", HeadToHeadStaticData.ExpirationTime);
    MarketTimeLimitations& limits = ClanMarketTimeLimitations = {};
    copy("club_market_request_vanishes", limits.minutesAfterRequestsVanishes);
    copy("club_market_how_long_request_valid", limits.minutesAfterRequestIsNotActive);
    copy("club_market_next_requst_can_be_made", limits.minutesAfterNextRequestCanBeMadeAfterPrev);
    copy("club_market_donations_vanishes", limits.minutesAfterDonationsVanishes);
}

const SaveHelper::SimpleDataStaticData* GameDataManager::GetSimpleData(std::string_view key) const {
    const auto found = simpleDataByKey.find(key);
    return found == simpleDataByKey.end() ? nullptr : found->second;
}

float GameDataManager::GetSpecialityPairingBonus(CyclistType bikeSpeciality,
                                                 int pairedCyclistId) const {
    const auto rider =
        FindBy(CyclistsStaticDataList, &CyclistStaticData::CyclistId, pairedCyclistId);
    if (!rider || rider->Type == CyclistType::UNKNOWN)
        return 1;
    return SpecialityPairingBonus.at(int(rider->Type) - 1).at(bikeSpeciality);
}

JerseyPtr FindJersey(int id) {
    return FindBy(GameDataManager::Instance().JerseysStaticDataList,
                  &JerseyStaticData::JerseyDataId, id);
}

constexpr float SECONDS_BETWEEN_RESCHEDULES = 3;

void GameDataManager::OnUpdate() {
    if (!toIgnoreNextDeltaTime)
        gameLaunchedTime += RealFrameSeconds();
    toIgnoreNextDeltaTime = false;
    if (!std::exchange(gameBackgrounded, false))
        ServerTime::Update();
    if (TimeIsUp(notificationRescheduleTimer, SECONDS_BETWEEN_RESCHEDULES))
        NotificationScheduler::RescheduleLocalNotification();
}

// Time has passed that the game knows nothing of, and the backend may be in maintenance now.
void GameDataManager::OnPause(bool paused) {
    gameBackgrounded = paused;
    toIgnoreNextDeltaTime = true;
    ServerTime::InvalidateServerTime();
    // Before a pause the phone is told what to remind the player of; afterwards that is updated.
    NotificationScheduler::RescheduleLocalNotification();
    if (!paused && !RaceIsRunning())
        Neighbours::CheckMaintenanceInMenu();
    Phone::Current().ads->SetPaused(paused);
}

namespace {

template <typename T>
T WithWarning(const char* getter, std::string_view key, T fallback) {
    Log::Warning("GameDataManager::" + std::string(getter) +
                 " - not found data for key: " + std::string(key));
    return fallback;
}

} // namespace

float GameDataManager::GetSimpleDataFloat(std::string_view key, float fallback) const {
    const auto* data = GetSimpleData(key);
    return data ? data->ValueFloat : WithWarning("GetSimpleDataFloat", key, fallback);
}

int GameDataManager::GetSimpleDataInt(std::string_view key, int fallback) const {
    const auto* data = GetSimpleData(key);
    return data ? data->ValueInt : WithWarning("GetSimpleDataInt", key, fallback);
}

std::string GameDataManager::GetSimpleDataString(std::string_view key, std::string fallback) const {
    const auto* data = GetSimpleData(key);
    return data ? data->ValueString : WithWarning("GetSimpleDataString", key, fallback);
}

} // namespace Kwy
