#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "economy/iap_payout.h"
#include "frame/timers.h"
#include "live/event_wrapper.h"
#include "ui/multi_text.h"

namespace live {

using engine::Node;
using engine::Vec2;

/// What a view shows at this moment; its parts may be seen in several of these.
enum class MiniEventUIState {
    None = 0,
    Announcement = 1,
    Available = 2,
    EndNoRewards = 4,
    Preview = 8,  ///< The player's level is still too low.
    EndHasRewards = 16,
    Ending = EndNoRewards | EndHasRewards,
    Always = 31
};
constexpr MiniEventUIState operator|(MiniEventUIState a, MiniEventUIState b) {
    return MiniEventUIState(int(a) | int(b));
}

/// What the player sees of a live event. It shows the parts that belong to the event's present state, counts
/// down to the next one, and hides when the event is over. Each kind of event derives its icon, widget and
/// card from BaseUniqueEventView, BaseMiniEventSection and EventSection below, which bring the shape and the
/// common parts, and adds what is its own:
///
///     class RaceMiniEventSection : public BaseMiniEventSection {
///         void Build() override { Strip("race"); }
///         void UpdateView() override;   // calls the base
///         void TryInteract() override { Event<RaceEventWrapper>().TryStartEvent(); }
///     };
///
/// An event's three views stand together in its *_event_views.cpp. The icon and the widget of an event with a
/// pass derive from PassEventView.
class EventView : public engine::Component {
  public:
    /// The state that the view shows has ended.
    engine::Signal<> TimeEnd;
    /// It has hidden itself for good.
    engine::Signal<> OnBeenDestroyed;
    /// Something happened that the player should see: the strip scrolls here.
    engine::Signal<> OnNeedAutoScrollToMe;

    /// Builds and shows the view. Its node is inactive until then.
    void Initialize(std::shared_ptr<UniqueEventWrapper> event);
    /// Raised once a second while the view is seen, with the seconds left to the next state.
    engine::Signal<double> TimeChanged;

    /// Called when the view is shown, when the event's state changes, and by the view itself when anything
    /// else that it shows has changed.
    virtual void UpdateView();
    /// A tap. Players whose level is too low are told so.
    void Interact();
    UniqueEventWrapper& Event() const { return *_event; }

  protected:
    /// Makes the view's parts. Called once, before the first UpdateView.
    virtual void Build() = 0;
    virtual void TryInteract() {}
    virtual MiniEventUIState CalculateCurrentUIState() const;
    virtual std::string GetTimerText(double secondsLeft) const;
    virtual void UpdateTimeText();

    template <class T>
    T& Event() const {
        return dynamic_cast<T&>(*_event);
    }
    const std::shared_ptr<UniqueEventWrapper>& EventPointer() const { return _event; }
    MiniEventUIState ShownState() const { return _shownState; }

    /// The part is seen in these states only.
    Node& ShowIn(MiniEventUIState states, Node& part);
    /// The label shows the time that is left.
    void AddTimerText(engine::Label& label) { _timerTexts.push_back(label); }
    void SetNotification(Node& badge) { _notification = badge; }
    /// Players whose level is too low see the picture darkened.
    void DarkenInPreview(Node& picture);
    void BringNotificationToTop() { _notification->MoveToTop(); }
    /// Puts a picture behind everything, over the plain colour.
    void SetGround(const engine::Sprite& sprite, const engine::Color& tint = engine::White);
    /// Makes the whole view answer taps.
    void MakeButton();

    /// Shows a reward that was already granted: it flies from a place in the world to the target, which
    /// welcomes each piece with a little jump. `icon` replaces the reward's own picture.
    void FlyHere(const economy::IAPPayout& payout, Vec2 from, Node& target, std::function<void()> landed,
                 engine::Sprite icon = {}, std::optional<engine::Color> trail = {});
    /// A badge for the level of the event's pass, with its middle at this position.
    void AddLevel(Vec2 position, float size = 50);
    void SetLevel(std::string_view level) { _level->SetText(level); }

    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void Hide();
    void EndState();
    std::shared_ptr<UniqueEventWrapper> _event;
    std::vector<std::pair<MiniEventUIState, engine::Ref<Node>>> _parts;
    std::vector<engine::Ref<engine::Label>> _timerTexts;
    engine::Ref<Node> _notification;
    engine::Ref<engine::Label> _level;
    engine::Ref<Node> _ground;
    frame::TimeSaveTimer _changeStateTimer{*this, 1};
    engine::Connection _unPause;
    MiniEventUIState _shownState = MiniEventUIState::None;
};

/// The icon beside a board: a coloured tile with a picture, and the time below it.
class BaseUniqueEventView : public EventView {
  public:
    void SetIcon(engine::Sprite sprite) { _icon->SetSprite(std::move(sprite)); }
    engine::Picture& Icon() const { return *_icon; }

  protected:
    void Tile(const ui::Theme::Candy& candy, std::string_view icon = "");
    /// Makes the picture smaller, so that something else can stand below it.
    void RaiseIcon();
    /// A progress bar below the picture, for an event with a goal.
    void AddBar();
    void SetProgress(float progress, std::string_view text);
    std::string GetTimerText(double secondsLeft) const override;

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<ui::ProgressBar> _bar;
};

/// The widget in a board's strip of events: a picture, the player's progress, and the time.
class BaseMiniEventSection : public EventView {
  public:
    static constexpr Vec2 Size{322, 126};
    void SetIcon(engine::Sprite sprite) { _icon->SetSprite(std::move(sprite)); }
    engine::Picture& Icon() const { return *_icon; }

  protected:
    /// With a progress bar, or with the text alone for an event without a goal.
    void Strip(std::string_view icon = "", bool hasBar = true);
    /// For an event in its own colours: they tint the widget, and its name hangs over the upper edge. A long
    /// name makes the widget wider; `pictures` is the room that the structure needs beside the text.
    ui::MultiTextWithStructure& AddTitle(std::string_view title, const ui::Theme::Candy& candy,
                                         const ui::MultiTextStructure& structure, float pictures = 0);
    void SetProgress(float progress, std::string_view text);
    Node& Bar() const { return _bar->GetNode(); }

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<ui::ProgressBar> _bar;
    engine::Ref<engine::Label> _text, _time;
};

/// The card on the menu's events page: a coloured card with a title, a picture, progress and time.
class EventSection : public EventView {
  public:
    static constexpr Vec2 Size{936, 330};
    void SetIcon(engine::Sprite sprite) { _icon->SetSprite(std::move(sprite)); }
    engine::Picture& Icon() const { return *_icon; }

  protected:
    void Card(std::string_view title, const ui::Theme::Candy& candy, std::string_view icon = "",
              bool hasBar = true);
    void SetTitle(std::string_view title) { _title->SetText(title); }
    void SetColors(const ui::Theme::Candy& candy, engine::TextStyle title);
    /// Leads to the main board, where the event opens as if the player had tapped it there.
    void GoToMainBoard() const;
    void SetProgress(float progress, std::string_view text);
    Node& Bar() const { return _bar->GetNode(); }
    /// A plate for a time of the event's own.
    engine::Label& AddTime(Vec2 position, float width);
    /// Empty while the event is ending, when the card shows no time.
    std::string GetTimerText(double secondsLeft) const override;
    void UpdateTimeText() override;

  private:
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _title, _text, _time;
    engine::Ref<ui::ProgressBar> _bar;
};

/// For an EventKind.
template <class T>
EventView& View(Node& node) {
    return node.Add<T>();
}

/// The event as long as the player's level is too low for it; else null.
const PreviewableUniqueEventWrapper* AsPreview(const UniqueEventWrapper& event);

enum class EventPlace { Icon, Card, Widget };
/// Whether the event may be seen there now. Without trusted time no event is seen anywhere.
bool IsEventSeen(const UniqueEventWrapper& event, EventPlace place);
/// Starts the event if it was not yet, and adds its view to the parent. Null when there is nothing to see, or
/// when the event fails to build it, which harms no other.
EventView* TryCreateEventView(const std::shared_ptr<UniqueEventWrapper>& event, EventPlace place,
                              Node& parent);

}  // namespace live
