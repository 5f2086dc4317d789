#pragma once

#include <vector>

#include "engine/node.h"
#include "engine/signal.h"
#include "ui/recycling_layout.h"

namespace menu {

/// Shows a long list page by page: as many elements at a time as there are sections. Buttons may turn the
/// pages.
class GalleryContainer : public engine::Component {
  public:
    /// Parents that take two sections each.
    explicit GalleryContainer(std::vector<engine::Ref<engine::Node>> sectionParents)
        : _sectionParents(std::move(sectionParents)) {}

    /// The section shows another element of the list now: the one with its Index.
    engine::Signal<ui::ILayoutItem&> OnUpdate;

    void Initialize(int idsCount) { _count = idsCount; }
    void AddSection(ui::ILayoutItem& section) { _sections.push_back(&section); }
    /// Null when all parents are full.
    engine::Node* GetParentForSection() const;
    /// The sections that show an element.
    int ElementsCount() const;
    /// Opens the page with this element.
    void AutoScrollToActualGroup(int firstIsOpenIndex);
    /// Stays where it is at either end of the list.
    void ChangePage(bool isForward);

  private:
    void Show(int page);
    std::vector<engine::Ref<engine::Node>> _sectionParents;
    std::vector<ui::ILayoutItem*> _sections;
    int _activePageIndex = 0, _count = 0;
};

}  // namespace menu
