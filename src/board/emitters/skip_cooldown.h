#pragma once

#include "config/general_params.h"
#include "engine/visuals.h"
#include "frame/saved.h"

namespace board {

class Emitter;
struct BoardEvents;

/// What it costs to end a wait at once: nothing the first few times, then gems by the time left.
class ResetCooldownRepository {
  public:
    explicit ResetCooldownRepository(const config::ResetCooldownConfig& config) : _config(config) {}
    bool IsOn() const { return _config.IsOn; }
    bool IsFree() const { return _resetCooldownCount < _config.FreeCount; }
    int CalculatePrice(float reloadTime) const;
    void IncrementResetCooldownCount() { _resetCooldownCount += 1; }

  private:
    config::ResetCooldownConfig _config;
    frame::SavedIntWrapper _resetCooldownCount{"reset_cooldown_count"};
};

/// Offers to end the wait of the emitter that was tapped, on that emitter's upper edge. The offer hides when
/// the wait is over or a sticker is picked up.
class SkipCooldownHandler : public engine::Component {
  public:
    SkipCooldownHandler(BoardEvents& events, engine::Signal<>& stickerPicked);
    static SkipCooldownHandler& Create(engine::Node& parent, BoardEvents& events,
                                       engine::Signal<>& stickerPicked);

    /// The player wants to skip and has too few gems.
    engine::Signal<> OnNotEnoughHard;
    void HideReloadView();
    bool IsShown() const { return _skipCooldownView->IsActiveSelf(); }
    void OnSkipButtonClicked();

  protected:
    void OnLateFrame() override;

  private:
    void ShowReloadView(Emitter& emitter);
    int Price() const;
    /// The price falls while the player waits.
    void ShowPrice();
    void PlaceView();

    ResetCooldownRepository _resetCooldownRepository;
    engine::Ref<engine::Node> _skipCooldownView, _priceView, _freeView;
    engine::Vec2 _seenAt{0};  ///< Where the offer lay when it was last new to the player.
    engine::Ref<engine::Label> _price;
    int _shownPrice = -1;
    engine::Ref<Emitter> _lastReloadEmitter;
};

}  // namespace board
