// What nearly every source includes anyway, compiled once for clean builds.
#pragma once

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Value.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>
