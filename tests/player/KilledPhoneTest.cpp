#include "engine/phone/LocalSaves.h"
#include "player/PlayerPhone.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

namespace Kwy {

namespace {

struct KilledPhone : testing::Test {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kwy-phone-" + std::to_string(getpid()));
    LocalBackend::Player account;

    KilledPhone() {
        std::filesystem::create_directories(folder);
        account = LocalBackend::TestBackend(folder / "backend.db").NewPlayer();
    }
    ~KilledPhone() override { std::filesystem::remove_all(folder); }

    // Starts the player's phone in this process, with a real disk, and plays on it.
    template <typename Play>
    void WithPhone(Play play) {
        LocalBackend::TestBackend backend(folder / "backend.db");
        PlayerPhone phone(backend, account);
        phone.Phone().saves = std::make_shared<LocalSaves>(folder / "saves.db");
        phone.Start();
        const auto scope = phone.Scope();
        play(backend, phone);
    }

    // Trains without a network as fast as it can, and reports what is on the disk.
    [[noreturn]] void TrainUntilKilled(int tell) {
        WithPhone([tell](LocalBackend::TestBackend& backend, PlayerPhone& phone) {
            (*backend).AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1'000'000});
            SaveStore& saves = *phone.Phone().saves;
            std::uint64_t frame = 0;
            int saved = 0;
            while (true) {
                const int trainings = phone.State().TotalTrainingsDone() + 1;
                phone.State().SetTotalTrainingsDone(trainings);
                phone.Profile().SetBikeLevel(trainings);
                phone.Profile().SavePlayerStateData({}, false);
                if (saves.FateOf(frame) == SaveStore::Fate::KEPT) {
                    if (write(tell, &saved, sizeof(saved)) != sizeof(saved))
                        break;
                    frame = saves.Frame();
                    saved = trainings;
                }
                phone.Client().Frame(0.01);
            }
        });
        _exit(1);
    }
};

} // namespace

TEST_F(KilledPhone, FindsAllThatItsDiskHadTaken) {
    Random random(1);
    int least = 0;
    for (int kills = 0; kills < 6; ++kills) {
        SCOPED_TRACE(kills);
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t process = fork();
        if (process == 0)
            TrainUntilKilled(ends[1]);
        close(ends[1]);
        do // on a busy machine the first training may take a while to reach the disk
            ASSERT_EQ(read(ends[0], &least, sizeof(least)), ssize_t(sizeof(least)));
        while (least == 0);
        usleep(useconds_t(random.Between(5'000, 100'000)));
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        while (read(ends[0], &least, sizeof(least)) == sizeof(least))
            ;
        close(ends[0]);
        WithPhone([least](LocalBackend::TestBackend&, PlayerPhone& phone) {
            EXPECT_GT(least, 0);
            EXPECT_GE(phone.State().TotalTrainingsDone(), least);
            // The changes of one frame reach the disk together.
            EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"),
                      phone.State().TotalTrainingsDone());
        });
    }
}

} // namespace Kwy
