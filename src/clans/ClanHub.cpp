#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanScreenController.h"
#include "clans/ClanWidgets.h"
#include "clans/ClubPurchases.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "clans/market/MarketCollection.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>

// The clans on the hub: the badge on their tile, the event's bubble above it, and the check for
// what other members have done meanwhile.
namespace Kwy {

namespace {

bool IsMember() {
    return GameDataManager::Instance().isDynamicDataLoaded && ClanMembership::IsMember();
}

constexpr double SECONDS_BEFORE_LOOKING = 1; // the hub opens first

class MainHubClanEventInfoBubble : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(bubble, picture, nameLabel, timerLabel);
        w.Action("OpenEvent", &MainHubClanEventInfoBubble::OpenEvent);
    }

    void OnEnable() override {
        bubble->SetActive(false);
        running = RunningEventOfCalendar();
        AfterReal(SECONDS_BEFORE_LOOKING, Bind([this] { Look(); }));
    }

    void OnUpdate() override {
        if (!TimeIsUp(timer, 1))
            return;
        Show();
        // If a new event begins while the player stays on the hub, the clan is read again.
        const ClanEventStaticData* event = RunningEventOfCalendar();
        if (std::exchange(running, event) != event)
            Look();
    }

private:
    void Look() {
        if (!IsMember())
            return;
        ClanMembership::LookUp(Bind([](const ClanMembership::Clan&, bool) {
            ClanMembership::SubmitFans(); // again, in case they did not arrive the first time
            if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance())
                menu->updateUI();
            if (const auto& gifts = ServiceLocator::Instance().ClubIAPInfo)
                gifts->Refresh();
        }));
        ShowWaitingClanEventResult();
    }

    void Show() {
        const bool isOpen = IsMember() && PlayerInventory::Instance().AreClubsAvailable() &&
                            !RunningLesson::IsMandatoryTutorialInProgress();
        const ClanEventData* event =
            isOpen ? ClanEventHistoryData::Current().RunningEvent() : nullptr;
        const bool takesPart = event && !event->JoinedClanAfterEventStarted;
        bubble->SetActive(takesPart);
        if (!takesPart)
            return;
        const ClanEventStaticData& data = *event->StaticData();
        nameLabel->text = ClanEventName(data);
        timerLabel->text = Helpers::GetTimeLeftString(data.EndTime - ServerTime::Now());
        ShowClanEventPicture(picture, data.MainHubBGLink, ClanEventPictureSlot::HUB);
    }

    void OpenEvent() {
        ClanSystem::LoadView(ClanView::Event);
        if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance())
            menu->GoTo(KWYScreenManager::ClanScreen);
    }

    Ref<Object> bubble;
    Ref<Image> picture;
    Ref<Text> nameLabel, timerLabel;
    const ClanEventStaticData* running = nullptr; // the event that runs by the calendar
    float timer = 0;
};
REGISTER_COMPONENT(MainHubClanEventInfoBubble);

} // namespace

HUB_PART(STREET, HubClanEvent);

int WaitingBehind(ClanView view) {
    if (!IsMember())
        return 0;
    if (view == ClanView::Progress)
        return ClanGoalHistory::Current().GetClanGoalWhereThereIsSomethingToClaim() ? 1 : 0;
    if (view == ClanView::Event) {
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        const ClanEventData* running = events.RunningEvent();
        const bool mayEnter = running && !running->JoinedClanAfterEventStarted &&
                              ClanEventDataPlayer::Current().AssignedCyclistsIds.empty();
        return mayEnter || events.GetClanEventWhereThereIsSomethingToClaim() ? 1 : 0;
    }
    if (view == ClanView::Market)
        return int(std::ranges::count_if(OwnRequests().requests, [](const auto& request) {
            return !request.collected && request.EndTime() <= ServerTime::Now();
        }));
    return 0;
}

HUB_BADGE(ClanScreen) {
    return WaitingBehind(ClanView::Progress) + WaitingBehind(ClanView::Event) +
           WaitingBehind(ClanView::Market);
}

FIRST_SCREEN(CLAN_EVENT) {
    ClanSystem::LoadView(ClanView::Event);
    return menu.getScreen(KWYScreenManager::ClanScreen);
}

} // namespace Kwy
