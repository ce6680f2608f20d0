#include "team/WaitingCover.h"

#include "engine/Object.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(WaitingCover);

constexpr float WITHOUT_WHEEL = 0.3f, LONGEST_WAIT = 30; // seconds until the wheel, and in all

void WaitingCover::Show(bool show) {
    object->SetActive(show);
    seconds = 0;
    if (std::exchange(hasWheel, false))
        Helpers::ShowWaitingPopup(false);
}

void WaitingCover::TapAtKnownTime(Callback<> tap) {
    Show(true);
    Start(WaitForTime(std::move(tap)));
}

Task WaitingCover::WaitForTime(Callback<> tap) {
    co_await Until([] { return ServerTime::IsUpdated(); });
    const bool isStillHere = object->IsActive();
    Show(false);
    if (isStillHere)
        tap();
}

void WaitingCover::OnUpdate() {
    seconds += RealFrameSeconds();
    if (seconds > LONGEST_WAIT || (hasWheel && !Helpers::IsShowingWaitingPopup()))
        Show(false);
    else if (seconds > WITHOUT_WHEEL && !std::exchange(hasWheel, true))
        Helpers::ShowWaitingPopup(true);
}

} // namespace Kwy
