#pragma once

#include <functional>
#include <string>

#include "ui/window_pop_up.h"

namespace ui {

/// Asks for an internet connection that the game can't do without, and offers to try again.
class GameLoadNoInternetPopUp : public WindowPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    /// For loading: the window closes when the player retries. The caller shows it again if that fails.
    void Show(std::function<void()> retryCallback);
    /// For play: the window stays open while the caller retries. The caller then hides it, or shows it again
    /// to report the failure.
    void ShowBlocking(std::function<void()> retryCallback, bool isRetryFailure);

  protected:
    void OnCreated() override;

  private:
    void Look(bool isLoading, std::string_view description);
    void Retry();
    engine::Ref<ScaleButton> _retryButton;
    engine::Ref<Node> _loadingView, _connectionIcon;
    engine::Ref<engine::Label> _descriptionText;
    std::function<void()> _retryCallback;
    bool _hideOnRetry = false;
};

/// Says that something needs the internet.
class NoInternetPopUp : public WindowPopUp {
  public:
    NoInternetPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    void ShowNoInternet();
    void ShowCantLoadLevels();

  private:
    engine::Ref<engine::Label> _description;
};

/// A question to be answered with yes or no. Closing the window means no.
class AreYouSurePopUp : public WindowPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    /// Calls back once. A new question replaces one that is still open.
    void ShowPopUp(std::string_view message, std::function<void(bool)> isSure);
    /// For a yes that can't be undone: the green button is the one that keeps everything as it is.
    void ShowWarning(std::string_view message, std::function<void(bool)> isSure);

  protected:
    void Close() override { Answer(false); }

  private:
    void Ask(std::string_view message, std::function<void(bool)> isSure, bool isYesSafe);
    void Answer(bool isSure);
    engine::Ref<engine::Label> _message;
    engine::Ref<engine::Panel> _no, _yes;
    std::function<void(bool)> _isSure;
};

/// Says that the device stores nothing, so that the present progress is lost at the next start.
class NothingStoredPopUp : public WindowPopUp {
  public:
    void Build() override;
};

/// Says that the game could not go on and has begun anew.
class BegunAnewPopUp : public WindowPopUp {
  public:
    void Build() override;
};

/// Lies over the loading screen when no start leads to the board.
class CantStartPopUp : public WindowPopUp {
  public:
    void Build() override;
    void Show(std::function<void()> retry);

  private:
    std::function<void()> _retry;
};

class ComingSoonPopUp : public WindowPopUp {
  public:
    void Build() override;
};

}  // namespace ui
