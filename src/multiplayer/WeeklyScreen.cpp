#include "multiplayer/WeeklyScreen.h"

#include "base/Numbers.h"
#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/MiniMap.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/EventPanels.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/MultiplayerMode.h"
#include "online/SpriteLoader.h"
#include "player/MultiplayerStateData.h"
#include "runtime/SoundManager.h"
#include "ui/GenericPopups.h"
#include "ui/widgets/SliderButton.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(WeeklyScreen);

void WeeklyScreen::Wire(Wiring& w) {
    ContestScreen::Wire(w);
    WIRE(background, racePage, rankingPage, nextButton, prevButton, jerseys, eventNameLabel,
         routeLabel, kindLabel, TotalPartsLabel, staminaCost, head, typeIcon, weatherTypeIcon,
         topology, PlayButtonLock, tabs, tabIcons, headerVictoriesOrPoints);
    w.Action("Next", &WeeklyScreen::ShowNext);
    w.Action("Previous", &WeeklyScreen::ShowPrevious);
    w.Action("Jersey", &WeeklyScreen::ShowJersey);
    w.Action("Ride", &WeeklyScreen::OnLaunchStage);
}

// After a race the menu opens the event that was ridden.
TournamentType WeeklyScreen::RiddenLast() {
    const auto ridden = MultiplayerState().SelectedMultiEventData;
    return ridden ? ridden->TournamentType : TournamentType::STANDARD;
}

void WeeklyScreen::Setup(TournamentType type) {
    tournamentType = type;
}

std::shared_ptr<MultiEventData> WeeklyScreen::Record() const {
    return MultiplayerState().GetMultiEventData(tournamentType);
}

std::string_view WeeklyScreen::Section() const {
    return MultiplayerStateData::GetMultiEventSaveKey(tournamentType);
}

void WeeklyScreen::TransitionIn() {
    Career().InitInside();
    Phone::Current().analytics->Design("MultiEvent:" +
                                       TournamentTypeHelpers::NameOf(tournamentType));
    const bool isSingleDay = tournamentType == TournamentType::ONE_DAY_EVENT;
    background->object->Parent()->SetActive(isSingleDay);
    if (isSingleDay)
        SpriteLoader::LoadSprite(background, "maps-default-gfx", "img_shore");
    shownJersey = JerseyType::TIME_RANKING_JERSEY;
    ShowPage(false);
    ContestScreen::TransitionIn();
}

void WeeklyScreen::ShowContest() {
    const auto record = Record();
    const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
    if (!event)
        return;
    if (!record->IsOver())
        MultiplayerState().StartEvent(tournamentType);
    ShowStage(*event);
    ShowPlaces();
    ShowRaces();
}

Ref<AbstractScreen> WeeklyScreen::CustomPrevScreen() {
    if (!rankingPage->IsSwitchedOn())
        return AbstractScreen::CustomPrevScreen();
    ShowPage(false);
    return this;
}

void WeeklyScreen::ShowPage(bool rankings) {
    racePage->SetActive(!rankings);
    rankingPage->SetActive(rankings);
    nextButton->SetActive(!rankings);
    prevButton->SetActive(rankings);
    if (rankings)
        ShowRanking();
}

bool WeeklyScreen::LacksPlace() const {
    const auto record = Record();
    return record &&
           std::any_of(std::begin(CONTEST_JERSEYS), std::end(CONTEST_JERSEYS),
                       [&](JerseyType jersey) { return record->BoardOf(jersey).Rank() < 1; }) &&
           !record->IsOver();
}

// A player without an entry gets one, so that he has a place before his first race.
void WeeklyScreen::PlacesRead() {
    const auto record = Record();
    if (!record)
        return;
    record->SubmitZeroScores();
    ShowPlaces();
    ShowRaces();
    if (rankingPage->IsSwitchedOn())
        ShowRanking();
}

// --- The race

void WeeklyScreen::ShowPlaces() {
    const auto record = Record();
    if (!record || !record->StaticData())
        return;
    const CompetitionType rules = record->StaticData()->Type;
    for (std::size_t i = 0; i < jerseys.size(); ++i) {
        Helpers::SetCorrectIngameJersey(*jerseys[i]->jerseyImage, rules, CONTEST_JERSEYS[i]);
        jerseys[i]->Show(record->BoardOf(CONTEST_JERSEYS[i]).Rank(),
                         *record->RewardsOf(CONTEST_JERSEYS[i]));
    }
}

void WeeklyScreen::ShowStage(const MultiEventStaticData& event) {
    eventNameLabel->text = Localized(event.EventName);
    head->color = CareerLook::HeadColor(event.Type);
    staminaCost->text = std::to_string(event.StaminaCost);
    const EtapePtr stage =
        GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(event.StageEtapeId);
    if (!stage)
        return;
    routeLabel->text = fmt::format("{} – {}", stage->StartCity, stage->EndCity);
    kindLabel->text = CareerLook::KindName(stage->SubType);
    typeIcon->sprite = Picture::Named(CareerLook::KindIcon(stage->SubType));
    CareerLook::ShowWeather(*weatherTypeIcon, event.WeatherConfigReference);
    topology->ShowStage(*stage, event.Type);
}

void WeeklyScreen::ShowRaces() {
    const auto record = Record();
    const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
    if (!event)
        return;
    PlayButtonLock->SetActive(!record->CanLaunchStage());
    TotalPartsLabel->text = fmt::format("{} {}/{}", Localized("ID_PARTICIPATION_COUNT"),
                                        record->StageParticipations, event->MaxStageParticipations);
    steps->Show(event->ParticipationRewards, record->StageParticipations,
                record->ParticipationRewardsClaimed);
}

void WeeklyScreen::OnLaunchStage() {
    const auto record = Record();
    const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
    if (!event || record->IsOver()) // it has ended meanwhile
        return EventsScreens::Show(tournamentType == TournamentType::ONE_DAY_EVENT
                                       ? EventsScreens::ScrollToOneDayEventWindow
                                       : EventsScreens::ScrollToWeeklyEventWindow);
    if (!record->CanLaunchStage()) {
        screenManager->InfoModal()->Setup(
            Localized("ID_MULTIPLAYER_REACHED_MAXIMUM_PARTICIPATIONS_TITLE"),
            Localized("ID_MULTIPLAYER_REACHED_MAX_DESC_ALL_LOCKED"),
            Localized("ID_MULTIPLAYER_REACHED_MAXIMUM_PARTICIPATIONS_BUTTON"), {});
        return;
    }
    Ride(Section());
}

// --- The rankings

void WeeklyScreen::ShowJersey(std::string tab) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    shownJersey = CONTEST_JERSEYS[std::size_t(std::clamp(ParseInt(tab), 0, 2))];
    ShowRanking();
}

void WeeklyScreen::ShowRanking() {
    const auto record = Record();
    if (!record || !record->StaticData())
        return;
    const CompetitionType rules = record->StaticData()->Type;
    for (std::size_t i = 0; i < tabs.size(); ++i)
        CONTEST_JERSEYS[i] == shownJersey ? tabs[i]->Enable() : tabs[i]->Disable();
    for (std::size_t i = 0; i < tabIcons.size(); ++i)
        Helpers::SetCorrectIngameJersey(*tabIcons[i], rules, CONTEST_JERSEYS[i / 2]);
    headerVictoriesOrPoints->text =
        Localized(shownJersey == JerseyType::TIME_RANKING_JERSEY ? "ID_RANK_VICTORIES"
                                                                 : "ID_RANKINGS_POINTS");
    ShowBoard(record, record->BoardOf(shownJersey));
}

} // namespace Kwy
