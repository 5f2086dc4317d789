#include "menu/gallery_page.h"

#include <algorithm>

#include "menu/preview_picture.h"
#include "menu/staged_gallery_list.h"

namespace menu {

using namespace engine;
using namespace ui;
using content::IdsKey;

namespace {

constexpr float TabsFromTop = 176, TabsHeight = 92, ListFromTop = 284, Margin = 44;
constexpr float ScrollBarRoom = 48;  // Beside the lists that have one.

}  // namespace

void GalleryMenuPage::OnCreated() {
    _listsNode = GetNode().AddChild("Lists", Place::Fill());
    Node& lists = *_listsNode;
    FitLists();
    const Color page = White.WithAlpha(0.13f);
    _bookBg =
        AddPanel(lists, Place::Fill(0, -80, 0, 0), {.top = page, .bottom = page, .radius = 48}).GetNode();
    AddList(lists.AddChild("Books", Place::Fill(), false).Add<MenuGridGalleryList>());
    AddList(lists.AddChild("Deliveries", Place::Fill(), false)
                .Add<GalleryList>(IdsKey::Delivery, BookCard::Kind::Delivery));
    AddList(lists.AddChild("Specials", Place::Fill(), false)
                .Add<GalleryList>(IdsKey::BigStickerBook, BookCard::Kind::Event));

    _previewPicture = PreviewPicture::Create(GetNode());

    auto& tabs = AddTabSwitch(GetNode(),
                              Place::At({0.5f, 1}, {0, -TabsFromTop}, {GalleryList::Width - 20, TabsHeight}),
                              {"Books", "Deliveries", "Specials"});
    std::vector<Tab::Views> views;
    for (const auto& list : _lists) views.push_back({list->GetNode()});
    tabs.SetActiveObjects(views);
    tabs.ViewUpdated.SubscribeForever([this] { UpdateBookBackground(); });
    tabs.UpdateView();
}

void GalleryMenuPage::FitLists() {
    if (!_listsNode) return;
    constexpr float Width = GalleryList::Width + 2 * Margin, LargestScale = 1.6f;
    const Vec2 page = GetNode().Rect().Size();
    // On a tablet that is held sideways all cells grow with the width.
    const float scale = page.x > page.y ? std::clamp(page.x / Width, 1.0f, LargestScale) : 1;
    const float height = (page.y - ListFromTop) / scale;
    _listsNode->SetPlacement({{0.5f, 0}, {0.5f, 1}, {0.5f, 0}, {0, 0}, {Width, height - page.y}});
    _listsNode->SetScale(scale);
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
    return *_lists.front();
}

void GalleryMenuPage::UpdateBookBackground() {
    const bool isCore = ActiveList().IdsKey() == IdsKey::CoreAll;
    _bookBg->SetPlacement(Place::Fill(0, -80, isCore ? 0 : ScrollBarRoom, 0));
}

}  // namespace menu
