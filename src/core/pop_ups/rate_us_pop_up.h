#pragma once

#include <vector>

#include "ui/window_pop_up.h"

namespace core {

/// Asks for a rating once from certain numbers of finished books on, until the player has given five stars
/// once.
class RateUsPopUp : public ui::WindowPopUp {
  public:
    static constexpr int MinStarsCount = 5;

    void Build() override;
    static bool IsDue(int currentLevel);
    /// Shows the pop-up when it is due: once for each number, and once for all that were reached together.
    bool TryShowRateUs(int currentLevel);
    /// Shows it at any time.
    void ShowRateUs();

    void SetRating(int newRating);
    void Submit();

  private:
    void ResetDisplay();
    std::vector<engine::Ref<engine::Picture>> _stars;
    std::vector<engine::Ref<ui::ScaleButton>> _submit;
    engine::Ref<engine::Label> _warning;
    int _rating = 0;
    bool _isFirstShow = false;
};

}  // namespace core
