#include "backend/TestClient.h"

#include "app/startup/BackendPlace.h"
#include "backend/client/FileStore.h"
#include "backend/client/Registry.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/model/Profile.h"
#include "base/Formats.h"
#include "content/StartFiles.h"
#include "engine/Bundle.h"
#include "online/AccountFlowManager.h"
#include "online/OrbituneManager.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

namespace {

// The game's own content behind a backend that outlives the starts of one phone.
struct GuestPhone : testing::Test {
    GuestPhone() {
        backend = std::make_unique<LocalBackend::Backend>(
            LocalBackend::TestOptions(HomeBackend::ShippedContent()));
    }
    // Restarts the game; gives how often it has downloaded the pack.
    long Start() {
        TestClient client(
            [this](const LocalBackend::Request& request) { return backend->Handle(request); },
            phone);
        const RunScope scope(client.run);
        profile = "";
        client.Run(LogInAndRead());
        catalogue = *OrbituneManager::ResourcesInitializer;
        return std::count(client.Sent().begin(), client.Sent().end(), "GET /files/pack.zip");
    }
    Task LogInAndRead() {
        bool isOver = false;
        Component& runner = App::Current().Runner();
        const auto fail = runner.Bind([&](ErrorPtr error) {
            failure = error;
            isOver = true;
        });
        Account::AccountFlowManager::Instance().TryToLogin(runner.Bind([&] {
            OrbituneManager::Instance().GetProfile(
                runner.Bind([&](std::shared_ptr<Entities::Profile> found) {
                    profile = *found->Id;
                    isOver = true;
                }),
                fail);
        }),
                                                           fail);
        co_await Until([&] { return isOver; });
        co_await ReadStartUpPack(failure);
    }
    std::string Email() {
        return phone->credentials->Read("Larkvane.Authentication.Email").value_or("");
    }
    std::string CachedPack() {
        return std::filesystem::temp_directory_path() / ("kwy-cache-" + std::to_string(getpid())) /
               "GAME_INITIALIZATION";
    }

    std::shared_ptr<SilentPhone> phone = std::make_shared<SilentPhone>();
    std::unique_ptr<LocalBackend::Backend> backend;
    ErrorPtr failure;
    std::string profile;
    std::shared_ptr<Larkvane::Resources::ResourcesInitializer> catalogue;
};

} // namespace

TEST_F(GuestPhone, KeepsItsAccountAndDownloadsTheCatalogueOnce) {
    EXPECT_EQ(Start(), 1);
    ASSERT_EQ(failure, nullptr) << failure->FullText();
    const std::string first = profile;
    EXPECT_FALSE(first.empty());
    EXPECT_GT(catalogue->Items->size(), 1000u);
    EXPECT_FALSE(catalogue->IAPPackages->empty());
    EXPECT_FALSE(catalogue->Settings->empty());
    EXPECT_FALSE(catalogue->LeaguesConfig->Content->Leagues->empty());
    EXPECT_FALSE(catalogue->GachaConfigs); // not in the pack
    EXPECT_EQ(Start(), 0);
    EXPECT_EQ(profile, first);
    EXPECT_EQ(catalogue->CachingError(), nullptr);

    const std::string key = "Larkvane.Orbitune.SDK.FileStore.GAME_INITIALIZATION.Checksum";
    phone->preferences->SetText(key, "of another version");
    EXPECT_EQ(Start(), 1);
    std::filesystem::remove(CachedPack());
    EXPECT_EQ(Start(), 1);
    EXPECT_EQ(failure, nullptr);
    EXPECT_EQ(Start(), 0);
}

// If the player then goes back to the older game, it must not get the newer one's file.
TEST(LocalFileStore, TakesNoFileForThatOfAnotherVersionWhereverItsUpdateWasCutOff) {
    using namespace Larkvane::Orbitune;
    struct DyingStore : IKeyValueStore {
        std::string Get(const std::string& key) override { return texts[key]; }
        void Set(const std::string& key, const std::string& text) override {
            if (setsToLive-- <= 0)
                throw Error("killed");
            texts[key] = text;
        }
        std::map<std::string, std::string> texts;
        int setsToLive = 100;
    };
    const auto store = std::make_shared<DyingStore>();
    LocalFileStore files(std::filesystem::temp_directory_path() /
                             ("kwy-store-" + std::to_string(getpid()) + "-"),
                         store);
    for (int sets = 0; sets < 4; ++sets) {
        SCOPED_TRACE(sets);
        store->setsToLive = 100;
        files.StoreFile("pack", 1, "of the old", "old");
        EXPECT_EQ(files.TryLoadContent("pack", 1, "of the old"), "old");
        store->setsToLive = sets;
        EXPECT_THROW(files.StoreFile("pack", 2, "of the new", "new"), Error);
        EXPECT_EQ(files.TryLoadContent("pack", 1, "of the old").value_or("old"), "old");
        EXPECT_EQ(files.TryLoadContent("pack", 2, "of the new"), std::nullopt);
    }
    std::filesystem::remove(files.CacheDirectory + "pack");
}

TEST_F(GuestPhone, FindsItsProfileWhereverTheFirstStartWasCutOff) {
    bool isKnown = false; // the account, to this phone
    for (int frames = 1; frames < 9; ++frames) {
        SCOPED_TRACE(frames);
        phone = std::make_shared<SilentPhone>();
        {
            TestClient client(
                [this](const LocalBackend::Request& request) { return backend->Handle(request); },
                phone);
            const RunScope scope(client.run);
            TaskHandle handle;
            App::Current().Runner().Start(handle, LogInAndRead());
            for (int i = 0; i < frames; ++i)
                client.Frame(0.1);
        }
        const std::string email = Email();
        isKnown |= !email.empty();
        Start();
        ASSERT_EQ(failure, nullptr) << failure->FullText();
        EXPECT_FALSE(profile.empty());
        if (!email.empty())
            EXPECT_EQ(Email(), email);
    }
    EXPECT_TRUE(isKnown);
}

TEST_F(GuestPhone, ABrokenCatalogueIsDownloadedAgainAtTheNextStart) {
    Start();
    WriteFile(CachedPack(), MakeZip({{"items.json", "[]"},
                                     {"extra.json", "[1]"}, // unknown, and so ignored
                                     {"leagues_config.json", "[]"}}));
    EXPECT_EQ(Start(), 0);
    EXPECT_NE(failure, nullptr);
    EXPECT_TRUE(catalogue->Items->empty()); // what was read before stays
    EXPECT_EQ(Start(), 1);
    EXPECT_EQ(failure, nullptr);
}

} // namespace Kwy
