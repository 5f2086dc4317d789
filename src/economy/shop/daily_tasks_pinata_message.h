#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "economy/chests_config.h"
#include "ui/widgets.h"

namespace economy {

/// A bubble that shows the contents of a reward: everything that a chest may give, or the reward itself. The
/// button beside it opens it, and then a touch anywhere closes it and does nothing else.
class DailyTasksPinataMessage : public engine::Component {
  public:
    /// Makes a closed bubble. It grows out of its pivot.
    static DailyTasksPinataMessage& Build(engine::Node& parent, engine::Vec2 position,
                                          engine::Vec2 pivot = {0.5f, 1});

    /// Sets the reward. Throws for an unknown chest; the error names `owner`.
    void Initialize(const IAPPayout& reward, std::string_view owner);
    void Initialize(const std::vector<IAPPayoutChest>& chestPayouts, int chestsCount);

    bool IsOpen() const { return GetNode().IsActive(); }
    /// Opens or closes the bubble. Calls `initialize` before opening; if that throws, the bubble stays
    /// closed.
    void Toggle(const std::function<void()>& initialize);
    void Open();
    void Close();

  private:
    struct Cell {
        IAPPayout payout;
        std::string amount;
    };
    void Fill(const std::vector<Cell>& cells);

    engine::Ref<engine::Node> _beside;
};

}  // namespace economy
