#pragma once

#include <functional>
#include <string>
#include <vector>

#include "economy/purchases/sale.h"
#include "ui/window_pop_up.h"

/// The pop-ups with which an event with a pass greets its players, and the ones that explain how it is
/// played. All wear the event's own skin.
namespace live {

using economy::Payouts;

/// What happens to the banner and the currency bar while an event's pop-ups are open.
struct EventPopUpPolicies {
    frame::PopUpPolicy ComingSoon = frame::PopUpAutoShowBannerAndCurrency, Started = ComingSoon,
                       YourRewards = ComingSoon;
};

/// What makes an event's pop-ups its own.
struct EventSkin {
    std::string Title;
    ui::Theme::Candy Candy = ui::Theme::Purple;
    std::string Sprite;
    /// Fills the place with a picture instead of `Sprite`: a book's preview, art from a pack.
    std::function<void(engine::Node& place)> Picture;
    /// Fills the paper behind everything else.
    std::function<void(engine::Node& place)> Background;
    /// One of these is shown when the event starts, or while rewards wait.
    std::vector<std::string> StartedTexts{"It has begun! Join in and win rewards",
                                          "New stickers are waiting for you"};
    std::vector<std::string> GetYourRewardsTexts{"Rewards are waiting for you. Get them now!"};
    EventPopUpPolicies Policies;
};

/// Adds art behind everything else. It covers its place without being stretched and has round corners.
engine::Picture& AddGround(engine::Node& parent, const engine::Placement& placement,
                           const engine::Sprite& art, float radius);

/// The same for an event without art of its own: pale colour, with the event's picture strewn along the
/// edges.
void StrewGround(engine::Node& place, const ui::Theme::Candy& candy, std::string_view sprite);

/// A window whose title, colour and picture change with every showing.
class EventPopUp : public ui::WindowPopUp {
  protected:
    using WindowPopUp::WindowPopUp;
    void EventWindow(engine::Vec2 size, engine::Vec2 picturePosition, float pictureSize);
    void Dress(const EventSkin& skin);
    /// Replaces the rewards of the last showing.
    void ShowPayouts(engine::Vec2 position, engine::Vec2 room, const Payouts& payouts);

  private:
    engine::Ref<engine::Node> _background, _picture, _payouts;
};

/// The event is announced.
class EventComingSoonPopUp : public EventPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const EventSkin& skin);
    void UpdateTimerText(const std::string& time) { _time->SetText(time); }

  private:
    engine::Ref<engine::Label> _time;
};

/// The event runs. The action is called when the player has agreed and the window is gone.
class EventStartedPopUp : public EventPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const EventSkin& skin, std::function<void()> confirmed, bool haveUncollectedRewards);
    void UpdateTimerText(const std::string& time) { _time->SetText(time); }

  protected:
    void PopUpClose() override;

  private:
    engine::Ref<engine::Label> _time, _description;
    std::function<void()> _confirmCallback;
    bool _isConfirmed = false;
};

/// The event is over, and the player takes the rewards that are left. The pop-up only shows them; the
/// callback has to grant those that aren't granted yet.
class EventYourRewardsPopUp : public EventPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const EventSkin& skin, const Payouts& payouts, std::function<void()> collected);

  protected:
    /// There is no other way out than with the rewards.
    void Close() override { Collect(); }

  private:
    void Collect();
    Payouts _rewards;
    std::function<void()> _collected;
};

/// The event is over, and the player can still buy its pass for the rewards it opens. A refusal is asked
/// about once more.
class EventLastChancePopUp : public EventPopUp {
  public:
    EventLastChancePopUp() : EventPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    struct Actions {
        std::function<bool()> IsOnSale;
        std::function<void()> PurchasedFast;  ///< As soon as the store has answered.
        std::function<void()> Purchased;      ///< When its overlay is gone.
        std::function<void()> Cancelled;
    };
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const EventSkin& skin, const Payouts& payouts, const std::string& productId,
                   Actions actions);

  protected:
    void Close() override;

  private:
    std::string _productId;
    Actions _actions;
    engine::Ref<economy::Sale> _sale;
    engine::Ref<engine::Label> _price;
};

/// Asked before a player gives up rewards that could still be bought.
inline constexpr char NoMoreRewardsQuestion[] = "You will no longer be able to buy rewards from the Event.";

/// Explains how an event is played: pages that fade in one after another, then the button. A tap meanwhile
/// shows everything at once.
///
///     void RaceInfoPopUp::Build() {
///         Pages("Race", Theme::Blue, {{"flag", "Collect stickers to run"}, {"trophy", "Three win"}});
///     }
class FadeOutInfoPopUp : public ui::WindowPopUp {
  public:
    FadeOutInfoPopUp() : WindowPopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void ShowPopUp() override;
    /// The callback is called once, when the window has closed.
    void ShowPopUp(std::function<void()> onClose);
    void SetOnClose(std::function<void()> onClose) { _onClose = std::move(onClose); }
    /// Completes the pages that still fade in; hides the window when there are none.
    void HidePopUp() override;

  protected:
    struct Page {
        std::string Sprite, Text;
    };
    /// Returns the pages' pictures.
    std::vector<engine::Ref<engine::Picture>> Pages(std::string_view title, const ui::Theme::Candy& candy,
                                                    const std::vector<Page>& pages,
                                                    std::string_view button = "OK");
    /// For pages that are more than a picture and a text.
    void AddPage(engine::Node& page) { _pages.push_back(page); }
    void SetOkButton(engine::Node& button) { _ok = button; }
    void PopUpClose() override;

    float _fadeDuration = 0.4f, _delay = 0.5f, _delayBeforeTapToPlay = 0.5f, _durationMultiplier = 1;

  private:
    std::vector<engine::Ref<engine::Node>> _pages;
    engine::Ref<engine::Node> _ok;
    engine::TweenHandle _sequence;
    std::function<void()> _onClose;
};

/// While enabled, darkens a node and everything below it, except the excluded visuals.
class UIDarkener : public engine::Component {
  public:
    explicit UIDarkener(engine::Node& graphicsParent, std::vector<engine::Ref<engine::Visual>> excluded = {},
                        engine::Color tint = {0.5f, 0.5f, 0.5f, 1})
        : _graphicsParent(graphicsParent), _excluded(std::move(excluded)), _darkenTint(tint) {}

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    engine::Ref<engine::Node> _graphicsParent;
    std::vector<engine::Ref<engine::Visual>> _excluded;
    engine::Color _darkenTint;
    std::vector<std::pair<engine::Ref<engine::Visual>, engine::Color>> _colors;
};

}  // namespace live
