#include "runtime/SoundManager.h"
#include "HeadlessGame.h"

#include <algorithm>

namespace Kwy {
namespace {

int Sounding(const SoundManager& sounds) {
    return int(std::count_if(sounds.AudioSources().begin(), sounds.AudioSources().end(),
                             [](const auto& player) { return player->IsPlaying(); }));
}

TEST(SoundManager, PlaysByNameAndLoopsOnce) {
    HeadlessGame game;
    SoundManager& sounds = SoundManager::Instance();
    sounds.LoadSounds("MainMenu");
    ASSERT_TRUE(sounds.PlayMusic("OUTGAME_MUSIC", true));
    EXPECT_FALSE(sounds.PlayMusic("OUTGAME_MUSIC", true));
    EXPECT_TRUE(sounds.PlaySound("WOF_SOUND_LOOP", true));
    EXPECT_FALSE(sounds.PlaySound("WOF_SOUND_LOOP", true));
    EXPECT_FALSE(sounds.PlaySound("NO_SUCH_SOUND"));
    EXPECT_EQ(Sounding(sounds), 2);
    sounds.StopSound("WOF_SOUND_LOOP");
    EXPECT_TRUE(sounds.PlaySound("WOF_SOUND_LOOP", true));

    sounds.LoadSounds("MainMenu"); // is there already
    EXPECT_EQ(Sounding(sounds), 2);
    sounds.LoadSounds("Gameplay");
    EXPECT_EQ(Sounding(sounds), 0);
    EXPECT_TRUE(sounds.PlaySound("ATTACK"));
    EXPECT_FALSE(sounds.PlaySound("BUY"));
}

TEST(SoundManager, KeepsItsSwitches) {
    HeadlessGame game;
    game.Phone().preferences->SetNumber("MUSIC_ON_KEY", 0);
    SoundManager& sounds = SoundManager::Instance();
    sounds.LoadSounds("MainMenu");
    const auto music = sounds.PlayMusic("OUTGAME_MUSIC", true);
    ASSERT_TRUE(music);
    EXPECT_EQ(music->volume, 0);
    sounds.SetMusicOn(true); // heard in the same moment
    EXPECT_EQ(music->volume, 1);
    EXPECT_EQ(game.Phone().preferences->Number("MUSIC_ON_KEY"), 1);

    sounds.SetSoundOn(false);
    EXPECT_EQ(sounds.PlaySound("BUY")->volume, 0);
    sounds.TemporarilyDisableMusicAndSounds(false);
    EXPECT_EQ(music->volume, 0);
    sounds.TemporarilyDisableMusicAndSounds(true);
    EXPECT_EQ(music->volume, 1);
    EXPECT_EQ(sounds.SoundsVolume(), 0);
}

} // namespace
} // namespace Kwy
