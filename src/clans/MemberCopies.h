#pragma once

#include "backend/model/Profile.h"
#include "base/Dates.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <cstdint>
#include <limits>

// What the records of a clan have in common: they lie in the profiles of its members, so any of
// them may be nonsense.
namespace Kwy {

inline bool IsPlayer(const Larkvane::Orbitune::Entities::Profile& member) {
    const auto* own = PlayerProfile::Instance().GetProfile();
    return own && own->Id == member.Id;
}

// One wrong clock must not rule the whole clan.
inline bool IsFromTheFuture(DateTime saved) {
    return saved > ServerTime::Now() + TimeSpan::FromDays(1);
}

// Packs can be claimed for two weeks.
inline bool IsLongOver(DateTime end) {
    return end + TimeSpan::FromDays(14) <= ServerTime::Now();
}

constexpr int Saturated(std::int64_t value) {
    return int(std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(),
                                        std::numeric_limits<int>::max()));
}
constexpr int Sum(int a, int b) {
    return Saturated(std::int64_t(a) + b);
}

} // namespace Kwy
