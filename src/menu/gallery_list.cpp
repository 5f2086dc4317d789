/*
 * Lays the books out in rows of cards and builds only as many rows as the window needs, which the
 * layout moves and hands back with a new Index while the list scrolls. The update handler turns
 * that Index into books and initializes the row's cards again. Taps on the cards are passed on
 * through CardClicked.
 */
#include "menu/gallery_list.h"

#include <algorithm>

#include "menu/menu_page.h"
#include "ui/scroll_bar.h"

namespace menu {

using namespace engine;
using namespace ui;
using frame::Service;

namespace {

constexpr int RowsCount = 6, MinCountForScrollBar = 10;
constexpr Vec2 CardSize{438, 560};
constexpr float Gap = GalleryList::ColumnGap, AboveFirstRow = 40, BelowLastRow = 300;

}  // namespace

class GalleryList::Row : public Component, public ILayoutItem {
  public:
    Node& RectTransform() const override { return GetNode(); }
    std::vector<Ref<BookCard>> Sections;
};

// OnCreated uses the scroll without a check whenever there are books, so it has to exist by then.
GalleryList& GalleryList::AddScroll() {
    _scroll = GetNode().AddChild("Scroll", Place::Fill()).Add<engine::Scroll>(Axis::Vertical);
    return *this;
}

const std::vector<std::string>& GalleryList::Ids() const {
    return content::Catalogue().GetIds(_idsKey);
}

int GalleryList::FirstOpenBook() const {
    auto& catalogue = content::Catalogue();
    const auto open = std::ranges::find_if(Ids(), [&](const std::string& id) {
        const auto book = catalogue.GetRepository(id);
        return book.IsStickerBookOpened() && !book.IsStickerBookComplete();
    });
    return open == Ids().end() ? -1 : int(open - Ids().begin());
}

BookCard& GalleryList::AddCard(Node& parent, const Placement& placement) {
    auto& card = BookCard::Create(parent, placement, _kind);
    card.Clicked.SubscribeForever([this](BookCard& clicked) { CardClicked.Raise(clicked); });
    return card;
}

void GalleryList::OnCreated() {
    if (Ids().empty()) {
        AddEmptyView(GetNode(), "books", "New books are on their way!");
        return;
    }
    // Rounds up: 10 books with 4 in a row need (10 + 3) / 4 = 3 rows.
    const int inRow = 2 * _columns, rows = (int(Ids().size()) + inRow - 1) / inRow;
    auto& layout = GetNode().Add<RecyclingLayout>(
        *_scroll,
        RecyclingLayout::Options{
            .itemSize = CardSize.y, .spacing = Gap, .startOffset = AboveFirstRow, .endOffset = BelowLastRow});
    // Subscribed before the layout is filled, so that no update raised meanwhile is missed.
    layout.OnUpdate.SubscribeForever([this](ILayoutItem& item) {
        // The cast holds because the layout is given nothing but Rows.
        const auto& sections = static_cast<Row&>(item).Sections;
        for (size_t i = 0; i < sections.size(); ++i) {
            // With 4 cards in a row, row 2 holds books 8 to 11; if there are only 10 books, its
            // last two cards are hidden.
            const size_t book = size_t(item.Index) * sections.size() + i;
            sections[i]->GetNode().SetActive(book < Ids().size());
            if (book < Ids().size()) sections[i]->Initialize(Ids()[book], int(book));
        }
    });
    std::vector<ILayoutItem*> items;
    for (int i = 0; i < std::min(RowsCount, rows); ++i) {
        auto& row = _scroll->Content().AddChild("Row", Place::Center({}, {0, CardSize.y})).Add<Row>();
        for (int j = 0; j < inRow; ++j) {
            // Centres the row: two cards stand at -238 and 238, which is half of 438 + 38 to
            // either side.
            const float x = (float(j) - float(inRow - 1) / 2) * (CardSize.x + Gap);
            row.Sections.push_back(AddCard(row.GetNode(), Place::Center({x, 0}, CardSize)));
        }
        items.push_back(&row);
    }
    layout.Initialize(rows);
    layout.SetDynamic(std::move(items));
    // The layout counts rows, not books: with 4 in a row, open book 9 is in row 2.
    if (const int open = FirstOpenBook(); open >= 0) layout.AutoScrollToActualGroup(open / inRow);
    if (int(Ids().size()) >= MinCountForScrollBar)
        AddScrollBar(GetNode(), {{1, 0}, {1, 1}, {1, 0.5f}, {-17, 0}, {14, -80}}, *_scroll);
}

}  // namespace menu
