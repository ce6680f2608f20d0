#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

// The hub of the menu, to which the player returns between races.
class MainScreen : public AbstractScreen {
public:
    void CheckNotifications(); // counts its badges anew
    void GoToCurrentCareerStep();
    void TappedRaceButton(); // unfolds the ways to race, or folds them
    bool IsRacesButtonsOpened() const;
    static int GetEventsNotificationsCount(); // kinds of events that the player has not seen yet
    void ShowCareerButtonGlow(bool show);
    void ShowEventsButtonGlow(bool show);
    void SetupStateForTutorial();
};

} // namespace Kwy
