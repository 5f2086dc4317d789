#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "economy/chests_config.h"
#include "ui/widgets.h"

namespace economy {

/// A bubble that tells what a reward holds: all that a chest may give, or the reward itself. The button
/// beside it opens and closes it.
class DailyTasksPinataMessage : public engine::Component {
  public:
    /// Closed; the pivot says from where it grows.
    static DailyTasksPinataMessage& Build(engine::Node& parent, engine::Vec2 position,
                                          engine::Vec2 pivot = {0.5f, 1});

    /// Throws for an unknown chest; the error names the owner.
    void Initialize(const IAPPayout& reward, std::string_view owner);
    void Initialize(const std::vector<IAPPayoutChest>& chestPayouts, int chestsCount);

    bool IsOpen() const { return GetNode().IsActive(); }
    /// Fills it first when it opens; when that fails it stays closed.
    void Toggle(const std::function<void()>& initialize);
    void Open();
    void Close() { GetNode().SetActive(false); }

  private:
    struct Cell {
        IAPPayout payout;
        std::string amount;
    };
    void Fill(const std::vector<Cell>& cells);
};

}  // namespace economy
