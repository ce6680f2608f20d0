#include "app/startup/DaysAhead.h"

#include "base/Clock.h"
#include "engine/phone/LocalFolders.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace Kwy::DaysAhead {

constexpr int A_CENTURY = 36'500;
static std::atomic<int> daysAhead = 0;
static std::atomic<TimeSpan> fromToday = TimeSpan{};

static DateTime RealNow() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TICKS_PER_SECOND>>;
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUnixSeconds(0) +
           TimeSpan{std::chrono::duration_cast<Ticks>(sinceEpoch).count()};
}

DateTime UtcNow() {
    return RealNow() + fromToday.load() + TimeSpan::FromDays(daysAhead);
}

void BeginAt(DateTime moment) {
    fromToday = moment - RealNow();
}

void Set(int days) {
    daysAhead = std::min(days, A_CENTURY);
    DeviceClock::SetSource(UtcNow);
}

// The copy appears only once it is complete, so one that was cut off is made again.
static void CopyProgress(const std::filesystem::path& from, const std::filesystem::path& to) {
    const std::filesystem::path beside = to.string() + ".new", copy = beside / from.filename();
    std::filesystem::remove_all(beside);
    std::filesystem::create_directories(copy);
    for (const auto& file : std::filesystem::directory_iterator(from))
        if (file.is_regular_file())
            std::filesystem::copy_file(file, copy / file.path().filename());
    std::filesystem::rename(beside, to);
}

void UseOwnProgress() {
    const std::string data = DataFolder() + "/ahead", cache = CacheFolder() + "/ahead";
    if (!std::filesystem::exists(data))
        CopyProgress(DataFolder(), data);
    setenv("XDG_DATA_HOME", data.c_str(), true);
    setenv("XDG_CACHE_HOME", cache.c_str(), true);
}

} // namespace Kwy::DaysAhead
