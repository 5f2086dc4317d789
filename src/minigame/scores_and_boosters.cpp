/*
 * Builds the display around the box: scores and the row of stages at the top, two booster buttons
 * in the bottom row. The stage row and the booster counters read their own repositories, while
 * scores are pushed in through UpdateScores. A tap on a booster passes through UseBooster, which
 * either raises that booster's signal or opens the offer to buy some. The signal is only a
 * request: nothing here takes a booster from the balance.
 */
#include "minigame/scores_and_boosters.h"

#include <fmt/format.h>

#include "engine/tween.h"
#include "frame/all_services.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"
#include "ui/price.h"

namespace minigame {

using namespace engine;
namespace Theme = ui::Theme;

// --- The row of stages ---

ProgressLine& ProgressLine::Create(Node& parent, const Placement& placement,
                                   const StarsRewardsSettings& stars, const std::vector<Sprite>& icons,
                                   FallStickersEventRepository repository) {
    Node& node = ui::AddPanel(parent, placement, Theme::Pill()).GetNode();
    auto& line = node.Add<ProgressLine>(std::move(repository));
    constexpr float Margin = 26;
    // Shares the width between the margins equally; the 1 avoids a division by zero without icons.
    // In a row of 812 with ten icons, each column gets (812 - 52) / 10 = 76, the icon is 62 wide
    // and the first centre lies at -406 + 26 + 38 = -342.
    const float width = (placement.size.x - 2 * Margin) / float(std::max<size_t>(1, icons.size()));
    const float iconSize = std::min(64.0f, width - 14);
    for (size_t i = 0; i < icons.size(); ++i) {
        const float x = -placement.size.x / 2 + Margin + width * (float(i) + 0.5f);
        Item item;
        item.icon = ui::AddPicture(node, icons[i], {x, 19}, Vec2(iconSize));
        // The index in `icons` is the stage, here as well as in UpdateVisibility, so the icons
        // must be in stage order.
        const int count = stars.StarsOf(int(i));
        Node& price = node.AddChild("Stars", Place::Center({x, -30}, {width, 36}));
        TextStyle style = Theme::Text(24);
        style.wrap = false;
        // A stage that pays nothing shows "x0" without the star.
        ui::AddText(price, fmt::format("{}x{}", count > 0 ? "<sprite=star>" : "", count), Place::Fill(),
                    style);
        item.stars = price;
        line._items.push_back(item);
        // Every stage starts as a shadow. The UpdateVisibility call after the loop uncovers those
        // that are already opened.
        item.icon->SetEffect({Effect::Kind::Tint, Color::Hex(0xc9bcd9), 0.88f});
        price.SetAlpha(0.5f);
    }
    line.UpdateVisibility();
    return line;
}

void ProgressLine::UpdateVisibility() {
    for (size_t i = 0; i < _items.size(); ++i) {
        Item& item = _items[i];
        // An item is uncovered once and stays so. This makes repeated calls harmless: the punch
        // plays only for stages opened since the last call.
        if (item.isOpened || !_repository.IsStickerOpened(int(i))) continue;
        item.isOpened = true;
        item.icon->SetEffect({});
        item.stars->SetAlpha(1);
        PunchScale(item.icon->GetNode(), Vec2(0.35f), 0.5f, 4).Play();
    }
}

// --- Boosters ---

BoosterCounter::BoosterCounter(economy::CurrencyType type)
    : _repository(frame::Service<economy::IMultiCurrencyStorage>().Get(type)) {}

void BoosterCounter::OnCreated() {
    _badge = ui::AddPanel(GetNode(), Place::At({1, 1}, {18, 18}, {58, 58}), Theme::Badge(Theme::Green));
    _count = ui::AddText(_badge->GetNode(), "", Place::Fill(4, 4, 4, 0), Theme::OnCandy(Theme::Small));
    Keep(_repository.CurrencyIncreased.Subscribe([this] { Refresh(); }));
    Keep(_repository.CurrencyDecreased.Subscribe([this] { Refresh(); }));
    // The subscriptions only report changes, so the first count has to be fetched here.
    Refresh();
}

void BoosterCounter::Refresh() {
    const int count = _repository.CurrencyCount();
    _badge->SetStyle(Theme::Badge(count > 0 ? Theme::Green : Theme::Yellow));
    // The plus fits what a tap does at zero: UseBooster then offers a purchase.
    _count->SetText(count > 0 ? std::to_string(count) : "+");
}

// --- All of it ---

FallEventGamePopUp& FallEventGamePopUp::Create(Node& canvas, Node& bottomRow, BuyBoosterPopUp& buyBooster,
                                               Options options) {
    // The options are moved out one by one from here on. Each moved member is used only once,
    // while Stars and Icons are just read.
    Node& node = canvas.AddChild("FallEventGamePopUp", Place::TopStrip(Height));
    auto& display = node.Add<FallEventGamePopUp>(buyBooster, std::move(options.IsCanActivateBooster));

    constexpr float ScoreFromTop = 196;
    display._star = ui::AddPicture(node, "star", {0, 0}, Vec2(76)).GetNode();
    // Replaces the centred placement from AddPicture with one fixed to the top left corner, like
    // the other parts of the score row. They share ScoreFromTop, so changing it moves the whole
    // row.
    display._star->SetPlacement(Place::At({0, 1}, {62, -ScoreFromTop + 38}, Vec2(76)));
    TextStyle score = Theme::Text(Theme::Huge - 8);
    score.align = Align::Left;
    display._currentScore =
        ui::AddText(node, "0", Place::At({0, 1}, {150, -ScoreFromTop + 50}, {380, 100}), score);
    // A tap on the best score opens the leaderboard.
    Node& record =
        ui::AddPanel(node, Place::At({0, 1}, {618, -ScoreFromTop + 40}, {230, 76}), Theme::Pill()).GetNode();
    record.Add<ui::ScaleButton>(std::move(options.ShowLeaderboard));
    display._maxScore = ui::AddText(record, "", Place::Fill(14, 6, 14, 0), Theme::Text(Theme::Body));

    display._progressLine = ProgressLine::Create(node, Place::At({0, 1}, {36, -250}, {812, 122}),
                                                 options.Stars, options.Icons, std::move(options.Repository));

    display.AddBooster(bottomRow, true, economy::CurrencyType::Destroy, display.OnDestroyBooster);
    display.AddBooster(bottomRow, false, economy::CurrencyType::Shuffle, display.OnShuffleBooster);
    return display;
}

// `start` must be one of this component's own signals: the button's lambda keeps a reference to it
// long after this method has returned. `isLeft` picks corner, colour and icon, with the offset of
// 42 mirrored for the right side.
void FallEventGamePopUp::AddBooster(Node& row, bool isLeft, economy::CurrencyType type, Signal<>& start) {
    const float side = isLeft ? 0 : 1;
    auto& button = ui::AddIconButton(
        row, Place::At({side, 0}, {isLeft ? 42 : -42, 44}, {140, 140}), isLeft ? Theme::Coral : Theme::Blue,
        isLeft ? "bomb" : "fruit_drop_shuffle", [this, type, &start] { UseBooster(type, start); });
    ui::Priced(button).GetNode().Add<BoosterCounter>(type);
}

void FallEventGamePopUp::UpdateScores(int current, int max) {
    _currentScore->SetText(std::to_string(current));
    _maxScore->SetText(fmt::format("<sprite=trophy> {}", max));
}

void FallEventGamePopUp::UseBooster(economy::CurrencyType type, Signal<>& start) {
    // Comes before the count, so nobody is offered a purchase while a booster would have nothing
    // to do.
    if (!_isCanActivateBooster()) return;
    auto& boosters = frame::Service<economy::IMultiCurrencyStorage>().Get(type);
    if (boosters.CurrencyCount() > 0) return start.Raise();
    // Both boosters share this one window, so it is set up for the tapped type before every
    // showing. The callback runs after a purchase and raises the same signal as a tap with
    // boosters in stock.
    _buyBooster.Initialize(type, [this, &start] {
        // All fruits may have merged away meanwhile.
        if (_isCanActivateBooster()) start.Raise();
    });
    _buyBooster.ShowPopUp();
}

}  // namespace minigame
