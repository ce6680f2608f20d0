#include "career/CareerTeamController.h"

#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/EnergyRefill.h"
#include "career/StageWishView.h"
#include "career/StageWishes.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/Neighbours.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "shop/ui/ShopScreen.h"
#include "team/CyclistCardView.h"
#include "team/OverdueClaims.h"
#include "team/TeamManagmentScreen.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(CareerTeamController);

void CareerTeamController::Wire(Wiring& w) {
    TeamController::Wire(w);
    WIRE(stageLabel, routeLabel, kindLabel, wishesLabel, kindPlate, kindIcon, weatherIcon,
         rankingButton, startButton, startButtonLabel, startButtonCostLabel,
         compatibilityProgressBarElements, poorColor, fairColor, goodColor, wishes, tutorialGlow,
         autofindGlow, specialityRowGlow, powerRowGlow, middleCyclistGlow);
    w.Action("RankingsButtonTapped", &CareerTeamController::RankingsButtonTapped);
}

void CareerTeamController::Build() {
    for (std::size_t slot = 0; slot < wishes.size(); ++slot) {
        wishes[slot]->autofindButton->clicked = Bind([this, slot] { AutofindTapped(int(slot)); });
        wishes[slot]->specialityButton->clicked = Bind([this, slot] { Explain(slot); });
    }
    startButton->clicked = Bind([this] { StartTapped(); });
    if (const EtapePtr ofLesson = Neighbours::StageOfNextRace())
        ShowStage(*ofLesson);
    else if (const EtapeDataPtr stage = Career().GetSelectedStage())
        ShowStage(*stage->StaticData);
    toSortRecommended = true;
    Built ? FullRefresh() : TeamController::Build();
    ClaimWhatIsDone(Bind([this] {
        // After a claim somebody else may be the strongest, so the team is sorted again, unless the
        // player has changed it himself meanwhile.
        const TeamDataPtr team = TeamController::GetCurrentTeam();
        toSortRecommended = !inReplace && team && team->GetCyclistIdsArray() == sortedAs;
        FullRefresh();
    }));
    EnergyRefill::Begin(Career().GetCurrentCompetition(), Bind([this](std::size_t slot) {
                            constexpr float SECONDS = 0.3f;
                            const float energy = GetCurrentCyclists()[slot]->Energy;
                            cardList[slot]->UpdateEnergy(energy / CyclistData::MAX_ENERGY, SECONDS,
                                                         0);
                        }));
}

void CareerTeamController::ShowStage(const EtapeStaticData& stage) {
    stageLabel->text = CareerLook::StageTitle(stage);
    routeLabel->text = stage.StartCity + " – " + stage.EndCity;
    kindLabel->text = CareerLook::KindName(stage.SubType);
    kindIcon->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
    kindPlate->color = CareerLook::HeadColor(*Career().GetCurrentCompetition()->StaticData);
    CareerLook::ShowWeather(*weatherIcon, stage.WeatherConfigReference);
    rankingButton->object->SetActive(stage.EtapeNumber > 1);
    wishesLabel->text =
        Localized(stage.Type == EtapeType::ETAPE_TEAM_TIME_TRIAL ? "ID_TEAM_TIME_TRIAL_HINT"
                  : IsTimeTrial(stage.Type)                      ? "ID_TIME_TRIAL_HINT"
                                                                 : "ID_STAGE_WANTS");
    startButtonLabel->text =
        Localized(IsTimeTrial(stage.Type) ? "ID_SIMULATE_TIME_TRIAL" : "ID_LETS_RIDE");
    startButtonCostLabel->text = std::to_string(stage.StaminaCost);
}

// --- The team

TeamDataPtr CareerTeamController::GetCurrentTeam() const {
    const CompetitionStatePtr race = Career().GetCurrentCompetition();
    return race && race->PlayerTeam ? race->PlayerTeam : TeamController::GetCurrentTeam();
}

int CareerTeamController::GetCompatibilityValue() const {
    const EtapeDataPtr stage = Career().GetSelectedStage();
    return stage ? StageWishes(*stage->StaticData, Career().SelectedSeason)
                       .GetCompatibilityValue(GetCurrentCyclists())
                 : 0;
}

void CareerTeamController::RefreshCompatibilityBar() {
    const EtapeDataPtr stage = Career().GetSelectedStage();
    if (!stage)
        return;
    const StageWishes wanted(*stage->StaticData, Career().SelectedSeason);
    // Sorting calls this function again, so the flag is cleared first.
    if (std::exchange(toSortRecommended, false))
        SortRecommended(wanted);
    ShowBar(GetCompatibilityValue(), *stage->StaticData);
    SetupRecommended(wanted);
}

// Sorts the chosen team. Its copy in the race follows.
void CareerTeamController::SortRecommended(const StageWishes& wanted) {
    const TeamDataPtr team = TeamController::GetCurrentTeam();
    if (!team)
        return;
    const StageWishes::Riders sorted = wanted.SortRecommended(team->Cyclists);
    for (std::size_t slot = 0; slot < sorted.size(); ++slot)
        replaceCyclistOnSlot(int(slot), sorted[slot], slot + 1 == sorted.size());
    sortedAs = team->GetCyclistIdsArray();
}

void CareerTeamController::ShowBar(int value, const EtapeStaticData& stage) {
    const float harmony = float(value) / Globals::MAX_CAREER_RECOMMENDED_COMPATIBILITY;
    const Color& color = harmony < stage.RecommendedCompatibilityBoostThreshold1   ? poorColor
                         : harmony < stage.RecommendedCompatibilityBoostThreshold2 ? fairColor
                                                                                   : goodColor;
    for (std::size_t i = 0; i < compatibilityProgressBarElements.size(); ++i) {
        compatibilityProgressBarElements[i]->object->SetActive(int(i) < value);
        compatibilityProgressBarElements[i]->color = color;
    }
}

void CareerTeamController::SetupRecommended(const StageWishes& wanted) {
    const StageWishes::Riders riders = GetCurrentCyclists();
    const StageWishes::Riders others = RidersOutside(riders);
    const std::vector<StageWishes::Help> help = wanted.FindHelp(riders, others);
    const auto toShop = [this](ShopScreen::Page page) {
        return Bind([page] { ShopScreen::Open(page); });
    };
    for (std::size_t slot = 0; slot < wishes.size() && slot < wanted.Specialities.size(); ++slot) {
        const CyclistDataPtr rider = slot < riders.size() ? riders[slot] : nullptr;
        const bool isTimeTrial = IsTimeTrial(wanted.Type);
        const bool isRight = isTimeTrial || wanted.HasSpeciality(slot, rider);
        const int power = rider ? rider->GetOverallValueAsInt() : 0;
        const bool isStrong = !wanted.IsPowerTooLow(power);
        if (isTimeTrial)
            wishes[slot]->ShowSpecialityThatWinsNothing(wanted.Specialities[slot]);
        else
            wishes[slot]->ShowSpeciality(wanted.Specialities[slot], isRight);
        const bool isLesson = RunningLesson::IsMandatoryTutorialInProgress();
        wishes[slot]->ShowPower(isLesson && power > 0 ? power : wanted.Value, isStrong);
        const bool hasFound = wanted.AutofindBetterRider(slot, riders, others) != nullptr;
        const CyclistDataPtr idle =
            hasFound ? nullptr : wanted.FindRiderWithoutBike(slot, riders, others);
        wishes[slot]->ShowAutofind(hasFound || !(isRight && isStrong), hasFound);
        if (idle)
            wishes[slot]->ShowHelp(Localized("ID_RIDER_NEEDS_BIKE", {idle->Name()}),
                                   IsAnyBikeFree() ? WayTo(*idle) : toShop(ShopScreen::BIKE_PACKS));
        else if (help[slot].IsPack)
            wishes[slot]->ShowHelp(Localized("ID_PACK_HELPS_MOST"),
                                   toShop(ShopScreen::RIDER_PACKS));
        else if (help[slot].ToTrain)
            wishes[slot]->ShowHelp(Localized("ID_TRAINING_HELPS_MOST"), WayTo(*help[slot].ToTrain));
        else
            wishes[slot]->ShowHelp("", {});
    }
}

Callback<> CareerTeamController::WayTo(const CyclistData& rider) {
    return Bind(
        [id = rider.CyclistId()] { TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(id); });
}

// A text about what riders of this speciality are good at.
static std::string SpecialityHint(CyclistType type) {
    constexpr const char* HINTS[] = {"ID_SPRINTER_HINT",   "ID_BAROUDEUR_HINT",
                                     "ID_ROULEUR_HINT",    "ID_CLIMBER_HINT",
                                     "ID_PUNCHER_HINT",    "ID_TIME_TRIALIST_HINT",
                                     "ID_DOMESTIQUE_HINT", "ID_THE_LEAD_OUT_MAN_HINT"};
    const std::size_t place = std::size_t(type) - 1;
    return place < std::size(HINTS) ? Localized(HINTS[place]) : "";
}

void CareerTeamController::Explain(std::size_t slot) {
    const EtapeDataPtr stage = Career().GetSelectedStage();
    if (!stage)
        return;
    const StageWishes wanted(*stage->StaticData, Career().SelectedSeason);
    if (slot < wanted.Specialities.size())
        wishesLabel->text = Helpers::GetSpecialityName(wanted.Specialities[slot]) + ": " +
                            SpecialityHint(wanted.Specialities[slot]);
}

void CareerTeamController::AutofindTapped(int slot) {
    const EtapeDataPtr stage = Career().GetSelectedStage();
    if (!stage)
        return;
    const StageWishes wanted(*stage->StaticData, Career().SelectedSeason);
    const StageWishes::Riders riders = GetCurrentCyclists();
    const CyclistDataPtr found =
        wanted.AutofindBetterRider(std::size_t(slot), riders, RidersOutside(riders));
    if (!found)
        return;
    replaceCyclistOnSlot(slot, found, true);
    GlowCardOnSlot(slot, true);
}

// --- Buttons

// One tap starts one stage. If the menu is still open in the next frame, the stage has not begun.
void CareerTeamController::StartTapped() {
    const EtapeDataPtr stage = Career().GetSelectedStage();
    StagesScreen* screen = object->FindAbove<StagesScreen>();
    if (!stage || !screen)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    StagesScreen::ReportFirstSteps("go");
    EnergyRefill::End();
    startButton->interactable = false;
    Start(WakeStartButton());
    screen->toGame(stage->StaticData->EtapeNumber, false);
}

Task CareerTeamController::WakeStartButton() {
    co_await NextFrame();
    startButton->interactable = true;
}

void CareerTeamController::RankingsButtonTapped() {
    Phone::Current().analytics->Design("CareerRanking:RankingTapped");
    if (StagesScreen* screen = object->FindAbove<StagesScreen>())
        screen->ShowRankingsFromTeamScreen();
}

// --- Lessons

void CareerTeamController::ShowTutorialGlow(bool panel, bool autofind) {
    tutorialGlow->SetActive(panel);
    autofindGlow->SetActive(autofind);
}

void CareerTeamController::ShowTutorialGlowRecommendations(bool specialityRow, bool powerRow,
                                                           bool middleCyclist) {
    specialityRowGlow->SetActive(specialityRow);
    powerRowGlow->SetActive(powerRow);
    middleCyclistGlow->SetActive(middleCyclist);
}

CyclistDataPtr CareerTeamController::GetCyclistBasedOnCyclistCardPosition(float x) const {
    constexpr float ENDS[] = {0.26f, 0.44f, 0.62f, 0.80f, 0.98f};
    const auto slot = std::size_t(std::upper_bound(std::begin(ENDS), std::end(ENDS), x) - ENDS);
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    return slot < riders.size() ? riders[slot] : nullptr;
}

} // namespace Kwy
