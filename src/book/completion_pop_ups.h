#pragma once

#include <functional>
#include <string>

#include "economy/iap_payout.h"
#include "ui/window_pop_up.h"

namespace ui {
class IconFetcher;
}

namespace book {

/// Cheers for a success and leads on. A book's finale doesn't use it.
class WinPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    engine::Signal<> OnNextButtonClicked;
};

/// Shows a finished book's picture with its rewards, which the player takes with one tap. The caller grants
/// them.
class StickerBookRewardsPopUp : public ui::WindowPopUp {
  public:
    StickerBookRewardsPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const economy::Payouts& rewards, const std::string& stickerBookId,
                   std::function<void()> collectCallback);

  protected:
    /// Closing the window takes the rewards, too.
    void Close() override { OnCollectButtonClicked(); }

  private:
    void OnCollectButtonClicked();
    std::function<void()> _collectCallback;
    engine::Ref<engine::Node> _rewardsParent;
    engine::Ref<ui::IconFetcher> _stickerBookIconFetcher, _stickerBookWhitePreviewFetcher;
};

}  // namespace book
