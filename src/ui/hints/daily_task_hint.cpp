/*
 * Builds the toast once with empty pictures and texts, fills it for a task in Show and runs it as
 * a single tween sequence. Play puts the steps together, while Show starts them and ties the
 * clean-up to the end of the animation. Whether the sequence runs out or Hide kills it, the same
 * handler restores the waiting state and then reports to the caller.
 */
#include "ui/hints/daily_task_hint.h"

#include <algorithm>
#include <utility>

#include "engine/view.h"

namespace ui {

using engine::EaseKind;
namespace Place = engine::Place;

namespace {

// The card waits 500 above the top edge, which is more than its height of 230, so nothing of it
// shows.
constexpr float TopMargin = 24, HiddenOffsetY = 500;
constexpr float MoveDuration = 0.35f, ProgressDelay = 0.25f, ProgressDuration = 0.55f;
constexpr float TransitionDuration = 0.12f, CompleteDuration = 1.1f, FeedbackScale = 0.05f;
constexpr float BackdropFadeInDuration = 0.25f, BackdropFadeOutDuration = 0.3f;

std::string Progress(int value, int target) {
    return fmt::format("{}/{}", value, target);
}

// The card hangs from the top edge, so lower places are negative. If the canvas ends at 1920 and
// the safe area at 1840, the result is -24 - 80 = -104.
float ShownY() {
    return -TopMargin -
           (engine::View::WorldToScreen(engine::View::World().max).y - engine::View::SafeArea().max.y);
}

}  // namespace

DailyTaskHint& DailyTaskHint::Build(Node& parent) {
    Node& node = parent.AddChild("DailyTask", Place::Fill(), false);
    auto& hint = node.Add<DailyTaskHint>();
    Node& backdrop = node.AddChild("Backdrop", Place::TopStrip(520));
    backdrop.Add<engine::Panel>(
        engine::PanelStyle{.top = Theme::Shade, .bottom = Theme::Shade.WithAlpha(0), .radius = 0});
    hint._backdrop = backdrop;

    Node& card = node.AddChild("Card", Place::At({0.5f, 1}, {0, HiddenOffsetY}, {1010, 230}));
    card.Add<engine::Panel>(Theme::Card());
    hint._card = card;
    hint._icon = AddPicture(card, engine::Sprite(), {-405, 6}, {150, 150});
    hint._completeMark =
        AddPanel(card, Place::Center({-345, -52}, {70, 70}), Theme::Badge(Theme::Green)).GetNode();
    AddPicture(*hint._completeMark, "check", {0, 2}, {46, 46});
    engine::TextStyle title = Theme::Text(Theme::Body);
    title.align = engine::Align::Left;
    hint._title = AddText(card, "", Place::Center({-30, 44}, {560, 96}), title);
    hint._progressBar = AddProgressBar(card, Place::Center({-30, -46}, {560, 52}), Theme::Green, 34);

    hint._rewardIcon = AddPicture(card, engine::Sprite(), {330, 20}, {96, 96});
    hint._rewardAmount = AddText(card, "", Place::Center({330, -56}, {120, 44}), Theme::Text(Theme::Small));
    hint._progressPointsIcon = AddPicture(card, engine::Sprite(), {434, 20}, {84, 84});
    hint._progressPoints = AddText(card, "", Place::Center({434, -56}, {100, 44}), Theme::Text(Theme::Small));
    return hint;
}

void DailyTaskHint::Show(const DailyTaskHintData& task, std::function<void()> onNeedFeedback,
                         std::function<void()> ended) {
    // Ends a toast that still runs, which calls its `ended` before the new contents are set.
    // `task` must therefore not be something that the earlier `ended` destroys.
    Hide();
    // Keeps the division below away from zero. A target of 5 starts as "4/5" with the bar at 0.8;
    // a target of 0 counts as 1 and starts as "0/1" with an empty bar.
    int target = std::max(1, task.targetValue);
    _title->SetText(task.title);
    _icon->SetSprite(task.icon);
    _rewardIcon->SetSprite(task.rewardIcon);
    _rewardAmount->SetText(task.rewardAmount);
    _progressPointsIcon->SetSprite(task.progressPointsIcon);
    _progressPoints->SetText(fmt::format("+{}", task.progressPoints));
    // Has to come before the progress is set, since it empties the bar.
    RestoreDefaultState();
    _progressBar->SetText(Progress(target - 1, target));
    _progressBar->SetProgress(float(target - 1) / float(target), 0);
    // Unscaled time keeps the toast moving while the game's time is slowed or stopped. In the
    // handler the state is restored before `ended` is called, because `ended` may lead to the next
    // toast, whose fresh state would be wiped otherwise.
    _animation = Play(target, onNeedFeedback)
                     .SetUnscaled()
                     .SetTarget(this)
                     .Link(GetNode(), true)
                     .OnKill([this, ended = std::move(ended)] {
                         RestoreDefaultState();
                         if (ended) ended();
                     })
                     .Play();
}

// The feedback is called twice: when the bar starts to fill, after 0.35 + 0.25 = 0.6 seconds, and
// when the check mark appears, 0.55 + 0.1 + 0.12 seconds later.
engine::Sequence DailyTaskHint::Play(int target, const std::function<void()>& onNeedFeedback) {
    // Holds a copy, as the steps run long after this method has returned, and accepts an empty
    // function.
    auto feedback = [onNeedFeedback] {
        if (onNeedFeedback) onNeedFeedback();
    };
    auto slide = [this](float y, EaseKind ease) {
        return std::move(engine::AnchoredMoveTo(_card, {0, y}, MoveDuration).SetEase(ease));
    };
    engine::Sequence steps;
    // ShownY is read once, while the sequence is being built; a safe area that changes later does
    // not move the card.
    steps.Append(slide(ShownY(), EaseKind::OutCubic))
        .Join(std::move(engine::FadeTo(_backdrop, 1, BackdropFadeInDuration).SetEase(EaseKind::OutSine)))
        .AppendInterval(ProgressDelay)
        .AppendCallback([this, feedback] {
            feedback();
            _progressBar->SetProgress(1, ProgressDuration);
        })
        .AppendInterval(ProgressDuration)
        .AppendCallback([this, target] { _progressBar->SetText(Progress(target, target)); })
        .AppendInterval(0.1f)
        .Append(engine::FadeTo(_card, 0.45f, TransitionDuration))
        .AppendCallback([this, feedback] {
            SetComplete(true);
            feedback();
        })
        .Append(engine::FadeTo(_card, 1, TransitionDuration))
        .Join(engine::PunchScale(_card, Vec2(FeedbackScale), 0.35f, 1, 0.5f))
        .AppendInterval(CompleteDuration)
        .Append(slide(HiddenOffsetY, EaseKind::InCubic))
        .Append(
            std::move(engine::FadeTo(_backdrop, 0, BackdropFadeOutDuration).SetEase(EaseKind::InOutSine)));
    return steps;
}

void DailyTaskHint::SetComplete(bool isComplete) {
    _completeMark->SetActive(isComplete);
}

// Used before a toast and after it. A kill can strike at any step, so whatever the sequence
// changes on the card, backdrop, mark or bar has to be reset here; a newly animated property
// belongs here too.
void DailyTaskHint::RestoreDefaultState() {
    _backdrop->SetAlpha(0);
    _card->SetAnchoredPosition({0, HiddenOffsetY});
    _card->SetScale(1);
    _card->SetAlpha(1);
    SetComplete(false);
    _progressBar->SetProgress(0, 0);
}

}  // namespace ui
