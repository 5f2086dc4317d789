/*
 * Plays sounds by kind and one music track after another, reading each clip from a .wav file when
 * it is first needed and keeping it in its SoundData. PlaySound finds the kind in the configured
 * list and plays it if the player's switch allows. PlayMusic starts a global routine, PlayTracks,
 * which starts a track, has the next one read meanwhile and waits for the end. That routine works
 * on this object's members, so the destructor stops it.
 */
#include "frame/audio_service.h"

#include <algorithm>

#include "engine/random.h"
#include "frame/settings_constants.h"

namespace frame {

using engine::Audio::Voice;

namespace {

// A clip is unread while it has a name but no data. Take ends that either way: with the data, or
// with the name cleared after a failure.
bool IsUnread(const SoundData& data) {
    return !data.Loaded && !data.Clip.empty();
}

void Take(SoundData& data, engine::Audio::Clip clip) {
    data.Loaded = std::move(clip);
    // A file that cannot be read is not tried again.
    if (!data.Loaded) data.Clip.clear();
}

}  // namespace

AudioServiceData AudioServiceData::Default() {
    using enum KindOfSound;
    // The numbers after the clip name are volume, pitch and pitch offset, so StickerBookTap plays
    // at volume 0.7 with a pitch between 0.94 and 1.06. A kind that is not listed, such as
    // BuyOneCard, stays silent.
    return {.SoundsData = {{EnergyChange, "EnergyChange", 0.7f},
                           {HardChange, "HardChange", 0.7f},
                           {StickerBookTap, "StickerBookTap", 0.7f, 1, 0.06f},
                           {OpenBubble, "OpenBubble", 0.8f},
                           {MergeStickers, "MergeStickers", 0.8f, 1, 0.06f},
                           {CollectSticker, "CollectSticker", 0.8f},
                           {PasteSticker, "PasteSticker", 0.8f, 1, 0.05f},
                           {ButtonClick, "ButtonClick", 0.6f, 1, 0.03f},
                           {RemoveSticker, "RemoveSticker", 0.7f},
                           {TapOnClosedStickerBook, "TapOnClosedStickerBook", 0.6f},
                           {StickerBookComplete, "StickerBookComplete", 0.9f},
                           {BubbleFly, "BubbleFly", 0.6f, 1, 0.05f},
                           {LevelUp, "LevelUp", 0.9f},
                           {ChestShow, "ChestShow", 0.8f},
                           {ChestOpen, "ChestOpen", 0.9f},
                           {PlayerProfileStar, "PlayerProfileStar", 0.7f, 1, 0.04f},
                           {PeniataHit, "PeniataHit", 0.8f, 1, 0.08f},
                           {ResourceExplosion, "ResourceExplosion", 0.6f, 1, 0.04f},
                           {ResourceLanded, "ResourceLanded", 0.5f, 1, 0.05f},
                           {BallLanded, "BallLanded", 0.5f, 1, 0.12f},
                           {WoodLanded, "WoodLanded", 0.6f, 1, 0.05f},
                           {PinataLanded, "PinataLanded", 0.7f, 1, 0.05f},
                           {DeliverySent, "DeliverySent", 0.7f},
                           {DeliveryBack, "DeliveryBack", 0.8f}},
            .Musics = {{Music, "music_1", 0.45f}, {Music, "music_2", 0.45f}}};
}

void PlaySound(KindOfSound kind) {
    if (auto* audio = AllServices::Container().Single<IAudioService>()) audio->PlaySound(kind);
}

AudioService::AudioService(AudioServiceData data, std::filesystem::path folder,
                           std::function<bool()> isMusicEnabled)
    : _data(std::move(data)), _folder(std::move(folder)), _isMusicEnabled(std::move(isMusicEnabled)) {}

AudioService::~AudioService() {
    StopPlayMusic();
}

std::filesystem::path AudioService::FileOf(const SoundData& data) const {
    return _folder / (data.Clip + ".wav");
}

Voice AudioService::Play(SoundData& data) {
    // The first play of a sound reads its file here, before the call returns; later plays reuse
    // the loaded clip.
    if (IsUnread(data)) Take(data, engine::Audio::Load(FileOf(data)));
    if (!data.Loaded) return {};
    float pitch = data.Pitch + engine::Random::Shared().Range(-data.PitchOffset, data.PitchOffset);
    return engine::Audio::Play(data.Loaded, data.Volume, pitch);
}

void AudioService::PlaySound(KindOfSound kind) {
    auto& sounds = _data.SoundsData;
    auto data =
        std::find_if(sounds.begin(), sounds.end(), [kind](const auto& sound) { return sound.Kind == kind; });
    if (data == sounds.end() || !SettingsConstants::IsOn(SettingsType::Sounds)) return;
    if (data->Type == SoundType::Unique) _uniqueSound.Stop();
    Voice voice = Play(*data);
    if (data->Type == SoundType::Unique) _uniqueSound = voice;
}

void AudioService::PlayMusic() {
    // A call while the routine runs changes nothing, so the present track isn't restarted. Both
    // switches are read only at this start: music that already plays goes on until StopPlayMusic
    // is called.
    if (_music.IsRunning() || _data.Musics.empty()) return;
    if (!_isMusicEnabled() || !SettingsConstants::IsOn(SettingsType::Music)) return;
    _music = engine::RunGlobal(PlayTracks());
}

engine::Routine AudioService::PlayTracks() {
    auto& random = engine::Random::Shared();
    int count = int(_data.Musics.size());
    for (int track = random.Range(0, count);;) {
        _currentMusicTrackIndex = track;
        _musicTrack = Play(_data.Musics[size_t(track)]);
        // The step is at least 1 and less than the count, so the next track differs from this one:
        // with 3 tracks, a step of 2 from track 2 gives (2 + 2) % 3 = 1. A single track gives
        // remainder 0 and repeats.
        track = (track + random.Range(1, count)) % count;
        // Reading a piece of music takes longer than a frame, so another thread does it meanwhile. A routine
        // that is stopped waits for that thread.
        SoundData& next = _data.Musics[size_t(track)];
        std::future<engine::Audio::Clip> reading;
        if (IsUnread(next)) reading = engine::Audio::LoadAside(FileOf(next));
        // Each track takes at least a frame, or a list of broken tracks would loop for ever.
        do co_await engine::NextFrame();
        while (_musicTrack.IsPlaying());
        // If the track ended before the file was read, get() blocks until it is. The clip is
        // stored here and not by the reading thread, so the list needs no lock.
        if (reading.valid()) Take(next, reading.get());
    }
}

void AudioService::StopPlayMusic() {
    // Both stops are needed: the routine only starts tracks, and the one already sounding has its
    // own voice.
    _music.Stop();
    _musicTrack.Stop();
}

}  // namespace frame
