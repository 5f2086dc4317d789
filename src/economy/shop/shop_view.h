#pragma once

#include "frame/popups/pop_up.h"
#include "ui/widgets.h"

namespace economy {

/// Everything that can be bought at this moment: running offers, free packs, gems, energy, and time without
/// ads. It is filled each time it opens, and again whenever something about that changes while it is open.
/// Rewards that the player gets meanwhile are celebrated here.
class ShopView : public frame::PopUp {
  public:
    ShopView() : PopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    void ShowPopUp() override;

  protected:
    void PopUpClose() override;

  private:
    void Show();
    /// Answers where the cells go.
    engine::Node& AddSection(float height, std::string_view title = "");
    template <class Cell, class Things>
    void AddGrid(std::string_view title, const Things& things, engine::Vec2 cell, Cell addCell);
    void ShowOffers();
    void ShowFreePacks();
    void ShowPacks();
    void ShowNoAdsOffers();

    engine::Ref<engine::Scroll> _list;
};

/// Shows one cell at a time; arrows lead to the others. The cells are put side by side, far enough apart that
/// only one is seen.
class OfferSwitcher : public engine::Component {
  public:
    void AddOffer(engine::Node& cell);
    /// After the last offer: the arrows go on top.
    void AddButtons();
    void Switch(int direction);
    int CurrentIndex() const { return _currentIndex; }

  private:
    void UpdateButtons();
    std::vector<engine::Ref<engine::Node>> _offers;
    engine::Ref<engine::Node> _leftButton, _rightButton;
    int _currentIndex = 0;
    float _offset = 0;
};

}  // namespace economy
