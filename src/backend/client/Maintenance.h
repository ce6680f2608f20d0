#pragma once

#include "base/Dates.h"
#include "base/Errors.h"
#include "base/Random.h"
#include "base/Value.h"
#include "engine/Task.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Larkvane::Orbitune {
class IExternalDownloadRequestFactory;
class ITextProtocolSerializer;
} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Services {

// When the backend is away for repairs.
struct MaintenanceInfo {
    ::Kwy::DateTime StartTime, EndTime; // UTC, both included
    std::optional<std::uint32_t> Code;

    static MaintenanceInfo FromDictionary(const ::Kwy::Value& dictionary); // ArgumentErrors
    bool IsMaintenanceInProgress(::Kwy::DateTime currentTime) const;
};

class IMaintenanceInfoProvider {
public:
    virtual ~IMaintenanceInfoProvider() = default;
    virtual ::Kwy::Task GetInfo() = 0; // afterwards one of the two is set
    virtual const std::optional<MaintenanceInfo>& Info() const = 0;
    virtual ::Kwy::ErrorPtr Error() const = 0;
};

// Reads it from a small file, which may lie outside the backend.
class S3MaintenanceInfoProvider : public IMaintenanceInfoProvider,
                                  public std::enable_shared_from_this<S3MaintenanceInfoProvider> {
public:
    S3MaintenanceInfoProvider(std::string serverIdentifier,
                              std::shared_ptr<IExternalDownloadRequestFactory> downloads,
                              std::shared_ptr<ITextProtocolSerializer> serializer)
        : serverIdentifier(std::move(serverIdentifier)), downloads(std::move(downloads)),
          serializer(std::move(serializer)) {}
    ::Kwy::Task GetInfo() override;
    const std::optional<MaintenanceInfo>& Info() const override { return info; }
    ::Kwy::ErrorPtr Error() const override { return error; }

private:
    std::string CreateNonCachedAddress();
    std::string serverIdentifier;
    std::shared_ptr<IExternalDownloadRequestFactory> downloads;
    std::shared_ptr<ITextProtocolSerializer> serializer;
    ::Kwy::Random random;
    std::optional<MaintenanceInfo> info;
    ::Kwy::ErrorPtr error;
};

} // namespace Larkvane::Orbitune::Services
