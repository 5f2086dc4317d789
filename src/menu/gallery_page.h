#pragma once

#include <vector>

#include "menu/gallery_list.h"
#include "menu/menu_page.h"
#include "menu/page_columns.h"
#include "ui/tab_switch.h"

namespace menu {

class PreviewPicture;

/// All books of the game behind a few tabs. A tap on one shows its picture in full.
class GalleryMenuPage : public MenuPagePopUp {
  protected:
    void OnCreated() override;

  private:
    void AddLists();
    void AddList(GalleryList& list);
    GalleryList& ActiveList() const;
    void UpdateBookBackground();

    std::vector<engine::Ref<GalleryList>> _lists;
    engine::Ref<PageColumns> _columns;
    engine::Ref<engine::Node> _bookBg;
    engine::Ref<ui::TabSwitch> _tabSwitch;
    engine::Ref<PreviewPicture> _previewPicture;
};

}  // namespace menu
