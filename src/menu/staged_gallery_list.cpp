#include "menu/staged_gallery_list.h"

#include "config/remote_settings.h"

namespace menu {

using namespace engine;
using frame::Service;

void MenuGridGalleryList::OnCreated() {
    auto& catalogue = content::Catalogue();
    const auto grids = config::GetConfig<MenuGridConfig>();
    Node& content = Scroll().Content();
    _containers = ObjectPool<MenuGridContainerView>(
        {.size = 1, .container = content, .build = [this](Node& parent) -> MenuGridContainerView& {
             auto& container = MenuGridContainerView::Create(parent, ColumnWidth);
             container.RewardClicked.SubscribeForever(
                 [this](Node& target, const auto& reward) { ToggleRewardMessage(target, reward); });
             return container;
         }});
    _cells = ObjectPool<BookCard>({.container = content, .build = [this](Node& parent) -> BookCard& {
                                       return AddCard(parent, Place::Center({}, Vec2(100)));
                                   }});

    const MenuGridContainerView& measure = *_containers.ListOfElements().front();
    std::vector<float> heights;
    for (int book = 0; book < int(Ids().size());) {
        const auto rewards = catalogue.GetGroupRewards(book);
        for (size_t i = 0; i < rewards.size(); ++i) {
            content::LevelGroupInfo group = catalogue.GroupInfos()[i];
            group.Reward = rewards[i];
            _stages.push_back({group, grids->GetGrid(group.Count, group.VariationIndex), book});
            heights.push_back(measure.CalculateTotalHeight(_stages.back().Grid));
            book += group.Count;
        }
    }
    _column = StageColumn(std::move(heights), Columns());
    content.SetSize({0, _column.Height()});
    _message = economy::DailyTasksPinataMessage::Build(GetNode(), {0, 0}, {0.5f, 0});
    ScrollTo(FirstOpenBook());
    Follow();
    Keep(Scroll().Changed.Subscribe([this] { Follow(); }));
}

void MenuGridGalleryList::OnDisabled() {
    if (_message) _message->Close();
}

void MenuGridGalleryList::ToggleRewardMessage(Node& target, const economy::IAPPayout& reward) {
    // Towards the middle of the list, since its ends fade what leaves them.
    const Box rect = target.Rect();
    const bool isBelow = target.WorldRect().Center().y > GetNode().WorldRect().Center().y;
    _message->GetNode().SetPivot({0.5f, isBelow ? 1 : 0});
    _message->GetNode().SetWorldPosition(
        target.ToWorld({rect.Center().x, isBelow ? rect.min.y - 8 : rect.max.y + 8}));
    _message->Toggle([&] { _message->Initialize(reward, "Menu grid"); });
}

void MenuGridGalleryList::ScrollTo(int book) {
    const MenuGridContainerView& measure = *_containers.ListOfElements().front();
    for (int i = 0; i < _column.Count(); ++i) {
        const Stage& stage = _stages[size_t(i)];
        if (book < stage.FirstBook || book >= stage.FirstBook + stage.Group.Count) continue;
        const float place = _column.Top(i) + measure.CalculateCellCenterY(stage.Grid, book - stage.FirstBook);
        Scroll().Content().SetAnchoredPosition({0, _column.ScrollTo(place, GetNode().Rect().Size().y)});
    }
}

void MenuGridGalleryList::Follow() {
    if (_column.Count() == 0) return;
    const auto [first, last] =
        _column.GetVisible(Scroll().Content().AnchoredPosition().y, GetNode().Rect().Size().y);
    std::erase_if(_activeContainers, [&](const auto& active) {
        const auto& [stage, container] = active;
        if (stage >= first && stage <= last) return false;
        container->ReleaseCells(_cells);
        container->GetNode().SetActive(false);
        _containers.ReturnElementToPool(*container);
        return true;
    });
    const auto& ids = Ids();
    for (int i = first; i <= last; ++i) {
        if (_activeContainers.contains(i)) continue;
        const Stage& stage = _stages[size_t(i)];
        MenuGridContainerView& container = *_containers.GetElement();
        const auto begin = ids.begin() + stage.FirstBook;
        const auto end = ids.begin() + std::min(ids.size(), size_t(stage.FirstBook + stage.Group.Count));
        const float column = float(i % Columns()) - float(Columns() - 1) / 2;
        container.GetNode().SetAnchoredPosition({column * (ColumnWidth + ColumnGap), -_column.Top(i)});
        container.GetNode().SetActive(true);
        container.SetupStage(i, stage.Group, stage.Grid, {begin, end}, _cells);
        _activeContainers[i] = container;
    }
}

}  // namespace menu
