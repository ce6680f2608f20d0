#include "runtime/ServiceLocator.h"

namespace Kwy {

// Each feature that has a service makes it here.
ServiceLocator::ServiceLocator() = default;

} // namespace Kwy
