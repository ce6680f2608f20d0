#include "deeds/Deeds.h"

#include "events/FinishedEventRace.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"

namespace Kwy {
namespace {

void WinRace(DeedGame& game, const char* screen, std::string_view contest) {
    KWYScreenManager::Instance()->GoTo(screen);
    game.Step(2); // his place comes
    FinishEventRace(contest, {.won = true, .sprintPoints = 20, .mountainPoints = 10});
}
void WinDaysRace(DeedGame& game) {
    WinRace(game, KWYScreenManager::DailyChallengeScreen, MultiplayerStateData::DAILY_CHALLENGE);
}
void WinWeeksRace(DeedGame& game) {
    WinRace(game, KWYScreenManager::WeeklyEventScreen, MultiplayerStateData::WEEKLY_EVENT);
}

void TakeContestsPrize(DeedGame& game, bool& window) {
    window = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    game.Step(5); // his final place comes
    game.Tap("claimButton");
}
void TakeDaysPrize(DeedGame& game) {
    TakeContestsPrize(game, *EventsScreens::ScrollToDailyChallengeWindow);
}
void TakeWeeksPrize(DeedGame& game) {
    TakeContestsPrize(game, *EventsScreens::ScrollToWeeklyEventWindow);
}

const DeedRows CONTESTS{
    {"race of the day", GainExperience, WinDaysRace},
    {"day's prize", After<GainExperience, WinDaysRace, 24>, TakeDaysPrize, Comes::ONCE},
    {"race of the week", GainExperience, WinWeeksRace},
    {"week's prize", After<GainExperience, WinWeeksRace, 7 * 24>, TakeWeeksPrize, Comes::ONCE},
};

} // namespace
} // namespace Kwy
