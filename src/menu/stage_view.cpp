#include "menu/stage_view.h"

#include <fmt/format.h>

#include "economy/shop/payout_view.h"

namespace menu {

using namespace engine;
using namespace ui;

namespace {

constexpr float HeaderHeight = 138, CellPadding = 21;

}  // namespace

MenuGridContainerView& MenuGridContainerView::Create(Node& parent, float width) {
    Node& node = parent.AddChild("Stage", {{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0, 0}, {width, 100}});
    auto& stage = node.Add<MenuGridContainerView>();
    Node& header = node.AddChild("Header", Place::TopStrip(HeaderHeight));

    TextStyle title = Theme::Text(Theme::Large);
    title.align = Align::Left;
    title.wrap = false;
    stage._stageTitle = AddText(header, "", Place::At({0, 0.5f}, {CellPadding + 8, 0}, {280, 80}), title);
    stage._progressBar = AddProgressBar(header, Place::Center({6, 0}, {290, 56}), Theme::Green, Theme::Small);
    stage._rewardInfoButton = header.AddChild("Reward", Place::At({1, 0.5f}, {-CellPadding, 0}, {250, 110}));
    Node& done =
        AddPanel(header, Place::At({1, 0.5f}, {-CellPadding - 8, 0}, Vec2(88)), Theme::Badge(Theme::Green))
            .GetNode();
    AddPicture(done, "check", {0, 2}, Vec2(56));
    stage._rewardInfoButton->Add<Panel>(PanelStyle{.top = Clear, .bottom = Clear});
    stage._rewardInfoButton->Add<ScaleButton>([&stage] {
        if (stage._reward.Amount > 0) stage.RewardClicked.Raise(*stage._rewardInfoButton, stage._reward);
    });
    stage._cellsContainer =
        node.AddChild("Cells", {{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0, -HeaderHeight}, {0, 0}});
    stage._views.Add(*stage._rewardInfoButton, {State::Closed, State::Opened}).Add(done, {State::Complete});
    return stage;
}

float MenuGridContainerView::Scale(const MenuGrid& grid) const {
    return (GetNode().Size().x - 2 * CellPadding) / std::max(1.0f, grid.ContainerSize.x);
}

float MenuGridContainerView::CalculateTotalHeight(const MenuGrid& grid) const {
    return HeaderHeight + grid.ContainerSize.y * Scale(grid) + CellPadding;
}

float MenuGridContainerView::CalculateCellCenterY(const MenuGrid& grid, int cellIndex) const {
    const MenuGridSection& cell = grid.Sections.at(size_t(cellIndex));
    return HeaderHeight + Scale(grid) * (cell.Position.y + cell.Size.y * 0.5f);
}

void MenuGridContainerView::SetupStage(int stageIndex, const content::LevelGroupInfo& group,
                                       const MenuGrid& grid, const std::vector<std::string>& stickerBookIds,
                                       ObjectPool<BookCard>& cells) {
    ReleaseCells(cells);
    GetNode().SetSize({GetNode().Size().x, CalculateTotalHeight(grid)});
    _cellsContainer->SetSize(grid.ContainerSize);
    _cellsContainer->SetScale(Scale(grid));
    _stageTitle->SetText(fmt::format("STAGE {}", stageIndex + 1));
    SetReward(group.Reward);

    int completed = 0;
    bool hasOpened = false;
    for (size_t i = 0; i < grid.Sections.size(); ++i) {
        BookCard& card = *cells.GetElement();
        const MenuGridSection& section = grid.Sections[i];
        card.GetNode().SetParent(*_cellsContainer);
        card.GetNode().SetPlacement(
            {{0, 1},
             {0, 1},
             {0.5f, 0.5f},
             {section.Position.x + section.Size.x / 2, -section.Position.y - section.Size.y / 2},
             section.Size});
        if (i < stickerBookIds.size())
            card.Initialize(stickerBookIds[i]);
        else
            card.InitializeEmpty();
        card.GetNode().SetActive(true);
        _activeCells.push_back(card);
        hasOpened |= card.GetState() == BookCard::State::Opened;
        completed += card.GetState() == BookCard::State::Complete;
    }
    _progressBar->SetProgress(float(completed) / float(std::max(1, group.Count)), 0);
    _progressBar->SetText(fmt::format("{}/{}", completed, group.Count));
    _views.Show(completed == group.Count ? State::Complete : hasOpened ? State::Opened : State::Closed);
}

void MenuGridContainerView::ReleaseCells(ObjectPool<BookCard>& cells) {
    for (const auto& cell : std::exchange(_activeCells, {}))
        if (cell) {
            cell->GetNode().SetActive(false);
            cell->Release();
            cells.ReturnElementToPool(*cell);
        }
}

void MenuGridContainerView::SetReward(const economy::IAPPayout& payout) {
    _reward = payout;
    _rewardInfoButton->DestroyChildren();
    if (payout.Amount > 0)
        economy::AddPayoutView(*_rewardInfoButton, payout, {economy::PayoutViewType::RectangleWithBg});
}

}  // namespace menu
