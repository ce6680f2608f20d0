#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

// The hub of the menu, to which the player returns between races: the next stage of his career,
// other ways to race, and the way to all that his team needs.
class MainScreen : public AbstractScreen {
public:
    Ref<AbstractScreen> CustomPrevScreen() override; // asks whether to leave the game

    void CheckNotifications(); // counts its badges again
    void GoToCurrentCareerStep();
    void TappedRaceButton(); // unfolds the other ways to race, or folds them
    bool IsRacesButtonsOpened() const { return racesButtonsOpened; }
    static int GetEventsNotificationsCount(); // kinds of events that the player has not seen yet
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
    Ref<Object> raceModesBadge; // for what waits behind the folded ways to race
    Ref<Text> raceModesBadgeLabel;
    Ref<Object> street, tiles, front; // where other features place what is theirs
    bool racesButtonsOpened = true;
    float idleTimer = 0, idleTime = 3; // seconds
    int framesSinceShown = 0;
    float notificationsTimer = 0; // seconds until they are counted again
};

} // namespace Kwy
