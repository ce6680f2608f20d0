#include "events/PointsEventWindow.h"

#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/EventsScreen.h"
#include "events/PackEventPacksView.h"
#include "events/SpecialEvents.h"
#include "runtime/Helpers.h"
#include "runtime/SoundManager.h"

namespace Kwy {

void PointsEventWindow::Wire(Wiring& w) {
    WIRE(startScreen, rewardsScreen, claimButton, eventNameLabel, timeLeftLabel, staminaCostLabel,
         textLabel, packsView, wonPack);
    w.Action("LetsButtonTapped", &PointsEventWindow::LetsButtonTapped);
    w.Action("ClaimRewards", &PointsEventWindow::ClaimRewards);
}

std::shared_ptr<EventRecord> PointsEventWindow::FindRecord() const {
    return MultiplayerState().FindRecord(Section());
}

void PointsEventWindow::OnStart() {
    Setup();
}

// If an event has ended without a reward, the next one is shown.
void PointsEventWindow::Setup() {
    MultiplayerStateData& state = MultiplayerState();
    state.UpdateRecord(Section());
    if (!FindRecord()) {
        if (EventsScreen* screen = object->FindAbove<EventsScreen>())
            screen->EventIsGone();
        return;
    }
    const bool isOver = state.IsClaimable(Section());
    startScreen->SetActive(!isOver);
    rewardsScreen->SetActive(isOver);
    const Event event = ShownEvent();
    eventNameLabel->text = event.name;
    if (isOver) {
        claimButton->SetActive(true);
        timeLeftLabel->text = Localized("ID_CLAN_MARKET_REQUEST_ENDED");
        textLabel->text = Localized("ID_CONGRATULATIONS_PACK_EVENT",
                                    {"<color=asphalt-6>" + event.name + "</color>"});
        ShowWon(*wonPack);
    } else {
        timeLeftLabel->text = Helpers::GetTimeLeftString(state.TimeLeft(Section()));
        staminaCostLabel->text = std::to_string(event.staminaCost);
        ShowPacks(*packsView);
    }
}

void PointsEventWindow::OnUpdate() {
    if (!startScreen->IsActive() || !TimeIsUp(updateTimer, 1))
        return;
    const TimeSpan left = MultiplayerState().TimeLeft(Section());
    if (left.TotalSeconds() > 0)
        timeLeftLabel->text = Helpers::GetTimeLeftString(left);
    else
        Setup();
}

void PointsEventWindow::LetsButtonTapped() {
    SpecialEvents::Ride(Section());
}

// Without an answer the button appears again, and another tap joins the same payment.
void PointsEventWindow::ClaimRewards() {
    if (!claimButton->IsActive())
        return;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    claimButton->SetActive(false);
    if (const auto record = FindRecord(); record && !claimed)
        claimed = record;
    if (!claimed)
        return Setup();
    Helpers::ShowWaitingPopup(true);
    // If another event goes meanwhile, the screen replaces this window.
    Claim(*claimed, App::Current().Runner().Bind([window = Ref(this)](bool isPaid) {
        Helpers::ShowWaitingPopup(false);
        if (window)
            window->ClaimEnded(isPaid);
    }));
}

void PointsEventWindow::ClaimEnded(bool isPaid) {
    if (!isPaid) {
        claimButton->SetActive(true);
        return;
    }
    claimed.reset();
    Setup();
}

} // namespace Kwy
