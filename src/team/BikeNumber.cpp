#include "team/BikeNumber.h"

#include "base/Formats.h"
#include "base/Random.h"

#include <string>

namespace Kwy {

constexpr int FIRST = 1'000'000, LAST = 2'000'000'000; // smaller numbers belong to the first bikes

int BikeNumberOf(std::string_view debt) {
    return Random(std::stoull(Md5(debt).substr(0, 16), nullptr, 16)).Between(FIRST, LAST);
}

} // namespace Kwy
