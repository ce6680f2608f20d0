#pragma once

#include <sys/resource.h>
#include <unistd.h>

namespace Kwy {

// Ends this process, by another signal than SIGKILL, if it never ends by itself. The limit counts
// seconds of the processor: how long they last depends on how busy the machine is. Threads that
// wait for each other need no processor, so there is a limit of an hour, too.
inline void LimitLife(rlim_t seconds) {
    const rlimit limit{seconds, seconds + 10}; // at the second one it would be SIGKILL
    setrlimit(RLIMIT_CPU, &limit);
    alarm(3600);
}

} // namespace Kwy
