/*
 * Plays floating texts, icons and banners from pools, and daily task toasts from a queue. Borrow
 * takes an element out, shows it and returns it once its animation reports the end. Toasts share
 * one element instead: the front of the queue stays in place while it is shown, and its end
 * removes it and starts the next. Initialize must run before anything is shown.
 */
#include "ui/hints/universal_hint_system.h"

#include "engine/input.h"
#include "frame/tween_data.h"
#include "ui/turns.h"

namespace ui {

using engine::EaseKind;
namespace Place = engine::Place;

namespace {

constexpr frame::DoFadeData FadeData{.Duration = 0.25f, .Ease = EaseKind::OutSine};
constexpr frame::DoMoveData MoveData{.Duration = 0.45f, .Ease = EaseKind::OutBack};

constexpr float TextWidth = 860;
constexpr Vec2 TextMargin{56, 28};

/// Each text has a background of its own, so that it can be read over everything.
engine::PoolData<engine::Panel> TextPool(Node& container, float size) {
    // The height is provisional; ShowHint fits the panel to its text.
    return {2, container, [size](Node& parent) -> engine::Panel& {
                const engine::Color ground = Theme::Ink.WithAlpha(0.94f);
                auto& panel = AddPanel(parent, Place::Center({}, {TextWidth, size * 2}),
                                       {.top = ground, .bottom = ground, .radius = 48});
                AddText(panel.GetNode(), "",
                        Place::Fill(TextMargin.x, TextMargin.y, TextMargin.x, TextMargin.y), HintText(size));
                return panel;
            }};
}

/// Shows an element of the pool until the callback given to `play` is called.
template <class T, class Play>
void Borrow(engine::ObjectPool<T>& pool, Play play) {
    T* element = pool.GetElement();
    element->GetNode().SetActive(true);
    // Pooled elements are siblings, so the newest has to be moved above those still showing.
    element->GetNode().MoveToTop();
    engine::Ref<T> borrowed = element;
    // The callback outlives this call and refers to the pool itself, so the pool must stay where
    // it is until the element is back.
    play(*element, [borrowed, &pool] {
        borrowed->GetNode().SetActive(false);
        pool.ReturnElementToPool(*borrowed);
    });
}

}  // namespace

void UniversalHintSystem::OnCreated() {
#ifndef NDEBUG
    Keep(engine::Input::KeyPressed().Subscribe([this](engine::Key key) {
        if (key == engine::Key::M) ShowHintNotification("CONNECTION RESTORED:\nRESTART THE GAME");
    }));
#endif
}

void UniversalHintSystem::Initialize() {
    // A load that fails is tried again.
    if (_dailyTaskHint) return;
    Node& hints = GetNode();
    _bigHintPool = engine::ObjectPool(TextPool(hints, 84));
    _smallHintPool = engine::ObjectPool(TextPool(hints, 54));
    _hintIconWithTextContainerPool =
        engine::ObjectPool<HintIconWithTextContainer>({2, hints, HintIconWithTextContainer::Build});
    _hintNotificationPanelPool =
        engine::ObjectPool<HintNotificationPanel>({1, hints, HintNotificationPanel::Build});
    // Set last, since its presence is what tells a repeated call that everything has been built.
    _dailyTaskHint = DailyTaskHint::Build(hints);
}

void UniversalHintSystem::ShowBigHint(std::string_view text, Vec2 startPixelPosition, Vec2 endPixelPosition) {
    ShowHint(_bigHintPool, text, startPixelPosition, endPixelPosition);
}

void UniversalHintSystem::ShowSmallHint(std::string_view text, Vec2 startPixelPosition,
                                        Vec2 endPixelPosition) {
    ShowHint(_smallHintPool, text, startPixelPosition, endPixelPosition);
}

void UniversalHintSystem::ShowHint(engine::ObjectPool<engine::Panel>& pool, std::string_view text, Vec2 start,
                                   Vec2 end) {
    // Only the latest text is compared. The same text to the same end is ignored while it flies, a
    // different text to that end replaces it, and texts with different ends fly side by side.
    if (_lastText.flight.IsAlive() && _lastText.end == end) {
        if (_lastText.text == text) return;
        // Must happen before the new text is borrowed: completing returns the old panel to the
        // pool and clears the place where both would end.
        _lastText.flight.Complete();
    }
    _lastText.text = text;
    _lastText.end = end;
    Borrow(pool, [&](engine::Panel& panel, std::function<void()> ended) {
        Node& node = panel.GetNode();
        auto& label = *node.GetInChildren<engine::Label>();
        label.SetText(text);
        // Measured after the text is set, with lines limited to TextWidth. A text of 400 by 60
        // gets a panel of 512 by 116, as the margins of 56 and 28 count on both sides.
        const Vec2 size = label.PreferredSize(TextWidth);
        node.SetSize(size + 2.0f * TextMargin);
        node.SetAlpha(0);
        node.SetAnchoredPosition(start);
        _lastText.flight =
            engine::Sequence()
                .Append(std::move(engine::FadeTo(node, 1, FadeData.Duration).SetEase(FadeData.Ease)))
                .Join(std::move(engine::AnchoredMoveTo(node, end, MoveData.Duration).SetEase(MoveData.Ease)))
                .AppendInterval(0.5f)
                .Append(std::move(engine::FadeTo(node, 0, FadeData.Duration).SetEase(FadeData.Ease)))
                .OnComplete(std::move(ended))
                .Play();
    });
}

void UniversalHintSystem::ShowHintIconWithTextContainer(std::string_view text, engine::Sprite sprite,
                                                        Vec2 startWorldPosition, Vec2 endWorldPosition) {
    Borrow(_hintIconWithTextContainerPool, [&](HintIconWithTextContainer& hint, std::function<void()> ended) {
        hint.Animation(text, std::move(sprite), startWorldPosition, endWorldPosition, std::move(ended));
    });
}

void UniversalHintSystem::ShowHintNotification(std::string_view text) {
    Borrow(_hintNotificationPanelPool, [&](HintNotificationPanel& panel, std::function<void()> ended) {
        panel.Show(text, std::move(ended));
    });
}

void UniversalHintSystem::ShowDailyTaskHint(DailyTaskHintData task, std::function<void()> onNeedFeedback) {
    if (!IsRunning()) return;
    // The toast on the screen is still at the front of the queue, so this finds it as well.
    for (const auto& [waiting, feedback] : _dailyTaskHints)
        if (waiting.title == task.title) return;
    _dailyTaskHints.emplace_back(std::move(task), std::move(onNeedFeedback));
    ShowNextDailyTaskHint();
}

void UniversalHintSystem::ForgetDailyTaskHints() {
    // Comes first, because a pending turn would later read the front of an emptied queue.
    _turn.Stop();
    // A toast on the screen ends by itself and takes the first place with it.
    const bool isShown = _dailyTaskHint && _dailyTaskHint->GetNode().IsActiveSelf();
    // With one toast shown and three waiting, one entry remains for the toast's end to remove;
    // with none shown, nothing remains.
    _dailyTaskHints.resize(isShown ? 1 : 0);
}

void UniversalHintSystem::ShowNextDailyTaskHint() {
    // The empty queue is tested first, which lets OnEnabled call this before Initialize has
    // created the toast. A pending turn or a visible toast will bring up the next entry itself.
    if (_dailyTaskHints.empty() || _turn.IsRunning() || _dailyTaskHint->GetNode().IsActiveSelf()) return;
    _turn = ShowInTurn(*this, [this] {
        // These refer into the queue. Adding to the end of a deque keeps them valid, and the entry
        // is removed only when the toast has ended.
        const auto& [task, onNeedFeedback] = _dailyTaskHints.front();
        _dailyTaskHint->GetNode().MoveToTop();
        _dailyTaskHint->GetNode().SetActive(true);
        _dailyTaskHint->Show(task, onNeedFeedback, [this] {
            // This also happens after a toast that was cut short, or the others would wait for ever.
            _dailyTaskHints.pop_front();
            // Has to precede the next call, which does nothing while the toast's node is active.
            _dailyTaskHint->GetNode().SetActive(false);
            // While hints are switched off the queue stands still, and OnEnabled takes it up
            // again.
            if (IsRunning()) ShowNextDailyTaskHint();
        });
    });
}

}  // namespace ui
