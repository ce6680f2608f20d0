#include "base/Clock.h"

#include "base/PerRun.h"

#include <chrono>
#include <ctime>
#include <optional>

namespace Kwy {

namespace {

PerRun<std::function<DateTime()>> clockSource;
PerRun<std::optional<TimeSpan>> fixedZoneOffset;

} // namespace

DateTime DeviceClock::UtcNow() {
    if (const std::function<DateTime()>& source = *clockSource)
        return source();
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TICKS_PER_SECOND>>;
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUnixSeconds(0) +
           TimeSpan{std::chrono::duration_cast<Ticks>(sinceEpoch).count()};
}

DateTime DeviceClock::LocalNow() {
    return ToLocal(UtcNow());
}

TimeSpan DeviceClock::ZoneOffset(DateTime utc) {
    if (const std::optional<TimeSpan>& fixed = *fixedZoneOffset)
        return *fixed;
    const DateTime epoch = DateTime::FromUnixSeconds(0);
    if (utc < epoch)
        utc = utc.AddMonths(12 * (UtcNow().Fields().year - utc.Fields().year));
    const std::time_t seconds = (utc - epoch).ticks / TimeSpan::TICKS_PER_SECOND;
    std::tm local = {};
    localtime_r(&seconds, &local);
    return {local.tm_gmtoff * TimeSpan::TICKS_PER_SECOND};
}

DateTime DeviceClock::ToLocal(DateTime utc) {
    if (utc.kind == DateKind::LOCAL)
        return utc;
    DateTime local = utc + ZoneOffset(utc);
    local.kind = DateKind::LOCAL;
    return local;
}

DateTime DeviceClock::ToUtc(DateTime local) {
    if (local.kind == DateKind::UTC)
        return local;
    // The offset must be that of the result, which is not known yet. So it is looked up twice: only
    // the second one is right close to a change of the clocks.
    const DateTime near = local - ZoneOffset(local);
    DateTime utc = local - ZoneOffset(near);
    utc.kind = DateKind::UTC;
    return utc;
}

void DeviceClock::SetSource(std::function<DateTime()> utcNow) {
    *clockSource = std::move(utcNow);
}

void DeviceClock::SetZoneOffset(TimeSpan offset) {
    *fixedZoneOffset = offset;
}

bool IsLongAgo(DateTime moment, double seconds) {
    const double since = (DeviceClock::UtcNow() - moment).TotalSeconds();
    return since < 0 || since >= seconds;
}

double MeasuredSeconds() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now); // goes on while the computer sleeps
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

} // namespace Kwy
