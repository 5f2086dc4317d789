#pragma once

#include "engine/node.h"
#include "engine/signal.h"

namespace core {

/// The top bar of every board, with the way back and the settings in its corners. Despite its name it is no
/// pop-up.
class CorePopUp : public engine::Component {
  public:
    static CorePopUp& Create(engine::Node& canvas);

    engine::Signal<> BackButtonClicked, SettingsButtonClicked;
    void SetBackButtonVisible(bool isVisible) { _backButton->SetActive(isVisible); }

  private:
    engine::Ref<engine::Node> _backButton;
};

/// Opens the pop-up of that name. If the game has none yet, the player is told that it is coming soon.
void ShowPopUpOrComingSoon(const char* popUpName);

}  // namespace core
