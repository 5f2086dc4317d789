#include "events/daily_tasks/daily_task_view.h"

#include <fmt/format.h>

#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"

namespace events {

using namespace engine;
using enum DailyTaskViewState;
namespace Theme = ui::Theme;

namespace {

constexpr float ShowDuration = 0.2f, StartScale = 0.85f;
constexpr float FadedAlpha = 0.45f;
constexpr float TextX = -62, TextWidth = 400, RewardX = 242, PointsX = 372;

PanelStyle ClaimableCard() {
    PanelStyle style = Theme::Card();
    style.top = Color::Hex(0xfff3bf), style.bottom = Color::Hex(0xfddf86);
    return style;
}

Tween Eased(Tween tween, EaseKind ease) {
    return std::move(tween.SetEase(ease));
}

}  // namespace

DailyTaskView& DailyTaskView::Build(Node& parent) {
    Node& node = parent.AddChild("Task", Place::Center({0, 0}, Size), false);
    auto& view = node.Add<DailyTaskView>();
    Node& pivot = node.AddChild("Pivot", Place::Center({0, 0}, Size));
    view._pivot = pivot;
    view._ground = pivot.Add<Panel>(Theme::Card());
    auto& touch = pivot.Add<Touch>();
    pivot.Add<ui::ScaleButton>([&view] { view.TryClaim(); }).SetActiveScaleAnimation(false);
    pivot.Get<ui::ScaleButton>()->SetActiveClickSound(false);

    view._icon = ui::AddPicture(pivot, Sprite(), {-358, 4}, {132, 132});
    TextStyle title = Theme::Text(Theme::Body);
    title.align = Align::Left;
    view._title = ui::AddText(pivot, "", Place::Center({TextX, 52}, {TextWidth, 84}), title);
    const auto below = Place::Center({TextX, -42}, {TextWidth, 56});
    view._progress = ui::AddProgressBar(pivot, below, Theme::Green, Theme::Small);
    // The card answers for it. A button of its own would leave the quick finger that collects one task after
    // another.
    Node& collect =
        ui::AddPanel(pivot, Place::Center({TextX, -40}, {TextWidth, 96}), Theme::Button(Theme::Green))
            .GetNode();
    ui::AddText(collect, "Collect", Place::Fill(20, 8, 20, 0), Theme::OnCandy(50));
    view._collect = collect;
    const auto squash = [&collect](float scale) {
        KillTweens(&collect);
        ScaleTo(collect, scale, 0.2f).SetTarget(&collect).Link(collect).Play();
    };
    touch.Down.SubscribeForever([squash](const Pointer&) { squash(0.9f); });
    touch.Up.SubscribeForever([squash](const Pointer&) { squash(1); });

    Node& rewards = pivot.AddChild("Rewards", Place::Center({0, 0}, {0, 0}));
    view._reward = ui::AddPicture(rewards, Sprite(), {RewardX, 30}, {96, 96});
    view._rewardAmount = ui::AddText(rewards, "", Place::Center({RewardX, -56}, {128, 54}));
    view._pointsIcon = ui::AddPicture(rewards, "star_sticker", {PointsX, 30}, {96, 96}).GetNode();
    view._points = ui::AddText(rewards, "", Place::Center({PointsX, -56}, {128, 54}));
    Node& check = ui::AddPanel(pivot, Place::Center({(RewardX + PointsX) / 2, 4}, {104, 104}),
                               Theme::Badge(Theme::Green))
                      .GetNode();
    ui::AddPicture(check, "check", {0, 2}, {64, 64});

    view._views.Add(collect, {CompleteUnlocked})
        .Add(view._progress->GetNode(), {InProgressUnlocked, InProgressLocked, CompleteLocked})
        .Add(rewards, {InProgressUnlocked, InProgressLocked, CompleteUnlocked, CompleteLocked})
        .Add(check, {ClaimedUnlocked, ClaimedLocked});
    return view;
}

void DailyTaskView::Initialize(const DailyTaskViewModel& task, Claim claim) {
    _animation.Kill();
    _claim = std::move(claim);
    auto& rewards = economy::Rewards();
    _reward->SetSprite(economy::AsSticker(rewards.GetSprite(task.Reward)));
    _rewardAmount->SetText(rewards.GetAmountText(task.Reward));
    _points->SetText(fmt::format("+{}", task.ProgressPoints));
    Apply(task);
    GetNode().SetActive(true);
}

void DailyTaskView::Apply(const DailyTaskViewModel& task) {
    _task = task;
    const DailyTaskViewState state = task.ViewState();
    _title->SetText(task.Title);
    _title->GetNode().SetAnchoredPosition({TextX, task.IsClaimed ? 0.0f : 52.0f});
    _icon->SetSprite(economy::AsSticker(Sprites::Get(task.Icon)));
    _progress->SetText(fmt::format("{}/{}", task.Progress, task.TargetValue));
    _progress->SetProgress(task.TargetValue > 0 ? float(task.Progress) / float(task.TargetValue) : 0, 0);
    _ground->SetStyle(state == CompleteUnlocked ? ClaimableCard() : Theme::Card());
    _views.Show(state);
    _targetAlpha = state == InProgressUnlocked || state == CompleteUnlocked ? 1 : FadedAlpha;
    _pivot->SetAlpha(_targetAlpha);
}

void DailyTaskView::UpdateView(const DailyTaskViewModel& task) {
    _animation.Kill();
    Apply(task);
}

void DailyTaskView::Release() {
    _animation.Kill();
    GetNode().SetActive(false);
}

void DailyTaskView::TryClaim() {
    // The window may refresh this row during the call, so copy the callback.
    const Claim claim = _claim;
    if (!claim || !_task.CanClaim()) return;
    if (ui::ScaleButton::PlayClickSound) ui::ScaleButton::PlayClickSound();
    claim(_task.TaskId, _reward->GetNode().WorldPosition(), _pointsIcon->WorldPosition());
}

void DailyTaskView::AnimateShow(float delay) {
    _animation.Kill();
    _pivot->SetScale(StartScale);
    _pivot->SetAlpha(0);
    Sequence steps;
    steps.AppendInterval(delay)
        .Append(Eased(FadeTo(_pivot, _targetAlpha, ShowDuration), EaseKind::OutCubic))
        .Join(Eased(ScaleTo(_pivot, 1, ShowDuration), EaseKind::OutCubic));
    Play(std::move(steps));
}

void DailyTaskView::AnimateClaim(const DailyTaskViewModel& task, std::function<void()> moveToBottom) {
    _animation.Kill();
    _task = task;
    const Ref<Node> row = GetNode();
    Sequence steps;
    steps.Append(Eased(ScaleTo(_pivot, 0, ShowDuration), EaseKind::InCubic))
        .Join(Eased(SizeTo(row, {Size.x, 0}, ShowDuration), EaseKind::InCubic))
        .AppendCallback([this, task, moveToBottom = std::move(moveToBottom)] {
            Apply(task);
            moveToBottom();
        })
        .Append(Eased(ScaleTo(_pivot, 1, ShowDuration), EaseKind::OutCubic))
        .Join(Eased(SizeTo(row, Size, ShowDuration), EaseKind::OutCubic));
    Play(std::move(steps));
}

void DailyTaskView::Play(Sequence steps) {
    SetTouchable(false);
    _animation = steps.SetUnscaled().Link(GetNode(), true).OnKill([this] { RestoreRest(); }).Play();
}

void DailyTaskView::RestoreRest() {
    GetNode().SetSize(Size);
    _pivot->SetScale(1);
    Apply(_task);
    SetTouchable(true);
}

void DailyTaskView::SetTouchable(bool isTouchable) {
    GetNode().SetInteractable(isTouchable);
    GetNode().SetBlocksInput(isTouchable);
}

}  // namespace events
