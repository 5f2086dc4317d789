/*
 * Builds a card's nodes once in Build and then refills them for one book after another, so what
 * depends on the book is set outside Build. Initialize reads the progress from the catalogue, lets
 * SwitchView choose the state and asks the preview service for a picture, which goes to
 * ShowPreview when it arrives. _book is the book on show and _requested the one the service was
 * asked for. Release hands the request back before the card turns to another book.
 */
#include "menu/book_card.h"

#include <algorithm>

#include "content/catalogue/level_data.h"
#include "content/packs/preview_loader.h"
#include "core/deliveries/delivery_skins.h"
#include "frame/math_utils.h"
#include "frame/remote_time.h"
#include "ui/idle.h"

namespace menu {

using namespace engine;
using namespace ui;
using frame::Service;

// Until these are replaced the answer is no, so an event card shows its book as closed, or as
// complete, and has no start button.
std::function<bool(const std::string&)> EventBooks::IsCanStartEvent = [](const auto&) { return false; };
std::function<bool(const std::string&)> EventBooks::TryStartEvent = [](const auto&) { return false; };

namespace {

constexpr float Frame = 18, NameHeight = 66, Radius = 24;
constexpr Color ClosedInk = Color::Hex(0x3d6470), Frost = Color::Hex(0xc9e4de, 0.72f);

const char* ClosedInfo(BookCard::Kind kind) {
    return kind == BookCard::Kind::Event ? "You can complete it later"
                                         : "Complete earlier stickerbooks to unlock";
}

content::IPreviewLoaderService& Previews() {
    return Service<content::IPreviewLoaderService>();
}

}  // namespace

BookCard& BookCard::Create(Node& parent, const Placement& placement, Kind kind) {
    auto& card = parent.AddChild("BookCard", placement).Add<BookCard>();
    card.Build(kind);
    return card;
}

void BookCard::Build(Kind kind) {
    _kind = kind;
    Node& card = GetNode();
    _paper = card.Add<Panel>(Theme::Card());
    // An empty card has no book, so a tap on it raises nothing.
    card.Add<ScaleButton>([this] {
        if (_book) Clicked.Raise(*this);
    });

    // FitContents subtracts these same margins to find the room for the picture, so both places
    // have to change together.
    Node& frame = card.AddChild("Frame", Place::Fill(Frame, NameHeight, Frame, Frame));
    frame.Add<Mask>(Radius);
    _preview = AddPicture(frame, Sprite(), {}, Vec2(100));
    _loadingView = AddPicture(frame, "hourglass", {}, Vec2(96)).GetNode();
    _loadingView->Add<IdleMotion>(Swing(14, 0.6f));

    Node& closed = frame.AddChild("Closed", Place::Fill());
    closed.Add<Panel>(PanelStyle{.top = Frost, .bottom = Frost, .radius = 0});
    _lock = AddPicture(closed, "lock", {}, Vec2(120)).GetNode();
    _closedInfo = AddText(closed, ClosedInfo(kind), Place::Fill(), Theme::Text(33, ClosedInk));

    TextStyle style = Theme::Text(Theme::Body);
    style.lineSpacing = 0.85f;
    _name = AddText(card, "", Place::BottomStrip(NameHeight), style);

    Node& check = AddPanel(card, Place::At({1, 1}, {14, 14}, Vec2(84)), Theme::Badge(Theme::Green)).GetNode();
    AddPicture(check, "check", {0, 2}, Vec2(54));
    _check = check;
    Node& progress = AddPanel(card, Place::At({1, 1}, {14, 18}, {204, 68}), Theme::Pill()).GetNode();
    _progress = AddProgressBar(progress, Place::Fill(6, 6, 6, 6), Theme::Green, Theme::Small);

    // No view is registered for Empty.
    _views.Add(closed, {State::Closed}).Add(progress, {State::Opened}).Add(check, {State::Complete});
    if (kind == Kind::Delivery) {
        Node& badge =
            AddPanel(card, Place::At({0, 1}, {-12, 14}, Vec2(100)), Theme::Badge(Theme::Yellow)).GetNode();
        _deliveryIcon = AddPicture(badge, "delivery", {0, 2}, Vec2(72));
    }
    if (kind == Kind::Event) {
        auto& start = AddButton(card, Place::At({0.5f, 0}, {0, NameHeight + 20}, {300, 104}), Theme::Green,
                                "Start", [this] {
                                    if (_book) EventBooks::TryStartEvent(_book->Id);
                                });
        _startButton = start.GetNode();
    }
    FitContents();
    InitializeEmpty();
}

// Release also clears _book, so it has to run before the new book is stored. For the same book it
// is skipped and the request stays.
void BookCard::Initialize(const std::string& stickerBookId, int index) {
    auto& catalogue = content::Catalogue();
    const content::LevelInfoPtr book = catalogue.GetInfo(stickerBookId);
    if (book != _book) Release();
    _book = book;
    if (!book) return InitializeEmpty();

    const auto repository = catalogue.GetRepository(stickerBookId);
    // At least 1, so that the division below holds for a book whose stickers are not known yet.
    // With 5 of 20 opened the bar stands at 0.25 and reads "5/20".
    const int opened = repository.OpenedStickersCount(), count = std::max(1, repository.StickersCount());
    _name->SetText(book->LevelName);
    if (_deliveryIcon) _deliveryIcon->SetSprite(core::GetDeliverySkin(index).ReadyIcon());
    _progress->SetProgress(repository.IsStickerBookComplete() ? 1 : float(opened) / float(count), 0);
    // The number of stickers is known only after the book was loaded once.
    _progress->SetText(count == 1 ? "New!" : std::to_string(opened) + "/" + std::to_string(count));
    // The state comes before the picture, because ShowPreview picks the coloured or the white one
    // by it.
    SwitchView(repository);
    // A card that is not running leaves the request to OnEnabled.
    if (IsRunning()) FetchPreview();
}

void BookCard::InitializeEmpty() {
    Release();
    _state = State::Empty;
    _name->SetText("");
    _views.Show(_state);
    _paper->SetStyle(Theme::ClosedCard());
    _loadingView->SetActive(false);
    if (_startButton) _startButton->SetActive(false);
}

// An event's book is open only while its event can be started, which also needs a trusted clock.
// Being complete outranks both, but the start button goes by isStartable alone.
void BookCard::SwitchView(const content::StickerBookRepository& book) {
    const bool isStartable =
        _kind == Kind::Event && frame::IsTimeTrusted() && EventBooks::IsCanStartEvent(book.Id());
    const bool isOpened = _kind == Kind::Event ? isStartable : book.IsStickerBookOpened();
    SetState(book.IsStickerBookComplete() ? State::Complete : isOpened ? State::Opened : State::Closed);
    if (_startButton) _startButton->SetActive(isStartable);
}

void BookCard::SetState(State state) {
    _state = state;
    _views.Show(_state);
    const bool isClosed = _state == State::Closed;
    _paper->SetStyle(isClosed ? Theme::ClosedCard() : Theme::Card());
    // Changes a copy of the present style, which keeps the size and line spacing from Build.
    TextStyle name = _name->Style();
    name.color = isClosed ? ClosedInk : Theme::Ink;
    _name->SetStyle(name);
}

// An event may have begun or ended while the card was hidden, so its state is worked out again.
// The picture is requested only if Initialize has not done so.
void BookCard::OnEnabled() {
    if (!_book) return;
    if (_kind == Kind::Event) SwitchView(content::Catalogue().GetRepository(_book->Id));
    if (!_requested) FetchPreview();
}

void BookCard::FetchPreview() {
    _loadingView->SetActive(true);
    _preview->GetNode().SetActive(false);
    // Set before the call, so that the check in the callback holds even if the answer comes at
    // once. The callback drops an answer when the card is gone or has moved on to another book.
    _requested = _book;
    Previews().GetInfo(_book, [self = Ref<BookCard>(this), book = _book](const auto& preview) {
        if (self && self->_requested == book) self->ShowPreview(preview);
    });
}

void BookCard::ShowPreview(const content::PreviewBundleInfo& preview) {
    const Sprite& sprite = _state == State::Complete ? preview.Color : preview.White;
    // Without a sprite the hourglass stays.
    if (!sprite) return;
    _preview->SetSprite(sprite);
    _preview->GetNode().SetActive(true);
    _loadingView->SetActive(false);
    FitContents();
}

// Fits the card's contents to its size; runs again when the card is resized and when a picture
// arrives, since the picture's size depends on its pixels. A card of 300 by 222 leaves a room of
// 264 by 138: neither high nor wide, so the lock is about 86 in size and stands alone, and the
// badges shrink to 300 / 380, about 0.79.
void BookCard::FitContents() {
    const Vec2 card = GetNode().Rect().Size(), room = card - Vec2(2 * Frame, Frame + NameHeight);
    // The text stands below the lock, or beside it in a low card. A small one has room for the lock alone.
    const bool isHigh = room.y > 300, isWide = room.x > 360;
    const float lock = isHigh ? 120 : room.y * 0.62f;
    _lock->SetPlacement(isHigh   ? Place::Center({0, 70}, Vec2(lock))
                        : isWide ? Place::At({0, 0.5f}, {24, 0}, Vec2(lock))
                                 : Place::Center({}, Vec2(lock)));
    _closedInfo->GetNode().SetActive(isHigh || isWide);
    _closedInfo->GetNode().SetPlacement(isHigh ? Place::Center({0, -64}, {std::min(372.0f, room.x), 130})
                                               : Place::Fill(lock + 32, 14, 14, 14));
    // A long name takes two lines in a narrow card.
    constexpr float Narrow = 380;
    const float bottom = card.x < Narrow ? 12 : 4, height = card.x < Narrow ? 46 : NameHeight - 4;
    _name->GetNode().SetPlacement({{0, 0}, {1, 0}, {0.5f, 0}, {0, bottom}, {-2 * Frame, height}});
    const float badges = std::clamp(card.x / Narrow, 0.7f, 1.0f);
    _check->SetScale(badges);
    _progress->GetNode().Parent()->SetScale(badges);
    if (const Sprite& sprite = _preview->GetSprite())
        _preview->GetNode().SetSize(frame::MathUtils::CalculateRectForCoverAnotherRect(room, sprite->pixels));
}

void BookCard::Release() {
    // Clearing _requested first means that each request is unloaded once and that a late answer no
    // longer matches.
    if (auto requested = std::exchange(_requested, nullptr)) Previews().TryUnload(requested);
    _book = nullptr;
    // This also runs when the card is destroyed, so the picture may not be there.
    if (!_preview) return;
    _preview->SetSprite(nullptr);
    _preview->GetNode().SetActive(false);
}

}  // namespace menu
