#include "clans/events/ClanEventRace.h"

#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "menu/FeatureLessons.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"

namespace Kwy {

namespace {

ClanEventDataPlayer& Own() {
    return ClanEventDataPlayer::Current();
}

const ClanEventStaticData* CurrentEvent() {
    return FindClanEvent(Own().EventID);
}

bool IsThere(const MultiplayerStateData&) {
    return Own().NextStage() != nullptr;
}

EventLaunch LaunchOf(const MultiplayerStateData&) {
    const ClanEventStaticData* event = CurrentEvent();
    return event ? EventLaunch{ClanEventRace::StaminaCost(), event->MatchmakingSystemId,
                               Own().Attempts}
                 : EventLaunch();
}

// A team that has won rides on without a new attempt.
void Count(MultiplayerStateData&, int races, Value& note) {
    ClanEventDataPlayer& player = Own();
    if (races < 0) {
        if (note["Attempt"].BoolOr(false))
            player.GiveBackTeam();
        if (note["First"].BoolOr(false))
            FeatureLessons::ClanRaceTakenBack();
        return;
    }
    note = Value::Object(
        {{"Attempt", !player.LastRaceWon}, {"First", FeatureLessons::IsFirstClanRace()}});
    if (!player.LastRaceWon)
        player.SetCyclistsUsed(std::vector<int>(player.CurrentlySelectedTeamCyclistsIds));
}

std::optional<std::vector<int>> Riders(const MultiplayerStateData&) {
    return Own().CurrentlySelectedTeamCyclistsIds;
}

EventRace Race(const MultiplayerStateData&) {
    const ClanEventStaticData* event = CurrentEvent();
    const ClanEventsStageConfigStaticData* stage = Own().NextStage();
    if (!event || !stage)
        return {};
    return {.stage =
                GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(stage->StageId),
            .weather = stage->WeatherConfigReference,
            .rules = event->Type,
            .title = event->EventName};
}

void Finished(MultiplayerStateData&, const EventOutcome& outcome) {
    Own().AchievedScore(outcome.bestPlace);
}

std::string EventId(const MultiplayerStateData&) {
    return Own().EventID;
}

} // namespace

MULTIPLAYER_MODE(ClanEventMode){
    .section = MultiplayerStateData::CLAN_EVENT,
    .playing = &MultiplayerStateData::IsPlayingClanEvent,
    .isThere = &IsThere,
    .launch = &LaunchOf,
    .count = &Count,
    .riders = &Riders,
    .race = &Race,
    .finished = &Finished,
    .showsResult = false,
    .redirect = KWYScreenManager::ScreenToRedirectType::CLAN_EVENT,
    .canBeRiddenAgain = [](const MultiplayerStateData&) { return Own().LastRaceWon; },
    .step = "ClanEvent",
    .quitStep = "ClanEventQuit",
    .analytics = {.name = "ClanEvent", .social = "ClanEvent", .id = &EventId}};

int ClanEventRace::StaminaCost() {
    const ClanEventStaticData* event = CurrentEvent();
    if (FeatureLessons::IsFirstClanRace())
        return 0;
    return event ? event->StaminaCost : 1;
}

void ClanEventRace::Launch() {
    if (!Own().Result && Own().HasTeam() && Ride(MultiplayerStateData::CLAN_EVENT))
        FeatureLessons::ClanRaceStarted();
}

} // namespace Kwy
