#pragma once

#include <string>

#include "content/catalogue/level_configs_container.h"
#include "ui/state_views.h"
#include "ui/widgets.h"

namespace content {
struct PreviewBundleInfo;
}

namespace menu {

/// The book's name, picture and progress on a card that one taps to see the picture in full. The same card
/// shows one book after another while a list scrolls: a picture that arrives late never lands on the wrong
/// book, and the one before is given back.
class BookCard : public engine::Component {
  public:
    /// What opens the book: those before it, a delivery, an event.
    enum class Kind { Core, Delivery, Event };
    enum class State { Empty, Closed, Opened, Complete };

    static BookCard& Create(engine::Node& parent, const engine::Placement& placement, Kind kind = Kind::Core);

    engine::Signal<BookCard&> Clicked;

    /// The index is the book's in its list: deliveries take their looks in turn.
    void Initialize(const std::string& stickerBookId, int index = 0);
    /// A place in a grid for which there is no book.
    void InitializeEmpty();
    /// Gives the picture back and forgets the book.
    void Release();

    State GetState() const { return _state; }
    /// For owners who open their books in their own way; after Initialize.
    void SetState(State state);
    /// Null until it has arrived.
    const engine::Sprite& GetCurrentPreview() const { return _preview->GetSprite(); }
    const std::string& GetCurrentName() const { return _name->Text(); }

  protected:
    void OnEnabled() override;
    void OnResized() override { FitPreview(); }
    void OnDestroyed() override { Release(); }

  private:
    void Build(Kind kind);
    void SwitchView(const content::StickerBookRepository& book);
    void FetchPreview();
    void ShowPreview(const content::PreviewBundleInfo& preview);
    void FitPreview();

    Kind _kind = Kind::Core;
    State _state = State::Empty;
    ui::StateViews<State> _views;
    content::LevelInfoPtr _book, _requested;  ///< Shown, and whose picture was asked for.
    engine::Ref<engine::Panel> _paper;
    engine::Ref<engine::Picture> _preview, _deliveryIcon;
    engine::Ref<engine::Node> _loadingView, _startButton;
    engine::Ref<engine::Label> _name;
    engine::Ref<ui::ProgressBar> _progress;
};

/// The books of events are opened by their event, which fills this in.
struct EventBooks {
    static std::function<bool(const std::string&stickerBookId)> IsCanStartEvent, TryStartEvent;
};

}  // namespace menu
