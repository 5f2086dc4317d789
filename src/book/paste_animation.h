#pragma once

#include <functional>
#include <optional>

#include "engine/ease.h"
#include "engine/pool.h"
#include "engine/visuals.h"

namespace book {

class StickerBookMapSticker;

/// How a sticker comes onto the paper: it unrolls from one corner. The rolled-up part runs from the start to
/// the end value.
struct PasteStickerAnimationConfig {
    float StartShaderValue = 0.6f, EndShaderValue = 0;
    bool DirectionToggle = false;  ///< Unrolls from the left corner instead of the right one.
    float Duration = 0.45f;
    engine::EaseKind Ease = engine::EaseKind::OutCubic;
};

/// A few animations, which take turns from paste to paste and from book to book.
class PasteStickerAnimationsConfig {
  public:
    explicit PasteStickerAnimationsConfig(std::vector<PasteStickerAnimationConfig> configs)
        : _configs(std::move(configs)) {}
    static PasteStickerAnimationsConfig& Shipped();
    const PasteStickerAnimationConfig& GetConfig();

  private:
    std::vector<PasteStickerAnimationConfig> _configs;
    size_t _index = 0;
};

/// A sticker on its way onto the paper. It is drawn above its place until it lies there.
class PasteStickerPlane : public engine::Component {
  public:
    static PasteStickerPlane& Create(engine::Node& map);
    /// Plays the animation from a place in the world where the sticker was let go, or else at the sticker's
    /// own place.
    void Play(const StickerBookMapSticker& place, const PasteStickerAnimationConfig& how,
              std::optional<engine::Vec2> from, std::function<void()> landed);

  private:
    engine::Ref<engine::Picture> _picture;
};

/// Lends the planes out: several stickers may be on their way at once.
class PasteStickerAnimationHandler {
  public:
    void Initialize(engine::Node& map);
    void DoPasteAnimationSticker(const StickerBookMapSticker& place, std::optional<engine::Vec2> from,
                                 std::function<void()> landed);
    /// The duration of the animation started last.
    float LastDuration() const { return _lastDuration; }

  private:
    engine::ObjectPool<PasteStickerPlane> _pool;
    float _lastDuration = 0;
};

}  // namespace book
