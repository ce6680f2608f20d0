#include "engine/phone/SdlSound.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace Kwy {
namespace {

// A second of silence: 8 bits, one channel, 8000 Hz.
std::string SilentWav() {
    const auto number = [](unsigned value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i)
            text += char(value >> 8 * i);
        return text;
    };
    return "RIFF" + number(36 + 8000, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
           number(1, 2) + number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" +
           number(8000, 4) + std::string(8000, '\x80');
}

TEST(SdlSound, LoadsClipsAndRefusesTheRest) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const auto output = MakeSdlSound();
    const SoundPtr clip = output->Load(SilentWav());
    ASSERT_TRUE(clip);
    EXPECT_NEAR(clip->Seconds(), 1, 0.01);
    for (const std::string& bytes :
         {std::string(), std::string("OggS"), std::string("<html>"), SilentWav().substr(0, 30)})
        EXPECT_FALSE(output->Load(bytes)) << bytes.substr(0, 10);
}

} // namespace
} // namespace Kwy
