#pragma once

#include <functional>
#include <limits>
#include <memory>

#include "frame/moments.h"
#include "frame/popups/pop_up.h"
#include "live/battle_pass.h"
#include "live/event_pop_ups.h"
#include "live/pass_settlement.h"
#include "ui/turns.h"

namespace live {

class EventView;

/// A pop-up that opens without a tap, in its turn and at most once in `gapSeconds`. The time of the last
/// showing is stored.
class RecurringPopUp {
  public:
    RecurringPopUp(engine::Component& owner, const std::string& lastTimeKey, int gapSeconds,
                   std::function<bool()> isDue, std::function<void()> show);
    /// For the window of an event. It doesn't open either to a player who has seen the event in that time.
    RecurringPopUp(EventView& view, const std::string& lastTimeKey, int gapSeconds,
                   std::function<bool()> isDue, std::function<void()> show);
    void TryShow();
    /// At once: a tap has asked for it.
    void Show();
    /// The player has opened the window in another way.
    void SetShown() { _lastTime.SetNow(); }

  private:
    bool IsDue() const;
    engine::Component& _owner;
    frame::LastTime _lastTime;
    int _gapSeconds;
    std::function<bool()> _isDue;
    std::function<void()> _show;
    engine::RoutineHandle _waiting;
};

/// Shows a line of text as soon as loading is over, for a player who is sent back to the main board.
void TellAtHome(std::string text);
/// Answers a tap on an announced event that has no window for its announcement.
void TellWhenItOpens(const UniqueEventWrapper& event);

/// The pop-ups of one event.
class IUniqueEventPopUps {
  public:
    virtual ~IUniqueEventPopUps() = default;
    virtual void ShowComingSoonPopUp() = 0;
    virtual void ShowStartedPopUp(std::function<void()> onStartEvent, bool hasUncollectedRewards) = 0;
    virtual void ShowYourRewardsPopUp(const Payouts& payouts, std::function<void()> onCollected) = 0;
    virtual void ShowLastChancePopUp(const Payouts& payouts, const std::string& productId,
                                     EventLastChancePopUp::Actions actions) = 0;
    virtual void UpdateTimeTextInPopUps(const std::string& timeText) = 0;
    /// Closes the two that tell of the event's present state.
    virtual void HidePopUps() const = 0;
};

/// The shared pop-ups in the event's skin. The skin is asked for each time, since it may arrive late or
/// change.
class EventPopUps : public IUniqueEventPopUps {
  public:
    using Skin = std::function<EventSkin()>;
    explicit EventPopUps(Skin skin) : _skin(std::move(skin)) {}
    explicit EventPopUps(EventSkin skin) : _skin([skin = std::move(skin)] { return skin; }) {}

    void ShowComingSoonPopUp() override;
    void ShowStartedPopUp(std::function<void()> onStartEvent, bool hasUncollectedRewards) override;
    void ShowYourRewardsPopUp(const Payouts& payouts, std::function<void()> onCollected) override;
    void ShowLastChancePopUp(const Payouts& payouts, const std::string& productId,
                             EventLastChancePopUp::Actions actions) override;
    // These two leave the windows alone while they show another event, since all events share them.
    void UpdateTimeTextInPopUps(const std::string& timeText) override;
    void HidePopUps() const override;

  private:
    Skin _skin;
    static inline const EventPopUps* _shown = nullptr;
};

/// Decides for an event with a pass which pop-up is due, and settles the pass when the event is over. The
/// view calls it at each refresh and for each tap. Once the player has begun to take the rewards, that goes
/// on even if the view is destroyed. What a player who never comes leaves behind is granted at a later start.
class UniqueEventPopUpPresenter {
  public:
    struct Options {
        /// The preferences that remember the last showings; events of one kind may share them.
        std::string StartedKey, ComingSoonKey;
        /// Seconds between two showings by itself.
        int ComingSoonGap = 1500, StartedGap = 1300;
        /// Players beyond this level of the pass are not told that the event runs.
        int LastGreetedLevel = std::numeric_limits<int>::max();
        std::function<void()> OnStartEvent;  ///< From the greeting, and at each tap while it runs.
        /// Whether rewards may still be offered while the event ends; by default always.
        std::function<bool()> IsNeedShowRewards = [] { return true; };
    };
    UniqueEventPopUpPresenter(EventView& view, std::shared_ptr<UniqueEventWrapper> event,
                              BattlePassModel pass, std::shared_ptr<IUniqueEventPopUps> popUps,
                              Options options);

    /// At each refresh of the view.
    void TryShowAnyPopUp();
    /// A tap on it.
    void TryInteract();
    /// For countdowns other than that of the presenter's own view, which the presenter follows by itself.
    void UpdateTimeText(double seconds);
    void TryShowLastChanceOrYourRewards();

  private:
    /// Shared with the open pop-ups.
    struct Flow;
    std::shared_ptr<Flow> _flow;
};

}  // namespace live
