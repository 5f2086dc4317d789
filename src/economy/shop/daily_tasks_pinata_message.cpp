#include "economy/shop/daily_tasks_pinata_message.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "config/remote_settings.h"
#include "economy/rewards_service.h"
#include "engine/tween.h"
#include "ui/geometry.h"

namespace economy {

using engine::Node;
using engine::Vec2;
namespace Place = engine::Place;

namespace {

constexpr Vec2 CellSize{176, 176};
constexpr float Margin = 28;
constexpr size_t MostColumns = 4;

std::string AmountText(const IAPPayoutChest& item, int chestsCount) {
    auto ofAll = [chestsCount](int amount) { return SafeSum(int64_t(chestsCount) * amount, 0); };
    auto text = [&](int amount) {
        const std::string all = Rewards().GetAmountText({item.Type, ofAll(amount), item.Id});
        return all.starts_with('x') ? all.substr(1) : all;
    };
    if (ofAll(item.MinDrop) != ofAll(item.MaxDrop))
        return fmt::format("{}-{}", text(item.MinDrop), text(item.MaxDrop));
    const bool isSingleChest = item.Type == IAPPayoutType::chest && ofAll(item.Amount) <= 1;
    return isSingleChest ? "" : text(item.Amount);
}

}  // namespace

DailyTasksPinataMessage& DailyTasksPinataMessage::Build(Node& parent, Vec2 position, Vec2 pivot) {
    constexpr float Far = -2000;
    auto& beside = ui::AddTouchArea(parent, Place::Fill(Far, Far, Far, Far));
    beside.GetNode().SetActive(false);
    Node& node = parent.AddChild("PinataMessage", {.pivot = pivot, .position = position}, false);
    node.Add<engine::Panel>(ui::Theme::Card());
    // Touches on the bubble itself close it, too.
    node.SetBlocksInput(false);
    auto& message = node.Add<DailyTasksPinataMessage>();
    message._beside = beside.GetNode();
    beside.Down.SubscribeForever([&message](const engine::Pointer&) { message.Close(); });
    return message;
}

void DailyTasksPinataMessage::Initialize(const IAPPayout& reward, std::string_view owner) {
    if (reward.Type != IAPPayoutType::chest) return Fill({{reward, Rewards().GetAmountText(reward)}});
    const auto chests = config::GetConfig<ChestsConfig>();
    const ChestConfig* chest = chests->TryGetChestConfig(reward.Id);
    if (!chest) throw std::invalid_argument(fmt::format("{} chest config not found: {}", owner, reward.Id));
    Initialize(chest->IAPPayouts, reward.Amount);
}

void DailyTasksPinataMessage::Initialize(const std::vector<IAPPayoutChest>& chestPayouts, int chestsCount) {
    std::vector<Cell> cells;
    for (const auto& item : chestPayouts) cells.push_back({item, AmountText(item, chestsCount)});
    Fill(cells);
}

void DailyTasksPinataMessage::Fill(const std::vector<Cell>& cells) {
    GetNode().DestroyChildren();
    const size_t columns = std::clamp<size_t>(cells.size(), 1, MostColumns);
    const size_t rows = (cells.size() + columns - 1) / columns;
    GetNode().SetSize(CellSize * Vec2(columns, rows) + 2 * Margin);
    for (size_t i = 0; i < cells.size(); ++i) {
        const Vec2 place{float(i % columns), float(i / columns)};
        const Vec2 corner = Vec2(Margin, -Margin) + CellSize * Vec2(place.x + 0.5f, -place.y - 0.5f);
        Node& cell = GetNode().AddChild("Cell", {{0, 1}, {0, 1}, {0.5f, 0.5f}, corner, CellSize});
        const auto& [payout, amount] = cells[i];
        const float lift = amount.empty() ? 0.0f : 24.0f;
        ui::AddPicture(cell, Rewards().GetSprite(payout), {0, lift}, {112, 112}).SetCatchesInput(false);
        ui::AddText(cell, amount, Place::Center({0, -60}, {CellSize.x - 8, 52}));
    }
}

void DailyTasksPinataMessage::Toggle(const std::function<void()>& initialize) {
    if (IsOpen()) return Close();
    initialize();
    Open();
}

void DailyTasksPinataMessage::Close() {
    GetNode().SetActive(false);
    if (_beside) _beside->SetActive(false);
}

void DailyTasksPinataMessage::Open() {
    _beside->SetActive(true);
    GetNode().SetActive(true);
    GetNode().MoveToTop();
    GetNode().SetScale(1);
    ui::AddOffsetXIfCrossCanvasMaxOrMinXComponent{GetNode(), {GetNode()}}.Check();
    GetNode().SetScale(0.6f);
    engine::ScaleTo(GetNode(), 1, 0.25f).SetEase(engine::EaseKind::OutBack).SetUnscaled().Play();
}

}  // namespace economy
