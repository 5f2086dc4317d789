#pragma once

#include <string>
#include <vector>

#include "engine/layout.h"
#include "menu/book_card.h"
#include "ui/recycling_layout.h"

namespace menu {

/// The books behind one tab of the gallery, in rows of two. It is put together when it is first seen, and
/// begins at the first open book.
class GalleryList : public engine::Component {
  public:
    static constexpr float Width = 956;

    GalleryList(content::IdsKey idsKey, BookCard::Kind kind) : _idsKey(idsKey), _kind(kind) {}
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

  private:
    class Row;
    content::IdsKey _idsKey;
    BookCard::Kind _kind;
    engine::Ref<engine::Scroll> _scroll;
};

}  // namespace menu
