#pragma once

#include "engine/node.h"
#include "engine/signal.h"

namespace core {

/// The top bar of every board: the way back and the settings in the corners.
class CorePopUp : public engine::Component {
  public:
    static CorePopUp& Create(engine::Node& canvas);

    engine::Signal<> BackButtonClicked, SettingsButtonClicked;
    void SetBackButtonVisible(bool isVisible) { _backButton->SetActive(isVisible); }

  private:
    engine::Ref<engine::Node> _backButton;
};

/// Something that belongs to the game and may not be there yet: then the player is told that it comes.
void ShowPopUpOrComingSoon(const char* popUpName);

}  // namespace core
