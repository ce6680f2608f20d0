#include "race/view/ResultScreen.h"

#include "career/CareerLook.h"
#include "career/RankingController.h"
#include "engine/RiderPicture.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "online/SpriteLoader.h"
#include "race/engine/Race.h"
#include "race/view/CyclistAnimationHandler.h"
#include "race/view/GameplayController.h"
#include "race/view/RaceStandings.h"
#include "runtime/SoundManager.h"
#include "ui/widgets/DraggedPanel.h"

namespace Kwy {

REGISTER_COMPONENT(ResultScreen);
REGISTER_COMPONENT(ResultController);
REGISTER_COMPONENT(DetailResultController);

namespace {

constexpr int RESULT_PAGE = 0, RANKING_PAGE = 1;
constexpr double SECONDS_BEFORE_FILLING = 0.3; // so that the screen comes in without a halt
constexpr int PODIUM = 3;

} // namespace

void ResultScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(RankingPageTemplate, ResultPageTemplate, DraggedPanel, ButtonRanking, ButtonResult,
         ContinueButton);
    w.Action("OnButtonRanking", &ResultScreen::OnButtonRanking);
    w.Action("OnButtonResult", &ResultScreen::OnButtonResult);
    w.Action("confirmCallback", &ResultScreen::confirmCallback);
}

void ResultScreen::TransitionIn() {
    Build(); // the race's scene has no manager of screens to do it
    AbstractScreen::TransitionIn();
    DraggedPanel->DestroyContents();
    DraggedPanel->Init();
    ResultController =
        DraggedPanel->addDynamicContent(ResultPageTemplate).Find<Kwy::ResultController>();
    RankingController =
        DraggedPanel->addDynamicContent(RankingPageTemplate).Find<Kwy::RankingController>();
    DraggedPanel->Build();
    DraggedPanel->Reset();
    ShowPage(RESULT_PAGE, true);
    ContinueButton->SetActive(false);
    AfterReal(SECONDS_BEFORE_FILLING, Bind([this] { buildControllers(); }));
    GameplayController::Instance()->SetFastForwardingSpeed(1);
}

void ResultScreen::buildControllers() {
    RankingController->Show(
        std::make_shared<RaceStandings>(*GameplayController::Instance()->TheRace()));
    ResultController->Build();
}

void ResultScreen::ShowContinueButton() {
    ContinueButton->SetActive(true);
}

// One of the two buttons lies over the other: the one that leads to the page not shown.
void ResultScreen::ShowPage(int page, bool atOnce) {
    const auto show = [](Object& button, bool isShown) {
        button.opacity = isShown ? 1 : 0;
        button.takesTouches = isShown;
    };
    show(*ButtonRanking, page == RESULT_PAGE);
    show(*ButtonResult, page == RANKING_PAGE);
    if (!atOnce)
        DraggedPanel->GoTo(page);
}

void ResultScreen::OnButtonRanking() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ShowPage(RANKING_PAGE, false);
}

void ResultScreen::OnButtonResult() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ShowPage(RESULT_PAGE, false);
}

void ResultScreen::confirmCallback() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ContinueButton->SetActive(false);
    GameplayController::Instance()->StageFinishedChangeScene();
    DailyChallengeTutorialScenario::SendAnalyticsEvent(
        DailyChallengeTutorialScenario::RACE_CONTINUED);
}

void ResultController::Wire(Wiring& w) {
    WIRE(DetailList, LabelTitle, head, ImageSprintPointsPin, ImageMountainPointsPin, rider,
         confetti, won, lost);
}

void ResultController::Build() {
    Race& race = *GameplayController::Instance()->TheRace();
    const CompetitionType rules = race.Setup.CompetitionType;
    LabelTitle->text = RaceStandings(race).Title();
    head->color = CareerLook::HeadColor(rules);
    ShowPins(rules);

    std::size_t row = 0;
    int place = 0;
    for (const int id : race.Map.LastGateData().Ranking) {
        ++place;
        const Cyclist& cyclist = race.GetCyclistById(id);
        if (!cyclist.IsPlayerCyclist || row == DetailList.size())
            continue;
        if (row == 0) {
            rider->pose.colors = ColorsOf(cyclist);
            rider->pose.clip = place == 1 ? "finish_pose_biker" : "common_biker";
            confetti->SetActive(place == 1);
            won->SetActive(place == 1);
            lost->SetActive(place > 1 && race.Setup.IsForVictory);
        }
        DetailList[row++]->Build(cyclist.StaticData().Name, place,
                                 cyclist.Standings.VirtualSprintPoints,
                                 cyclist.Standings.VirtualMountainPoints);
    }
}

// Where a jersey does not look like Velmarre's, a pin in its colour stands for the points.
void ResultController::ShowPins(CompetitionType rules) {
    const auto showPin = [](Ref<Image>& image, Color color) {
        SpriteLoader::LoadSprite(image, "small-icons-gfx", "pin_white");
        image->color = color;
    };
    if (rules != CompetitionType::VELMARRE_RULES_COMPETITION)
        showPin(ImageMountainPointsPin, {0.1f, 0.3f, 0.65f, 1});
    if (rules == CompetitionType::BRENZIA_RULES_COMPETITION)
        showPin(ImageSprintPointsPin, {0.78f, 0, 0.33f, 1});
}

void DetailResultController::Wire(Wiring& w) {
    WIRE(label, pos, sprintPoints, mountainPoints, podium);
}

void DetailResultController::Build(const std::string& name, int place, int sprint, int mountain) {
    label->text = name;
    pos->text = std::to_string(place);
    sprintPoints->text = std::to_string(sprint);
    mountainPoints->text = std::to_string(mountain);
    podium->SetActive(place <= PODIUM);
}

} // namespace Kwy
