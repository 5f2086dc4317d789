/*
 * Draws an event with its own board as an icon, a widget or a card. Build lays out each view once
 * and asks for its pictures, which may arrive later; UpdateView then refreshes the progress. Icon
 * and widget also offer the event's pop-ups and, for special kinds, a counter of special energy. A
 * drop reaches that counter through the event's Gained signal, flies to the icon and is shown when
 * it lands.
 */
#include "events/event_board/board_event_views.h"

#include "events/event_board/board_event.h"
#include "live/pass_event_view.h"

namespace events {

using namespace live;
using engine::Node;
using frame::Service;
namespace Place = engine::Place;
namespace Theme = ui::Theme;

namespace {

/// The common part of icon, widget and card: the pictures and the player's progress.
template <class Base>
class BoardEventPlace : public Base {
  public:
    // The finished stickers are credited to the pass first, so that the progress and the base view
    // are drawn from the updated pass.
    void UpdateView() override {
        Board().CountFinishedAtEnd();
        ShowProgress();
        Base::UpdateView();
    }

  protected:
    // Stays empty for the icon; widget and card override it.
    virtual void ShowProgress() {}
    BoardEventWrapper& Board() const { return this->template Event<BoardEventWrapper>(); }
    const Theme::Candy& Candy() const { return Board().Kind().IsSpecial() ? Theme::Yellow : Theme::Purple; }
    bool IsPreview() const { return Board().IsPreviewActive(); }

    // The hourglass has to be set before the request, because GetIcon may call back at once and
    // the placeholder would then cover the real icon. If no icon comes, the hourglass stays.
    void FetchIcon() {
        this->SetIcon(engine::Sprites::Get("hourglass"));  // until the event's own has arrived
        Board().GetIcon([self = engine::Ref<BoardEventPlace>(this)](const engine::Sprite& icon) {
            if (self && icon) self->SetIcon(icon);
        });
    }
    /// Puts the event's pattern in this colour behind everything else.
    void FetchGround(const engine::Color& color) {
        Board().GetGround([self = engine::Ref<BoardEventPlace>(this), color](const engine::Sprite& ground) {
            if (self) self->SetGround(ground, color);
        });
    }
    /// Shows the progress in the present book. At the event's end the view says that rewards wait.
    void ShowBookProgress() {
        if (this->CalculateCurrentUIState() == MiniEventUIState::EndHasRewards)
            return this->SetProgress(1, "Collect!");
        // An event that will begin anew shows an empty bar and "New!" instead of its finished
        // books.
        const auto book =
            Board().IsToReturn() ? BookProgress() : Board().ProgressOf(Board().TargetStickerBookId());
        this->SetProgress(book.Fraction, book.Text);
    }
};

/// The icon and the widget, which stand on a board: special energy falls into them there.
template <class Base>
class BoardEventNeighbour : public BoardEventPlace<PassEventView<Base>> {
  public:
    void UpdateView() override {
        // _energy is null for ordinary kinds, which never call CatchEnergy.
        if (_energy) ShowEnergy();
        BoardEventPlace<PassEventView<Base>>::UpdateView();
    }

  protected:
    /// The special energy stands in the given place.
    void Begin(const engine::Placement& energy) {
        // The cast isn't tested, so these views may be added only for a BoardEventWrapper. The
        // pop-ups' closures share ownership of the event and keep it alive.
        auto event = std::dynamic_pointer_cast<BoardEventWrapper>(this->EventPointer());
        auto options = event->PopUpRules();
        // Starting from a pop-up takes the same way as a tap on the card, so TryStartEvent checks
        // again whether the event can start.
        options.OnStartEvent = [event] { event->TryStartEvent(); };
        this->AddPopUps(EventPopUps([event] { return event->Skin(); }), std::move(options));
        this->FetchIcon();
        if (event->Kind().IsSpecial()) CatchEnergy(energy);
    }
    bool IsReadyForPopUps() const override { return !this->IsPreview(); }

  private:
    void CatchEnergy(const engine::Placement& place) {
        Node& pill = ui::AddPanel(this->GetNode(), place, Theme::Pill()).GetNode();
        ui::AddPicture(pill, "energy_special", {-28, 2}, engine::Vec2(40));
        _energy = ui::AddText(pill, "", Place::Center({18, 2}, {60, 42}), Theme::Text(Theme::Small));
        // Other gains of special energy are shown at once, but not while a drop is flying. With 5
        // energy and a drop of 2, the label stays at 5 during the flight, though the service
        // already has 7, and shows 7 on landing.
        this->Keep(Service<economy::IEnergyService>().EnergyIncreased.Subscribe([this](auto type) {
            if (type == economy::EnergyType::Special && _inFlight == 0) ShowEnergy();
        }));
        this->Keep(this->Board().Gained.Subscribe(
            [this](int energy, engine::Vec2 from) { ShowDrop(energy, from); }));
    }
    void ShowEnergy() {
        _energy->SetText(
            std::to_string(Service<economy::IEnergyService>().GetEnergy(economy::EnergyType::Special)));
    }
    void ShowDrop(int energy, engine::Vec2 from) {
        // Counted before the flight starts, so that the payout that follows finds the label held
        // back.
        ++_inFlight;
        this->FlyHere({economy::IAPPayoutType::energy_special, energy, ""}, from, this->Icon().GetNode(),
                      [this] {
                          --_inFlight;
                          UpdateView();
                      });
        this->OnNeedAutoScrollToMe.Raise();
    }

    engine::Ref<engine::Label> _energy;
    int _inFlight = 0;  ///< Drops that have still to land here before they are counted.
};

// Only the special kind raises its icon; it is also the kind whose tile carries the energy
// counter.
class BoardEventIcon : public BoardEventNeighbour<BaseUniqueEventView> {
    void Build() override {
        Tile(Candy());
        if (Board().Kind().IsSpecial()) RaiseIcon();
        Begin(Place::Center({0, -10}, {108, 44}));
    }
};

class BoardEventWidget : public BoardEventNeighbour<BaseMiniEventSection> {
    void ShowProgress() override { ShowBookProgress(); }
    void Build() override {
        Strip();
        AddTitle(Board().Title(), Candy(), {});
        const EventBoardLook look = Board().Look();
        // The style is copied and only its two colours are replaced, so the strip keeps its other
        // properties. The top is halfway to white: a channel of 0.2 becomes 0.6.
        engine::PanelStyle ground = GetNode().Get<engine::Panel>()->Style();
        ground.top = engine::Lerp(look.EmitterColor, engine::White, 0.5f);
        ground.bottom = look.EmitterColor;
        GetNode().Get<engine::Panel>()->SetStyle(ground);
        FetchGround(look.Color);
        Begin(Place::At({0, 0}, {-8, -12}, {104, 46}));
    }
};

// Unlike icon and widget, the card has no pop-ups or energy counter, so it fetches its pictures
// itself instead of calling Begin.
class BoardEventCard : public BoardEventPlace<EventSection> {
    void ShowProgress() override { ShowBookProgress(); }
    void Build() override {
        Card(Board().Title(), Candy());
        const engine::Color color = Board().Look().Color;
        SetColors({engine::Lerp(color, engine::White, 0.35f), color}, Theme::Text(Theme::Title));
        FetchIcon();
        FetchGround(engine::White);
    }
    void TryInteract() override {
        // An event that is ending can't be played, so the tap leads to the main board. The cast to
        // void drops the result of TryStartEvent and gives both branches the same type.
        Board().State() == UniqueEventState::Ending ? GoToMainBoard() : void(Board().TryStartEvent());
    }
};

}  // namespace

// The view classes are local to this namespace block; BoardEventKind hands out these functions as
// pointers instead.
EventView& AddBoardEventIcon(Node& node) {
    return node.Add<BoardEventIcon>();
}
EventView& AddBoardEventCard(Node& node) {
    return node.Add<BoardEventCard>();
}
EventView& AddBoardEventWidget(Node& node) {
    return node.Add<BoardEventWidget>();
}

}  // namespace events
