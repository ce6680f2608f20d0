#include "base/Errors.h"
#include "base/Find.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"
#include "engine/Template.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/OpponentTeam.h"
#include "multiplayer/Unsent.h"
#include "online/FacebookManager.h"
#include "player/DailyTasks.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "race/setup/CareerRace.h"
#include "race/setup/SetupParts.h"
#include "race/view/RaceAgainstOthers.h"
#include "race/view/StageEnd.h"
#include "runtime/RunningLesson.h"
#include "team/TeamData.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

// The part of the race's scene that is special in races against others.
namespace Kwy {

namespace {

// What the menu should tell about the last race. It is saved, since the game may restart right
// after the race.
enum class LastRace { NOTHING, COUNTS, CAME_TOO_LATE };
constexpr const char* LAST_RACE_KEY = "LastEventRace";

EventOutcome OutcomeOf(Race& race) {
    EventOutcome outcome;
    int rivalBestPlace = EventOutcome::NO_PLACE, place = 0;
    bool hasRival = false;
    for (const Cyclist* cyclist : race.Cyclists)
        hasRival |= cyclist->Team.Start.IsHeadToHeadRival;
    std::vector<const Team*> seen;
    for (const int id : race.Map.LastGateData().Ranking) {
        ++place;
        const Cyclist& cyclist = race.GetCyclistById(id);
        if (cyclist.IsPlayerCyclist)
            outcome.bestPlace = std::min(outcome.bestPlace, place);
        else if (cyclist.Team.Start.IsHeadToHeadRival)
            rivalBestPlace = std::min(rivalBestPlace, place);
        if (Contains(seen, &cyclist.Team))
            continue;
        seen.push_back(&cyclist.Team);
        outcome.teams.push_back({cyclist.Team.Start.Data->MultiplayerOpponentName, place});
    }
    for (const Cyclist* cyclist : race.PlayerCyclists) {
        outcome.sprintPoints += cyclist->Standings.VirtualSprintPoints;
        outcome.mountainPoints += cyclist->Standings.VirtualMountainPoints;
    }
    outcome.won = hasRival ? outcome.bestPlace < rivalBestPlace : outcome.bestPlace == 1;
    return outcome;
}

// Gives the result to the mode that was played. The career stays as it is.
class MultiplayerStageEnd : public EventStageEnd {
public:
    MultiplayerStageEnd(Race& race, const MultiplayerMode& mode) : EventStageEnd(race), mode(mode) {
        const auto record = MultiplayerState().FindRecord(mode.section);
        id = mode.analytics.id ? mode.analytics.id(MultiplayerState())
             : record          ? record->EventId()
                               : "";
    }

    void Began() override { Report("Start"); }
    void Left() override {
        Report("Quit");
        PlayerProfile::Instance().SetStepDone(mode.quitStep);
    }
    void Record() override {
        MultiplayerStateData& state = MultiplayerState();
        state.MultiplayerGameStarted = false;
        const EventOutcome outcome = OutcomeOf(race);
        const bool isTooLate = mode.toHubWhenOver && state.IsOver(mode.section);
        Phone::Current().preferences->SetNumber(
            LAST_RACE_KEY, int(isTooLate ? LastRace::CAME_TOO_LATE : LastRace::COUNTS));
        if (mode.finished)
            mode.finished(state, outcome);
        PlayerProfile::Instance().SetStepDone(std::string(mode.step) +
                                              (outcome.won ? "Won" : "Lost"));
        state.SaveToProfile(false);
        const bool isStreak = mode.won == DailyTaskType::WIN_X_ONE_ON_ONE_IN_A_ROW;
        if (mode.won && (outcome.won || isStreak))
            DailyTasks::Count(*mode.won, outcome.won ? 1 : -1);
        EventStageEnd::Record();
        Report("Finish", outcome.won);
        if (outcome.won)
            Report("Win");
        state.CurrentMultiplayerOpponents.clear();
    }
    void SetSceneToLoadAfterStageFinished() override {
        *KWYScreenManager::SCREEN_TO_REDIRECT = RaceAgainstOthers::WayBack();
    }

private:
    void Report(const std::string& event, std::optional<bool> hasWon = {}) const;

    const MultiplayerMode& mode;
    std::string id; // kept from the start: the result may move the event on to its next stage
};

void MultiplayerStageEnd::Report(const std::string& event, std::optional<bool> hasWon) const {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    Analytics& analytics = *Phone::Current().analytics;
    const std::string name(mode.analytics.name);
    bool& boughtStamina = PlayerState().BoughtStaminaRefill;
    if (mode.analytics.countsTime) {
        analytics.Design(name + ":" + event);
        if (hasWon && mode.analytics.countsOutcomes)
            analytics.Design(name + ":Gameplay:" + (*hasWon ? "Won" : "Lost"));
        if (event == "Quit" || event == "Finish")
            analytics.Design(name + ":PlayTime", playingTimeCounter);
        if (boughtStamina)
            analytics.Design(name + ":RefillBoughtToPlay");
    }
    analytics.Design(id.empty() ? event + ":" + name : fmt::format("{}:{}Id_{}", event, name, id));
    analytics.Design("GameplayCount:" + event + ":" + name);
    FacebookManager::Instance().LogFacebookEvent(std::string(mode.analytics.social) + "_" + event,
                                                 {}, -1, true, 0);
    boughtStamina = false;
}

void Say(const char* text) {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (const auto message = menu ? menu->DisappearingMessageModal() : nullptr)
        message->Setup(Localized(text));
}

} // namespace

OPENS_BY_ITSELF(RESULTS) {
    constexpr double SECONDS_TO_SEND = 2; // a message appears only if sending takes longer
    Preferences& preferences = *Phone::Current().preferences;
    const auto last = LastRace(preferences.Number(LAST_RACE_KEY));
    preferences.Delete(LAST_RACE_KEY);
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    if (last == LastRace::CAME_TOO_LATE)
        Say("ID_EVENT_TOO_LATE");
    else if (last == LastRace::COUNTS)
        menu.After(SECONDS_TO_SEND, menu.Bind([] {
            if (Unsent::IsWaiting())
                Say("ID_EVENT_SENT_LATER");
        }));
}

bool RaceAgainstOthers::IsLaunched() {
    return GameDataManager::Instance().isDynamicDataLoaded &&
           MultiplayerState().MultiplayerGameStarted;
}

void RaceAgainstOthers::ShowLoader(Object& parent) {
    Template::Named(MultiplayerState().IsPlayingHeadToHeadMode ? "DuelLoader" : "OpponentsLoader")
        .Make(parent);
}

bool RaceAgainstOthers::IsReady() {
    return MultiplayerState().HasSoughtOpponents;
}

RaceSetup RaceAgainstOthers::Setup() {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = state.CurrentMode();
    if (!mode || !mode->race)
        throw Error("RaceAgainstOthers::Setup - no mode is played");
    const EventRace event = mode->race(state);
    const TeamDataPtr team = event.playerTeam ? event.playerTeam : state.SelectedTeam;
    if (!event.stage || !team || state.CurrentMultiplayerOpponents.empty())
        throw Error(fmt::format(
            "RaceAgainstOthers::Setup - {} has stage: {}, team: {}, opponents: {}", mode->section,
            event.stage != nullptr, team != nullptr, state.CurrentMultiplayerOpponents.size()));

    RaceSetup setup;
    AddPlayerSettings(setup);
    setup.Mode = mode->raceMode;
    setup.ShowsResult = mode->showsResult;
    setup.IsForVictory = mode->won.has_value();
    setup.EventName = event.title;
    setup.Etape = event.stage;
    setup.MapText = event.mapText.empty()
                        ? BuiltIn::Read("maps/" + event.stage->MapFileName + ".xml")
                        : event.mapText;
    setup.Weather = event.weather ? event.weather : event.stage->WeatherConfigReference;
    setup.CompetitionType = event.rules;
    setup.CompetitionRawType = int(event.rules);
    setup.LeastEnergyInShortRace = event.leastEnergyInShortRace;
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    setup.Season = last ? last->SeasonNumber : 1;
    setup.SpecialScenariosAllowed = AreSpecialScenariosAllowed(-1, setup.Season);
    for (const TeamDataPtr& opponent : state.CurrentMultiplayerOpponents)
        setup.Teams.push_back(EnterTeam(opponent));
    if (setup.IsPlayingShortGameplayMode())
        for (StartingTeam& rival : setup.Teams)
            StrengthenForSprint(rival);
    setup.Teams.push_back(EnterTeam(team));
    return setup;
}

std::unique_ptr<StageEnd> RaceAgainstOthers::MakeStageEnd(Race& race) {
    const MultiplayerMode* mode = IsLaunched() ? MultiplayerState().CurrentMode() : nullptr;
    if (mode)
        return std::make_unique<MultiplayerStageEnd>(race, *mode);
    return std::make_unique<EventStageEnd>(race); // the player only watches
}

KWYScreenManager::ScreenToRedirectType RaceAgainstOthers::WayBack() {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* played = state.ModeByFlag();
    return !played || (played->toHubWhenOver && state.IsOver(played->section))
               ? KWYScreenManager::ScreenToRedirectType::MAIN
               : played->redirect;
}

void RaceAgainstOthers::Forget() {
    if (!GameDataManager::Instance().isDynamicDataLoaded)
        return;
    MultiplayerState().MultiplayerGameStarted = false;
    MultiplayerState().CurrentMultiplayerOpponents.clear();
}

} // namespace Kwy
