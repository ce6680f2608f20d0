#pragma once

#include "engine/Geometry.h"
#include "team/TeamController.h"

#include <vector>

namespace Kwy {

class StageWishView;
struct EtapeStaticData;
struct StageWishes;

// The five who ride the selected stage, and how well they fit it. Below each card stands what the
// stage wants on that place. One panel of the stages screen, which has its title row from it.
class CareerTeamController : public TeamController {
public:
    CareerTeamController() { isForCareer = true; }

    // Each time that the panel is shown, for the stage that is selected by then.
    void Build() override;
    void RefreshCompatibilityBar() override;
    TeamDataPtr GetCurrentTeam() const override;
    int GetCompatibilityValue() const; // of these riders with the stage, from 0 to 10

    void AutofindTapped(int slot);
    // Whose card stands there, in shares of the panel's width; none beside them.
    CyclistDataPtr GetCyclistBasedOnCyclistCardPosition(float x) const;

    // For the lessons
    void ShowTutorialGlow(bool panel, bool autofind);
    void ShowTutorialGlowRecommendations(bool specialityRow, bool powerRow, bool middleCyclist);

protected:
    void Wire(Wiring& w) override;

private:
    void ShowStage(const EtapeStaticData& stage);
    void SortRecommended(const StageWishes& wanted);
    void ShowBar(int value, const EtapeStaticData& stage);
    void SetupRecommended(const StageWishes& wanted);
    Callback<> WayTo(const CyclistData& rider); // to his page
    void Explain(std::size_t slot);
    void StartTapped();
    Task WakeStartButton();
    void RankingsButtonTapped();

    Ref<Text> stageLabel, routeLabel, kindLabel;
    Ref<Text> wishesLabel; // the heading above them, or what the tapped speciality means
    Ref<Image> kindPlate, kindIcon, weatherIcon;
    Ref<Button> rankingButton, startButton;
    Ref<Text> startButtonLabel, startButtonCostLabel;
    std::vector<Ref<Image>> compatibilityProgressBarElements; // one for each point
    Color poorColor, fairColor, goodColor;                    // of the bar
    std::vector<Ref<StageWishView>> wishes;                   // one for each place
    std::vector<int> sortedAs; // the riders, until he places one himself
    Ref<Object> tutorialGlow, autofindGlow, specialityRowGlow, powerRowGlow, middleCyclistGlow;
};

} // namespace Kwy
