#pragma once

#include <functional>

#include "board/board_save.h"
#include "board/interactable.h"
#include "board/sticker.h"
#include "frame/timers.h"

namespace board {

/// A bubble around a sticker of any kind, see InBubble. While it is closed, the sticker can be neither moved
/// nor merged; when its time is over, it bursts and the sticker is gone. The time also passes while the game
/// is closed.
class Bubble : public StickerInBubble {
  public:
    struct Terms {
        /// How long the bubble stays.
        std::function<float(const Sticker&)> Seconds;
        /// In gems.
        std::function<int(const Sticker&)> OpenPrice;
        /// What analytics calls the content.
        std::function<std::string(const Sticker&)> AnalyticName;
        /// True: an ad opens the bubble; false: gems do. When left out, either does.
        std::function<bool(const Sticker&)> IsForReward;
        /// The player has opened it.
        std::function<void(Sticker&)> Opened;
    };
    Bubble(Sticker& sticker, Terms terms);

    /// Makes the bubble as large as the sticker now needs.
    void Fit();
    /// Call it when the sticker has hit the heap.
    void Land();

    bool IsHasBubble() const override { return _isHasBubble; }
    void SetBubble(bool hasBubble) override;
    float BubbleTime() const override { return _timer.CurrentTime(); }
    void SetBubbleTimerStopped(bool isStopped) override;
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

/// Whether the sticker is closed in a bubble.
bool IsInBubble(const Sticker& sticker);
/// The same for one of a stored board.
bool IsInBubble(const ActiveStickerInfo& stored);
/// The same kind of sticker, but in a bubble. It can't be thrown away.
StickerKind InBubble(const char* name, const StickerKind& kind, Bubble::Terms terms);

}  // namespace board
