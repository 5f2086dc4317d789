#pragma once

#include <string>

#include "content/catalogue/level_configs_container.h"
#include "ui/state_views.h"
#include "ui/widgets.h"

namespace content {
struct PreviewBundleInfo;
}

namespace menu {

/// A card with a book's name, picture and progress. A tap shows the picture in full. Cards are reused for
/// other books while a list scrolls: a late picture never appears on the wrong book, and earlier pictures are
/// released.
class BookCard : public engine::Component {
  public:
    /// What opens the book: the books before it, a delivery, or an event.
    enum class Kind { Core, Delivery, Event };
    enum class State { Empty, Closed, Opened, Complete };

    static BookCard& Create(engine::Node& parent, const engine::Placement& placement, Kind kind = Kind::Core);

    engine::Signal<BookCard&> Clicked;

    /// `index` is the book's position in its list, which chooses a delivery's skin.
    void Initialize(const std::string& stickerBookId, int index = 0);
    /// A place in a grid for which there is no book.
    void InitializeEmpty();
    /// Releases the picture and forgets the book.
    void Release();

    State GetState() const { return _state; }
    /// For owners with their own rules for opening books. Call it after Initialize.
    void SetState(State state);
    /// Null until the picture has arrived.
    const engine::Sprite& GetCurrentPreview() const { return _preview->GetSprite(); }
    const std::string& GetCurrentName() const { return _name->Text(); }

  protected:
    void OnEnabled() override;
    void OnResized() override { FitContents(); }
    void OnDestroyed() override { Release(); }

  private:
    void Build(Kind kind);
    void SwitchView(const content::StickerBookRepository& book);
    void FetchPreview();
    void ShowPreview(const content::PreviewBundleInfo& preview);
    void FitContents();

    Kind _kind = Kind::Core;
    State _state = State::Empty;
    ui::StateViews<State> _views;
    content::LevelInfoPtr _book, _requested;  ///< The shown book, and the one whose picture was requested.
    engine::Ref<engine::Panel> _paper;
    engine::Ref<engine::Picture> _preview, _deliveryIcon;
    engine::Ref<engine::Node> _loadingView, _startButton, _lock, _check;
    engine::Ref<engine::Label> _name, _closedInfo;
    engine::Ref<ui::ProgressBar> _progress;
};

/// Lets a card open its book's event. The events fill this in at start-up.
struct EventBooks {
    static std::function<bool(const std::string&stickerBookId)> IsCanStartEvent, TryStartEvent;
};

}  // namespace menu
