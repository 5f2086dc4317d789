#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "engine/pool.h"
#include "ui/hints/daily_task_hint.h"
#include "ui/hints/hint_elements.h"
#include "ui/widgets.h"

namespace ui {

/// Short messages over any scene: floating texts, banners from the top, and one toast after another for
/// finished daily tasks. Nothing is said twice while it can still be read. Everything comes out of pools that
/// are built once.
class UniversalHintSystem : public engine::Component {
  public:
    /// Repeated calls change nothing.
    void Initialize();

    // Floating texts; positions count from the middle of the canvas.
    void ShowBigHint(std::string_view text) { ShowBigHint(text, {0, -500}, {0, 0}); }
    void ShowBigHint(std::string_view text, Vec2 startPixelPosition, Vec2 endPixelPosition);
    void ShowSmallHint(std::string_view text, Vec2 startPixelPosition) {
        ShowSmallHint(text, startPixelPosition, startPixelPosition + Vec2(0, 100));
    }
    void ShowSmallHint(std::string_view text, Vec2 startPixelPosition, Vec2 endPixelPosition);
    /// "+3" with its picture, between two points of the world.
    void ShowHintIconWithTextContainer(std::string_view text, engine::Sprite sprite, Vec2 startWorldPosition,
                                       Vec2 endWorldPosition);
    void ShowHintNotification(std::string_view text);
    /// Toasts are shown one at a time, in the order of the calls, and never over an open window. The call is
    /// ignored while hints are switched off, and when a toast with this title is waiting or shown.
    void ShowDailyTaskHint(DailyTaskHintData task, std::function<void()> onNeedFeedback);
    /// The player has seen the tasks themselves: drops the toasts that still wait.
    void ForgetDailyTaskHints();
    bool IsDailyTaskHintShown() const { return _dailyTaskHint && _dailyTaskHint->GetNode().IsActive(); }

  protected:
    void OnCreated() override;
    void OnEnabled() override { ShowNextDailyTaskHint(); }

  private:
    void ShowHint(engine::ObjectPool<engine::Panel>& pool, std::string_view text, Vec2 start, Vec2 end);
    void ShowNextDailyTaskHint();
    struct FloatingText {
        engine::TweenHandle flight;
        std::string text;
        Vec2 end{0};
    } _lastText;
    engine::ObjectPool<engine::Panel> _bigHintPool, _smallHintPool;
    engine::ObjectPool<HintIconWithTextContainer> _hintIconWithTextContainerPool;
    engine::ObjectPool<HintNotificationPanel> _hintNotificationPanelPool;
    engine::Ref<DailyTaskHint> _dailyTaskHint;
    /// The first one is shown, or waits for its turn.
    std::deque<std::pair<DailyTaskHintData, std::function<void()>>> _dailyTaskHints;
    engine::RoutineHandle _turn;
};

}  // namespace ui
