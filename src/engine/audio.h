#pragma once

#include <filesystem>
#include <future>
#include <memory>

/// Sounds as the device plays them. Without a sound device everything works and nothing is heard.
namespace engine::Audio {

struct ClipData;
using Clip = std::shared_ptr<const ClipData>;

/// A WAV file, decoded once; none, with a line in the log, when it can't be read.
Clip Load(const std::filesystem::path& file);
/// The same in another thread: a piece of music takes longer than a frame.
std::future<Clip> LoadAside(const std::filesystem::path& file);
float Length(const Clip& clip);

/// One sound that is being played. It may be asked about even after it has ended.
struct Voice {
    int id = 0;
    bool IsPlaying() const;
    void Stop();
    void SetVolume(float volume);
};

/// Pitch 2 plays an octave higher and twice as fast.
Voice Play(const Clip& clip, float volume = 1, float pitch = 1, bool loop = false);

/// Silences all sounds while the game is in the background.
void Pause(bool paused);
void Open(bool silent);
void Close();

}  // namespace engine::Audio
