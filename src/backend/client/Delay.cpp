#include "backend/client/Delay.h"

#include "backend/client/Registry.h"
#include "base/Random.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

namespace {
// Clients whose requests fail at the same moment must not all come back together.
double Between(float low, float high) {
    return Random().Between(low, high);
}
} // namespace

Task DelayFactory::PollDelay() {
    co_await RealSeconds(Between(Registry::MinTimeSecondsBetweenAsyncPools(),
                                 Registry::MaxTimeSecondsBetweenAsyncPools()));
}

Task DelayFactory::RetryDelay() {
    co_await RealSeconds(Between(Registry::MinTimeSecondsBetweenRetries(),
                                 Registry::MaxTimeSecondsBetweenRetries()));
}

} // namespace Larkvane::Orbitune::Services
