#include "events/CyclistEventWindow.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/ClaimFlight.h"
#include "events/CyclistEventData.h"
#include "events/EventGoodsView.h"
#include "events/EventWindows.h"
#include "events/EventsScreen.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "player/PlayerInventory.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/CyclistCardView.h"
#include "team/TrainingManager.h"

namespace Kwy {

REGISTER_COMPONENT(CyclistEventWindow);

// A stage, with a card of the event's star rider. A reward that waits can be tapped.
class CyclistEventRewardView : public Component {
public:
    Callback<> tapped;

    Ref<CyclistCardView> card;
    Ref<Object> highlight, claimTap;
    Ref<Image> progressBar;
    Ref<Text> stageLabel;

protected:
    void Wire(Wiring& w) override {
        WIRE(card, highlight, claimTap, progressBar, stageLabel);
        w.Action("Tapped", &CyclistEventRewardView::Tap);
    }

private:
    void Tap() { tapped(); }
};
REGISTER_COMPONENT(CyclistEventRewardView);

void CyclistEventWindow::Wire(Wiring& w) {
    WIRE(eventNameLabel, timeLeftLabel, backgroundImage, logo, iconInsteadOfLogo, track,
         rewardTemplate, playButton, playAsWell, claimDue, nextLabel, allDoneLabel, claimView,
         claimButton, leftCard, arrow, rightCardParent, rightCard, goods, claimFlight,
         descriptionLabel);
    w.Action("ClickedEventWindow", &CyclistEventWindow::ClickedEventWindow);
    w.Action("RewardTapped", &CyclistEventWindow::RewardTapped);
    w.Action("CloseClaim", &CyclistEventWindow::CloseClaim);
    w.Action("ClaimRewardTapped", &CyclistEventWindow::ClaimRewardTapped);
}

void CyclistEventWindow::OnStart() {
    claimView->SetActive(false);
    if (const auto event = CyclistEventData::Current(); event && event->StaticData())
        ShowEvent(*event);
    RefreshState();
    UpdateTime();
}

void CyclistEventWindow::ShowCard(CyclistCardView& card, int cyclistId, int level) {
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    if (!rider)
        return;
    const auto data = std::make_shared<CyclistData>(rider);
    data->SetPredefinedTrainingData(
        TrainingManager::Instance().GetBenefitsForCyclistCard(rider->LeagueLevel, level));
    card.BlockAnyActions = true;
    card.buildCard(data);
    card.OverrideBottomLevelLabel(level);
}

// Cards are made once, since the star rider does not change.
void CyclistEventWindow::ShowEvent(const CyclistEventData& event) {
    const CyclistEventStaticData& row = *event.StaticData();
    eventNameLabel->text = EventNameLocalized(row.NameLocId);
    if (!row.BGImageName.empty() && !row.BGBundleName.empty())
        SpriteLoader::LoadSprite(backgroundImage, row.BGBundleName, row.BGImageName);
    SpecialEvents::ShowLogo(logo, row.LogoImageName, row.LogoBundleName, iconInsteadOfLogo);
    for (const auto& stage : *row.EtapesList) {
        const Ref<CyclistEventRewardView> view =
            rewardTemplate.Make(*track).Get<CyclistEventRewardView>();
        ShowCard(*view->card, stage->CyclistId, stage->TrainingLevel);
        view->tapped = Bind([this] { RewardTapped(); });
        rewardViews.push_back(view);
    }
}

static std::string StageName(const CyclistEventEtapeStaticData& stage) {
    return Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.Number);
}

// Stages before the last may bring another rider than the star rider, so the text names him.
static std::string WhatItBrings(const CyclistEventEtapeStaticData& stage, bool isOwned) {
    const CyclistPtr rider = FindCyclistStaticData(stage.RewardCyclistId);
    const std::string name = rider ? rider->Name : "";
    return isOwned ? Localized("ID_CYCLIST_EVENT_REWARD_DESCRIPTION_UPGRADE",
                               {std::to_string(stage.RewardTrainingLevel), name})
                   : Localized("ID_CYCLIST_EVENT_REWARD_DESCRIPTION_CYCLIST", {name});
}

void CyclistEventWindow::RefreshState() {
    const auto event = CyclistEventData::Current();
    if (!event || !event->StaticData())
        return;
    int last = -1; // the last passed stage
    isAnyDue = event->IsThereAnythingToClaim();
    for (std::size_t i = 0; i < rewardViews.size(); ++i) {
        const Stage& stage = *(*event->StaticData()->EtapesList)[i];
        const bool isPassed = event->IsPassed(i);
        if (isPassed)
            last = int(i);
        const bool isLast = event->GetLastPassedStage() == &stage;
        const bool isDue =
            event->IsUnpaid(stage) || (isLast && !event->DidPlayerClaimAlready(&stage));
        CyclistEventRewardView& view = *rewardViews[i];
        view.highlight->SetActive(isDue);
        view.claimTap->SetActive(isDue);
        view.progressBar->fill = isPassed ? 1 : 0;
        view.stageLabel->text = isDue ? Localized("ID_CLAIM") : StageName(stage);
    }
    // The track moves until the card of the last passed stage is in the middle.
    const float steps = (float(rewardViews.size()) - 1) / 2 - float(last);
    track->SetPosition({REWARD_VIEW_WIDTH * steps, track->Position().y});
    ShowNext(*event);
}

// A reward that waits is shown first, otherwise the reward of the next stage.
void CyclistEventWindow::ShowNext(const CyclistEventData& event) {
    const bool allPassed = event.AreAllStagesPassed();
    const bool canPlay = !allPassed && eventAvailableToPlay;
    claimDue->SetActive(isAnyDue);
    playButton->SetActive(canPlay && !isAnyDue);
    playAsWell->SetActive(canPlay && isAnyDue);
    allDoneLabel->object->SetActive(allPassed);
    nextLabel->object->SetActive(playButton->IsActive());
    const Stage* next = event.GetNextStageToPlay();
    if (!next)
        return;
    const bool isOwned =
        PlayerInventory::Instance().GetOwnedCyclist(next->RewardCyclistId) != nullptr;
    nextLabel->text = event.DidPlayerClaimAlready(next)
                          ? StageName(*next)
                          : Helpers::WithValue(StageName(*next), WhatItBrings(*next, isOwned));
}

void CyclistEventWindow::OnUpdate() {
    if (!TimeIsUp(updateTimer, 1))
        return;
    // Once the event is over and the player has claimed all that he has won, he sees the next one.
    if (EventsScreen* screen = object->FindAbove<EventsScreen>();
        screen && MultiplayerState().UpdateRecord(MultiplayerStateData::CYCLIST_EVENT))
        return screen->EventIsGone(); // which removes this window
    UpdateTime();
}

void CyclistEventWindow::UpdateTime() {
    const TimeSpan left = MultiplayerState().CyclistEventTimeLeft();
    const auto event = CyclistEventData::Current();
    const bool isRunning = event && left.TotalSeconds() > 0;
    timeLeftLabel->text = isRunning ? Helpers::GetTimeLeftString(left)
                                    : UpperCase(Localized("ID_CLAN_MARKET_REQUEST_ENDED"));
    // The star rider may arrive right after a claim, or days later.
    if (isRunning == eventAvailableToPlay &&
        (!event || event->IsThereAnythingToClaim() == isAnyDue))
        return;
    eventAvailableToPlay = isRunning;
    RefreshState();
}

void CyclistEventWindow::ClickedEventWindow() {
    const auto event = CyclistEventData::Current();
    const auto menu = KWYScreenManager::Instance();
    if (!eventAvailableToPlay || !event || event->AreAllStagesPassed() || !menu)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    menu->GoTo(KWYScreenManager::CyclistEventScreen);
}

// --- Claiming

// If the player has the stage's rider already, he gets the promised training; otherwise he joins
// the team. Later only the other rewards are left.
void CyclistEventWindow::RewardTapped() {
    const auto event = CyclistEventData::Current();
    if (!event || !event->GetLastPassedStage() || !event->IsThereAnythingToClaim())
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    claimView->SetActive(true);
    claimButton->SetActive(true);
    const std::vector<const Stage*> due = event->StagesWithRiderDue();
    const auto isOwned = [](const Stage& one) {
        return PlayerInventory::Instance().GetOwnedCyclist(one.RewardCyclistId) != nullptr;
    };
    // The left card shows the best rider. The right one shows him after the training, or a second
    // new rider. The text names all of them.
    const bool rises = !due.empty() && isOwned(*due.front());
    leftCard->object->SetActive(!due.empty());
    arrow->SetActive(rises);
    rightCardParent->SetActive(rises || due.size() > 1);
    descriptionLabel->text.clear();
    for (const Stage* one : due)
        descriptionLabel->text +=
            (one == due.front() ? "" : "\n") + WhatItBrings(*one, isOwned(*one));
    if (!due.empty()) {
        const Stage &best = *due.front(), &other = rises || due.size() < 2 ? best : *due[1];
        const TrainingBenefitsPtr now =
            TrainingManager::Instance().GetCurrentBenefitsForCyclist(best.RewardCyclistId);
        ShowCard(*leftCard, best.RewardCyclistId,
                 rises && now ? now->CardLevel : best.RewardTrainingLevel);
        ShowCard(*rightCard, other.RewardCyclistId, other.RewardTrainingLevel);
    }
    goods->Show(event->UnpaidGoods());
}

void CyclistEventWindow::CloseClaim() {
    claimView->SetActive(false);
}

void CyclistEventWindow::ClaimRewardTapped() {
    const auto event = CyclistEventData::Current();
    if (!event || !claimButton->IsActive())
        return;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    claimButton->SetActive(false);
    const Stage due = event->UnpaidGoods();
    claimFlight->Fly(due.SoftCurrencyReward, due.HardCurrencyReward);
    constexpr float SECONDS_OF_FLIGHT = 2; // the last coin starts after one, and flies for one
    updateTimer = SECONDS_OF_FLIGHT;       // then the next event may replace this window
    event->Claim(Bind([this](bool isPaid) {
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
        claimButton->SetActive(!isPaid);
        if (isPaid)
            CloseClaim();
        RefreshState();
    }));
}

EVENT_WINDOW(RiderEventWindow){
    .order = 30,
    .icon = "icons/helmet",
    .file = "RiderEventWindow",
    .event = []() -> std::string {
        MultiplayerState().UpdateRecord(MultiplayerStateData::CYCLIST_EVENT);
        const auto event = CyclistEventData::Current();
        return event && event->StaticData() && !event->IsFinished() ? event->EventId() : "";
    },
    .isClaimable =
        [] {
            const auto event = CyclistEventData::Current();
            return event && event->IsThereAnythingToClaim();
        },
    .goThere = &EventsScreens::ScrollToCyclistEventWindow,
};

} // namespace Kwy
