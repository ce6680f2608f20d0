#include "runtime/SoundManager.h"
#include "HeadlessGame.h"
#include "engine/Bundle.h"
#include "engine/Widgets.h"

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

TEST(SoundManager, AnswersEachTapOnce) {
    HeadlessGame game;
    SoundManager& sounds = SoundManager::Instance();
    sounds.LoadSounds("MainMenu");
    game.Build(R"(<Scene at="stretch">
                    <Button id="silent" at="left" size="200 200"/>
                    <Button id="buys" at="right" size="200 200"/>
                  </Scene>)");
    game.Find<Button>("buys").clicked =
        sounds.Bind([&sounds] { sounds.PlaySound("BUY")->volume = 0.5f; });
    game.Frame();
    game.Tap("silent");
    EXPECT_EQ(Sounding(sounds), 1);
    game.Step(2);
    game.Tap("buys");
    EXPECT_EQ(Sounding(sounds), 1);
    EXPECT_EQ(sounds.AudioSources().front()->volume, 0.5f);
}

// Three riders may score at once, while the music plays and the crowd cheers.
TEST(SoundManager, HasRoomForAllThatSoundsTogether) {
    HeadlessGame game;
    const auto peak = [](const std::string& clip) {
        const std::string file = BuiltIn::Read("sounds/" + clip + ".wav");
        int loudest = 0;
        for (std::size_t at = 44; at + 1 < file.size(); at += 2)
            loudest = std::max(loudest, std::abs(std::int16_t(std::uint8_t(file[at]) |
                                                              std::uint8_t(file[at + 1]) << 8)));
        return loudest / 32768.0;
    };
    for (const char* clip : {"points", "victory", "podium", "attack", "morale", "tap"})
        EXPECT_LE(peak(clip), 0.34) << clip;
    for (const char* music : {"menu", "race"})
        EXPECT_LE(peak(music) + peak("crowd") + peak("victory"), 1) << music;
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
