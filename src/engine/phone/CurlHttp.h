#pragma once

#include "engine/Http.h"

#include <memory>

namespace Kwy {

// HTTP over the network, moved on once a frame without ever waiting.
std::shared_ptr<Http> MakeCurlHttp();

} // namespace Kwy
