#include "Figure.h"
#include "app/startup/BackendPlace.h"
#include "backend/Simulation.h"
#include "backend/TestClient.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/LoginData.h"
#include "backend/model/Profile.h"
#include "base/Clock.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/phone/CurlHttp.h"
#include "localbackend/Server.h"
#include "player/PlayerSimulation.h"

#include <fmt/format.h>

#include <ctime>

namespace Kwy {
namespace {

using namespace Larkvane::Orbitune;
using Larkvane::Orbitune::Services::Registry;

constexpr int ROUNDS = 400;

// What a player does most, through the client to the backend and back.
double MedianRequest(LocalBackend::TestBackend& backend, TestClient& client) {
    const RunScope scope(client.run);
    const LocalBackend::Player player = backend.NewPlayer();
    auto& sessions = Registry::SessionProvider();
    sessions.SetLoginData(std::make_shared<EmailPasswordLoginData>(player.email, player.password,
                                                                   LocalBackend::APPLICATION));
    client.Run(sessions.CreateSession());
    std::vector<double> times;
    const auto measure = [&](auto request) {
        const double begin = CpuMilliseconds();
        client.Ask(request);
        times.push_back(CpuMilliseconds() - begin);
    };
    for (int i = 0; i < ROUNDS; ++i) {
        measure(Registry::ProfileRequestFactory().PrepareGetProfileRequest(player.profile));
        measure(Registry::InventoryRequestFactory().PrepareGetInventoryRequest(player.profile));
        Entities::Profile change;
        change.Properties = LocalBackend::Object({{"Fans", i}});
        measure(
            Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(player.profile, change));
        Services::ModificationOrder gift;
        gift.ProfileId = player.profile;
        gift.IdempotencyId = fmt::format("gift-{}", i);
        gift.ToAdd = Entities::ItemsCollection{{"C_SOFT", 1}};
        measure(Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(gift));
    }
    return Median(std::move(times));
}

std::string TemporaryDatabase() {
    const std::string file = fmt::format("/tmp/kwy-bench-{}.db", getpid());
    LocalBackend::DeleteDatabase(file);
    return file;
}

} // namespace

FIGURE("request through the client, backend in the process", "ms") {
    LocalBackend::TestBackend backend(TemporaryDatabase());
    TestClient client(
        [&](const LocalBackend::Request& request) { return (*backend).Handle(request); });
    return MedianRequest(backend, client);
}

FIGURE("request through the client, over loopback", "ms") {
    LocalBackend::TestBackend backend(TemporaryDatabase());
    LocalBackend::Server server(*backend);
    TestClient client(
        [&](const LocalBackend::Request& request) { return (*backend).Handle(request); });
    const RunScope scope(client.run);
    client.phone->http = MakeCurlHttp();
    // Else frames that only wait for an answer would count as work, and more so on a busy machine.
    client.onTime = [](double) {
        const timespec moment{0, 250'000};
        nanosleep(&moment, nullptr);
    };
    Registry::PlatformURL.Set(server.Address());
    return MedianRequest(backend, client);
}

// From the bytes of the zip to filled lists, threads included.
FIGURE("start-up pack of 2000 items", "ms") {
    Value items = Value::List();
    for (int i = 0; i < 2000; ++i)
        items.Add(ParseJson(fmt::format(
            R"({{"id": "{0:032x}", "label": "I_WHEEL_{0}", "resource_type": "Item", "properties":
               {{"t": 1, "r": 2, "q": 3, "img": "wheel_{0}", "img_b": "bike-parts-gfx"}},
               "content": {{"name": "I_WHEEL_{0}", "price": [{{"C_SOFT": 100}}, {{"C_HARD": 5}}]}}}})",
            i)));
    const std::string pack = MakeZip({{"items.json", WriteJson(items)}});
    TestClient client([](const LocalBackend::Request&) { return LocalBackend::Response(); });
    const RunScope scope(client.run);
    std::vector<double> times;
    for (int i = 0; i < 11; ++i) {
        Larkvane::Resources::ResourcesInitializer catalogue(
            Registry::FileResourceRequestFactory.Shared(),
            Registry::ExternalDownloadRequestFactory.Shared(),
            Registry::ProtocolSerializer.Shared(), "http", Registry::FileStore.Shared());
        const double begin = CpuMilliseconds();
        TaskHandle handle;
        App::Current().Runner().Start(handle, catalogue.InitializeFromZip(pack));
        while (handle.IsRunning()) {
            client.Frame(1.0 / 60);
            timespec moment{0, 500'000};
            nanosleep(&moment, nullptr);
        }
        times.push_back(CpuMilliseconds() - begin);
    }
    return Median(std::move(times));
}

// `./bench faults 17` runs that seed, `./bench faults 1-10000` all of these.
double SeedsAMinute(std::string (*simulate)(std::uint64_t, std::string*)) {
    const std::string_view some = FigureWord().empty() ? "1-10" : "1-300";
    const std::vector<std::string> seeds =
        Split(FigureArgument().empty() ? some : FigureArgument(), '-');
    const int first = ParseInt(seeds.front()), last = ParseInt(seeds.back());
    const double begin = MeasuredSeconds();
    for (int seed = first; seed <= last; ++seed)
        if (const std::string difference = simulate(std::uint64_t(seed), nullptr);
            !difference.empty())
            throw std::runtime_error(difference);
    return (last - first + 1) * 60 / (MeasuredSeconds() - begin);
}
FIGURE("backend under faults", "seeds/min") {
    return SeedsAMinute(SimulateBackend);
}
FIGURE("player under faults", "seeds/min") {
    return SeedsAMinute(SimulatePlayers);
}

} // namespace Kwy
