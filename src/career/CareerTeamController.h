#pragma once

#include "engine/Geometry.h"
#include "team/TeamController.h"

#include <vector>

namespace Kwy {

class StageWishView;
struct EtapeStaticData;
struct StageWishes;

// The five who ride the selected stage, and how well they fit it. What the stage wants on a place
// is below its card. One panel of the stages screen, with a title row of its own.
class CareerTeamController : public TeamController {
public:
    CareerTeamController() { isForCareer = true; }

    // Called each time that the panel is shown, for the stage that is selected by then.
    void Build() override;
    void RefreshCompatibilityBar() override;
    TeamDataPtr GetCurrentTeam() const override;
    int GetCompatibilityValue() const; // how well these riders fit the stage, from 0 to 10

    void AutofindTapped(int slot);
    // The rider whose card is at `x`, a share of the panel's width; none to the right of the last.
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
    Callback<> WayTo(const CyclistData& rider); // opens his page
    void Explain(std::size_t slot);
    void StartTapped();
    Task WakeStartButton();
    void RankingsButtonTapped();

    Ref<Text> stageLabel, routeLabel, kindLabel;
    Ref<Text> wishesLabel; // the heading above `wishes`, or the meaning of the tapped speciality
    Ref<Image> kindPlate, kindIcon, weatherIcon;
    Ref<Button> rankingButton, startButton;
    Ref<Text> startButtonLabel, startButtonCostLabel;
    std::vector<Ref<Image>> compatibilityProgressBarElements; // one for each point
    Color poorColor, fairColor, goodColor;                    // of the bar
    std::vector<Ref<StageWishView>> wishes;                   // one for each place
    std::vector<int> sortedAs; // ids as last sorted; another order is the player's own
    Ref<Object> tutorialGlow, autofindGlow, specialityRowGlow, powerRowGlow, middleCyclistGlow;
};

} // namespace Kwy
