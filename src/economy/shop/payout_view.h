#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "economy/chests_config.h"
#include "ui/widgets.h"

namespace economy {

/// The small picture with an amount that shows one reward wherever there is one: in offers, on roads, in the
/// reward pop-up. AddPayoutView makes it in one of the looks.
class PayoutViewBase : public engine::Component {
  public:
    PayoutViewBase(engine::Picture& icon, engine::Label& amount) : _icon(icon), _amount(amount) {}
    /// Shows another reward in the same look. A single chest shows no number.
    void Initialize(const IAPPayout& payout);
    /// Writes "+20" for "x20": beside a button the amount would look like its price.
    void WriteAsGift();
    /// Makes the amount dark and plain, for a view without a background that lies on paper.
    void WriteOnPaper();
    /// The icon's place in the world.
    engine::Vec2 IconPosition() const { return _icon->GetNode().WorldPosition(); }

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _amount;
};

/// A tag with an amount: "x5" beside a picture.
class RewardExample : public engine::Component {
  public:
    static RewardExample& Build(engine::Node& parent, const engine::Placement& placement);
    void Initialize(engine::Sprite icon, int count);

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _countText;
};

/// The name of the look for a reward: that of the last view type that has one for it. Null when none has.
const char* GetPayoutViewTemplate(const IAPPayout& payout, std::initializer_list<PayoutViewType> types);
/// Adds a view in the middle of its parent, in the look's own size. Null when no view type has a look for the
/// reward.
PayoutViewBase* AddPayoutView(engine::Node& parent, const IAPPayout& payout,
                              std::initializer_list<PayoutViewType> types);

/// All rewards in one line of text, each after its picture, for places that are too small for views.
std::string GetPayoutsText(const Payouts& payouts);
/// The same as WriteAsGift, for such a line.
std::string GetGiftText(const IAPPayout& payout);
/// All rewards in one look, as large as the room allows; the position is the room's middle.
void AddPayouts(engine::Node& parent, engine::Vec2 position, engine::Vec2 room, const Payouts& payouts,
                PayoutViewType type, bool isOnPaper = false);

/// A chest whose tap opens and closes a bubble below it, which shows the chest's contents.
class ChestView : public engine::Component {
  public:
    static ChestView& Build(engine::Node& parent, const engine::Placement& placement, ChestSkin skin);
    /// Before the bubble opens, the callback is called, so that the owner can close other bubbles. The
    /// distance is that from the chest to its bubble.
    void Initialize(const std::vector<IAPPayoutChest>& chestPayouts, std::function<void()> onOpenMessage = {},
                    float distance = 16);
    void OpenOrCloseMessage() { IsOpen() ? CloseMessage() : OpenMessage(); }
    void OpenMessage();
    void CloseMessage() { _message->SetActive(false); }
    bool IsOpen() const { return _message->IsActive(); }

  private:
    std::function<void()> _onOpenMessage;
    engine::Ref<engine::Node> _message;
};

}  // namespace economy
