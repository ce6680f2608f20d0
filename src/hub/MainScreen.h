#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

// The hub of the menu, to which the player returns between races: the next stage of his career,
// other races, and buttons to everything that his team needs.
class MainScreen : public AbstractScreen {
public:
    Ref<AbstractScreen> CustomPrevScreen() override; // closes what is open, or offers to quit

    void CheckNotifications(); // counts its badges again
    void GoToCurrentCareerStep();
    void TappedRaceButton(); // unfolds or folds the buttons of other races
    bool IsRacesButtonsOpened() const { return racesButtonsOpened; }
    static int GetEventsNotificationsCount(); // the number on the badge of EVENTS
    bool ShouldSeeHandPointingCareerWhenIdle() const;
    void ShowCareerButtonGlow(bool show);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void PlaceParts();
    void SideMenu(std::string way);
    void OpenTeam();
    void ReadNews();
    bool HasOtherRaces() const;
    bool FoldAll(); // closes what the player has opened over the hub; false: nothing was open

    Ref<Object> bgBig, bgSmall, buttonsParent, labelRaceOpened, labelRaceClosed;
    Ref<Object> careerButtonGlow, eventsButtonGlow, newsButton;
    Ref<Object> raceModesBadge; // counts what waits on the folded buttons
    Ref<Text> raceModesBadgeLabel;
    Ref<Object> street, tiles, front; // where other features add their own parts
    bool racesButtonsOpened = true;
    float idleTimer = 0, idleTime = 3; // seconds
    int framesSinceShown = 0;
    float notificationsTimer = 0; // seconds until the badges are counted again
};

} // namespace Kwy
