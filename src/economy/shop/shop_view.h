#pragma once

#include "frame/popups/pop_up.h"
#include "ui/widgets.h"

namespace economy {

/// The shop: running offers, free packs, gems, energy, and ad-free time. It is filled each time it opens, and
/// again whenever something changes while it is open. It also shows the rewards that the player gets
/// meanwhile.
class ShopView : public frame::PopUp {
  public:
    ShopView() : PopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    void ShowPopUp() override;

  protected:
    void PopUpClose() override;

  private:
    void Show();
    /// Returns the node for the cells.
    engine::Node& AddSection(float height, std::string_view title = "");
    template <class Cell, class Things>
    void AddGrid(std::string_view title, const Things& things, engine::Vec2 cell, Cell addCell);
    void ShowOffers();
    void ShowFreePacks();
    void ShowPacks();
    void ShowNoAdsOffers();
    void ShowSubscription();

    engine::Ref<engine::Scroll> _list;
};

}  // namespace economy
