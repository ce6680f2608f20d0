#include "shop/packs/Chance.h"

#include "base/PerRun.h"
#include "base/Random.h"

#include <algorithm>

namespace Kwy {

// Always below 1, so that chances which add up to 100 always give something.
static double Draw() {
    return Random().Share();
}
static const PerRun<Chance> chance{Chance{Draw}};

Chance& Chance::Current() {
    return *chance;
}

std::size_t Chance::Index(std::size_t count) {
    return std::min(std::size_t(share() * double(count)), count - 1);
}

} // namespace Kwy
