#include "runtime/SoundManager.h"

#include "base/Find.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Taps.h"

#include <algorithm>

namespace Kwy {

constexpr const char* MUSIC_ON_KEY = "MUSIC_ON_KEY";
constexpr const char* SOUNDS_ON_KEY = "SOUNDS_ON_KEY";

static std::string Quoted(const std::string& name) {
    return "\"" + name + "\"";
}

void SoundManager::OnCreate() {
    Preferences& preferences = *Phone::Current().preferences;
    musicOn = preferences.Number(MUSIC_ON_KEY, 1) == 1;
    soundOn = preferences.Number(SOUNDS_ON_KEY, 1) == 1;
    ButtonTaps().Add(Bind([this] { AnswerTap(); }));
}

// Each tap makes a sound: that of what it did, or else its own.
void SoundManager::AnswerTap() {
    if (soundedIn != App::Current().FrameNumber() && sounds.contains("MENU_SELECT"))
        PlaySound("MENU_SELECT");
}

// --- Lists

static void CollectSounds(const XmlElement& element, std::map<std::string, std::string>& sounds) {
    const std::string* id = element.Attribute("id");
    const std::string* filePath = element.Attribute("filePath");
    if (element.name == "Sound" && id && filePath)
        sounds[*id] = *filePath;
    for (const XmlElement& child : element.children)
        CollectSounds(child, sounds);
}

void SoundManager::LoadSounds(const std::string& newScene) {
    if (!initialVolumeValuesSet) {
        musicsVolume = musicOn ? 1 : 0;
        soundsVolume = soundOn ? 1 : 0;
        initialVolumeValuesSet = true;
    }
    if (sceneName == newScene)
        return;
    UnloadSounds();
    const std::string file = "sounds/" + newScene + ".xml";
    if (!BuiltIn::Has(file))
        return;
    sceneName = newScene;
    try {
        CollectSounds(ParseXml(BuiltIn::Read(file)), sounds);
    } catch (const Error& error) {
        Log::Error("SoundManager::LoadSounds - " + file + " cannot be read: " + error.FullText());
    }
}

void SoundManager::UnloadSounds() {
    for (const auto& player : audioSources) {
        player->Stop();
        player->clip = nullptr;
    }
    sceneName.clear();
    sounds.clear();
    clips.clear();
    playingMusics.clear();
}

SoundPtr SoundManager::ClipOf(const std::string& soundName) {
    const auto known = clips.find(soundName);
    return known != clips.end() ? known->second
                                : clips[soundName] = Sound::Named(sounds.at(soundName));
}

// A music that has ended by itself keeps its player until all are stopped.
std::shared_ptr<SoundPlayer> SoundManager::GetPlayer() {
    const auto isFree = [this](const std::shared_ptr<SoundPlayer>& player) {
        return !player->IsPlaying() && std::ranges::none_of(playingMusics, [&](const auto& music) {
            return music.second == player;
        });
    };
    if (const auto found = FindWhere(audioSources, isFree))
        return found;
    if (MaxAudioSources != UNLIMITED_AUDIO_SOURCES && int(audioSources.size()) >= MaxAudioSources)
        return nullptr;
    audioSources.push_back(Phone::Current().sound->MakePlayer());
    return audioSources.back();
}

// --- Playing

std::shared_ptr<SoundPlayer> SoundManager::PlaySound(const std::string& soundName, bool loop) {
    if (!sounds.contains(soundName)) {
        Log::Warning("SoundManager - Sound with name " + Quoted(soundName) + " not found");
        return nullptr;
    }
    const std::shared_ptr<SoundPlayer> player = GetPlayer();
    if (!player) {
        Log::Warning("SoundManager - Warning: Maximum number of Audio Sources reached");
        return nullptr;
    }
    if (loop && !playingMusics.emplace(soundName, player).second)
        return nullptr;
    soundedIn = App::Current().FrameNumber();
    player->pitch = 1;
    player->clip = ClipOf(soundName);
    player->loops = loop;
    player->volume = soundsVolume;
    player->Play();
    return player;
}

std::shared_ptr<SoundPlayer> SoundManager::PlayMusic(const std::string& musicName, bool loop,
                                                     float) {
    const std::string music = "SoundManager - Music with name " + Quoted(musicName);
    if (!sounds.contains(musicName)) {
        Log::Warning(music + " not found");
        return nullptr;
    }
    if (playingMusics.contains(musicName)) {
        Log::Warning(music + " already playing");
        return nullptr;
    }
    const std::shared_ptr<SoundPlayer> player = GetPlayer();
    if (!player) {
        Log::Warning("Warning: Maximum number of Audio Sources reached");
        return nullptr;
    }
    playingMusics[musicName] = player;
    player->clip = ClipOf(musicName);
    player->loops = loop;
    player->volume = musicsVolume;
    player->Play();
    return player;
}

void SoundManager::StopSound(const std::string& soundName) {
    const auto found = playingMusics.find(soundName);
    if (found == playingMusics.end()) {
        Log::Warning("Sound with name " + Quoted(soundName) + " not playing in loop");
    } else if (found->second->IsPlaying()) {
        found->second->Stop();
        playingMusics.erase(found);
    }
}

void SoundManager::StopMusic(const std::string& musicName, float, Callback<> callback) {
    const auto found = playingMusics.find(musicName);
    if (found == playingMusics.end()) {
        Log::Warning("SoundManager - Music with name " + Quoted(musicName) + " not found");
    } else if (found->second->IsPlaying()) {
        found->second->Stop();
        playingMusics.erase(found);
    } else {
        return;
    }
    callback();
}

void SoundManager::StopAllMusics(float, Callback<> callback) {
    for (const auto& [name, player] : playingMusics)
        player->Stop();
    playingMusics.clear();
    callback();
}

// --- Switches and volumes

void SoundManager::SetMusicOn(bool on) {
    musicOn = on;
    SetMusicsVolume(on ? 1 : 0);
    Phone::Current().preferences->SetNumber(MUSIC_ON_KEY, on);
    Phone::Current().preferences->Save();
}

void SoundManager::SetSoundOn(bool on) {
    soundOn = on;
    soundsVolume = on ? 1 : 0;
    Phone::Current().preferences->SetNumber(SOUNDS_ON_KEY, on);
    Phone::Current().preferences->Save();
}

void SoundManager::SetMusicsVolume(float volume, float) {
    musicsVolume = volume;
    for (const auto& [name, player] : playingMusics)
        if (player->IsPlaying())
            player->volume = volume;
}

void SoundManager::TemporarilyDisableMusicAndSounds(bool resetBackToNormalSettings) {
    if (resetBackToNormalSettings) {
        SetSoundOn(soundOn);
        SetMusicOn(musicOn);
    } else {
        SetMusicsVolume(0);
        soundsVolume = 0;
    }
}

} // namespace Kwy
