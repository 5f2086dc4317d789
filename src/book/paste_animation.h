#pragma once

#include <functional>
#include <optional>

#include "engine/ease.h"
#include "engine/pool.h"
#include "engine/visuals.h"

namespace book {

class StickerBookMapSticker;

/// How a sticker comes onto the paper: rolled off its backing from one corner, the part that is still rolled
/// up running from the start to the end value.
struct PasteStickerAnimationConfig {
    float StartShaderValue = 0.6f, EndShaderValue = 0;
    bool DirectionToggle = false;  ///< From the left corner instead of the right one.
    float Duration = 0.45f;
    engine::EaseKind Ease = engine::EaseKind::OutCubic;
};

/// A few of them, which take turns from paste to paste and from book to book.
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

/// A sticker on its way onto the paper, seen above its place until it lies there.
class PasteStickerPlane : public engine::Component {
  public:
    static PasteStickerPlane& Create(engine::Node& map);
    /// From where it was let go, in the world, or in its place at once.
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
    /// Of the animation started last.
    float LastDuration() const { return _lastDuration; }

  private:
    engine::ObjectPool<PasteStickerPlane> _pool;
    float _lastDuration = 0;
};

}  // namespace book
