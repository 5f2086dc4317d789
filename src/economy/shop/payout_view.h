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
    /// Another reward in the same look. A single chest shows no number.
    void Initialize(const IAPPayout& payout);
    /// Dark and plain, for a look without a ground of its own that lies on paper.
    void WriteOnPaper();
    /// In the world.
    engine::Vec2 IconPosition() const { return _icon->GetNode().WorldPosition(); }

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _amount;
};

/// A tag that says how many there are of something: "x5" beside its picture.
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
/// In the middle of its parent, in the look's own size; null when no view type has a look for the reward.
PayoutViewBase* AddPayoutView(engine::Node& parent, const IAPPayout& payout,
                              std::initializer_list<PayoutViewType> types);

/// All of them in one line of text, each behind its picture, for places that are too small for views.
std::string GetPayoutsText(const Payouts& payouts);
/// All rewards in one look, as large as the room allows; the position is the room's middle.
void AddPayouts(engine::Node& parent, engine::Vec2 position, engine::Vec2 room, const Payouts& payouts,
                PayoutViewType type, bool isOnPaper = false);

/// A chest to tap. It opens a bubble below it that tells what is inside, and closes it again.
class ChestView : public engine::Component {
  public:
    static ChestView& Build(engine::Node& parent, const engine::Placement& placement, ChestSkin skin);
    /// Opening calls back first, so that others can close theirs. The bubble lies that distance below the
    /// chest.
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
