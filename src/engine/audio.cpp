#include "engine/audio.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/log.h"
#include "engine/time.h"

namespace engine::Audio {

struct ClipData {
    int rate = 0, channels = 0;
    size_t frames = 0;
    std::shared_ptr<const int16_t[]> samples;
};

namespace {

constexpr int DeviceRate = 48000;
constexpr size_t MostVoices = 64;
// A voice takes this long from silence to full volume and back; shorter steps would be heard as clicks.
constexpr float FadeSeconds = 0.005f;

struct Sound {
    int id = 0;
    Clip clip;
    double position = 0, step = 1;  ///< In frames of the clip; the step is for one frame of the device.
    float volume = 1, gain = 1;     ///< The wanted loudness, and the present one on its way there.
    bool loop = false, stopping = false, ended = false;

    void Wrap() {
        double length = double(clip->frames);
        if (position < length) return;
        if (loop)
            position = std::fmod(position, length);
        else
            ended = true;
    }
};

/// Adds up what is playing. The device's thread calls Mix; everything else happens on the game's thread, with
/// the device locked. Without a device nothing is mixed, but sounds take their time all the same.
class Mixer {
  public:
    ~Mixer() { Close(); }

    void Open(bool silent) {
        Close();
        _lastAdvance = Time::RealNow();
        if (silent) return;
        SDL_AudioSpec wanted{};
        wanted.freq = DeviceRate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = 512;
        wanted.userdata = this;
        wanted.callback = [](void* self, Uint8* bytes, int size) {
            static_cast<Mixer*>(self)->Mix(reinterpret_cast<float*>(bytes),
                                           size_t(size) / (2 * sizeof(float)));
        };
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
            _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
            if (!_device) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
        if (!_device)
            log::Info("no sound: {}", SDL_GetError());
        else
            SDL_PauseAudioDevice(_device, 0);
    }

    void Close() {
        if (_device) {
            SDL_CloseAudioDevice(std::exchange(_device, 0));
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
        _sounds.clear();
        _paused = false;
    }

    void Pause(bool paused) {
        Advance();
        _paused = paused;
        if (_device) SDL_PauseAudioDevice(_device, paused);
    }

    int Play(const Clip& clip, float volume, float pitch, bool loop) {
        if (!clip) return 0;
        Lock lock(*this);
        std::erase_if(_sounds, [](const Sound& sound) { return sound.ended; });
        if (_sounds.size() == MostVoices) {
            auto oldest =
                std::find_if(_sounds.begin(), _sounds.end(), [](const Sound& s) { return !s.loop; });
            if (oldest == _sounds.end()) return 0;
            _sounds.erase(oldest);
        }
        Sound& sound = _sounds.emplace_back();
        sound.id = ++_lastId;
        sound.clip = clip;
        sound.step = double(clip->rate) / DeviceRate * std::clamp(pitch, 0.05f, 20.0f);
        sound.volume = sound.gain = std::clamp(volume, 0.0f, 4.0f);
        sound.loop = loop;
        return sound.id;
    }

    /// Calls the function with the sound if it is still playing. Returns whether it is.
    template <class Call>
    bool With(int id, Call&& call) {
        if (id == 0) return false;
        Lock lock(*this);
        for (Sound& sound : _sounds) {
            if (sound.id != id || sound.ended || sound.stopping) continue;
            call(sound);
            return true;
        }
        return false;
    }

  private:
    struct Lock {
        explicit Lock(Mixer& mixer) : device(mixer._device) {
            if (device) SDL_LockAudioDevice(device);
            mixer.Advance();
        }
        ~Lock() {
            if (device) SDL_UnlockAudioDevice(device);
        }
        SDL_AudioDeviceID device;
    };

    /// Without a device: passes over the samples that would have been played since the last call.
    void Advance() {
        double now = Time::RealNow();
        double seconds = std::max(0.0, now - std::exchange(_lastAdvance, now));
        if (_device || _paused) return;
        for (Sound& sound : _sounds) {
            if (sound.ended) continue;
            sound.position += sound.step * DeviceRate * seconds;
            sound.ended = sound.stopping;
            sound.Wrap();
        }
    }

    void Mix(float* output, size_t frames) {
        std::fill(output, output + frames * 2, 0.0f);
        for (Sound& sound : _sounds) AddSound(sound, output, frames);
        // Many sounds at once grow quieter together instead of crackling.
        for (size_t i = 0; i < frames * 2; ++i) {
            float loudness = std::abs(output[i]);
            if (loudness > 0.8f) output[i] = std::copysign(1 - 0.04f / (loudness - 0.6f), output[i]);
        }
    }

    static void AddSound(Sound& sound, float* output, size_t frames) {
        const ClipData& clip = *sound.clip;
        const float fade = 1 / (FadeSeconds * DeviceRate), target = sound.stopping ? 0 : sound.volume;
        const int right = clip.channels - 1;
        for (size_t i = 0; i < frames && !sound.ended; ++i) {
            sound.gain += std::clamp(target - sound.gain, -fade, fade);
            if (sound.stopping && sound.gain == 0) {
                sound.ended = true;
                return;
            }
            size_t index = size_t(sound.position), next = index + 1;
            if (next == clip.frames) next = sound.loop ? 0 : index;
            const float between = float(sound.position - double(index)), gain = sound.gain / 32768;
            const int16_t* from = &clip.samples[index * size_t(clip.channels)];
            const int16_t* to = &clip.samples[next * size_t(clip.channels)];
            output[i * 2] += gain * (from[0] + (to[0] - from[0]) * between);
            output[i * 2 + 1] += gain * (from[right] + (to[right] - from[right]) * between);
            sound.position += sound.step;
            sound.Wrap();
        }
    }

    SDL_AudioDeviceID _device = 0;
    std::vector<Sound> _sounds;
    int _lastId = 0;
    bool _paused = false;
    double _lastAdvance = 0;
};

Mixer mixer;

/// Returns the size of the samples in bytes.
Uint32 Convert(const SDL_AudioSpec& format, const Uint8* bytes, Uint32 size, ClipData& clip) {
    SDL_AudioStream* stream = SDL_NewAudioStream(format.format, format.channels, format.freq, AUDIO_S16SYS,
                                                 Uint8(clip.channels), format.freq);
    int converted = 0;
    if (stream && SDL_AudioStreamPut(stream, bytes, int(size)) == 0 && SDL_AudioStreamFlush(stream) == 0) {
        converted = SDL_AudioStreamAvailable(stream);
        auto samples = std::make_shared<int16_t[]>(size_t(converted) / sizeof(int16_t));
        converted = std::max(0, SDL_AudioStreamGet(stream, samples.get(), converted));
        clip.samples = std::move(samples);
    }
    SDL_FreeAudioStream(stream);
    return Uint32(converted);
}

}  // namespace

Clip Load(const std::filesystem::path& file) {
    SDL_AudioSpec format;
    Uint8* bytes = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV(file.string().c_str(), &format, &bytes, &size)) {
        log::Error("can't read the sound {}: {}", file.string(), SDL_GetError());
        return nullptr;
    }
    const std::shared_ptr<Uint8> wave(bytes, SDL_FreeWAV);
    auto clip = std::make_shared<ClipData>();
    clip->rate = format.freq;
    clip->channels = std::min<int>(format.channels, 2);
    if (format.format == AUDIO_S16SYS && format.channels <= 2)
        // The samples are used as they were read: a piece of music is too long to be copied within a frame.
        clip->samples = {wave, reinterpret_cast<const int16_t*>(bytes)};
    else
        size = Convert(format, bytes, size, *clip);
    clip->frames = size / sizeof(int16_t) / size_t(clip->channels);
    if (clip->frames > 0) return clip;
    log::Error("the sound {} is empty", file.string());
    return nullptr;
}

std::future<Clip> LoadAside(const std::filesystem::path& file) {
    return std::async(std::launch::async, [file] {
        Clip clip = Load(file);
        // SDL keeps the last error of each thread, and doesn't notice when this one ends.
        SDL_TLSCleanup();
        return clip;
    });
}

float Length(const Clip& clip) {
    return clip ? float(clip->frames) / float(clip->rate) : 0;
}

bool Voice::IsPlaying() const {
    return mixer.With(id, [](Sound&) {});
}
void Voice::Stop() {
    mixer.With(id, [](Sound& sound) { sound.stopping = true; });
}
void Voice::SetVolume(float volume) {
    mixer.With(id, [&](Sound& sound) { sound.volume = std::clamp(volume, 0.0f, 4.0f); });
}

Voice Play(const Clip& clip, float volume, float pitch, bool loop) {
    return {mixer.Play(clip, volume, pitch, loop)};
}

void Pause(bool paused) {
    mixer.Pause(paused);
}
void Open(bool silent) {
    mixer.Open(silent);
}
void Close() {
    mixer.Close();
}

}  // namespace engine::Audio
