#include "runtime/NotificationScheduler.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "team/BikeData.h"
#include "team/BikeManager.h"
#include "team/CyclistData.h"
#include "team/TrainingManager.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace Kwy {

namespace {

// The phone keeps one reminder for each id: a new one replaces the old one.
enum ReminderId { BIKE_UPGRADE, ANY_OTHER, FIRST_ANNOUNCED };
constexpr int LEAST_SECONDS = 5; // there is no reminder for something that ends sooner

void Remind(int id, int seconds, const std::string& message) {
    Reminder reminder;
    reminder.id = id;
    reminder.delaySeconds = seconds;
    reminder.title = "Velmarre - team manager";
    reminder.message = message;
    reminder.color = Color(1, 180.0f / 255, 0, 1);
    reminder.sound = false;
    reminder.icon = "kwy_big_notif";
    reminder.channel = "default";
    Phone::Current().reminders->Send(reminder);
}

std::string NameOfRider(int cyclistId) {
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    return rider ? rider->Name : "";
}

void RemindOfTraining() {
    const TrainingState* next = nullptr;
    for (const TrainingState& training : TrainingManager::Instance().GetCurrentTrainings())
        if (const int left = training.RemainingTimeInSeconds();
            left > LEAST_SECONDS && (!next || left < next->RemainingTimeInSeconds()))
            next = &training;
    if (next)
        Remind(ANY_OTHER, next->RemainingTimeInSeconds(),
               Localized("ID_TRAINING_LOCAL_NOTIFICATION", {NameOfRider(next->CyclistId)}));
}

void RemindOfBike() {
    std::optional<int> next;
    for (const BikeDataPtr& bike : BikeManager::Instance().GetOngoingUpgrades())
        if (const int left = bike->UpgradeData.RemainingTimeInSeconds();
            bike->UpgradeData.IsCurrentlyBeingUpgraded && left > LEAST_SECONDS)
            next = std::min(left, next.value_or(left));
    if (next)
        Remind(BIKE_UPGRADE, *next, Localized("ID_BIKEUPGRADE_LOCAL_NOTIFICATION2"));
}

std::vector<Announcement (*)()>& Announcers() {
    static std::vector<Announcement (*)()> announcers;
    return announcers;
}

} // namespace

bool NotificationScheduler::Announce(Announcement (*next)()) {
    Announcers().push_back(next);
    return true;
}

// All reminders are deleted first, since some things may have ended meanwhile.
void NotificationScheduler::RescheduleLocalNotification() {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    Reminders& reminders = *Phone::Current().reminders;
    reminders.Cancel(BIKE_UPGRADE);
    reminders.Cancel(ANY_OTHER);
    for (std::size_t i = 0; i < Announcers().size(); ++i)
        reminders.Cancel(FIRST_ANNOUNCED + int(i));
    reminders.ClearShown();
    PlayerProfile& profile = PlayerProfile::Instance();
    if (!GameDataManager::Instance().isDynamicDataLoaded || !profile.IsLoaded() ||
        !PlayerState().PushNotificationsOn())
        return;
    RemindOfTraining();
    RemindOfBike();
    for (std::size_t i = 0; i < Announcers().size(); ++i)
        if (const Announcement next = Announcers()[i](); next.seconds > LEAST_SECONDS)
            Remind(FIRST_ANNOUNCED + int(i), next.seconds, next.message);
}

} // namespace Kwy
