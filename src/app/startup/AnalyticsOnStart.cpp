#include "base/PerRun.h"
#include "engine/Component.h"
#include "engine/Phone.h"

#include <utility>

namespace Kwy {

// Reports once in each run that the game has begun to load, even if the first scene is loaded
// again.
class AnalyticsOnStart : public Component {
protected:
    void OnStart() override {
        if (!std::exchange(*loadingAnalyticsEventSent, true))
            Phone::Current().analytics->Design("Kwy:LoadingStarted");
    }

private:
    static inline const PerRun<bool> loadingAnalyticsEventSent{false};
};

REGISTER_COMPONENT(AnalyticsOnStart);

} // namespace Kwy
