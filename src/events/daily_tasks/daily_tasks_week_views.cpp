/*
 * Draws the tabs of the days and the bar of points with its rewards. The Build methods make the
 * lasting nodes and keep references to them, and later updates only switch, dim or relabel these.
 * The marks on the bar are the exception: SetCycle makes them anew, and has to run before
 * UpdateProgress when the rewards change, since marks and rewards are matched by their position in
 * the list. Fill and marks share one conversion from progress to place, so the fill meets a mark
 * just when its reward is reached.
 */
#include "events/daily_tasks/daily_tasks_week_views.h"

#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "engine/tween.h"
#include "frame/data_extensions.h"
#include "ui/idle.h"

namespace events {

using namespace engine;
namespace Theme = ui::Theme;

// --- Days ---

namespace {

constexpr const char* DayNames[] = {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
// Names are looked up by day index, so there must be one for each day.
static_assert(std::size(DayNames) == DailyTasksCycleRules::DaysCount);
constexpr Vec2 TabSize{118, 98};
constexpr float TabStep = 132;

Node& AddCheck(Node& parent, Vec2 position) {
    Node& check =
        ui::AddPanel(parent, Place::Center(position, {48, 48}), Theme::Badge(Theme::Green)).GetNode();
    ui::AddPicture(check, "check", {0, 1}, {30, 30});
    return check;
}

}  // namespace

DailyTasksDayTabsView& DailyTasksDayTabsView::Build(Node& parent, Vec2 position,
                                                    const std::function<void(int dayIndex)>& selected) {
    const int count = int(DailyTasksCycleRules::DaysCount);
    Node& node = parent.AddChild("Days", Place::Center(position, {TabStep * float(count), TabSize.y}));
    auto& tabs = node.Add<DailyTasksDayTabsView>();
    for (int day = 0; day < count; ++day) {
        // The row is centred on its node: with seven days and a step of 132, the first tab is at
        // -396, the fourth at 0 and the last at 396.
        const float x = TabStep * (float(day) - float(count - 1) / 2);
        Node& button = node.AddChild(DayNames[day], Place::Center({x, 0}, TabSize));
        // The callback is copied into the button, because the caller's reference needn't live as
        // long as the tab.
        button.Add<ui::ScaleButton>([selected, day] { selected(day); });
        Tab tab;
        Node& active =
            ui::AddPanel(button, Place::Fill(-4, -4, -4, -4), Theme::SquareButton(Theme::Purple)).GetNode();
        ui::AddText(active, DayNames[day], Place::Fill(6, 6, 6, 0), Theme::OnCandy(Theme::Body));
        Node& open = ui::AddPanel(button, Place::Fill(), Theme::SquareButton(Theme::Lilac)).GetNode();
        ui::AddText(open, DayNames[day], Place::Fill(6, 6, 6, 0), Theme::Text(Theme::Small + 2));
        Node& closed =
            ui::AddPanel(button, Place::Fill(),
                         {.top = Color::Hex(0xeadcc8), .bottom = Color::Hex(0xe6d6bf), .radius = 28})
                .GetNode();
        ui::AddPicture(closed, "lock", {0, 0}, {50, 50}).SetEffect({.kind = Effect::Kind::Grey});
        Node& lock =
            ui::AddPanel(button, Place::At({1, 1}, {14, 16}, {52, 52}), Theme::Badge(Theme::Lilac)).GetNode();
        ui::AddPicture(lock, "lock", {0, 3}, {40, 40});
        // Each part is listed with the looks in which it is visible. A selected closed day
        // combines the active panel with the small lock; an unselected one has the pale panel with
        // the grey lock.
        tab.views.Add(active, {Look::Selected, Look::SelectedClosed})
            .Add(lock, {Look::SelectedClosed})
            .Add(open, {Look::Open})
            .Add(closed, {Look::Closed});
        // The badge takes the same corner as the small lock. They don't meet, since the runtime
        // counts no claimable rewards for closed days.
        tab.notification =
            ui::AddPanel(button, Place::At({1, 1}, {14, 16}, {52, 52}), Theme::Badge(Theme::Coral)).GetNode();
        tab.count = ui::AddText(*tab.notification, "", Place::Fill(2, 4, 2, 0), Theme::OnCandy(Theme::Tiny));
        // Tabs are stored in day order, so that UpdateView can use the day index as the position.
        tabs._tabs.push_back(std::move(tab));
    }
    return tabs;
}

void DailyTasksDayTabsView::UpdateView(const std::vector<DailyTasksDayViewModel>& days,
                                       int selectedDayIndex) {
    for (const auto& day : days) {
        // An index outside the week throws here instead of reading past the tabs.
        const Tab& tab = _tabs.at(size_t(day.DayIndex));
        const bool isSelected = day.DayIndex == selectedDayIndex;
        tab.views.Show(day.IsUnlocked ? (isSelected ? Look::Selected : Look::Open)
                                      : (isSelected ? Look::SelectedClosed : Look::Closed));
        tab.notification->SetActive(day.ClaimableRewardsCount > 0);
        tab.count->SetText(std::to_string(day.ClaimableRewardsCount));
    }
}

// --- Points ---

namespace {

/// The star with the points covers the bar's beginning.
constexpr float CoveredProgressFraction = 0.08f;
constexpr float ClaimedAlpha = 0.45f;

// No progress stays 0, and anything above it starts beyond the part under the star: 0.5 becomes
// 0.08 + 0.5 * 0.92 = 0.54. Values above 1 are cut to 1, the full bar.
float GetDisplayedProgress(float normalized) {
    if (normalized <= 0) return 0;
    return CoveredProgressFraction + std::min(normalized, 1.0f) * (1 - CoveredProgressFraction);
}

}  // namespace

DailyTasksCycleProgressView& DailyTasksCycleProgressView::Build(Node& parent, Vec2 position,
                                                                std::function<void()> mainRewardClicked) {
    Node& node = parent.AddChild("Progress", Place::Center(position, Size));
    auto& view = node.Add<DailyTasksCycleProgressView>();
    node.Add<Panel>(Theme::BarTrack()).SetCatchesInput(false);
    view._fill = ui::AddPanel(node, Place::Fill(), Theme::BarFill());
    // The bar is empty until the first UpdateProgress.
    view._fill->SetFill(0);

    Node& main = node.AddChild("MainReward", Place::Center({Size.x / 2, 0}, {186, 186}));
    // The picture has a child node of its own, because Update dims only the content and the check
    // must stay bright.
    Node& content = main.AddChild("Content", Place::Fill());
    auto& glow = ui::AddPicture(content, "glow", {0, 0}, {290, 290});
    glow.SetColor(Color::Hex(0xffdc6e, 0.8f));
    glow.SetCatchesInput(false);
    glow.GetNode().Add<ui::IdleMotion>(ui::Breathe());
    view._mainPicture = ui::AddPicture(content, Sprite(), {0, 18}, {186, 186});
    content.Add<ui::ScaleButton>(std::move(mainRewardClicked));
    view._main = {main, content, AddCheck(main, {62, 58}),
                  ui::AddText(main, "", Place::Center({0, -94}, {130, 48}), Theme::Text(Theme::Small))};

    Node& star = ui::AddPicture(node, "star_sticker", {-Size.x / 2, 6}, {142, 142}).GetNode();
    view._progressTarget = star;
    view._currentPoints = ui::AddText(star, "", Place::Center({0, -6}, {84, 60}));
    return view;
}

DailyTasksCycleProgressView::Mark DailyTasksCycleProgressView::AddMark(
    const DailyTasksProgressRewardViewModel& reward) {
    // Places are counted from the bar's centre, hence the 0.5: a reward at 0.5 is displayed at
    // 0.54 and stands 0.04 of the width to the right of it.
    const float x = (GetDisplayedProgress(reward.NormalizedPosition) - 0.5f) * Size.x;
    Node& node = GetNode().AddChild("Reward", Place::Center({x, 0}, {98, 134}));
    ui::AddPanel(node, Place::Fill(), Theme::Pill()).SetCatchesInput(false);
    Node& content = node.AddChild("Content", Place::Fill());
    ui::AddPicture(content, economy::Rewards().GetSprite(reward.Payout), {0, 22}, {68, 68});
    ui::AddText(content, economy::Rewards().GetAmountText(reward.Payout), Place::Center({0, -32}, {80, 42}),
                Theme::Text(Theme::Small));
    return {node, content, AddCheck(node, {38, 52}),
            ui::AddText(node, "", Place::Center({0, -94}, {130, 48}), Theme::Text(Theme::Small))};
}

void DailyTasksCycleProgressView::SetCycle(const DailyTasksCycleProgressViewModel& cycle) {
    // Dropping the references alone would leave the old marks on the bar, so their nodes are
    // destroyed first.
    for (const Mark& mark : _rewards) mark.node->Destroy();
    _rewards.clear();
    for (const auto& reward : cycle.Rewards) _rewards.push_back(AddMark(reward));
    _mainPicture->SetSprite(economy::AsSticker(economy::Rewards().GetSprite(cycle.MainReward.Payout)));
    // The new marks were added after the main reward and the star and would cover them. Both are
    // lifted again, the star last, so it ends on top.
    _main.node->MoveToTop();
    _progressTarget->MoveToTop();
    UpdateProgress(cycle);
}

void DailyTasksCycleProgressView::UpdateProgress(const DailyTasksCycleProgressViewModel& cycle) {
    // The fill glides to its new place, while the number and the marks change at once.
    FillTo(_fill->GetNode(), GetDisplayedProgress(cycle.NormalizedProgress), 0.3f).SetUnscaled().Play();
    _currentPoints->SetText(std::to_string(cycle.CurrentPoints));
    // Both lengths are checked, because the rewards may differ in number from the marks made by
    // the last SetCycle.
    for (size_t i = 0; i < _rewards.size() && i < cycle.Rewards.size(); ++i)
        Update(_rewards[i], cycle.Rewards[i], cycle.CurrentPoints);
    Update(_main, cycle.MainReward, cycle.CurrentPoints);
}

void DailyTasksCycleProgressView::Update(const Mark& mark, const DailyTasksProgressRewardViewModel& reward,
                                         int currentPoints) {
    // There is no separate flag for a paid reward: reaching its points counts as claimed, and
    // exactly the required number is enough.
    const bool isClaimed = currentPoints >= reward.RequiredPoints;
    mark.requiredPoints->SetText("<sprite=star>" + std::to_string(reward.RequiredPoints));
    mark.requiredPoints->GetNode().SetAlpha(isClaimed ? ClaimedAlpha : 1);
    mark.content->SetAlpha(isClaimed ? ClaimedAlpha : 1);
    mark.claimedIcon->SetActive(isClaimed);
}

Vec2 DailyTasksCycleProgressView::GetRewardPosition(int rewardIndex) const {
    const auto* mark = frame::GetOrNull(_rewards, rewardIndex);
    // An index without a mark leads to the main reward, which stands apart from the list.
    return (mark ? *mark : _main).node->WorldPosition();
}

void DailyTasksCycleProgressView::AnimateProgressTargetScale() {
    // A punch may still be running when the next one begins. It is ended and the scale reset, or
    // the star would start from a swollen size and might keep it.
    KillTweens(_progressTarget.Get());
    _progressTarget->SetScale(1);
    PunchScale(_progressTarget, Vec2(0.16f), 0.25f, 4).SetUnscaled().Play();
}

}  // namespace events
