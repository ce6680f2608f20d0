#include "events/MainHubSpecialEventsInfo.h"

#include "career/CareerLook.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "events/CompetitionEventData.h"
#include "events/CupLook.h"
#include "events/EventWindows.h"
#include "events/EventsScreen.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/CyclistCardView.h"

namespace Kwy {

REGISTER_COMPONENT(MainHubSpecialEventsInfo);

void MainHubSpecialEventsInfo::Wire(Wiring& w) {
    WIRE_OPTIONAL(eventsScreenWindow, container);
    WIRE(eventNameLabel, stageLabel, endCityLabel, timeLeftLabel, buttonLabel, typeLabel, typeIcon,
         specialityLabel, specialityIcon, secondSpeciality, secondSpecialityLabel,
         secondSpecialityIcon, head, image, logo);
    WIRE_OPTIONAL(iconInsteadOfLogo);
    WIRE(rewardSoft, rewardHard, rewardBikeParts, glows, rewardDescription, cyclistCardParent,
         cyclistCard);
    WIRE_OPTIONAL(shrinkTo);
    w.Action("ClickedEventWindow", &MainHubSpecialEventsInfo::ClickedEventWindow);
    w.Action("StartAnimation", &MainHubSpecialEventsInfo::StartAnimation);
}

void MainHubSpecialEventsInfo::OnStart() {
    if (eventsScreenWindow)
        UpdateWindow();
}

void MainHubSpecialEventsInfo::OnUpdate() {
    if (!TimeIsUp(updateTimer, 1))
        return;
    if (eventsScreenWindow)
        UpdateWindow();
    else
        UpdatePanel();
}

// --- Contents

void MainHubSpecialEventsInfo::ShowEvent(const CompetitionEventStaticData& event) {
    if (event.EventID == eventIdSetup)
        return;
    eventIdSetup = event.EventID;
    PlayerProfile::Instance().SetCompEventInfoPopupSeen(event.EventID);
    eventNameLabel->text = EventNameLocalized(event.CompetitionEventName);
    endCityLabel->text = event.EndCity;
    head->color = CareerLook::HeadColor(event.Type);
    SpriteLoader::LoadSprite(image, event.PopupImageBundleName, event.PopupImageName);
    CupLook::ShowLogo(logo, event, iconInsteadOfLogo);

    const CupLook::Kind kind = CupLook::KindOf(event.StageEtapeId);
    typeLabel->text = CareerLook::KindName(kind.type);
    typeIcon->sprite = Picture::Named(CareerLook::KindIcon(kind.type));
    specialityLabel->text = Helpers::GetSpecialityName(kind.speciality);
    Helpers::SetSpecialityImage(kind.speciality, *specialityIcon);
    secondSpeciality->SetActive(kind.second.has_value());
    if (kind.second) {
        secondSpecialityLabel->text = Helpers::GetSpecialityName(*kind.second);
        Helpers::SetSpecialityImage(*kind.second, *secondSpecialityIcon);
    }
    ShowRewards(event);
}

void MainHubSpecialEventsInfo::ShowRewards(const CompetitionEventStaticData& event) {
    rewardSoft->SetActive(event.DailyGoalRewardsContainSoftCurrency());
    rewardHard->SetActive(event.DailyGoalRewardsContainHardCurrency());
    rewardBikeParts->SetActive(event.DailyGoalRewardsContainBikeParts());
    rewardDescription->text = CupLook::NameOfMainReward(event);
    for (std::size_t i = 0; i < glows.size(); ++i)
        glows[i]->SetActive(int(i) == event.RewardsHighlightType);
    const CyclistPtr rider = event.FindMainCyclistReward();
    cyclistCardParent->SetActive(rider != nullptr);
    if (!rider)
        return;
    cyclistCard->BlockAnyActions = true;
    cyclistCard->buildCard(std::make_shared<CyclistData>(rider));
    cyclistCard->ShowBottomLevelValue();
}

// --- As a window of the events screen, which opens the cup's own screen

void MainHubSpecialEventsInfo::UpdateWindow() {
    const std::optional<CupNow> cup = FindCup(isSecondSlot);
    if (!cup) {
        if (EventsScreen* screen = object->FindAbove<EventsScreen>())
            screen->EventIsGone();
        return;
    }
    ShowEvent(*cup->stage);
    eventAvailableToPlay = cup->phase != CupNow::COUNTING;
    stageLabel->text =
        eventAvailableToPlay ? CupLook::StageName(*cup->stage) : CupLook::RewardsTitle();
    timeLeftLabel->text = cup->phase == CupNow::OVER ? Localized("ID_CLAN_MARKET_REQUEST_ENDED")
                                                     : Helpers::GetTimeLeftString(cup->left);
    buttonLabel->text = Localized(cup->phase == CupNow::RUNNING    ? "ID_PLAY"
                                  : cup->phase == CupNow::COUNTING ? "ID_AWAITING"
                                                                   : "ID_CONTINUE");
}

void MainHubSpecialEventsInfo::ClickedEventWindow() {
    if (!eventAvailableToPlay)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    CupLook::OpenScreen(isSecondSlot);
}

// --- As a panel on the hub

void MainHubSpecialEventsInfo::ShowIfNeeded(bool second) {
    const CompetitionEventStaticData* running =
        MultiplayerState().GetCurrentCompetitionEvent(second);
    if (running && !PlayerProfile::Instance().GetCompEventInfoPopupSeen(running->EventID))
        ForceShow(second);
}

void MainHubSpecialEventsInfo::ForceShow(bool second) {
    const CompetitionEventStaticData* running =
        MultiplayerState().GetCurrentCompetitionEvent(second);
    if (!running)
        return;
    isSecondSlot = second;
    container->SetActive(true);
    container->SetScale(1);
    ShowEvent(*running);
    UpdatePanel();
}

// While the panel is open, the next stage may begin.
void MainHubSpecialEventsInfo::UpdatePanel() {
    if (!container->IsActive() || closing.IsRunning())
        return;
    if (const auto* running = MultiplayerState().GetCurrentCompetitionEvent(isSecondSlot)) {
        ShowEvent(*running);
        stageLabel->text = CupLook::StageName(*running);
        timeLeftLabel->text = Helpers::GetTimeLeftString(running->EndTime - ServerTime::Now());
    } else {
        container->SetActive(false);
    }
}

bool MainHubSpecialEventsInfo::Fold() {
    if (eventsScreenWindow || !container->IsActive() || closing.IsRunning())
        return false;
    StartAnimation();
    return true;
}

void MainHubSpecialEventsInfo::StartAnimation() {
    if (!closing.IsRunning())
        closing = Start(Close());
}

// The panel shrinks onto the hub's button, so that the player knows where to find it again.
Task MainHubSpecialEventsInfo::Close() {
    constexpr float FADE = 0.15f, SHRINK = 0.35f, FADE_OUT = 0.2f; // seconds
    place = container->Position();
    SoundManager::Instance().PlaySound("MENU_SELECT");
    Tween::Opacity(*cyclistCardParent, 0, FADE).InRealTime();
    co_await RealSeconds(FADE);
    Tween::Position(*container, place + shrinkTo, SHRINK).InRealTime();
    Tween::Scale(*container, {0.5f, 0.15f}, SHRINK).InRealTime();
    co_await RealSeconds(SHRINK);
    Tween::Opacity(*container, 0, FADE_OUT).InRealTime();
    co_await RealSeconds(FADE_OUT);
    Hide();
}

// If the player leaves the hub meanwhile, he must not find it half open later.
void MainHubSpecialEventsInfo::OnDisable() {
    if (closing.IsRunning())
        Hide();
}

void MainHubSpecialEventsInfo::Hide() {
    for (const Ref<Object>& moving : {container, cyclistCardParent})
        Tween::StopAll(*moving);
    container->SetActive(false);
    container->SetPosition(place);
    container->SetScale(1);
    container->opacity = 1;
    cyclistCardParent->opacity = 1;
}

// --- The events screen has a page for each slot

template <bool SECOND>
static EventWindow CupWindow() {
    return {
        .order = SECOND ? 20 : 10,
        .icon = "icons/jersey",
        .file = "SpecialEventWindow",
        .event = []() -> std::string {
            const std::optional<CupNow> cup = FindCup(SECOND);
            return cup ? cup->stage->EventID : "";
        },
        .isClaimable =
            [] {
                const auto record =
                    MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(SECOND);
                return record &&
                       (record->AreThereDailyGoalRewardsToClaim() || record->ArePlacesFinal());
            },
        .setup = [](Object& window) { window.Get<MainHubSpecialEventsInfo>()->SetSlot(SECOND); },
        .goThere = &EventsScreens::ScrollToCupWindow[SECOND],
    };
}
EVENT_WINDOW(FirstCupWindow) CupWindow<false>();
EVENT_WINDOW(SecondCupWindow) CupWindow<true>();

} // namespace Kwy
