#include "app/startup/BackendPlace.h"

#include "app/startup/DaysAhead.h"
#include "backend/client/HttpRequestHandlers.h"
#include "backend/client/Logging.h"
#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"
#include "engine/phone/LocalFolders.h"
#include "localbackend/Backend.h"
#include "localbackend/Server.h"
#include "runtime/Globals.h"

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

void ConfigureBackendClient(const BackendPlace& place, const std::string& cacheFolder,
                            bool tellsAll) {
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
    if (!tellsAll)
        for (const char* channel : {"session", "http"})
            log->MuteChannel(channel);
    Registry::Log.Set(log);
    Registry::Configure(Globals::ORBITUNE_SERVER_MAINTENANCE_KEY, cacheFolder + "/");
}

// Uses the port of the last run: the addresses of downloaded files contain it, and with another
// port the game would check all files again.
static std::unique_ptr<LocalBackend::Server> ServeAsLastTime(LocalBackend::Backend& backend,
                                                             const std::string& note) {
    std::unique_ptr<LocalBackend::Server> server;
    try {
        server = std::make_unique<LocalBackend::Server>(backend, ParseInt(ReadFile(note)));
    } catch (const Error&) { // there was no last run, or the port is in use
        server = std::make_unique<LocalBackend::Server>(backend);
        WriteFile(note, NumberText(server->Port()));
    }
    return server;
}

HomeBackend::HomeBackend(std::string key, std::string database, int port, std::string language)
    : applicationKey(std::move(key)) {
    const std::string note = database.empty() ? "" : database + ".port";
    LocalBackend::Options options;
    options.database = std::move(database);
    options.content = ShippedContent();
    options.applicationKey = applicationKey;
    options.language = std::move(language);
    options.clock = DaysAhead::UtcNow;
    backend = std::make_unique<LocalBackend::Backend>(std::move(options));
    server = port == 0 && !note.empty() ? ServeAsLastTime(*backend, note)
                                        : std::make_unique<LocalBackend::Server>(*backend, port);
}

HomeBackend::~HomeBackend() = default;

std::string HomeBackend::DatabaseOfPlayer() {
    return DataFolder() + "/backend.sqlite";
}

std::string HomeBackend::ShippedContent() {
    return std::filesystem::path(BuiltIn::Folder()).parent_path().string();
}

BackendPlace HomeBackend::Place() const {
    return {server->Address(), applicationKey, "", ""};
}

std::string HomeBackend::Sign(const std::string& identity) const {
    return backend->Sign(identity);
}

bool HomeBackend::IsNew() const {
    return backend->IsNew();
}

void HomeBackend::Wait() {
    server->Wait();
}

TaskOf<BackendPlace> FindBackend(std::unique_ptr<HomeBackend>& home, std::string database) {
    const std::string key = Globals::ORBITUNE_APP_ID_PRODUCTION();
    const std::string address = Globals::ORBITUNE_ADDRESS_PRODUCTION();
    if (!address.empty())
        co_return {address, key, Setting("MaintenanceAddress"), "", true};
    // Opening its files takes longer than a frame.
    const std::string language = Phone::Current().device->Language();
    home = co_await OnAnotherThread([key, database, language] {
        return std::make_unique<HomeBackend>(key, database, 0, language);
    });
    if (home->IsNew()) // nobody there knows the account that this phone remembers
        Phone::Current().preferences->Delete(Globals::NEW_SERVER_ACCOUNT_CREATED_FLAG);
    co_return home->Place();
}

} // namespace Kwy
