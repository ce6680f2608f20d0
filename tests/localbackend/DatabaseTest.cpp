#include "base/Database.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <csignal>
#include <filesystem>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Kwy::LocalBackend {
namespace {

struct LocalDatabase : testing::Test {
    LocalDatabase() { std::filesystem::create_directories(folder); }
    ~LocalDatabase() override { std::filesystem::remove_all(folder); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kwy-database-" + std::to_string(getpid()));
    const std::string file = folder / "backend.sqlite";
};

// While it lives, no file of this process can grow beyond the limit, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t longestFile) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{longestFile, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

private:
    rlimit before{};
};

// While it lives, the disk becomes full as soon as an old file is read.
class NoRoomToRead {
public:
    NoRoomToRead() : disk(*sqlite3_vfs_find(nullptr)) {
        disk.pAppData = sqlite3_vfs_find(nullptr);
        disk.zName = "no room to read";
        disk.xOpen = [](sqlite3_vfs* self, const char* name, sqlite3_file* file, int flags,
                        int* given) {
            auto* usual = static_cast<sqlite3_vfs*>(self->pAppData);
            const int result = usual->xOpen(usual, name, file, flags, given);
            if (result == SQLITE_OK && name && std::string_view(name).ends_with(".rescue")) {
                static sqlite3_io_methods methods;
                methods = *file->pMethods;
                methods.xShmMap = [](sqlite3_file*, int, int, int, void volatile**) {
                    return SQLITE_IOERR;
                };
                file->pMethods = &methods;
            }
            return result;
        };
        sqlite3_vfs_register(&disk, 1);
    }
    ~NoRoomToRead() { sqlite3_vfs_unregister(&disk); }

private:
    sqlite3_vfs disk;
};

} // namespace

TEST_F(LocalDatabase, ADamagedFileIsSetAside) {
    TestBackend(file).NewPlayer();
    const std::string whole = ReadFile(file);
    std::vector<std::string> errors;
    const auto before = Log::SetPlace([&](LogLevel level, const std::string& text) {
        if (level == LogLevel::ERROR)
            errors.push_back(text);
    });
    // The beginning overwritten, a page in the middle, the end cut off.
    std::string middle = whole;
    std::fill_n(middle.begin() + 8192, 3000, 'x');
    const std::string damages[] = {"no database" + whole.substr(11), middle,
                                   whole.substr(0, whole.size() / 2)};
    for (const std::string& damaged : damages) {
        errors.clear();
        WriteFile(file, damaged);
        TestBackend backend(file);
        EXPECT_EQ(backend.Send("GET /utils/time").status, 200);
        ASSERT_EQ(errors.size(), 1u);
        EXPECT_NE(errors[0].find(file + ".damaged"), std::string::npos) << errors[0];
    }
    EXPECT_EQ(ReadFile(file + ".damaged-3"), damages[2]);
    Log::SetPlace(before);
    TestBackend again(file);
    EXPECT_FALSE((*again).IsNew());
}

// All that is still readable in a damaged file is kept, and a copy replaces a missing file.
TEST_F(LocalDatabase, NothingReadableIsLostWithADamagedFile) {
    std::vector<Player> players;
    {
        TestBackend backend(file);
        for (int i = 0; i < 40; ++i) {
            const Player player = players.emplace_back(backend.NewPlayer());
            backend.Send("PUT /profiles",
                         Object({{"id", player.profile},
                                 {"properties", Object({{"a", std::string(3000, 'a')}})}}),
                         player.session);
        }
    }
    (void)TestBackend(file); // the copy from the end of the first run stays
    const std::string whole = ReadFile(file);
    const auto saved = [&] {
        TestBackend backend(file);
        EXPECT_FALSE((*backend).IsNew());
        int count = 0;
        for (const Player& player : players) {
            const Response answer =
                backend.Send("GET /profiles/{a}/" + player.profile, {}, player.session);
            count += answer.status == 200 && answer.body.find("aaa") != std::string::npos;
        }
        return count;
    };
    const auto before = Log::SetPlace([](LogLevel, const std::string&) {});
    for (const std::size_t headerByte : {3, 17, 19, 47, 59, 63, 70}) {
        SCOPED_TRACE(headerByte);
        std::string damaged = whole;
        damaged[headerByte] ^= 4;
        WriteFile(file, damaged);
        EXPECT_EQ(saved(), 40);
    }
    std::string page = whole; // one that holds properties
    std::fill_n(page.begin() + long(page.find("aaaaaaaa") / 4096 * 4096), 4096, 'x');
    WriteFile(file, page);
    EXPECT_EQ(saved(), 40); // the rest comes from the copy
    WriteFile(file, whole.substr(0, whole.size() / 2));
    EXPECT_EQ(saved(), 40);
    std::string letter = whole; // ends the text inside its record
    letter[letter.find("aaaaaaaa") + 100] = '"';
    WriteFile(file, letter);
    EXPECT_EQ(saved(), 39);
    std::filesystem::remove(file);
    EXPECT_EQ(saved(), 40);
    WriteFile(file, "");
    EXPECT_EQ(saved(), 40);
    Log::SetPlace(before);
}

// Every player goes through this with each update that changes a table.
TEST_F(LocalDatabase, ATakeOverThatIsCutOffLosesNothing) {
    constexpr int RIDERS = 3000, KILLS = 10;
    const char* schema = "CREATE TABLE IF NOT EXISTS riders (name TEXT PRIMARY KEY)";
    const DatabaseForm last{"A test", 17, 1, schema}, next{"A test", 17, 2, schema};
    {
        Database old(file, last);
        old.Begin();
        for (int i = 0; i < RIDERS; ++i)
            old.Change("INSERT INTO riders VALUES (?)", {"Rider " + std::to_string(i)});
        old.Commit();
    }
    const std::string whole = ReadFile(file);
    const auto before = Log::SetPlace([](LogLevel, const std::string&) {});
    double seconds = 0; // for an undisturbed take-over
    for (int i = 0; i <= KILLS; ++i) {
        SCOPED_TRACE(i);
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        WriteFile(file, whole);
        const double begin = MeasuredSeconds();
        const pid_t process = fork();
        if (process == 0) {
            (void)Database(file, next);
            _exit(0);
        }
        if (i > 0) {
            usleep(useconds_t(seconds * 1e6 * i / KILLS));
            kill(process, SIGKILL);
        }
        waitpid(process, nullptr, 0);
        if (i == 0)
            seconds = MeasuredSeconds() - begin;
        EXPECT_EQ(Database(file, next).Number("SELECT count(*) FROM riders"), RIDERS);
    }
    WriteFile(file, whole);
    for (const std::size_t room : {whole.size() / 2, whole.size()}) {
        const FullDisk full(room);
        EXPECT_THROW(Database(file, next), Error);
    }
    {
        const NoRoomToRead full;
        EXPECT_THROW(Database(file, next), Error);
    }
    EXPECT_EQ(Database(file, next).Number("SELECT count(*) FROM riders"), RIDERS);
    Log::SetPlace(before);
}

TEST_F(LocalDatabase, AFileOfAnotherVersionIsTakenOver) {
    const DatabaseForm stored{"A test", 17, 2,
                              "CREATE TABLE IF NOT EXISTS riders (name TEXT NOT NULL, team TEXT);"
                              "CREATE TABLE IF NOT EXISTS bikes (name TEXT)"};
    struct Case {
        int version;
        const char *schema, *question, *answer;
    };
    const Case cases[] = {
        {2,
         "CREATE TABLE IF NOT EXISTS riders (name TEXT, team TEXT, form INTEGER NOT NULL DEFAULT "
         "7);"
         "CREATE INDEX IF NOT EXISTS riders_by_form ON riders (form)",
         "SELECT name || team || form FROM riders", "AdaVelo7"},
        {3, "CREATE TABLE IF NOT EXISTS riders (name TEXT PRIMARY KEY, form INTEGER)",
         "SELECT name FROM riders WHERE form IS NULL", "Ada"},
        // He went back to an older game.
        {1, "CREATE TABLE IF NOT EXISTS riders (name TEXT)", "SELECT name FROM riders", "Ada"},
    };
    const auto before = Log::SetPlace([](LogLevel level, const std::string& text) {
        EXPECT_NE(level, LogLevel::ERROR) << text; // nothing is damaged
    });
    const auto store = [&] {
        DeleteDatabase(file);
        Database(file, stored).Change("INSERT INTO riders VALUES ('Ada', 'Velo')");
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.schema);
        store();
        for (int start = 0; start < 2; ++start) {
            Database database(file, {"A test", 17, c.version, c.schema});
            EXPECT_FALSE(database.IsNew());
            EXPECT_EQ(database.Texts(c.question), std::vector<std::string>{c.answer});
        }
    }
    // Somebody has forgotten the DEFAULT: nothing opens, but nothing is lost either.
    store();
    const char* schema = "CREATE TABLE IF NOT EXISTS riders (name TEXT, form INTEGER NOT NULL)";
    for (const int version : {2, 3})
        EXPECT_THROW(Database(file, {"A test", 17, version, schema}), Error);
    EXPECT_EQ(Database(file, stored).Number("SELECT count(*) FROM riders"), 1);
    Log::SetPlace(before);
}

// Else a player who sets the clock ahead, begins a training and sets it back would wait for years.
TEST_F(LocalDatabase, TheClockNeverRunsBackwards) {
    const auto now = [](TestBackend& backend) {
        return ParseDate(backend.Send("GET /utils/time").body);
    };
    DateTime latest;
    for (const int days : {0, 3650, 0, 1}) {
        SCOPED_TRACE(days);
        TestBackend backend(file);
        backend.now = backend.now + TimeSpan::FromDays(days);
        const DateTime first = now(backend);
        EXPECT_GE(first, latest);
        backend.now = backend.now + TimeSpan::FromHours(2);
        latest = now(backend);
        EXPECT_EQ((latest - first).TotalHours(), 2);
    }
    // One look into the game is enough to keep the time.
    TestBackend(file).Send("GET /utils/time");
    TestBackend tomorrow(file);
    tomorrow.now = tomorrow.now + TimeSpan::FromDays(1);
    EXPECT_GE((now(tomorrow) - latest).TotalHours(), 23.9);
}

TEST_F(LocalDatabase, TheRoomOfDroppedAnswersServesNewOnes) {
    TestBackend backend(file);
    const Player player = backend.NewPlayer();
    int orders = 0;
    const auto sizeAfter = [&](int hours) {
        while (orders < hours) {
            backend.now = backend.now + TimeSpan::FromHours(1);
            backend.Ask("POST /inventory/modify",
                        Object({{"profile_id", player.profile},
                                {"to_add", Object({{"C_SOFT", 1}})},
                                {"user_data", std::string(3000, 'a')}}),
                        player.session, std::to_string(++orders));
        }
        backend.Restart();
        return std::filesystem::file_size(file);
    };
    const auto first = sizeAfter(50);
    EXPECT_LT(sizeAfter(250) - first, 200u * 500); // their numbers stay
}

TEST_F(LocalDatabase, AFullDiskKeepsWhatThereIsAndAsksToTryAgain) {
    TestBackend backend(file);
    const Player player = backend.NewPlayer();
    const auto save = [&](const std::string& text) {
        return backend.Send("PUT /profiles",
                            Object({{"id", player.profile}, {"properties", Object({{"a", text}})}}),
                            player.session);
    };
    EXPECT_EQ(save("before").status, 200);
    {
        const FullDisk full(std::filesystem::file_size(file + "-wal") + 10'000);
        const Response refused = save(std::string(500'000, 'x'));
        EXPECT_EQ(refused.status, 503);
        EXPECT_EQ(TypeOf(refused), "/busy-error") << refused.body;
        EXPECT_EQ(backend.Ask("GET /profiles/{a}/" + player.profile, {},
                              player.session)[0]["properties"]["a"],
                  Value("before"));
    }
    EXPECT_EQ(save("after").status, 200);
}

} // namespace Kwy::LocalBackend
