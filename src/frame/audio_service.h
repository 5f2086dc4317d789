#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/audio.h"
#include "engine/routine.h"
#include "frame/all_services.h"

namespace frame {

enum class KindOfSound {
    EnergyChange = 0,
    HardChange,
    StickerBookTap,
    OpenBubble,
    MergeStickers,
    CollectSticker,
    PasteSticker,
    ButtonClick,
    RemoveSticker,
    TapOnClosedStickerBook,
    StickerBookComplete,
    BubbleFly,
    BuyOneCard,
    BuyManyCards,
    OpenCard,
    UpgradeCard,
    ButtonClick2,
    Music,
    LevelUp,
    ChestShow,
    ChestOpen,
    PlayerProfileStar,
    PeniataHit,
    ResourceExplosion,
    ResourceLanded,
    BallLanded,
    WoodLanded,
    PinataLanded,
    DeliverySent,
    DeliveryBack
};
enum class SoundType {
    Duplication,  ///< Each play is heard to its end.
    Unique        ///< All of these share one voice: a new one cuts the last short.
};

struct SoundData {
    KindOfSound Kind;
    std::string Clip;
    float Volume = 1;
    float Pitch = 1;
    /// The pitch varies by up to this much, so that a repeated sound stays pleasant.
    float PitchOffset = 0;
    engine::Audio::Clip Loaded = nullptr;
    SoundType Type = SoundType::Duplication;
};

struct AudioServiceData {
    std::vector<SoundData> SoundsData;
    std::vector<SoundData> Musics;
    /// The game's own.
    static AudioServiceData Default();
};

class IAudioService : public IService {
  public:
    /// Does nothing for a kind without a sound, or when the player has switched sounds off.
    virtual void PlaySound(KindOfSound kind) = 0;
    /// One track after another in random order, never the same twice in a row, until stopped.
    virtual void PlayMusic() = 0;
    virtual void StopPlayMusic() = 0;
};

/// Plays a sound, or nothing where there is no audio service, as in most tests.
void PlaySound(KindOfSound kind);

/// Plays the game's sounds from the content folder, as far as the player's switches allow.
class AudioService : public IAudioService {
  public:
    /// `isMusicEnabled` is the remote switch, which is read each time the music should start.
    AudioService(AudioServiceData data, std::filesystem::path folder, std::function<bool()> isMusicEnabled);
    ~AudioService() override;
    void PlaySound(KindOfSound kind) override;
    void PlayMusic() override;
    void StopPlayMusic() override;
    /// -1 before the first track.
    int CurrentMusicTrackIndex() const { return _currentMusicTrackIndex; }
    bool IsMusicPlaying() const { return _music.IsRunning(); }

  private:
    std::filesystem::path FileOf(const SoundData& data) const;
    engine::Audio::Voice Play(SoundData& data);
    engine::Routine PlayTracks();
    AudioServiceData _data;
    std::filesystem::path _folder;
    std::function<bool()> _isMusicEnabled;
    engine::Audio::Voice _uniqueSound, _musicTrack;
    engine::RoutineHandle _music;
    int _currentMusicTrackIndex = -1;
};

}  // namespace frame
