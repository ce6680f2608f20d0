#include "base/Log.h"
#include "engine/Phone.h"
#include "engine/phone/LocalSaves.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include <sys/resource.h>
#include <unistd.h>

namespace Kwy {
namespace {

using Fate = SaveStore::Fate;

void WaitForFate(SaveStore& saves, std::uint64_t frame) {
    while (saves.FateOf(frame) == Fate::WAITS)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// No file of this process can grow, as on a disk without room.
class FullDisk {
public:
    FullDisk() : handler(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit none{0, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }

private:
    rlimit before{};
    void (*handler)(int);
};

TEST(Saves, WaitInMemoryWhileTheDiskIsFull) {
    const auto folder =
        std::filesystem::temp_directory_path() / ("kwy-saves-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    {
        LocalSaves saves(folder / "saves.db");
        saves.Write("name", "Solvane");
        saves.Finish();
        {
            const FullDisk full;
            const std::uint64_t frame = saves.Frame();
            saves.Write("name", "Velmarre");
            saves.RunFrame();
            WaitForFate(saves, frame);
            EXPECT_EQ(saves.FateOf(frame), Fate::REFUSED);
            EXPECT_EQ(saves.Read("name"), "Velmarre");
        }
    } // the game ends without saving again, and then there is room
    EXPECT_EQ(LocalSaves(folder / "saves.db").Read("name"), "Velmarre");
    std::filesystem::remove_all(folder);
}

// A folder that could not be written to at the start may be there a moment later.
TEST(Saves, AreKeptOnceTheFileCanBeOpened) {
    const auto folder =
        std::filesystem::temp_directory_path() / ("kwy-late-saves-" + std::to_string(getpid()));
    std::ofstream(folder) << "no folder";
    std::vector<std::string> errors;
    const auto before =
        Log::SetPlace([&](LogLevel, const std::string& text) { errors.push_back(text); });
    {
        LocalSaves saves(folder / "saves.db");
        std::filesystem::remove(folder);
        saves.Write("name", "Solvane");
    }
    Log::SetPlace(before);
    EXPECT_FALSE(errors.empty());
    EXPECT_EQ(LocalSaves(folder / "saves.db").Read("name"), "Solvane");
    std::filesystem::remove_all(folder);
}

// The simulations rely on it.
TEST(Saves, OfASilentPhoneSurviveOnceTheyAreCalledKept) {
    SilentPhone phone;
    SaveStore& saves = *phone.saves;
    saves.Write("name", "Solvane");
    saves.Finish();
    phone.facts->diskIsFull = true;
    saves.Write("name", "Velmarre");
    saves.RunFrame();
    const std::uint64_t frame = saves.Frame();
    saves.Write("name", "Ostrana");
    saves.RunFrame();
    saves.RunFrame();
    EXPECT_EQ(saves.FateOf(frame), Fate::REFUSED);
    phone.facts->diskIsFull = false;
    while (saves.FateOf(frame) != Fate::KEPT)
        saves.RunFrame();
    phone.Die();
    EXPECT_EQ(saves.Read("name"), "Ostrana");
}

} // namespace
} // namespace Kwy
