#pragma once

#include "engine/Phone.h"
#include "runtime/Singleton.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Kwy {

// Plays sounds and music by name. Each scene loads its own list of names, a file of content/sounds;
// the players that sound them are kept and used again. Both switches of the options last.
class SoundManager : public Singleton<SoundManager> {
public:
    void LoadSounds(const std::string& sceneName);
    void UnloadSounds();

    // None, with a warning, when the list has no such name. A looped sound starts only once.
    std::shared_ptr<SoundPlayer> PlaySound(const std::string& soundName, bool loop = false);
    std::shared_ptr<SoundPlayer> PlayMusic(const std::string& musicName, bool loop,
                                           float fadeIn = 0);
    void StopSound(const std::string& soundName); // a looped one
    void StopMusic(const std::string& musicName, float fadeOut = 0, Callback<> callback = {});
    void StopAllMusics(float fadeOut = 0, Callback<> callback = {}); // and looped sounds

    bool MusicOn() const { return musicOn; }
    void SetMusicOn(bool on);
    bool SoundOn() const { return soundOn; }
    void SetSoundOn(bool on);

    float MusicsVolume() const { return musicsVolume; }
    void SetMusicsVolume(float volume, float seconds = 0);
    float SoundsVolume() const { return soundsVolume; }
    // Silence without touching the switches, as during a video, and back.
    void TemporarilyDisableMusicAndSounds(bool resetBackToNormalSettings);

    const std::string& LoadedSceneName() const { return sceneName; }
    const std::map<std::string, std::string>& Sounds() const { return sounds; }
    const std::vector<std::shared_ptr<SoundPlayer>>& AudioSources() const { return audioSources; }
    const std::map<std::string, std::shared_ptr<SoundPlayer>>& PlayingMusics() const {
        return playingMusics;
    }
    static constexpr int UNLIMITED_AUDIO_SOURCES = 0;
    int MaxAudioSources = UNLIMITED_AUDIO_SOURCES;

protected:
    void OnCreate() override;

private:
    void AnswerTap();
    std::shared_ptr<SoundPlayer> GetPlayer();
    SoundPtr ClipOf(const std::string& soundName);

    std::map<std::string, std::string> sounds; // names and clips, which are read when first played
    std::map<std::string, SoundPtr> clips;
    std::vector<std::shared_ptr<SoundPlayer>> audioSources;
    std::map<std::string, std::shared_ptr<SoundPlayer>> playingMusics;
    std::string sceneName;
    float musicsVolume = 0, soundsVolume = 0;
    bool musicOn = true, soundOn = true;
    bool initialVolumeValuesSet = false;
    std::int64_t soundedIn = -1; // the last frame in which a sound began
};

} // namespace Kwy
