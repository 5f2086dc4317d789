#pragma once

#include "economy/shop/daily_tasks_pinata_message.h"
#include "menu/gallery_list.h"
#include "menu/stage_view.h"

namespace menu {

/// The main books in stages, one in each column. However many loops of them there are, only the stages near
/// the window have nodes of their own.
class MenuGridGalleryList : public GalleryList {
  public:
    explicit MenuGridGalleryList(int columns)
        : GalleryList(content::IdsKey::CoreAll, BookCard::Kind::Core, columns) {}

  protected:
    void OnCreated() override;
    void OnResized() override { Follow(); }
    void OnDisabled() override;

  private:
    struct Stage {
        content::LevelGroupInfo Group;
        MenuGrid Grid;
        int FirstBook;
    };
    void ToggleRewardMessage(engine::Node& target, const economy::IAPPayout& reward);
    void ScrollTo(int book);
    void Follow();

    std::vector<Stage> _stages;
    StageColumn _column;
    engine::ObjectPool<MenuGridContainerView> _containers;
    engine::ObjectPool<BookCard> _cells;
    std::map<int, engine::Ref<MenuGridContainerView>> _activeContainers;
    engine::Ref<economy::DailyTasksPinataMessage> _message;
};

}  // namespace menu
