/*
 * Turns a list into pages by giving the same few sections new indices; the owner fills each
 * section when OnUpdate is raised. Sections and the count have to be set before a page is shown.
 */
#include "menu/gallery_container.h"

#include <algorithm>

namespace menu {

engine::Node* GalleryContainer::GetParentForSection() const {
    constexpr size_t SectionsInParent = 2;
    const auto free = std::ranges::find_if(
        _sectionParents, [](const auto& parent) { return parent->ChildCount() < SectionsInParent; });
    return free == _sectionParents.end() ? nullptr : free->Get();
}

int GalleryContainer::ElementsCount() const {
    return int(std::ranges::count_if(
        _sections, [](const auto* section) { return section->RectTransform().IsActiveSelf(); }));
}

// With 6 sections, element 13 is on page 2, which holds 12 to 17.
void GalleryContainer::AutoScrollToActualGroup(int firstIsOpenIndex) {
    Show(firstIsOpenIndex / std::max(1, int(_sections.size())));
}

void GalleryContainer::ChangePage(bool isForward) {
    const int next = _activePageIndex + (isForward ? 1 : -1);
    // The next page opens only if its first element exists.
    if (next >= 0 && next * int(_sections.size()) < _count) Show(next);
}

void GalleryContainer::Show(int page) {
    _activePageIndex = page;
    for (size_t i = 0; i < _sections.size(); ++i) {
        ui::ILayoutItem& section = *_sections[i];
        section.Index = page * int(_sections.size()) + int(i);
        const bool isThere = section.Index < _count;
        section.RectTransform().SetActive(isThere);
        if (isThere) OnUpdate.Raise(section);
    }
}

}  // namespace menu
