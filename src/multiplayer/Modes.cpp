#include "backend/model/Boards.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "menu/FeatureLessons.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "online/OrbituneManager.h"
#include "player/DailyTasks.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "race/setup/StageGenerator.h"

#include <fmt/format.h>

// The modes of this folder: weekly events, the daily challenge, and duels.
namespace Kwy {

using Redirect = KWYScreenManager::ScreenToRedirectType;

namespace {

// --- Weekly events: one mode for each type

template <TournamentType KIND>
struct Weekly {
    static constexpr std::string_view SECTION =
        KIND == TournamentType::BRONZE_ONLY     ? "BRONZE_ONLY_SAVE_DATA"
        : KIND == TournamentType::SILVER_ONLY   ? "SILVER_ONLY_SAVE_DATA"
        : KIND == TournamentType::GOLD_ONLY     ? "GOLD_ONLY_SAVE_DATA"
        : KIND == TournamentType::ONE_DAY_EVENT ? "ONE_DAY_EVENT_SAVE_DATA"
                                                : MultiplayerStateData::WEEKLY_EVENT;

    static std::shared_ptr<EventRecord> Make() { return std::make_shared<MultiEventData>(KIND); }
    static EventLaunch Launch(const MultiplayerStateData& state) {
        const auto record = state.GetMultiEventData(KIND);
        const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
        return event ? EventLaunch{event->StaminaCost, event->MatchmakingSystemId,
                                   record->StageParticipations}
                     : EventLaunch();
    }
    static void Count(MultiplayerStateData& state, int races, Value&) {
        if (const auto record = state.GetMultiEventData(KIND))
            record->CountStage(races);
    }
    static EventRace Race(const MultiplayerStateData& state) {
        const auto record = state.GetMultiEventData(KIND);
        const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
        return event ? EventRace{.stage = state.FindMultiplayerEtapeData(KIND),
                                 .weather = event->WeatherConfigReference,
                                 .rules = event->Type,
                                 .title = event->EventName}
                     : EventRace();
    }
    static void Finished(MultiplayerStateData& state, const EventOutcome& outcome) {
        if (const auto record = state.GetMultiEventData(KIND))
            record->SubmitScores(outcome.won, outcome.sprintPoints, outcome.mountainPoints);
    }
    static std::string Id(const MultiplayerStateData& state) {
        const auto record = state.GetMultiEventData(KIND);
        const EtapePtr stage = state.FindMultiplayerEtapeData(KIND);
        return record && stage ? fmt::format("{}:EtapeId_{}", record->EventId(), stage->EtapeId)
                               : "";
    }
    static constexpr MultiplayerMode MODE = {
        .section = SECTION,
        .makeRecord = &Make,
        .launch = &Launch,
        .count = &Count,
        .race = &Race,
        .finished = &Finished,
        .redirect = Redirect::WEEKLY_EVENT,
        .toHubWhenOver = true,
        .step = "OldME",
        .quitStep = "OldMEQuit",
        .played = DailyTaskType::PLAY_X_MULTI_EVENTS,
        .won = DailyTaskType::WIN_X_MULTI_EVENT,
        .analytics = {.name = "MultiEvent", .social = "MultiEvent", .id = &Id}};
};

// --- The daily challenge

EventRace RaceOfTheDay(const MultiplayerStateData& state) {
    Random random;
    const int length = *DailyChallengeTutorialScenario::TutorialStarted ? 100 : 160;
    const GeneratedStage road = GenerateRandomEtapeStaticData({.length = length}, random);
    const auto record = state.CurrentDailyChallengeData<DailyChallengeData>();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    return {.stage = road.Etape,
            .mapText = road.MapText,
            .title = challenge ? challenge->ChallengeName : ""};
}

EventLaunch LaunchOfTheDay(const MultiplayerStateData& state) {
    const auto record = state.CurrentDailyChallengeData<DailyChallengeData>();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    if (!challenge)
        return {};
    const bool isFree = *DailyChallengeTutorialScenario::TutorialStarted; // his first one is free
    return {isFree ? 0 : challenge->StaminaCost, challenge->MatchmakingSystemId,
            record->Participations};
}

void CountOfTheDay(MultiplayerStateData& state, int races, Value&) {
    *DailyChallengeTutorialScenario::WentToGameplay = races > 0;
    if (const auto record = state.CurrentDailyChallengeData<DailyChallengeData>())
        record->CountStage(races);
}

void DayFinished(MultiplayerStateData& state, const EventOutcome& outcome) {
    if (const auto record = state.CurrentDailyChallengeData<DailyChallengeData>())
        record->SubmitScores(outcome.won);
    PlayerProfile::Instance().SetProperty("DailyChPlay", 1);
}

// --- Duels

RivalPtr Rival() {
    return OrbituneManager::Instance().GetCurrentHeadToHeadRival();
}

bool HasRival(const MultiplayerStateData&) {
    return Rival() != nullptr;
}

EventLaunch LaunchOfDuel(const MultiplayerStateData&) {
    return {.staminaCost = OrbituneHeadToHeadManager::StaminaCost()};
}

// The state before the race is saved with its launch. If the race never begins, that state goes
// back to the player's inbox.
void CountOfDuel(MultiplayerStateData& state, int races, Value& note) {
    OrbituneHeadToHeadManager& duels = OrbituneHeadToHeadManager::Current();
    if (races > 0) {
        const RivalPtr rival = Rival();
        note = Value::Object(
            {{"Duel", rival->MatchData.Key()}, {"State", rival->MatchData.GetJson()}});
        duels.PlayRivalStarted(rival);
        return;
    }
    duels.PlayRivalTakenBack(note["Duel"].TextOr(""), note["State"].TextOr(""));
    // So the leagues screen opens with the next duel, not with the ranking.
    state.IsPlayingHeadToHeadMode = false;
}

EventRace RaceOfDuel(const MultiplayerStateData&) {
    constexpr float FLAT_ENERGY = 0.22f, FIRST_ENERGY = 0.25f, MOUNTAIN_ENERGY = 0.3f;
    const RivalPtr rival = Rival();
    if (!rival)
        return {};
    const HeadToHeadMatchData& match = rival->MatchData;
    Random random;
    const GeneratedStage road =
        GenerateRandomEtapeStaticData({.length = match.GameplaySetupStageLength,
                                       .isMountain = match.GameplaySetupIsMountain,
                                       .environment = match.GameplaySetupEnvironmentUsed},
                                      random);
    return {.stage = road.Etape,
            .mapText = road.MapText,
            .title = "ID_HEAD_TO_HEAD",
            .leastEnergyInShortRace = match.GameplaySetupIsMountain   ? MOUNTAIN_ENERGY
                                      : FeatureLessons::IsFirstDuel() ? FIRST_ENERGY
                                                                      : FLAT_ENERGY};
}

void DuelFinished(MultiplayerStateData&, const EventOutcome& outcome) {
    if (const RivalPtr rival = Rival())
        OrbituneManager::Instance().PlayRivalFinished(rival, outcome.won);
}

} // namespace

MULTIPLAYER_MODE(WeeklyEventMode) Weekly<TournamentType::STANDARD>::MODE;
MULTIPLAYER_MODE(BronzeEventMode) Weekly<TournamentType::BRONZE_ONLY>::MODE;
MULTIPLAYER_MODE(SilverEventMode) Weekly<TournamentType::SILVER_ONLY>::MODE;
MULTIPLAYER_MODE(GoldEventMode) Weekly<TournamentType::GOLD_ONLY>::MODE;
MULTIPLAYER_MODE(OneDayEventMode) Weekly<TournamentType::ONE_DAY_EVENT>::MODE;

MULTIPLAYER_MODE(DailyChallengeMode){.section = MultiplayerStateData::DAILY_CHALLENGE,
                                     .playing = &MultiplayerStateData::IsPlayingDailyChallengeMode,
                                     .makeRecord = &MakeRecord<DailyChallengeData>,
                                     .launch = &LaunchOfTheDay,
                                     .count = &CountOfTheDay,
                                     .race = &RaceOfTheDay,
                                     .finished = &DayFinished,
                                     .raceMode = RaceMode::DAILY_CHALLENGE,
                                     .redirect = Redirect::DAILY_CHALLENGE,
                                     .toHubWhenOver = true,
                                     .step = "Daily",
                                     .quitStep = "DailyQuit",
                                     .played = DailyTaskType::PLAY_X_DAILY_CHALLENGE,
                                     .won = DailyTaskType::WIN_X_DAILY_CHALLENGE,
                                     .analytics = {"DailyChallenge", "FinalSprint", false}};

MULTIPLAYER_MODE(HeadToHeadMode){.section = MultiplayerStateData::HEAD_TO_HEAD,
                                 .playing = &MultiplayerStateData::IsPlayingHeadToHeadMode,
                                 .isThere = &HasRival,
                                 .launch = &LaunchOfDuel,
                                 .count = &CountOfDuel,
                                 .race = &RaceOfDuel,
                                 .finished = &DuelFinished,
                                 .raceMode = RaceMode::HEAD_TO_HEAD,
                                 .showsResult = false,
                                 .redirect = Redirect::HEAD_TO_HEAD,
                                 .step = "OneOnOne",
                                 .quitStep = "OneOnOneQuit",
                                 .won = DailyTaskType::WIN_X_ONE_ON_ONE_IN_A_ROW,
                                 .analytics = {"HeadToHead", "OneOnOne", false}};

} // namespace Kwy
