#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "engine/node.h"
#include "engine/sprite.h"
#include "services/publisher/vesk_analytics.h"

/// What a tapped sticker can be besides a sticker: parts that its kind adds to its node. The board's pop-ups
/// show them and follow the node.
namespace board {

/// Locked in a bubble that bursts after a time, unless the player opens it before.
class StickerInBubble : public engine::Component {
  public:
    virtual bool IsHasBubble() const = 0;
    virtual void SetBubble(bool hasBubble) = 0;
    /// Seconds until it bursts.
    virtual float BubbleTime() const = 0;
    /// While its time stands still, the bubble doesn't burst. This is stored.
    virtual void SetBubbleTimerStopped(bool isStopped) = 0;
    virtual void SetBubbleTimerPaused(bool isPaused) = 0;
    virtual int OpenPrice() const = 0;
    virtual bool IsCanOpenForHard() const { return true; }
    virtual bool IsCanOpenForReward() const { return true; }
    virtual std::string BubbleAnalyticName() const = 0;
    /// What is inside, for analytics.
    virtual services::Product GetProduct() const = 0;
};

struct CollectableStickerInfo {
    std::string Title, Description;
    int Level = 1;
    economy::IAPPayout RewardPayout;
};

/// Gives a reward when the player collects it: the higher its stage, the more.
class ICollectableSticker : public engine::Component {
  public:
    virtual const board::CollectableStickerInfo& CollectableStickerInfo() const = 0;
    virtual std::vector<engine::Sprite> Stages() const = 0;
    virtual std::string ItemAnalyticName() const = 0;
};

/// Tells the player what it is.
class IInfoProvider : public engine::Component {
  public:
    virtual std::string Title() const = 0;
    virtual std::string Description() const = 0;
    virtual std::vector<engine::Sprite> MergeStages() const = 0;
    /// What its info button does instead of showing the stages; empty: it shows them.
    virtual std::function<void()> CustomInfoButtonInteract() const { return {}; }
};

}  // namespace board
