#include "StartedGame.h"
#include "backend/TestClient.h"

#include "backend/client/Registry.h"
#include "base/Formats.h"
#include "base/Value.h"
#include "data/DownloadedSpreadsheetData.h"
#include "online/AssetBundleManager.h"
#include "online/BundleDownloaders.h"
#include "online/FileManager.h"
#include "online/OrbiTuneFilesDecoder.h"
#include "online/OrbituneFileDownloader.h"
#include "online/OrbituneManager.h"
#include "race/ai/NeuralNetwork.h"
#include "runtime/Globals.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {
namespace {

constexpr const char* DOWNLOADERS = R"(
    <Panel>
      <OrbituneFileGroupDownloader id="first">
        <OrbituneFileVersionCheckFileDownloader id="downloaders"/>
      </OrbituneFileGroupDownloader>
      <OrbituneFileGroupDownloader id="second">
        <OrbitunePlatformManifestDownloader id="downloaders"/>
        <OrbituneStartFilesSheetDownloader id="downloaders" filesToLoad="kwy2016_start_files"
            StaticDataDownloader="tables" NetworkDataDownloader="networks"
            AssetBundleDownloader="bundles"/>
      </OrbituneFileGroupDownloader>
      <OrbituneFileGroupDownloader id="third" downloaders="tables, networks, bundles">
        <OrbituneSheetDownloader id="tables"/>
        <OrbituneNeuralNetworkDownloader id="networks"/>
        <OrbituneBundleDownloader id="bundles"/>
      </OrbituneFileGroupDownloader>
    </Panel>)";

// The three steps in which a start downloads its files.
struct Files : testing::Test {
    // Returns the names of the downloaded files. An error ends it, and is then in `failure`.
    std::vector<std::string> Load() {
        FindBackend();
        auto& http = dynamic_cast<DirectHttp&>(*game.Phone().http);
        http.sent.clear();
        game.Build(DOWNLOADERS);
        failure = nullptr;
        for (const char* step : {"first", "second", "third"}) {
            bool isOver = false;
            game.Find<OrbituneFileGroupDownloader>(step).StartDownloaders(
                owner.Bind([&] { isOver = true; }), owner.Bind([&](ErrorPtr error) {
                    failure = error;
                    isOver = true;
                }));
            game.WaitUntil([&] { return isOver; });
            if (failure)
                break;
        }
        std::vector<std::string> files;
        for (const std::string& request : http.sent)
            if (request.starts_with("GET /files/") && !request.ends_with("/pack.zip"))
                files.push_back(request.substr(11));
        std::ranges::sort(files);
        return files;
    }
    void FindBackend() {
        game.WaitUntil([] { return Larkvane::Orbitune::Services::Registry::IsConfigured(); });
    }
    // As the loader does at the end of a start.
    void RememberVersion() {
        Preferences& preferences = *game.Phone().preferences;
        preferences.SetText(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY,
                            *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_DOWNLOADED_VALUE);
        preferences.SetText(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY,
                            "168");
    }

    struct Owner : Tracked {
    } owner;
    static StartedGame::Options BeforeTheQuestion() {
        StartedGame::Options options;
        options.scene = "StartScene"; // it waits for an answer, and loads nothing by itself
        return options;
    }
    StartedGame game{BeforeTheQuestion()};
    ErrorPtr failure;
};

} // namespace

TEST_F(Files, AreDownloadedOnceAndAgainOnlyWhenTheyChange) {
    const std::vector<std::string> first = Load();
    ASSERT_EQ(failure, nullptr) << failure->FullText();
    // All else was in the packs that the game is shipped with.
    for (const std::string& file : first)
        EXPECT_TRUE(file.starts_with("today/")) << file;
    EXPECT_GT(first.size(), 5u);
    EXPECT_FALSE(DownloadedSpreadsheetData::LoadSpreadsheet("kwy2016_static_cyclists").Empty());
    EXPECT_NE(DownloadedNetworkData::LoadNeuralNetwork("kwy2016_static_cyclist_strategy_escape"),
              nullptr);
    EXPECT_TRUE(AssetBundleManager::Instance().LoadAssetBundleWithDependencies("menu-scene.hd"));
    RememberVersion();

    game.KillAndStart(); // the same day
    EXPECT_EQ(Load(), std::vector<std::string>{});
    EXPECT_FALSE(DownloadedSpreadsheetData::LoadSpreadsheet("kwy2016_static_cyclists").Empty());

    game.SetDate("2026-06-16 12:00:00Z"); // the next one has tables of its own
    game.KillAndStart();
    EXPECT_EQ(Load(), first);
    // This start was cut off, so the cache is valid for neither day.
    EXPECT_FALSE(
        game.Phone().preferences->Has(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY));
}

TEST_F(Files, ThatAreDamagedOrMissingComeAgain) {
    Load();
    CacheFiles& cache = *game.Phone().cache;
    std::string table = *cache.Read("kwy2016_static_cyclists");
    table[table.size() / 2] ^= 1;
    cache.Write("kwy2016_static_cyclists", table);
    cache.Delete("menu-scene.hd");
    game.KillAndStart();
    const std::vector<std::string> again = Load();
    EXPECT_TRUE(std::ranges::count(again, "tables/kwy2016_static_cyclists.json"));
    EXPECT_TRUE(std::ranges::count(again, "bundles/menu-scene.hd"));
    EXPECT_EQ(
        std::ranges::count_if(again, [](const auto& file) { return !file.starts_with("today/"); }),
        2);
}

TEST_F(Files, WithoutRoomOrWithoutAnAnswerSayWhy) {
    std::uint64_t needed = 0, left = 0;
    OrbituneManager::Instance().OnNoFreeSpaceOnDevice = owner.Bind([&](auto bytes, auto available) {
        needed = bytes;
        left = available;
    });
    FindBackend();
    game.Phone().facts->freeBytes = 3;
    game.Build(DOWNLOADERS);
    game.Expect("No space left on disk");
    auto& group = game.Find<OrbituneFileGroupDownloader>("first");
    bool isOver = false;
    group.StartDownloaders(owner.Bind([&] { isOver = true; }));
    game.WaitUntil([&] { return left == 3; });
    EXPECT_GE(needed, 3u);
    EXPECT_FALSE(isOver);
    game.Phone().facts->freeBytes = std::nullopt; // unknown: counts as enough
    group.StopDownloaders();
    group.StartDownloaders();
    game.WaitUntil([&] { return isOver; });

    // If the server can't deliver a file, the step ends with that reason, instead of never.
    game.SetDate("2026-06-16 12:00:00Z");
    game.KillAndStart();
    game.Backend()->AddFault({LocalBackend::FaultKind::HTML_PAGE, 1, "/files/today/kwy2016"});
    game.Expect("DownloadContentFail");
    Load();
    EXPECT_NE(failure, nullptr);
}

TEST_F(Files, ThatAreNoLongerWantedStayAway) {
    Load();
    auto& bundles = game.Find<OrbituneBundleDownloader>("bundles");
    game.Phone().cache->Delete("menu-scene.hd");
    bundles.SetFilesToDownload({"menu-scene"});
    bool isDone = false;
    bundles.RunDownloadingProcess(owner.Bind([&] { isDone = true; }));
    bundles.Abort();
    game.Step(20); // longer than its patience with a download that does not move
    EXPECT_FALSE(isDone);
}

TEST_F(Files, ThatTheBackendDoesNotHaveAreAskedForOnce) {
    Load();
    auto& http = dynamic_cast<DirectHttp&>(*game.Phone().http);
    http.sent.clear();
    game.Expect("GetResourceFail");
    auto& bundles = game.Find<OrbituneBundleDownloader>("bundles");
    bundles.SetFilesToDownload({"environment-atlantis"});
    bundles.RunDownloadingProcess();
    game.Step(60);
    EXPECT_EQ(std::ranges::count_if(http.sent,
                                    [](const std::string& request) {
                                        return request.find("atlantis") != std::string::npos;
                                    }),
              1);
}

TEST(FileManager, KnowsWhichCopiesAreOld) {
    HeadlessGame game;
    FileManager& files = FileManager::Instance();
    const DateTime date = DateTime::From({2026, 6, 1}, DateKind::UTC);
    const std::string bytes = "bytes", checksum = Md5(bytes);
    for (const char* name : {"table", "environment-alps.hd"})
        ASSERT_TRUE(files.SaveFile(name, date, bytes, 3));
    struct Case {
        const char* name;
        std::optional<DateTime> date;
        std::uint32_t version;
        std::optional<std::int64_t> size;
        std::optional<std::string> checksum;
        bool needsUpdate;
        const char* warning = nullptr;
    };
    const DateTime later = date + TimeSpan{1};
    const Case cases[] = {
        {"table", date, 3, 5, checksum, false},
        {"missing", date, 3, 5, checksum, true},
        {"table", later, 3, 5, checksum, true},
        {"table", std::nullopt, 3, 5, checksum, true},
        {"table", date, 4, 5, checksum, true},
        {"table", date, 3, std::nullopt, checksum, true, "expected size 0"},
        {"table", date, 3, 5, Md5("others"), true, "checksum is different"},
        {"environment-alps.hd", later, 9, 1, "", false}, // never replaced
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.name) + " " + std::to_string(&c - cases));
        if (c.warning)
            game.Expect(c.warning);
        EXPECT_EQ(files.FileNeedUpdate(c.name, c.date, c.version, c.size, c.checksum),
                  c.needsUpdate);
    }
    game.KillAndLaunch(); // the history lies beside the files
    EXPECT_FALSE(FileManager::Instance().FileNeedUpdate("table", date, 3, 5, checksum));
}

TEST(OrbiTuneFilesDecoder, TellsEncodingsApart) {
    using namespace std::string_literals;
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"plain", "plain"},
        {"\xEF\xBB\xBF\xC3\xA9", "é"},
        {"\xFF\xFE\0\0e\0\0\0"s, "e"},
        {"\xFF\xFE\xE9\0"s, "é"},
        {"\0a\0b\0c"s, "abc"},
        {"a\0b\0c\0"s, "abc"},
        {"<?xml encoding='iso-8859-1'?>\xE9", "<?xml encoding='iso-8859-1'?>é"},
        {"+/v+AOk-", "é"},
    };
    for (const auto& [bytes, text] : cases) {
        SCOPED_TRACE(text);
        EXPECT_EQ(OrbiTuneFilesDecoder::ContentToText(bytes), text);
    }
}

TEST(OrbituneBundleDownloader, NamesBundlesAsTheBackendDoes) {
    using Names = OrbituneBundleDownloader;
    EXPECT_EQ(Names::ParseFileToPlatformResource("menu-scene.hd"), "menu-scene-Android.hd");
    EXPECT_EQ(Names::ParseFileToPlatformResource("menu-Android.hd"), "menu-Android.hd");
    EXPECT_EQ(Names::ParsePlatformResourceToFile("menu-scene-Android_hd"), "menu-scene");
    EXPECT_EQ(Names::ParsePlatformResourceToFile("a_b-Android_hd"), "a_b");
    EXPECT_EQ(Names::ParsePlatformResourceToFile("x_y-Android"), "x_y");
}

} // namespace Kwy
