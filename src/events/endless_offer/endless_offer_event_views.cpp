#include "economy/shop/payout_view.h"
#include "events/endless_offer/endless_offer_pop_up.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_presenter.h"
#include "live/event_views.h"

namespace events {

using namespace live;
namespace Theme = ui::Theme;

namespace {

constexpr int Gap = 600;

EndlessOfferEventPopUp& PopUp() {
    return frame::Service<frame::IPopUpService>().GetPopUp<EndlessOfferEventPopUp>();
}

/// The common part of icon, widget and card: they open the same window, and update themselves when it is
/// closed or a pack was taken.
template <class Base>
class EndlessOfferPlace : public Base {
  public:
    void UpdateView() override {
        ShowPack();
        Base::UpdateView();
    }

  protected:
    EndlessOfferEventWrapper& Offer() const { return this->template Event<EndlessOfferEventWrapper>(); }
    /// Shows the present pack, if the view has room for it.
    virtual void ShowPack() {}

    void Begin() {
        this->Keep(PopUp().OnPackPurchased.Subscribe([this] { UpdateView(); }));
        this->Keep(PopUp().OnPopUpClose.Subscribe([this](frame::PopUp&) { UpdateView(); }));
    }
    /// Also lets the window open by itself now and then.
    void Begin(const char* cooldownKey) {
        Begin();
        _popUp.emplace(
            *this, cooldownKey, Gap, [this] { return IsOpenable(); }, [this] { ShowPopUp(); });
    }
    void OnStart() override {
        if (_popUp) _popUp->TryShow();
    }
    void TryInteract() override {
        TellWhenItOpens(Offer());
        if (IsOpenable()) ShowPopUp();
    }
    virtual void ShowPopUp() {
        PopUp().Show(std::dynamic_pointer_cast<EndlessOfferEventWrapper>(this->EventPointer()));
    }
    std::string GetTimerText(double secondsLeft) const override {
        return this->Event().State() == UniqueEventState::Ending ? "LAST CHANCE"
                                                                 : Base::GetTimerText(secondsLeft);
    }

  private:
    bool IsOpenable() const {
        const UniqueEventState state = Offer().State();
        return state == UniqueEventState::Available || state == UniqueEventState::Ending;
    }
    std::optional<RecurringPopUp> _popUp;
};

/// The icon of the endless offer.
class EndlessOfferEventView : public EndlessOfferPlace<BaseUniqueEventView> {
    void Build() override {
        Tile(Theme::Purple, "gift");
        Begin("endless_offer_pop_up_cooldown");
    }
    void ShowPopUp() override {
        Offer().SendStart();
        EndlessOfferPlace::ShowPopUp();
    }
};

/// The colours of the present pack.
const Theme::Candy& ColorsOf(const EndlessOfferEventWrapper& offer) {
    return PackCandy(offer.GetRealIndex(0));
}

/// The rewards of the present pack in a place of their own.
void ShowRewards(engine::Node& place, const EndlessOfferEventWrapper& offer) {
    place.DestroyChildren();
    if (const auto* pack = offer.GetPackInto(0))
        economy::AddPayouts(place, {0, 0}, place.Size(), pack->Payouts, economy::PayoutViewType::Rectangle);
}

/// The widget of the endless offer.
class EndlessOfferMiniEventSection : public EndlessOfferPlace<BaseMiniEventSection> {
    void Build() override {
        Strip("gift_sticker", false);
        Begin("endless_offer_mini_pop_up_cooldown");
    }
    void ShowPack() override {
        auto& ground = *GetNode().Get<engine::Panel>();
        engine::PanelStyle style = ground.Style();
        style.bottom = engine::Lerp(engine::White, ColorsOf(Offer()).light, 0.55f);
        ground.SetStyle(style);
        const auto* pack = Offer().GetPackInto(0);
        SetProgress(0, pack ? economy::GetPayoutsText(pack->Payouts) : "");
    }
};

/// The card of the endless offer.
class EndlessOfferEventSection : public EndlessOfferPlace<EventSection> {
    void Build() override {
        Card("Endless Offer", Theme::Purple, "gift", false);
        _rewards = GetNode().AddChild("Rewards", engine::Place::Center({144, -4}, {580, 110}));
        Begin();
    }
    void ShowPack() override {
        SetColors(ColorsOf(Offer()), Theme::OnCandy(Theme::Title, ColorsOf(Offer())));
        ShowRewards(*_rewards, Offer());
    }
    engine::Ref<engine::Node> _rewards;
};

}  // namespace

EventKind EndlessOfferKind() {
    return {Rules<EndlessOfferEventWrapper>, View<EndlessOfferEventView>, View<EndlessOfferEventSection>,
            View<EndlessOfferMiniEventSection>};
}

}  // namespace events
