#pragma once

namespace Kwy::NotificationScheduler {

// Tells the phone anew what to remind the player of: the next training, bike, building or contract
// that ends. Cheap, so whoever starts or ends one may call it. Defined in app/startup.
void RescheduleLocalNotification();

} // namespace Kwy::NotificationScheduler
