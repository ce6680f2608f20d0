#pragma once

#include "data/Kinds.h"
#include "ui/AbstractScreen.h"

#include <vector>

namespace Kwy {

class DetailResultController;
class DraggedPanel;
class RankingController;
class ResultController;
class RiderPicture;

// What an event's race has brought, before the player goes back to the menu: his riders in the
// order in which they came in, and on a second page the rankings of the whole field.
class ResultScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void ShowContinueButton(); // after a moment to look

protected:
    void Wire(Wiring& w) override;

private:
    void ShowPage(int page, bool atOnce);
    void OnButtonRanking();
    void OnButtonResult();
    void confirmCallback();
    void buildControllers();

    Template RankingPageTemplate, ResultPageTemplate;
    Ref<Kwy::DraggedPanel> DraggedPanel;
    Ref<Kwy::RankingController> RankingController;
    Ref<Kwy::ResultController> ResultController;
    Ref<Object> ButtonRanking, ButtonResult, ContinueButton;
};

// The page with the player's riders, beside the finish as they saw it.
class ResultController : public Component {
public:
    void Build();

protected:
    void Wire(Wiring& w) override;

private:
    void ShowPins(CompetitionType rules);

    std::vector<Ref<DetailResultController>> DetailList;
    Ref<Text> LabelTitle;
    Ref<Image> head, ImageSprintPointsPin, ImageMountainPointsPin;
    Ref<RiderPicture> rider;
    Ref<Object> confetti, won, lost;
};

// One rider on that page.
class DetailResultController : public Component {
public:
    void Build(const std::string& name, int place, int sprint, int mountain);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> label, pos, sprintPoints, mountainPoints;
    Ref<Object> podium; // behind the first three places
};

} // namespace Kwy
