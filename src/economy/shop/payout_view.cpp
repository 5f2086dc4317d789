#include "economy/shop/payout_view.h"

#include <fmt/core.h>

#include <algorithm>
#include <glm/common.hpp>
#include <limits>
#include <string_view>

#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "engine/tween.h"
#include "ui/geometry.h"

namespace economy {

using namespace ui;
using engine::Align;
namespace Place = engine::Place;

namespace {

enum class Ground { None, Card, Pill, Disc };

/// Pictures and amounts sit at these places, seen from the view's middle.
struct Look {
    std::string_view name;
    Vec2 size;
    Ground ground;
    float icon;
    Vec2 iconPosition;
    Vec2 textPosition, textSize;
    float type;
    Align align;
};
constexpr Look Looks[] = {
    {"PayoutViewBase",
     {250, 110},
     Ground::None,
     100,
     {-70, 0},
     {55, 0},
     {130, 70},
     Theme::Large,
     Align::Left},
    {"PayoutViewBaseWithBg", {270, 120}, Ground::Pill, 88, {-86, 4}, {50, 4}, {156, 84}, 60, Align::Left},
    {"PayoutViewBaseWithBg2",
     {270, 130},
     Ground::Card,
     100,
     {-72, 4},
     {56, 4},
     {130, 70},
     Theme::Large,
     Align::Left},
    {"PayoutViewSquare",
     {180, 200},
     Ground::Card,
     120,
     {0, 26},
     {0, -62},
     {160, 56},
     Theme::Body,
     Align::Center},
    {"PayoutViewCircle",
     {180, 180},
     Ground::Disc,
     116,
     {0, 12},
     {30, -64},
     {140, 56},
     Theme::Body,
     Align::Center},
    {"PayoutViewCircleCenter",
     {180, 180},
     Ground::Disc,
     116,
     {0, 14},
     {0, -64},
     {160, 56},
     Theme::Body,
     Align::Center},
    {"PayoutViewCircleCenterSmallText",
     {180, 180},
     Ground::Disc,
     124,
     {0, 10},
     {0, -66},
     {160, 44},
     Theme::Small,
     Align::Center},
    {"PayoutViewNoAdsCircle",
     {180, 180},
     Ground::Disc,
     126,
     {0, 8},
     {0, -66},
     {160, 50},
     Theme::Small,
     Align::Center},
    {"ChestPayoutView",
     {190, 190},
     Ground::None,
     176,
     {0, 8},
     {0, -70},
     {170, 56},
     Theme::Body,
     Align::Center},
    {"ChestPayoutViewMaskable",
     {160, 160},
     Ground::None,
     150,
     {0, 6},
     {0, -58},
     {150, 50},
     Theme::Body,
     Align::Center},
};

const Look& Find(std::string_view name) {
    for (const Look& look : Looks)
        if (look.name == name) return look;
    return Looks[0];
}

const char* TemplateOf(const IAPPayout& payout, PayoutViewType type) {
    using enum PayoutViewType;
    bool isChest = payout.Type == IAPPayoutType::chest;
    if (type == ChestPayoutMaskable) return isChest ? "ChestPayoutViewMaskable" : nullptr;
    if (isChest) return "ChestPayoutView";
    bool isNoAds = payout.Type == IAPPayoutType::no_ads || payout.Type == IAPPayoutType::no_ads_infinity;
    if (isNoAds && type >= Circle) return "PayoutViewNoAdsCircle";
    switch (type) {
        case Square:
            return "PayoutViewSquare";
        case RectangleWithBg:
            return "PayoutViewBaseWithBg";
        case PayoutViewBaseWithBg2:
            return "PayoutViewBaseWithBg2";
        case Circle:
            return "PayoutViewCircle";
        case CircleCenter:
            return "PayoutViewCircleCenter";
        case CircleSmallText:
            return "PayoutViewCircleCenterSmallText";
        default:
            return "PayoutViewBase";
    }
}

std::string AsGift(std::string_view amount) {
    if (amount.starts_with('x')) amount.remove_prefix(1);
    return amount.empty() ? "" : fmt::format("+{}", amount);
}

void AddGround(Node& view, Ground ground) {
    if (ground == Ground::None) return;
    engine::PanelStyle style = ground == Ground::Card ? Theme::Card() : Theme::Pill();
    AddPanel(view, Place::Fill(), style).SetCatchesInput(false);
}

}  // namespace

void PayoutViewBase::Initialize(const IAPPayout& payout) {
    auto& rewards = Rewards();
    _icon->SetSprite(rewards.GetSprite(payout));
    bool isSingleChest = payout.Type == IAPPayoutType::chest && payout.Amount <= 1;
    _amount->SetText(isSingleChest ? "" : rewards.GetAmountText(payout));
}

void PayoutViewBase::WriteAsGift() {
    _amount->SetText(AsGift(_amount->Text()));
}

void PayoutViewBase::WriteOnPaper() {
    // What stands on its picture stays readable there.
    if (_amount->Style().align != Align::Left) return;
    engine::TextStyle style = Theme::Text(_amount->Style().size);
    style.align = _amount->Style().align;
    style.wrap = false;
    _amount->SetStyle(style);
    _icon->SetSprite(AsSticker(_icon->GetSprite()));
}

RewardExample& RewardExample::Build(Node& parent, const engine::Placement& placement) {
    Node& tag = AddPanel(parent, placement, Theme::Pill()).GetNode();
    const Vec2 size = placement.size;
    auto& view = tag.Add<RewardExample>();
    view._icon = AddPicture(tag, engine::Sprite{}, {-size.x / 2 + size.y * 0.62f, 1}, Vec2(size.y * 0.8f));
    view._countText =
        AddText(tag, "", Place::Fill(size.y, 4, 12, 0), Theme::Text(std::min(Theme::Small, size.y * 0.7f)));
    return view;
}

void RewardExample::Initialize(engine::Sprite icon, int count) {
    _icon->SetSprite(std::move(icon));
    _countText->SetText(fmt::format("x{}", count));
}

const char* GetPayoutViewTemplate(const IAPPayout& payout, std::initializer_list<PayoutViewType> types) {
    const char* name = nullptr;
    for (auto type : types)
        if (const char* found = TemplateOf(payout, type)) name = found;
    return name;
}

PayoutViewBase* AddPayoutView(Node& parent, const IAPPayout& payout,
                              std::initializer_list<PayoutViewType> types) {
    const char* name = GetPayoutViewTemplate(payout, types);
    if (!name) return nullptr;
    const Look& look = Find(name);
    Node& view = parent.AddChild(name, Place::Center({0, 0}, look.size));
    AddGround(view, look.ground);
    auto& icon = AddPicture(view, engine::Sprite{}, look.iconPosition, Vec2(look.icon));
    icon.SetKeepShape().SetCatchesInput(false);
    const bool isOnPaper = look.ground == Ground::Pill || look.ground == Ground::Card;
    engine::TextStyle style = isOnPaper ? Theme::Text(look.type) : Theme::OnCandy(look.type);
    style.align = look.align;
    if (!isOnPaper) style.outline = look.type * 0.14f;
    style.wrap = false;
    auto& amount = AddText(view, "", Place::Center(look.textPosition, look.textSize), style);
    amount.SetCatchesInput(false);
    auto& added = view.Add<PayoutViewBase>(icon, amount);
    added.Initialize(payout);
    return &added;
}

ChestView& ChestView::Build(Node& parent, const engine::Placement& placement, ChestSkin skin) {
    Node& node = parent.AddChild("Chest", placement);
    auto& view = node.Add<ChestView>();
    AddPicture(node, AsSticker(engine::Sprites::Get(Name(skin))), {0, 0}, placement.size).SetKeepShape();
    node.Add<ScaleButton>([&view] { view.OpenOrCloseMessage(); });
    view._message = AddPanel(node, Place::Center({0, 0}, {0, 0}), Theme::Card()).GetNode();
    view._message->SetActive(false);
    return view;
}

std::string GetPayoutsText(const Payouts& payouts) {
    auto& rewards = Rewards();
    std::string text;
    for (const auto& payout : payouts)
        text += (text.empty() ? "<sprite=" : "  <sprite=") + rewards.PayoutKinds().GetSpriteName(payout) +
                "> " + rewards.GetAmountText(payout);
    return text;
}

std::string GetGiftText(const IAPPayout& payout) {
    auto& rewards = Rewards();
    return "<sprite=" + rewards.PayoutKinds().GetSpriteName(payout) + "> " +
           AsGift(rewards.GetAmountText(payout));
}

void AddPayouts(Node& parent, Vec2 position, Vec2 room, const Payouts& payouts, PayoutViewType type,
                bool isOnPaper) {
    Node& group = parent.AddChild("Rewards", Place::Center(position, room));
    std::vector<Node*> views;
    Vec2 cell{0};
    for (const auto& payout : payouts)
        if (auto* view = AddPayoutView(group, payout, {type})) {
            if (isOnPaper) view->WriteOnPaper();
            views.push_back(&view->GetNode());
            cell = {std::max(cell.x, views.back()->Size().x + 14),
                    std::max(cell.y, views.back()->Size().y + 14)};
        }
    const int count = int(views.size());
    int columns = 1;
    float scale = 0;
    for (int tried = 1; tried <= count; ++tried) {
        const int rows = (count + tried - 1) / tried;
        const float fits =
            std::min({room.x / (cell.x * float(tried)), room.y / (cell.y * float(rows)), 1.0f});
        if (fits > scale) scale = fits, columns = tried;
    }
    const int rows = (count + columns - 1) / columns;
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, inRow = std::min(columns, count - row * columns);
        views[size_t(i)]->SetScale(scale);
        views[size_t(i)]->SetPosition(
            cell * scale * Vec2(float(i % columns) - float(inRow - 1) / 2, float(rows - 1) / 2 - float(row)));
    }
}

void ChestView::Initialize(const std::vector<IAPPayoutChest>& chestPayouts,
                           std::function<void()> onOpenMessage, float distance) {
    constexpr float Margin = 30, Gap = 16;
    _onOpenMessage = std::move(onOpenMessage);
    _message->DestroyChildren();
    std::vector<Node*> views;
    for (const auto& payout : chestPayouts)
        if (auto* view = AddPayoutView(*_message, payout, {payout.ViewType}))
            views.push_back(&view->GetNode());
    // A chest among other rewards is no taller than they are.
    float height = std::numeric_limits<float>::max();
    for (const Node* view : views) height = std::min(height, view->Size().y);
    Vec2 cell{0};
    for (Node* view : views) {
        view->SetScale(height / view->Size().y);
        cell = glm::max(cell, view->Size() * view->Scale() + Gap);
    }
    // So that the bubble stays low: it hides what lies below.
    const size_t columns = views.size() == 4 ? 2 : std::clamp<size_t>(views.size(), 1, 3);
    const size_t rows = (views.size() + columns - 1) / columns;
    Vec2 size = cell * Vec2(columns, rows) + Margin * 2 - Gap;
    _message->SetPlacement(Place::Center({0, -(GetNode().Size().y + size.y) / 2 - distance}, size));
    for (size_t i = 0; i < views.size(); ++i) {
        float column = float(i % columns) - float(columns - 1) / 2,
              row = float(rows - 1) / 2 - float(i / columns);
        views[i]->SetPosition(cell * Vec2(column, row));
    }
}

void ChestView::OpenMessage() {
    if (_onOpenMessage) _onOpenMessage();
    GetNode().MoveToTop();
    _message->SetActive(true);
    _message->SetScale(1.06f);  // a margin to the edge of the screen
    AddOffsetXIfCrossCanvasMaxOrMinXComponent onScreen{_message, {_message}};
    onScreen.Reset();
    onScreen.Check();
    _message->SetScale(0.6f);
    engine::ScaleTo(_message, 1, 0.25f).SetEase(engine::EaseKind::OutBack).Play();
}

}  // namespace economy
