#pragma once

#include <string>
#include <vector>

#include "engine/layout.h"
#include "menu/book_card.h"
#include "ui/recycling_layout.h"

namespace menu {

/// The books behind one tab of the gallery, two side by side in each of the page's columns. It is put
/// together when it is first seen, and begins at the first open book.
class GalleryList : public engine::Component {
  public:
    static constexpr float ColumnWidth = 956, ColumnGap = 38;

    GalleryList(content::IdsKey idsKey, BookCard::Kind kind, int columns)
        : _idsKey(idsKey), _kind(kind), _columns(columns) {}
    engine::Signal<BookCard&> CardClicked;
    content::IdsKey IdsKey() const { return _idsKey; }
    engine::Scroll& Scroll() const { return *_scroll; }
    /// The window onto the rows. Call it right after the list was created, before the list is shown.
    GalleryList& AddScroll();

  protected:
    void OnCreated() override;
    const std::vector<std::string>& Ids() const;
    /// -1 when no book is both open and unfinished.
    int FirstOpenBook() const;
    BookCard& AddCard(engine::Node& parent, const engine::Placement& placement);
    int Columns() const { return _columns; }

  private:
    class Row;
    content::IdsKey _idsKey;
    BookCard::Kind _kind;
    int _columns;
    engine::Ref<engine::Scroll> _scroll;
};

}  // namespace menu
