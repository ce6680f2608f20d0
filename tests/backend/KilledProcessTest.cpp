#include "backend/TestClient.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/LoginData.h"
#include "backend/model/Profile.h"
#include "base/Random.h"
#include "engine/phone/CurlHttp.h"
#include "localbackend/Server.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

namespace Kwy {

using Larkvane::Orbitune::EmailPasswordLoginData;
using Larkvane::Orbitune::Entities::ItemsCollection;
using Larkvane::Orbitune::Services::ModificationOrder;
using Larkvane::Orbitune::Services::Registry;

namespace {

// A backend in a process of its own, which ends without a chance to tidy anything up.
class ServingProcess {
public:
    ServingProcess(std::string database, int port) : database(std::move(database)) {
        content = LocalBackend::TestBackend::Content();
        Start(port);
    }
    ~ServingProcess() { Kill(); }

    int Port() const { return port; }
    void Kill() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
    void Start(int onPort) {
        int ends[2];
        ASSERT(pipe(ends) == 0, "there is no pipe");
        process = fork();
        if (process == 0)
            Serve(onPort, ends[1]);
        close(ends[1]);
        if (read(ends[0], &port, sizeof(port)) != sizeof(port))
            port = 0;
        close(ends[0]);
    }

private:
    [[noreturn]] void Serve(int onPort, int tell) {
        try {
            LocalBackend::Options options = LocalBackend::TestOptions(content);
            options.database = database;
            options.random = nullptr; // the next process must not make the same ids
            LocalBackend::Backend backend(std::move(options));
            LocalBackend::Server server(backend, onPort);
            port = server.Port();
            if (write(tell, &port, sizeof(port)) == sizeof(port))
                server.Wait();
        } catch (const std::exception& error) {
            std::fprintf(stderr, "the backend cannot serve: %s\n", error.what());
        }
        _exit(1);
    }

    std::string database, content;
    pid_t process = 0;
    int port = 0;
};

// A guest who takes one coin after the other.
struct Guest {
    explicit Guest(int port) {
        const RunScope scope(client.run);
        client.phone->http = MakeCurlHttp();
        Registry::PlatformURL.Set("http://127.0.0.1:" + std::to_string(port));
        Registry::MinTimeSecondsBetweenRetries.Set(0.5f);
        Registry::MaxTimeSecondsBetweenRetries.Set(1);
        const auto account =
            client.Ask(Registry::AccountRequestFactory().PrepareCreateRandomAccountRequest());
        Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
            account.EmailAddress, account.Password, LocalBackend::APPLICATION));
        Larkvane::Orbitune::Entities::Profile fresh;
        fresh.TemplateLabel = "default_profile";
        profile =
            *client.Ask(Registry::ProfileRequestFactory().PrepareCreateProfileRequest(fresh)).Id;
    }

    Task TakeCoins() {
        while (!isTired) {
            ModificationOrder order;
            order.ProfileId = profile;
            order.IdempotencyId = "coin-" + std::to_string(++orders);
            order.ToAdd = ItemsCollection{{"C_SOFT", 1}, {"Gift", 1}};
            const auto request =
                Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(order);
            co_await request->Send();
            ++(request->Error() ? maybe : sure);
        }
    }

    TestClient client{[](const LocalBackend::Request&) { return LocalBackend::Response(); }};
    std::string profile;
    TaskHandle coins;
    bool isTired = false;
    int orders = 0, sure = 0, maybe = 0;
};

} // namespace

TEST(KilledBackend, KeepsWhatItHasConfirmed) {
    constexpr int KILLS = 8;
    constexpr double FRAME = 0.02;
    const std::string database =
        std::filesystem::temp_directory_path() / ("kwy-killed-" + std::to_string(getpid()) + ".db");
    ServingProcess server(database, 0);
    ASSERT_NE(server.Port(), 0);
    Guest guests[] = {Guest(server.Port()), Guest(server.Port()), Guest(server.Port())};
    const auto play = [&](int milliseconds) {
        for (int i = 0; i < milliseconds; ++i) {
            for (Guest& guest : guests)
                guest.client.Frame(FRAME);
            usleep(1000);
        }
    };
    for (Guest& guest : guests) {
        const RunScope scope(guest.client.run);
        App::Current().Runner().Start(guest.coins, guest.TakeCoins());
    }
    Random random(1);
    for (int i = 0; i < KILLS; ++i) {
        play(random.Between(20, 120));
        server.Kill();
        play(random.Between(0, 20));
        server.Start(server.Port());
        ASSERT_NE(server.Port(), 0);
    }
    for (Guest& guest : guests) {
        guest.isTired = true;
        while (guest.coins.IsRunning())
            play(1);
        const RunScope scope(guest.client.run);
        const ItemsCollection owned =
            *guest.client
                 .Ask(Registry::InventoryRequestFactory().PrepareGetInventoryRequest(guest.profile))
                 .Items;
        const int gifts = int(owned.ValueOr("Gift", 0));
        EXPECT_GT(guest.sure, KILLS);
        EXPECT_GE(gifts, guest.sure);
        EXPECT_LE(gifts, guest.sure + guest.maybe);
        EXPECT_EQ(int(owned.ValueOr("C_SOFT", 0)), 500 + gifts);
    }
    for (const char* ending : {"", "-wal", "-shm"})
        std::filesystem::remove(database + ending);
}

} // namespace Kwy
