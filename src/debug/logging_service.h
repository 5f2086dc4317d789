#pragma once

#include <mutex>
#include <string>

#include "engine/layout.h"
#include "engine/log.h"
#include "engine/visuals.h"

namespace debug {

/// The testers' console: while enabled it fills its node with the errors that the game logs, the newest in
/// view. It has the log's one listener to itself.
class LoggingService : public engine::Component {
  public:
    void SetEnable();
    /// Also empties the console.
    void SetDisable();
    const std::string& OutputText() const { return _outputText->Text(); }

  protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

  private:
    void HandleEngineLog(engine::log::Level level, std::string_view message);
    void Show(const std::string& text);

    engine::Ref<engine::Scroll> _scrollRect;
    engine::Ref<engine::Label> _outputText;
    bool _isEnabled = false;

    // Errors may come from any thread.
    std::mutex _receiving;
    std::string _received;
    bool _isChanged = false;
};

}  // namespace debug
