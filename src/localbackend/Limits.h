#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string_view>

// What clients can read. One element beyond it spoils a whole list for everybody who asks for it,
// so nothing beyond it is stored.
namespace Kwy::LocalBackend {

// Clients read 100 levels, and answers wrap what is stored into up to ten.
constexpr int MOST_BODY_LEVELS = 90;
// Clients refuse answers of 32 MB. With this limit a long list can still hold some of the longest
// messages.
constexpr std::size_t LONGEST_MESSAGE = 16 << 10;
constexpr std::int64_t LONGEST_PROFILE = 4 << 20;
constexpr std::size_t LONGEST_CLAN_NAME = 200; // lists hold a hundred of them

constexpr std::string_view DELIVERY_MODES[] = {"message", "push", "message&push"};

// Sums of scores stop where 32 bits end.
inline std::int64_t ScoreWithin(std::int64_t value) {
    return std::clamp<std::int64_t>(value, std::numeric_limits<std::int32_t>::min(),
                                    std::numeric_limits<std::int32_t>::max());
}

} // namespace Kwy::LocalBackend
