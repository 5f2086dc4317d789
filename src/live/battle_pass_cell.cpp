#include "live/battle_pass_cell.h"

#include "economy/shop/payout_view.h"
#include "ui/idle.h"

namespace live {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 CellSize{340, 172};
/// A reward that can be collected is shown larger.
constexpr Vec2 CollectSize{378, 216};

/// The round mark in the corner of a cell.
Node& AddMark(Node& cell, const Theme::Candy& candy, std::string_view icon) {
    Node& mark =
        ui::AddPanel(cell, Place::Center(CellSize / 2.0f - Vec2(8, 8), {70, 70}), Theme::Badge(candy))
            .GetNode();
    ui::AddPicture(mark, icon, {0, 2}, Vec2(44));
    return mark;
}

}  // namespace

BattlePassCell& BattlePassCell::Create(Node& parent, Vec2 position, const std::string& cellId,
                                       const economy::IAPPayout& payout) {
    Node& node = parent.AddChild(cellId, Place::Center(position, CellSize));
    auto& cell = node.Add<BattlePassCell>();
    cell._cellId = cellId;
    cell._glow = ui::AddPanel(node, Place::Center({0, 0}, CollectSize),
                              {.radius = 40,
                               .shadow = 44,
                               .shadowOffset = {0, 0},
                               .shadowColor = Theme::Yellow.deep.WithAlpha(0.9f)})
                     .GetNode();
    cell._glow->Add<ui::IdleMotion>(ui::Breathe(1.04f));
    cell._panel = ui::AddPanel(node, Place::Center({0, 0}, CellSize), Theme::Card());
    cell._background = ui::AddPicture(node, Sprite(), {0, 0}, CellSize);
    Node& place = node.AddChild("Payout", Place::Center({0, 0}, CellSize));
    cell._payout = place;
    if (auto* view = economy::AddPayoutView(
            place, payout,
            {economy::PayoutViewType::Rectangle, economy::PayoutViewType::ChestPayoutMaskable}))
        view->WriteOnPaper();
    Node& collect =
        ui::AddPanel(node, Place::Center({0, -52}, {310, 90}), Theme::Button(Theme::Green)).GetNode();
    ui::AddText(collect, "Collect", Place::Fill(20, 8, 20, 2), Theme::OnCandy(Theme::Body));
    cell._collect = collect;
    cell._lock = AddMark(node, Theme::Purple, "lock");
    cell._check = AddMark(node, Theme::Green, "check");
    node.Add<ui::ScaleButton>([&cell] { cell.CollectButtonClicked.Raise(cell); });
    return cell;
}

void BattlePassCell::UpdateView(BattlePassCellState state) {
    _state = state;
    const bool canCollect = state == BattlePassCellState::CanCollect;
    PanelStyle style = Theme::Card();
    if (canCollect) style.top = Color::Hex(0xfff3c4), style.bottom = Theme::Yellow.light;
    _panel->SetStyle(style);
    _panel->GetNode().SetSize(canCollect ? CollectSize : CellSize);
    _glow->SetActive(canCollect);
    _background->GetNode().SetActive(!canCollect);
    _collect->SetActive(canCollect);
    _payout->SetAnchoredPosition({0, canCollect ? 48.0f : 0.0f});
    _payout->SetScale(canCollect ? 0.92f : 1);
    _lock->SetActive(state == BattlePassCellState::Closed);
    _check->SetActive(state == BattlePassCellState::Collected);
    const float alpha = state == BattlePassCellState::Collected ? 0.5f : 1;
    _panel->GetNode().SetAlpha(alpha);
    _background->GetNode().SetAlpha(alpha);
    _payout->SetAlpha(alpha);
}

void BattlePassCell::SetIcon(Sprite background) {
    _background->SetSprite(std::move(background));
}

}  // namespace live
