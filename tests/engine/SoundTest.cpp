#include "OwnFolder.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "engine/phone/SdlSound.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

namespace Kwy {
namespace {

// A second of silence, or of another level: 8 bits, one channel, 8000 Hz.
std::string SilentWav(char level = '\x80') {
    const auto number = [](unsigned value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i)
            text += char(value >> 8 * i);
        return text;
    };
    return "RIFF" + number(36 + 8000, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
           number(1, 2) + number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" +
           number(8000, 4) + std::string(8000, level);
}

TEST(SdlSound, PlaysAClipToItsEndAndLogsWhatIsNone) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    std::vector<std::string> errors;
    const auto before =
        Log::SetPlace([&](LogLevel, const std::string& text) { errors.push_back(text); });
    const auto output = MakeSdlSound();
    const auto player = output->MakePlayer();
    const auto play = [&](const std::string& bytes) {
        player->clip = output->Load("clip", [bytes] { return bytes; });
        player->Play();
        const double begin = MeasuredSeconds();
        while (player->IsPlaying() && MeasuredSeconds() - begin < 30)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return MeasuredSeconds() - begin;
    };
    const double seconds = play(SilentWav());
    EXPECT_GT(seconds, 0.8);
    EXPECT_LT(seconds, 25);
    EXPECT_TRUE(errors.empty());
    for (const std::string& bytes :
         {std::string(), std::string("OggS"), std::string("<html>"), SilentWav().substr(0, 30)}) {
        errors.clear();
        EXPECT_LT(play(bytes), 25);
        EXPECT_EQ(errors.size(), 1u) << bytes.substr(0, 10);
    }
    Log::SetPlace(before);
}

// Whatever ends a sound or changes its volume, no leap of its wave clicks.
TEST(SdlSound, FadesWhereItIsCutOffOrNobodySeesTheGame) {
    const OwnFolder folder;
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "heard", 1);
    SDL_AudioInit(nullptr);
    {
        const auto output = MakeSdlSound();
        const auto player = output->MakePlayer();
        player->clip = output->Load("clip", [] { return SilentWav('\xC0'); });
        player->loops = true;
        const auto hear = [&output] {
            output->RunFrame();
            constexpr std::size_t BYTES = 50'000; // of 0.3 seconds
            const auto size = [] { return std::filesystem::file_size("heard"); };
            const double begin = MeasuredSeconds();
            for (const std::size_t end = size() + BYTES; size() < end;) {
                ASSERT_LT(MeasuredSeconds() - begin, 30) << "the device plays no more";
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        };
        const auto happens = [&hear](int what) {
            SDL_Event event{};
            event.type = SDL_WINDOWEVENT;
            event.window.event = Uint8(what);
            SDL_PushEvent(&event);
            hear();
        };
        player->Play();
        hear();
        player->volume = 0;
        hear();
        player->volume = 1;
        hear();
        happens(SDL_WINDOWEVENT_MINIMIZED);
        happens(SDL_WINDOWEVENT_RESTORED);
        player->Stop();
        hear();
    }
    SDL_AudioQuit();
    std::ifstream file("heard", std::ios::binary);
    int leaps = 0, ends = 0, last = 0;
    bool isLoud = false;
    for (std::int16_t ears[2]; file.read(reinterpret_cast<char*>(ears), sizeof(ears));) {
        leaps += std::abs(ears[0] - last) > 100;
        ends += isLoud && ears[0] == 0;
        isLoud = ears[0] > 16000 || (isLoud && ears[0] != 0);
        last = ears[0];
    }
    EXPECT_EQ(leaps, 1); // the clip's own beginning
    EXPECT_EQ(ends, 3);  // the volume, the hidden window, and its end
}

} // namespace
} // namespace Kwy
