#include "debug/console.h"

#include "debug/logging_service.h"
#include "engine/canvas.h"
#include "engine/stage.h"
#include "ui/widgets.h"

namespace debug::Console {

using namespace engine;

namespace {

Ref<LoggingService> console;

LoggingService& Get() {
    if (console) return *console;
    Node& canvas = Canvas::Create(Stage::Persistent(), "Console", Layer::Overlay);
    canvas.SetBlocksInput(false);
    Node& window = canvas.AddChild("Window", Place::TopStrip(700, 0), false);
    window.Add<Panel>(PanelStyle{.top = ui::Theme::Shade, .bottom = ui::Theme::Shade, .radius = 0});
    console = window.AddChild("Log", Place::Fill(20, 20, 20, 20)).Add<LoggingService>();
    return *console;
}

}  // namespace

bool IsShown() {
    return console && console->GetNode().Parent()->IsActiveSelf();
}

void Toggle() {
    LoggingService& log = Get();
    const bool isShown = !IsShown();
    log.GetNode().Parent()->SetActive(isShown);
    isShown ? log.SetEnable() : log.SetDisable();
}

}  // namespace debug::Console
