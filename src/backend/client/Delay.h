#pragma once

#include "engine/Task.h"

namespace Larkvane::Orbitune::Services {

// The pauses between two polls of an operation that takes longer, and between two tries. They run
// in real time, also while a race is paused or fast.
class IDelayFactory {
public:
    virtual ~IDelayFactory() = default;
    virtual ::Kwy::Task PollDelay() = 0;
    virtual ::Kwy::Task RetryDelay() = 0;
};

class DelayFactory : public IDelayFactory {
public:
    ::Kwy::Task PollDelay() override;
    ::Kwy::Task RetryDelay() override;
};

} // namespace Larkvane::Orbitune::Services
