#pragma once

#include <functional>
#include <string>

#include "economy/iap_payout.h"
#include "ui/window_pop_up.h"

namespace ui {
class IconFetcher;
}

namespace book {

/// Cheers, and leads on. The finale of a book does without it.
class WinPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    engine::Signal<> OnNextButtonClicked;
};

/// What a finished book has brought, beside its picture, to be taken with one tap. The caller grants it.
class StickerBookRewardsPopUp : public ui::WindowPopUp {
  public:
    StickerBookRewardsPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const economy::Payouts& rewards, const std::string& stickerBookId,
                   std::function<void()> collectCallback);

  protected:
    /// There is nothing to turn down.
    void Close() override { OnCollectButtonClicked(); }

  private:
    void OnCollectButtonClicked();
    std::function<void()> _collectCallback;
    engine::Ref<engine::Node> _rewardsParent;
    engine::Ref<ui::IconFetcher> _stickerBookIconFetcher, _stickerBookWhitePreviewFetcher;
};

}  // namespace book
