#pragma once

#include <functional>

#include "board/interactable.h"
#include "board/sticker.h"
#include "frame/timers.h"

namespace board {

/// A bubble around a sticker of any kind, see InBubble: while it is closed the sticker can be neither moved
/// nor merged, and in the end it bursts with what is inside. Its time passes while the game is closed, too.
class Bubble : public StickerInBubble {
  public:
    struct Terms {
        /// Until it bursts.
        std::function<float(const Sticker&)> Seconds;
        /// In gems, by the sticker's stage.
        std::function<int(const Sticker&)> OpenPrice;
        /// What analytics calls the content.
        std::function<std::string(const Sticker&)> AnalyticName;
        /// Opened for an ad only, or for gems only; left out: for either.
        std::function<bool(const Sticker&)> IsForReward;
        /// The player has opened it.
        std::function<void(Sticker&)> Opened;
    };
    Bubble(Sticker& sticker, Terms terms);

    /// Around the sticker's present size.
    void Fit();
    /// It has hit the heap.
    void Land();

    bool IsHasBubble() const override { return _isHasBubble; }
    void SetBubble(bool hasBubble) override;
    float BubbleTime() const override { return _timer.CurrentTime(); }
    void StopBubbleTimer() override { _timer.Break(); }
    void SetBubbleTimerPaused(bool isPaused) override { _timer.SetPause(isPaused); }
    int OpenPrice() const override { return _terms.OpenPrice(_sticker); }
    bool IsCanOpenForHard() const override { return !_terms.IsForReward || !_terms.IsForReward(_sticker); }
    bool IsCanOpenForReward() const override { return !_terms.IsForReward || _terms.IsForReward(_sticker); }
    std::string BubbleAnalyticName() const override { return _terms.AnalyticName(_sticker); }
    services::Product GetProduct() const override;

    std::string GetUniqueSavesJson() const;
    /// A text that cannot be read takes the sticker off the board.
    void HandleUniquesSaves(const std::string& json);

  protected:
    void OnFrame() override;

  private:
    void Close(float seconds);
    void Open();
    void Burst();
    void Wobble();

    Sticker& _sticker;
    Terms _terms;
    frame::CustomTimer _timer;
    engine::Ref<engine::Node> _view;
    float _viewScale = 1, _wobble = 0;
    bool _isHasBubble = false;
};

/// Whether it is closed in a bubble.
bool IsInBubble(const Sticker& sticker);
/// The same kind of sticker as it comes in a bubble. The trash never takes it.
StickerKind InBubble(const char* name, const StickerKind& kind, Bubble::Terms terms);

}  // namespace board
