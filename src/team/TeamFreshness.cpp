#include "team/TeamFreshness.h"

#include "base/Clock.h"
#include "player/OtherPhones.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "team/BikeManager.h"
#include "team/TrainingManager.h"

namespace Kwy {

constexpr double LONG_PAUSE_SECONDS = 60;

void TeamFreshness::OnPause(bool paused) {
    if (paused)
        pausedAt = DeviceClock::UtcNow();
    else if (IsLongAgo(pausedAt, LONG_PAUSE_SECONDS))
        SetInDoubt();
}

Task TeamFreshness::BeSure() {
    if (!isInDoubt && !*IS_BACKEND_SHARED)
        co_return;
    co_await ReadAll();
    isInDoubt = false;
}

Task TeamFreshness::BeSureOf(std::vector<std::string> properties) {
    if (*IS_BACKEND_SHARED)
        co_await PlayerProfile::Instance().ReadAnew(std::move(properties));
}

Task TeamFreshness::ReadAll() {
    Answer<> inventory;
    PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
    co_await inventory;
    co_await TrainingManager::Instance().Refresh();
    co_await BikeManager::Instance().Reload();
    tryAgain.HasWorked();
}

Task TeamFreshness::LookAgain() {
    SetInDoubt();
    try {
        co_await ReadAll();
    } catch (const FailedAnswer&) {
        tryAgain.Later(Bind([this] { Start(LookAgain()); }));
    }
}

TaskOf<std::optional<FailedAnswer>> TeamFreshness::Make(Task change) {
    try {
        co_await BeSure();
        co_await change;
        co_return std::nullopt;
    } catch (const FailedAnswer& failure) {
        co_return failure;
    }
}

bool Player::IsBackendShared() {
    return *TeamFreshness::IS_BACKEND_SHARED;
}

} // namespace Kwy
