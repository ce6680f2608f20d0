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

// Whether the phone may have outdated data about what the player owns: after a request that failed,
// since it may have worked all the same, and after a while in the background, since another phone
// may have played. Check this before changing riders or bikes.
class TeamFreshness : public Singleton<TeamFreshness> {
public:
    // True if other phones of the player can reach the same backend: they may have played a moment
    // ago.
    static inline const PerRun<bool> IS_BACKEND_SHARED;

    void SetInDoubt() { isInDoubt = true; }
    // Reads inventory, trainings and bikes again if they are in doubt. Throws a FailedAnswer.
    Task BeSure();
    // Reads the profile's properties whose names begin like this again, but only if the backend is
    // shared. Throws a FailedAnswer.
    Task BeSureOf(std::vector<std::string> properties);
    // Calls BeSure(), then makes the change. If either fails, this hands the failure back instead
    // of throwing it: the caller may have something to restore, and then calls LookAgain().
    TaskOf<std::optional<FailedAnswer>> Make(Task change);
    // After a failure: reads what the backend really did, once it answers again. It may still be
    // working on a late request, so the data stays in doubt.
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
