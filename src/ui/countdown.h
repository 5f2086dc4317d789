#pragma once

#include <functional>
#include <string>

#include "engine/visuals.h"
#include "frame/time_utils.h"
#include "frame/timers.h"

namespace ui {

/// Makes a label show the time until a moment of the game's clock. It counts only while the label is active.
/// An end that has passed meanwhile is reported when it is active again.
class Countdown : public engine::Component {
  public:
    using Format = std::function<std::string(double secondsLeft)>;
    explicit Countdown(engine::Label& label, Format format = frame::TimeUtils::DisplayTimeWithSymbols);

    /// Replaces an end that was set earlier.
    void Start(const frame::TimeSave& end, std::function<void()> ended = {});
    void Stop();

  protected:
    void OnEnabled() override;
    void OnDisabled() override { _timer.Break(); }

  private:
    void Show();
    engine::Ref<engine::Label> _label;
    Format _format;
    frame::TimeSaveTimer _timer;
    frame::TimeSave _end;
    std::function<void()> _ended;
    bool _isSet = false;
};

}  // namespace ui
