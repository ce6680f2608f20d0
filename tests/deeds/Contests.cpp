#include "deeds/Deeds.h"

#include "events/FinishedEventRace.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"

namespace Kwy {
namespace {

void WinDaysRace(DeedGame& game) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyChallengeScreen);
    game.Step(2); // his place comes
    FinishEventRace(MultiplayerStateData::DAILY_CHALLENGE, {.won = true});
}

void TakeDaysPrize(DeedGame& game) {
    *EventsScreens::ScrollToDailyChallengeWindow = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    game.Step(5); // his final place comes
    game.Tap("claimButton");
}

const DeedRows CONTESTS{
    {"race of the day", GainExperience, WinDaysRace},
    {"day's prize", After<GainExperience, WinDaysRace, 24>, TakeDaysPrize},
};

} // namespace
} // namespace Kwy
