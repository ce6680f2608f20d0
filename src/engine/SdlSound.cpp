#include "engine/SdlSound.h"

#include "base/Log.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <vector>

namespace Kwy {

namespace {

constexpr int RATE = 44100;
constexpr int BUFFER = 1024; // frames: 23 ms

// Decoded to the format of the device: 16 bits, left and right.
struct Clip : Sound {
    double Seconds() const override { return double(samples.size() / 2) / RATE; }
    std::vector<std::int16_t> samples;
};

// What the mixing thread needs to know of one player. All of it is guarded by the voices' lock.
struct Voice {
    std::shared_ptr<const Clip> clip;
    double at = 0; // in frames
    float pitch = 1, volume = 1;
    bool loops = false, playing = false;
};

struct Voices {
    std::mutex lock;
    std::vector<std::weak_ptr<Voice>> all;

    // SDL_mixer can play a clip only as fast as it was recorded, so its voices are mixed here.
    void Mix(std::int16_t* stream, int frames) {
        const std::lock_guard guard(lock);
        for (const auto& one : all)
            if (const auto voice = one.lock(); voice && voice->playing)
                MixVoice(*voice, stream, frames);
        std::erase_if(all, [](const auto& one) { return one.expired(); });
    }

    static void MixVoice(Voice& voice, std::int16_t* stream, int frames) {
        const auto& samples = voice.clip->samples;
        const std::size_t length = samples.size() / 2;
        for (int i = 0; i < frames; ++i) {
            if (voice.at >= double(length)) {
                if (!voice.loops || length == 0) {
                    voice.playing = false;
                    return;
                }
                voice.at = std::fmod(voice.at, double(length));
            }
            const std::size_t now = std::size_t(voice.at), next = now + 1 < length ? now + 1 : 0;
            const float share = float(voice.at - double(now));
            for (int side = 0; side < 2; ++side) {
                const std::size_t ear = std::size_t(side);
                const float sample = float(samples[now * 2 + ear]) * (1 - share) +
                                     float(samples[next * 2 + ear]) * share;
                std::int16_t& out = stream[i * 2 + side];
                out = std::int16_t(
                    std::clamp(float(out) + sample * voice.volume, -32768.0f, 32767.0f));
            }
            voice.at += voice.pitch;
        }
    }
};

struct Player : SoundPlayer {
    explicit Player(std::shared_ptr<Voices> voices) : voices(std::move(voices)) {}

    void Play() override {
        const auto held = std::dynamic_pointer_cast<const Clip>(clip);
        const std::lock_guard guard(voices->lock);
        *voice = {held, 0, pitch, volume, loops, held != nullptr};
        if (!listed)
            voices->all.push_back(voice);
        listed = true;
    }
    void Stop() override {
        const std::lock_guard guard(voices->lock);
        voice->playing = false;
    }
    bool IsPlaying() const override {
        const std::lock_guard guard(voices->lock);
        return voice->playing;
    }
    void Update() {
        const std::lock_guard guard(voices->lock);
        voice->pitch = pitch;
        voice->volume = volume;
        voice->loops = loops;
    }
    std::shared_ptr<Voices> voices;
    std::shared_ptr<Voice> voice = std::make_shared<Voice>();
    bool listed = false;
};

class SdlSound : public SoundOutput {
public:
    ~SdlSound() override {
        if (open)
            Mix_CloseAudio();
    }

    SoundPtr Load(std::string_view bytes) override {
        if (!OpenDevice())
            return nullptr;
        SDL_RWops* const reader = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
        Mix_Chunk* const chunk = reader ? Mix_LoadWAV_RW(reader, 1) : nullptr;
        if (!chunk)
            return nullptr;
        auto clip = std::make_shared<Clip>();
        const auto* samples = reinterpret_cast<const std::int16_t*>(chunk->abuf);
        clip->samples.assign(samples, samples + chunk->alen / sizeof(std::int16_t) / 2 * 2);
        Mix_FreeChunk(chunk);
        return clip;
    }

    std::shared_ptr<SoundPlayer> MakePlayer() override {
        const auto player = std::make_shared<Player>(voices);
        players.push_back(player);
        return player;
    }
    void RunFrame() override {
        std::erase_if(players, [](const auto& one) { return one.expired(); });
        for (const auto& one : players)
            one.lock()->Update();
    }

private:
    bool OpenDevice() {
        if (open || failed)
            return open;
        open = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
               Mix_OpenAudioDevice(RATE, AUDIO_S16SYS, 2, BUFFER, nullptr, 0) == 0;
        failed = !open;
        if (failed)
            Log::Warning(std::string("Sound - the game stays silent: ") + SDL_GetError());
        else
            Mix_SetPostMix(
                [](void* all, Uint8* stream, int length) {
                    static_cast<Voices*>(all)->Mix(reinterpret_cast<std::int16_t*>(stream),
                                                   length / 4);
                },
                voices.get());
        return open;
    }

    std::shared_ptr<Voices> voices = std::make_shared<Voices>();
    std::vector<std::weak_ptr<Player>> players;
    bool open = false, failed = false;
};

} // namespace

std::shared_ptr<SoundOutput> MakeSdlSound() {
    return std::make_shared<SdlSound>();
}

} // namespace Kwy
