#include "engine/phone/SdlSound.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/Workers.h"

#include <SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace Kwy {

namespace {

constexpr int RATE = 44100;
constexpr int BUFFER = 1024;                      // frames: 23 ms
constexpr std::size_t MOST_CLIP_BYTES = 64 << 20; // of an unpacked clip: six minutes
// A wave that leaps clicks. The share of a leap that is heard with each frame: nearly all of it
// within 50 ms.
constexpr float FADING = 0.002f;

// Kept at the rate at which it was recorded, so that a minute of music stays small.
struct Recording {
    std::size_t Frames() const { return samples.size() / std::size_t(channels); }
    std::vector<std::int16_t> samples;
    int channels = 2; // 1 or 2
    int rate = RATE;
};

struct Clip : Sound {
    Recording recording; // only for the reading thread until `isThere`
    std::atomic<bool> isThere = false;
};

// What the mixing thread needs to know of one player. All of it is guarded by the voices' lock.
struct Voice {
    std::shared_ptr<const Clip> clip;
    double at = 0; // in frames
    float pitch = 1, volume = 1;
    bool loops = false, playing = false;
    float heard = 1;    // the volume at this moment, on its way to `volume`
    float last[2] = {}; // its latest sample, left and right
};

struct Voices {
    std::mutex lock;
    std::vector<std::weak_ptr<Voice>> all;

    std::vector<float> sum;
    float rest[2] = {};    // of sounds that were cut off: it fades out
    bool isHidden = false; // the game; its sounds wait until it is seen again

    void Mix(std::int16_t* stream, int frames) {
        const std::lock_guard guard(lock);
        sum.assign(std::size_t(frames) * 2, 0);
        for (const auto& one : all)
            if (const auto voice = one.lock(); voice && voice->playing) {
                if (!isHidden)
                    MixVoice(*voice, sum.data(), frames);
                if (isHidden || !voice->playing)
                    CutOff(*voice);
            }
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] += rest[i % 2] *= 1 - FADING;
        for (float& one : rest)
            one = std::abs(one) < 1 ? 0 : one;
        std::transform(sum.begin(), sum.end(), stream, Bend);
        std::erase_if(all, [](const auto& one) { return one.expired(); });
    }

    // Its last sample fades out, and if it goes on later, it fades in.
    void CutOff(Voice& voice) {
        for (int side = 0; side < 2; ++side)
            rest[side] += std::exchange(voice.last[side], 0.0f);
        voice.heard = 0;
    }
    void SetHidden(bool hidden) {
        const std::lock_guard guard(lock);
        isHidden = hidden;
    }

    // Many loud sounds at once would be cut off at the limit and crackle. So the closer they come
    // to it, the less they add.
    static std::int16_t Bend(float sample) {
        constexpr float KNEE = 24000, ROOM = 32767 - KNEE;
        const float over = (std::abs(sample) - KNEE) / ROOM;
        return std::int16_t(over <= 0 ? sample
                                      : std::copysign(KNEE + ROOM * over / (1 + over), sample));
    }

    static void MixVoice(Voice& voice, float* stream, int frames) {
        if (!voice.clip->isThere)
            return;
        const Recording& recording = voice.clip->recording;
        const auto& samples = recording.samples;
        const std::size_t length = recording.Frames();
        const std::size_t channels = std::size_t(recording.channels);
        if (std::abs(voice.volume - voice.heard) < 0.0001f) // it would never quite arrive
            voice.heard = voice.volume;
        const double step = double(voice.pitch) * recording.rate / RATE;
        for (int i = 0; i < frames; ++i) {
            if (voice.at >= double(length)) {
                if (!voice.loops || length == 0) {
                    voice.playing = false;
                    return;
                }
                voice.at = std::fmod(voice.at, double(length));
            }
            voice.heard += (voice.volume - voice.heard) * FADING;
            const std::size_t now = std::size_t(voice.at), next = now + 1 < length ? now + 1 : 0;
            const float share = float(voice.at - double(now));
            for (int side = 0; side < 2; ++side) {
                const std::size_t ear = std::size_t(side) % channels;
                const float sample = float(samples[now * channels + ear]) * (1 - share) +
                                     float(samples[next * channels + ear]) * share;
                stream[i * 2 + side] += voice.last[side] = sample * voice.heard;
            }
            voice.at += step;
        }
    }
};

struct Player : SoundPlayer {
    explicit Player(std::shared_ptr<Voices> voices) : voices(std::move(voices)) {}
    ~Player() override { Stop(); }

    void Play() override {
        const auto held = std::dynamic_pointer_cast<const Clip>(clip);
        const std::lock_guard guard(voices->lock);
        voices->CutOff(*voice);
        *voice = {held, 0, pitch, volume, loops, held != nullptr, volume};
        if (!listed)
            voices->all.push_back(voice);
        listed = true;
    }
    void Stop() override {
        const std::lock_guard guard(voices->lock);
        voices->CutOff(*voice);
        voice->playing = false;
        voice->clip = nullptr; // it may be the last one that needs it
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

// From any format and number of channels.
std::optional<Recording> Convert(const std::vector<std::uint8_t>& recorded, SDL_AudioFormat format,
                                 int channels, int rate) {
    const int kept = std::min(channels, 2);
    SDL_AudioCVT converter;
    if (rate < 1 || SDL_BuildAudioCVT(&converter, format, Uint8(channels), rate, AUDIO_S16SYS,
                                      Uint8(kept), rate) < 0)
        return {};
    std::vector<std::uint8_t> bytes(recorded.size() * std::size_t(std::max(1, converter.len_mult)));
    std::ranges::copy(recorded, bytes.begin());
    converter.buf = bytes.data();
    converter.len = converter.len_cvt = int(recorded.size());
    if (converter.needed && SDL_ConvertAudio(&converter) != 0)
        return {};
    Recording recording;
    recording.channels = kept;
    recording.rate = rate;
    const std::size_t frames =
        std::size_t(converter.len_cvt) / sizeof(std::int16_t) / std::size_t(kept);
    recording.samples.resize(frames * std::size_t(kept));
    std::memcpy(recording.samples.data(), bytes.data(),
                recording.samples.size() * sizeof(std::int16_t));
    return recording;
}

std::optional<Recording> ReadWav(std::string_view bytes) {
    SDL_AudioSpec spec;
    Uint8* samples = nullptr;
    Uint32 length = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1, &spec, &samples,
                        &length))
        return {};
    const std::vector<std::uint8_t> recorded(samples, samples + length);
    SDL_FreeWAV(samples);
    return Convert(recorded, spec.format, spec.channels, spec.freq);
}

std::optional<Recording> ReadOgg(std::string_view bytes) {
    const auto read = [](void* into, std::size_t size, std::size_t count, void* from) {
        auto& rest = *static_cast<std::string_view*>(from);
        const std::size_t taken = std::min(size * count, rest.size());
        std::memcpy(into, rest.data(), taken);
        rest.remove_prefix(taken);
        return taken / size;
    };
    OggVorbis_File file;
    if (ov_open_callbacks(&bytes, &file, nullptr, 0, {read, nullptr, nullptr, nullptr}) != 0)
        return {};
    std::vector<std::uint8_t> recorded;
    char piece[4096];
    int section = 0;
    const vorbis_info* info = ov_info(&file, -1);
    const int channels = info->channels, rate = int(info->rate);
    for (long length = 0; recorded.size() < MOST_CLIP_BYTES &&
                          (length = ov_read(&file, piece, sizeof(piece), 0, 2, 1, &section)) > 0;)
        recorded.insert(recorded.end(), piece, piece + length);
    ov_clear(&file);
    return Convert(recorded, AUDIO_S16LSB, channels, rate);
}

void Read(Clip& clip, const std::string& name, const std::function<std::string()>& read) {
    try {
        const std::string bytes = read();
        auto recording = bytes.starts_with("OggS") ? ReadOgg(bytes) : ReadWav(bytes);
        if (!recording)
            throw FormatError("it is neither WAV nor OGG");
        clip.recording = std::move(*recording);
    } catch (const std::exception& error) {
        Log::Error("Sound - the clip " + name + " cannot be read: " + error.what());
    }
    clip.isThere = true;
    SDL_TLSCleanup(); // the library keeps its last error for each thread, and frees only its own
}

class SdlSound : public SoundOutput {
public:
    ~SdlSound() override {
        SDL_DelEventWatch(FallSilent, voices.get());
        if (device != 0)
            SDL_CloseAudioDevice(device);
    }

    SoundPtr Load(const std::string& name, std::function<std::string()> read) override {
        if (!OpenDevice())
            return nullptr;
        const auto clip = std::make_shared<Clip>();
        reader.Add([clip, name, read = std::move(read)] { Read(*clip, name, read); });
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
    // A game whose window is hidden is silent.
    static int FallSilent(void* voices, SDL_Event* event) {
        const int what = event->type == SDL_WINDOWEVENT ? event->window.event : 0;
        const bool hides = what == SDL_WINDOWEVENT_MINIMIZED || what == SDL_WINDOWEVENT_HIDDEN;
        if (hides || what == SDL_WINDOWEVENT_RESTORED || what == SDL_WINDOWEVENT_SHOWN)
            static_cast<Voices*>(voices)->SetHidden(hides);
        return 0;
    }
    bool OpenDevice() {
        if (device != 0 || failed)
            return device != 0;
        SDL_AudioSpec spec{};
        spec.freq = RATE;
        spec.format = AUDIO_S16SYS;
        spec.channels = 2;
        spec.samples = BUFFER;
        spec.userdata = voices.get();
        spec.callback = [](void* all, Uint8* stream, int length) {
            std::memset(stream, 0, std::size_t(length));
            static_cast<Voices*>(all)->Mix(reinterpret_cast<std::int16_t*>(stream), length / 4);
        };
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
            device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
        failed = device == 0;
        if (failed)
            Log::Warning(std::string("Sound - the game stays silent: ") + SDL_GetError());
        else
            SDL_PauseAudioDevice(device, 0);
        SDL_AddEventWatch(FallSilent, voices.get());
        return !failed;
    }

    std::shared_ptr<Voices> voices = std::make_shared<Voices>();
    std::vector<std::weak_ptr<Player>> players;
    SDL_AudioDeviceID device = 0;
    bool failed = false;
    Workers reader{1};
};

} // namespace

std::shared_ptr<SoundOutput> MakeSdlSound() {
    return std::make_shared<SdlSound>();
}

} // namespace Kwy
