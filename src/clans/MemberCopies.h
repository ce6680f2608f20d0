#pragma once

#include "backend/model/Profile.h"
#include "base/Dates.h"
#include "player/PlayerProfile.h"
#include "player/StateRecord.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// What the records of a clan have in common: they are in the profiles of its members, so any of
// them may be nonsense.
namespace Kwy {

inline bool IsPlayer(const Larkvane::Orbitune::Entities::Profile& member) {
    const auto* own = PlayerProfile::Instance().GetProfile();
    return own && own->Id == member.Id;
}

inline std::string TeamNameOf(const Larkvane::Orbitune::Entities::Profile& member) {
    return (*member.Properties)["UniqueTeamName"].TextOr(member.Name.value_or(""));
}

// The latest copy counts, so one from a wrong clock is left out.
inline bool IsFromTheFuture(DateTime saved) {
    return saved > ServerTime::Now() + TimeSpan::FromDays(1);
}

// Packs can be claimed for two weeks. While the time is not known, nothing counts as over.
inline bool IsLongOver(DateTime end) {
    return ServerTime::IsUpdated() && end + TimeSpan::FromDays(14) <= ServerTime::Now();
}

// Records save their lists as numbered entries: "Ev_0", "Ev_1" ... `read` may give none for an
// entry, which is then left out.
template <typename Entry, typename Read>
std::vector<Entry> ReadNumbered(const Value& saved, const std::string& prefix, int most,
                                Read read) {
    std::vector<Entry> entries;
    for (int i = 0; i < most; ++i) {
        const Value* entry = saved.Find(prefix + std::to_string(i));
        if (!entry)
            break;
        if (std::optional<Entry> made = read(*entry))
            entries.push_back(std::move(*made));
    }
    return entries;
}
template <typename Entry, typename Write>
void WriteNumbered(Value& saved, const std::string& prefix, const std::vector<Entry>& entries,
                   Write write) {
    for (std::size_t i = 0; i < entries.size(); ++i)
        saved.Set(prefix + std::to_string(i), write(entries[i]));
}

// The copies of the other members, without those from a wrong clock.
template <typename Record>
std::vector<Record> CopiesOf(const std::vector<Larkvane::Orbitune::Entities::Profile>& members,
                             const char* tag) {
    std::vector<Record> copies;
    for (const auto& member : members) {
        if (IsPlayer(member))
            continue;
        Record copy;
        copy.LoadFromJSONObject(Player::ReadInnerRecord((*member.Properties)[tag]));
        if (!IsFromTheFuture(copy.LastUpdateTime))
            copies.push_back(std::move(copy));
    }
    return copies;
}

// Takes over the list of the copy that was saved last. False: the own one is the latest.
template <typename Record>
bool TakeLatest(Record& own, const std::vector<Record>& copies) {
    bool isTaken = false;
    for (const Record& copy : copies)
        if (copy.LastUpdateTime > own.LastUpdateTime && !copy.History.empty()) {
            own.History = copy.History;
            own.LastUpdateTime = copy.LastUpdateTime;
            isTaken = true;
        }
    return isTaken;
}

constexpr int Saturated(std::int64_t value) {
    return int(std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(),
                                        std::numeric_limits<int>::max()));
}
constexpr int Sum(int a, int b) {
    return Saturated(std::int64_t(a) + b);
}

} // namespace Kwy
