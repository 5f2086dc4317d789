/*
 * Puts the three lists of books behind tabs on a sheet whose number of columns can change. A list
 * is laid out for a fixed number of columns, so each change throws the lists away and AddLists
 * builds them again, while the tabs and the large picture stay.
 */
#include "menu/gallery_page.h"

#include "menu/preview_picture.h"
#include "menu/staged_gallery_list.h"

namespace menu {

using namespace engine;
using namespace ui;
using content::IdsKey;

namespace {

constexpr float TabsFromTop = 176, TabsHeight = 92, ListFromTop = 284;
constexpr float ScrollBarRoom = 48;  // The room beside lists with a scroll bar.

}  // namespace

void GalleryMenuPage::OnCreated() {
    _columns = PageColumns::Create(
        GetNode(),
        {.width = GalleryList::ColumnWidth, .gap = GalleryList::ColumnGap, .fromTop = ListFromTop});
    _previewPicture = PreviewPicture::Create(GetNode());
    _tabSwitch = AddTabSwitch(
        GetNode(), Place::At({0.5f, 1}, {0, -TabsFromTop}, {GalleryList::ColumnWidth - 20, TabsHeight}),
        {"Books", "Deliveries", "Specials"});
    _tabSwitch->ViewUpdated.SubscribeForever([this] { UpdateBookBackground(); });
    AddLists();
    _columns->CountChanged.SubscribeForever([this] { AddLists(); });
}

void GalleryMenuPage::AddLists() {
    Node& lists = _columns->Sheet();
    lists.DestroyChildren();
    // The references point to the lists just destroyed.
    _lists.clear();
    const Color page = White.WithAlpha(0.13f);
    _bookBg =
        AddPanel(lists, Place::Fill(0, -80, 0, 0), {.top = page, .bottom = page, .radius = 48}).GetNode();
    const int columns = _columns->Count();
    // The lists start inactive, which leaves AddList time to add the scroll that they need when
    // they are created. Their order has to match the tab titles.
    AddList(lists.AddChild("Books", Place::Fill(), false).Add<MenuGridGalleryList>(columns));
    AddList(lists.AddChild("Deliveries", Place::Fill(), false)
                .Add<GalleryList>(IdsKey::Delivery, BookCard::Kind::Delivery, columns));
    AddList(lists.AddChild("Specials", Place::Fill(), false)
                .Add<GalleryList>(IdsKey::BigStickerBook, BookCard::Kind::Event, columns));
    std::vector<Tab::Views> views;
    for (const auto& list : _lists) views.push_back({list->GetNode()});
    _tabSwitch->SetActiveObjects(views);
    // Comes last, because UpdateBookBackground answers a change of view and reads both _lists and
    // _bookBg.
    _tabSwitch->UpdateView();
}

void GalleryMenuPage::AddList(GalleryList& list) {
    list.CardClicked.SubscribeForever(
        [this](BookCard& card) { _previewPicture->Show(card.GetCurrentPreview(), card.GetCurrentName()); });
    FadeAtTop(list.AddScroll().Scroll());
    _lists.push_back(list);
}

GalleryList& GalleryMenuPage::ActiveList() const {
    for (const auto& list : _lists)
        if (list->GetNode().IsActiveSelf()) return *list;
    // Falls back to the first list while none is active, so _lists must not be empty here.
    return *_lists.front();
}

void GalleryMenuPage::UpdateBookBackground() {
    const bool isCore = ActiveList().IdsKey() == IdsKey::CoreAll;
    _bookBg->SetPlacement(Place::Fill(0, -80, isCore ? 0 : ScrollBarRoom, 0));
}

}  // namespace menu
