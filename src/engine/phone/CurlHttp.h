#pragma once

#include "engine/Http.h"

#include <memory>

namespace Kwy {

// HTTP over the network. Each frame moves it on without waiting.
std::shared_ptr<Http> MakeCurlHttp();

} // namespace Kwy
