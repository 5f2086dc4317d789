#include "live/event_presenter.h"

#include "economy/rewards_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "live/event_views.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/loading_pop_ups.h"

namespace live {

using engine::Ref;
using frame::Service;

namespace {

template <class TPopUp>
TPopUp& Get() {
    return Service<frame::IPopUpService>().GetPopUp<TPopUp>();
}

engine::Routine TellOnceLoaded(std::string text) {
    auto isLoaded = [] { return !Get<ui::SoftLoadingPopUp>().IsOpen(); };
    co_await engine::Until(isLoaded);
    if (auto* hints = ui::UniversalHints()) hints->ShowHintNotification(text);
}

}  // namespace

void TellAtHome(std::string text) {
    engine::RunGlobal(TellOnceLoaded(std::move(text)));
}

void TellWhenItOpens(const UniqueEventWrapper& event) {
    if (event.State() != UniqueEventState::Announcement) return;
    const double seconds = event.CalculateSecondsUntilChangeState();
    if (auto* hints = ui::UniversalHints())
        hints->ShowBigHint("Opens in " + frame::TimeUtils::DisplayTimeWithSymbols(seconds));
}

RecurringPopUp::RecurringPopUp(engine::Component& owner, const std::string& lastTimeKey, int gapSeconds,
                               std::function<bool()> isDue, std::function<void()> show)
    : _owner(owner),
      _lastTime(lastTimeKey),
      _gapSeconds(gapSeconds),
      _isDue(std::move(isDue)),
      _show(std::move(show)) {}

RecurringPopUp::RecurringPopUp(EventView& view, const std::string& lastTimeKey, int gapSeconds,
                               std::function<bool()> isDue, std::function<void()> show)
    : RecurringPopUp(
          static_cast<engine::Component&>(view), lastTimeKey, gapSeconds,
          [&view, gapSeconds, isDue = std::move(isDue)] {
              return !view.Event().IsSeenWithin(gapSeconds) && isDue();
          },
          [&view, show = std::move(show)] {
              view.Event().SetSeen();
              show();
          }) {}

bool RecurringPopUp::IsDue() const {
    return _isDue() && _lastTime.SecondsAgo() >= _gapSeconds;
}

void RecurringPopUp::TryShow() {
    if (_waiting.IsRunning() || !IsDue()) return;
    _waiting = ui::GreetInTurn(
        _owner, [this] { return IsDue(); }, [this] { Show(); });
}

void RecurringPopUp::Show() {
    _lastTime.SetNow();
    _show();
}

void EventPopUps::ShowComingSoonPopUp() {
    _shown = this;
    Get<EventComingSoonPopUp>().ShowPopUp(_skin());
}

void EventPopUps::ShowStartedPopUp(std::function<void()> onStartEvent, bool hasUncollectedRewards) {
    auto& comingSoon = Get<EventComingSoonPopUp>();
    if (comingSoon.IsOpen()) comingSoon.HidePopUp();
    _shown = this;
    Get<EventStartedPopUp>().ShowPopUp(_skin(), std::move(onStartEvent), hasUncollectedRewards);
}

void EventPopUps::ShowYourRewardsPopUp(const Payouts& payouts, std::function<void()> onCollected) {
    Get<EventYourRewardsPopUp>().ShowPopUp(_skin(), payouts, std::move(onCollected));
}

void EventPopUps::ShowLastChancePopUp(const Payouts& payouts, const std::string& productId,
                                      EventLastChancePopUp::Actions actions) {
    Get<EventLastChancePopUp>().ShowPopUp(_skin(), payouts, productId, std::move(actions));
}

void EventPopUps::UpdateTimeTextInPopUps(const std::string& timeText) {
    if (_shown != this) return;
    if (auto& popUp = Get<EventComingSoonPopUp>(); popUp.IsOpen()) popUp.UpdateTimerText(timeText);
    if (auto& popUp = Get<EventStartedPopUp>(); popUp.IsOpen()) popUp.UpdateTimerText(timeText);
}

void EventPopUps::HidePopUps() const {
    if (_shown != this) return;
    if (auto& popUp = Get<EventComingSoonPopUp>(); popUp.IsOpen()) popUp.HidePopUp();
    if (auto& popUp = Get<EventStartedPopUp>(); popUp.IsOpen()) popUp.HidePopUp();
}

struct UniqueEventPopUpPresenter::Flow : std::enable_shared_from_this<Flow> {
    Flow(EventView& view, std::shared_ptr<UniqueEventWrapper> event, BattlePassModel pass,
         std::shared_ptr<IUniqueEventPopUps> popUps, Options options)
        : view(view),
          event(std::move(event)),
          pass(std::move(pass)),
          popUps(std::move(popUps)),
          options(std::move(options)),
          lastStarted(this->options.StartedKey),
          lastComingSoon(this->options.ComingSoonKey) {}

    bool IsComingSoonDue() const {
        return event->State() == UniqueEventState::Announcement &&
               lastComingSoon.SecondsAgo() > options.ComingSoonGap &&
               !event->IsSeenWithin(options.ComingSoonGap);
    }
    bool IsStartedDue() const {
        return event->State() == UniqueEventState::Available &&
               lastStarted.SecondsAgo() > options.StartedGap && !event->IsSeenWithin(options.StartedGap) &&
               pass.Level() <= options.LastGreetedLevel &&
               (pass.HasUncollectedRewards() || pass.Level() < pass.MaxLevel());
    }
    bool IsGreetingDue() const { return IsComingSoonDue() || IsStartedDue(); }
    bool IsSettlementDue() const {
        return event->State() == UniqueEventState::Ending && options.IsNeedShowRewards();
    }

    bool IsAnythingDue() const { return IsGreetingDue() || IsSettlementDue(); }

    void ShowTime(double seconds) {
        popUps->UpdateTimeTextInPopUps(frame::TimeUtils::DisplayTimeWithSymbols(seconds));
    }
    void ShowComingSoon() {
        lastComingSoon.SetNow();
        popUps->ShowComingSoonPopUp();
        ShowTime(event->CalculateSecondsUntilChangeState());
    }
    void ShowStarted() {
        lastStarted.SetNow();
        popUps->ShowStartedPopUp(options.OnStartEvent, pass.HasUncollectedRewards());
        ShowTime(event->CalculateSecondsUntilChangeState());
    }
    /// Checks again what is due: while this view waited for its turn, another view of the event may have
    /// shown the pop-up.
    void ShowDue() {
        if (IsComingSoonDue()) return ShowComingSoon();
        if (IsStartedDue()) return ShowStarted();
        if (IsSettlementDue()) Settle();
    }

    void End() {
        event->SetEnded();
        if (view) view->UpdateView();
    }
    void Settle() {
        switch (SettlementOf(pass)) {
            case PassSettlement::Nothing:
                return End();
            case PassSettlement::YourRewards:
                return ShowYourRewards(Merged(pass.CalculateUncollectedRewards()));
            case PassSettlement::LastChance:
                return ShowLastChance();
        }
    }
    Payouts Merged(const Payouts& payouts) const { return economy::Rewards().MergePayouts(payouts); }
    void ShowYourRewards(const Payouts& rewards) {
        popUps->ShowYourRewardsPopUp(rewards, [self = shared_from_this()] {
            TakeRewards(*self->event);
            self->End();
        });
    }
    void ShowLastChance() {
        auto self = shared_from_this();
        auto bought = std::make_shared<Payouts>();
        popUps->ShowLastChancePopUp(
            Merged(pass.CalculateUncollectedRewardsWithBattlePass()), pass.Config().ProductId,
            {.IsOnSale =
                 [self] {
                     return self->event->State() == UniqueEventState::Ending && !self->pass.IsPurchased();
                 },
             .PurchasedFast =
                 [self, bought] {
                     self->pass.Purchase();
                     *bought = TakeRewards(*self->event);
                 },
             .Purchased = [self, bought] { self->ShowYourRewards(*bought); },
             .Cancelled = [self] { self->Refuse(); }});
    }
    void Refuse() {
        const Payouts won = Merged(pass.CalculateUncollectedRewards());
        won.empty() ? End() : ShowYourRewards(won);
    }

    Ref<EventView> view;
    std::shared_ptr<UniqueEventWrapper> event;
    BattlePassModel pass;
    std::shared_ptr<IUniqueEventPopUps> popUps;
    Options options;
    frame::LastTime lastStarted, lastComingSoon;
    /// The player was away when the event ended.
    const bool isMetAtEnd = event->State() == UniqueEventState::Ending;
    engine::RoutineHandle waiting;
};

UniqueEventPopUpPresenter::UniqueEventPopUpPresenter(EventView& view,
                                                     std::shared_ptr<UniqueEventWrapper> event,
                                                     BattlePassModel pass,
                                                     std::shared_ptr<IUniqueEventPopUps> popUps,
                                                     Options options)
    : _flow(std::make_shared<Flow>(view, std::move(event), std::move(pass), std::move(popUps),
                                   std::move(options))) {
    view.Keep(view.TimeChanged.Subscribe([flow = _flow.get()](double seconds) { flow->ShowTime(seconds); }));
    view.Keep(view.TimeEnd.Subscribe([flow = _flow.get()] { flow->popUps->HidePopUps(); }));
}

void UniqueEventPopUpPresenter::TryShowAnyPopUp() {
    if (_flow->waiting.IsRunning() || !_flow->view || !_flow->view->IsRunning()) return;
    if (_flow->IsSettlementDue() && SettlementOf(_flow->pass) == PassSettlement::Nothing) return _flow->End();
    if (!_flow->IsAnythingDue()) return;
    auto show = [flow = _flow] { flow->ShowDue(); };
    // What was won while the player was away comes before all greetings, but one event on each visit is
    // enough.
    if (_flow->isMetAtEnd && _flow->IsSettlementDue() && ui::TryGoFirst())
        _flow->waiting = ui::ShowFirst(*_flow->view, std::move(show));
    else
        _flow->waiting = ui::GreetInTurn(
            *_flow->view, [flow = _flow] { return flow->IsAnythingDue(); }, std::move(show));
}

void UniqueEventPopUpPresenter::TryInteract() {
    switch (_flow->event->State()) {
        case UniqueEventState::Announcement:
            return _flow->ShowComingSoon();
        case UniqueEventState::Available:
            return _flow->options.OnStartEvent();
        case UniqueEventState::Ending:
            return _flow->Settle();
        case UniqueEventState::NotAvailable:
            return;
    }
}

void UniqueEventPopUpPresenter::UpdateTimeText(double seconds) {
    _flow->ShowTime(seconds);
}

void UniqueEventPopUpPresenter::TryShowLastChanceOrYourRewards() {
    _flow->Settle();
}

}  // namespace live
