#include "backend/client/Maintenance.h"

#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Fields.h"
#include "base/Clock.h"

#include <limits>

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

namespace {

// Other downloads may take minutes. This file is short, and the player waits for it.
constexpr std::uint32_t LONGEST_SECONDS = 10;
constexpr std::size_t LONGEST_FILE = 64u << 10;

DateTime ReadDate(const Value& dictionary, const char* key) {
    try {
        return Utils::FromISODateTimeFormat(dictionary.At(key).Text());
    } catch (const MissingKeyError&) {
        throw ArgumentError("Invalid structure", CaughtError());
    } catch (const FormatError&) {
        throw ArgumentError("Invalid date format", CaughtError());
    } catch (const TypeError&) {
        throw ArgumentError("Invalid date value", CaughtError());
    }
}

std::uint32_t ReadCode(const Value& code) {
    try {
        return code.ToUnsigned();
    } catch (const OverflowError&) {
        throw ArgumentError("Invalid code value", CaughtError());
    } catch (const Kwy::Error&) {
        throw ArgumentError("Invalid code format", CaughtError());
    }
}

} // namespace

MaintenanceInfo MaintenanceInfo::FromDictionary(const Value& dictionary) {
    MaintenanceInfo info;
    info.StartTime = ReadDate(dictionary, "start");
    info.EndTime = ReadDate(dictionary, "end");
    if (const Value* code = dictionary.Find("code"))
        info.Code = ReadCode(*code);
    return info;
}

bool MaintenanceInfo::IsMaintenanceInProgress(DateTime currentTime) const {
    const DateTime now =
        currentTime.kind == DateKind::UTC ? currentTime : DeviceClock::ToUtc(currentTime);
    return StartTime <= now && now <= EndTime;
}

// A new address each time, so that no cache on the way answers with yesterday's file.
std::string S3MaintenanceInfoProvider::CreateNonCachedAddress() {
    const auto number = [this] {
        return std::to_string(random.Between(0, std::numeric_limits<int>::max() - 1));
    };
    return Registry::MaintenanceInfoLocation() + serverIdentifier + ".json?a" + number() + "=" +
           number();
}

Task S3MaintenanceInfoProvider::GetInfo() {
    const auto keep = shared_from_this(); // the client may be reconfigured meanwhile
    error = nullptr;
    info.reset();
    const auto request = downloads->PrepareDownloadTextRequest(CreateNonCachedAddress());
    request->Handler()->TimeoutSeconds = LONGEST_SECONDS;
    co_await request->Send();
    error = request->Error();
    if (error)
        co_return;
    try {
        if (request->Result().size() > LONGEST_FILE)
            throw FormatError("the maintenance file is too long");
        info = MaintenanceInfo::FromDictionary(serializer->DeserializeSingle(request->Result()));
    } catch (const Kwy::Error&) {
        error = CaughtError();
    }
}

} // namespace Larkvane::Orbitune::Services
