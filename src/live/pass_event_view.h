#pragma once

#include <optional>

#include "live/event_presenter.h"
#include "live/event_views.h"

namespace live {

/// The icon or widget of an event with a pass. It greets the players, answers their taps, and settles the
/// pass when the event is over:
///
///     class LanternWidget : public PassEventView<BaseMiniEventSection> {
///         void Build() override {
///             Strip("lantern");
///             AddPopUps(EventPopUps(EventSkin{.Title = "Lanterns", .Sprite = "lantern"}),
///                       {.StartedKey = "lanterns_started",
///                        .ComingSoonKey = "lanterns_coming_soon",
///                        .OnStartEvent = [self = Ref<LanternWidget>(this)] {
///                            if (self) self->ShowPass();
///                        }});
///         }
///     };
///
/// OnStartEvent is called at each tap while the event runs, and from the greeting. BattlePassView is the
/// window of the pass.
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
