#include "app/startup/BackendPlace.h"

#include "backend/client/HttpRequestHandlers.h"
#include "backend/client/Logging.h"
#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "engine/Bundle.h"
#include "engine/phone/LocalFolders.h"
#include "localbackend/Backend.h"
#include "localbackend/Server.h"

#include <filesystem>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

namespace {

void CheckAddress(const std::string& address) {
    const WebAddress parsed = WebAddress::Parse(address);
    if (parsed.scheme != "https" && !parsed.IsLoopback())
        throw ArgumentError("the backend at " + address + " must be reached by https");
}

} // namespace

void ConfigureBackendClient(const BackendPlace& place, const std::string& cacheFolder) {
    using namespace Larkvane::Orbitune;
    const std::string maintenance =
        place.maintenance.empty() ? WebAddress::Parse(place.address).Resolve("/maintenance/").Text()
                                  : place.maintenance;
    CheckAddress(place.address);
    CheckAddress(maintenance);
    Registry::PlatformURL.Set(place.address);
    Registry::ApplicationId.Set(place.applicationKey);
    Registry::MaintenanceInfoLocation.Set(maintenance);
    Registry::MinTimeSecondsBetweenAsyncPools.Set(0.3f);
    Registry::MaxTimeSecondsBetweenAsyncPools.Set(0.5f);
    Registry::MinTimeSecondsBetweenRetries.Set(4);
    Registry::MaxTimeSecondsBetweenRetries.Set(5);
    Registry::MaxAsyncPoolRequests.Set(2000);
    Registry::OrbituneRequestHandlerFactory.Set(
        std::make_shared<Request::PlatformHttpRequestHandlerFactory>());
    Registry::ExternalRequestHandlerFactory.Set(
        std::make_shared<Request::ExternalHttpRequestHandlerFactory>());
    Registry::ProtocolSerializer.Set(std::make_shared<Protocol::JSONProtocolSerializer>());
    const auto log = std::make_shared<Logging::MultiChannelLogger>();
    log->MuteChannel("session");
    log->MuteChannel("http");
    Registry::Log.Set(log);
    Registry::Configure("kwy2019", cacheFolder + "/");
}

HomeBackend::HomeBackend(std::string key, std::string database, int port)
    : applicationKey(std::move(key)) {
    LocalBackend::Options options;
    options.database = std::move(database);
    options.content = ShippedContent();
    options.applicationKey = applicationKey;
    backend = std::make_unique<LocalBackend::Backend>(std::move(options));
    server = std::make_unique<LocalBackend::Server>(*backend, port);
}

HomeBackend::~HomeBackend() = default;

std::string HomeBackend::DatabaseOfPlayer() {
    return DataFolder() + "/backend.sqlite";
}

std::string HomeBackend::ShippedContent() {
    return std::filesystem::path(BuiltIn::Folder()).parent_path().string();
}

BackendPlace HomeBackend::Place() const {
    return {server->Address(), applicationKey, ""};
}

void HomeBackend::Wait() {
    server->Wait();
}

} // namespace Kwy
