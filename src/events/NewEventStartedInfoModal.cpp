#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "events/PackEventController.h"
#include "events/PackEventData.h"
#include "events/PackEventPacksView.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

namespace Kwy {

// Tells the player that a hunt has begun, or begins soon.
class NewEventStartedInfoModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "NewEventStartedInfoModal";
    void Setup(const PackEventStaticData& event, bool comingSoon) {
        const auto day = [](DateTime time) {
            return fmt::format("{:02}.{:02}", time.Fields().day, time.Fields().month);
        };
        time = comingSoon ? event.StartTime : event.EndTime;
        nameLabel->text =
            fmt::format("{}  <color=sun>{} - {}</color>", event.EventNameLocalized(),
                        day(event.StartTime), day(event.EndTime - TimeSpan::FromSeconds(1)));
        buttonLabel->text = Localized(comingSoon ? "ID_NEW_EVENT_STARTS_SOON" : "ID_START");
        packsView->Setup(&event, 0);
        PackEventController::LoadCorrectBackgroundImage(backgroundImage, event.StageEtapeId);
        PackEventController::SetCorrectEtapeType(topologyImage, event.StageEtapeId);
        SpecialEvents::ShowLogo(logo, event.LogoName, PackEventController::LOGOS);
        UpdateTimer();
        Open();
    }

protected:
    void Wire(Wiring& w) override {
        AbstractModalController::Wire(w);
        WIRE(nameLabel, timerLabel, buttonLabel, packsView, backgroundImage, topologyImage, logo);
    }
    void OnUpdate() override {
        AbstractModalController::OnUpdate();
        if (TimeIsUp(timerUpdateTimer, 1))
            UpdateTimer();
    }

private:
    void UpdateTimer() {
        const TimeSpan left = time - ServerTime::Now();
        timerLabel->text = left.TotalSeconds() < 0 ? "0:00:00" : Helpers::GetTimeLeftString(left);
    }

    Ref<Text> nameLabel, timerLabel, buttonLabel;
    Ref<PackEventPacksView> packsView;
    Ref<Image> backgroundImage, topologyImage, logo;
    DateTime time; // the end of the countdown
    float timerUpdateTimer = 0;
};
REGISTER_COMPONENT(NewEventStartedInfoModal);

// The player is told once that a hunt has begun. That it comes soon he is told as often as its row
// says.
static bool DecideIfPopupShouldBeShown(const PackEventStaticData& event, bool comingSoon) {
    PlayerProfile& profile = PlayerProfile::Instance();
    const int id = TryParseInt(event.EventID).value_or(0);
    const int last = profile.GetLastShownInfoIdAboutNewPackEvent(!comingSoon);
    const int most = comingSoon ? event.AmountOfComingSoonNotifications : 1;
    const int told = last != id   ? 0
                     : comingSoon ? profile.GetLastShownInfoIdAboutNewPackEventCounter()
                                  : 1;
    if (last > id || told >= most)
        return false;
    profile.SetLastShownInfoIdAboutNewPackEvent(!comingSoon, id);
    profile.UpdateProfile(PlayerProfile::Push::NOW);
    return true;
}

// An event that he has already ridden in is no news.
static bool IsRidden(const PackEventStaticData& event) {
    const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    return hunt && hunt->EventId() == event.EventID && hunt->NumberOfTries > 0;
}

static const PackEventStaticData* FindComingSoon() {
    const DateTime now = ServerTime::Now();
    for (const PackEventStaticData& event : GameDataManager::Instance().PackEventsStaticDataList)
        if (now + TimeSpan::FromHours(12) < event.StartTime &&
            event.StartTime < now + TimeSpan::FromHours(24))
            return &event;
    return nullptr;
}

OPENS_BY_ITSELF(NEW_EVENTS) {
    const auto menu = KWYScreenManager::Instance();
    const auto popup = menu ? menu->NewEventStartedInfoModal() : nullptr;
    if (!popup || RunningLesson::IsMandatoryTutorialInProgress() ||
        !PlayerInventory::Instance().AreEventsAvailable())
        return;
    const auto& events = GameDataManager::Instance().PackEventsStaticDataList;
    const PackEventStaticData* started = FindRunning(events, ServerTime::Now());
    const PackEventStaticData* soon = FindComingSoon();
    if (started && !IsRidden(*started) && DecideIfPopupShouldBeShown(*started, false)) {
        popup->Setup(*started, false);
        popup->confirmCallback = menu->Bind([] {
            *EventsScreens::ScrollToPackEventWindow = true;
            if (const auto screens = KWYScreenManager::Instance())
                screens->GoTo(KWYScreenManager::EventsScreen);
        });
    } else if (soon && DecideIfPopupShouldBeShown(*soon, true)) {
        popup->Setup(*soon, true);
        popup->confirmCallback = {};
    }
}

} // namespace Kwy
