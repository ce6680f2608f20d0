#pragma once

#include "base/Dates.h"
#include "base/PerRun.h"
#include "runtime/Singleton.h"
#include "runtime/TryAgain.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

struct FailedAnswer;

// Whether the phone may know an old state of what the player owns: after a request that failed,
// since nobody knows whether it took effect, and after a while in the background, since another
// phone may have played. Whatever changes riders or bikes asks here first.
class TeamFreshness : public Singleton<TeamFreshness> {
public:
    // Whether other phones of the player can reach his backend: they may have played a moment ago.
    static inline const PerRun<bool> IS_BACKEND_SHARED;

    void SetInDoubt() { isInDoubt = true; }
    // Reads inventory, trainings and bikes again if they are in doubt. Throws a FailedAnswer.
    Task BeSure();
    // The same for properties of the profile, by the beginnings of their names.
    Task BeSureOf(std::vector<std::string> properties);
    // Makes a change after that. A failure of either is handed back, not thrown, since the caller
    // has something to put back in order. Then it calls LookAgain().
    Task Make(Task change, std::optional<FailedAnswer>& failed);
    // After a failure: shows what the backend really did, as soon as it can be asked. It may still
    // be at work on a late request, so all stays in doubt.
    Task LookAgain();

protected:
    void OnPause(bool paused) override;

private:
    Task ReadAll();

    TryAgain tryAgain;
    bool isInDoubt = false;
    DateTime pausedAt;
};

} // namespace Kwy
