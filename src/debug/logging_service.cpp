#include "debug/logging_service.h"

#include "ui/widgets.h"

namespace debug {

namespace {

/// An error in every frame must not slow the game down further.
constexpr size_t MaxLength = 8000;

}  // namespace

void LoggingService::OnCreated() {
    _scrollRect = ui::AddList(GetNode(), engine::Place::Fill(), 0);
    auto style = ui::Theme::Text(ui::Theme::Tiny, engine::Color::Hex(0xff0000));
    style.align = engine::Align::Left;
    _outputText = ui::AddText(_scrollRect->Content(), "", engine::Place::Center({0, 0}, {0, 0}), style);
}

void LoggingService::SetEnable() {
    if (std::exchange(_isEnabled, true)) return;
    engine::log::SetListener([this](auto level, auto message) { HandleEngineLog(level, message); });
}

void LoggingService::SetDisable() {
    if (!std::exchange(_isEnabled, false)) return;
    engine::log::SetListener({});
    _received.clear();
    _isChanged = false;
    if (_outputText) Show("");
}

void LoggingService::OnDestroyed() {
    SetDisable();
}

void LoggingService::HandleEngineLog(engine::log::Level level, std::string_view message) {
    if (level != engine::log::Level::Error) return;
    std::lock_guard lock(_receiving);
    _received.append(message).append("\n");
    if (_received.size() > MaxLength)
        _received.erase(0, _received.find('\n', _received.size() - MaxLength) + 1);
    _isChanged = true;
}

void LoggingService::OnFrame() {
    std::string text;
    {
        std::lock_guard lock(_receiving);
        if (!std::exchange(_isChanged, false)) return;
        text = _received;
    }
    Show(text);
}

void LoggingService::Show(const std::string& text) {
    _outputText->SetText(text);
    const float width = GetNode().Rect().Size().x;
    _outputText->GetNode().SetSize({width, _outputText->PreferredSize(width).y});
    _scrollRect->Content().Get<engine::Layout>()->Rebuild();
    _scrollRect->SetNormalizedPosition(1);
}

}  // namespace debug
