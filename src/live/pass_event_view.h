#pragma once

#include <optional>

#include "live/event_presenter.h"
#include "live/event_views.h"

namespace live {

/// The icon or widget of an event with a pass. It greets the players, answers their taps, and settles the
/// pass when the event is over:
///
///     class StoryWidget : public PassEventView<BaseMiniEventSection> {
///         void Build() override {
///             Strip("book");
///             AddPopUps(EventPopUps(EventSkin{...}), {.StartedKey = ..., .OnStartEvent = ...});
///         }
///     };
template <class Base>
class PassEventView : public Base {
  public:
    void UpdateView() override {
        Base::UpdateView();
        if (IsReadyForPopUps()) _presenter->TryShowAnyPopUp();
    }

  protected:
    /// Every Build calls it once.
    void AddPopUps(EventPopUps popUps, UniqueEventPopUpPresenter::Options options) {
        const auto& event = this->EventPointer();
        _presenter.emplace(*this, event, BattlePassModel(*event->Pass()),
                           std::make_shared<EventPopUps>(std::move(popUps)), std::move(options));
    }
    /// While this is false, the event neither greets players nor answers taps.
    virtual bool IsReadyForPopUps() const { return true; }
    void TryInteract() override {
        if (IsReadyForPopUps()) _presenter->TryInteract();
    }

  private:
    std::optional<UniqueEventPopUpPresenter> _presenter;
};

}  // namespace live
