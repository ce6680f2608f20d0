#include "career/CareerScreen.h"

#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "career/CareersCardsList.h"
#include "career/CompetitionStepCardView.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "runtime/SoundManager.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(CareerScreen);
REGISTER_COMPONENT(SeasonButton);

constexpr float TITLE_HEIGHT = 328, TABS_HEIGHT = 152, LOWER_MARGIN = 24; // units
constexpr float LEAST_FLICK = 50;                                         // units a second
constexpr float FLICK_SECONDS = 0.33f; // how long the cards would go on moving
constexpr float MOVE_SECONDS = 0.5f, FAST_MOVE_SECONDS = 0.3f;

// --- SeasonButton

void SeasonButton::Wire(Wiring& w) {
    WIRE(activeParent, unActiveParent, label, lockIcon, rewardWaits);
}

void SeasonButton::Setup(int newSeason, Callback<void(int)> newTapped) {
    season = newSeason;
    tapped = std::move(newTapped);
    for (const Ref<Text>& caption : label)
        caption->text = Format(Localized("ID_SEASON"), {std::to_string(season)});
    object->Get<Button>()->clicked = Bind([this] { tapped(season); });
}

void SeasonButton::Refresh() {
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    for (const Ref<Object>& icon : lockIcon)
        icon->SetActive(!last || last->SeasonNumber < season);
    timer = 0;
    activeParent->SetActive(Career().SelectedSeason == season);
    unActiveParent->SetActive(Career().SelectedSeason != season);
}

// The tab shows that a reward waits on one of its season's cards.
void SeasonButton::OnUpdate() {
    if (!TimeIsUp(timer, 0.5f))
        return;
    const auto& seasons = Career().CompetitionStateDataList;
    const auto place = std::size_t(season - 1);
    rewardWaits->SetActive(place < seasons.size() &&
                           std::ranges::any_of(seasons[place], IsClaimable));
}

// --- CareerScreen

void CareerScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(seasonButtonPrefab, seasonButtonsParent, scroll, CareerCardList, starsLabel);
}

void CareerScreen::OnCreate() {
    for (int season = 1; season <= Globals::SEASONS_COUNT; ++season) {
        SeasonButton* button = seasonButtonPrefab.Make(*seasonButtonsParent).Get<SeasonButton>();
        button->Setup(season, Bind([this](int chosen) { TappedSeasonButton(chosen); }));
        seasonsButtonsList.push_back(button);
    }
}

void Neighbours::GoToCareer() {
    CareerStateData& career = Career();
    career.InitInside();
    if (const CompetitionStatePtr last = career.GetLastUnlockedCompetition())
        career.SelectedSeason = last->SeasonNumber;
    if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::CareerScreen);
}

void CareerScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    Career().InitInside();
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    const bool hasTabs = last && last->SeasonNumber > 1;
    seasonButtonsParent->SetActive(hasTabs);
    scroll->object->SetSize({0, -(TITLE_HEIGHT + (hasTabs ? TABS_HEIGHT : 0) + LOWER_MARGIN)});
    starsLabel->text = std::to_string(Career().GetStarsAmount());
    CareerCardList->Build();
    for (const Ref<SeasonButton>& button : seasonsButtonsList)
        button->Refresh();
    GoToCurrentCareerStep();
}

void CareerScreen::TappedSeasonButton(int season) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    Career().SelectedSeason = season;
    CareerCardList->ResetData();
    for (const Ref<SeasonButton>& button : seasonsButtonsList)
        button->Refresh();
    GoToCurrentCareerStep();
}

// --- Scrolling

void CareerScreen::OnUpdate() {
    const float velocity = scroll->velocity.x;
    if (App::Current().Input().IsPressed()) {
        snapAfterVelocityMet = std::abs(velocity) > LEAST_FLICK;
        return;
    }
    if (std::exchange(snapAfterVelocityMet, false))
        GoToClosestCareerStep(velocity);
}

void CareerScreen::GoToStep(int step, bool faster) {
    Object& row = *CareerCardList->object;
    const float width = CareerCardList->StepWidth();
    const float middle = (float(CareerCardList->CardsInView()) + 1) / 2;
    const float end = scroll->object->Area().width - row.Area().width;
    scroll->velocity = {};
    Tween::Position(row, {std::clamp((middle - float(step)) * width, std::min(end, 0.0f), 0.0f), 0},
                    faster ? FAST_MOVE_SECONDS : MOVE_SECONDS)
        .InRealTime();
}

void CareerScreen::GoToClosestCareerStep(float velocity) {
    const float width = CareerCardList->StepWidth();
    const float middle = (float(CareerCardList->CardsInView()) + 1) / 2;
    const float target = CareerCardList->object->Position().x + velocity * FLICK_SECONDS;
    GoToStep(int(std::lround(middle - target / width)), false);
}

void CareerScreen::GoToCurrentCareerStep() {
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    const bool isThisSeason = last && last->SeasonNumber == Career().SelectedSeason;
    GoToStep(isThisSeason ? last->StaticData->Order : 1, false);
}

} // namespace Kwy
